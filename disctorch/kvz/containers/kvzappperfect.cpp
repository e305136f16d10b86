/*
 * Draws a caption and borders around a form and turns mouse input on them into changes of its
 * state and bounds. A hook on the owner brings in window messages, so that the reserved margins
 * and the buttons of an MDI child follow the form. PartAt tells what lies under the mouse and
 * PartClicked acts on a button, while MouseDown records the bounds from which MouseMove resizes.
 * The handlers of the button properties correct one another's flags before they repaint. Painting
 * takes the pictures of a skin if there is one, and plain colours otherwise.
 */
#include "kvzappperfect.h"

namespace disctorch {
namespace {

// Of the active frame; those of the inactive one follow.
enum Picture { kLeft, kMiddle, kRight, kBottomLeft, kBottomRight, kLeftSide, kRightSide, kBottom, kFramePictures };

}

TKVZAppPerfect::TKVZAppPerfect(TForm* owner) : FormFrame(owner)
{
    // The hook reports later changes only, so the first margins are set right after it.
    owner->AddHook({this, &TKVZAppPerfect::FormChanged});
    SetFrame();
}

TKVZAppPerfect::~TKVZAppPerfect()
{
    TKVZAppPerfect::Leave();
}

void TKVZAppPerfect::Leave()
{
    icon_.reset();
    // Framed() is reached only while there is an owner, and a frame that has since taken this
    // one's place is left alone. A second run, from the destructor, finds nothing to undo here.
    if (Owner() && Framed().Frame() == this)
        Framed().SetFrame(nullptr);
    FormFrame::Leave();
}

// The form.

// The borders of a maximised form would only take room.
void TKVZAppPerfect::SetFrame()
{
    bool const has_frame = Framed().BorderStyle != bsNone;
    // Sides and bottom shrink to 0 when maximised, but the top keeps its full height for the
    // caption. FormChanged later reads border_ to learn which of the two layouts is in force.
    border_ = Framed().WindowState() == wsMaximized ? 0 : Border();
    if (has_frame)
        Framed().SetFrame(this, {border_, Border() + kCaptionHeight, border_, border_});
    else
        Framed().SetFrame(nullptr);
    Invalidate();
}

// Returns true only for WM_MDIACTIVATE, the one case that fills in message.Result.
bool TKVZAppPerfect::FormChanged(TMessage& message)
{
    switch (message.Msg) {
    case WM_MOVE:
        OnFormMove(this);
        return false;
    case WM_SIZE:
        // Acts only when the layout no longer fits the state: a border_ above 0 on a form that is
        // now maximised, or 0 on one that no longer is. SetFrame stores border_ before it touches
        // the form, so a WM_SIZE sent from within it stops here. Minimising leaves the margins as
        // they were.
        if (TWindowState const state = Framed().WindowState();
            Framed().Frame() == this && state != wsMinimized && (border_ == 0) != (state == wsMaximized))
            SetFrame();
        OnFormResize(this);
        return false;
    case WM_STYLECHANGED:
        // Unconditional, since a change from bsSizeable to a dialog border alters the width
        // without altering the window state that WM_SIZE compares.
        SetFrame();
        return false;
    case WM_MDIACTIVATE:
        message.Result = ShowChildButtons();
        return true;
    }
    return false;
}

void TKVZAppPerfect::LookChanged()
{
    // The style decides the size of the buttons, so the child's row has to be laid out again, not
    // just repainted.
    ShowChildButtons();
    Invalidate();
}

void TKVZAppPerfect::PlaceToTrayWindow()
{
    // The form is hidden only once the icon exists; a hidden form without one would leave nothing
    // to click.
    icon_ = Application().GetHost().ShowTrayIcon(Framed().Icon, ToolTip(), {this, &TKVZAppPerfect::TrayClicked});
    if (icon_)
        Framed().Hide();
    else
        Framed().SetWindowState(wsMinimized);
}

void TKVZAppPerfect::ToolTipChanged()
{
    if (icon_)
        icon_->SetHint(ToolTip());
}

void TKVZAppPerfect::RestoreWindow()
{
    icon_.reset();
    // Only a minimised form is made normal, so one that was maximised when it went into the tray
    // comes back maximised.
    if (Framed().WindowState() == wsMinimized)
        Framed().SetWindowState(wsNormal);
    Framed().Show();
    Framed().Activate();
}

void TKVZAppPerfect::TrayClicked(TMouseButton button, TPoint screen)
{
    // A right click opens the menu if there is one; without a menu, and for the other buttons, the
    // form comes back.
    if (button != mbRight || !PopupMenu)
        return RestoreWindow();
    PopupMenu->PopupComponent = &Framed();
    PopupMenu->Popup(screen.x, screen.y);
}

// Buttons.

void TKVZAppPerfect::CloseChanged()
{
    // Undoes an attempt to switch the close button off while one of these three is on.
    if (ShowMaximizeButton() || ShowMinimizeButton || ShowMinToTrayButton)
        ShowCloseButton = true;
    Invalidate();
}

void TKVZAppPerfect::SetShowMaximizeButton(bool show)
{
    ShowMinToTrayButton = false;
    // Without a close button the request is dropped, not remembered: switching ShowCloseButton on
    // later does not bring maximise back.
    show_maximize_ = show && ShowCloseButton;
    Invalidate();
}

void TKVZAppPerfect::ButtonsChanged()
{
    if (!ShowCloseButton) {
        ShowMinimizeButton = false;
        ShowMinToTrayButton = false;
    }
    // The counterpart of SetShowMaximizeButton. Both buttons use the same place in the row, so
    // they must not be on together.
    if (ShowMinToTrayButton)
        show_maximize_ = false;
    Invalidate();
}

void TKVZAppPerfect::ChangeSkinChanged()
{
    if (!ShowCloseButton)
        ShowChangeSkinButton = false;
    Invalidate();
}

bool TKVZAppPerfect::Works(int button) const
{
    switch (button) {
    case kClose:
        return ShowCloseButton;
    case kMaximize:
        return ShowMaximizeButton();
    case kMinimize:
        return ShowMinimizeButton;
    case kToTray:
        return ShowMinToTrayButton;
    default:
        return ShowChangeSkinButton;
    }
}

// Adds the grey partners to the buttons that work. With only minimise on, maximise is shown too,
// though Works is false for it; with the tray button on it is not, as its place is taken.
bool TKVZAppPerfect::Shown(int button) const
{
    return Works(button) || (button == kMaximize && ShowMinimizeButton && !ShowMinToTrayButton) ||
        (button == kMinimize && ShowMaximizeButton());
}

void TKVZAppPerfect::PartClicked(int part)
{
    switch (part) {
    case kClose:
        return Framed().Close();
    case kMaximize:
        return Framed().SetWindowState(Framed().WindowState() == wsMaximized ? wsNormal : wsMaximized);
    case kMinimize:
        return Framed().SetWindowState(Framed().WindowState() == wsMinimized ? wsNormal : wsMinimized);
    case kToTray:
        return PlaceToTrayWindow();
    case kChangeSkin:
        return OnChangeSkinClick(this);
    }
}

// Layout.

TRect TKVZAppPerfect::CaptionRect() const
{
    return {0, 0, Width(), Border() + kCaptionHeight};
}

// Tells which borders a point would drag; none unless the form is sizeable and in its normal
// state. Corners reach 12 pixels along a border: x = 0, y = 10 lies on the left border and, as 10
// < 12, counts as top as well, while y = 12 gives left alone.
TKVZAppPerfect::Edges TKVZAppPerfect::EdgesAt(TPoint place) const
{
    constexpr int kCorner = 12;
    bool const sizeable = Framed().BorderStyle == bsSizeable && Framed().WindowState() == wsNormal;
    TRect const all = ClientRect();
    if (!sizeable || all.Inset(kFrameWidth).Has(place))
        return {};
    bool const beside = !all.Inset(kFrameWidth, 0).Has(place);
    int const across = beside ? kFrameWidth : kCorner, along = beside ? kCorner : kFrameWidth;
    return {place.x < across, place.y < along, place.x >= all.right - across, place.y >= all.bottom - along};
}

int TKVZAppPerfect::PartAt(TPoint place) const
{
    // Buttons come before edges and caption, so one that reaches into a border can still be
    // clicked. A grey button is passed over and behaves as the caption beneath it. The loop needs
    // the buttons to stay consecutive in Part.
    for (int button = kClose; button <= kChangeSkin; button++)
        if (Works(button) && ButtonRect(button).Has(place))
            return button;
    auto const [left, top, right, bottom] = EdgesAt(place);
    return left || top || right || bottom ? int(kEdge) : CaptionRect().Has(place) ? int(kCaption) : kNoPart;
}

// Input.

void TKVZAppPerfect::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    // The second press of a double click ends here, so the base class does not see it and starts
    // no drag.
    if (shift.Has(ssDouble) && PartAt({x, y}) == kCaption) {
        if (ShowMaximizeButton())
            PartClicked(kMaximize);
        return;
    }
    // A maximised form stays where it is.
    if (Framed().WindowState() == wsMaximized && PartAt({x, y}) == kCaption)
        return;
    edges_ = EdgesAt({x, y});
    resized_from_ = Framed().Bounds();
    // Kept in screen coordinates, because dragging the left or top edge moves the form and with it
    // the origin of x and y.
    resized_at_ = ClientToScreen({x, y});
    FormFrame::MouseDown(button, shift, x, y);
}

