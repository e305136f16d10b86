/*
 * Checks a control with three pages, A to C, as tabs are clicked, keys are pressed and the program
 * itself chooses pages. Shown() gives the letter of the visible page and checks on each call that
 * it is the active one, so a test can follow its steps with it. The fixture also counts the calls
 * of OnChange, which tells choices of the user from those of the program.
 */
#include "desk.h"

#include "platform/ui/widgets/page_control.h"

namespace ui {
namespace {

class PageControl : public Desk {
protected:
    PageControl()
    {
        for (auto& page : pages) {
            page = new TTabSheet(&form);
            // Braces make a string of these two characters; parentheses would repeat one of them.
            page->Caption = std::string{'&', static_cast<char>('A' + (&page - pages))};
            page->SetParent(control);
        }
        control->OnChange = [this](TComponent*) { changes++; };
    }
    // Counts the tabs on show, not the pages: with the tab of A hidden, Tab(0) is that of B. The
    // place is worked out anew on each call, as tabs move.
    Person::Spot Tab(int tab) const { return {control, control->GetTabRect(tab).Centre()}; }
    // The visible page, which must be the active one.
    std::string Shown() const
    {
        std::string shown;
        for (TTabSheet* page : control->Pages())
            if (page->Visible())
                shown += page->Caption->substr(1);
        EXPECT_EQ(shown, control->ActivePage() ? control->ActivePage()->Caption->substr(1) : "");
        return shown;
    }

