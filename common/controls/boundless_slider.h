#pragma once
// Bars that say that work goes on, without saying how much is done.

#include "drawing.h"
#include "platform/ui/control/control.h"

namespace common {

enum TKVZBlsSliderStyle { bsGradient, bsThumbs }; // one soft band with the caption behind it, or some thumbs

// What runs out on the right comes in again on the left.
template <std::derived_from<TControl> Base>
class BoundlessSlider : public Base {
public:
    using Base::Base;

    Property<TKVZBorderStyle> BorderStyle{this, sRect3D};
    Property<TKVZBlsSliderStyle> SliderStyle{this, bsGradient};
    Property<int> ThumbLength{this, 30};
    Property<bool> AutoThumbLength{this, true}; // thumbs are half as long as high
    Property<int> ThumbCount{this, 3};
    int Interval = 2; // pixels at a time
    Property<TColor> ColorBorder{this, clBtnShadow};
    Property<TColor> ColorBack{this, clWindow};
    Property<TColor> ColorThumb{this, clBtnShadow};
    Property<TColor> ColorThumbEnd{this, clWindow};

    bool Run() const { return run_; }
    void SetRun(bool run);
    void Clear(); // stands still at the start; Run keeps its value

    bool Has(TPoint point) const override
    {
        return Base::Has(point) && !IsCutOff(point, this->ClientRect(), BorderStyle);
    }

protected:
    struct Colors {
        TColor back, thumb, thumb_end;
    };
    virtual Colors GetColors() const { return {ColorBack, ColorThumb, ColorThumbEnd}; }
    void Paint() override;
    virtual void PaintThumbs(const Colors& colors);
    virtual void PaintBands(const Colors& colors);
    void PaintBand(int left, int length, const Colors& colors);
    void PaintCaption();
    // Of the band, and of each thumb.
    int Length() const;
    int Gap() const { return std::max((this->Height() - 4) / 10, 1); }
    int BandLeft() const;
    virtual bool BandMoves() const { return moving_; }
    virtual void Move(); // one step

    int position_ = 0; // where the band ends, or the first thumb begins

private:
    bool run_ = false;
    bool moving_ = true; // nothing of the band is seen after Clear
    TTimer timer_{30, [this](TComponent*) {
                      moving_ = true;
                      Move();
                      this->Invalidate();
                  }};
};

template <std::derived_from<TControl> Base>
void BoundlessSlider<Base>::SetRun(bool run)
{
    run_ = run;
    timer_.SetEnabled(run);
}

template <std::derived_from<TControl> Base>
void BoundlessSlider<Base>::Clear()
{
    timer_.SetEnabled(false);
    moving_ = false;
    position_ = 0;
    this->Invalidate();
}

template <std::derived_from<TControl> Base>
void BoundlessSlider<Base>::Move()
{
    // By now the band has left on the right, and its double has come in on the left.
    if (SliderStyle == bsGradient && position_ > this->Width() + Length())
        position_ = Length();
    position_ += Interval;
    if (SliderStyle == bsThumbs && position_ > this->Width())
        position_ = 2 - (Length() + Gap()) * ThumbCount;
}

template <std::derived_from<TControl> Base>
int BoundlessSlider<Base>::Length() const
{
    int const length = SliderStyle == bsThumbs && AutoThumbLength ? (this->Height() - 4) / 2 : *ThumbLength;
    return std::max(std::min(length, this->Width() - 2), 0);
}

// It stands on the left until it first moves.
template <std::derived_from<TControl> Base>
int BoundlessSlider<Base>::BandLeft() const
{
    return position_ == 0 ? 0 : position_ - Length();
}

template <std::derived_from<TControl> Base>
void BoundlessSlider<Base>::Paint()
{
    Colors const colors = GetColors();
    this->canvas_.FillRect(this->ClientRect(), colors.back);
    if (SliderStyle == bsThumbs) {
        PaintThumbs(colors);
    } else {
        PaintBands(colors);
        PaintCaption();
    }
    if (BorderStyle == sRect3D)
        DrawSunkenFrame(this->canvas_, this->ClientRect(), clBtnShadow, clBtnHighlight);
    else
        DrawFlatBorder(this->canvas_, this->ClientRect(), BorderStyle, ColorBorder);
}

template <std::derived_from<TControl> Base>
void BoundlessSlider<Base>::PaintBands(const Colors& colors)
{
    if (!BandMoves())
        return;
    for (int left : {BandLeft(), BandLeft() - this->Width()})
        PaintBand(left + 1, Length() - 2, colors);
}

// From the middle to both sides.
template <std::derived_from<TControl> Base>
void BoundlessSlider<Base>::PaintBand(int left, int length, const Colors& colors)
{
    int const half = length / 2;
    int const height = this->Height() - 2;
    TCanvasPart const part(this->canvas_, TRect::At({left + 1, 1}, {2 * half - 1, height}));
    this->canvas_.GradientRight({-1, 0, half - 1, height}, colors.thumb_end, colors.thumb);
    this->canvas_.GradientRight({half - 1, 0, 2 * half - 1, height}, colors.thumb, colors.thumb_end);
}

template <std::derived_from<TControl> Base>
void BoundlessSlider<Base>::PaintThumbs(const Colors& colors)
{
    int left = position_ + 2;
    for (int i = 0; i < ThumbCount && left < this->Width(); i++, left += Length() + Gap())
        this->canvas_.GradientDown({left, 2, left + Length(), this->Height() - 2}, colors.thumb, colors.thumb_end);
}

// The text becomes lighter while the band passes where it begins.
template <std::derived_from<TControl> Base>
void BoundlessSlider<Base>::PaintCaption()
{
    TSize const size = this->canvas_.TextExtent(*this->Caption);
    int const x = (this->Width() - size.width) / 2;
    double covered = 0;
    if (BandMoves())
        for (int left : {BandLeft(), BandLeft() - this->Width()})
            if (left < x && x <= left + Length())
                covered = (left + Length() + 1.0 - x) / Length();
    int const light = static_cast<int>(std::min(covered, 1 - covered) * 2 * 255);
    this->canvas_.Font.color = Rgb(light, light, light);
    this->canvas_.TextOut(x, (this->Height() - size.height) / 2, *this->Caption);
}

}
