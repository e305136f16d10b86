#pragma once

#include "vidoshift/sources/composition.h"

namespace vidoshift::UniversalConverter {

// The files that a composition is made of.
struct SourceFiles {
    // Clips and sounds of the main composition, and of all that is laid over it.
    std::vector<std::string> media;
    // Pictures and subtitles.
    std::vector<std::string> others;
    // What the main composition lasts about, in ms; a clip without a known end counts as a day.
    double duration = 0;
};

SourceFiles ListSourceFiles(const MultiComposition& composition);

struct OutputFiles {
    std::vector<std::string> paths;
    // Each of them receives a disc.
    bool are_folders = false;
    // More files may follow, with numbers in their names.
    bool may_be_cut = false;
};

// Whether writing the outputs would destroy a source: an output is the same file, also through a link, or the source
// lies where a disc is written.
bool WouldOverwriteSource(const SourceFiles& sources, const OutputFiles& outputs);

}
