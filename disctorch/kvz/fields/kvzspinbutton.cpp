/*
 * Turns presses on two stacked arrows, and drags from the rows between them, into calls of OnStep
 * and OnDrag. PartPressed notes the height of the first press, and Risen measures from there,
 * which sets both the repeat time and the distance of a drag. Painting goes by the state of each
 * arrow and takes a skin first, then the system's theme, then flat drawing.
 */
#include "kvzspinbutton.h"

#include "platform/ui/pack/controls/skin_parts.h"

namespace disctorch {
namespace {

// The pictures of a button's state, in the order of TSkinState; with masks these follow for each state.
enum Picture { kTop, kMiddle, kBottom, kArrowUp, kArrowDown, kPictureCount };
constexpr int kStates = 4;

}

TKVZSpinButton::TKVZSpinButton(TComponent* owner) : PartsControl(owner)
{
    ControlStyle = {csCaptureMouse, csClickEvents};
    Cursor = crArrow;
}

// Layout.

void TKVZSpinButton::SetBounds(int left, int top, int width, int height)
{
    // Taken before width changes: with left 80, width 20 and a picture 13 wide, the button moves
    // to 87 and still ends at 100.
    int const right = left + width;
    if (auto* element = Element())
        width = element->GetPictures().PartSize(kTop).width;
    PartsControl::SetBounds(right - width, top, width, height);
}

TRect TKVZSpinButton::ButtonRect(int part) const
{
    int const half = Height() / 2;
    return part == kUp ? TRect{0, 0, Width(), half} : TRect{0, half, Width(), Height()};
}

int TKVZSpinButton::PartAt(TPoint place) const
{
    // In a height of 20 the rows 9, 10 and 11 lie between the arrows.
    int const from_middle = place.y - Height() / 2;
    if (SeparateButton && std::abs(from_middle) < 2)
        return kBetween;
    return from_middle > 0 ? kDown : kUp;
}

bool TKVZSpinButton::Accepts(const TKVZSkinElement& element) const
{
    const SkinPictures& pictures = element.GetPictures();
    // Five pictures in four states make 20. The first mustn't be empty, as SetBounds takes the
    // width from it.
    return pictures.CountWithoutMasks() >= kPictureCount * kStates && !pictures[kTop].Empty();
}

void TKVZSpinButton::SkinChanged()
{
    SetBounds(Bounds());
    PartsControl::SkinChanged();
}

// Input.

int TKVZSpinButton::InButton() const
{
    return PressedPart() == kUp ? 1 : PressedPart() == kDown ? -1 : 0;
}

void TKVZSpinButton::PartPressed(int)
{
    // A repeat keeps the first place, so moving the pointer while an arrow is held changes Risen
    // and with it the speed.
    if (!Repeated())
        press_ = Pointer().y;
    OnStep(InButton());
}

Milliseconds TKVZSpinButton::RepeatTime() const
{
    constexpr Milliseconds kFirst = 600, kBelow = 100;
    return !Repeated() ? kFirst : Risen() < 0 ? kBelow : StepTime;
}

void TKVZSpinButton::MouseMove(TShiftState shift, int x, int y)
{
    PartsControl::MouseMove(shift, x, y);
    // A drag keeps its cursor while the pointer is over an arrow.
    Cursor = PressedPart() == kBetween || HotPart() == kBetween ? crVSplit : crArrow;
    if (PressedPart() == kBetween)
        OnDrag(Risen());
}

// Painting.

void TKVZSpinButton::Paint()
{
    for (int part : {kUp, kDown})
        if (auto* element = Element())
            PaintSkin(element->GetPictures(), part);
        else if (!DrawThemeRect(canvas_, ButtonRect(part), "SPIN", 1 + part, 1 + State(part)))
            PaintFlat(part);
}

void TKVZSpinButton::PaintSkin(const SkinPictures& pictures, int part)
{
    int const state = State(part);
    // State 2 begins at picture 10, or at 20 where masks double the share of a state.
    int const first = state * kPictureCount * (pictures.HasMasks() ? 2 : 1);
    auto const pieces = pictures.Pieces(first, kPictureCount, kPictureCount);
    TRect const rect = ButtonRect(part);
    DrawSkinBarVert(canvas_, rect, pieces, true);
    const TBitmap& arrow = pieces[part == kUp ? kArrowUp : kArrowDown];
    canvas_.Draw((Width() - arrow.Width()) / 2, rect.top + (rect.Height() - arrow.Height()) / 2, arrow);
}

void TKVZSpinButton::PaintFlat(int part)
{
    TRect const rect = ButtonRect(part);
    TSkinState const state = State(part);
    bool const down = state == skDown;
    bool const hot = state == skActive;
    FillFace(canvas_, rect,
        down      ? DownFaceColor
            : hot ? ActiveFaceColor
                  : FaceColor,
        down      ? DownFaceColorEnd
            : hot ? ActiveFaceColorEnd
                  : FaceColorEnd,
        Gradient);
    if (Style != sRect3D) {
        TColor const border = hot || down ? ActiveBorderColor : BorderColor;
        canvas_.FrameRect(rect, border);
        // The corners of both together may be round.
        canvas_.SetClip(rect);
        // Draws the border of the whole button, cut to this half, so the edge between the arrows
        // isn't rounded.
        DrawFlatBorder(canvas_, ClientRect(), Style, border);
        canvas_.ResetClip();
    } else if (down) {
        canvas_.FrameRect(rect, clBtnShadow, clBtnHighlight);
    } else {
        if (hot)
            canvas_.FrameRect(rect.Inset(1), clNone, clBtnShadow);
        canvas_.FrameRect(rect, clBtnHighlight, hot ? cl3DDkShadow : clBtnShadow);
    }
    // A pressed arrow moves by one pixel to the right and down, as down counts as 1.
    DrawArrow(canvas_, rect.Moved(down, down), part == kUp ? arUp : arDown, Enabled() ? clBtnText : clGrayText);
}

}