void TKVZAppPerfect::MouseMove(TShiftState shift, int x, int y)
{
    // A handler called by the base class may destroy this control; the reference is then empty and
    // no member may be touched.
    Ref<TKVZAppPerfect> const self = this;
    FormFrame::MouseMove(shift, x, y);
    if (!self)
        return;
    // During a drag the edges from the press count, even when the mouse has left the border.
    auto const [left, top, right, bottom] = PressedPart() == kEdge ? edges_ : EdgesAt({x, y});
    Cursor = (left && top) || (right && bottom) ? crSizeNWSE
        : (left || right) && (top || bottom)    ? crSizeNESW
        : left || right                         ? crSizeWE
        : top || bottom                         ? crSizeNS
                                                : crArrow;
    if (PressedPart() != kEdge)
        return;
    TPoint const way = ClientToScreen(InReach({x, y})) - resized_at_;
    // Starts from the bounds at the press, not the current ones, so the limits below do not add up
    // from move to move. With left at 100 and the mouse 30 to the right, left becomes 130 and
    // right stays put.
    TRect bounds = resized_from_;
    if (left)
        bounds.left = std::min(bounds.left + way.x, bounds.right - kLeastFormWidth);
    if (top)
        bounds.top = std::min(bounds.top + way.y, bounds.bottom);
    if (right)
        bounds.right = std::max(bounds.right + way.x, bounds.left + kLeastFormWidth);
    if (bottom)
        bounds.bottom = std::max(bounds.bottom + way.y, bounds.top);
    Framed().SetBounds(bounds);
}

