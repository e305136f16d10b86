#pragma once

#include "platform/ui/pack/controls/skin_parts.h"

namespace ui {

// Two arrows, one above the other, that count a position up and down.
class TspSkinUpDown : public TspSkinPartsControl {
public:
    explicit TspSkinUpDown(TComponent* owner);

    Property<int> Min{this, 0, &TspSkinUpDown::Settle};
    Property<int> Max{this, 100, &TspSkinUpDown::Settle};
    Property<int> Position{this, 0, &TspSkinUpDown::Settle};
    Property<std::string> ButtonSkinDataName{this, "resizebutton"}; // the faces below the arrows

    TNotifyEvent OnChange; // of the position, by whomever
    TNotifyEvent OnUpButtonClick, OnDownButtonClick;

protected:
    enum Part { kUp, kDown };
    TRect PartRect(int part) const;
    int PartAt(TPoint place) const override { return place.y < Height() / 2 ? kUp : kDown; }
    void PartPressed(int part) override;
    bool Repeats(int) const override { return true; }
    const TspDataSkinUpDownControl* GetSkinData() const override { return Record<TspDataSkinUpDownControl>(); }
    void CreateControlDefaultImage(TCanvas& canvas) override;
    void CreateControlSkinImage(TCanvas& canvas) override;

private:
    void Settle();

    int told_ = 0;
};

}
