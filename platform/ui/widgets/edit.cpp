/*
 * Edits text in one line or many. Typing, pasting and deleting end in Replace, which limits and
 * checks the new text before text_ takes it; TextChanged then lays out, brings the caret into
 * sight and tells OnChange, in that order. lines_ is made from shown_, the text with the letters
 * being composed put in at the caret and masked for passwords, so it must be laid out again before
 * places are turned into points. Moves of the caret go through text_.Select and ShowCaret, and
 * scrolling through ScrollTo.
 */
#include "edit.h"

#include "platform/base/text.h"
#include "platform/ui/control/application.h"

namespace ui {
namespace {

constexpr Milliseconds kBlinkTime = 530;
constexpr Milliseconds kDragScrollTime = 50;
constexpr int kTextMargin = 3; // between border and text
constexpr int kCornerDiameter = 4;

Host& Desktop()
{
    return Application().GetHost();
}

// Keys that type a letter belong to the text, not to the shortcuts of the form.
bool TypesLetter(TKey key, TShiftState shift)
{
    bool const number_pad = key >= 0x60 && key < VK_F1;
    bool const letter = key == VK_SPACE || (key >= '0' && key <= 'Z') || number_pad;
    // Both or neither: Ctrl+Alt is how AltGr commonly arrives and types letters, while Ctrl or Alt
    // alone makes a shortcut.
    return letter && shift.Has(ssAlt) == shift.Has(ssCtrl);
}

}

TCustomEdit::TCustomEdit(TComponent* owner, bool many_lines) : TCustomControl(owner), many_lines_(many_lines)
{
    Color = clWindow;
    Cursor = crIBeam;
    TabStop = true;
    blinking_.SetEnabled(false);
    blinking_.SetInterval(kBlinkTime);
    blinking_.OnTimer = {this, &TCustomEdit::Blink};
    dragging_.SetEnabled(false);
    dragging_.SetInterval(kDragScrollTime);
    dragging_.OnTimer = {this, &TCustomEdit::DragOn};
    // Caret and painting index lines_, so there must be a line from the start, even for empty
    // text.
    LayOut();
}

// Text.

std::string TCustomEdit::Text() const
{
    return base::ToUtf8(text_.Letters());
}

void TCustomEdit::SetText(std::string_view text)
{
    // Cleaned before the comparison, so text that differs in dropped characters alone raises no
    // OnChange. ReadOnly and MaxLength don't bind this call.
    std::u32string letters = Cleaned(text);
    if (letters == text_.Letters() || !AcceptsText(base::ToUtf8(letters)))
        return;
    text_.Set(std::move(letters));
    TextChanged();
}

// Tabs and, where there is one line only, line breaks become spaces; other control characters go.
std::u32string TCustomEdit::Cleaned(std::string_view text) const
{
    std::u32string letters = base::ToUtf32(text);
    // Trailing breaks go first: "abc\r\n" becomes "abc" without a space at its end, while "a\r\nb"
    // becomes "a b", as the \r is erased below.
    if (!many_lines_) {
        while (!letters.empty() && (letters.back() == '\n' || letters.back() == '\r'))
            letters.pop_back();
        std::ranges::replace(letters, '\n', ' ');
        std::ranges::replace(letters, '\t', ' ');
    }
    std::erase_if(
        letters, [](char32_t letter) { return (letter < ' ' && letter != '\n' && letter != '\t') || letter == 0x7F; });
    return letters;
}

void TCustomEdit::Replace(int begin, int end, std::u32string letters)
{
    // With MaxLength 10, 8 letters present and 3 of them replaced, 10 - (8 - 3) leaves room for 5.
    // SetText may have stored more than the limit, hence the floor of 0.
    if (MaxLength > 0)
        letters.resize(std::min<size_t>(letters.size(), std::max(MaxLength - (text_.Length() - (end - begin)), 0)));
    if (begin == end && letters.empty())
        return;
    // The change is tried on a copy, because AcceptsText judges the whole text and a refusal must
    // leave text_ as it was.
    std::u32string changed = text_.Letters();
    if (!AcceptsText(base::ToUtf8(changed.replace(begin, end - begin, letters))))
        return;
    text_.Replace(begin, end, letters);
    TextChanged();
}

void TCustomEdit::TextChanged()
{
    // The caret's position comes from the lines, so they are renewed first; the handler comes last
    // and finds everything in step.
    LayOut();
    ShowCaret();
    OnChange(this);
}

// Typing, pasting, cutting and composing come through here, which is where ReadOnly holds;
// SetSelText itself doesn't ask. Empty text deletes the selection.
void TCustomEdit::Type(std::string_view text)
{
    if (!ReadOnly)
        SetSelText(text);
}

// The selection, or what lies between the caret and a place.
void TCustomEdit::Delete(int place)
{
    if (ReadOnly)
        return;
    // With a selection the place doesn't matter. Without one, a place outside the text, such as
    // -1, deletes nothing.
    if (text_.HasSelection())
        Replace(text_.Begin(), text_.End(), {});
    else if (place >= 0 && place <= text_.Length())
        Replace(std::min(place, text_.Caret()), std::max(place, text_.Caret()), {});
}

void TCustomEdit::Undo()
{
    if (!ReadOnly && text_.Undo())
        TextChanged();
}

void TCustomEdit::Redo()
{
    if (!ReadOnly && text_.Redo())
        TextChanged();
}

// Selection and clipboard.

std::string TCustomEdit::SelText() const
{
    return base::ToUtf8(text_.Selected());
}

void TCustomEdit::SetSelText(std::string_view text)
{
    Replace(text_.Begin(), text_.End(), Cleaned(text));
}

void TCustomEdit::Select(int start, int length)
{
    text_.Select(start, start + std::max(length, 0));
    ShowCaret();
}

void TCustomEdit::SelectAll()
{
    Select(0, text_.Length());
}

// Nobody reads a password from the clipboard.
void TCustomEdit::CopyToClipboard()
{
    if (text_.HasSelection() && !PasswordChar)
        Desktop().SetClipboardText(SelText());
}

void TCustomEdit::CutToClipboard()
{
    // Asked here as well, or a password would be deleted without having been copied. In a
    // read-only field the copy is made and Type keeps the text.
    if (!text_.HasSelection() || PasswordChar)
        return;
    CopyToClipboard();
    Type("");
}

void TCustomEdit::PasteFromClipboard()
{
    Type(Desktop().ClipboardText());
}

// Keys.

struct TCustomEdit::Stroke {
    TKey key;
    TShiftState shift;
    Command command;
};

// The shift state must match exactly, so Shift+Backspace has a row of its own and Ctrl+Shift+A
// finds none.
const TCustomEdit::Stroke TCustomEdit::kStrokes[] = {
    {VK_BACK, {}, &TCustomEdit::DeleteBefore},
    {VK_BACK, ssShift, &TCustomEdit::DeleteBefore},
    {VK_BACK, ssCtrl, &TCustomEdit::DeleteWordBefore},
    {VK_DELETE, {}, &TCustomEdit::DeleteAfter},
    {VK_DELETE, ssCtrl, &TCustomEdit::DeleteWordAfter},
    {'A', ssCtrl, &TCustomEdit::SelectAll},
    {'X', ssCtrl, &TCustomEdit::CutToClipboard},
    {VK_DELETE, ssShift, &TCustomEdit::CutToClipboard},
    {'C', ssCtrl, &TCustomEdit::CopyToClipboard},
    {VK_INSERT, ssCtrl, &TCustomEdit::CopyToClipboard},
    {'V', ssCtrl, &TCustomEdit::PasteFromClipboard},
    {VK_INSERT, ssShift, &TCustomEdit::PasteFromClipboard},
    {'Z', ssCtrl, &TCustomEdit::Undo},
    {VK_BACK, ssAlt, &TCustomEdit::Undo},
    {'Z', {ssCtrl, ssShift}, &TCustomEdit::Redo},
    {'Y', ssCtrl, &TCustomEdit::Redo},
};

TCustomEdit::Command TCustomEdit::CommandFor(TKey key, TShiftState shift)
{
    auto const stroke = std::ranges::find_if(
        kStrokes, [&](const Stroke& stroke) { return stroke.key == key && stroke.shift == shift; });
    return stroke == std::end(kStrokes) ? nullptr : stroke->command;
}

// Where a key takes the caret; with Ctrl it goes far.
std::optional<int> TCustomEdit::PlaceFor(TKey key, bool far) const
{
    int const caret = text_.Caret();
    int const line = LineOf(lines_, caret);
    switch (key) {
    case VK_LEFT:
        return far ? text_.PreviousWord(caret) : caret - 1;
    case VK_RIGHT:
        return far ? text_.NextWord(caret) : caret + 1;
    case VK_HOME:
        return far ? 0 : lines_[line].begin;
    case VK_END:
        return far ? text_.Length() : LastPlaceIn(line);
    }
    // One line less than fits, so that a line stays in sight: 100 pixels with lines of 16 give 6 -
    // 1 = 5.
    int const page = std::max(TextArea().Height() / LineHeight() - 1, 1);
    int const down = key == VK_UP ? -1 : key == VK_DOWN ? 1 : key == VK_PRIOR ? -page : key == VK_NEXT ? page : 0;
    if (!many_lines_ || down == 0)
        return std::nullopt;
    return PlaceInLine(std::clamp(line + down, 0, static_cast<int>(lines_.size()) - 1), Aim());
}

// In Hebrew and Arabic lines the text goes on to the left.
TKey TCustomEdit::AlongText(TKey key) const
{
    bool const sideways = key == VK_LEFT || key == VK_RIGHT;
    if (!sideways || !lines_[LineOf(lines_, text_.Caret())].RunsLeftwards())
        return key;
    return key == VK_LEFT ? VK_RIGHT : VK_LEFT;
}

// Where the caret wants to be in each line while it moves up and down.
int TCustomEdit::Aim() const
{
    return aim_ >= 0 ? aim_ : CaretRect().left + scroll_.x;
}

bool TCustomEdit::WantKey(TKey key, TShiftState shift)
{
    bool const moves = !shift.Has(ssAlt) && PlaceFor(key, shift.Has(ssCtrl));
    return moves || CommandFor(key, shift) || TypesLetter(key, shift);
}

void TCustomEdit::KeyDown(TKey& pressed, TShiftState shift)
{
    TCustomControl::KeyDown(pressed, shift);
    if (Command const command = CommandFor(pressed, shift)) {
        (this->*command)();
        return;
    }
    TKey const key = AlongText(pressed);
    auto const place = PlaceFor(key, shift.Has(ssCtrl));
    if (!place || shift.Has(ssAlt))
        return;
    bool const extend = shift.Has(ssShift);
    bool const up_or_down = key != VK_LEFT && key != VK_RIGHT && key != VK_HOME && key != VK_END;
    // Taken before the move, since ShowCaret resets aim_. Put back afterwards, it brings the caret
    // from x 200 through a short line to 200 again in the next long one.
    int const aim = Aim();
    // One step out of a selection ends at its edge.
    if (text_.HasSelection() && !extend && !shift.Has(ssCtrl) && (key == VK_LEFT || key == VK_RIGHT))
        MoveCaret(key == VK_LEFT ? text_.Begin() : text_.End(), false);
    else
        MoveCaret(*place, extend);
    aim_ = up_or_down ? aim : -1;
}

void TCustomEdit::KeyPress(std::string& letter)
{
    TCustomControl::KeyPress(letter);
    if (!letter.empty())
        Type(letter);
}

void TCustomEdit::ComposeText(std::string_view text)
{
    if (ReadOnly)
        return;
    if (!text.empty() && text_.HasSelection())
        Type("");
    composed_ = Cleaned(text);
    LayOut();
    ShowCaret();
}

// Who turns elsewhere takes the text as it stands.
void TCustomEdit::KeepComposed()
{
    if (composed_.empty())
        return;
    // Emptied first: the layout then matches text_ again, and a further call from within
    // EndComposing would find nothing to keep.
    std::u32string const composed = std::exchange(composed_, {});
    LayOut();
    Desktop().EndComposing();
    Type(base::ToUtf8(composed));
}

TRect TCustomEdit::TextCursor() const
{
    return ReadOnly ? TRect() : CaretRect().Moved(TextArea().TopLeft());
}

// Pointer.

void TCustomEdit::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    // Must come before PlaceAt, which counts places in the shown text; composed letters would
    // shift those behind them against text_.
    KeepComposed();
    int const place = PlaceAt({x, y});
    if (button == mbLeft && shift.Has(ssDouble)) {
        text_.SelectWord(place);
        ShowCaret();
    } else if (button == mbLeft) {
        MoveCaret(place, shift.Has(ssShift));
        pointer_ = {x, y};
        // Started before the focus comes, as DoEnter takes a running drag to mean a click and
        // doesn't select everything.
        dragging_.SetEnabled(true);
    }
    // The caret is under the pointer by now, so the text doesn't move. Who overrides SetFocus hears of its callers, not
    // of clicks.
    TCustomControl::SetFocus();
    TCustomControl::MouseDown(button, shift, x, y);
}

