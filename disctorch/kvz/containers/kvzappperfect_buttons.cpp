/*
 * Places and draws the buttons of the frame, and repeats three of them in the menu bar for a
 * maximised MDI child. Both rows share ButtonRect, which counts places from the right, and
 * DrawButton, which uses a skin picture or else draws the sign by lines, so they change together
 * with skin and style. ShowChildButtons creates the second row when it first finds a visible menu
 * bar, and then moves, shows or hides it as the active child requires.
 */
#include "kvzappperfect.h"

#include "platform/ui/widgets/menu_pane.h"

namespace disctorch {
namespace {

// Behind the pictures of the frame, four for each sign.
constexpr int kFirstButton = 16, kStates = 4, kButtonPictures = 6 * kStates;

}

bool TKVZAppPerfect::Accepts(const TKVZSkinElement& element) const
{
    // At least 16 + 24 = 40 pictures; the last index that DrawButton can ask for is 16 + 5 * 4 + 3
    // = 39.
    return element.GetPictures().Count() >= kFirstButton + kButtonPictures;
}

TRect TKVZAppPerfect::ButtonRect(int button) const
{
    // Indexed by Part, so it must change with that enum. Maximise and the tray button share place
    // 1, as they are not shown together.
    constexpr int kPlaces[] = {0, 0, 1, 2, 1, 3};
    return ButtonRect(CaptionRect(), kPlaces[button]);
}

TRect TKVZAppPerfect::ButtonRect(const TRect& row, int place) const
{
    TSize size{13, 12};
    int margin = 5, gap = 2, top = row.top;
    if (auto* element = Element()) {
        // The first button picture sets the size for the whole row.
        size = element->GetPictures().PartSize(kFirstButton);
        margin = 2 * element->GetShift(0);
    } else if (Style == asRect3D) {
        size = {16, 14};
        margin = Border() + 2;
        top += Border();
    }
    // In the plain style a row ending at 300 puts place 1 at 300 - 5 - 15 = 280 on its right, and
    // 280 - 13 = 267 on its left.
    int const right = row.right - margin - (size.width + gap) * place;
    return TRect::At({right - size.width, (top + row.bottom - size.height) / 2}, size);
}

TKVZAppPerfect::Sign TKVZAppPerfect::SignOf(int button) const
{
    TWindowState const state = Framed().WindowState();
    switch (button) {
    case kClose:
        return sgClose;
    case kMaximize:
        // Matches PartClicked, where the same button takes a maximised form back to normal.
        return state == wsMaximized ? sgRestore : sgMaximize;
    case kMinimize:
        return state == wsMinimized ? sgRestore : sgMinimize;
    case kToTray:
        return sgToTray;
    default:
        return sgChangeSkin;
    }
}

void TKVZAppPerfect::PaintButton(int button)
{
    DrawButton(canvas_, ButtonRect(button), SignOf(button), State(button), Works(button));
}

void TKVZAppPerfect::DrawButton(TCanvas& canvas, const TRect& rect, Sign sign, TSkinState state, bool works) const
{
    constexpr int kHotLight = 30;
    // Comes before state is used, so a button that is grey or on an inactive form looks neither
    // hot nor pressed.
    if (!works || !Framed().Active())
        state = skDisabled;
    // Four pictures in a row for each sign: sgRestore is 2, so its pictures begin at 16 + 2 * 4 =
    // 24. The order of Sign is therefore fixed by the skins.
    if (auto* element = Element())
        return canvas.Draw(rect.left, rect.top, element->GetPictures()[kFirstButton + sign * kStates + state]);
    bool const down = state == skDown;
    if (Style == asRect3D) {
        canvas.FillRect(rect, clBtnFace);
        canvas.FrameRect(rect, down ? cl3DDkShadow : clBtnHighlight, down ? clBtnHighlight : cl3DDkShadow);
        return DrawSign(canvas, rect.Moved(down, down), sign, works ? clBtnText : clGrayText);
    }
    // A pressed sign moves one pixel right and down, as down converts to 1.
    DrawSign(canvas, rect.Moved(down, down), sign,
        state == skDisabled     ? (works ? FontInactive->color : clGrayText)
            : state == skActive ? ColorChannelsChange(Font->color, kHotLight)
                                : Font->color);
}

void TKVZAppPerfect::DrawSign(TCanvas& canvas, const TRect& rect, Sign sign, TColor color) const
{
    // The points below are offsets from the centre, so a sign keeps its size whatever the size of
    // the button.
    TPoint const centre = rect.Centre();
    auto const line = [&](std::initializer_list<TPoint> points) {
        std::vector<TPoint> placed;
        for (TPoint point : points)
            placed.push_back(centre + point);
        canvas.Polyline(placed, color);
    };
    auto const thick = [&](TPoint from, TPoint to) {
        line({from, to});
        // The same line again, one pixel to the left, makes the stroke two pixels wide.
        line({from - TPoint{1, 0}, to - TPoint{1, 0}});
    };
    switch (sign) {
    case sgClose:
        thick({-3, -3}, {4, 4});
        return thick({-3, 3}, {4, -4});
    case sgMaximize:
        return line({{-4, -3}, {4, -3}, {4, 4}, {-4, 4}, {-4, -2}, {4, -2}});
    case sgRestore:
        line({{-4, -1}, {2, -1}, {2, 4}, {-4, 4}, {-4, 0}, {2, 0}});
        line({{-2, -3}, {4, -3}});
        // The outline of the rear window stops where the front one covers it.
        return line({{-2, -2}, {-2, -4}, {4, -4}, {4, 1}, {2, 1}});
    case sgMinimize:
        return line({{-3, 4}, {3, 4}, {3, 3}, {-4, 3}});
    case sgToTray:
        thick({-3, 0}, {1, 4});
        return thick({0, 4}, {4, 0});
    case sgChangeSkin:
        // This changes the canvas font for good; PaintCaption, which runs after the buttons, sets
        // its own.
        canvas.Font = Font->With(color);
        canvas.TextRect(rect, "s", {.horizontal = taCenter, .vertical = taVerticalCenter});
    }
}

// The buttons of a maximised child, at the end of the form's menu bar.
class TKVZAppPerfect::ChildButtons : public PartsControl<TCustomControl> {
public:
    explicit ChildButtons(TKVZAppPerfect& frame) : PartsControl(&frame), frame_(frame)
    {
        ControlStyle = csCaptureMouse;
        Align = alRight;
    }

