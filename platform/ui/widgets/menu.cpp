/*
 * Keeps a menu as a tree of items, finds the item that a short cut belongs to, and measures and
 * draws single items. A change to an item climbs to the first of the tree, whose OnChange has a
 * bar lay itself out again. Panes call MeasureItem to place an item and DrawItem to paint it,
 * unless the item has handlers of its own. Both must reckon with the same margins, LeftSide and
 * kRightSide, else texts are cut or run into each other.
 */
#include "menu.h"

#include "platform/ui/control/application.h"
#include "platform/ui/draw/smooth.h"
#include "platform/ui/widgets/menu_pane.h"

namespace ui {
namespace {

constexpr int kLineHeight = 9; // of "-"
constexpr int kRowMargin = 4; // above and below a text
constexpr int kTextMargin = 8;
constexpr int kRightSide = 20; // the arrow of a submenu goes there
constexpr int kTickSize = 16;
constexpr std::string_view kBeforeShortCut = "      ";

struct KeyName {
    TKey key;
    std::string_view name;
};
constexpr KeyName kKeyNames[] = {{VK_BACK, "BkSp"}, {VK_TAB, "Tab"}, {VK_RETURN, "Enter"}, {VK_ESCAPE, "Esc"},
    {VK_SPACE, "Space"}, {VK_PRIOR, "PgUp"}, {VK_NEXT, "PgDn"}, {VK_END, "End"}, {VK_HOME, "Home"}, {VK_LEFT, "Left"},
    {VK_UP, "Up"}, {VK_RIGHT, "Right"}, {VK_DOWN, "Down"}, {VK_INSERT, "Ins"}, {VK_DELETE, "Del"}, {VK_ADD, "+"},
    {VK_SUBTRACT, "-"}, {VK_MULTIPLY, "*"}};

// Keys in the table go first, since VK_LEFT would come out as "%" if its code were taken for a
// character. From VK_F1 on, keys are numbered, so VK_F1 + 4 gives "F5"; others are their own
// character, as "S".
std::string NameOf(TKey key)
{
    if (auto const found = std::ranges::find(kKeyNames, key, &KeyName::key); found != std::end(kKeyNames))
        return std::string(found->name);
    return key >= VK_F1 ? "F" + std::to_string(key - VK_F1 + 1) : std::string(1, static_cast<char>(key));
}

}

std::string ShortCutToText(TShortCut short_cut)
{
    if (short_cut.key == 0)
        return "";
    std::string text;
    for (auto const& [shift, name] : {std::pair(ssCtrl, "Ctrl+"), {ssShift, "Shift+"}, {ssAlt, "Alt+"}})
        if (short_cut.shift.Has(shift))
            text += name;
    return text + NameOf(short_cut.key);
}

// Items.

TMenuItem* TMenuItem::Add(std::string caption, TNotifyEvent on_click)
{
    auto* const item = new TMenuItem(this);
    item->OnClick = std::move(on_click);
    // Comes last, as it can set off Changed and with it a new layout of the bar.
    item->Caption = std::move(caption);
    return item;
}

void TMenuItem::Clear()
{
    // Deleting an item takes it out of Items, which is what ends the loop.
    while (Count() > 0)
        delete Items().back();
}

void TMenuItem::Leave()
{
    DeletionScope const deleting;
    // The parent is told after the item has gone from its list, so a layout done in answer no
    // longer meets it. The destructor calls Leave too; a second call finds parent_ null and tells
    // nobody.
    Ref<TMenuItem> const parent = parent_;
    parent_ = nullptr;
    TComponent::Leave();
    if (parent)
        parent->Changed();
}

void TMenuItem::Changed()
{
    TMenuItem* first = this;
    while (first->parent_)
        first = first->parent_;
    first->OnChange(this);
}

TMenuItem* TMenuItem::Find(TShortCut short_cut)
{
    for (int i = 0; i < Count(); i++) {
        TMenuItem* const item = (*this)[i];
        // An item that is hidden or disabled bars the short cuts of its whole submenu too.
        if (!item->CanBeChosen())
            continue;
        if (item->ShortCut == short_cut && item->Count() == 0)
            return item;
        if (TMenuItem* const below = item->Find(short_cut))
            return below;
    }
    return nullptr;
}

bool TMenu::ClickShortCut(TShortCut short_cut)
{
    // Items without a short cut have key 0 as well, so an empty one would match the first of them.
    TMenuItem* const item = short_cut.key ? Items.Find(short_cut) : nullptr;
    if (item)
        item->OnClick(item);
    return item;
}

// Look.

int TMenu::LeftSide() const
{
    return std::max(Images ? Images->Width() : 0, kTickSize) + kTextMargin;
}

void TMenu::MeasureItem(TMenuItem& item, TCanvas& canvas, int& width, int& height)
{
    if (item.Default)
        canvas.Font = canvas.Font.With(fsBold);
    // The bar adds its own margins and has a fixed height; short cuts and pictures are not shown
    // on it.
    if (IsOnBar(item)) {
        width = canvas.LayoutExtent(*item.Caption, 0, {.mnemonic = true}).width;
        height = canvas.TextHeight("");
        return;
    }
    std::string text = *item.Caption;
    // Measured as one text with blanks between, so that caption and short cut keep apart when
    // DrawItem puts them at opposite ends.
    if (item.ShortCut->key)
        text.append(kBeforeShortCut) += ShortCutToText(item.ShortCut);
    width = LeftSide() + canvas.LayoutExtent(text, 0, {.mnemonic = true}).width + kRightSide;
    int const picture = Images ? Images->Height() + 2 : 0;
    height = item.IsLine() ? kLineHeight : std::max(canvas.TextHeight("") + 2 * kRowMargin, picture);
}

void TMenu::DrawItem(TMenuItem& item, TCanvas& canvas, const TRect& rect, TOwnerDrawState state)
{
    if (item.IsLine()) {
        int const middle = rect.Centre().y;
        canvas.FillRect({rect.left + kTextMargin, middle, rect.right - kTextMargin, middle + 1}, clBtnFace);
        return;
    }
    bool const enabled = !state.Has(odDisabled);
    // The pointer can select a disabled item, which then stays unlit.
    bool const lit = enabled && (state.Has(odSelected) || state.Has(odHotLight));
    if (lit)
        canvas.RoundRect(rect, 4, clNone, clMenuHighlight);
    canvas.Font = canvas.Font.With(lit ? clHighlightText : enabled ? clMenuText : clGrayText);
    if (item.Default)
        canvas.Font = canvas.Font.With(fsBold);

    TTextLayout layout{.vertical = taVerticalCenter, .mnemonic = true};
    if (IsOnBar(item)) {
        layout.horizontal = taCenter;
        canvas.TextRect(rect, *item.Caption, layout);
        return;
    }
    DrawLeftSide(item, canvas, rect, enabled);
    TRect const text{rect.left + LeftSide(), rect.top, rect.right - kRightSide, rect.bottom};
    canvas.TextRect(text, *item.Caption, layout);
    layout.horizontal = taRightJustify;
    layout.mnemonic = false;
    canvas.TextRect(text, ShortCutToText(item.ShortCut), layout);
}

// The item's picture, framed when it is checked, or its tick.
void TMenu::DrawLeftSide(const TMenuItem& item, TCanvas& canvas, const TRect& rect, bool enabled) const
{
    TRect const side{rect.left, rect.top, rect.left + LeftSide(), rect.bottom};
    if (Images && item.ImageIndex >= 0 && item.ImageIndex < Images->Count()) {
        TSize const size{Images->Width(), Images->Height()};
        TRect const place = TRect::At(side.Centre() - TPoint{size.width / 2, size.height / 2}, size);
        if (item.Checked)
            canvas.RoundRect(place.Inset(-2), 4, canvas.Font.color, clNone);
        Images->Draw(canvas, place.left, place.top, item.ImageIndex, enabled);
        return;
    }
    if (!item.Checked)
        return;
    double const x = side.Centre().x;
    double const y = side.Centre().y;
    TSmoothCanvas smooth(canvas);
    if (item.RadioItem)
        smooth.Ellipse({x - 3, y - 3, x + 3, y + 3}).Fill(canvas.Font.color);
    else
        smooth.MoveTo({x - 4, y}).LineTo({x - 1, y + 3}).LineTo({x + 5, y - 4}).Stroke(canvas.Font.color, 1.5);
}

// Menus.

TPopupMenu* TPopupMenu::Opened()
{
    // The first pane holds the capture while a popup menu is open. A bar can hold it as well, but
    // its menu is no TPopupMenu and gives null.
    auto* const pane = dynamic_cast<MenuPane*>(Screen().CaptureControl());
    return pane ? dynamic_cast<TPopupMenu*>(&pane->Menu()) : nullptr;
}

void TPopupMenu::Popup(int x, int y)
{
    // Must come before Open, which measures the items once and does not follow later changes.
    OnPopup(this);
    window_ = MenuPane::Open(*this, *this, {x, y});
}

// The menu owns the bar, while the window is just its parent.
TMainMenu::TMainMenu(TWinControl* owner) : TComponent(owner), TMenu(true), bar_(new TMenuBar(*this, *this))
{
    bar_->SetParent(owner);
}

}
