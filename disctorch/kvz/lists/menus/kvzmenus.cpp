/*
 * Measures and paints the items of popup and main menus in the colours, font and border style that
 * the properties hold, which SkinChanged overwrites from the skin's element if there is one.
 * MeasureItem sets the room that DrawItem later divides into a left side, a text and a right side,
 * so the numbers in the two must be changed together. The main menu handles the items on its bar
 * itself and leaves those below to the template.
 */
#include "kvzmenus.h"

#include "disctorch/kvz/skin/list_images.h"
#include "platform/ui/pack/controls/skin_parts.h"

namespace disctorch {
namespace {

constexpr int kLineHeight = 9; // of "-"
constexpr int kLeastHeight = 17;
// Must be no less than kLeftSide and kRightSide together: 16 + 12 = 28 leaves 4 to spare.
constexpr int kSides = 32; // beside a text
constexpr int kLeftSide = 16;
constexpr int kRightSide = 12; // the arrow of a submenu goes there

}

template <class Menu>
void SkinnedMenu<Menu>::SkinChanged()
{
    // Without an element the properties keep what they have.
    if (const TKVZSkinElement* const element = this->Element()) {
        HighlightColor = element->GetColor(0);
        BorderColor = element->GetColor(1);
        FaceColor = element->GetColor(2);
        if (element->GetFont(0))
            Font = *element->GetFont(0);
        // A skin without the value means a flat menu.
        int const style = element->GetData(0);
        // The range is tested before the cast, so a number that is no style also ends as
        // sFlatRect.
        BorderStyle = style >= sRect3D && style <= sFlatRoundRect ? static_cast<TKVZBorderStyle>(style) : sFlatRect;
    }
    Skinned<Menu>::SkinChanged();
}

template <class Menu>
void SkinnedMenu<Menu>::ImagesChanged()
{
    // Pictures may change inside the list without Images being set again, so the list reports to
    // UpdateItems too.
    if (Pictures())
        Pictures()->OnChange.Add({this, &SkinnedMenu::UpdateItems});
    UpdateItems();
}

template <class Menu>
void SkinnedMenu<Menu>::MeasureItem(TMenuItem& item, TCanvas& canvas, int& width, int& height)
{
    canvas.Font = FontOf(item);
    // The caption and the shortcut are measured as one text with spaces between, because DrawItem
    // puts them at opposite ends of the same rectangle, where they would otherwise meet.
    std::string text = item.Caption;
    if (item.ShortCut->key)
        text += "   " + ShortCutToText(item.ShortCut);
    width = kSides + canvas.LayoutExtent(text, 0, {.mnemonic = true}).width;
    // A text height of 13 gives 16, raised to 17; one of 16 gives 19. A line has its fixed height
    // whatever the font.
    height = item.IsLine() ? kLineHeight : std::max(canvas.TextHeight("") + 3, kLeastHeight);
    if (Pictures() && !item.IsLine()) {
        // The picture's side replaces kLeftSide. With pictures 16 wide there is 32 + 6 = 38 beside
        // the text, of which DrawItem uses 21 + 12 = 33.
        width += Pictures()->Width() - 10;
        height = std::max(height, Pictures()->Height() + 2);
    }
}

template <class Menu>
void SkinnedMenu<Menu>::DrawItem(TMenuItem& item, TCanvas& canvas, const TRect& rect, TOwnerDrawState state)
{
    if (item.IsLine())
        return DrawLine(canvas, rect);
    bool const enabled = !state.Has(odDisabled);
    // A disabled item is not lit even when it is selected.
    bool const lit = enabled && state.Has(odSelected);
    canvas.Font = FontOf(item);
    canvas.FillRect(rect, lit ? HighlightColor : FaceColor);
    if (lit) {
        canvas.FrameRect(rect, BorderColor);
        // On a skin's highlight the text takes the face colour; without a skin it takes the
        // system's.
        canvas.Font.color = this->Element() ? *FaceColor : clHighlightText;
    } else if (!enabled)
        canvas.Font.color = clBtnShadow;
    // Comes after the font's colour is settled, since the tick and the radio dot are drawn in it.
    DrawLeftSide(item, canvas, rect);

    auto const has_image = [](const TComponent* other) {
        return static_cast<const TMenuItem*>(other)->ImageIndex >= 0;
    };
    // One sibling with a picture is enough to move this text, so that the captions of a submenu
    // begin at the same place.
    bool const images = Pictures() && std::ranges::any_of(item.Parent()->Items(), has_image);
    // In a row from 0 to 150 with pictures 16 wide, the text runs from 21 to 138; with no pictures
    // it begins at 16.
    TRect const text{
        rect.left + (images ? Pictures()->Width() + 5 : kLeftSide), rect.top, rect.right - kRightSide, rect.bottom};
    TTextLayout const left{.vertical = taVerticalCenter, .mnemonic = true};
    TTextLayout const right{.horizontal = taRightJustify, .vertical = taVerticalCenter};
    std::string const short_cut = ShortCutToText(item.ShortCut);
    if (enabled) {
        canvas.TextRect(text, *item.Caption, left);
        canvas.TextRect(text, short_cut, right);
    } else {
        DrawDisabledText(canvas, text, item.Caption, left);
        DrawDisabledText(canvas, text, short_cut, right);
    }
}

template <class Menu>
void SkinnedMenu<Menu>::DrawLine(TCanvas& canvas, const TRect& rect) const
{
    int const middle = rect.Centre().y;
    bool const flat = BorderStyle != sRect3D;
    canvas.FillRect(rect, FaceColor);
    // The line leaves 1 free at both ends. With sRect3D a light line directly below the dark one
    // makes it a groove.
    canvas.FillRect({rect.left + 1, middle, rect.right - 1, middle + 1}, flat ? BorderColor : clBtnShadow);
    if (!flat)
        canvas.FillRect({rect.left + 1, middle + 1, rect.right - 1, middle + 2}, clBtnHighlight);
}

// The item's picture, in a sunken box when it is checked, or its tick.
template <class Menu>
void SkinnedMenu<Menu>::DrawLeftSide(const TMenuItem& item, TCanvas& canvas, const TRect& rect) const
{
    // An index past the end of the list counts as no picture, and a checked item then gets its
    // tick.
    if (Pictures() && item.ImageIndex >= 0 && item.ImageIndex < Pictures()->Count()) {
        int const top = rect.top + (rect.Height() - Pictures()->Height()) / 2;
        if (item.Checked) {
            // The box is 2 wider than the picture, which is drawn at left + 1 and so has 1 free on
            // both sides.
            TRect const box{rect.left, rect.top, rect.left + Pictures()->Width() + 2, rect.bottom};
            // Covers the highlight, so a lit item's box still has the face colour.
            canvas.FillRect(box, FaceColor);
            DrawBorder(canvas, box, true);
        }
        DrawImageOf(item, canvas, {rect.left + 1, top});
        return;
    }
    if (!item.Checked)
        return;
    // Centres a mark 8 high: in a row of 17 it begins 4 below the top.
    TPoint const place{rect.left + 3, rect.top + (rect.Height() - 8) / 2};
    if (item.RadioItem) {
        // Two crossed rectangles, 3 by 5 and 5 by 3, make a dot without corners.
        canvas.FillRect(TRect{3, 2, 6, 7}.Moved(place), canvas.Font.color);
        canvas.FillRect(TRect{2, 3, 7, 6}.Moved(place), canvas.Font.color);
    } else
        DrawTick(canvas, place - TPoint{0, 1}, canvas.Font.color);
}

template <class Menu>
void SkinnedMenu<Menu>::DrawImageOf(const TMenuItem& item, TCanvas& canvas, TPoint place) const
{
    DrawImage(canvas, place, *Pictures(), *MaskImages, item.ImageIndex, clNone, item.Enabled);
}

template <class Menu>
void SkinnedMenu<Menu>::DrawDisabledText(
    TCanvas& canvas, const TRect& rect, const std::string& text, TTextLayout layout) const
{
    DrawEmbossed(canvas, rect, text, layout, clBtnShadow, BorderStyle == sRect3D ? clBtnHighlight : clNone);
}

template <class Menu>
void SkinnedMenu<Menu>::DrawBorder(TCanvas& canvas, const TRect& rect, bool sunken) const
{
    // The flat styles have one colour for both states; with sRect3D, sunken swaps the dark and the
    // light shade.
    if (BorderStyle != sRect3D)
        canvas.FrameRect(rect, BorderColor);
    else
        canvas.FrameRect(rect, sunken ? clBtnShadow : clBtnHighlight, sunken ? clBtnHighlight : clBtnShadow);
}

// The template's bodies are in this .cpp, so a menu type must be named here before other files can
// link to its methods.
template class SkinnedMenu<TPopupMenu>;
template class SkinnedMenu<TMainMenu>;

// The bar.

void TKVZMainMenu::UpdateItems()
{
    Bar()->Color = MenuBarColor;
    SkinnedMenu::UpdateItems();
}

void TKVZMainMenu::SkinChanged()
{
    // Must come first: HighlightTextColor is read below from Font, which this call may just have
    // taken from the element.
    SkinnedMenu::SkinChanged();
    if (const TKVZSkinElement* const element = Element()) {
        HighlightMenuBarColor = element->GetColor(3);
        HighlightTextColor = Font->color;
        MenuBarColor = element->GetColor(4);
    }
}

void TKVZMainMenu::MeasureItem(TMenuItem& item, TCanvas& canvas, int& width, int& height)
{
    if (!IsOnBar(item))
        return SkinnedMenu::MeasureItem(item, canvas, width, height);
    canvas.Font = FontOf(item);
    width = canvas.LayoutExtent(*item.Caption, 0, {.mnemonic = true}).width;
    height = canvas.TextHeight("") + 1;
    // DrawItem moves the text by the same Width() + 3, so a picture 16 wide costs 19 in both.
    if (Pictures() && item.ImageIndex >= 0)
        width += Pictures()->Width() + 3;
}

void TKVZMainMenu::DrawItem(TMenuItem& item, TCanvas& canvas, const TRect& rect, TOwnerDrawState state)
{
    if (!IsOnBar(item))
        return SkinnedMenu::DrawItem(item, canvas, rect, state);
    bool const selected = state.Has(odSelected);
    bool const lit = selected || state.Has(odHotLight);
    bool const flat = BorderStyle != sRect3D;
    canvas.Font = FontOf(item);
    // With sRect3D a lit item keeps the bar's colour and is marked by its border alone.
    canvas.FillRect(rect, lit && flat ? HighlightMenuBarColor : MenuBarColor);
    if (lit && flat)
        canvas.Font.color = HighlightTextColor;

    // A pressed item sinks in.
    int const shift = selected && !flat;
    TRect text = rect.Moved(shift, shift);
    if (Pictures() && item.ImageIndex >= 0) {
        DrawImageOf(item, canvas, {text.left + 3, text.top + (text.Height() - Pictures()->Height()) / 2});
        text.left += Pictures()->Width() + 3;
    }
    TTextLayout const layout{.horizontal = taCenter, .vertical = taVerticalCenter, .mnemonic = true};
    // Returns before DrawBorder, so a disabled item has no border even when it is selected or
    // under the mouse.
    if (state.Has(odDisabled))
        return DrawDisabledText(canvas, text, item.Caption, layout);
    canvas.TextRect(text, *item.Caption, layout);
    // With sRect3D a selected item looks sunken and a merely hot one raised.
    if (lit)
        DrawBorder(canvas, rect, selected);
}

}