// Painting.

void TKVZAppPerfect::SkinChanged()
{
    TakeSkinFont();
    // A skin without a second font leaves FontInactive as it was.
    if (auto* element = Element(); element && element->GetFont(1))
        FontInactive = *element->GetFont(1);
    ShowChildButtons();
    FormFrame::SkinChanged();
}

void TKVZAppPerfect::FontChanged()
{
    ChildButtonsChanged();
    FormFrame::FontChanged();
}

void TKVZAppPerfect::Paint()
{
    if (auto* element = Element())
        PaintSkin(*element);
    else
        PaintPlain();
    // After the background, which would cover them, and with Shown instead of Works, so that the
    // grey ones appear too.
    for (int button = kClose; button <= kChangeSkin; button++)
        if (Shown(button))
            PaintButton(button);
    PaintCaption();
    // The child's buttons also depend on whether the form is active, so they are repainted along
    // with the frame.
    ChildButtonsChanged();
}

void TKVZAppPerfect::PaintSkin(const TKVZSkinElement& element)
{
    auto const piece = [&](int picture) -> const TBitmap& {
        // Pictures 0 to 7 belong to the active form and 8 to 15 to the inactive one: kBottom is 7,
        // or 15 when inactive.
        return element.GetPictures()[Framed().Active() ? picture : picture + kFramePictures];
    };
    auto const stretch = [&](const TRect& rect, int picture) {
        canvas_.SmoothDraw(rect, piece(picture), piece(picture).Area());
    };
    int const border = Border(), top = CaptionRect().bottom, right = Width() - border, bottom = Height() - border;
    DrawSkinBarHorz(canvas_, CaptionRect(), std::vector{piece(kLeft), piece(kMiddle), piece(kRight)}, true);
    stretch({0, top, border, bottom}, kLeftSide);
    stretch({right, top, Width(), bottom}, kRightSide);
    stretch({border, bottom, right, Height()}, kBottom);
    stretch({0, bottom, border, Height()}, kBottomLeft);
    stretch({right, bottom, Width(), Height()}, kBottomRight);
}

