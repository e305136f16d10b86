#pragma once

#include "common/controls/boundless_slider.h"
#include "common/controls/skin_records.h"
#include "platform/ui/pack/skin_control.h"

namespace pictoreel {

using namespace common;

// Says that work goes on or, with Progress, how much of it is done.
class TKVZBoundlessSlider : public BoundlessSlider<TspSkinCustomControl> {
public:
    explicit TKVZBoundlessSlider(TComponent* owner);

    void SetRun(bool run); // begins on the left; ends Progress
    bool Progress() const { return progress_; }
    void SetProgress(bool progress); // begins at Min; ends Run
    // A step is at least one pixel and less than half the width. The least is below the most, and the position between
    // them. Other values are ignored.
    int Interval() const { return BoundlessSlider::Interval; }
    void SetInterval(int pixels);
    int Min() const { return min_; }
    void SetMin(int least);
    int Max() const { return max_; }
    void SetMax(int most);
    int Position() const { return progress_ ? position_ : 0; }
    void SetPosition(int position);

protected:
    const TKVZBoundlessSliderSkinData* GetSkinData() const override { return Record<TKVZBoundlessSliderSkinData>(); }
    Colors GetColors() const override;
    void Paint() override { TspSkinCustomControl::Paint(); }
    void CreateControlDefaultImage(TCanvas&) override { BoundlessSlider::Paint(); }
    void CreateControlSkinImage(TCanvas& canvas) override;
    void PaintThumbs(const Colors& colors) override;
    void PaintBands(const Colors& colors) override;
    bool BandMoves() const override { return !progress_ && BoundlessSlider::BandMoves(); }
    void Move() override;

private:
    void Hold(int position);
    int Filled(int width) const;
    TRect ProgressArea() const;

    bool progress_ = false;
    int min_ = 0;
    int max_ = 100;
};

}
