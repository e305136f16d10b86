#include "suite_skin.h"

#include "common/controls/skin_records.h"

// The linker places the files among the constants.
asm(".section .rodata\n"
    "suite_skin_begin: .incbin \"" SKINS "/suite.skin\"\n"
    "suite_skin_end:\n"
    "kvz_skin_begin: .incbin \"" SKINS "/kvz.skin\"\n"
    "kvz_skin_end:\n"
    ".text\n");
extern "C" __attribute__((visibility("hidden"))) const char suite_skin_begin[], suite_skin_end[], kvz_skin_begin[],
    kvz_skin_end[];

namespace common {

std::string_view StoredSuiteSkin()
{
    return {suite_skin_begin, suite_skin_end};
}

std::string_view StoredKvzSkin()
{
    return {kvz_skin_begin, kvz_skin_end};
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
