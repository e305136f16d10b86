#include "kvzboundlessslider.h"

namespace disctorch {

template <std::derived_from<TControl> Base>
BoundlessSlider<Base>::BoundlessSlider(TComponent* owner) : Base(owner)
{
    timer_.SetInterval(30);
    timer_.SetEnabled(false);
    timer_.OnTimer = {this, &BoundlessSlider::Move};
}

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
void BoundlessSlider<Base>::Move(TComponent*)
{
    moving_ = true;
    // By now the band has left on the right, and its double has come in on the left.
    if (SliderStyle == bsGradient && position_ > this->Width() + Length())
        position_ = Length();
    position_ += Interval;
    if (SliderStyle == bsThumbs && position_ > this->Width())
        position_ = 2 - (Length() + Gap()) * ThumbCount;
    this->Invalidate();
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
        if (moving_)
            for (int left : {BandLeft(), BandLeft() - this->Width()})
                PaintBand(left, colors);
        PaintCaption();
    }
    if (BorderStyle == sRect3D)
        this->canvas_.FrameRect(this->ClientRect(), clBtnShadow, clBtnHighlight);
    else
        DrawFlatBorder(this->canvas_, this->ClientRect(), BorderStyle, ColorBorder);
}

// From the middle to both sides.
template <std::derived_from<TControl> Base>
void BoundlessSlider<Base>::PaintBand(int left, const Colors& colors)
{
    int const half = (Length() - 2) / 2;
    int const height = this->Height() - 2;
    TCanvasPart const part(this->canvas_, TRect::At({left + 2, 1}, {2 * half - 1, height}));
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
    if (moving_)
        for (int left : {BandLeft(), BandLeft() - this->Width()})
            if (left < x && x <= left + Length())
                covered = (left + Length() + 1.0 - x) / Length();
    int const light = static_cast<int>(std::min(covered, 1 - covered) * 2 * 255);
    this->canvas_.Font.color = Rgb(light, light, light);
    this->canvas_.TextOut(x, (this->Height() - size.height) / 2, *this->Caption);
}

void TKVZBoundlessSlider::SkinChanged()
{
    if (auto* element = Element()) {
        ColorBorder = element->GetColor(0);
        ColorBack = element->GetColor(1);
        ColorThumb = element->GetColor(2);
        ColorThumbEnd = element->GetColor(3);
    }
    BoundlessSlider::SkinChanged();
}

void TKVZBoundlessSlider::Paint()
{
    if (DrawThemeRect(canvas_, ClientRect(), "PROGRESS", 1, 0))
        DrawThemeRect(canvas_, TRect::At({BandLeft(), 1}, {Length(), Height() - 2}), "PROGRESS", 3, 0);
    else
        BoundlessSlider::Paint();
}

TspKVZBoundlessSlider::Colors TspKVZBoundlessSlider::GetColors() const
{
    if (!SkinData())
        return BoundlessSlider::GetColors();
    const TspSkinColors& colors = SkinData()->SkinColors;
    return {colors.cWindow, colors.cBtnShadow, colors.cWindow};
}

template class BoundlessSlider<Skinned<TCustomControl>>;
template class BoundlessSlider<TspSkinCustomControl>;

}
