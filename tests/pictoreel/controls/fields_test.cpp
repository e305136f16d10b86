/*
 * Tests two entry fields, one for times and one for file names, through keys, clicks, the wheel
 * and the clock. A shared fixture places the field beside a plain edit, which serves as somewhere
 * else for the focus to go. Many checks depend on that, because the file name field tidies its
 * text when it loses the focus and the time field ignores the wheel without it. Times are whole
 * milliseconds throughout.
 */
#include "pictoreel/controls/file_name_edit.h"
#include "pictoreel/controls/time_spin.h"
#include "tests/support/window_test.h"

namespace pictoreel {
namespace {

// Holds what both fields need: the field has the focus when a test begins, and changes counts its
// OnChange events from then on.
template <class Field>
class FieldTest : public WindowTest {
protected:
    FieldTest()
    {
        form->SetBounds(0, 0, 300, 100);
        field->OnChange = [this](TComponent*) { changes++; };
        form->Show();
        field->SetFocus();
    }

    Field* const field = Add<Field>({0, 0, 200, 21});
    TEdit* const other = Add<TEdit>({0, 50, 50, 71});
    int changes = 0;
};

class TimeSpin : public FieldTest<TKVZMaskSpin> {
protected:
    // Writes the current value in the field's own format, so tests can compare what a person would
    // read.
    std::string Text() { return field->GetTimeString(field->Value()); }
};

TEST_F(TimeSpin, ShowsThePartsOfItsFormat)
{
    // The start value is 1 h 2 min 3 s 4 ms. A format without hours takes 3,600,000 off and leaves
    // 123,004; hhmm drops the 3,004 below the minute. The formats with one or two decimals shorten
    // the text but keep the whole value. The step is that of the last place shown.
    struct {
        timeFormat format;
        const char* text;
        int value;
        int step;
    } const cases[] = {
        {hhmmsszzz, "01:02:03.004", 3'723'004, 1},
        {hhmmsszz, "01:02:03.00", 3'723'004, 10},
        {hhmmssz, "01:02:03.0", 3'723'004, 100},
        {hhmmss, "01:02:03", 3'723'000, 1000},
        {hhmm, "01:02", 3'720'000, 60'000},
        {mmsszzz, "02:03.004", 123'004, 1},
        {mmss, "02:03", 123'000, 1000},
    };
    for (auto& c : cases) {
        // The full format and value are set again for each case, as the case before has cut the
        // value down.
        field->SetFormat(hhmmsszzz);
        field->SetValue(3'723'004);
        field->SetFormat(c.format);
        EXPECT_EQ(Text(), c.text);
        EXPECT_EQ(field->Value(), c.value) << c.text;
        person.Key(VK_UP);
        EXPECT_EQ(field->Value(), c.value + c.step) << c.text;
    }
}

TEST_F(TimeSpin, CountsInTheSelectedPart)
{
    // 59:30 plus one minute carries into the hour. The click at y 5 counts up and the one at y 16
    // down; with the wheel turn that makes two minutes less, 00:58:30.
    field->SetValue(59 * 60'000 + 30'000);
    field->SetSelection(mssMin);
    person.Click(TPoint{190, 5});
    EXPECT_EQ(Text(), "01:00:30.000");
    person.Click(TPoint{190, 16});
    person.TurnWheel(field, -1);
    EXPECT_EQ(Text(), "00:58:30.000");
    field->SetValue(30'000);
    // Taking a minute from 30 seconds would pass zero, so the value stops at 0 and the result is
    // false.
    EXPECT_FALSE(field->IncrementMin(-1));
    EXPECT_EQ(field->Value(), 0);
    person.Key(VK_RIGHT);
    person.Key(VK_UP);
    EXPECT_EQ(Text(), "00:00:01.000") << "to the seconds";
    // A part set directly is held to its own range and does not carry: 75 becomes 59.
    field->SetSec(75);
    EXPECT_EQ(Text(), "00:00:59.000");
}

TEST_F(TimeSpin, TakesOverWhatIsTyped)
{
    field->SetSelection(mssMin);
    // The two digits make 75, which is held to 59 minutes. The value changes at once, but OnChange
    // waits, so both keys give one event after 200 ms.
    person.Type("7");
    person.Type("5");
    EXPECT_EQ(field->Value(), 59 * 60'000);
    EXPECT_EQ(changes, 0);
    Clock::Main().Advance(200);
    EXPECT_EQ(changes, 1);
    person.Type(" :x");
    EXPECT_EQ(host.beeps, 3);
    EXPECT_EQ(Text(), "00:59:00.000");
    field->SetSelection(mssMSec);
    // 1, 2 and 3 fill the three places; the 4 then replaces the 3.
    for (auto* digit : {"1", "2", "3", "4"})
        person.Type(digit);
    EXPECT_EQ(Text(), "00:59:00.124") << "the last place is typed over";
}

TEST_F(TimeSpin, StaysInItsBounds)
{
    field->SetValue(5000);
    // Bounds pull the value along: 5000 falls to the new maximum. A negative minimum becomes 0,
    // and later values below 500 are raised to it.
    field->SetMaxValue(1000);
    EXPECT_EQ(field->Value(), 1000);
    field->SetMinValue(-5);
    EXPECT_EQ(field->MinValue(), 0);
    field->SetMinValue(500);
    field->SetValue(0);
    EXPECT_EQ(field->Value(), 500);
    field->SetValue(-1);
    EXPECT_EQ(field->Value(), 500);
    field->SetFormat(hhmmsszzz);
    EXPECT_EQ(field->MaxValue(), 1000) << "the same format changes nothing";
    other->SetFocus();
    person.TurnWheel(field, 1);
    EXPECT_EQ(field->Value(), 500) << "the wheel belongs to what has the focus";
}

TEST_F(TimeSpin, WritesOtherTimesAsItsOwn)
{
    field->SetFormat(mmss);
    // With one minute as the value, 30 s more is 01:30 and 90 s less stops at zero. The duration
    // is the distance from the value to the given time: 90 s less 60 s.
    field->SetValue(60'000);
    EXPECT_EQ(field->GetNextTime(30'000), "01:30");
    EXPECT_EQ(field->GetNextTime(-90'000), "00:00");
    EXPECT_EQ(field->GetDuration(90'000), "00:30");
    EXPECT_EQ(field->ValueToTime(INT32_MAX), "59:59");
}

TEST_F(TimeSpin, IsOneStopOfTheTabKey)
{
    // The field is made of parts that can take the focus, yet one Tab must leave it altogether.
    // Without TabStop, Tab from the other edit finds nowhere else and comes back to it.
    field->SetFocus();
    person.Key(VK_TAB);
    EXPECT_TRUE(other->Focused());
    person.Key(VK_TAB);
    EXPECT_TRUE(field->ContainsFocus());
    other->SetFocus();
    field->TabStop = false;
    person.Key(VK_TAB);
    EXPECT_TRUE(other->Focused());
}

class FileNameEdit : public FieldTest<TKVZFileNameEdit> { };

TEST_F(FileNameEdit, KnowsValidNames)
{
    // A colon passes after the drive letter and nowhere else. Two backslashes may open a path, but
    // three may not, and a doubled delimiter further in is refused.
    struct {
        TFileNameType type;
        const char* text;
        bool valid;
    } const cases[] = {
        {fntFullName, "C:\\folder\\file.txt", true},
        {fntFullName, "C:\\fol:der", false},
        {fntFullName, "\\\\server\\share\\file", true},
        {fntFullName, "C:\\\\file", false},
        {fntFullName, "\\\\\\server", false},
        {fntFullName, "/home/ann/file.txt", true},
        {fntFullName, "/home//file", false},
        {fntFullName, "/home/fol:der", false},
        {fntFullName, "", true},
        {fntFileNameOnly, "file.txt", true},
        {fntFileNameOnly, "a\\b", false},
        {fntFileNameOnly, "a/b", false},
    };
    for (auto& c : cases) {
        field->FileNameType = c.type;
        EXPECT_EQ(field->ValidFileNameString(c.text), c.valid) << c.text;
    }
}

TEST_F(FileNameEdit, RefusesAndWarns)
{
    field->SetText("C:\\a\\b");
    // A refused text leaves the old one in place and beeps, as the refused key after it does,
    // which makes two beeps.
    field->SetText("C:\\a\\\\b");
    person.Type("?");
    EXPECT_EQ(field->Text(), "C:\\a\\b");
    EXPECT_EQ(host.beeps, 2);
    auto const warned = [] {
        return std::ranges::any_of(
            Screen().Forms(), [](const TForm* form) { return form->Kind() == fkTip && form->Visible(); });
    };
    EXPECT_TRUE(warned());
    person.Key(VK_HOME);
    EXPECT_FALSE(warned()) << "any key hides it";
    person.Type("?");
    EXPECT_TRUE(warned());
    Clock::Main().Advance(5000);
    EXPECT_FALSE(warned());
    field->Select(5, 1);
    field->CutToClipboard();
    EXPECT_EQ(host.clipboard, "b");
    field->OnBeforePaste = [](auto, auto&, bool& accept) { accept = false; };
    field->PasteFromClipboard();
    EXPECT_EQ(field->Text(), "C:\\a\\");
    // Selects the "a". Deleting it would put the two backslashes side by side, so the key does
    // nothing.
    field->Select(3, 1);
    person.Key(VK_DELETE);
    EXPECT_EQ(field->Text(), "C:\\a\\") << "no name would be left between the delimiters";
}

TEST_F(FileNameEdit, AMaskThatIsNoNameChangesNothing)
{
    field->FileNameType = fntFileNameOnly;
    field->SetText("summer holidays");
    // The mask contains a colon, which a bare file name may not have, so typing goes on as if
    // there were no mask.
    field->EditMask = "99:99";
    field->SelectAll();
    person.Type("1");
    EXPECT_EQ(field->Text(), "1");
}

TEST_F(FileNameEdit, TidiesWhenItIsLeft)
{
    field->FileNameType = fntDirectoryName;
    field->SetText("C: \\ Holidays ");
    EXPECT_EQ(field->Text(), "") << "a blank makes no drive";
    field->SetText("Holidays \\ Summer ");
    other->SetFocus();
    EXPECT_EQ(field->Text(), "Holidays\\Summer\\");
    field->SetFocus();
    // A server and share without a folder cannot stay as a directory; leaving the field brings
    // back the last tidy text.
    field->SetText("\\\\server\\share");
    other->SetFocus();
    EXPECT_EQ(field->Text(), "Holidays\\Summer\\");

    // The order matters: "//server" is refused on leaving and gives way to the text the case
    // before it left.
    struct {
        TFileNameType type;
        const char* typed;
        const char* tidy;
    } const cases[] = {
        {fntDirectoryName, "/home / ann", "/home/ann/"},
        {fntDirectoryName, "/", "/"},
        {fntDirectoryName, "Holidays", "Holidays/"},
        {fntFullName, "/", "/"},
        {fntFullName, "/home/ann/a b.txt ", "/home/ann/a b.txt"},
        {fntFullName, "//server", "/home/ann/a b.txt"},
        {fntFullName, "", ""},
    };
    for (auto& c : cases) {
        field->FileNameType = c.type;
        field->SetFocus();
        field->SetText("");
        person.Type(c.typed);
        other->SetFocus();
        EXPECT_EQ(field->Text(), c.tidy) << c.typed;
    }
}

}
}
