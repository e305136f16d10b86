#include "kvzcombobox.h"

#include "disctorch/kvz/controls/kvzscrollbar.h"
#include "platform/base/collation.h"
#include "platform/base/text.h"
#include "platform/ui/lists/list_keys.h"
#include "platform/ui/pack/controls/drop_down.h"
#include "platform/ui/pack/controls/skin_parts.h"

namespace disctorch {
namespace {

constexpr int kLeastItemHeight = 15;
constexpr const char* kLine = "-";

// The pictures of the button for each state, in the order of TSkinState; with masks these follow for each state.
enum Picture { kTop, kMiddle, kBottom, kGlyph, kPictureCount };
constexpr int kStates = 4;

enum ElementColor { kText, kSelectedText, kDisabledText = 3, kSelection };

}

// The open list.
class TKVZComboBox::List : public ui::DropDown<TCustomControl> {
public:
    explicit List(TKVZComboBox& box) : DropDown(box), box_(box)
    {
        bar_.SetParent(this);
        bar_.OnChange = [this](TComponent*) { Invalidate(); };
        fading_.SetInterval(10);
        fading_.OnTimer = [this](TComponent*) { Fade(); };
    }

    void Open()
    {
        int const all = box_.Items.Count();
        int const rows = std::min(all, std::max(box_.DropDownCount, 1));
        row_height_ = std::max({kLeastItemHeight, box_.ItemHeight, 1 + std::abs(box_.Font->height)});
        active_ = box_.ItemIndex();
        pointer_ = Screen().CursorPos();
        int const height = rows * row_height_ + 2;
        int const width = OpenWidth(all > rows);
        bar_.SetVisible(all > rows);
        bar_.SetBounds(width - bar_.Width() - 1, 1, bar_.Width(), height - 2);
        bar_.Max = all - rows;
        bar_.ThumbSize = 100 * rows / all;
        bar_.LargeChange = rows;
        bar_.Value = active_;
        Form()->AlphaBlendValue = 0;
        fading_.SetEnabled(true);
        DropDown::Open(width, height);
        Invalidate();
    }
    TKVZScrollBar& Bar() { return bar_; }

    void MouseMove(TShiftState, int x, int y) override
    {
        // The list may open under a pointer that rests.
        TPoint const pointer = ClientToScreen({x, y});
        if (std::exchange(pointer_, pointer) != pointer)
            PointTo({x, y});
    }
    void MouseUp(TMouseButton, TShiftState, int x, int y) override
    {
        PointTo({x, y});
        if (ClientRect().Has({x, y}))
            box_.Choose(active_);
    }
    bool MouseWheel(TShiftState, int delta, TPoint) override
    {
        constexpr int kRowsPerNotch = 3;
        bar_.Value = bar_.Value - delta / kWheelNotch * kRowsPerNotch;
        return true;
    }
    void KeyDown(TKey& key, TShiftState shift) override
    {
        if (key == VK_RETURN)
            return box_.Choose(active_);
        auto const index = box_.IndexFor(key, active_);
        if (key == VK_ESCAPE || key == VK_TAB || (index && shift.Has(ssAlt)))
            return Close();
        if (!index)
            return;
        Activate(*index);
        bar_.Value = std::clamp<int>(bar_.Value, active_ + 1 - Rows(), active_);
    }

protected:
    void Closed() override
    {
        fading_.SetEnabled(false);
        box_.OnCloseUp(&box_);
    }
    void Paint() override
    {
        canvas_.FillRect(ClientRect(), box_.Face(true));
        TRect row{1, 1, Width() - (bar_.Visible() ? bar_.Width() : 0) - 1, 1 + row_height_};
        for (int i = 0; i < Rows(); i++) {
            int const index = bar_.Value + i;
            box_.PaintItem(canvas_, row, index, index == active_);
            row = row.Moved(0, row_height_);
        }
        canvas_.FrameRect(ClientRect(), box_.ActBorderColor);
    }

private:
    int Rows() const { return (Height() - 2) / row_height_; }
    int OpenWidth(bool scrolled) const
    {
        if (box_.DropDownWidth >= 0)
            return box_.DropDownWidth > 0 ? box_.DropDownWidth : box_.Width();
        int widest = 0;
        for (int i = 0; i < box_.Items.Count(); i++)
            widest = std::max(widest, box_.canvas_.TextWidth(box_.Items[i]));
        return std::max(widest + 7 + (scrolled ? bar_.Width() : 0), box_.Width());
    }
    void PointTo(TPoint place)
    {
        if (ClientRect().Inset(1).Has(place))
            Activate(bar_.Value + (place.y - 1) / row_height_);
    }
    void Activate(int index)
    {
        index = std::clamp(index, 0, box_.Items.Count() - 1);
        if (std::exchange(active_, index) == index)
            return;
        Invalidate();
        box_.OnSelect(&box_);
    }
    void Fade()
    {
        Form()->AlphaBlendValue = std::min(Form()->AlphaBlendValue + 25, 255);
        fading_.SetEnabled(Form()->AlphaBlendValue < 255);
    }

