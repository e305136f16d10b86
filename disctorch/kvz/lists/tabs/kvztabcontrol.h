#pragma once

#include "disctorch/kvz/skin/kvzshareimage.h"
#include "kvztabset.h"
#include "platform/ui/widgets/holds_pages.h"

namespace disctorch {

class TKVZTabControl;

// One page of a tab control, which it joins by SetParent. Its Caption stands on its tab.
class TKVZPage : public TCustomControl {
public:
    explicit TKVZPage(TComponent* owner) : TCustomControl(owner) { Align = alClient; }

    TKVZTabControl* TabControl() const;
    int PageIndex() const; // among all pages; -1 without a tab control
    void SetPageIndex(int index);
    int GetTabIndex() const; // among the tabs; -1 without one

    Property<bool> TabVisible{this, true, &TKVZPage::TabVisibleChanged};
    Property<int> ImageIndex{this, -1, &TKVZPage::TabChanged};
    Property<TKVZPositionImage> ImagePosition{this, sLeft, &TKVZPage::TabChanged};
    Property<Ref<TKVZShareImage>> ShareImage{this, nullptr, &TKVZPage::ShareImageChanged};
    bool Highlighted = false; // kept for its user; it looks the same

    TNotifyEvent OnShow, OnHide;

    void SetVisible(bool visible) override;

protected:
    void Paint() override;
    void CaptionChanged() override { TabChanged(); }
    void VisibleChanged() override;

private:
    void TabVisibleChanged();
    void TabChanged();
    void ShareImageChanged();
};

// Pages in one place, of which one is seen. Tabs on one side choose it, and Ctrl+Tab.
class TKVZTabControl : public HoldsPages<TKVZPage, Skinned<TCustomControl>> {
    TKVZTabSet* const tabs_ = new TKVZTabSet(this);

public:
    explicit TKVZTabControl(TComponent* owner);

    void SetActivePage(TKVZPage* page);
    int GetActivePageIndex() const { return IndexOf(active_); }
    void SetActivePageIndex(int index);
    // Counts only pages whose tab is visible.
    int TabIndex() const { return tabs_->TabIndex(); }
    void SetTabIndex(int index);
    void SelectNextPage(bool forward, bool only_with_tab);
    // The first one behind the current, around the end; the current one itself when there is no other.
    TKVZPage* FindNextPage(const TKVZPage* current, bool forward, bool only_with_tab) const;

    Property<TKVZTabSetDirection> Direction{this, tsdTop, &TKVZTabControl::DirectionChanged};
    Property<TColor> BorderColor{this, cl3DDkShadow, &TKVZTabControl::BorderChanged};
    Property<TKVZBorderStyle> BorderStyle{this, sRect3D, &TKVZTabControl::BorderChanged};
    void SetImageList(TImageList* images) { tabs_->SetImageList(images); }
    Property<bool>& HotTrack = tabs_->HotTrack;
    Property<TFont>& HotFont = tabs_->HotFont;

    Closure<void(TComponent* sender, bool& allow)> OnChanging; // when the user chooses another page
    TNotifyEvent OnChange;

    bool DialogKey(TKey key, TShiftState shift) override;

protected:
    std::string ElementName() const override { return "TKVZTabControl"; }
    void DressParts() override { Dress(*tabs_); }
    void SkinChanged() override;
    void ColorChanged() override;
    void PagesChanged(size_t index) override;

private:
    friend TKVZPage;
    void MovePage(int from, int to);
    void ShowTabs();
    void Show(TKVZPage* page);
    void TabChosen(TComponent*, int tab, bool& allow);
    TKVZPage* PageOfTab(int tab) const { return reinterpret_cast<TKVZPage*>(tabs_->Tabs.Object(tab)); }
    void DirectionChanged();
    void BorderChanged();
};

}
