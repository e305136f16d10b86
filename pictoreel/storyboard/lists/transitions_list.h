#pragma once

#include "effect_list.h"

namespace pictoreel {

class TVideoComposeListItem : public TDynamicListItem {
public:
    explicit TVideoComposeListItem(TspSkinCustomListView* list_view);

    int EffectID = -1; // up to 0 none

protected:
    TBitmap Render(double progress) override;
    Loop Played() const override { return {-0.1, 0.9}; }
};

// The transitions there are. Each is shown between the first two pictures of LargeImages.
class TVideoComposeListView : public EffectList<TDynamicListView, TVideoComposeListItem> {
public:
    explicit TVideoComposeListView(TComponent* owner);

    // 0 for one that isn't there.
    int GetEffectID(int category, int index) const
    {
        return std::max(EffectsByCategory::GetEffectID(category, index), 0);
    }
    TBitmap Compose(int effect, double completeness) const;

protected:
    void ImagesChanged() override;

private:
    ComPtr<IImageCompose3> const compose_;
    ComPtr<IKIVUncompressedVideoFrame> sample_a_, sample_b_;
};

}
