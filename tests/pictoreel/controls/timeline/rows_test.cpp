/*
 * Checks how a timeline's rows, single tracks and groups of tracks, are ordered, placed, scrolled,
 * drawn and given header controls. Tests write rows as short strings: Fill builds the timeline
 * from one, the test acts through the timeline's methods or a simulated person with a mouse, and
 * Order turns the result back into such a string. Row, Line and Group find a row by its one-letter
 * caption, so Fill has to come first. Unless a test sets other sizes, the sums rest on tracks of
 * 50 pixels, groups of 20 and a view 300 high.
 */
#include "desk.h"

namespace pictoreel {
namespace {

class Rows : public TimelineDesk {
protected:
    // As "a G(b c) d".
    void Fill(std::string_view rows)
    {
        timeline->Clear();
        TKIVLineGroup3* group = nullptr;
        // A capital opens a group that takes the small letters after it, until ')' or the next
        // capital. With none open, a null group puts the line at the top level. '(' has no branch
        // and is skipped.
        for (char const letter : rows)
            if (std::isupper(letter))
                (group = timeline->AddGroup())->SetCaption({letter});
            else if (std::islower(letter))
                timeline->AddLine(group)->SetCaption({letter});
            else if (letter == ')')
                group = nullptr;
    }

    std::string Order() const
    {
        std::string order;
        TKIVLineGroup3* open = nullptr;
        for (int i = 0; i < timeline->GetItemCount(); i++) {
            TKIVBaseLine3* const row = timeline->GetItems(i);
            auto* const line = dynamic_cast<TKIVLine3*>(row);
            // The bracket closes before the first row that is no line of the open group: in
            // "G(d)b" that is b. A group at the very end is closed by the return below.
            if (open && (!line || line->Group() != open))
                order += ")", open = nullptr;
            order += row->Caption();
            if (!line)
                order += "(", open = static_cast<TKIVLineGroup3*>(row);
        }
        return order + (open ? ")" : "");
    }

    // Gives the first row with that caption, so in "aaaaaG(bbb)" the name a means the topmost one,
    // and null if there is none. Line and Group also give null for a row of the other kind.
    TKIVBaseLine3* Row(char name) const
    {
        for (int i = 0; i < timeline->GetItemCount(); i++)
            if (timeline->GetItems(i)->Caption() == std::string{name})
                return timeline->GetItems(i);
        return nullptr;
    }
    TKIVLine3* Line(char name) const { return dynamic_cast<TKIVLine3*>(Row(name)); }
    TKIVLineGroup3* Group(char name) const { return dynamic_cast<TKIVLineGroup3*>(Row(name)); }

