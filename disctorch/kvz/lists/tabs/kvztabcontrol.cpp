#include "kvztabcontrol.h"

#include "platform/ui/control/application.h"

namespace disctorch {
namespace {

constexpr int kStripDepth = 22;

}

// Pages.

TKVZTabControl* TKVZPage::TabControl() const
{
    return dynamic_cast<TKVZTabControl*>(Parent());
}

int TKVZPage::PageIndex() const
{
    return TabControl() ? TabControl()->IndexOf(this) : -1;
}

void TKVZPage::SetPageIndex(int index)
{
    if (TabControl())
        TabControl()->MovePage(PageIndex(), index);
}

int TKVZPage::GetTabIndex() const
{
    if (!TabControl() || !TabVisible)
        return -1;
    auto const tabs = TabControl()->Tabs();
    return static_cast<int>(std::ranges::find(tabs, this) - tabs.begin());
}

void TKVZPage::TabChanged()
{
    if (TabControl())
        TabControl()->ShowTabs();
}

void TKVZPage::TabVisibleChanged()
{
    if (!TabControl())
        return;
    // After a hidden tab comes the next, or the new last one.
    auto const tabs = TabControl()->Tabs();
    TabControl()->PagesChanged(tabs.empty() ? 0 : std::min(PageIndex(), tabs.back()->PageIndex()));
}

// Only the active page is seen.
void TKVZPage::SetVisible(bool visible)
{
    if (visible && TabControl() && TabControl()->ActivePage() != this)
        TabControl()->SetActivePage(this);
    else
        TCustomControl::SetVisible(visible);
}

// An exception must not end the change of pages half way.
void TKVZPage::VisibleChanged()
{
    Application().Guard([this] { (Visible() ? OnShow : OnHide)(this); });
}

void TKVZPage::ShareImageChanged()
{
    if (*ShareImage)
        (*ShareImage)->OnChange.Add({this, &TKVZPage::Invalidate});
    Invalidate();
}

void TKVZPage::Paint()
{
    TRect const all = ClientRect();
    canvas_.FillRect(all, Color);
    TKVZTabControl* const control = TabControl();
    if (!control)
        return;
    if (*ShareImage)
        (*ShareImage)->Draw(canvas_, all.Inset(1));

    // No line on the side of the tabs.
    bool const flat = control->BorderStyle != sRect3D;
    TColor const light = flat ? control->BorderColor : clBtnHighlight;
    TColor const dark = flat ? control->BorderColor : clBtnShadow;
    TKVZTabSetDirection const tabs = control->Direction;
    if (tabs != tsdLeft)
        canvas_.FillRect({0, 0, 1, all.bottom}, light);
    if (tabs != tsdTop)
        canvas_.FillRect({0, 0, all.right, 1}, light);
    if (tabs != tsdRight)
        canvas_.FillRect({all.right - 1, 0, all.right, all.bottom}, dark);
    if (tabs != tsdBottom)
        canvas_.FillRect({0, all.bottom - 1, all.right, all.bottom}, dark);
}

// The control.

TKVZTabControl::TKVZTabControl(TComponent* owner) : HoldsPages(owner)
{
    tabs_->Style = tssPages;
    tabs_->Transparent = true;
    tabs_->UnselectedColor = clBtnFace;
    tabs_->OnChange = {this, &TKVZTabControl::TabChosen};
    tabs_->SetParent(this);
    DirectionChanged();
}

void TKVZTabControl::DirectionChanged()
{
    constexpr TAlign kSides[] = {alBottom, alTop, alLeft, alRight};
    tabs_->Direction = Direction;
    tabs_->Align = alNone;
    tabs_->SetBounds(0, 0, kStripDepth, kStripDepth);
    tabs_->Align = kSides[Direction];
    BorderChanged();
}

void TKVZTabControl::BorderChanged()
{
    tabs_->BorderColor = BorderColor;
    tabs_->BorderStyle = BorderStyle;
    for (TKVZPage* page : pages_)
        page->Invalidate();
}

void TKVZTabControl::ColorChanged()
{
    tabs_->SelectedColor = Color;
    tabs_->UnselectedColor = Color;
    Skinned::ColorChanged();
}

void TKVZTabControl::MovePage(int from, int to)
{
    if (to < 0 || to >= static_cast<int>(pages_.size()))
        return;
    TKVZPage* const page = pages_[from];
    pages_.erase(pages_.begin() + from);
    pages_.insert(pages_.begin() + to, page);
    ShowTabs();
}

void TKVZTabControl::PagesChanged(size_t index)
{
    bool const changes = !HasTab(active_);
    if (changes)
        Show(PageWithTab(index));
    ShowTabs();
    if (changes)
        OnChange(this);
}

void TKVZTabControl::ShowTabs()
{
    TKVZTabList& list = tabs_->Tabs;
    tabs_->BeginUpdate();
    list.Clear();
    for (TKVZPage* page : Tabs()) {
        int const tab = list.Add(page->Caption, reinterpret_cast<intptr_t>(page));
        tabs_->SetImagePos(tab, page->ImageIndex, page->ImagePosition);
    }
    list.Select(active_ ? active_->GetTabIndex() : -1);
    tabs_->EndUpdate();
}

// Choosing.

void TKVZTabControl::SetActivePage(TKVZPage* page)
{
    if (page == active_ || (page && page->TabControl() != this))
        return;
    Show(page);
    tabs_->Tabs.Select(active_ ? active_->GetTabIndex() : -1);
    tabs_->ShowTab(tabs_->TabIndex());
    tabs_->Invalidate();
    OnChange(this);
}

// When the focus was in the old page, it goes on to the new one's first field, else to the page itself, else it stays
// in the control. Handlers may choose another page meanwhile, also the old one again.
void TKVZTabControl::Show(TKVZPage* page)
{
    Ref<TKVZPage> const old = std::exchange(active_, page);
    bool const had_focus = old && old->ContainsFocus();
    if (page)
        page->SetVisible(true);
    if (had_focus && old != active_) {
        TWinControl* next = this;
        if (active_ && active_->CanFocus()) {
            auto const stops = active_->TabStops();
            next = stops.empty() ? active_ : stops.front();
        }
        next->SetFocus();
    }
    if (old && old != active_)
        old->SetVisible(false);
}

void TKVZTabControl::SetActivePageIndex(int index)
{
    SetActivePage(index >= 0 && index < static_cast<int>(pages_.size()) ? pages_[index] : nullptr);
}

void TKVZTabControl::SetTabIndex(int index)
{
    if (tabs_->Tabs.Has(index))
        SetActivePage(PageOfTab(index));
}

void TKVZTabControl::TabChosen(TComponent*, int tab, bool& allow)
{
    Ref<TKVZPage> const page = PageOfTab(tab);
    OnChanging(this, allow);
    if (allow && page)
        SetActivePage(page);
    // The tab is selected already, or others have come meanwhile.
    allow = false;
}

void TKVZTabControl::SelectNextPage(bool forward, bool only_with_tab)
{
    Ref<TKVZPage> const page = FindNextPage(active_, forward, only_with_tab);
    if (!page || page == active_)
        return;
    bool allow = true;
    OnChanging(this, allow);
    if (allow && page)
        SetActivePage(page);
}

TKVZPage* TKVZTabControl::FindNextPage(const TKVZPage* current, bool forward, bool only_with_tab) const
{
    int const count = static_cast<int>(pages_.size());
    int index = IndexOf(current);
    if (index < 0)
        index = forward ? count - 1 : 0;
    for (int i = 0; i < count; i++) {
        index = (index + (forward ? 1 : count - 1)) % count;
        if (!only_with_tab || pages_[index]->TabVisible)
            return pages_[index];
    }
    return nullptr;
}

bool TKVZTabControl::DialogKey(TKey key, TShiftState shift)
{
    if (key != VK_TAB || !shift.Has(ssCtrl) || !ContainsFocus())
        return false;
    SelectNextPage(!shift.Has(ssShift), true);
    return true;
}

// Skin.

void TKVZTabControl::SkinChanged()
{
    if (const TKVZSkinElement* const element = Element()) {
        Font = tabs_->Font;
        Color = element->GetColor(0);
        BorderColor = tabs_->BorderColor;
        if (int const style = element->GetData(0); style >= sRect3D && style <= sFlatRoundRect)
            BorderStyle = static_cast<TKVZBorderStyle>(style);
    }
    Skinned::SkinChanged();
}

}