    TPageControl* const control = Add<TPageControl>(&form, {10, 10, 310, 210});
    TTabSheet* pages[3];
    int changes = 0;
};

TEST_F(PageControl, TheUserChoosesAPage)
{
    EXPECT_EQ(Shown(), "A");
    TRect const area = pages[0]->Bounds();
    EXPECT_GE(area.top, control->GetTabRect(0).bottom);

    person.Click(Tab(2));
    EXPECT_EQ(Shown(), "C");
    EXPECT_EQ(pages[2]->Bounds(), area);
    person.Key(VK_RIGHT);
    EXPECT_EQ(Shown(), "A");
    person.Key('B', ssAlt);
    EXPECT_EQ(Shown(), "B");
    Add(pages[1], {0, 0, 20, 20})->SetFocus();
    person.Key(VK_TAB, {ssCtrl, ssShift});
    EXPECT_EQ(Shown(), "A");
    EXPECT_TRUE(control->Focused());
    // The click, the right arrow, Alt+B and Ctrl+Shift+Tab made one change each.
    EXPECT_EQ(changes, 4);

    control->OnChanging = [](TComponent*, bool& allow) { allow = false; };
    person.Click(Tab(1));
    EXPECT_EQ(Shown(), "A");
    // The program's own choice can't be refused by OnChanging, nor is it reported to OnChange.
    control->SetActivePage(pages[1]);
    EXPECT_EQ(Shown(), "B");
    EXPECT_EQ(changes, 4);
}

TEST_F(PageControl, AFieldMayDeletePagesWhenAClickOnATabLeavesIt)
{
    auto* const field = Add(&form, {10, 220, 50, 240});
    field->SetFocus();
    // The field loses the focus in the midst of the click, and the tabs shift: C goes from index 2
    // to 1 and must still be the one chosen.
    field->OnExit = [this](TComponent*) { delete pages[0]; };
    person.Click(Tab(2));
    EXPECT_EQ(Shown(), "C");
    field->SetFocus();
    field->OnExit = [this](TComponent*) { delete pages[1]; };
    person.Click(Tab(0));
    EXPECT_EQ(Shown(), "C") << "the page that was clicked is gone";
}

TEST_F(PageControl, OnlyTheActivePageIsSeen)
{
    pages[2]->Show();
    EXPECT_EQ(Shown(), "C");
    pages[1]->TabVisible = false;
    pages[1]->Show();
    EXPECT_EQ(Shown(), "C") << "without a tab it can't be chosen";
    pages[0]->OnResize = [this](TComponent*) { control->SetActivePage(pages[2]); };
    // The height changes while A is hidden, so that showing A can resize it and its handler
    // chooses C before A is fully shown.
    control->SetHeight(300);
    pages[0]->Show();
    EXPECT_EQ(Shown(), "C") << "its handler goes back";
}

TEST_F(PageControl, TabsBeyondItsWidthAreReached)
{
    control->TabWidth = 200;
    person.Key(VK_TAB);
    person.Key(VK_TAB, ssCtrl);
    EXPECT_EQ(Shown(), "B");
    // Three tabs of 200 don't fit into 300, so reaching B, which would end at 400, scrolls A
    // partly out.
    EXPECT_EQ(control->GetTabRect(1).left, control->GetTabRect(0).right);
    EXPECT_LT(control->GetTabRect(0).left, 0);

    // Here, 8 pixels from the right edge, a click scrolls the tabs forward.
    Person::Spot const forward(control, {292, control->GetTabRect(1).bottom - 8});
    person.Click(forward);
    person.Click(forward);
    person.Click(Tab(2));
    EXPECT_EQ(Shown(), "C");
    control->SetWidth(700);
    EXPECT_GT(control->GetTabRect(0).left, 0);
}

TEST_F(PageControl, TabsStandOnAnyEdge)
{
    TRect const whole{0, 0, 300, 200};
    control->SetFocus();
    for (TTabPosition position : {tpTop, tpBottom, tpLeft, tpRight}) {
        bool const across = position == tpTop || position == tpBottom;
        control->TabPosition = position;
        // Only two of them find room.
        control->TabWidth = across ? 120 : 0;
        control->TabHeight = across ? 0 : 80;
        // Begins and ends with page 0 active, so each edge starts alike; the third step goes round
        // from the last tab to the first.
        for (int active : {1, 2, 0}) {
            person.Key(across ? VK_RIGHT : VK_DOWN);
            EXPECT_EQ(control->ActivePage(), pages[active]);
            TRect const tab = control->GetTabRect(active);
            EXPECT_EQ(tab & whole, tab) << position << active;
            EXPECT_TRUE((tab & pages[active]->Bounds()).Empty()) << position << active;
        }
    }
}

TEST_F(PageControl, FurtherRowsTakeWhatFindsNoRoom)
{
    // Two tabs of 140 fill 280 of the 300 pixels, so the third needs another row.
    control->TabWidth = 140;
    control->MultiLine = true;
    for (int tab : {2, 0, 1}) {
        person.Click(Tab(tab));
        EXPECT_EQ(Shown(), std::string(1, static_cast<char>('A' + tab)));
        // Its row is the one next to the page.
        for (int other : {0, 1, 2})
            EXPECT_LE(control->GetTabRect(other).bottom, control->GetTabRect(tab).bottom);
        EXPECT_GE(pages[tab]->Top(), control->GetTabRect(tab).bottom);
    }
}

TEST_F(PageControl, AHandlerChoosesThePictures)
{
    auto* const images = new TImageList(&form, 10, 10);
    images->Add(TBitmap(10, 10));
    control->Images = images;
    // Measured with the list already set, so only the picture the handler gives can widen the tab.
    int const width = control->GetTabRect(1).Width();
    control->OnGetImageIndex = [](TComponent*, int tab, int& image) { image = tab == 1 ? 0 : image; };
    EXPECT_GT(control->GetTabRect(1).Width(), width);
    EXPECT_EQ(control->GetTabRect(2).Width(), control->GetTabRect(0).Width());
}

TEST_F(PageControl, APageWithoutTabGivesWayToItsNeighbour)
{
    pages[0]->TabVisible = false;
    EXPECT_EQ(Shown(), "B");
    person.Click(Tab(1));
    EXPECT_EQ(Shown(), "C");
    delete pages[2];
    EXPECT_EQ(Shown(), "B");
    pages[1]->TabVisible = false;
    EXPECT_EQ(Shown(), "");
    // Drawing must cope with no page being active.
    form.Compose();
    pages[0]->TabVisible = true;
    EXPECT_EQ(Shown(), "A");
}

}
}
