/*
 * Shows one page at a time beside a strip of tabs that can scroll, or break into rows with
 * MultiLine. Places reckons the tabs as if they lay along the upper edge, and Area turns the
 * result to the edge that TabPosition names, so layout, hits and painting agree. A tab number is
 * an index into Tabs() and may stand for another page once tabs change. Choices by pointer or key
 * go through Choose, which asks OnChanging and tells OnChange; SetActivePage calls neither.
 * ArrangeTabs must run before ScrollTabs or ShowActiveTab after a change of layout, as they trust
 * its last_first_.
 */
#include "page_control.h"

namespace ui {

constexpr int kStripMargin = 2;
constexpr int kPageMargin = 4;
constexpr int kTextMargin = 6; // on both sides of a caption, and behind a picture
constexpr int kGrowth = 2; // of the active tab
constexpr int kArrowSize = 16;

void TTabSheet::TabChanged()
{
    if (auto* const pages = dynamic_cast<TPageControl*>(Parent()))
        pages->PagesChanged(pages->IndexOf(this));
}

// Only the active page is seen.
void TTabSheet::SetVisible(bool visible)
{
    // ShowPage sets active_ before it shows the page, so the call that comes back here takes the
    // other way and the two do not call each other for ever.
    auto* const pages = dynamic_cast<TPageControl*>(Parent());
    if (visible && pages && pages->ActivePage() != this)
        pages->SetActivePage(this);
    else
        TCustomControl::SetVisible(visible);
}

TPageControl::TPageControl(TComponent* owner) : HoldsPages(owner)
{
    TabStop = true;
    arrows_->SetParent(this);
}

// Pages.

void TPageControl::PagesChanged(size_t index)
{
    ArrangeTabs();
    if (!HasTab(active_))
        ShowPage(PageWithTab(index));
}

void TPageControl::SetActivePage(TTabSheet* page)
{
    // Turned down without a word: null, the active page, a page of another control and one without
    // a visible tab.
    if (page != active_ && page && page->Parent() == this && page->TabVisible)
        ShowPage(page);
}

void TPageControl::ShowPage(TTabSheet* page)
{
    Ref<TTabSheet> const old = std::exchange(active_, page);
    ShowActiveTab();
    if (page)
        page->SetVisible(true);
    if (old && old != active_) // unless a handler has gone back
        old->SetVisible(false);
}

int TPageControl::ActiveTab() const
{
    auto const tabs = Tabs();
    auto const active = std::ranges::find(tabs, active_);
    return active == tabs.end() ? -1 : static_cast<int>(active - tabs.begin());
}

// Layout.

int TPageControl::ImageOf(int tab) const
{
    // The handler can put another index in place of the sheet's own. A negative one passes
    // through, so callers test for >= 0.
    int index = Tabs()[tab]->ImageIndex;
    OnGetImageIndex(const_cast<TPageControl*>(this), tab, index);
    return Images && index < Images->Count() ? index : -1;
}

TSize TPageControl::TabSize(int tab) const
{
    int const text = canvas_.LayoutExtent(*Tabs()[tab]->Caption, 0, {.mnemonic = true}).width;
    int const picture = ImageOf(tab) >= 0 ? Images->Width() + kTextMargin : 0;
    // Counts for tabs without a picture too, so the whole strip has one height.
    int const picture_height = Images ? Images->Height() + 4 : 0;
    return {TabWidth > 0 ? *TabWidth : picture + text + 2 * kTextMargin,
        TabHeight > 0 ? *TabHeight : std::max(canvas_.TextHeight("") + 6, picture_height)};
}

std::vector<TRect> TPageControl::Places() const
{
    // In the first pass top holds the number of the row; the second turns it into a distance.
    int const count = static_cast<int>(Tabs().size());
    std::vector<TRect> places;
    int depth = 0;
    int row = 0;
    TPoint end{kStripMargin, 0};
    for (int tab = 0; tab < count; tab++) {
        TSize const size = TabSize(tab);
        int const length = Horizontal() ? size.width : size.height;
        // The test of end.x against the margin keeps a tab longer than the strip from leaving an
        // empty row before it.
        if (MultiLine && end.x > kStripMargin && end.x + length > Length() - kStripMargin)
            end = {kStripMargin, ++row};
        places.push_back({end.x, end.y, end.x + length, end.y + 1});
        end.x += length;
        depth = std::max(depth, Horizontal() ? size.height : size.width);
    }
    int const active = ActiveTab();
    int const active_row = active < 0 ? row : places[active].top;
    int const scrolled = first_ < count ? places[first_].left - kStripMargin : 0;
    for (TRect& place : places) {
        // The active row moves next to the page and those behind it close up: of rows 0, 1 and 2
        // with 0 active, they are shown at 2, 0 and 1.
        int const shown_row = place.top == active_row ? row : place.top - (place.top > active_row);
        int const top = kStripMargin + shown_row * depth;
        place = {place.left - scrolled, top, place.right - scrolled, top + depth};
    }
    return places;
}

int TPageControl::Depth() const
{
    int depth = kStripMargin;
    for (const TRect& place : Places())
        depth = std::max(depth, place.bottom);
    return depth;
}

TRect TPageControl::Area(const TRect& place) const
{
    // With a height of 200, {10, 2, 60, 26} becomes {10, 174, 60, 198} at the bottom; at the left
    // it is {2, 10, 26, 60}.
    auto const [left, top, right, bottom] = place;
    switch (*TabPosition) {
    case tpBottom:
        return {left, Height() - bottom, right, Height() - top};
    case tpLeft:
        return {top, left, bottom, right};
    case tpRight:
        return {Width() - bottom, left, Width() - top, right};
    default:
        return place;
    }
}

TRect TPageControl::TowardsPage(TRect rect, int by) const
{
    switch (*TabPosition) {
    case tpBottom:
        rect.top -= by;
        break;
    case tpLeft:
        rect.right += by;
        break;
    case tpRight:
        rect.left -= by;
        break;
    default:
        rect.bottom += by;
    }
    return rect;
}

TRect TPageControl::GetTabRect(int tab) const
{
    auto const places = Places();
    return tab < 0 || tab >= std::ssize(places) ? TRect() : Area(places[tab]);
}

int TPageControl::ArrowsLength() const
{
    // The arrows lie side by side even on an upright strip, so there they take up the length of
    // one.
    return Horizontal() ? 2 * kArrowSize : kArrowSize;
}

void TPageControl::ArrangeTabs()
{
    // Places takes off the scrolling, so first_ must be 0 while the full length is measured. It is
    // put back below, and ScrollTabs(0) brings it within the new limit.
    int const scrolled_to = std::exchange(first_, 0);
    last_first_ = 0;
    auto const places = Places();
    int const room = Length() - kStripMargin;
    if (!MultiLine && !places.empty() && places.back().right > room) {
        auto const shows_last = [&](const TRect& first) {
            return places.back().right - first.left + kStripMargin <= room - ArrowsLength();
        };
        // Finds the first tab from which the rest fits beside the arrows. With a length of 300,
        // tabs at 2, 102, 202 and 302 and the end at 402, 402 - 202 + 2 = 202 is within 298 - 32 =
        // 266, so last_first_ is 2. If none will do, it is the last tab.
        auto const first = std::find_if(places.begin(), std::prev(places.end()), shows_last);
        last_first_ = static_cast<int>(first - places.begin());
    }
    arrows_->SetVisible(last_first_ > 0);
    int const bottom = Depth() - 1;
    int const depth = Horizontal() ? kArrowSize : 2 * kArrowSize;
    arrows_->SetBounds(Area({Length() - ArrowsLength(), bottom - depth, Length(), bottom}));
    first_ = scrolled_to;
    ScrollTabs(0);
    Realign();
}

void TPageControl::ScrollTabs(int direction)
{
    first_ = std::clamp(first_ + direction, 0, last_first_);
    arrows_->Invalidate();
    Invalidate();
}

void TPageControl::ShowActiveTab()
{
    int const active = std::max(ActiveTab(), 0);
    // Back to the active tab if it lies before first_, else onwards until its end is clear of the
    // arrows. Places is asked anew at each step, since first_ shifts it. A tab longer than the
    // strip stops the loop once it is first.
    first_ = std::min(first_, active);
    while (first_ < std::min(active, last_first_) && Places()[active].right > Length() - ArrowsLength())
        first_++;
    ScrollTabs(0);
}

void TPageControl::Resize()
{
    ArrangeTabs();
    ShowActiveTab();
    TCustomControl::Resize();
}

void TPageControl::FontChanged()
{
    ArrangeTabs();
    TCustomControl::FontChanged();
}

int TPageControl::TabAt(TPoint point) const
{
    auto const places = Places();
    auto const place = std::ranges::find_if(places, [&](const TRect& place) { return Area(place).Has(point); });
    return place == places.end() ? -1 : static_cast<int>(place - places.begin());
}

TRect TPageControl::AlignRect() const
{
    return PagesRect().Inset(kPageMargin);
}

// Input.

void TPageControl::Choose(Ref<TTabSheet> page)
{
    if (!page || page == active_)
        return;
    bool allow = true;
    OnChanging(this, allow);
    // page is a Ref and null if the handler has deleted it.
    if (!allow || !page)
        return;
    SetActivePage(page);
    OnChange(this);
}

void TPageControl::Step(int direction)
{
    auto const tabs = Tabs();
    // Goes round at both ends: of 4 tabs, (3 + 1 + 4) % 4 is 0 and (0 - 1 + 4) % 4 is 3.
    if (int const count = static_cast<int>(tabs.size()))
        Choose(tabs[(ActiveTab() + direction + count) % count]);
}

bool TPageControl::WantKey(TKey key, TShiftState shift)
{
    return shift.Empty() && (Horizontal() ? key == VK_LEFT || key == VK_RIGHT : key == VK_UP || key == VK_DOWN);
}

void TPageControl::KeyDown(TKey& key, TShiftState shift)
{
    TCustomControl::KeyDown(key, shift);
    // Asked after the base class, which may have changed the key.
    if (WantKey(key, shift))
        Step(key == VK_LEFT || key == VK_UP ? -1 : 1);
}

bool TPageControl::DialogKey(TKey key, TShiftState shift)
{
    // Works while the focus is anywhere within the control, not just on the tabs.
    if (key != VK_TAB || !shift.Has(ssCtrl) || !ContainsFocus())
        return false;
    Step(shift.Has(ssShift) ? -1 : 1);
    return true;
}

bool TPageControl::DialogChar(std::string_view letter)
{
    auto const tabs = Tabs();
    auto const marked =
        std::ranges::find_if(tabs, [&](const TTabSheet* page) { return IsMarked(*page->Caption, letter); });
    if (marked == tabs.end())
        return false;
    Choose(*marked);
    return true;
}

void TPageControl::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    int const tab = TabAt({x, y});
    if (button == mbLeft && tab >= 0) {
        // Taken before SetFocus, since the number may mean another page afterwards.
        Ref<TTabSheet> const page = Tabs()[tab];
        SetFocus(); // who loses it may delete pages
        Choose(page);
    }
    TCustomControl::MouseDown(button, shift, x, y);
}