    void Arrange()
    {
        // In a row whose right end is 0 the left side of the last button is minus the width
        // needed. Plain style: -5 - 2 * 15 - 13 = -48, so 48.
        SetWidth(-frame_.ButtonRect({0, 0, 0, kMenuHeight}, std::size(kSigns) - 1).left);
        Invalidate();
    }

    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override
    {
        TForm* const child = frame_.Framed().ActiveMDIChild();
        // A click counts only when the mouse is released on the button where it was pressed. Both
        // parts are read before the base class handles the release, which may reset them.
        int const clicked = PressedPart() == HotPart() ? PressedPart() : kNoPart;
        PartsControl::MouseUp(button, shift, x, y);
        if (!child || clicked == kNoPart)
            return;
        if (kSigns[clicked] == sgClose)
            child->Close();
        else
            child->SetWindowState(kSigns[clicked] == sgRestore ? wsNormal : wsMinimized);
    }

protected:
    int PartAt(TPoint place) const override
    {
        // The index serves as part number, as place in the row and as index into kSigns, so the
        // three must agree.
        for (int button = 0; button < std::ssize(kSigns); button++)
            if (frame_.ButtonRect(ClientRect(), button).Has(place))
                return button;
        return kNoPart;
    }
    void Paint() override
    {
        for (int button = 0; button < std::ssize(kSigns); button++) {
            // There is no hot look here: a button is either pressed or normal, and DrawButton
            // greys it while the form is inactive.
            TSkinState const state = State(button) == skDown ? skDown : skNormal;
            frame_.DrawButton(canvas_, frame_.ButtonRect(ClientRect(), button), kSigns[button], state, true);
        }
    }

private:
    // Adding a sign also widens the row, since Arrange measures up to the last one.
    static constexpr Sign kSigns[] = {sgClose, sgRestore, sgMinimize}; // from the right

    TKVZAppPerfect& frame_;
};

// They look as those of the frame.
void TKVZAppPerfect::ChildButtonsChanged()
{
    if (child_buttons_)
        child_buttons_->Invalidate();
}

// False when there is no menu to show them on.
bool TKVZAppPerfect::ShowChildButtons()
{
    if (Framed().FormStyle != fsMDIForm)
        return false;
    auto const& controls = Framed().Controls();
    auto const is_menu = [](TControl* control) { return control->Visible() && dynamic_cast<TMenuBar*>(control); };
    auto const menu = std::ranges::find_if(controls, is_menu);
    if (menu == controls.end())
        return false;
    // Created once and then reused; an empty reference leads to a new row.
    if (!child_buttons_)
        child_buttons_ = new ChildButtons(*this);
    const TForm* const child = Framed().ActiveMDIChild();
    // Set anew on each call, because the visible menu bar may be a different one than before.
    child_buttons_->SetParent(static_cast<TMenuBar*>(*menu));
    child_buttons_->SetVisible(child && child->WindowState() == wsMaximized);
    child_buttons_->Arrange();
    return true;
}

}
