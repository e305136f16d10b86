/*
 * Drives edits, a memo, spins for whole and fractional numbers and a spin for times, and compares
 * values, texts and pixels after acts of the user or the program. The spin tests tell apart the
 * value, which is limited at once, from the text, which may stay half typed until the field loses
 * the focus. Repeats of a held arrow run on the main clock, so the tests advance it to make them
 * come. The arrow places assume the bounds that AddField gives.
 */
#include "../controls/skinned_desk.h"
#include "disctorch/kvz/fields/kvzedit.h"
#include "disctorch/kvz/fields/kvzmaskspin.h"
#include "disctorch/kvz/fields/kvzspin.h"

namespace disctorch {
namespace {

class Fields : public SkinnedDesk {
protected:
    // The middle of an arrow of a field 100 wide and 24 high.
    static constexpr TPoint kUp{90, 7}, kDown{90, 17}, kBetween{90, 12};

    template <class Field>
    Field* AddField()
    {
        return Add<Field>(&form, {0, 0, 100, 24});
    }
};

TEST_F(Fields, ShowWhetherTheyAreUsed)
{
    auto* const edit = AddField<TKVZEdit>();
    auto* const other = Add<TKVZEdit>(&form, {0, 50, 100, 74});
    edit->Style = sFlatRect;
    edit->ActiveBorderColor = clRed;
    TPoint const border{0, 10};
    EXPECT_EQ(PixelOf(edit, border), clGray);
    person.MoveTo(edit);
    EXPECT_EQ(PixelOf(edit, border), clRed);
    person.MoveTo(other);
    EXPECT_EQ(PixelOf(edit, border), clGray);
    person.Key(VK_TAB);
    EXPECT_EQ(PixelOf(edit, border), clRed);
    person.Type("Sun");
    EXPECT_EQ(edit->Text(), "Sun");
    person.Key(VK_TAB);
    EXPECT_EQ(PixelOf(edit, border), clGray);
    person.Key(VK_TAB, ssShift); // each field is one stop
    EXPECT_TRUE(edit->Focused());
}

TEST_F(Fields, ShowTheBeginningOfALongTextWithoutTheFocus)
{
    auto* const edit = AddField<TKVZEdit>();
    edit->SetText("Summer in the mountains");
    TBitmap const beginning = form.Compose();
    person.Key(VK_TAB);
    person.Key(VK_END);
    // Guards the comparison below: End must really have scrolled the text, or an unscrolled
    // picture would prove nothing.
    EXPECT_GT(edit->TextCursor().left, 80);
    form.SetActiveControl(nullptr);
    EXPECT_EQ(form.Compose(), beginning);
    // Setting a text and selecting it must not scroll it or show a selection while the field has
    // no focus.
    edit->SetText("");
    edit->SetText("Summer in the mountains");
    edit->SelectAll();
    EXPECT_EQ(form.Compose(), beginning);
}

TEST_F(Fields, OnFocusComesWhenTheFocusIsSetButNotByAClick)
{
    auto* const edit = AddField<TKVZEdit>();
    int told = 0;
    edit->OnFocus = [&](TComponent*) { told++; };
    person.Click(edit);
    EXPECT_TRUE(edit->Focused());
    EXPECT_EQ(told, 0);
    edit->SetFocus();
    EXPECT_EQ(told, 1);
    EXPECT_EQ(edit->MaxLength, -1);
}

TEST_F(Fields, ShareTheFrameThatTheirElementsLinkTo)
{
    auto* const edit = AddField<TKVZEdit>();
    edit->SetSkinContainer(&container);
    KvzSkinRecord frame = Record("Frame", {clWhite, clBlue});
    frame.SetPictures(std::vector<TBitmap>(16, Filled({4, 4}, clRed)), false);
    // This record has no link to Frame at first, so the edit keeps its plain look although a frame
    // is loaded.
    KvzSkinRecord record = Record("TKVZEdit");
    PutOn({record, frame});
    EXPECT_EQ(PixelOf(edit, {50, 0}), clGray); // without a frame it is no use
    record.links = {{"Frame", ""}};
    PutOn({record, frame});
    EXPECT_EQ(PixelOf(edit, {50, 0}), clRed);
    EXPECT_EQ(PixelOf(edit, {50, 5}), clWhite);
    person.MoveTo(edit);
    EXPECT_EQ(PixelOf(edit, {50, 5}), clBlue);
    frame.SetPictures(std::vector(16, TBitmap(4, 4)), false);
    PutOn({record, frame});
    EXPECT_EQ(PixelOf(edit, {50, 0}), clBlue); // where the frame is see-through
}

TEST_F(Fields, AMemoIsInsetByTheFirstCornerOfItsSkin)
{
    auto* const memo = Add<TKVZMemo>(&form, {0, 0, 100, 80});
    memo->ScrollBars = ssBoth;
    memo->SetFocus();
    EXPECT_EQ(memo->TextCursor().TopLeft(), (TPoint{3, 3}));
    memo->SetSkinContainer(&container);
    KvzSkinRecord frame = Record("Frame", {clWhite, clBlue});
    std::vector<TBitmap> pieces(16, Filled({20, 20}, clRed));
    // Only this piece differs, 5 wide and 4 high among pieces of 20, so an inset taken from
    // another piece would show at once.
    pieces[0] = Filled({5, 4}, clRed);
    frame.SetPictures(pieces, false);
    KvzSkinRecord record = Record("TKVZMemo");
    record.links = {{"Frame", ""}};
    PutOn({record, frame});
    EXPECT_EQ(memo->TextCursor().TopLeft(), (TPoint{5, 4}));
    // The bar ends 5 before the right edge, at 95, and begins 4 below the top. Its foot is at 80 -
    // 4 - 17 = 59, which leaves the corner to the other bar.
    EXPECT_EQ(memo->ControlAt({94, 40})->Bounds(), (TRect{78, 4, 95, 59}));
}

TEST_F(Fields, NumbersFollowTheText)
{
    auto* const spin = AddField<TKVZSpin>();
    spin->SetValue(7);
    spin->SetFocus();
    struct {
        const char* typed;
        int value;
        const char *shown, *after;
    } const cases[] = {
        {"42", 42, "42", "42"},
        {"250", 100, "250", "100"},
        {"-", 100, "-", "100"},
        {"a5(", 5, "5", "5"},
    };
    // Typing 250 limits the value to 100 at once but leaves the text alone until the focus goes. A
    // lone minus is no number yet, so the value stays and the text is restored on leaving. In the
    // last case the letter and the bracket are refused, each with a beep, which makes the two
    // beeps below.
    for (auto c : cases) {
        spin->SetFocus();
        spin->SelectAll();
        person.Type(c.typed);
        EXPECT_EQ(spin->Value(), c.value) << c.typed;
        EXPECT_EQ(spin->Text(), c.shown);
        form.SetActiveControl(nullptr);
        EXPECT_EQ(spin->Text(), c.after);
    }
    EXPECT_EQ(host.beeps, 2);
    spin->SetFocus();
    person.Key(VK_BACK); // all is selected
    EXPECT_EQ(spin->Text(), "");
    EXPECT_EQ(spin->Value(), 5);
}

TEST_F(Fields, FractionsStayReadable)
{
    auto* const spin = AddField<TKVZFloatSpin>();
    spin->SetFocus();
    person.Type("1.5.");
    EXPECT_EQ(spin->Text(), "1.5");
    spin->SelectAll();
    person.Type("250"); // could only become larger
    EXPECT_EQ(spin->Text(), "100");
    spin->SetMin(0.2);
    spin->SelectAll();
    person.Type("0.5"); // begins with less
    EXPECT_EQ(spin->Text(), "0.5");
    spin->SetValue(1.5);
    spin->SetChangeInterval(0.1);
    for (int i = 0; i < 3; i++)
        person.Click({spin, kUp});
    EXPECT_EQ(spin->Text(), "1.8");
}

TEST_F(Fields, FractionsAreWrittenWithoutAnExponent)
{
    auto* const spin = AddField<TKVZFloatSpin>();
    spin->SetMax(1e15);
    spin->SetMin(-1);
    // With printf's %g, 0.00005 would come out as 5e-05 and -0.0 as -0. The sum 0.1 + 0.2 is
    // 0.30000000000000004 as a double, and its last digits must not be seen.
    std::pair<double, const char*> const cases[] = {{0.00005, "0.00005"}, {-0.0000123, "-0.0000123"}, {-0.0, "0"},
        {0.0001, "0.0001"}, {0.1 + 0.2, "0.3"}, {0.00001 / 3 * 10, "0.0000333333333333333"},
        {123456789012345, "123456789012345"}, {0.000001, "1e-06"}};
    for (auto [value, text] : cases) {
        spin->SetValue(value);
        EXPECT_EQ(spin->Text(), text);
    }
}

TEST_F(Fields, FractionsAreWrittenAsTheUserDoes)
{
    auto* const spin = AddField<TKVZFloatSpin>();
    struct {
        const char *locale, *typed, *shown;
    } const cases[] = {
        {"de_DE.UTF-8", "12,75", "12,75"},
        {"de_DE.UTF-8", "12.75", "12,75"},
        {"de_DE.UTF-8", "-,", "0"},
        {"en_GB.UTF-8", "12.75", "12.75"},
        {"C", "12.75", "12.75"},
    };
    for (auto c : cases) {
        // The locale changes while the field exists, so its decimal sign has to be looked up anew
        // and not kept from the start.
        setenv("LC_ALL", c.locale, 1);
        spin->SetValue(0);
        spin->SetFocus();
        spin->SelectAll();
        person.Type(c.typed);
        form.SetActiveControl(nullptr);
        EXPECT_EQ(spin->Text(), c.shown) << c.locale << c.typed;
        EXPECT_EQ(spin->Value(), *c.shown == '0' ? 0 : 12.75);
    }
    unsetenv("LC_ALL");
}

TEST_F(Fields, KeysAndWheelChangeNumbers)
{
    auto* const spin = AddField<TKVZSpin>();
    spin->SetChangeInterval(5);
    spin->SetMax(40000);
    spin->SetFocus();
    struct {
        TKey key;
        int value;
    } const keys[] = {{VK_UP, 1}, {VK_PRIOR, 11}, {VK_DOWN, 10}, {VK_NEXT, 0}, {VK_END, 40000}, {VK_HOME, 0}};
    // Up and Down go by one although the change interval is 5, which is what the arrows of the
    // field use. The page keys go by ten here, End and Home to the limits.
    for (auto k : keys) {
        person.Key(k.key);
        EXPECT_EQ(spin->Value(), k.value);
    }
    person.TurnWheel(spin, 2);
    EXPECT_EQ(spin->Value(), 2);
    person.holding = ssCtrl;
    person.TurnWheel(spin, 1);
    EXPECT_EQ(spin->Value(), 102);
}

TEST_F(Fields, HeldArrowsGoOnUntilThePressEnds)
{
    auto* const spin = AddField<TKVZSpin>();
    spin->SetMax(1000000);
    spin->SetChangeInterval(5);
    // The press steps once by itself, and no repeat has come after 599 ms. At 650 ms there have
    // been two: 5 + 2 * 5 = 15.
    Hold(spin, kUp, 599);
    EXPECT_EQ(spin->Value(), 5);
    Clock::Main().Advance(51);
    EXPECT_EQ(spin->Value(), 15);
    person.MoveTo({spin, kUp - TPoint{0, 100}}); // the faster the higher
    Clock::Main().Advance(50);
    // One repeat, 50 ms later, now counts for 10000 intervals, because the pointer is 100 above
    // the place of the press.
    EXPECT_EQ(spin->Value(), 15 + 10000 * 5);
    person.Release();
    Clock::Main().Advance(1000);
    EXPECT_EQ(spin->Value(), 15 + 10000 * 5);
    person.Click({spin, kDown});
    EXPECT_EQ(spin->Value(), 10 + 10000 * 5);
    person.Click({spin, kDown}, mbRight);
    EXPECT_EQ(spin->Value(), 10 + 10000 * 5);
}

TEST_F(Fields, EachReleaseOfAnArrowTellsOfAChange)
{
    auto* const spin = AddField<TKVZSpin>();
    auto* const fraction = Add<TKVZFloatSpin>(&form, {0, 50, 100, 74});
    int changes = 0;
    spin->OnChange = fraction->OnChange = [&](TComponent*) { changes++; };
    for (TWinControl* field : std::initializer_list<TWinControl*>{spin, fraction}) {
        changes = 0;
        person.MoveTo({field, kUp});
        person.Press();
        EXPECT_EQ(changes, 1);
        person.Release();
        EXPECT_EQ(changes, 2);
        person.Click({field, kBetween});
        EXPECT_EQ(changes, 3);
    }
}

TEST_F(Fields, ASpinButtonIsClickedToo)
{
    auto* const button = Add<TKVZSpinButton>(&form, {0, 0, 17, 24});
    std::string told;
    button->OnStep = [&](int direction) { told += direction > 0 ? "up " : "down "; };
    button->OnClick = [&](TComponent*) { told += "click "; };
    // The second press of a double click has to step and click like the first; 18 of 24 lies in
    // the lower half.
    person.DoubleClick({button, {8, 18}});
    EXPECT_EQ(told, "down click down click ");
}

TEST_F(Fields, ARangeMayBeOneNumber)
{
    auto* const spin = AddField<TKVZSpin>();
    spin->SetValue2(7, 7, 3);
    EXPECT_EQ(spin->Text(), "7");
    person.Click({spin, kUp});
    person.TurnWheel(spin, 1);
    EXPECT_EQ(spin->Value(), 7);
    spin->SetMax(9);
    person.Click({spin, kUp});
    EXPECT_EQ(spin->Value(), 8);
}

TEST_F(Fields, ACancelledPressLeavesNothingBehind)
{
    auto* const spin = AddField<TKVZSpin>();
    // One round cancels a repeating arrow, the other a drag. After the field is enabled again
    // neither the clock nor the move far above may change the value, as they would if the press
    // were still remembered.
    for (TPoint place : {kUp, kBetween}) {
        Hold(spin, place, 650);
        auto const value = spin->Value();
        spin->SetEnabled(false);
        Clock::Main().Advance(1000);
        spin->SetEnabled(true);
        person.MoveTo({spin, {90, -50}});
        person.Release();
        Clock::Main().Advance(1000);
        EXPECT_EQ(spin->Value(), value);
    }
}

TEST_F(Fields, NumbersAreDraggedBetweenTheArrows)
{
    auto* const spin = AddField<TKVZSpin>();
    spin->SetValue(50);
    person.MoveTo({spin, kBetween});
    EXPECT_EQ(HeadlessHost::WindowOf(form).cursor, crVSplit);
    person.Press();
    // Each pixel counts one from the place of the press, not from the last move: after 90, stopped
    // at 100, going back to 0 gives 50 again.
    for (int risen : {10, -20, 90, 0}) {
        person.MoveTo({spin, kBetween - TPoint{0, risen}});
        EXPECT_EQ(spin->Value(), std::min(50 + risen, 100));
    }
}

constexpr int Time(int hours, int minutes, int seconds, int fraction = 0)
{
    // Milliseconds: Time(0, 5, 30, 500) is 330500. The highest time used here, 99:59:59.999, is
    // 359999999 and fits an int.
    return ((hours * 60 + minutes) * 60 + seconds) * 1000 + fraction;
}

TEST_F(Fields, TimesCarryFromPartToPart)
{
    auto* const spin = AddField<TKVZMaskSpin>();
    struct {
        timeFormat format;
        TKVZMaskSpinSelection part;
        int from;
        TPoint arrow;
        int to;
    } const cases[] = {
        {hhmmsszzz, kFraction, Time(0, 0, 59, 999), kUp, Time(0, 1, 0)},
        {hhmmsszzz, kFraction, Time(0, 1, 0), kDown, Time(0, 0, 59, 999)},
        {hhmmsszzz, kFraction, Time(99, 59, 59, 999), kUp, Time(99, 59, 59, 999)},
        {hhmmsszz, kFraction, Time(0, 0, 0, 457), kUp, Time(0, 0, 0, 460)},
        {hhmmss, kSeconds, Time(0, 59, 59), kUp, Time(1, 0, 0)},
        {hhmmss, kHours, Time(0, 59, 59), kDown, 0},
    };
    // A step from 59.999 carries into the minutes and back again, and the highest time stays put.
    // With two digits a step goes to the next whole hundredth, 457 to 460. An hour less than
    // 0:59:59 stops at 0 and does not keep the minutes.
    for (auto c : cases) {
        spin->Format = c.format;
        spin->SetValue(c.from);
        spin->SetSelection(c.part);
        person.Click({spin, c.arrow});
        EXPECT_EQ(spin->GetValue(), c.to) << c.from;
        EXPECT_EQ(spin->Selection(), c.part);
    }
}

TEST_F(Fields, ProgramsStepThePartsOfATime)
{
    auto* const spin = AddField<TKVZMaskSpin>();
    spin->SetSelection(kMinutes);
    spin->IncrementMSec(1500);
    spin->IncrementSec(59);
    spin->IncrementMin(-2);
    spin->IncrementHour(3);
    EXPECT_EQ(spin->GetValue(), Time(3, 0, 0));
    spin->IncrementMin(-90);
    spin->Format = hhmmssz;
    // With one digit a count is a tenth, so 3 gives .3; in hhmmss below it is a thousandth, and
    // 2500 adds two seconds and a half.
    spin->IncrementMSec(3);
    EXPECT_EQ(spin->Text(), "00:00:00.3");
    EXPECT_EQ(spin->Selection(), kFraction);
    spin->Format = hhmmss;
    spin->IncrementMSec(2500);
    EXPECT_EQ(spin->Text(), "00:00:02");
}

TEST_F(Fields, TimesStopAtTheirLimits)
{
    auto* const spin = AddField<TKVZMaskSpin>();
    spin->SetRestMSecPar(Time(0, 5, 30, 500));
    for (auto part : {kMinutes, kSeconds, kFraction}) {
        spin->SetSelection(part);
        Hold(spin, kUp, 60000);
        person.Release();
    }
    EXPECT_EQ(spin->GetValue(), Time(0, 5, 30, 500));
    spin->SetRestMSecPar(Time(0, 5, 0));
    spin->SetValue(Time(0, 4, 59, 999));
    spin->SetSelection(kFraction);
    Hold(spin, kUp, 60000);
    person.Release();
    EXPECT_EQ(spin->GetValue(), Time(0, 5, 0));
    spin->SetValue(Time(0, 5, 30, 200)); // seconds have no limit of their own
    spin->IncrementMSec(-1);
    EXPECT_EQ(spin->GetValue(), Time(0, 5, 30, 199));
    // A time that was set beyond the limit is stepped until it is carried.
    spin->Format = hhmmssz;
    spin->SetRestMSecPar(Time(0, 0, 58));
    spin->SetValue(Time(0, 0, 59, 800));
    // 59.800 plus a tenth is 59.900, still within its second and left alone. The next tenth
    // carries into the seconds, and there the limit of 58 takes hold.
    for (int expected : {Time(0, 0, 59, 900), Time(0, 0, 58), Time(0, 0, 58)}) {
        spin->IncrementMSec(1);
        EXPECT_EQ(spin->GetValue(), expected);
    }
    spin->Format = hhmmsszzz;
    spin->SetValue(Time(0, 5, 0));
    spin->MaxValue = Time(0, 1, 0);
    EXPECT_EQ(spin->Text(), "00:01:00.000");
    spin->MinValue = Time(0, 0, 30);
    spin->MaxValue = Time(0, 0, 10);
    EXPECT_EQ(spin->Text(), "00:00:30.000") << "neither bound moves the other one";
}

TEST_F(Fields, TimesAreTyped)
{
    auto* const spin = AddField<TKVZMaskSpin>();
    int changes = 0;
    spin->OnChange = [&](TComponent*) { changes++; };
    // This place lies in the hours, which the click selects whole. Each typed digit is one change,
    // and after the second the minutes are next.
    person.Click({spin, {8, 12}});
    EXPECT_EQ(spin->SelText(), "00");
    person.Type("12");
    EXPECT_EQ(spin->GetValue(), Time(12, 0, 0));
    EXPECT_EQ(changes, 2);
    person.Type("7"); // no minute begins so
    EXPECT_EQ(spin->Text(), "12:00:00.000");
}

TEST_F(Fields, ATimeThatIsOnlyBegunMayLieOutOfItsRange)
{
    auto* const spin = AddField<TKVZMaskSpin>();
    Person::Spot const seconds(spin, {40, 12}), up(spin, kUp);
    spin->MinValue = Time(0, 0, 5);
    struct {
        std::function<void()> next;
        const char* shown;
    } const cases[] = {
        {[&] { person.Type("9"); }, "00:00:09.500"},
        {[&] { spin->SetSelection(kSeconds), person.Type("7"); }, "00:00:00.500"}, // not 70
        {[&] { person.Click(seconds); }, "00:00:05.000"},
        {[&] { person.Click(up); }, "00:00:06.000"},
        {[&] { form.SetActiveControl(nullptr); }, "00:00:05.000"},
    };
    for (auto& c : cases) {
        spin->SetValue(Time(0, 0, 12, 500));
        spin->SetFocus();
        spin->SetSelection(kSeconds);
        // A first digit 0 turns 12.500 into 00.500, below the minimum of 5 s. GetValue already
        // answers the limited time while the text waits for the second digit. Typing 9 completes
        // it to 09.500; a click, an arrow or leaving settles it at 05.000, from which the arrow
        // goes on to 06.000.
        person.Type("0");
        EXPECT_EQ(spin->GetValue(), Time(0, 0, 5));
        c.next();
        EXPECT_EQ(spin->Text(), c.shown);
    }
}

}
}