void TCustomEdit::MouseMove(TShiftState shift, int x, int y)
{
    pointer_ = {x, y};
    if (dragging_.Enabled())
        MoveCaret(PlaceAt(pointer_), true);
    TCustomControl::MouseMove(shift, x, y);
}

// The text goes on moving while the pointer rests outside.
void TCustomEdit::DragOn(TComponent*)
{
    // Inside the area MouseMove does the work; outside, each tick lets ShowCaret scroll a step
    // further.
    if (!TextArea().Has(pointer_))
        MoveCaret(PlaceAt(pointer_), true);
}

void TCustomEdit::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    dragging_.SetEnabled(false);
    TCustomControl::MouseUp(button, shift, x, y);
}

// Focus and caret.

void TCustomEdit::DoEnter()
{
    blinking_.SetEnabled(true);
    if (AutoSelect && !dragging_.Enabled())
        SelectAll();
    ShowCaret();
    TCustomControl::DoEnter();
}

void TCustomEdit::DoExit()
{
    blinking_.SetEnabled(false);
    KeepComposed();
    Invalidate();
    TCustomControl::DoExit();
}

void TCustomEdit::MoveCaret(int place, bool extend)
{
    text_.Select(extend ? text_.Anchor() : place, place);
    ShowCaret();
}

