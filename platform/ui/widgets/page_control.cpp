#include "page_control.h"

#include <numeric>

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
    if (page != active_ && page && page->Parent() == this && page->TabVisible)
        ShowPage(page);
}

void TPageControl::ShowPage(TTabSheet* page)
{
    Ref<TTabSheet> const old = std::exchange(active_, page);
    ShowActiveTab();
    if (page)
        page->SetVisible(true);
    if (old)
        old->SetVisible(false);
}

int TPageControl::ActiveTab() const
{
    auto const tabs = Tabs();
    auto const active = std::ranges::find(tabs, active_);
    return active == tabs.end() ? -1 : static_cast<int>(active - tabs.begin());
}

// Layout.

int TPageControl::StripBottom() const
{
    int const picture = Images ? Images->Height() + 4 : 0;
    return kStripMargin + (TabHeight > 0 ? TabHeight : std::max(canvas_.TextHeight("") + 6, picture));
}

int TPageControl::WidthOf(const TTabSheet& page) const
{
    if (TabWidth > 0)
        return TabWidth;
    int const picture = Images && page.ImageIndex >= 0 ? Images->Width() + kTextMargin : 0;
    return picture + canvas_.LayoutExtent(*page.Caption, 0, {.mnemonic = true}).width + 2 * kTextMargin;
}

TRect TPageControl::GetTabRect(int tab) const
{
    auto const tabs = Tabs();
    if (tab < 0 || tab >= static_cast<int>(tabs.size()))
        return {};
    int const left = kStripMargin + LengthOfTabs(0, tab) - LengthOfTabs(0, first_);
    return {left, kStripMargin, left + WidthOf(*tabs[tab]), StripBottom()};
}

int TPageControl::LengthOfTabs(int from, int to) const
{
    auto const tabs = Tabs();
    return std::accumulate(tabs.begin() + from, tabs.begin() + to, 0,
        [this](int length, const TTabSheet* page) { return length + WidthOf(*page); });
}

void TPageControl::ArrangeTabs()
{
    int const count = static_cast<int>(Tabs().size());
    int const room = Width() - 2 * kStripMargin;
    bool const too_long = LengthOfTabs(0, count) > room;
    last_first_ = 0;
    while (too_long && last_first_ < count - 1 && LengthOfTabs(last_first_, count) > room - 2 * kArrowSize)
        last_first_++;
    first_ = std::min(first_, last_first_);
    arrows_->SetVisible(last_first_ > 0);
    arrows_->SetBounds(Width() - 2 * kArrowSize, StripBottom() - kArrowSize - 1, 2 * kArrowSize, kArrowSize);
    arrows_->Invalidate();
    Realign();
    Invalidate();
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
    first_ = std::min(first_, active);
    while (first_ < std::min(active, last_first_) && GetTabRect(active).right > arrows_->Left())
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
    for (int tab = static_cast<int>(Tabs().size()) - 1; tab >= 0; tab--)
        if (GetTabRect(tab).Has(point))
            return tab;
    return -1;
}

TRect TPageControl::AlignRect() const
{
    TRect const pages{0, StripBottom(), Width(), Height()};
    return pages.Inset(kPageMargin);
}

// Input.

void TPageControl::Choose(int tab)
{
    if (tab < 0 || tab == ActiveTab())
        return;
    Ref<TTabSheet> const page = Tabs()[tab];
    bool allow = true;
    OnChanging(this, allow);
    if (!allow || !page)
        return;
    SetActivePage(page);
    OnChange(this);
}

void TPageControl::Step(int direction)
{
    if (int const count = static_cast<int>(Tabs().size()))
        Choose((ActiveTab() + direction + count) % count);
}

bool TPageControl::WantKey(TKey key, TShiftState shift)
{
    return shift.Empty() && (key == VK_LEFT || key == VK_RIGHT);
}

void TPageControl::KeyDown(TKey& key, TShiftState shift)
{
    TCustomControl::KeyDown(key, shift);
    if (WantKey(key, shift))
        Step(key == VK_LEFT ? -1 : 1);
}

bool TPageControl::DialogKey(TKey key, TShiftState shift)
{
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
    Choose(static_cast<int>(marked - tabs.begin()));
    return true;
}

void TPageControl::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    int const tab = TabAt({x, y});
    if (button == mbLeft && tab >= 0) {
        SetFocus();
        Choose(tab);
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
        TPoint const corners[] = {centre + TPoint{direction * kHalf / 2, 0},
            centre - TPoint{direction * kHalf / 2, kHalf}, centre + TPoint{-direction * kHalf / 2, kHalf}};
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
        if (tab == active)
            rect = {rect.left - kGrowth, rect.top - kGrowth, rect.right + kGrowth, rect.bottom};
        canvas_.Font = Font;
        if (OnDrawTab)
            OnDrawTab(this, tab, rect, tab == active);
        else
            DrawTab(tab, rect, tab == active);
    };
    for (int tab = 0; tab < count; tab++)
        if (tab != active)
            draw(tab);
    canvas_.RoundRect({0, StripBottom() - 1, Width(), Height()}, 4, clBtnShadow, Color);
    if (active >= 0)
        draw(active);
}

void TPageControl::DrawTab(int tab, TRect rect, bool active)
{
    TTabSheet& page = *Tabs()[tab];
    // The lower corners lie behind the page; the active tab is open to it.
    {
        TCanvasPart const part(canvas_, rect);
        TColor const face = active ? *Color : ColorChannelsChange(Color, tab == hot_ ? 12 : -12);
        canvas_.RoundRect({0, 0, rect.Width(), rect.Height() + 4}, 4, clBtnShadow, face);
    }
    if (active && Focused())
        canvas_.FocusRect(rect.Inset(3));
    if (Images && page.ImageIndex >= 0) {
        TPoint const place{rect.left + kTextMargin, rect.Centre().y - Images->Height() / 2};
        Images->Draw(canvas_, place.x, place.y, page.ImageIndex, Enabled());
        rect.left = place.x + Images->Width();
    }
    if (!Enabled())
        canvas_.Font = Font->With(clGrayText);
    canvas_.TextRect(rect, *page.Caption, {.horizontal = taCenter, .vertical = taVerticalCenter, .mnemonic = true});
}

}
