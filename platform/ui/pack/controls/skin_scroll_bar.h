#pragma once

#include "platform/ui/pack/controls/scroll_parts.h"
#include "platform/ui/pack/controls/skin_parts.h"

namespace ui {

// Shows which part of something long is seen. Position goes from Min to Max - PageSize.
class TspSkinScrollBar : public ScrollBarControl<TspSkinCustomControl> {
public:
    explicit TspSkinScrollBar(TComponent* owner);

    Property<int> PageSize{this, 0, &TspSkinScrollBar::Settle};

    int ArrowLength() const override;

    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;

protected:
    int Range() const override;
    int ThumbLength(int track) const override;
    Span Track() const override;
    TSkinState State(int part) const override;
    const TspDataSkinScrollBarControl* GetSkinData() const override { return Record<TspDataSkinScrollBarControl>(); }
    void CreateControlDefaultImage(TCanvas& canvas) override;
    void CreateControlSkinImage(TCanvas& canvas) override;
};

}
