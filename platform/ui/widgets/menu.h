#pragma once

#include "platform/ui/control/control.h"
#include "platform/ui/draw/image_list.h"

namespace ui {

struct TShortCut {
    TKey key = 0; // 0: none
    TShiftState shift;
    bool operator==(const TShortCut&) const = default;
};
std::string ShortCutToText(TShortCut short_cut); // "Ctrl+S"

enum TOwnerDrawFlag { odSelected, odFocused, odDisabled, odHotLight };
using TOwnerDrawState = Set<TOwnerDrawFlag>;
using TMenuMeasureEvent = Closure<void(TComponent* sender, TCanvas& canvas, int& width, int& height)>;
using TMenuDrawEvent =
    Closure<void(TComponent* sender, TCanvas& canvas, const TRect& rect, const TOwnerDrawState& state)>;

// One line of a menu, and the items of the menu that it opens. An item owns those below it.
class TMenuItem : public TComponent {
public:
    explicit TMenuItem(TMenuItem* parent) : TComponent(parent), parent_(parent) { }
    ~TMenuItem() override { TMenuItem::Leave(); }

    TMenuItem* Parent() const { return parent_; }
    TMenuItem* Add(std::string caption, TNotifyEvent on_click = {});
    const std::vector<TComponent*>& Items() const { return Components(); }
    int Count() const { return static_cast<int>(Items().size()); }
    TMenuItem* operator[](int index) const { return static_cast<TMenuItem*>(Items()[index]); }
    void Clear();

    // "&" stands before the letter that chooses the item; "-" alone is a line between others.
    Property<std::string> Caption{this, "", &TMenuItem::Changed};
    Property<bool> Checked{this, false, &TMenuItem::Changed};
    Property<bool> RadioItem{this, false, &TMenuItem::Changed}; // checked with a dot
    Property<bool> Enabled{this, true, &TMenuItem::Changed};
    Property<bool> Visible{this, true, &TMenuItem::Changed};
    Property<bool> Default{this, false, &TMenuItem::Changed}; // in bold letters
    Property<int> ImageIndex{this, -1, &TMenuItem::Changed};
    Property<TShortCut> ShortCut{this, {}, &TMenuItem::Changed};

    TNotifyEvent OnClick;
    TMenuMeasureEvent OnMeasureItem; // both in place of the menu's own ways
    TMenuDrawEvent OnAdvancedDrawItem;
    TNotifyEvent OnChange; // told to the first item of all

    bool IsLine() const { return *Caption == "-"; }
    bool CanBeChosen() const { return Visible && Enabled && !IsLine(); }
    TMenuItem* Find(TShortCut short_cut); // among all below that can be chosen

protected:
    void Leave() override;

private:
    void Changed();

    Ref<TMenuItem> parent_;
};

// What all menus share: the items, and how they look. Derived menus may look otherwise.
class TMenu {
public:
    explicit TMenu(bool has_bar) : has_bar_(has_bar) { }
    virtual ~TMenu() = default;

    TMenuItem Items{nullptr}; // the first of all; it is not shown
    Ref<TImageList> Images;

    // Chooses the item that has it.
    bool ClickShortCut(TShortCut short_cut);

    bool HasBar() const { return has_bar_; }
    bool IsOnBar(const TMenuItem& item) const { return has_bar_ && item.Parent() == &Items; }
    // The canvas has the font of the menu's window, black.
    virtual void MeasureItem(TMenuItem& item, TCanvas& canvas, int& width, int& height);
    virtual void DrawItem(TMenuItem& item, TCanvas& canvas, const TRect& rect, TOwnerDrawState state);
    virtual TColor BackgroundOf(bool bar) const { return bar ? clMenuBar : clWindow; }
    // Its windows are gone; not told to a bar.
    virtual void Closed() { }

private:
    void DrawLeftSide(const TMenuItem& item, TCanvas& canvas, const TRect& rect, bool enabled) const;
    int LeftSide() const;

    bool const has_bar_;
};

// A menu that opens anywhere, such as the PopupMenu of a control. It is closed again when OnClick comes.
class TPopupMenu : public TContextMenu, public TMenu {
public:
    explicit TPopupMenu(TComponent* owner) : TContextMenu(owner), TMenu(false) { }
    static TPopupMenu* Opened(); // the one that is open now, if any

    void Popup(int x, int y) override;
    bool IsOpen() const override { return window_; }
    void Closed() override { OnClose(); }
    bool ClickShortCut(TKey key, TShiftState shift) override { return TMenu::ClickShortCut({key, shift}); }

    TNotifyEvent OnPopup; // before it opens; may change the items

private:
    Ref<TControl> window_;
};

// The menu of a window: a bar along the upper edge of its owner.
class TMainMenu : public TComponent, public TMenu {
public:
    explicit TMainMenu(TWinControl* owner);
    TControl* Bar() const { return bar_; }

private:
    Ref<TControl> bar_;
};

}