    TKVZComboBox& box_;
    TKVZVScrollBar bar_{this};
    TTimer fading_{this};
    int row_height_ = 1;
    int active_ = -1;
    TPoint pointer_; // on the screen, when it moved last
};

TKVZComboBox::TKVZComboBox(TComponent* owner) : Field(owner)
{
    ControlStyle = {csCaptureMouse, csDoubleClicks};
    ActiveBorderColor = cl3DDkShadow;
    Items.OnChange = [this] { CloseList(); };
}

void TKVZComboBox::StyleChanged()
{
    ReadOnly = !Typed();
    Invalidate();
}

// Choosing.

void TKVZComboBox::SetItemIndex(int index)
{
    index_ = Items.Has(index) ? index : -1;
    SetText(Items[index_]);
    Invalidate();
}

void TKVZComboBox::SetText(std::string_view text)
{
    Field::SetText(Typed() ? text : Items[index_]);
}

void TKVZComboBox::Choose(int index)
{
    if (Items[index] == kLine)
        return;
    CloseList();
    SetItemIndex(index);
    if (Typed())
        SelectAll();
    Click();
}

int TKVZComboBox::Next(int from, int direction) const
{
    int index = from;
    while (Items.Has(index) && Items[index] == kLine)
        index += direction;
    return index;
}

std::optional<int> TKVZComboBox::IndexFor(TKey key, int from) const
{
    auto const target = ItemForKey(key, from, Items.Count(), {1, 1, std::max(DropDownCount, 1)});
    if (!target)
        return std::nullopt;
    bool const back = key == VK_UP || key == VK_LEFT || key == VK_PRIOR || key == VK_END;
    int const index = Next(*target, back ? -1 : 1);
    return Items.Has(index) ? index : std::clamp(from, 0, Items.Count() - 1);
}

bool TKVZComboBox::DroppedDown() const
{
    return list_ && list_->Showing();
}

// An open list would go on showing what was.
void TKVZComboBox::CloseList()
{
    if (DroppedDown())
        list_->Close();
    Invalidate();
}

void TKVZComboBox::DropDown()
{
    if (!Enabled() || Items.Count() == 0 || DroppedDown())
        return;
    OnDropDown(this);
    if (Items.Count() == 0 || !Form())
        return;
    if (!list_)
        list_ = new List(*this);
    TKVZScrollBar& bar = list_->Bar();
    Dress(bar);
    bar.BorderStyle = BorderStyle;
    bar.BorderColor = BorderColor;
    bar.ActBorderColor = ActBorderColor;
    bar.BackColor = ActFaceColor;
    bar.Gradient = Gradient;
    bar.FaceColor = BtnFaceColor;
    bar.FaceColorEnd = BtnFaceColorEnd;
    bar.ActFaceColor = ActBtnFaceColor;
    bar.ActFaceColorEnd = ActBtnFaceColorEnd;
    bar.DownFaceColor = DownBtnFaceColor;
    bar.DownFaceColorEnd = DownBtnFaceColorEnd;
    list_->Open();
    Invalidate();
}

// Keys.

bool TKVZComboBox::WantKey(TKey key, TShiftState shift)
{
    if (Typed())
        return Field::WantKey(key, shift);
    return (shift.Empty() && IndexFor(key, index_)) || KeepsKey(this, OnShortCut, key, shift);
}

void TKVZComboBox::KeyDown(TKey& key, TShiftState shift)
{
    if (shift.Has(ssAlt) && (key == VK_DOWN || key == VK_UP))
        return DropDown();
    if (Typed())
        return Field::KeyDown(key, shift);
    Ref<TControl> const self = this;
    if (auto const index = IndexFor(key, index_); index && *index != index_)
        Choose(*index);
    if (self)
        TCustomControl::KeyDown(key, shift);
}

void TKVZComboBox::KeyPress(std::string& letter)
{
    Field::KeyPress(letter);
    if (Typed() && !letter.empty() && letter != ".")
        Complete();
}

// With what was not typed selected, so that the next letter replaces it.
void TKVZComboBox::Complete()
{
    std::string const typed = Text();
    int const length = SelStart();
    if (length != static_cast<int>(base::ToUtf32(typed).size()))
        return;
    bool const any_case = AutoFill && !UpperCaseSensitive;
    for (int i = 0; i < Items.Count(); i++) {
        std::string const item = Items[i];
        std::string const begin = item.substr(0, typed.size());
        if (item == kLine || !(any_case ? base::CompareNames(begin, typed) == 0 : begin == typed))
            continue;
        if (AutoFill)
            SetItemIndex(i);
        else
            SetText(item);
        Select(length, static_cast<int>(base::ToUtf32(item).size()) - length);
        return;
    }
}

// A text that is still the chosen item's stays with that one.
void TKVZComboBox::DoExit()
{
    if (std::string const text = Text(); Typed() && Items[index_] != text) {
        index_ = 0;
        while (Items.Has(index_) && Items[index_] != text)
            index_++;
        if (!Items.Has(index_))
            index_ = -1;
    }
    Field::DoExit();
}

// Pointer.

void TKVZComboBox::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    if (Typed() && Inside().Has({x, y}))
        return Field::MouseDown(button, shift, x, y);
    if (TabStop)
        SetFocus();
    TCustomControl::MouseDown(button, shift, x, y);
    if (button == mbLeft)
        DropDown();
}

