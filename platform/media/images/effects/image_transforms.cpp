#include "image_transforms.h"

#include "platform/media/frames.h"

#include <algorithm>

namespace images {

bool ImageTransforms::SetXml(std::string_view xml)
{
    // Previews set the same text again for every picture; the steps remember what they did.
    if (!xml_.empty() && xml == xml_)
        return true;
    bool const read = ReadSteps(xml, steps_);
    xml_ = read ? xml : "";
    return read;
}

int32_t ImageTransforms::EffectsCount() const
{
    return static_cast<int32_t>(std::ranges::count_if(steps_, [](auto& step) { return step->IsEffect(); }));
}

Frame ImageTransforms::Transform(double ms, std::span<const Frame> sources)
{
    if (sources.empty() || !media::HasPixels(sources[0].Get()))
        return nullptr;
    Frame const& source = sources[0];
    Pictures pictures(sources);
    for (auto const& step : steps_) {
        if (step->When().Contains(ms))
            step->Run(pictures, step->When().At(ms));
    }
    Frame const result = pictures[0];
    if (!result || result->ContentId() == source->ContentId())
        return source;
    // The steps keep what they made, so the caller gets a copy of its own.
    Frame own = media::Copy(result);
    media::CopyTime(*source, *own);
    return own;
}

}
