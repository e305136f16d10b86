/*
 * Types, clicks and pastes into single-line, multi-line and masked edits as a person would, then
 * compares text, caret and selection with a picture of them in one string. Put sets an edit up
 * from such a string and Seen turns its state back into one, so a case reads as before, keys,
 * after. The fixture gives each new edit the focus, which decides where the keys of Do go. Undo,
 * scrolling, composed text, passwords and the blinking caret are tested with the same tools,
 * partly by comparing composed pictures of the form.
 */
#include "desk.h"

#include "platform/base/text.h"

#include "platform/ui/widgets/mask_edit.h"
#include "platform/ui/widgets/memo.h"

#include <random>

namespace ui {
namespace {

// A key, or a text to type.
struct Keys {
    // Both constructors convert implicitly, so that a list of strokes can mix keys and texts, as
    // in {VK_RETURN, "x"}. A key of 0 marks a text.
    Keys(TKey key, TShiftState shift = {}) : key(key), shift(shift) { }
    Keys(const char* text) : text(text) { }
    TKey key = 0;
    TShiftState shift;
    std::string text;
};

// "|" is the caret, "[" the other end of the selection.
void Put(TCustomEdit& edit, std::string text)
{
    // The "[" is taken out first, so that the place of "|" is counted without it: "a[bc|d" gives
    // anchor 1 and caret 3. This needs "[" to stand before "|", and "|" must be there.
    size_t const anchor = text.find('[');
    if (anchor != std::string::npos)
        text.erase(anchor, 1);
    size_t const caret = text.find('|');
    text.erase(caret, 1);
    edit.SetText(text);
    int const end = static_cast<int>(caret);
    int const start = anchor == std::string::npos ? end : static_cast<int>(anchor);
    edit.Select(start, end - start);
}

// Gives the same marks for a caret but a closed pair for a selection, "a[b]cd", which doesn't tell
// at which end the caret is.
std::string Seen(const TCustomEdit& edit)
{
    std::string const text = edit.Text();
    size_t begin = 0;
    // SelStart counts letters and the string is indexed by bytes, so the way there is walked
    // letter by letter.
    for (int i = 0; i < edit.SelStart(); i++)
        begin = base::NextLetter(text, begin);
    std::string seen = text;
    // The closing mark goes in first; the opening one would move the place where it belongs.
    if (edit.SelLength() > 0)
        seen.insert(begin + edit.SelText().size(), "]");
    return seen.insert(begin, edit.SelLength() > 0 ? "[" : "|");
}

class Edits : public Desk {
protected:
    template <class Control>
    Control* AddEdit(const TRect& place)
    {
        auto* const edit = Add<Control>(&form, place);
        edit->SetFocus();
        edit->OnChange = [this](TComponent*) { changes++; };
        return edit;
    }
    void Do(const std::vector<Keys>& strokes)
    {
        for (const Keys& stroke : strokes)
            if (stroke.key)
                person.Key(stroke.key, stroke.shift);
            else
                person.Type(stroke.text);
    }
    // Gives the point right after the text when it stands at the start of the edit. It allows for
    // a margin of 4 pixels and holds only while the edit isn't scrolled.
    TPoint Behind(TEdit* edit, std::string_view text) const
    {
        TCanvas canvas(edit->Picture());
        canvas.Font = edit->Font;
        return {4 + canvas.TextWidth(text), edit->Height() / 2};
    }

