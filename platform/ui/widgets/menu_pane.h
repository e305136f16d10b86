#pragma once

#include "platform/ui/control/form.h"
#include "platform/ui/widgets/menu.h"

namespace ui {

// The items below one, as a person sees them: in rows in a window of their own, or side by side on a bar. Each pane
// opens the next. The first one keeps the pointer while any is open, and tells the others. Items that find no room on
// the screen are scrolled to, with the wheel or by pointing at the arrows at both ends.
class MenuPane : public TCustomControl {
public:
    // Opens a popup menu at a place on the screen.
    static MenuPane* Open(TComponent& owner, TMenu& menu, TPoint place);
    TMenu& Menu() { return menu_; }

    bool WantKey(TKey, TShiftState) override { return true; }
    void KeyDown(TKey& key, TShiftState shift) override;
    void KeyPress(std::string& letter) override;
    void MouseDown(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseMove(TShiftState shift, int x, int y) override;
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void MouseCancel() override { First().Close(); }
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;

protected:
    MenuPane(TComponent* owner, TMenu& menu, TMenuItem& above, MenuPane* opener);

    // Returns the size that they want.
    TSize PlaceItems();
    bool IsBar() const { return !opener_ && menu_.HasBar(); }
    MenuPane& First() { return opener_ ? opener_->First() : *this; }
    void Close();
    void Select(int index);
    // Opens the submenu of an item; a key has its first item selected at once.
    void OpenBelow(int index, bool by_key = false);
    bool ChooseMarked(std::string_view letter);
    bool HasBelow() const { return below_; }
    void Paint() override;

    TMenu& menu_;

private:
    struct Place {
        Ref<TMenuItem> item;
        TRect rect; // among the items
    };
    static MenuPane* OpenWindow(
        TComponent* owner, TMenu& menu, TMenuItem& above, MenuPane* opener, const TRect& beside);
    TSize Measure(TMenuItem& item);
    int ItemsHeight() const { return places_.empty() ? 0 : places_.back().rect.bottom; }
    TRect Room() const; // for the items
    TPoint FirstItem() const { return Room().TopLeft() - TPoint{0, scroll_}; }
    void ScrollTo(int scroll);
    void ScrollOn(TComponent*);
    int ArrowAt(TPoint screen) const; // -1 upwards, 1 downwards, 0 none
    void PaintItem(int index);
    void PaintArrow(int direction);
    void CloseBelow();
    void SelectByKey(int index);
    void Choose(int index, bool by_key = false);
    bool CanBeChosen(int index) const;
    int NextFrom(int index, int direction) const;
    void StepOnBar(int direction);
    MenuPane* PaneAt(TPoint screen);
    int IndexAt(TPoint screen) const;
    void PointAt(int index);
    void Rest(TComponent*);

    TMenuItem& above_;
    std::vector<Place> places_;
    int selected_ = -1;
    int scroll_ = 0;
    Ref<MenuPane> const opener_;
    Ref<MenuPane> below_;
    int opened_ = -1; // the item that below_ belongs to
    TTimer rest_{nullptr}; // the pointer rests on an item before its submenu opens
    TTimer scrolling_{nullptr}; // while the pointer is on an arrow
};

// A main menu in its window.
class TMenuBar : public MenuPane {
public:
    TMenuBar(TComponent& owner, TMenu& menu);

    bool DialogKey(TKey key, TShiftState shift) override;
    bool DialogChar(std::string_view letter) override;
    void MouseLeave() override;

protected:
    void FontChanged() override { PlaceItems(); }

private:
    void ItemsChanged(TComponent*);
};

}
