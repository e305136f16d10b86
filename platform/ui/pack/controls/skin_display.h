/*
 * Declares controls that handle no input here and differ in how they draw. The panel and the gauge
 * build on TspSkinCustomControl and supply a plain image for when there is no skin. The bevel and
 * the label build on TspGraphicSkinControl and cover both cases in a single Paint.
 */
#pragma once
// What only shows: panels, lines, labels, gauges.

#include "platform/ui/pack/skin_control.h"

namespace ui {

// Holds other controls.
class TspSkinPanel : public TspSkinCustomControl {
public:
    using TspSkinCustomControl::TspSkinCustomControl;

protected:
    void CreateControlDefaultImage(TCanvas& canvas) override { canvas.FrameRect(ClientRect(), clBtnShadow); }
};

// A line along its lower edge.
class TspSkinBevel : public TspGraphicSkinControl {
public:
    using TspGraphicSkinControl::TspGraphicSkinControl;

protected:
    void Paint() override;
};

class TspSkinLabel : public TspGraphicSkinControl {
public:
    using TspGraphicSkinControl::TspGraphicSkinControl;

    Property<TAlignment> Alignment{this, taLeftJustify};
    Property<TVerticalAlignment> Layout{this, taAlignTop};
    Property<bool> WordWrap{this, false};
    Property<bool> UseSkinFont{this, true};

    // With the font that it shows.
    int TextWidth(std::string_view text) const;

protected:
    const TspDataSkinLabelControl* GetSkinData() const override { return Record<TspDataSkinLabelControl>(); }
    void Paint() override;

private:
    TFont TextFont() const;
};

class TspSkinGauge : public TspSkinCustomControl {
public:
    using TspSkinCustomControl::TspSkinCustomControl;

    Property<int> MinValue{this, 0};
    // A MaxValue that is not above MinValue shows as no progress.
    Property<int> MaxValue{this, 100};
    Property<int> Value{this, 0};

protected:
    const TspDataSkinGaugeControl* GetSkinData() const override { return Record<TspDataSkinGaugeControl>(); }
    void CreateControlDefaultImage(TCanvas& canvas) override;
    void CreateControlSkinImage(TCanvas& canvas) override;

private:
    // The share of length that Value has covered, from 0 to length.
    int Reached(int length) const;
};

}