    // On a row's header: at its left, where groups are taken by their grip, or further in.
    TPoint Header(char name, bool grip = false) const { return {grip ? 18 : 60, At(0, Row(name)).y}; }
};

// An index counts places with the moved row already taken out: a moved to 2 in "abc" leaves "bc"
// and goes behind c. At the top level a group is one place together with its lines, so a line
// inserted at 2 in "aG(de)b" comes after the group. Index 9 is past the end and means the last
// place.
TEST_F(Rows, MoveByTheProgram)
{
    struct {
        const char* before;
        // Looks its rows up when it is called, because they exist only after the Fill in the loop.
        std::function<void()> move;
        const char* after;
    } const moves[] = {
        {"abc", [&] { timeline->MoveLine(Line('a'), nullptr, 2); }, "bca"},
        {"abG(de)", [&] { timeline->MoveLine(Line('a'), Group('G'), 1); }, "bG(dae)"},
        {"G(de)b", [&] { timeline->MoveLine(Line('d'), nullptr, 9); }, "G(e)bd"},
        {"G(def)", [&] { timeline->MoveLine(Line('f'), 0); }, "G(fde)"},
        {"aG(de)b", [&] { EXPECT_EQ(timeline->AddLineToGroup(0, 0), 0); }, "G(dea)b"},
        {"aG(de)b", [&] { EXPECT_EQ(timeline->AddLineToGroup(0, 1), -1); }, "aG(de)b"},
        {"aG(de)b", [&] { timeline->MoveLine(Line('d'), -1, 0); }, "daG(e)b"},
        {"aG(de)b", [&] { timeline->MoveGroup(Group('G'), 0); }, "G(de)ab"},
        {"G(de)H(f)b", [&] { timeline->MoveGroup(Group('G'), 1); }, "H(f)G(de)b"},
        {"aG(de)b", [&] { timeline->DeleteGroup(Group('G'), false); }, "adeb"},
        {"aG(de)b", [&] { timeline->DeleteGroup(Group('G'), true); }, "ab"},
        {"aG(de)b", [&] { timeline->InsertLine(nullptr, 2)->SetCaption("n"); }, "aG(de)nb"},
    };
    for (auto& move : moves) {
        Fill(move.before);
        move.move();
        EXPECT_EQ(Order(), move.after) << move.before;
    }
}

// Within one level a line takes the place of the row it is dropped on, so a dropped on c ends
// behind it. From another level it lands before that row: a on e in "aG(de)" gives "G(dae)". A
// group's grip takes the line in at the front. Groups move with their lines, and one dropped on
// its own line stays.
TEST_F(Rows, MoveByTheirHeaders)
{
    // New rows take this height when they are made, so it is set before Fill.
    timeline->SetLineHeight(30);
    struct {
        const char* before;
        char row, target;
        bool grip;
        const char* after;
    } const drags[] = {
        {"abc", 'a', 'c', false, "bca"},
        {"abc", 'c', 'a', false, "cab"},
        {"aG(de)", 'a', 'e', false, "G(dae)"},
        {"aG(de)", 'a', 'G', true, "G(ade)"},
        {"aG(de)b", 'b', 'G', false, "abG(de)"},
        {"G(de)b", 'd', 'b', false, "G(e)db"},
        {"G(de)H(f)b", 'G', 'b', false, "H(f)G(de)b"},
        {"G(de)H(f)b", 'G', 'e', false, "G(de)H(f)b"},
        {"G(de)H(f)b", 'H', 'd', false, "H(f)G(de)b"},
    };
    for (auto& drag : drags) {
        Fill(drag.before);
        Pause();
        person.Drag(Header(drag.row), Header(drag.target, drag.grip));
        EXPECT_EQ(Order(), drag.after) << drag.before << " " << drag.row << " to " << drag.target;
    }
}

TEST_F(Rows, StandBelowEachOther)
{
    Fill("G(de)abcfg");
    timeline->SetFixedLines(1);
    // The one fixed place holds all of G with d and e, 120 pixels. Only the rows after it scroll,
    // so a goes from 120 to 60 while e stays at 70.
    timeline->ScrollRows(60);
    auto const tops = [&](std::string_view rows) {
        std::vector<int> tops;
        for (char const row : rows)
            tops.push_back(Row(row)->DrawRect().top);
        return tops;
    };
    EXPECT_THAT(tops("Gdeab"), ElementsAre(0, 20, 70, 60, 110));
    // Without e the rows are 320 high and can scroll by 20 at most. The earlier 60 is cut to that,
    // so a, which starts at 70, stands at 50.
    timeline->DeleteLine(Line('e'));
    EXPECT_THAT(tops("Gdab"), ElementsAre(0, 20, 50, 100)) << "the last row stays at the bottom";

    Group('G')->ExpandCollapse(false);
    EXPECT_THAT(tops("Ga"), ElementsAre(0, 20));
    EXPECT_TRUE(Line('d')->DrawRect().Empty());
    Group('G')->SetVisible(false);
    EXPECT_THAT(tops("a"), ElementsAre(0));
    // The lines come back although their group is still hidden and collapsed.
    Group('G')->SetHideLineIfHideGroup(false);
    EXPECT_THAT(tops("da"), ElementsAre(0, 50));

    Line('a')->SetHeight(70);
    timeline->SetLineHeight(40);
    timeline->SetLineHeight(-5);
    EXPECT_THAT(tops("dab"), ElementsAre(0, 50, 120)) << "rows keep their heights";
    EXPECT_EQ(timeline->AddLine()->Height(), 40) << "new ones take the timeline's";
}

TEST_F(Rows, GroupsComeIntoSightWithTheirTracks)
{
    struct {
        const char* rows;
        bool open;
        int top; // of the group, in 300 pixels
    } const cases[] = {
        {"aaaaaG(bbb)", true, 130}, {"aaaaaG(bbb)a", false, 250}, // it was seen already
        {"aaaaaG(bbbbbbb)", true, 0}, // there is no room for all
    };
    for (auto& c : cases) {
        Fill(c.rows);
        Group('G')->ExpandCollapse(c.open);
        timeline->ScrollRows(-1000);
        // Scrolls no further than it must. In the first case the group's lines end at 250 + 20 +
        // 150 = 420; bringing that up to 300 takes the group from 250 to 130. Seven lines need 370
        // pixels, more than there are, so the group itself goes to the top.
        Group('G')->MakeVisible();
        EXPECT_EQ(Group('G')->DrawRect().top, c.top) << c.rows;
    }
}

TEST_F(Rows, ScrollBarsComeWhenTheyAreNeeded)
{
    Fill("ab");
    auto const room = [&] { return timeline->Area().Bounds(); };
    EXPECT_EQ(room(), (TRect{0, 25, 1000, 325}));
    // Eight rows need 400 pixels, so a vertical bar takes 17 from the width, and the ruler gives
    // way too. Half the range in view later brings a horizontal one.
    Fill("abcdefgh");
    EXPECT_EQ(room(), (TRect{0, 25, 983, 325}));
    EXPECT_EQ(ruler->Bounds(), (TRect{100, 0, 983, 25}));
    ruler->SetViewRange(0, 4500);
    EXPECT_EQ(room(), (TRect{0, 25, 983, 308}));

    EXPECT_EQ(timeline->GetVSmallChange(), 5);
    person.Click(TPoint{992, 300}); // the lower arrow
    EXPECT_EQ(Row('a')->DrawRect().top, -5);
    // One step is a twentieth of the view: 4500 / 20 = 225.
    person.Click(TPoint{975, 316}); // the right one
    EXPECT_EQ(ruler->StartView(), 225);
    EXPECT_EQ(ruler->EndView(), 4725);
    timeline->ShowHScrol = svHide;
    timeline->ShowVScrol = svHide;
    EXPECT_EQ(room(), (TRect{0, 25, 1000, 325}));
    EXPECT_EQ(timeline->GetVSmallChange(), 0);
}

TEST_F(Rows, ScrollWithTheirTextsAndButtons)
{
    Fill("G(abcdefg)");
    auto const headers = [&](int top) {
        TBitmap seen(100, 60);
        TCanvas(seen).Copy(0, 0, form->Compose(), TRect::At({0, timeline->Area().Top() + top}, {100, 60}));
        return seen;
    };
    // Taken 8 pixels down before the scroll and at the top after it, the pictures match only if
    // captions and buttons move exactly as far as the rows.
    TBitmap const before = headers(8);
    timeline->ScrollRows(8);
    EXPECT_EQ(headers(0), before);
}

TEST_F(Rows, LeaveTheWheelToTheFormWhenNothingScrolls)
{
    int turns = 0;
    form->OnMouseWheel = [&](auto...) { turns++; };
    Fill("ab");
    person.TurnWheel(At(0, Row('a')), -1);
    EXPECT_GT(std::exchange(turns, 0), 0);
    Fill("abcdefgh");
    person.TurnWheel(At(0, Row('a')), -1);
    EXPECT_EQ(turns, 0);
    EXPECT_EQ(Row('a')->DrawRect().top, -10);
}

TEST_F(Rows, AreSeenAsFarAsTheyAreInView)
{
    Fill("abcdefgh");
    TKIVSelection3* const clip = AddClip(Line('b'), 0, 2000);
    ruler->SetViewRange(1000, 9000);
    EXPECT_EQ(clip->GetItemRect(false).left, 100);
    EXPECT_LT(clip->GetItemRect().left, 100);
    EXPECT_FALSE(Row('h')->IsVisible());
    // h ends at 400, so showing it scrolls by at least 100, and b with its clip, which ends at
    // 100, leaves the view.
    Row('h')->MakeVisible();
    EXPECT_TRUE(Row('h')->IsVisible());
    EXPECT_FALSE(clip->IsVisible());
}

TEST_F(Rows, HeadersHoldControls)
{
    Fill("abcdefgh");
    timeline->SetFixedLines(1);
    auto* const button = new TWinControl(form);
    button->SetBounds(60, 10, 80, 20);
    Line('c')->AddControl(button);
    EXPECT_EQ(button->Bounds(), (TRect{60, 110, 100, 130})) << "the header ends it";
    // c goes up to 30 and its button to 40..60. The fixed row a covers everything down to 50,
    // which leaves the button's lower 10 pixels.
    timeline->ScrollRows(70);
    EXPECT_EQ(button->Region(), TRegion({0, 10, 40, 20})) << "the row that stays hides some of it";
    timeline->ScrollRows(30);
    EXPECT_FALSE(button->Visible());
    Line('c')->SetVisible(false);
    EXPECT_FALSE(button->Visible());
    Line('c')->SetVisible(true);
    timeline->ScrollRows(-100);
    button->SetFocus();
    EXPECT_TRUE(button->Focused());
    // With false the button is let go but not deleted, so it can still be asked for its parent.
    // The timeline gets the next key.
    Line('c')->ClearControls(false);
    EXPECT_EQ(button->Parent(), nullptr);
    int keys = 0;
    timeline->OnWMChar = [&](auto...) { keys++; };
    person.Key(VK_DELETE);
    EXPECT_EQ(keys, 1);
}

TEST_F(Rows, HeaderControlsFollowTheirTrack)
{
    Fill("ab");
    std::vector<TWinControl*> buttons;
    for (int i = 0; i < 3; i++) {
        buttons.push_back(new TWinControl(form));
        buttons.back()->SetBounds(20 * i, 10, 20, 20);
        Line('a')->AddControl(buttons.back());
    }
    // Enabled is asked first, so '+' says nothing about being visible; only among disabled buttons
    // do '-' and '.' tell shown from hidden.
    auto const states = [&] {
        std::string states;
        for (TWinControl* button : buttons)
            states += button->Enabled() ? '+' : button->Visible() ? '-' : '.';
        return states;
    };
    buttons[1]->SetEnabled(false);
    timeline->HeadWidth = 90;
    EXPECT_EQ(states(), "+-+");
    Line('a')->SetEnabled(false);
    EXPECT_EQ(states(), "---");
    Line('a')->SetEnabled(true);
    EXPECT_EQ(states(), "+-+") << "what the program disabled stays so";
    buttons[1]->SetVisible(false);
    timeline->HeadWidth = 100;
    EXPECT_EQ(states(), "+.+") << "and what it hid";

    timeline->HeadWidth = 10;
    Line('a')->SetEnabled(false);
    // The button changes tracks while its old one is disabled and the header is too narrow for it.
    // Neither may stick: on b, which starts at 50, it is enabled and 20 pixels wide again.
    Line('b')->AddControl(buttons[0]);
    timeline->HeadWidth = 100;
    EXPECT_TRUE(buttons[0]->Enabled()) << "on another track it follows that one";
    EXPECT_EQ(buttons[0]->Bounds(), (TRect{0, 60, 20, 80}));
    delete buttons[2];
    // buttons[0] has gone to the other track, yet buttons[1] does not move up to number 0.
    EXPECT_EQ(Line('a')->GetControl(1), buttons[1]) << "the others keep their places";
    // Deletes what is still on this track. The vector keeps the old pointers, so states() must not
    // be called from here on.
    Line('a')->ClearControls(true);
    EXPECT_EQ(Line('b')->GetControl(0), buttons[0]);
}

TEST_F(Rows, HeadersGrowWithTheirControls)
{
    Fill("G(a)");
    timeline->HeadStyle = lhtAuto;
    auto* const button = new TWinControl(form);
    button->SetBounds(60, 10, 80, 20);
    Line('a')->AddControl(button);
    EXPECT_EQ(button->Bounds().right, 145) << "indented as its track is";
    EXPECT_EQ(timeline->HeadWidth, 145);
    Line('a')->SetControlPos(0, 60, 10, 100, 20);
    EXPECT_EQ(timeline->HeadWidth, 165);
}

TEST_F(Rows, HaveFontsOfTheirOwn)
{
    Fill("G(a)");
    TFont red = TFont().With(clRed);
    // Smoothed letters would blend into the background, and the search below wants pure red.
    red.smooth = false;
    Group('G')->SetFont(red);
    auto const is_red = [&](char row) {
        TRect const place = Row(row)->GetItemRect();
        TBitmap const seen = form->Compose();
        for (int y = place.top; y < place.bottom; y++)
            for (int x = place.left; x < place.right; x++)
                if (seen.Pixel(x, y) == 0xFFFF0000)
                    return true;
        return false;
    };
    EXPECT_TRUE(is_red('G'));
    EXPECT_FALSE(is_red('a'));
}

TEST_F(Rows, KnowTheirCurrentClip)
{
    Fill("ab");
    TKIVLine3* const line = Line('a');
    TKIVSelection3* const first = AddClip(line, 0, 1000);
    TKIVSelection3* const second = AddClip(line, 1000, 2000);
    AddClip(line, 2000, 3000);
    timeline->Select(second);
    // The three moves give first, third, second; then second, first, third; then first, second,
    // third. The track remembers the clip and not its number, so second stays the current one.
    line->MoveSelection(1, 2);
    EXPECT_EQ(line->SelectedSelection(), second);
    timeline->MoveSelection(second, line, 0);
    EXPECT_EQ(line->GetSelection(0), second);
    timeline->MoveSelection(first, line, 0);
    EXPECT_EQ(line->SelectedSelection(), second);
    EXPECT_EQ(timeline->GetSelectSelection(), second);

    int told = 0;
    timeline->OnSelectItem = [&](auto...) { told++; };
    second->SetSelected(false);
    EXPECT_EQ(timeline->GetSelectSelection(), nullptr);
    EXPECT_EQ(timeline->GetActivedLine(), line) << "the track stays selected";
    EXPECT_EQ(told, 0);
    second->SetSelected(true);

    // The caller owns the clip now, so the pointer stays good. The timeline has nothing selected,
    // while the track falls back to the clip before it.
    auto taken = line->TakeSelection(second->Index());
    EXPECT_EQ(timeline->GetSelectSelection(), nullptr);
    EXPECT_EQ(line->SelectedSelection(), first);
    Line('b')->InsertSelection(0, std::move(taken));
    EXPECT_FALSE(second->Selected());
}

TEST_F(Rows, AHandlerDrawsAnItemItself)
{
    Fill("abcdefgh");
    AddClip(Line('a'), 1000, 3000);
    timeline->ScrollRows(10);
    TRect whole, seen;
    timeline->OnBeginDraw = [&](auto, TKIVDrawItem3* item, TCanvas& canvas, const TRect& rect, bool& accept) {
        if (!dynamic_cast<TKIVSelection3*>(item))
            return;
        accept = false;
        canvas.FillRect(rect, clFuchsia);
        whole = rect;
        seen = canvas.Clip();
    };
    timeline->FullRedrawLines();
    TPoint const clip = At(2000, Line('a'));
    EXPECT_EQ(form->Compose().Pixel(clip.x, clip.y), 0xFFFF00FF);
    // The clip is about 196 pixels wide, 2000 of 9000 units on 883 pixels, so 150 from its middle
    // is past its end.
    EXPECT_NE(form->Compose().Pixel(clip.x + 150, clip.y), 0xFFFF00FF);
    EXPECT_EQ(whole.Height(), 45);
    EXPECT_EQ(seen, (TRect{0, 8, whole.right, 45}));
}

}
}
