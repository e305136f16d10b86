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

protected:
    void CaptionChanged() override { TabChanged(); }

private:
    void TabChanged();
};

using TChangingEvent = Closure<void(TComponent* sender, bool& allow)>;
using TDrawTabEvent = Closure<void(TComponent* sender, int tab, const TRect& rect, bool active)>;

// Pages in one place, of which one is seen; tabs along the upper edge choose it. Tabs count only pages whose tab is
// visible.
class TPageControl : public HoldsPages<TTabSheet, TCustomControl> {
public:
    explicit TPageControl(TComponent* owner);

    void SetActivePage(TTabSheet* page); // nothing happens when its tab can't be seen
    TRect GetTabRect(int tab) const; // empty when there is no such tab

    Ref<TImageList> Images;
    Property<int> TabHeight{this, 0, &TPageControl::ArrangeTabs}; // 0: as the text and the pictures need
    Property<int> TabWidth{this, 0, &TPageControl::ArrangeTabs};

    // When the user chooses another page: before, and after.
    TChangingEvent OnChanging;
    TNotifyEvent OnChange;
    TDrawTabEvent OnDrawTab; // in place of the usual way; the active tab is larger by 2 at its sides and above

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
    int HotTab() const { return hot_; } // under the pointer, or -1
    int ActiveTab() const;
    int StripBottom() const;
    void Paint() override;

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
    int LengthOfTabs(int from, int to) const;
    void ScrollTabs(int direction);
    void ShowActiveTab();
    int TabAt(TPoint point) const;
    int WidthOf(const TTabSheet& page) const;
    void ShowPage(TTabSheet* page);
    void Choose(int tab);
    void Step(int direction);
    void DrawTab(int tab, TRect rect, bool active);

    int hot_ = -1;
    int first_ = 0; // the first tab that is seen
    int last_first_ = 0; // when the last one is
    Arrows* const arrows_ = new Arrows(this);
};

}
