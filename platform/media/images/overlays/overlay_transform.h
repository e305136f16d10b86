#pragma once

#include "overlay_setting.h"

#include "platform/com/object.h"
#include "platform/media/images.h"
#include "platform/media/images/transitions/appearance.h"

namespace images {

class OverlayTransform : public com::Object<IOverlayTransform> {
public:
    HRESULT SetSetting(std::string_view xml) override;
    HRESULT Compose(double ms, IKIVUncompressedVideoFrame* overlay, IKIVUncompressedVideoFrame* main) override;

private:
    Frame WithoutKeyColor(const Frame& overlay);
    // The overlay as far as its transitions have brought it.
    const Texture& Shown(double ms, const Texture& picture, double shape);

    OverlaySetting setting_;
    Appearance coming_{Appearance::Way::Comes, 0};
    Appearance going_{Appearance::Way::Goes, 0};
    Layer layer_;
    // The overlay with a hole where the key colour was, for as long as its content is the same.
    Frame keyed_;
    uint64_t keyed_id_ = 0;
};

}
