#include "kvzappperfect.h"

namespace disctorch {
namespace {

// The pictures of an element: of the active frame, of the inactive one, then four for each button.
enum Picture { kLeft, kMiddle, kRight, kBottomLeft, kBottomRight, kLeftSide, kRightSide, kBottom, kFramePictures };
constexpr int kFirstButton = 2 * kFramePictures, kStates = 4, kButtonPictures = 6 * kStates;

}

TKVZAppPerfect::TKVZAppPerfect(TForm* owner) : FormFrame(owner)
{
    owner->AddHook({this, &TKVZAppPerfect::FormChanged});
    TakeFrame();
}

TKVZAppPerfect::~TKVZAppPerfect()
{
    TKVZAppPerfect::Leave();
}

void TKVZAppPerfect::Leave()
{
    icon_.reset();
    if (Owner() && Framed().Frame() == this)
        Framed().SetFrame(nullptr);
    FormFrame::Leave();
}

// The form.

void TKVZAppPerfect::TakeFrame()
{
    if (Framed().BorderStyle == bsNone)
        Framed().SetFrame(nullptr);
    else
        TakeFrame(Framed().WindowState() != wsMaximized);
    Invalidate();
}

// The borders of a maximised form would only take room.
void TKVZAppPerfect::TakeFrame(bool with_borders)
{
    int const border = with_borders ? Border() : 0;
    Framed().SetFrame(this, {border, Border() + kCaptionHeight, border, border});
}

bool TKVZAppPerfect::FormChanged(TMessage& message)
{
    if (message.Msg == WM_MOVE)
        OnFormMove(this);
    if (message.Msg == WM_SIZE)
        OnFormResize(this);
    return false;
}

// The frame changes while the form is maximised, when its window keeps its place.
void TKVZAppPerfect::SetMaximized(bool maximized)
{
    if (!maximized)
        TakeFrame(true);
    Framed().SetWindowState(maximized ? wsMaximized : wsNormal);
    if (maximized)
        TakeFrame(false);
}

void TKVZAppPerfect::PlaceToTrayWindow()
{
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
    Framed().Show();
    Framed().Activate();
}

void TKVZAppPerfect::TrayClicked(TMouseButton button, TPoint screen)
{
    if (button != mbRight || !PopupMenu)
        return RestoreWindow();
    PopupMenu->PopupComponent = &Framed();
    PopupMenu->Popup(screen.x, screen.y);
}

// Buttons.

void TKVZAppPerfect::CloseChanged()
{
    if (ShowMaximizeButton || ShowMinimizeButton || ShowMinToTrayButton || ShowChangeSkinButton)
        ShowCloseButton = true;
    Invalidate();
}

void TKVZAppPerfect::ButtonsChanged()
{
    if (!ShowCloseButton)
        for (auto* button : {&ShowMaximizeButton, &ShowMinimizeButton, &ShowMinToTrayButton, &ShowChangeSkinButton})
            *button = false;
    Invalidate();
}

void TKVZAppPerfect::MaximizeChanged()
{
    if (ShowMaximizeButton)
        ShowMinToTrayButton = false;
    ButtonsChanged();
}

void TKVZAppPerfect::MinToTrayChanged()
{
    if (ShowMinToTrayButton)
        ShowMaximizeButton = false;
    ButtonsChanged();
}

bool TKVZAppPerfect::Works(int button) const
{
    switch (button) {
    case kClose:
        return ShowCloseButton;
    case kMaximize:
        return ShowMaximizeButton;
    case kMinimize:
        return ShowMinimizeButton;
    case kToTray:
        return ShowMinToTrayButton;
    default:
        return ShowChangeSkinButton;
    }
}

bool TKVZAppPerfect::Shown(int button) const
{
    return Works(button) || (button == kMaximize && ShowMinimizeButton && !ShowMinToTrayButton) ||
        (button == kMinimize && ShowMaximizeButton);
}

void TKVZAppPerfect::PartClicked(int part)
{
    switch (part) {
    case kClose:
        return Framed().Close();
    case kMaximize:
        return SetMaximized(Framed().WindowState() != wsMaximized);
    case kMinimize:
        return Framed().SetWindowState(wsMinimized);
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

TRect TKVZAppPerfect::ButtonRect(int button) const
{
    constexpr int kPlaces[] = {0, 0, 1, 2, 1, 3}; // from the right
    TRect const caption = CaptionRect();
    TSize size{13, 12};
    int margin = 5, gap = 2, top = caption.top;
    if (auto* element = Element()) {
        size = element->GetPictures()[kFirstButton].Size();
        margin = 2 * element->GetShift(0);
    } else if (Style == asRect3D) {
        size = {16, 14};
        margin = Border() + 2;
        top += Border();
    }
    int const right = caption.right - margin - (size.width + gap) * kPlaces[button];
    return TRect::At({right - size.width, (top + caption.bottom - size.height) / 2}, size);
}

TKVZAppPerfect::Edges TKVZAppPerfect::EdgesAt(TPoint place) const
{
    constexpr int kCorner = 12;
    bool const sizeable = Framed().BorderStyle == bsSizeable && Framed().WindowState() != wsMaximized;
    TRect const all = ClientRect();
    if (!sizeable || all.Inset(kFrameWidth).Has(place))
        return {};
    bool const beside = !all.Inset(kFrameWidth, 0).Has(place);
    int const across = beside ? kFrameWidth : kCorner, along = beside ? kCorner : kFrameWidth;
    return {place.x < across, place.y < along, place.x >= all.right - across, place.y >= all.bottom - along};
}

int TKVZAppPerfect::PartAt(TPoint place) const
{
    for (int button = kClose; button <= kChangeSkin; button++)
        if (Works(button) && ButtonRect(button).Has(place))
            return button;
    auto const [left, top, right, bottom] = EdgesAt(place);
    return left || top || right || bottom ? int(kEdge) : CaptionRect().Has(place) ? int(kCaption) : kNoPart;
}

// Input.

void TKVZAppPerfect::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (shift.Has(ssDouble) && PartAt({x, y}) == kCaption) {
        if (ShowMaximizeButton)
            PartClicked(kMaximize);
        return;
    }
    // A maximised form stays where it is.
    if (Framed().WindowState() == wsMaximized && PartAt({x, y}) == kCaption)
        return;
    edges_ = EdgesAt({x, y});
    resized_from_ = Framed().Bounds();
    resized_at_ = ClientToScreen({x, y});
    FormFrame::MouseDown(button, shift, x, y);
}

void TKVZAppPerfect::MouseMove(TShiftState shift, int x, int y)
{
    Ref<TKVZAppPerfect> const self = this;
    FormFrame::MouseMove(shift, x, y);
    if (!self)
        return;
    auto const [left, top, right, bottom] = PressedPart() == kEdge ? edges_ : EdgesAt({x, y});
    Cursor = (left && top) || (right && bottom) ? crSizeNWSE
        : (left || right) && (top || bottom)    ? crSizeNESW
        : left || right                         ? crSizeWE
        : top || bottom                         ? crSizeNS
                                                : crArrow;
    if (PressedPart() != kEdge)
        return;
    constexpr int kLeast = 100;
    TPoint const way = ClientToScreen({x, y}) - resized_at_;
    TRect bounds = resized_from_;
    if (left)
        bounds.left = std::min(bounds.left + way.x, bounds.right - kLeast);
    if (top)
        bounds.top = std::min(bounds.top + way.y, bounds.bottom);
    if (right)
        bounds.right = std::max(bounds.right + way.x, bounds.left + kLeast);
    if (bottom)
        bounds.bottom = std::max(bounds.bottom + way.y, bounds.top);
    Framed().SetBounds(bounds);
}

// Painting.

bool TKVZAppPerfect::Accepts(const TKVZSkinElement& element) const
{
    return element.GetPictures().Count() >= kFirstButton + kButtonPictures;
}

void TKVZAppPerfect::SkinChanged()
{
    TakeSkinFont();
    if (auto* element = Element(); element && element->GetFont(1))
        FontInactive = *element->GetFont(1);
    FormFrame::SkinChanged();
}

void TKVZAppPerfect::Paint()
{
    if (auto* element = Element())
        PaintSkin(*element);
    else
        PaintPlain();
    for (int button = kClose; button <= kChangeSkin; button++)
        if (Shown(button))
            PaintButton(button);
    PaintCaption();
}

void TKVZAppPerfect::PaintSkin(const TKVZSkinElement& element)
{
    auto const piece = [&](int picture) -> const TBitmap& {
        return element.GetPictures()[Framed().Active() ? picture : picture + kFramePictures];
    };
    auto const stretch = [&](const TRect& rect, int picture) {
        canvas_.StretchDraw(rect, piece(picture), piece(picture).Area());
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
    canvas_.FillRect({0, caption.bottom - 1, Width(), caption.bottom}, ColorBorder);
    canvas_.FrameRect(ClientRect(), ColorBorder);
}

void TKVZAppPerfect::PaintButton(int button)
{
    constexpr int kHotLight = 30;
    TRect const rect = ButtonRect(button);
    bool const works = Works(button), active = works && Framed().Active();
    TSkinState const state = active ? State(button) : skDisabled;
    bool const maximized = Framed().WindowState() == wsMaximized;
    if (auto* element = Element()) {
        // Close, maximise, restore, minimise, into the tray, another skin.
        int const picture = button == kClose ? 0 : button == kMaximize ? 1 + maximized : button;
        return canvas_.Draw(rect.left, rect.top, element->GetPictures()[kFirstButton + picture * kStates + state]);
    }
    bool const down = state == skDown;
    if (Style == asRect3D) {
        canvas_.FillRect(rect, clBtnFace);
        canvas_.FrameRect(rect, down ? cl3DDkShadow : clBtnHighlight, down ? clBtnHighlight : cl3DDkShadow);
        return PaintGlyph(rect.Moved(down, down), button, works ? clBtnText : clGrayText);
    }
    PaintGlyph(rect.Moved(down, down), button,
        state == skDisabled     ? (works ? FontInactive->color : clGrayText)
            : state == skActive ? ColorChannelsChange(Font->color, kHotLight)
                                : Font->color);
}

void TKVZAppPerfect::PaintGlyph(const TRect& rect, int button, TColor color)
{
    TPoint const centre = rect.Centre();
    auto const line = [&](std::initializer_list<TPoint> points) {
        std::vector<TPoint> placed;
        for (TPoint point : points)
            placed.push_back(centre + point);
        canvas_.Polyline(placed, color);
    };
    auto const thick = [&](TPoint from, TPoint to) {
        line({from, to});
        line({from - TPoint{1, 0}, to - TPoint{1, 0}});
    };
    switch (button) {
    case kClose:
        thick({-3, -3}, {4, 4});
        return thick({-3, 3}, {4, -4});
    case kMaximize:
        if (Framed().WindowState() != wsMaximized)
            return line({{-4, -3}, {4, -3}, {4, 4}, {-4, 4}, {-4, -2}, {4, -2}});
        line({{-4, -1}, {2, -1}, {2, 4}, {-4, 4}, {-4, 0}, {2, 0}});
        line({{-2, -3}, {4, -3}});
        return line({{-2, -2}, {-2, -4}, {4, -4}, {4, 1}, {2, 1}});
    case kMinimize:
        return line({{-3, 4}, {3, 4}, {3, 3}, {-4, 3}});
    case kToTray:
        thick({-3, 0}, {1, 4});
        return thick({0, 4}, {4, 0});
    case kChangeSkin:
        canvas_.Font = Font->With(color);
        canvas_.TextRect(rect, "s", {.horizontal = taCenter, .vertical = taVerticalCenter});
    }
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
