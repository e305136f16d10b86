/*
 * Holds the steps read from a text and runs them, in their order, on the pictures given to
 * Transform.
 */
#pragma once

#include "steps.h"

#include "platform/com/object.h"
#include "platform/media/images.h"

namespace images {

class ImageTransforms : public com::Object<IImageTransforms> {
public:
    bool SetXml(std::string_view xml) override;
    int32_t EffectsCount() const override;
    Frame Transform(double ms, std::span<const Frame> sources) override;

private:
    /* Empty after a failed read, so the same text is tried again. */
    std::string xml_;
    Steps steps_;
};

}