void TCustomEdit::Blink(TComponent*)
{
    caret_lit_ = !caret_lit_;
    Invalidate();
}

void TCustomEdit::ShowCaret()
{
    aim_ = -1;
    caret_lit_ = true;
    if (blinking_.Enabled())
        blinking_.Restart();
    // In an area 200 wide scrolled to 100, a caret at 80 gives 80 - 50 = 30, and one ending at 351
    // gives 351 - 200 = 151. ScrollTo limits the result.
    TSize const area = TextArea().Size();
    TRect const caret = CaretRect().Moved(scroll_);
    TPoint scroll = scroll_;
    // Some of the text before the caret stays in sight.
    if (caret.left < scroll.x)
        scroll.x = caret.left - area.width / 4;
    else
        scroll.x = std::max(scroll.x, caret.right - area.width);
    scroll.y = std::max(std::min(scroll.y, caret.top), caret.bottom - area.height);
    ScrollTo(scroll);
}

void TCustomEdit::ScrollTo(TPoint scroll)
{
    TSize const content = ContentSize();
    TSize const area = TextArea().Size();
    // With room to spare the scroll is negative and pushes the text to the right by what
    // RoomBefore gives. Otherwise a content of 260 in an area of 200 scrolls from 0 to 60.
    int const room = area.width - content.width;
    scroll.x = room > 0 ? -RoomBefore(room) : std::clamp(scroll.x, 0, -room);
    scroll.y = many_lines_ ? std::max(std::min(scroll.y, content.height - area.height), 0) : 0;
    scroll_ = scroll;
    Scrolled();
    Invalidate();
}