void TKVZComboBox::MouseMove(TShiftState shift, int x, int y)
{
    Cursor = Typed() && Inside().Has({x, y}) ? crIBeam : crArrow;
    Field::MouseMove(shift, x, y);
}

bool TKVZComboBox::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (Field::MouseWheel(shift, delta, place))
        return true;
    if (!ContainsFocus())
        return false;
    if (auto const index = IndexFor(delta < 0 ? VK_DOWN : VK_UP, index_); index && *index != index_)
        Choose(*index);
    return true;
}

// Layout.

int TKVZComboBox::LeastHeight() const
{
    int const frame = BorderStyle == sRect3D ? 6 : 4;
    return Element() ? Field::LeastHeight() : std::abs(Font->height) + 1 + frame;
}

void TKVZComboBox::LookChanged()
{
    SetHeight(Height());
    Field::LookChanged();
}

bool TKVZComboBox::Accepts(const TKVZSkinElement& element) const
{
    return Field::Accepts(element) && element.GetPictures().CountWithoutMasks() >= kStates * kPictureCount;
}

TRect TKVZComboBox::ButtonRect() const
{
    auto* const element = Element();
    TRect rect = element ? InsideFrame() : ClientRect().Inset(BorderStyle == sRect3D ? 2 : 0);
    rect.left = rect.right - (element ? element->GetPictures().PartSize(kTop).width : kScrollBarSize);
    return rect;
}

TRect TKVZComboBox::Inside() const
{
    TRect inside = Field::Inside();
    inside.right = ButtonRect().left - 1;
    return inside;
}

// Painting.

TColor TKVZComboBox::TextColor() const
{
    if (auto* element = Element())
        return element->GetColor(Enabled() ? kText : kDisabledText);
    return Enabled() ? Font->color : clBtnShadow;
}

void TKVZComboBox::Paint()
{
    if (Typed()) {
        Field::Paint();
    } else {
        PaintFrame();
        PaintItem(canvas_, Inside(), index_, Focused() && !DroppedDown());
    }
    PaintButton();
}

void TKVZComboBox::PaintButton()
{
    TRect const rect = ButtonRect();
    TSkinState const state = !Enabled() ? skDisabled : DroppedDown() ? skDown : Active() ? skActive : skNormal;
    if (auto* element = Element()) {
        const SkinPictures& pictures = element->GetPictures();
        int const first = static_cast<int>(state) * kPictureCount * (pictures.HasMasks() ? 2 : 1);
        auto const pieces = pictures.Pieces(first, kPictureCount, kPictureCount);
        DrawSkinBarVert(canvas_, rect, pieces, true);
        const TBitmap& glyph = pieces[kGlyph];
        canvas_.Draw(rect.Centre().x - glyph.Width() / 2, rect.Centre().y - glyph.Height() / 2, glyph);
        return;
    }
    if (DrawThemeRect(canvas_, rect, "COMBOBOX", 1, 1 + state))
        return;
    bool const down = state == skDown;
    bool const active = state == skActive;
    TColor const face = down && Gradient ? DownBtnFaceColor : active || down ? ActBtnFaceColor : BtnFaceColor;
    TColor const border = active || down ? ActBorderColor : BorderColor;
    FillFace(canvas_, rect, face, down ? DownBtnFaceColorEnd : active ? ActBtnFaceColorEnd : BtnFaceColorEnd, Gradient);
    DrawPartBorder(canvas_, rect, BorderStyle, active, down, border, Gradient ? clNone : face);
    DrawArrow(canvas_, rect.Moved(down, down), arDown, Enabled() ? clBtnText : clBtnShadow);
}

void TKVZComboBox::PaintItem(TCanvas& canvas, const TRect& rect, int index, bool selected)
{
    auto* const element = Element();
    std::string const& text = Items[index];
    bool const line = text == kLine;
    if (line)
        canvas.FillRect(rect, Face(false));
    else if (selected)
        canvas.FillRect(rect, element ? element->GetColor(kSelection) : clHighlight);
    canvas.Font = Font->With(!selected ? TextColor() : element ? element->GetColor(kSelectedText) : clHighlightText);
    if (OnDrawItem)
        return OnDrawItem(canvas, index, rect, selected);
    if (line)
        return canvas.FillRect({rect.left + 3, rect.Centre().y, rect.right - 3, rect.Centre().y + 1}, Font->color);
    canvas.TextRect({rect.left + 2, rect.top, rect.right, rect.bottom}, text, {.vertical = taVerticalCenter});
    if (selected)
        canvas.FocusRect(rect);
}

}
