#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace UniversalConverter {

// The files that a composition is made of.
struct SourceFiles {
    // Clips of the main composition, of its overlays, and sounds.
    std::vector<std::string> media;
    std::vector<std::string> pictures;
    // What the main composition lasts about, in ms; a clip without a known end counts as a day.
    double duration = 0;
    // False when the document has no composition.
    bool readable = false;
};

SourceFiles ReadSourceFiles(std::string_view document);

// Whether writing the outputs would destroy a source: an output is the same file, also through a link, or a DVD folder
// holds the source.
bool WouldOverwriteSource(
    const SourceFiles& sources, const std::vector<std::string>& outputs, bool outputs_are_folders);

}
