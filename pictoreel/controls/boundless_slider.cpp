/*
 * Shows either a thumb that goes round without end or a bar filled in proportion. progress_
 * chooses between the two and position_ serves both, as a place in pixels or as a value from min_
 * to max_, so each change into a mode sets it anew. With a skin record the control paints itself;
 * otherwise the base class paints and calls the overrides here.
 */
#include "boundless_slider.h"

namespace pictoreel {

TKVZBoundlessSlider::TKVZBoundlessSlider(TComponent* owner) : BoundlessSlider(owner)
{
    SetSkinDataName("KVZBoundlessSlider");
}

void TKVZBoundlessSlider::SetRun(bool run)
{
    if (run) {
        progress_ = false;
        Hold(0);
    }
    BoundlessSlider::SetRun(run);
}

void TKVZBoundlessSlider::SetProgress(bool progress)
{
    progress_ = progress;
    if (progress) {
        // Switching the run off leaves progress_ alone, so the flag set above survives this call.
        SetRun(false);
        Hold(min_);
    }
    Invalidate();
}

void TKVZBoundlessSlider::SetInterval(int pixels)
{
    // At a width of 200, steps from 1 to 99 are accepted.
    if (pixels >= 1 && pixels < Width() / 2)
        BoundlessSlider::Interval = pixels;
}

void TKVZBoundlessSlider::SetMin(int least)
{
    // Keeping the least below the most also keeps Filled from dividing by zero.
    if (least >= max_)
        return;
    min_ = least;
    Hold(progress_ ? std::max(position_, min_) : position_);
}

void TKVZBoundlessSlider::SetMax(int most)
{
    if (most <= min_)
        return;
    max_ = most;
    Hold(progress_ ? std::min(position_, max_) : position_);
}

void TKVZBoundlessSlider::SetPosition(int position)
{
    if (progress_ && position >= min_ && position <= max_)
        Hold(position);
}

void TKVZBoundlessSlider::Hold(int position)
{
    position_ = position;
    Invalidate();
}

int TKVZBoundlessSlider::Filled(int width) const
{
    // Computed in double, so that limits far apart do not overflow: 0 between -50 and 150 fills 50
    // of 200 pixels.
    return static_cast<int>(width * (double(position_) - min_) / (double(max_) - min_));
}

// Without a record of its own, the slider still takes the skin's colours.

TKVZBoundlessSlider::Colors TKVZBoundlessSlider::GetColors() const
{
    if (!SkinData())
        return BoundlessSlider::GetColors();
    const TspSkinColors& colors = SkinData()->SkinColors;
    return {colors.cWindow, colors.cBtnShadow, colors.cWindow};
}

void TKVZBoundlessSlider::PaintThumbs(const Colors& colors)
{
    if (!progress_)
        return BoundlessSlider::PaintThumbs(colors);
    int const length = std::max(Length(), 1);
    // Cuts the last block off where the filled part ends.
    TCanvasPart const part(canvas_, {0, 0, Filled(Width()), Height()});
    for (int left = 0; left < Filled(Width()); left += length + Gap())
        canvas_.GradientDown({left, 2, left + length, Height() - 1}, colors.thumb, colors.thumb_end);
}

void TKVZBoundlessSlider::PaintBands(const Colors& colors)
{
    if (progress_)
        PaintBand(1, Filled(Width()), colors);
    else
        BoundlessSlider::PaintBands(colors);
}

// A skin has an area in which the thumb goes round.

TRect TKVZBoundlessSlider::ProgressArea() const
{
    auto& skin = *GetSkinData();
    const TRect &area = skin.ProgressArea, &whole = skin.SkinRect;
    // The margins on the right and below keep the skin's size: an area ending at 90 of 100 ends at
    // 290 of 300.
    return {area.left, area.top, Width() - (whole.Width() - area.right), Height() - (whole.Height() - area.bottom)};
}

void TKVZBoundlessSlider::Move()
{
    if (!GetSkinData())
        return BoundlessSlider::Move();
    TRect const area = ProgressArea();
    position_ += Interval();
    // In an area from 10 to 290, a step of 5 from 288 gives 293, which becomes 13.
    if (position_ > area.right)
        position_ -= area.Width();
}

void TKVZBoundlessSlider::CreateControlSkinImage(TCanvas& canvas)
{
    TspSkinCustomControl::CreateControlSkinImage(canvas);
    auto& skin = *GetSkinData();
    TRect const area = ProgressArea();
    if (area.Empty())
        return;
    TCanvasPart const part(canvas, area);
    auto const draw = [&](int left, int width) {
        DrawSkinRect(canvas, {left, 0, left + width, area.Height()}, SkinData()->Picture(skin), skin.Thumb);
    };
    int const length = skin.Thumb.Place->Width();
    // Inside the canvas part, places count from the area's corner.
    int const left = position_ - area.left - length / 2;
    if (progress_)
        draw(0, Filled(area.Width()));
    else
        for (int round : {-1, 0, 1})
            draw(left + round * area.Width(), length);
    canvas.Font = Font;
    canvas.TextRect(
        {0, 0, area.Width(), area.Height()}, *Caption, {.horizontal = taCenter, .vertical = taVerticalCenter});
}

}
