/*
 * Embeds the suite's skin file in the program's read-only data and loads it on the first call of
 * SuiteSkin into one store, which is never freed.
 */
#include "suite_skin.h"

#include "common/controls/skin_records.h"

// The linker places the file among the constants.
asm(".section .rodata\n"
    "suite_skin_begin: .incbin \"" SKIN "\"\n"
    "suite_skin_end:\n"
    ".text\n");
extern "C" __attribute__((visibility("hidden"))) const char suite_skin_begin[], suite_skin_end[];

namespace common {

std::string_view StoredSuiteSkin()
{
    return {suite_skin_begin, suite_skin_end};
}

ui::TspSkinData& SuiteSkin()
{
    static auto* const skin = [] {
        auto* made = new ui::TspSkinData(nullptr);
        made->Load(StoredSuiteSkin());
        return made;
    }();
    return *skin;
}

}
