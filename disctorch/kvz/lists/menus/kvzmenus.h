/*
 * Gives popup and main menus items that they measure and draw themselves, through one template
 * over the menu's type. The properties name UpdateItems as what follows a change, and it passes
 * the news on as a change of the menu's items; Images goes by ImagesChanged first. TKVZMainMenu
 * adds colours for its bar and overrides measuring, drawing and the skin's part for the items
 * there.
 */
#pragma once

#include "disctorch/kvz/skin/skinned.h"
#include "disctorch/kvz/skin/styles.h"
#include "platform/ui/widgets/menu.h"

namespace disctorch {

// A menu that has colours of its own or takes them from a skin, and whose pictures may have masks.
template <class Menu>
class SkinnedMenu : public Skinned<Menu> {
public:
    using Skinned<Menu>::Skinned;

    Property<TKVZBorderStyle> BorderStyle{this, sRect3D, &SkinnedMenu::UpdateItems};
    Property<TColor> HighlightColor{this, clHighlight, &SkinnedMenu::UpdateItems};
    // Frames the highlighted item of a submenu in any style, but colours boxes and dividing lines
    // only in the flat ones.
    Property<TColor> BorderColor{this, clHighlight, &SkinnedMenu::UpdateItems};
    Property<TColor> FaceColor{this, clMenu, &SkinnedMenu::UpdateItems};
    Property<TFont> Font{this, {}, &SkinnedMenu::UpdateItems};
    Property<Ref<TImageList>> Images{this, nullptr, &SkinnedMenu::ImagesChanged};
    // A mask's blue says how much of the picture shows.
    Property<Ref<TImageList>> MaskImages{this, nullptr, &SkinnedMenu::UpdateItems};

    // Both sizes are overwritten; what the caller had in them is not used.
    void MeasureItem(TMenuItem& item, TCanvas& canvas, int& width, int& height) override;
    void DrawItem(TMenuItem& item, TCanvas& canvas, const TRect& rect, TOwnerDrawState state) override;
    // The flag is ignored here; TKVZMainMenu uses it to tell the bar from the menus below.
    TColor BackgroundOf(bool) const override { return FaceColor; }

protected:
    void SkinChanged() override;
    // Virtual so that the main menu can colour its bar first.
    virtual void UpdateItems() { this->Items.OnChange(&this->Items); }
    TImageList* Pictures() const { return *Images; }
    // Needs Pictures() to be set, as it is used without a test.
    void DrawImageOf(const TMenuItem& item, TCanvas& canvas, TPoint place) const;
    void DrawBorder(TCanvas& canvas, const TRect& rect, bool sunken) const;
    // Without the colour that shows a disabled one.
    TFont FontOf(const TMenuItem& item) const { return item.Default ? Font->With(Font->style | fsBold) : *Font; }
    void DrawDisabledText(TCanvas& canvas, const TRect& rect, const std::string& text, TTextLayout layout) const;

private:
    void ImagesChanged();
    void DrawLine(TCanvas& canvas, const TRect& rect) const;
    void DrawLeftSide(const TMenuItem& item, TCanvas& canvas, const TRect& rect) const;
};

class TKVZPopupMenu : public SkinnedMenu<TPopupMenu> {
public:
    using SkinnedMenu::SkinnedMenu;

protected:
    std::string ElementName() const override { return "TKVZPopupMenu"; }
};

// The items on the bar have colours apart.
class TKVZMainMenu : public SkinnedMenu<TMainMenu> {
public:
    // The call stands in this constructor because one made by a base's constructor would not reach
    // the override that colours the bar.
    explicit TKVZMainMenu(TWinControl* owner) : SkinnedMenu(owner) { UpdateItems(); }

    Property<TColor> MenuBarColor{this, clBtnFace, &TKVZMainMenu::UpdateItems};
    // This and HighlightTextColor are used only in the flat styles.
    Property<TColor> HighlightMenuBarColor{this, clBtnFace, &TKVZMainMenu::UpdateItems};
    Property<TColor> HighlightTextColor{this, clHighlightText, &TKVZMainMenu::UpdateItems};

    void MeasureItem(TMenuItem& item, TCanvas& canvas, int& width, int& height) override;
    void DrawItem(TMenuItem& item, TCanvas& canvas, const TRect& rect, TOwnerDrawState state) override;
    TColor BackgroundOf(bool bar) const override { return bar ? MenuBarColor : FaceColor; }

protected:
    std::string ElementName() const override { return "TKVZMainMenu"; }
    void SkinChanged() override;
    void UpdateItems() override;
};

}
