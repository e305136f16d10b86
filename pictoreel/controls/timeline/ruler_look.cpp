// How the ruler draws itself, from its skin or without one.

#include "common/controls/skin_records.h"
#include "look.h"
#include "pictoreel/utils/kivtime.h"
#include "ruler.h"
#include "timeline.h"

namespace pictoreel {
namespace {

// Width in pixels of the thumb drawn without a skin. Half of it is also the room left under the
// thumb's tip.
constexpr int kThumbWidth = 8;

}

const TspDataSkinControl* TKIVScaleSlider3::GetSkinData() const
{
    return Skin();
}

// Null when there is no skin record. The painting methods test for that and then draw plain shapes
// instead of pictures.
const TKIVScaleSliderSkinData3* TKIVScaleSlider3::Skin() const
{
    return Record<TKIVScaleSliderSkinData3>();
}

void TKIVScaleSlider3::Paint()
{
    // While updates run, here or in the timeline, the last finished picture is copied, so
    // half-made changes don't show. A cursor on the move must still follow the mouse and is
    // painted as usual, and so is the first picture, when there is nothing to copy yet.
    bool const waits = updates_ > 0 || (timeline_ && timeline_->Updating());
    if (waits && !moving_cursor_ && !shown_.Empty()) {
        canvas_.Copy(0, 0, shown_, shown_.Area());
        return;
    }
    TspSkinCustomControl::Paint();
    shown_ = Picture();
}

void TKIVScaleSlider3::CreateControlDefaultImage(TCanvas& canvas)
{
    canvas.FillRect(ClientRect(), skin::kWindow);
    canvas.FrameRect(ClientRect(), skin::kPanelLine);
    PaintScale(canvas);
}

void TKIVScaleSlider3::CreateControlSkinImage(TCanvas& canvas)
{
    // The scale goes on top of the skin's own image and the focus frame, so this order has to
    // stay.
    TspSkinCustomControl::CreateControlSkinImage(canvas);
    if (Focused())
        DrawFocusFrame(canvas, ClientRect(), SkinData());
    PaintScale(canvas);
}

void TKIVScaleSlider3::PaintScale(TCanvas& canvas)
{
    // The order below is the order of stacking: guides lie lowest, then areas, ticks and markers,
    // and the thumb of the selected position covers the moving one.
    look::LineColors const colors = look::LinesOf(timeline_);
    canvas.Font = Font;
    if (timeline_)
        for (int x : timeline_->Guides())
            DrawDotVertLineRect(canvas, x, 0, Height(), CursorStyle, colors.guide);
    PaintAreas(canvas);
    PaintTicks(canvas);
    PaintMarkers(canvas);
    if (moving_cursor_)
        PaintThumb(canvas, move_cursor_, true, colors.move_cursor);
    if (ShowThumb)
        PaintThumb(canvas, select_, false, colors.cursor);
}

void TKIVScaleSlider3::PaintAreas(TCanvas& canvas)
{
    auto* const skin = Skin();
    TRect const inside = skin ? skin->Piece().BetweenCorners(ClientRect()) : ClientRect().Inset(0, 1);
    auto const fill = [&](double from, double to, TColor color,
                          const SkinPieceValue TKIVScaleSliderSkinData3::* piece) {
        // Inside this part coordinates count from the corner of the inner rectangle, which is why
        // its left is taken off below. An area that begins before the view is cut to start at 0.
        TCanvasPart const part(canvas, inside);
        TRect const area{std::max(PosToPixel(from) - inside.left, 0), 0, PosToPixel(to) - inside.left, inside.Height()};
        if (skin)
            DrawSkinRect(canvas, area, SkinData()->Picture(*skin), skin->*piece);
        else
            canvas.FillRect(area, color);
    };
    using Record = TKIVScaleSliderSkinData3;
    // With a critical position of 80 and a big area up to 100, green ends at 80 and the critical
    // colour runs from 80 to 100. With a big area up to 60, green runs to 60 and there is no
    // critical part.
    bool const critical = CriticalPos > 0 && BigAreaSize > CriticalPos;
    fill(start_, small_area_, skin::kAmber, &Record::SelectArea);
    fill(std::max<double>(small_area_, start_), critical ? CriticalPos : BigAreaSize, skin::kGreen,
        &Record::BigSelectArea);
    if (critical)
        fill(CriticalPos, BigAreaSize, skin::kCursor, &Record::CriticalSelectArea);
    // A negative position means no critical mark. Zero still gets its mark, though no critical
    // area.
    if (CriticalPos < 0)
        return;
    int const x = PosToPixel(CriticalPos);
    if (skin)
        DrawCutOut(canvas, TRect::Around({x, Height() / 2}, {skin->CriticalLabelRect->Width(), Height()}),
            SkinData()->Picture(*skin), skin->CriticalLabelRect, skin->TransparentColor);
    else
        canvas.FillRect({x - 2, 0, x + 1, Height()}, skin::kCursor);
}

// About a hundred ticks whatever the view, and a time wherever there is room for one.
void TKIVScaleSlider3::PaintTicks(TCanvas& canvas)
{
    auto const label = [this](double position) {
        int const whole = static_cast<int>(position);
        return (ScaleType == 0 ? std::to_string(whole) : KIVUTILS::TimeToStr(whole, 1)) + *StringAddition;
    };
    // The label for zero stands in for all others when they are spaced and centred, so a longer
    // text reaches further to the right.
    TSize const sample = canvas.TextExtent(label(0));
    canvas.Font.color = skin::kMutedText;
    // Pixels for one unit of the scale. As a lower limit for the step it keeps ticks from coming
    // closer than one a unit.
    int const unit = static_cast<int>(Width() / (end_ - start_));
    // At a width of 800 a view of 40 units gives a step of 20, and a view of 400 units gives 8.
    // The 1 keeps the loop moving when both other values are 0.
    int const step = std::max({Width() / 100, unit, 1});
    for (int x = 0, since_label = 0; x <= Width(); x += step, since_label += step) {
        // With labels 30 wide and a step of 8, the first time comes at 64, the first tick at or
        // past 60, and the next at 128. The left edge itself gets none.
        bool const major = since_label >= 2 * sample.width;
        int const length = major ? 6 : 4;
        if (MainScaleTicks)
            canvas.FillRect({x, 1, x + 1, length}, skin::kHotLine);
        else
            canvas.FillRect({x, Height() - length, x + 1, Height() - 1}, skin::kHotLine);
        if (!major)
            continue;
        since_label = 0;
        canvas.TextOut(
            x - sample.width / 2, MainScaleTicks ? length : Height() - length - sample.height, label(PixelToPos(x)));
    }
}

// A skin's marks are pictures, else they are heads on lines.

const TRect& TKIVScaleSlider3::MarkerPicture(int index) const
{
    // Needs a skin, so callers test for one first. Being active counts before being fixed.
    if (index == Markers.ActivedMarker())
        return Skin()->ActivedMarkerRect;
    return Markers[index]->Fixed ? Skin()->FixedMarkerRect : Skin()->MarkerRect;
}

TRect TKIVScaleSlider3::MarkerPlace(int index) const
{
    int const x = PosToPixel(Markers[index]->Value());
    if (auto* const skin = Skin())
        return TRect::Around({x, skin->YForMarker}, MarkerPicture(index).Size());
    // Without a skin the place is a strip of the full height, wider than the line itself.
    return {x - 3, 0, x + 5, Height()};
}

void TKIVScaleSlider3::PaintMarkers(TCanvas& canvas)
{
    for (int i = 0; i < Markers.Count(); i++) {
        TKIVMarker3 const& marker = *Markers[i];
        int const x = PosToPixel(marker.Value());
        if (!marker.Visible() || x < 0 || x > Width())
            continue;
        if (auto* const skin = Skin()) {
            DrawCutOut(canvas, MarkerPlace(i), SkinData()->Picture(*skin), MarkerPicture(i), skin->TransparentColor);
            continue;
        }
        TColor const color = look::LinesOf(timeline_).Of(Markers, i);
        DrawDotVertLineRect(canvas, x, 0, Height(), CursorStyle, color);
        // Near an end of the ruler the head is squeezed instead of cut off: at x = 2 its corners
        // are at 1 and 6.
        TPoint const corners[] = {{std::max(x - 4, 1), 0}, {x, 4}, {std::min(x + 4, Width() - 1), 0}};
        canvas.Polygon(corners, color, color);
        canvas.Font.color = color;
        // The caption goes to the edge that the ticks leave free.
        canvas.TextOut(x + 7, MainScaleTicks ? Height() - 11 : 1, marker.Caption());
    }
}

const TRect& TKIVScaleSlider3::ThumbPicture(bool moving) const
{
    // Needs a skin, like the pictures of the markers.
    auto& skin = *Skin();
    if (moving)
        return ThumbType == ttTop ? skin.SmallMoveCursorRect : skin.MoveCursorRect;
    return ThumbType == ttTop ? skin.SmallCursorRect : skin.CursorRect;
}

TRect TKIVScaleSlider3::ThumbPlace(double position, bool moving) const
{
    int const x = PosToPixel(position);
    auto* const skin = Skin();
    if (!skin)
        return {x - kThumbWidth / 2, 0, x + kThumbWidth / 2, Height()};
    // The skin sets the height of the small thumbs only. Others are centred on the ruler.
    int const top_y = moving ? skin->YForMoveCursor : skin->YForSmallCursor;
    return TRect::Around({x, ThumbType == ttTop ? top_y : Height() / 2}, ThumbPicture(moving).Size());
}

void TKIVScaleSlider3::PaintThumb(TCanvas& canvas, double position, bool moving, TColor color)
{
    TRect const place = ThumbPlace(position, moving);
    if (auto* const skin = Skin()) {
        DrawCutOut(canvas, place, SkinData()->Picture(*skin), ThumbPicture(moving), skin->TransparentColor);
        return;
    }
    int const x = place.Centre().x, half = kThumbWidth / 2;
    // At a height of 28 the sides run straight down to 16 and then meet in the tip at 24.
    int const shoulder = (Height() - half) * 2 / 3;
    TPoint const corners[] = {
        {place.left, 2}, {place.right, 2}, {place.right, shoulder}, {x, Height() - half}, {place.left, shoulder}};
    canvas.Polygon(corners, color, color);
}

}
