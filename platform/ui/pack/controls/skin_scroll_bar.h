#pragma once

#include "platform/ui/pack/controls/skin_parts.h"

namespace ui {

enum TScrollBarKind { sbHorizontal, sbVertical };

// Shows which part of something long is seen. Position goes from Min to Max - PageSize.
class TspSkinScrollBar : public TspSkinPartsControl {
public:
    explicit TspSkinScrollBar(TComponent* owner);

    Property<TScrollBarKind> Kind{this, sbHorizontal};
    Property<int> Min{this, 0, &TspSkinScrollBar::Settle};
    Property<int> Max{this, 100, &TspSkinScrollBar::Settle};
    Property<int> PageSize{this, 0, &TspSkinScrollBar::Settle};
    Property<int> Position{this, 0, &TspSkinScrollBar::Settle};
    int SmallChange = 1;
    int LargeChange = 10;

    TNotifyEvent OnChange; // of the position, by whomever

    // How long the arrows at the ends are.
    int ArrowLength() const;

    void MouseMove(TShiftState shift, int x, int y) override;
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;

protected:
    enum Part { kArrowBack, kPageBack, kThumb, kPageOn, kArrowOn, kPartCount };
    // Where it lies; empty when there is no room for it.
    TRect PartRect(int part) const;

    int PartAt(TPoint place) const override;
    TSkinState State(int part) const override;
    void PartPressed(int part) override;
    bool Repeats(int part) const override { return part != kThumb; }
    const TspDataSkinScrollBarControl* GetSkinData() const override { return Record<TspDataSkinScrollBarControl>(); }
    void CreateControlDefaultImage(TCanvas& canvas) override;
    void CreateControlSkinImage(TCanvas& canvas) override;

private:
    void Settle();
    void ScrollBy(int64_t way);
    int Range() const;
    // Along the bar.
    int Along(TPoint place) const { return Kind == sbVertical ? place.y : place.x; }
    struct Span {
        int from;
        int to;
    };
    Span Track() const;
    Span Thumb() const;

    int told_ = 0; // the last position that OnChange came for
    int grip_ = 0; // from the thumb's start to where it was gripped
};

}
