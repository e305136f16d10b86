/*
 * Shows a menu as a chain of panes: the first is a popup window or a bar, and OpenBelow adds a
 * window for a submenu, linked both ways by opener_ and below_. Pointer events reach the pane that
 * holds the capture, which passes them to the pane under the pointer; keys go to the pane opened
 * last, which took the focus. Indices count places_, which leaves out hidden items, so they can
 * differ from those of the menu's items. Closing runs from the last pane back and deletes windows,
 * so code after it must not touch a pane that may be gone.
 */
#include "menu_pane.h"

#include "platform/ui/control/application.h"
#include "platform/ui/control/mouse.h"
#include "platform/ui/draw/smooth.h"

namespace ui {
namespace {

constexpr Milliseconds kRestTime = 250;
constexpr Milliseconds kScrollTime = 50;
constexpr int kScrollStep = 20;
constexpr int kFrame = 3;
constexpr int kArrowHeight = 14;
constexpr int kBarMargin = 6; // on both sides of an item

// From a start as far as there is room; else ending where the alternative does.
int Fit(int start, int alternative_end, int size, int from, int to)
{
    // Within 0 to 1000, a size of 200 starting at 900 does not fit; an alternative end of 800 then
    // gives 600. With an alternative end of 100 neither side has room, and it is pushed back to
    // 800.
    if (start + size <= to)
        return std::max(start, from);
    return alternative_end - size >= from ? alternative_end - size : std::max(to - size, from);
}

}

// Windows.

MenuPane::MenuPane(TComponent* owner, TMenu& menu, TMenuItem& above, MenuPane* opener)
    : TCustomControl(owner)
    , menu_(menu)
    , above_(above)
    , opener_(opener)
{
    ControlStyle = {csCaptureMouse, csOpaque};
    Color = menu.BackgroundOf(IsBar());
    rest_.SetEnabled(false);
    rest_.SetInterval(kRestTime);
    rest_.OnTimer = {this, &MenuPane::Rest};
    scrolling_.SetEnabled(false);
    scrolling_.SetInterval(kScrollTime);
    scrolling_.OnTimer = {this, &MenuPane::ScrollOn};
}

MenuPane* MenuPane::Open(TComponent& owner, TMenu& menu, TPoint place)
{
    // An empty rectangle makes the menu open from the point itself, to the right and down or,
    // lacking room, to the left and up.
    MenuPane* const pane = OpenWindow(&owner, menu, menu.Items, nullptr, TRect::At(place, {}));
    pane->SetMouseCapture(true);
    return pane;
}

// Below a rectangle on the screen, or to the right of an item in another window.
MenuPane* MenuPane::OpenWindow(TComponent* owner, TMenu& menu, TMenuItem& above, MenuPane* opener, const TRect& beside)
{
    auto* const form = new TForm(owner, fkPopup);
    // The form owns the pane, so Close deletes both with the form.
    auto* const pane = new MenuPane(form, menu, above, opener);
    form->BorderStyle = bsNone;
    pane->SetParent(form);
    pane->Align = alClient;

    TSize size = pane->PlaceItems();
    TRect const screen = Screen().WorkArea(beside.TopLeft());
    bool const right = opener && !opener->IsBar();
    // A bar stays free, else the release of the press on it would choose an item.
    bool const below_bar = opener && opener->IsBar();
    // Cut to the larger space below or above the bar, so that Fit finds a side that holds it: with
    // a screen from 0 to 1000 and an item at 300 to 320, at most 680. The rest is scrolled to.
    size.height = std::min(
        size.height, below_bar ? std::max(screen.bottom - beside.bottom, beside.top - screen.top) : screen.Height());
    int const left = right ? Fit(beside.right, beside.left, size.width, screen.left, screen.right)
                           : Fit(beside.left, beside.right, size.width, screen.left, screen.right);
    int const top = right ? Fit(beside.top, beside.bottom, size.height, screen.top, screen.bottom)
                          : Fit(beside.bottom, beside.top, size.height, screen.top, screen.bottom);
    form->SetBounds(TRect::At({left, top}, size));
    form->Show();
    pane->SetFocus();
    return pane;
}

void MenuPane::Close()
{
    CloseBelow();
    if (!IsBar()) {
        // Looked up before the delete, which destroys this pane along with its form. Only the
        // first pane tells the menu.
        TMenu* const closed = opener_ ? nullptr : &menu_;
        delete Form();
        if (closed)
            closed->Closed();
        return;
    }
    Select(-1);
    SetMouseCapture(false);
}

void MenuPane::CloseBelow()
{
    // below_ is not reset here: its Ref turns null when the pane is deleted.
    if (below_)
        below_->Close();
    opened_ = -1;
    Invalidate();
}

// Items.

TSize MenuPane::Measure(TMenuItem& item)
{
    TSize size;
    canvas_.Font = Font;
    if (item.OnMeasureItem)
        item.OnMeasureItem(&item, canvas_, size.width, size.height);
    else
        menu_.MeasureItem(item, canvas_, size.width, size.height);
    return size;
}

TSize MenuPane::PlaceItems()
{
    places_.clear();
    Invalidate();
    int left = 0;
    int top = 0;
    int widest = 0;
    for (int i = 0; i < above_.Count(); i++) {
        TMenuItem* const item = above_[i];
        if (!item->Visible)
            continue;
        TSize const size = Measure(*item);
        if (IsBar()) {
            int const right = left + size.width + 2 * kBarMargin;
            places_.push_back({item, {left, 0, right, kMenuHeight}});
            left = right;
        } else {
            places_.push_back({item, {0, top, 0, top + size.height}});
            top += size.height;
            widest = std::max(widest, size.width);
        }
    }
    if (IsBar())
        return {left, kMenuHeight};
    for (Place& place : places_)
        place.rect.right += widest;
    return {widest + 2 * kFrame, top + 2 * kFrame};
}

TRect MenuPane::Room() const
{
    if (IsBar())
        return ClientRect();
    // Without room for every row, both ends give way to arrows: 300 of rows in a height of 200
    // leave 200 - 2 * 14 = 172 to show.
    bool const fits = ItemsHeight() + 2 * kFrame <= Height();
    return ClientRect().Inset(kFrame, fits ? kFrame : kArrowHeight);
}

void MenuPane::ScrollTo(int scroll)
{
    scroll = std::clamp(scroll, 0, std::max(ItemsHeight() - Room().Height(), 0));
    // When nothing moves, an open submenu stays; otherwise it would stand beside the wrong row.
    if (std::exchange(scroll_, scroll) == scroll)
        return;
    CloseBelow();
    Invalidate();
}

bool MenuPane::CanBeChosen(int index) const
{
    // Accepts -1, but no index past the end. The item is null when it was deleted while the pane
    // was open.
    return index >= 0 && places_[index].item && places_[index].item->CanBeChosen();
}

void MenuPane::Select(int index)
{
    // Selecting calls off a submenu that waits to open; PointAt starts the wait anew.
    rest_.SetEnabled(false);
    if (std::exchange(selected_, index) != index)
        Invalidate();
}

void MenuPane::OpenBelow(int index, bool by_key)
{
    CloseBelow();
    Select(index);
    if (!CanBeChosen(index) || places_[index].item->Count() == 0)
        return;
    TRect const item = places_[index].rect.Moved(ClientToScreen(FirstItem()));
    opened_ = index;
    if (IsBar())
        SetMouseCapture(true);
    below_ = OpenWindow(this, menu_, *places_[index].item, this, item);
    Invalidate();
    if (by_key && below_)
        below_->SelectByKey(below_->NextFrom(-1, 1));
}

// A submenu opens; of another item the whole menu is closed first.
void MenuPane::Choose(int index, bool by_key)
{
    if (!CanBeChosen(index))
        return;
    // Held here because closing may delete this pane and its places_. A handler run by the closing
    // may delete the item, hence the second test.
    Ref<TMenuItem> const item = places_[index].item;
    if (item->Count() > 0) {
        OpenBelow(index, by_key);
        return;
    }
    First().Close();
    if (item)
        item->OnClick(item);
}

// Pointer.

MenuPane* MenuPane::PaneAt(TPoint screen)
{
    // The deeper pane goes first, as it may lie over the one that opened it.
    if (MenuPane* const pane = below_ ? below_->PaneAt(screen) : nullptr)
        return pane;
    return Has(ScreenToClient(screen)) ? this : nullptr;
}

int MenuPane::IndexAt(TPoint screen) const
{
    TPoint const point = ScreenToClient(screen);
    // Rows scrolled out of Room still have places, under the arrows too, so the point must lie in
    // Room as well.
    auto const place = std::ranges::find_if(
        places_, [among = point - FirstItem()](const Place& place) { return place.rect.Has(among); });
    return place == places_.end() || !Room().Has(point) ? -1 : static_cast<int>(place - places_.begin());
}

int MenuPane::ArrowAt(TPoint screen) const
{
    TPoint const point = ScreenToClient(screen);
    return !Has(point) ? 0 : point.y < Room().top ? -1 : point.y >= Room().bottom ? 1 : 0;
}

void MenuPane::MouseMove(TShiftState, int x, int y)
{
    TPoint const screen = ClientToScreen({x, y});
    if (MenuPane* const pane = PaneAt(screen)) {
        // On its way the pointer may have crossed other items.
        for (MenuPane* opener = pane->opener_; opener; opener = opener->opener_)
            opener->Select(opener->opened_);
        pane->PointAt(pane->IndexAt(screen));
        pane->scrolling_.SetEnabled(pane->ArrowAt(screen) != 0);
    } else {
        MenuPane* last = this;
        while (last->below_)
            last = last->below_;
        last->Select(-1);
    }
}

void MenuPane::PointAt(int index)
{
    if (index == selected_)
        return;
    // A row waits for the timer before its submenu opens. On a bar the pointer just lights items
    // until a submenu is open; then it switches at once, and places that cannot be chosen leave
    // the open one alone.
    if (!IsBar()) {
        Select(index);
        rest_.SetEnabled(true);
    } else if (!below_) {
        Select(index);
    } else if (CanBeChosen(index)) {
        OpenBelow(index);
    }
}

void MenuPane::Rest(TComponent*)
{
    // Also closes the submenu of another row when the pointer has stayed off it. If it reached the
    // submenu in time, MouseMove has selected the opened row again, which stopped the timer.
    if (selected_ != opened_)
        OpenBelow(selected_);
    rest_.SetEnabled(false);
}

void MenuPane::ScrollOn(TComponent*)
{
    int const direction = ArrowAt(Mouse::Main().Place());
    scrolling_.SetEnabled(direction != 0);
    ScrollTo(scroll_ + direction * kScrollStep);
}

bool MenuPane::MouseWheel(TShiftState, int delta, TPoint place)
{
    TPoint const screen = ClientToScreen(place);
    if (MenuPane* const pane = First().PaneAt(screen); pane && !pane->IsBar()) {
        // One notch of 120 scrolls 3 * 20 = 60; a positive delta goes towards the first row.
        pane->ScrollTo(pane->scroll_ - delta / 120 * 3 * kScrollStep);
        pane->PointAt(pane->IndexAt(screen));
    }
    return true;
}

void MenuPane::MouseDown(TMouseButton, TShiftState, int x, int y)
{
    TPoint const screen = ClientToScreen({x, y});
    MenuPane* const pane = PaneAt(screen);
    // A press on the bar while a submenu is open closes the menu, whichever item it hits. A press
    // on a row waits for MouseUp.
    bool const again = pane && pane->IsBar() && pane->below_;
    if (!pane || again)
        First().Close();
    else if (pane->IsBar())
        pane->OpenBelow(pane->IndexAt(screen));
}

void MenuPane::MouseUp(TMouseButton, TShiftState, int x, int y)
{
    TPoint const screen = ClientToScreen({x, y});
    MenuPane* const pane = PaneAt(screen);
    int const index = pane ? pane->IndexAt(screen) : -1;
    // A press opens or closes the submenus of a bar.
    if (pane && (!pane->IsBar() || (pane->CanBeChosen(index) && pane->places_[index].item->Count() == 0)))
        pane->Choose(index);
    else if (below_)
        SetMouseCapture(true); // the press on the bar has ended, the menu is still open
}

// Keys.

// The next item that can be chosen, all around.
int MenuPane::NextFrom(int index, int direction) const
{
    int const count = static_cast<int>(places_.size());
    // Going up from no selection must end at the last: of 5, (0 - 1 + 5) % 5 is 4, where -1 would
    // give 3.
    if (index < 0 && direction < 0)
        index = 0;
    for (int steps = 0; steps < count; steps++) {
        index = (index + direction + count) % count;
        if (CanBeChosen(index))
            return index;
    }
    return -1;
}

void MenuPane::SelectByKey(int index)
{
    Select(index);
    // Scrolls no further than needed: with 172 to show and scroll_ at 0, a row from 180 to 203
    // gives 203 - 172 = 31. The top sets the upper limit, so going back to a row at 0 gives 0.
    if (index >= 0)
        ScrollTo(std::min(std::max(scroll_, places_[index].rect.bottom - Room().Height()), places_[index].rect.top));
}

void MenuPane::StepOnBar(int direction)
{
    // Works from a pane at any depth; OpenBelow then deletes that pane unless it is the bar
    // itself.
    if (MenuPane& first = First(); first.IsBar())
        first.OpenBelow(first.NextFrom(first.opened_, direction), true);
}

void MenuPane::KeyDown(TKey& key, TShiftState)
{
    bool const has_items = CanBeChosen(selected_) && places_[selected_].item->Count() > 0;
    // Left and Escape go back one pane below another row; straight below a bar, Left moves along
    // the bar and Escape closes the whole menu.
    bool const below_other = opener_ && !opener_->IsBar();
    switch (key) {
    case VK_DOWN:
        return SelectByKey(NextFrom(selected_, 1));
    case VK_UP:
        return SelectByKey(NextFrom(selected_, -1));
    case VK_HOME:
        return SelectByKey(NextFrom(-1, 1));
    case VK_END:
        return SelectByKey(NextFrom(0, -1));
    case VK_RETURN:
        return Choose(selected_, true);
    case VK_RIGHT:
        return has_items ? OpenBelow(selected_, true) : StepOnBar(1);
    case VK_LEFT:
        return below_other ? opener_->CloseBelow() : StepOnBar(-1);
    case VK_ESCAPE:
        return below_other ? opener_->CloseBelow() : First().Close();
    case VK_MENU:
    case VK_F1 + 9:
        return First().Close();
    }
}

bool MenuPane::ChooseMarked(std::string_view letter)
{
    auto const marked = std::ranges::find_if(places_, [&](const Place& place) {
        return place.item && place.item->CanBeChosen() && IsMarked(*place.item->Caption, letter);
    });
    if (marked == places_.end())
        return false;
    Choose(static_cast<int>(marked - places_.begin()), true);
    return true;
}

void MenuPane::KeyPress(std::string& letter)
{
    if (!ChooseMarked(letter))
        Application().GetHost().Beep();
}

// Painting.

void MenuPane::Paint()
{
    if (!IsBar())
        canvas_.FrameRect(ClientRect(), clBtnShadow);
    if (scroll_ > 0)
        PaintArrow(-1);
    if (ItemsHeight() - scroll_ > Room().Height())
        PaintArrow(1);
    // Moves the origin to the corner of Room, so PaintItem has only the scrolling to take off.
    TCanvasPart const part(canvas_, Room());
    for (int i = 0; i < static_cast<int>(places_.size()); i++)
        if (places_[i].item)
            PaintItem(i);
}

void MenuPane::PaintArrow(int direction)
{
    double const x = Width() / 2.0;
    double const y = direction < 0 ? kArrowHeight / 2.0 : Height() - kArrowHeight / 2.0;
    double const tip = y + 2.5 * direction;
    double const base = y - 2.5 * direction;
    TSmoothCanvas(canvas_).MoveTo({x - 5, base}).LineTo({x, tip}).LineTo({x + 5, base}).Stroke(clBtnShadow, 1.5);
}

void MenuPane::PaintItem(int index)
{
    const Ref<TMenuItem>& item = places_[index].item;
    TRect const rect = places_[index].rect.Moved(0, -scroll_);
    TOwnerDrawState state;
    state.Put(odDisabled, !item->Enabled);
    if (index == selected_)
        state.Put(IsBar() && !below_ ? odHotLight : odSelected, true);
    canvas_.Font = Font;
    if (item->OnAdvancedDrawItem)
        item->OnAdvancedDrawItem(item, canvas_, rect, state);
    else
        menu_.DrawItem(*item, canvas_, rect, state);
    // The arrow is drawn here, so rows with their own handler have it too. It lies within the
    // space that kRightSide keeps.
    if (IsBar() || item->Count() == 0)
        return;
    double const x = rect.right - 12;
    double const y = rect.Centre().y;
    TSmoothCanvas(canvas_).MoveTo({x, y - 4}).LineTo({x + 4, y}).LineTo({x, y + 4}).Stroke(canvas_.Font.color, 1.5);
}

// Bar.

TMenuBar::TMenuBar(TComponent& owner, TMenu& menu) : MenuPane(&owner, menu, menu.Items, nullptr)
{
    menu.Items.OnChange = {this, &TMenuBar::ItemsChanged};
    SetHeight(kMenuHeight);
    Align = alTop;
}

void TMenuBar::ItemsChanged(TComponent*)
{
    // First, because selected_ and opened_ are indices into the places_ that are about to be
    // filled anew.
    Close();
    PlaceItems();
}

bool TMenuBar::DialogKey(TKey key, TShiftState shift)
{
    if (key == VK_F1 + 9 && shift.Empty()) {
        OpenBelow(0, true);
        return true;
    }
    return menu_.ClickShortCut({key, shift});
}

bool TMenuBar::DialogChar(std::string_view letter)
{
    return ChooseMarked(letter);
}

void TMenuBar::MouseLeave()
{
    if (!HasBelow())
        Select(-1);
    MenuPane::MouseLeave();
}

}