    // Stands before edit, whose initializer already installs a handler that counts here.
    int changes = 0;
    TEdit* const edit = AddEdit<TEdit>({10, 10, 110, 30});
};

TEST_F(Edits, KeysEditTheText)
{
    TShiftState const by_word_selecting{ssCtrl, ssShift};
    // An arrow key with a selection only drops it, to the left end or the right one, without a
    // further step. With Shift the other end stays: from 2 the caret goes to 0 and back to 1,
    // which leaves "a[b]cd". Going by words stops at punctuation too, so the second step from
    // "one, two|" ends before the comma.
    struct {
        std::string before;
        std::vector<Keys> keys;
        std::string after;
    } const cases[] = {
        {"|", {{"Ну, привет 日本"}}, "Ну, привет 日本|"},
        {"ab|cd", {{"X"}}, "abX|cd"},
        {"a[bc|d", {{"X"}}, "aX|d"},
        {"ab|cd", {{VK_BACK}, {VK_DELETE}}, "a|d"},
        {"a[bc|d", {{VK_BACK}}, "a|d"},
        {"a[bc|d", {{VK_DELETE}}, "a|d"},
        {"|ab", {{VK_BACK}}, "|ab"},
        {"ab|", {{VK_DELETE}}, "ab|"},
        {"ab|cd", {{VK_LEFT}, {VK_LEFT}, {VK_LEFT}}, "|abcd"},
        {"a[bc|d", {{VK_LEFT}}, "a|bcd"},
        {"a[bc|d", {{VK_RIGHT}}, "abc|d"},
        {"ab|cd", {{VK_LEFT, ssShift}, {VK_LEFT, ssShift}, {VK_RIGHT, ssShift}}, "a[b]cd"},
        {"ab|cd", {{VK_HOME, ssShift}}, "[ab]cd"},
        {"ab|cd", {{VK_END, ssShift}}, "ab[cd]"},
        {"ab|cd", {{'A', ssCtrl}}, "[abcd]"},
        {"one, two|", {{VK_LEFT, ssCtrl}}, "one, |two"},
        {"one, two|", {{VK_LEFT, ssCtrl}, {VK_LEFT, ssCtrl}}, "one|, two"},
        {"|one two", {{VK_RIGHT, by_word_selecting}}, "[one ]two"},
        {"one two|", {{VK_BACK, ssCtrl}}, "one |"},
        {"|one two", {{VK_DELETE, ssCtrl}}, "|two"},
        {"a[bc|d", {{'X', ssCtrl}, {VK_END}, {'V', ssCtrl}, {'V', ssCtrl}}, "adbcbc|"},
        {"a[bc|d", {{VK_INSERT, ssCtrl}, {VK_HOME}, {VK_INSERT, ssShift}}, "bc|abcd"},
    };
    for (auto& c : cases) {
        Put(*edit, c.before);
        Do(c.keys);
        EXPECT_EQ(Seen(*edit), c.after) << c.before;
    }
}

TEST_F(Edits, HebrewRunsLeftwards)
{
    Put(*edit, "|שלום");
    // The beginning of a Hebrew text is at its right, so the caret starts there and its x falls as
    // it moves on. At the end it is at 4, the left margin.
    int const start = edit->TextCursor().left;
    person.Key(VK_LEFT);
    EXPECT_EQ(Seen(*edit), "ש|לום");
    EXPECT_LT(edit->TextCursor().left, start);
    person.Key(VK_END);
    EXPECT_EQ(Seen(*edit), "שלום|");
    EXPECT_EQ(edit->TextCursor().left, 4);
    person.Click({edit, {start - 2, 10}});
    EXPECT_EQ(Seen(*edit), "|שלום");

    // Words of both directions: each letter is selected where it is seen.
    edit->SetText("ab שלום cd");
    // Four letters are "ab " and the first Hebrew one, which is seen at the right end of its word.
    // The selection therefore shows as two stretches with the unselected Hebrew letters between
    // them.
    edit->Select(0, 4);
    form.Compose();
    auto selected = [&](int x) { return TCanvas(edit->Picture()).Pixel(x, 4) == ColorToRGB(clHighlight); };
    EXPECT_TRUE(selected(Behind(edit, "a").x));
    // The widths add up to the place right after "ab ", and 2 pixels more lie in the last Hebrew
    // letter, which is not selected.
    EXPECT_FALSE(selected(Behind(edit, "ab ש").x - Behind(edit, "ש").x + Behind(edit, "").x + 2));
    EXPECT_TRUE(selected(Behind(edit, "ab שלום").x - 2));
    EXPECT_FALSE(selected(Behind(edit, "ab שלום c").x));
}

TEST_F(Edits, StepsCanBeTakenBackAndAgain)
{
    Put(*edit, "one |");
    Do({{"two three"}, {VK_BACK}, {VK_BACK}});
    // The two deletions are one step and the typing is split by words, so three steps lead back to
    // "one |". The fourth finds nothing to undo.
    std::string const back[] = {"one two three|", "one two |", "one |", "one |"};
    for (const std::string& text : back) {
        person.Key('Z', ssCtrl);
        EXPECT_EQ(Seen(*edit), text);
    }
    Do({{'Y', ssCtrl}, {'Z', {ssCtrl, ssShift}}});
    EXPECT_EQ(Seen(*edit), "one two three|");
    // Typing after an undo drops the steps that could be repeated, so Ctrl+Y does nothing after
    // the "X".
    Do({{'Z', ssCtrl}, {"X"}, {'Y', ssCtrl}});
    EXPECT_EQ(Seen(*edit), "one two X|");

    // Whoever clears the steps after each change takes back exactly the last one.
    edit->ClearUndo();
    // "Y" and "Z" would otherwise be typed in one go. Clearing between them makes the first undo
    // take back "Z" alone, and the second has nothing left.
    Do({{"Y"}});
    edit->ClearUndo();
    Do({{"Z"}, {'Z', ssCtrl}, {'Z', ssCtrl}});
    EXPECT_EQ(Seen(*edit), "one two XY|");
}

TEST_F(Edits, ThePointerSelects)
{
    edit->SetText("some words to select here");
    TPoint const in_words = Behind(edit, "some wo");
    person.Click({edit, in_words});
    EXPECT_EQ(Seen(*edit), "some wo|rds to select here");
    person.holding = ssShift;
    person.Click({edit, Behind(edit, "some words to")});
    EXPECT_EQ(Seen(*edit), "some wo[rds to] select here");
    person.holding = {};
    person.DoubleClick({edit, in_words});
    EXPECT_EQ(Seen(*edit), "some [words] to select here");
    person.Drag({edit, in_words}, {edit, Behind(edit, "s")});
    EXPECT_EQ(Seen(*edit), "s[ome wo]rds to select here");

    // Held outside, the pointer goes on selecting what comes into sight.
    Clock::Main().Advance(kDoubleClickTime + 1);
    person.MoveTo({edit, in_words});
    person.Press();
    person.MoveTo({edit, TPoint{edit->Width() + 5, 10}});
    // The pointer doesn't move any more; the passing time alone scrolls the text and extends the
    // selection to its end.
    Clock::Main().Advance(2000);
    person.Release();
    EXPECT_EQ(Seen(*edit), "some wo[rds to select here]");
}

TEST_F(Edits, ATextStaysUnderThePointerThatClicksIntoIt)
{
    edit->SetText("some words to select here");
    // Shows the text from its beginning, as Behind requires.
    person.Key(VK_HOME);
    // The new edit takes the focus, so that the press below has to bring it back. Neither that nor
    // the one pixel of movement may select anything or shift the text.
    AddEdit<TEdit>({10, 40, 110, 60});
    TPoint const in_words = Behind(edit, "some words to");
    person.MoveTo({edit, in_words});
    person.Press();
    person.MoveTo({edit, in_words + TPoint{1, 0}}); // a hand is never quite still
    person.Release();
    EXPECT_EQ(Seen(*edit), "some words to| select here");
}

TEST_F(Edits, SettingsLimitWhatCanBeDone)
{
    // The limit counts letters, not bytes: one Cyrillic and three Japanese letters fill it. The
    // paste is cut to fit and the "x" is refused.
    edit->MaxLength = 4;
    Put(*edit, "д|");
    host.clipboard = "日本語日本語\n";
    Do({{'V', ssCtrl}, {"x"}});
    EXPECT_EQ(edit->Text(), "д日本語");
    edit->MaxLength = -1;
    // In a single line the tab and the line break each become one space, and the break at the end
    // is dropped.
    host.clipboard = "\tof\r\ntwo lines\n";
    Do({{'V', ssCtrl}});
    EXPECT_EQ(edit->Text(), "д日本語 of two lines");

    edit->ReadOnly = true;
    changes = 0;
    // Cutting from a read-only edit still copies, so the clipboard ends up with the whole text
    // though nothing changes.
    Do({{'A', ssCtrl}, {'X', ssCtrl}, {"x"}, {VK_BACK}, {'Z', ssCtrl}, {'V', ssCtrl}});
    EXPECT_EQ(changes, 0);
    EXPECT_EQ(host.clipboard, edit->Text());

    edit->ReadOnly = false;
    edit->PasswordChar = '*';
    host.clipboard = "kept";
    Do({{'A', ssCtrl}, {'C', ssCtrl}, {'X', ssCtrl}});
    EXPECT_EQ(host.clipboard, "kept");
    TBitmap const stars = form.Compose();
    edit->PasswordChar = '\0';
    // One star for each selected letter, not for each byte. A plain text of as many stars must
    // look exactly like the hidden one.
    edit->SetText(std::string(edit->SelLength(), '*'));
    edit->SelectAll();
    EXPECT_EQ(form.Compose(), stars);
}

TEST_F(Edits, TextBeingComposedIsShownButNotThere)
{
    Put(*edit, "a[bc|d");
    // Composing removes the selection at once, but the composed letters are only drawn: Text
    // leaves them out while the caret is shown behind them.
    form.Input().TextComposed("にほ");
    EXPECT_EQ(Seen(*edit), "a|d");
    TRect const composing = edit->TextCursor();
    form.Input().TextComposed("");
    EXPECT_LT(edit->TextCursor().left, composing.left);
    form.Input().TextEntered("日本");
    EXPECT_EQ(Seen(*edit), "a日本|d");
    form.Input().TextComposed("の");
    // Moving the focus away in the middle of composing keeps the composed letter as if it had been
    // entered.
    AddEdit<TEdit>({10, 40, 110, 60});
    EXPECT_EQ(Seen(*edit), "a日本の|d");
}

TEST_F(Edits, TheFocusSelectsAllAndShowsABlinkingCaret)
{
    TEdit* const other = AddEdit<TEdit>({10, 40, 110, 60});
    edit->SetText("abc");
    person.Key(VK_TAB, ssShift);
    ASSERT_TRUE(edit->Focused());
    EXPECT_EQ(Seen(*edit), "[abc]");
    person.Key(VK_END);
    TBitmap const lit = form.Compose();
    // The caret must be off after 600 ms and back on after 1100.
    Clock::Main().Advance(600);
    EXPECT_NE(form.Compose(), lit);
    Clock::Main().Advance(500);
    EXPECT_EQ(form.Compose(), lit);
    other->SetFocus();
    TBitmap const left = form.Compose();
    other->Hide();
    EXPECT_NE(left, lit);
}

TEST_F(Edits, KeysMoveBetweenTheLinesOfAMemo)
{
    auto* const memo = AddEdit<TMemo>({10, 40, 110, 120});
    // Moving up and down keeps the place it started from: from the end of "iiii" the caret passes
    // the end of the short "i" and is behind the fourth letter again on the next line. The third
    // Down in a text of three lines does nothing, so two Ups lead back to the start.
    struct {
        std::string before;
        std::vector<Keys> keys;
        std::string after;
    } const cases[] = {
        {"ab|cd", {VK_RETURN, "x"}, "ab\nx|cd"},
        {"ab\n|cd", {VK_BACK}, "ab|cd"},
        {"ab|\ncd", {VK_DELETE}, "ab|cd"},
        {"iiii|\ni\niiii", {VK_DOWN}, "iiii\ni|\niiii"},
        {"iiii|\ni\niiii", {VK_DOWN, VK_DOWN}, "iiii\ni\niiii|"},
        {"iii|i\ni\niiii", {VK_DOWN, VK_DOWN, VK_DOWN, VK_UP, VK_UP}, "iii|i\ni\niiii"},
        {"ab\nc|d\nef", {VK_HOME}, "ab\n|cd\nef"},
        {"ab\nc|d\nef", {{VK_END, ssShift}}, "ab\nc[d]\nef"},
        {"ab\nc|d\nef", {{VK_HOME, ssCtrl}}, "|ab\ncd\nef"},
        {"ab\nc|d\nef", {{VK_END, ssCtrl}}, "ab\ncd\nef|"},
        // Too long for one line: the second begins with its last word.
        {"|The mountains in winter", {VK_DOWN}, "The mountains in |winter"},
        {"|The mountains in winter", {VK_END}, "The mountains in| winter"},
    };
    for (auto& c : cases) {
        Put(*memo, c.before);
        Do(c.keys);
        EXPECT_EQ(Seen(*memo), c.after) << c.before;
    }
}

TEST_F(Edits, AMemoScrolls)
{
    auto* const memo = AddEdit<TMemo>({10, 40, 210, 120});
    memo->ScrollBars = ssVertical;
    std::string text;
    for (int line = 0; line < 100; line++)
        text += std::to_string(line) + "\n";
    memo->SetText(text);
    EXPECT_EQ(memo->LineCount(), 101);

    // Clicks into the topmost visible line and counts the line breaks before the caret. SelStart
    // can serve as a byte offset because the text is plain ASCII.
    auto line_at_top = [&] {
        person.Click({memo, TPoint{5, 6}});
        return std::ranges::count(text.substr(0, memo->SelStart()), '\n');
    };
    person.TurnWheel(memo, -2);
    EXPECT_EQ(line_at_top(), 6);
    // The pointer ends far below the memo, which is 80 high, and the thumb stops at the end of its
    // track.
    person.Drag({memo, TPoint{190, 8}}, {memo, TPoint{190, 200}});
    EXPECT_GT(line_at_top(), 90);
    person.Click({memo, TPoint{190, 4}});
    EXPECT_LT(line_at_top(), 92);
    person.Key(VK_HOME, ssCtrl);
    EXPECT_EQ(line_at_top(), 0);
    person.Key(VK_NEXT);
    person.Key(VK_NEXT);
    EXPECT_GT(line_at_top(), 1);
}

TEST_F(Edits, WhateverIsDoneCanBeUndoneAndTheCaretStaysInSight)
{
    auto* const memo = AddEdit<TMemo>({10, 40, 110, 100});
    // The fixed seed makes each run press the same keys, so a failure can be repeated from the
    // round and step it prints.
    std::mt19937 random(7);
    auto any = [&](auto& of) { return of[random() % std::size(of)]; };
    constexpr TKey kKeys[] = {VK_LEFT, VK_RIGHT, VK_UP, VK_DOWN, VK_HOME, VK_END, VK_PRIOR, VK_NEXT, VK_BACK, VK_DELETE,
        VK_RETURN, 'X', 'V', 'Z', 'Y', 'A'};
    const TShiftState kShifts[] = {{}, {}, ssShift, ssCtrl, {ssCtrl, ssShift}};
    // Among the texts are a letter with a combining accent and a byte that is not valid UTF-8,
    // which caret steps and undo have to survive.
    const char* const kTexts[] = {"a", " ", "long words here ", "日本語。", "е́", "\xFF"};
    for (int round = 0; round < 40; round++) {
        memo->SetText("The first line\n\nand a third one that is long");
        // Read back from the memo, not copied from the literal, so that it is compared in the form
        // the memo keeps.
        std::string const before = memo->Text();
        memo->WordWrap = round % 2 == 0;
        memo->Select(0, 0);
        for (int i = 0; i < 50; i++) {
            if (random() % 3 == 0)
                person.Type(any(kTexts));
            else
                person.Key(any(kKeys), any(kShifts));
            TRect const caret = memo->TextCursor();
            // The overlap with the inner area equals the caret only if the caret lies wholly
            // within it, so one partly out of sight fails.
            ASSERT_EQ(caret & memo->ClientRect().Inset(4), caret) << round << " " << i;
        }
        // Lines that were kept are those that the whole text gives.
        TBitmap const seen = form.Compose();
        TFont const font = memo->Font;
        // Changing the font and changing it back makes the memo lay out all its lines afresh. The
        // picture must match the one that came from many small updates.
        memo->Font = font.With(clRed);
        memo->Font = font;
        ASSERT_EQ(form.Compose(), seen) << round;

        std::string const after = memo->Text();
        int steps = 0;
        // Relies on SetText having started a new history: undoing everything must end at that text
        // and not before it.
        for (; memo->CanUndo(); steps++)
            memo->Undo();
        ASSERT_EQ(memo->Text(), before);
        // The random keys may have ended with an undo, so there can be more to repeat than was
        // undone here. The loop stops at the wanted text, or after as many steps as were taken
        // back.
        while (memo->Text() != after && steps-- > 0)
            memo->Redo();
        ASSERT_EQ(memo->Text(), after);
    }
}

TEST_F(Edits, AMaskKeepsSignsAndTakesDigits)
{
    auto* const time = AddEdit<TMaskEdit>({10, 40, 110, 60});
    time->EditMask = "!99:99:99.9;1;0";
    EXPECT_EQ(time->Text(), "00:00:00.0");
    // Digits overwrite and signs stay: a "9" typed before the colon lands behind it, and a typed
    // ":" jumps over it. Deleting puts "0" in place of a digit. In "12:3|4" the three Backspaces
    // take the 3, step over the colon and take the 2.
    struct {
        std::string before;
        std::vector<Keys> keys;
        std::string after;
    } const cases[] = {
        {"|12:34:56.7", {"9"}, "9|2:34:56.7"},
        {"12|:34:56.7", {"9"}, "12:9|4:56.7"},
        {"1|2:34:56.7", {":8"}, "12:8|4:56.7"},
        {"[12|:34:56.7", {"9"}, "9|0:34:56.7"},
        {"|12:34:56.7", {"x-"}, "|12:34:56.7"},
        {"12:34:56.7|", {"8"}, "12:34:56.7|"},
        {"12:3|4:56.7", {VK_BACK, VK_BACK, VK_BACK}, "1|0:04:56.7"},
        {"[12:34:56.7|", {VK_DELETE}, "|00:00:00.0"},
        {"[12:34:56.7|", {"1", {'Z', ssCtrl}}, "[12:34:56.7]"},
    };
    for (auto& c : cases) {
        Put(*time, c.before);
        Do(c.keys);
        EXPECT_EQ(Seen(*time), c.after) << c.before;
    }
    host.clipboard = "21:43:65.8";
    Do({{'A', ssCtrl}, {'V', ssCtrl}});
    EXPECT_EQ(time->Text(), host.clipboard);

    // A new mask takes the way back to shorter texts.
    time->EditMask = "";
    Do({"00"});
    time->EditMask = "99;1;0";
    // The undo finds nothing, as the steps went with the old mask. "5" typed over everything then
    // leaves "0" in the second place.
    Do({{'Z', ssCtrl}, {'A', ssCtrl}, "5"});
    EXPECT_EQ(time->Text(), "50");
    // The byte 0x1b doesn't appear in the text, and the colon after it is a fixed sign that typing
    // skips.
    time->EditMask = "9\x1b:9;1;0";
    Do({{'A', ssCtrl}, "12"});
    EXPECT_EQ(time->Text(), "1:2");
}

}
}
