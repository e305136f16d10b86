/*
 * Searches the document's text for effect elements and tries each distinct name on an
 * ImageTransforms object, collecting those that yield no effect.
 */
#include "missing_effects.h"

#include "platform/com/server.h"
#include "platform/media/images.h"

#include <set>

namespace vidoshift::UniversalConverter {

std::string MissingEffects(std::string_view document)
{
    std::set<std::string_view> effects;
    for (std::string_view kind : {"<ImageTransform-", "<ImagePaint-"}) {
        // Skipping the "<" turns "<ImagePaint-A/>" into "ImagePaint-A"; a name without a
        // terminator runs to the document's end.
        for (size_t at = document.find(kind); at != document.npos; at = document.find(kind, at + 1))
            effects.insert(document.substr(at + 1, document.find_first_of(" \t\r\n/>", at) - at - 1));
    }
    std::string missing;
    auto const transforms = com::Create<ImageTransforms>();
    for (std::string_view effect : effects) {
        // If the object cannot be created, every effect counts as missing.
        if (transforms && transforms->SetXml("<transforms><" + std::string(effect) + "/></transforms>") &&
            transforms->EffectsCount() > 0)
            continue;
        missing += (missing.empty() ? "" : " ") + std::string(effect);
    }
    return missing;
}

}
