// Feeds bytes to the reader of skins: no content of a file may crash it, and what it accepts must survive being
// written. The tests call this with damaged files. For a longer search let clang drive it, from the root folder:
//
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -I. $(pkg-config --cflags pangocairo)
//         -o skin_fuzz tests/disctorch/kvz/skin/skin_fuzz.cpp disctorch/kvz/skin/{skin_file,pictures}.cpp
//         platform/graphics/files/bmp.cpp -Lbuild/release/lib -Wl,-rpath,build/release/lib
//         -lplatform_ui_control -lplatform_ui_draw -lplatform_ui_core
//     ./skin_fuzz FOLDER_WITH_SKINS

#include "disctorch/kvz/skin/pictures.h"
#include "disctorch/kvz/skin/skin_file.h"

#include <cstdlib>

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size)
{
    using namespace disctorch;
    auto const skin = KvzSkinFile::Read({reinterpret_cast<const char*>(bytes), size});
    if (!skin)
        return 0;
    for (const KvzSkinRecord& record : skin->records)
        SkinPictures(record.bitmap, record.places, record.has_masks);
    std::string const written = skin->Write();
    auto const again = KvzSkinFile::Read(written);
    if (!again || again->records.size() != skin->records.size() || again->Write() != written)
        std::abort();
    return 0;
}