void TKVZAppPerfect::PaintPlain()
{
    TRect const caption = CaptionRect();
    canvas_.FillRect(ClientRect(), Framed().Color);
    if (Style == asRect3D) {
        canvas_.FrameRect(ClientRect(), cl3DLight, cl3DDkShadow);
        canvas_.FrameRect(ClientRect().Inset(1), clBtnHighlight, clBtnShadow);
        canvas_.FillRect({Border(), Border(), Width() - Border(), caption.bottom - 1},
            Framed().Active() ? clActiveCaption : clInactiveCaption);
        return;
    }
    canvas_.GradientDown(caption, ColorCaptionStart, ColorCaptionFinish);
    // Drawn after the gradient, which fills the whole caption, this line included.
    canvas_.FillRect({0, caption.bottom - 1, Width(), caption.bottom}, ColorBorder);
    canvas_.FrameRect(ClientRect(), ColorBorder);
}

void TKVZAppPerfect::PaintCaption()
{
    constexpr int kIconSize = 16, kForButtons = 70;
    TRect rect = CaptionRect();
    canvas_.Font = Framed().Active() ? *Font : *FontInactive;
    if (!Element() && Style == asRect3D) {
        rect.top = Border();
        canvas_.Font.color = Framed().Active() ? clCaptionText : clInactiveCaptionText;
    }
    std::string const& text = Framed().Caption;
    // Room for the buttons is left on both sides, since the text is centred in the full width. In
    // a caption 400 wide, text up to 400 - 140 = 260 is centred; longer text starts at the left
    // and is cut short before the buttons. The font has to be set before this measurement.
    bool const centred = !ShowIcon && Style != asRect3D && canvas_.TextWidth(text) <= rect.Width() - 2 * kForButtons;
    if (!centred) {
        rect.left += Border() + 2;
        rect.right -= kForButtons;
    }
    if (ShowIcon) {
        const TBitmap& icon = Framed().Icon;
        TRect const place = TRect::At({rect.left, rect.Centre().y - kIconSize / 2}, {kIconSize, kIconSize});
        canvas_.SmoothDraw(place, icon, icon.Area());
        rect.left = place.right + 2;
    }
    canvas_.TextRect(
        rect, text, {.horizontal = centred ? taCenter : taLeftJustify, .vertical = taVerticalCenter, .ellipsis = true});
}

}
