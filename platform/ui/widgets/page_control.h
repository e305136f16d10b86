#pragma once

#include "holds_pages.h"
#include "platform/ui/draw/image_list.h"

namespace ui {

class TPageControl;

// One page; its Caption stands on its tab. It joins a page control by SetParent.
class TTabSheet : public TCustomControl {
public:
    explicit TTabSheet(TComponent* owner) : TCustomControl(owner) { Align = alClient; }

    Property<bool> TabVisible{this, true, &TTabSheet::TabChanged};
    Property<int> ImageIndex{this, -1, &TTabSheet::TabChanged};

    void SetVisible(bool visible) override;

protected:
    void CaptionChanged() override { TabChanged(); }

private:
    void TabChanged();
};

using TChangingEvent = Closure<void(TComponent* sender, bool& allow)>;
using TDrawTabEvent = Closure<void(TComponent* sender, int tab, const TRect& rect, bool active)>;
using TTabGetImageEvent = Closure<void(TComponent* sender, int tab, int& image_index)>;
enum TTabPosition { tpTop, tpBottom, tpLeft, tpRight };

// Pages in one place, of which one is seen; tabs along an edge choose it. Tabs count only pages whose tab is visible.
class TPageControl : public HoldsPages<TTabSheet, TCustomControl> {
public:
    explicit TPageControl(TComponent* owner);

    void SetActivePage(TTabSheet* page); // nothing happens when its tab can't be seen
    TRect GetTabRect(int tab) const; // empty when there is no such tab

    Ref<TImageList> Images;
    Property<int> TabHeight{this, 0, &TPageControl::ArrangeTabs}; // 0: as the text and the pictures need
    Property<int> TabWidth{this, 0, &TPageControl::ArrangeTabs};
    Property<TTabPosition> TabPosition{this, tpTop, &TPageControl::ArrangeTabs};
    // Tabs that find no room stand in further rows, the active one always next to its page. Else they are scrolled to.
    Property<bool> MultiLine{this, false, &TPageControl::ArrangeTabs};
    Property<bool> HotTrack{this, true}; // the tab under the pointer stands out

    // When the user chooses another page: before, and after.
    TChangingEvent OnChanging;
    TNotifyEvent OnChange;
    TDrawTabEvent OnDrawTab; // in place of the usual way; the active tab is larger by 2, but not towards its page
    TTabGetImageEvent OnGetImageIndex; // may choose another picture than the page's own

    bool WantKey(TKey key, TShiftState shift) override;
    void KeyDown(TKey& key, TShiftState shift) override;
    bool DialogKey(TKey key, TShiftState shift) override;
    bool DialogChar(std::string_view letter) override;
    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseLeave() override;
    void DoEnter() override { Invalidate(), TCustomControl::DoEnter(); }
    void DoExit() override { Invalidate(), TCustomControl::DoExit(); }

protected:
    TRect AlignRect() const override;
    void PagesChanged(size_t index) override;
    void Resize() override;
    void FontChanged() override;
    int HotTab() const { return HotTrack ? hot_ : -1; } // the one that stands out, or -1
    int ActiveTab() const;
    void Paint() override;
    // The frame around the pages, and a tab; the active one is larger as for OnDrawTab.
    virtual void DrawPages(const TRect& rect);
    virtual void DrawTab(int tab, TRect rect, bool active);
    int ImageOf(int tab) const; // -1 when nothing is to be drawn
    // The edge that faces the page moves that way.
    TRect TowardsPage(TRect rect, int by) const;

private:
    friend TTabSheet;

    // Two arrows at the end of the strip, while the tabs are longer.
    class Arrows : public TCustomControl {
    public:
        explicit Arrows(TPageControl* pages);
        void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;

    protected:
        void Paint() override;

    private:
        TPageControl& pages_;
    };

    void ArrangeTabs();
    // Layout. Places count along the strip, and from its outer edge towards the page.
    bool Horizontal() const { return TabPosition == tpTop || TabPosition == tpBottom; }
    int Length() const { return Horizontal() ? Width() : Height(); }
    TSize TabSize(int tab) const;
    std::vector<TRect> Places() const;
    int Depth() const; // of the strip
    TRect Area(const TRect& place) const; // in the control
    TRect PagesRect() const { return Area({0, Depth() - 1, Length(), Horizontal() ? Height() : Width()}); }
    int ArrowsLength() const;
    void ScrollTabs(int direction);
    void ShowActiveTab();
    int TabAt(TPoint point) const;
    void ShowPage(TTabSheet* page);
    void Choose(Ref<TTabSheet> page);
    void Step(int direction);

    int hot_ = -1;
    int first_ = 0; // the first tab that is seen
    int last_first_ = 0; // when the last one is
    Arrows* const arrows_ = new Arrows(this);
};

}
