/*
 * Declares the component that offers the transitions and mixes frames by them.
 */
#pragma once

#include "transition.h"

#include "platform/com/object.h"
#include "platform/media/images.h"

namespace images {

class ImageCompose : public com::Object<IImageCompose3> {
public:
    const std::vector<TransitionInfo>& Transitions() const override;
    ComPtr<IKIVUncompressedVideoFrame> Compose(
        IKIVUncompressedVideoFrame* from, IKIVUncompressedVideoFrame* to, double completeness, int32_t id) override;

private:
    /* Matches the id that transition_ starts with, so the two agree from the start. */
    int32_t id_ = 0;
    Transition transition_{0};
};

}