// Layout. All places are seen from the top left corner of the text area.

TRect TCustomEdit::TextArea() const
{
    TRect area = BorderStyle == bsNone ? Inside() : Inside().Inset(kTextMargin, many_lines_ ? kTextMargin : 0);
    if (!many_lines_) {
        area.top += (area.Height() - LineHeight()) / 2;
        area.bottom = area.top + LineHeight();
    }
    return area;
}

// Lines that neither a change of the text nor another width concerns stay.
void TCustomEdit::LayOut()
{
    int const width = WrapWidth();
    // Another width can break the lines elsewhere, so none of the old ones may be kept.
    if (std::exchange(wrapped_at_, width) != width)
        ForgetLines();
    std::u32string shown = text_.Letters();
    shown.insert(text_.Caret(), composed_);
    // Masked after the composed letters are in, so they are hidden too. One sign per letter keeps
    // the places the same.
    if (PasswordChar)
        shown.assign(shown.size(), static_cast<char32_t>(*PasswordChar));
    // Needs the old shown_ to see what has changed, so that is replaced afterwards.
    UpdateLines(lines_, canvas_, shown_, shown, width);
    shown_ = std::move(shown);
    int const widest = std::ranges::max(lines_, {}, &TextLine::Width).Width();
    // The extra pixel is for the caret behind the last letter.
    content_ = {widest + 1, static_cast<int>(lines_.size()) * LineHeight()};
    ScrollTo(scroll_);
}