void TPageControl::MouseMove(TShiftState shift, int x, int y)
{
    int const tab = TabAt({x, y});
    if (std::exchange(hot_, tab) != tab)
        Invalidate();
    TCustomControl::MouseMove(shift, x, y);
}

void TPageControl::MouseLeave()
{
    if (std::exchange(hot_, -1) != -1)
        Invalidate();
    TCustomControl::MouseLeave();
}

TPageControl::Arrows::Arrows(TPageControl* pages) : TCustomControl(pages), pages_(*pages)
{
    ControlStyle = {csCaptureMouse, csOpaque};
    SetVisible(false);
}

void TPageControl::Arrows::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (button == mbLeft)
        pages_.ScrollTabs(x < kArrowSize ? -1 : 1);
    TCustomControl::MouseDown(button, shift, x, y);
}

void TPageControl::Arrows::Paint()
{
    constexpr int kHalf = 4;
    for (int direction : {-1, 1}) {
        TPoint const centre{direction < 0 ? kArrowSize / 2 : kArrowSize * 3 / 2, kArrowSize / 2};
        bool const goes_on = direction < 0 ? pages_.first_ > 0 : pages_.first_ < pages_.last_first_;
        TPoint corners[] = {
            {direction * kHalf / 2, 0}, {-direction * kHalf / 2, -kHalf}, {-direction * kHalf / 2, kHalf}};
        // The tip points left or right; swapping x and y makes it up or down for an upright strip.
        for (TPoint& corner : corners)
            corner = centre + (pages_.Horizontal() ? corner : TPoint{corner.y, corner.x});
        canvas_.Polygon(corners, goes_on ? clBtnText : clGrayText, goes_on ? clBtnText : clGrayText);
    }
}

