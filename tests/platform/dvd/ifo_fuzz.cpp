// Feeds bytes to the readers: no content of a file may crash them, and what they accept must survive being written.
// The tests call this with damaged files. For a longer search let clang drive it, from the root folder:
//
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -I. -o ifo_fuzz
//         tests/platform/dvd/ifo_fuzz.cpp platform/dvd/{ifo,machine,playback}.cpp
//     ./ifo_fuzz FOLDER_WITH_IFO_FILES

#include "platform/dvd/playback.h"

#include <cstdlib>

namespace {

void Check(bool holds)
{
    if (!holds)
        std::abort();
}

}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size)
{
    std::string_view const file(reinterpret_cast<const char*>(bytes), size);
    if (auto const set = dvd::ReadTitleSet(file)) {
        auto const written = dvd::WriteTitleSet(*set, 10, 1000);
        Check(written && dvd::ReadTitleSet(*written) == set);
        for (auto& chapters : set->titles)
            dvd::PlayTitle(*set, chapters);
    }
    if (auto const manager = dvd::ReadManager(file)) {
        std::vector<dvd::TitleSetEntry> const title_sets(dvd::kMostTitleSets);
        auto const written = dvd::WriteManager(*manager, title_sets, 10);
        Check(written && dvd::ReadManager(*written) == manager);
    }
    dvd::ReadNeeds(file);
    return 0;
}