void TCustomEdit::ForgetLines()
{
    // Both go together, since UpdateLines takes lines_ as the layout of shown_. A new font needs
    // this, because text and width alone show no change.
    shown_.clear();
    lines_.clear();
}

void TCustomEdit::FontChanged()
{
    ForgetLines();
    LayOut();
}

void TCustomEdit::Resize()
{
    LayOut();
    TCustomControl::Resize();
}

TRect TCustomEdit::CaretRect() const
{
    int const line = LineOf(lines_, ShownCaret());
    TPoint const place{lines_[line].X(ShownCaret()), line * LineHeight()};
    return TRect::At(place - scroll_, {1, LineHeight()});
}

// The place after the last letter of a broken line belongs to the next one.
int TCustomEdit::LastPlaceIn(int line) const
{
    // If a line holds places 0 to 10 and the next begins at 10, its last place is 9. After a line
    // break the next begins at 11, and 10 is kept.
    bool const broken = line + 1 < static_cast<int>(lines_.size()) && lines_[line + 1].begin == lines_[line].End();
    return lines_[line].End() - broken;
}

int TCustomEdit::PlaceInLine(int line, int x) const
{
    return std::min(lines_[line].PlaceAt(x), LastPlaceIn(line));
}

int TCustomEdit::PlaceAt(TPoint point) const
{
    TPoint const place = point - TextArea().TopLeft() + scroll_;
    int const line = many_lines_ ? place.y / LineHeight() : 0;
    return PlaceInLine(std::clamp(line, 0, static_cast<int>(lines_.size()) - 1), place.x);
}

// Painting.

void TCustomEdit::Paint()
{
    if (BorderStyle == bsNone)
        canvas_.FillRect(ClientRect(), Color);
    else
        canvas_.RoundRect(
            ClientRect(), kCornerDiameter, Focused() ? clHighlight : clBtnShadow, Enabled() ? *Color : clNone);

    TRect const area = TextArea();
    TCanvasPart const part(canvas_, area);
    int const height = LineHeight();
    int const end = std::min<int>(lines_.size(), (scroll_.y + area.Height() + height - 1) / height);
    for (int line = scroll_.y / height; line < end; line++)
        PaintLine(lines_[line], line * height - scroll_.y);
    if (caret_lit_ && Focused())
        canvas_.FillRect(CaretRect(), Font->color);
}

void TCustomEdit::PaintLine(const TextLine& line, int y)
{
    std::string const letters = base::ToUtf8(shown_.substr(line.begin, line.End() - line.begin));
    // Draws the whole line and cuts it to the part, so letters keep their positions whatever the
    // colour.
    auto write = [&](const TRect& part, TColor color) {
        TRect const clip = canvas_.Clip();
        canvas_.SetClip(part & clip);
        canvas_.Font = Font->With(color);
        canvas_.TextOut(-scroll_.x, y, letters);
        canvas_.SetClip(clip);
    };
    auto pieces = [&](int begin, int end) {
        std::vector<TRect> rects;
        for (auto [left, right] : line.Pieces(begin, end))
            rects.push_back({left - scroll_.x, y, right - scroll_.x, y + LineHeight()});
        return rects;
    };
    // The whole line first; the selection's ground then covers its part, and the letters are
    // written over it again.
    write(canvas_.Clip(), TextColor());

    if (Focused() || !HideSelection) {
        auto const [text, ground] = SelectionColors();
        for (const TRect& selected : pieces(text_.Begin(), text_.End())) {
            canvas_.FillRect(selected, ground);
            write(selected, text);
        }
    }
    if (!composed_.empty())
        for (const TRect& composed : pieces(text_.Caret(), ShownCaret()))
            canvas_.FillRect({composed.left, composed.bottom - 1, composed.right, composed.bottom}, Font->color);
}

}