// Painting.

void TPageControl::Paint()
{
    int const active = ActiveTab();
    int const count = static_cast<int>(Tabs().size());
    auto draw = [&](int tab) {
        TRect rect = GetTabRect(tab);
        // Grown by 2 on all sides, then drawn back on the side of the page: {10, 4, 60, 28} at the
        // top becomes {8, 2, 62, 28}.
        if (tab == active)
            rect = TowardsPage(rect.Inset(-kGrowth), -kGrowth);
        canvas_.Font = Font;
        if (OnDrawTab)
            OnDrawTab(this, tab, rect, tab == active);
        else
            DrawTab(tab, rect, tab == active);
    };
    // The page goes over the other tabs and the active tab over the page, so that it opens into
    // it.
    for (int tab = 0; tab < count; tab++)
        if (tab != active)
            draw(tab);
    DrawPages(PagesRect());
    if (active >= 0)
        draw(active);
}

void TPageControl::DrawPages(const TRect& rect)
{
    canvas_.RoundRect(rect, 4, clBtnShadow, Color);
}

void TPageControl::DrawTab(int tab, TRect rect, bool active)
{
    // The corners on that side lie behind the page; the active tab is open to it.
    {
        // The origin is now the tab's corner, until the end of this block. The shape reaches 4
        // further towards the page, where its rounded corners are cut off.
        TCanvasPart const part(canvas_, rect);
        TColor const face = active ? *Color : ColorChannelsChange(Color, tab == HotTab() ? 12 : -12);
        canvas_.RoundRect(TowardsPage({0, 0, rect.Width(), rect.Height()}, 4), 4, clBtnShadow, face);
    }
    if (active && Focused())
        canvas_.FocusRect(rect.Inset(3));
    if (int const image = ImageOf(tab); image >= 0) {
        TPoint const place{rect.left + kTextMargin, rect.Centre().y - Images->Height() / 2};
        Images->Draw(canvas_, place.x, place.y, image, Enabled());
        rect.left = place.x + Images->Width();
    }
    if (!Enabled())
        canvas_.Font = Font->With(clGrayText);
    canvas_.TextRect(
        rect, *Tabs()[tab]->Caption, {.horizontal = taCenter, .vertical = taVerticalCenter, .mnemonic = true});
}

}
