/*
 * Lists the transitions and mixes two video frames by the one asked for, or returns nothing when
 * either has no pixels.
 */
#include "image_compose.h"

#include "platform/media/frames.h"

#include <algorithm>

namespace images {

const std::vector<TransitionInfo>& ImageCompose::Transitions() const
{
    static const std::vector<TransitionInfo> list = [] {
        std::vector<TransitionInfo> infos;
        for (const Recipe* recipe : AllTransitions())
            infos.push_back({recipe->id, recipe->name, recipe->category});
        return infos;
    }();
    return list;
}

ComPtr<IKIVUncompressedVideoFrame> ImageCompose::Compose(
    IKIVUncompressedVideoFrame* from, IKIVUncompressedVideoFrame* to, double completeness, int32_t id)
{
    if (!media::HasPixels(from) || !media::HasPixels(to))
        return nullptr;
    // The exchange stores the new id and yields the old one, so a run of frames with one id shares
    // one transition.
    if (id != std::exchange(id_, id))
        transition_ = Transition(id);
    return transition_.Mix(from, to, completeness);
}

}
