/*
 * Drives a strip of tabs, a page control and a tab control on a form, mostly by the clicks and
 * keys of a simulated person. The tests of the strip compare the places and sizes of tabs; those
 * of the tab control follow pages as they are shown and hidden, using a log that keeps the order
 * of events. The index of a page counts all pages, that of a tab only those whose tab is visible,
 * and several tests hide a tab to tell the two apart. Handlers that refuse, choose again, throw or
 * delete come last.
 */
#include "../../controls/skinned_desk.h"
#include "disctorch/kvz/lists/tabs/kvzpagecontrol.h"
#include "disctorch/kvz/lists/tabs/kvztabcontrol.h"
#include "platform/ui/widgets/edit.h"
#include "tests/support/drawn.h"

#include <functional>

namespace disctorch {
namespace {

using namespace ui;

class TabSetTest : public Desk {
protected:
    void AddTabs(int count)
    {
        for (int i = 0; i < count; i++)
            tabs->Tabs.Add("tab " + std::to_string(i));
    }
    // The place is worked out at the time of the call, so it must be asked for again after the
    // tabs have scrolled or turned.
    Person::Spot Tab(int index) { return {tabs, tabs->ItemRect(index).Centre()}; }

    TKVZTabSet* const tabs = Add<TKVZTabSet>(&form, {0, 0, 200, 30});
};

TEST_F(TabSetTest, APressSelectsUnlessItIsRefused)
{
    AddTabs(3);
    for (TKVZTabSetDirection direction : {tsdBottom, tsdTop, tsdLeft, tsdRight}) {
        // Relies on tsdBottom and tsdTop standing before tsdLeft in the enumeration. Upright
        // strips swap width and height.
        bool const across = direction < tsdLeft;
        tabs->SetBounds(0, 0, across ? 200 : 30, across ? 30 : 200);
        tabs->Direction = direction;
        // This order makes every click a change, also from one direction to the next, and leaves
        // tab 1 selected for the refusal below.
        for (int index : {2, 0, 1}) {
            person.Click(Tab(index));
            EXPECT_EQ(tabs->TabIndex(), index);
        }
    }
    int asked = -1;
    tabs->OnChange = [&](auto, int index, bool& allow) { asked = index, allow = false; };
    person.Click(Tab(2));
    EXPECT_EQ(asked, 2);
    EXPECT_EQ(tabs->TabIndex(), 1);
    // But the selected tab may always move.
    tabs->Tabs.Insert(0, "new");
    EXPECT_EQ(tabs->TabIndex(), 2);
    tabs->OnChange = nullptr;
    tabs->SetTabIndex(99);
    // Four tabs are there by now, so 99 is held to the last one, 3. Any negative index tested here
    // ends as -1, no tab.
    EXPECT_EQ(tabs->TabIndex(), 3);
    tabs->SetTabIndex(-7);
    EXPECT_EQ(tabs->TabIndex(), -1);
}

TEST_F(TabSetTest, WhatFindsNoRoomIsScrolledTo)
{
    AddTabs(10);
    EXPECT_GT(tabs->ItemRect(9).left, 200);
    Person::Spot const back(tabs, {180, 10});
    Person::Spot const forward(tabs, {190, 10});
    // There are more presses than tabs; those beyond the end must do nothing.
    for (int i = 0; i < 20; i++)
        person.Click(forward);
    EXPECT_LE(tabs->ItemRect(9).right, 200);
    // The last tab ends close to the buttons: scrolling stops as soon as it is in sight. The
    // presses on the buttons select nothing.
    EXPECT_GT(tabs->ItemRect(9).right, 140);
    EXPECT_EQ(tabs->TabIndex(), -1);
    // A press that leaves the button does nothing.
    int const left = tabs->ItemRect(9).left;
    person.Drag(back, {tabs, {100, 10}});
    EXPECT_EQ(tabs->ItemRect(9).left, left);
    for (int i = 0; i < 20; i++)
        person.Click(back);
    EXPECT_EQ(tabs->ItemRect(0).left, 5);
}

TEST_F(TabSetTest, ShowsNewTabsOnceItIsUpdated)
{
    AddTabs(1);
    TBitmap const before = form.Compose();
    // Until EndUpdate neither the picture nor the layout follows the changes, so the tab at 400
    // has an empty rectangle although it can be selected already.
    tabs->BeginUpdate();
    tabs->Tabs.Put(0, "another");
    AddTabs(500);
    tabs->SetTabIndex(400);
    EXPECT_EQ(form.Compose(), before);
    EXPECT_TRUE(tabs->ItemRect(400).Empty());
    tabs->EndUpdate();
    EXPECT_FALSE(tabs->ItemRect(400).Empty());
}

TEST_F(TabSetTest, StandOnTwoLines)
{
    // The two lines run along the edge on which the tabs stand, here the upper one at rows 0 and
    // 1. With tsdTop they lie on the lower edge, at rows 28 and 29.
    EXPECT_EQ(form.Compose().Pixel(100, 0), 0xFF808080);
    EXPECT_EQ(form.Compose().Pixel(100, 1), 0xFF404040);
    tabs->Direction = tsdTop;
    EXPECT_EQ(form.Compose().Pixel(100, 29), 0xFFFFFFFF);
    EXPECT_EQ(form.Compose().Pixel(100, 28), 0xFFD4D0C8);
}

TEST_F(TabSetTest, TabsAreAsDeepAsTheirText)
{
    AddTabs(1);
    EXPECT_EQ(tabs->ItemRect(0).Height(), 17);
    tabs->Font = TFont{"Tahoma", -26, {}};
    EXPECT_GT(tabs->ItemRect(0).Height(), 30);
    // On an upright strip the depth of a tab is its width.
    tabs->Direction = tsdLeft;
    EXPECT_GT(tabs->ItemRect(0).Width(), 30);
}

TEST_F(TabSetTest, ImagesMakeRoomForThemselves)
{
    AddTabs(2);
    auto* const images = new TImageList(&form, 32, 32);
    for (TColor color : {clRed, clBlue})
        images->Add(Filled({32, 32}, color));
    int const width = tabs->ItemRect(0).Width();
    tabs->SetImageList(images);
    tabs->SetImagePos(0, 1, sRight);
    // An image beside the text adds its 32 pixels and a gap of 4 to the width.
    EXPECT_EQ(tabs->ItemRect(0).Width(), width + 32 + 4);
    EXPECT_EQ(tabs->ItemRect(0).Height(), 32 + 5);
    TPoint const right{tabs->ItemRect(0).right - 10, 15};
    // Image 1 is the blue one; Pixel gives alpha, red, green and blue from the highest byte down.
    EXPECT_EQ(form.Compose().Pixel(right.x, right.y), 0xFF0000FF);
    // Index -1 takes the image away, and the tab has its old width again.
    tabs->SetImagePos(0, -1, sTop);
    EXPECT_EQ(tabs->ItemRect(0).Width(), width);

    tabs->Style = tssPages;
    tabs->SetImagePos(1, 0, sTop);
    // In this style the control grows by itself: it was 30 high, and an image above a text needs
    // more than 47.
    EXPECT_GT(tabs->Height(), 32 + 5 + 10);
}

class PageControlTest : public SkinnedDesk { };

TEST_F(PageControlTest, ADamagedSkinMovesNoCaption)
{
    auto* const control = Add<TKVZPageControl>(&form, {0, 0, 200, 100});
    auto* const page = new TTabSheet(control);
    page->Caption = "Caption";
    page->SetParent(control);
    control->SetSkinContainer(&container);
    std::vector<TBitmap> pictures;
    // The first round, without a shift, gives the picture that the others must equal. The large
    // values would overflow or push the caption out of sight if they were used as they are.
    for (int shift : {0, INT_MAX, INT_MIN, 5000}) {
        KvzSkinRecord record = Record("TKVZPageControl", {clWhite, clBlack}, {0, shift, 0, 0});
        record.SetPictures(std::vector<TBitmap>(24, Filled({4, 4}, clSilver)), false);
        PutOn({record});
        pictures.push_back(form.Compose());
        EXPECT_EQ(pictures.back(), pictures.front()) << shift;
    }
}

class TabControlTest : public Desk {
protected:
    TabControlTest()
    {
        for (std::string caption : {"a", "b", "c", "d"}) {
            auto* const page = new TKVZPage(&form);
            page->Caption = caption;
            page->SetParent(control);
            page->OnShow = [this, caption](TComponent*) { log += "+" + caption; };
            page->OnHide = [this, caption](TComponent*) { log += "-" + caption; };
            auto* const edit = new TEdit(page);
            edit->TabStop = true;
            edit->SetParent(page);
            edit->SetBounds(10, 10, 50, 20);
        }
        control->OnChange = [this](TComponent*) { log += "!"; };
        // Adding the pages has already shown and changed some; the tests want to see only their
        // own events.
        log.clear();
    }
    TKVZPage* Page(int index) { return control->Pages()[index]; }
    std::string Active() { return control->ActivePage() ? *control->ActivePage()->Caption : ""; }

    // Created before the constructor's body runs, which already puts pages on it.
    TKVZTabControl* const control = Add<TKVZTabControl>(&form, {0, 0, 200, 150});
    std::string log;
};

TEST_F(TabControlTest, PeopleChooseTabsByPointerAndKeys)
{
    // The tabs are now a, c and d with indices 0 to 2, while the pages keep 0 to 3.
    Page(1)->TabVisible = false;
    Page(0)->TabStops()[0]->SetFocus();
    person.Key(VK_TAB, ssCtrl);
    // The new page is shown before the old one is hidden, and OnChange comes last.
    EXPECT_EQ(log, "+c-a!");
    EXPECT_TRUE(Page(2)->ContainsFocus());
    EXPECT_EQ(Page(2)->GetTabIndex(), 1);
    EXPECT_EQ(control->TabIndex(), 1);
    person.Key(VK_TAB, {ssCtrl, ssShift});
    // The first press leads from c to a, the second past the beginning to d.
    person.Key(VK_TAB, {ssCtrl, ssShift});
    EXPECT_EQ(Active(), "d");
    person.Click({control, {10, 10}});
    EXPECT_EQ(Active(), "a");
    EXPECT_EQ(control->TabIndex(), 0);

    // A refusal must hold for the pointer and the keys alike and leave page and tab index
    // together.
    control->OnChanging = [](auto, bool& allow) { allow = false; };
    person.Click({control, {30, 10}});
    person.Key(VK_TAB, ssCtrl);
    EXPECT_EQ(Active(), "a");
    EXPECT_EQ(control->TabIndex(), 0);
}

TEST_F(TabControlTest, AnotherPageTakesThePlaceOfOneThatGoes)
{
    control->SetActivePageIndex(1);
    log.clear();
    Page(1)->TabVisible = false;
    EXPECT_EQ(log, "+c-b!");
    // The next page with a visible tab takes over. When d goes further down, none comes after it
    // and the search turns back, past the hidden b, to a.
    EXPECT_EQ(Active(), "c");
    EXPECT_EQ(control->TabIndex(), 1);
    delete Page(2);
    EXPECT_EQ(Active(), "d");
    Page(2)->TabVisible = false;
    EXPECT_EQ(Active(), "a");
    Page(2)->TabVisible = true;
    control->SetActivePageIndex(2);
    // The active page stays active when it is moved; both indices follow it to 0.
    Page(2)->SetPageIndex(0);
    EXPECT_EQ(control->GetActivePageIndex(), 0);
    EXPECT_EQ(control->TabIndex(), 0);
    delete Page(0);
    EXPECT_EQ(Active(), "a");
    delete Page(0);
    // Only b is left, and a page without a visible tab is not chosen by itself.
    EXPECT_EQ(Active(), "");
    EXPECT_EQ(control->TabIndex(), -1);
}

TEST_F(TabControlTest, KeysLeadPastPagesWithoutFields)
{
    // Neither the control, nor b without its edit, nor the disabled c offers a stop for the focus,
    // and still the next key must lead on.
    control->TabStop = false;
    delete Page(1)->TabStops()[0];
    Page(2)->SetEnabled(false);
    Page(0)->TabStops()[0]->SetFocus();
    for (std::string caption : {"b", "c", "d"}) {
        person.Key(VK_TAB, ssCtrl);
        EXPECT_EQ(Active(), caption);
    }
}

TEST_F(TabControlTest, OnlyTheActivePageIsSeen)
{
    Page(2)->Show();
    EXPECT_EQ(log, "+c-a!");
    EXPECT_EQ(control->TabIndex(), 2);
    Page(1)->TabVisible = false;
    // The program may open a page whose tab is hidden. Changing the caption or image of other
    // pages must not move the control away from it.
    control->SetActivePageIndex(1);
    Page(0)->Caption = "first";
    Page(3)->ImageIndex = 0;
    EXPECT_EQ(Active(), "b") << "without a tab";
}

TEST_F(TabControlTest, HandlersMayChooseAnotherPage)
{
    for (int other : {0, 2}) {
        // The handler runs in the midst of the change to page 1, either when that page is shown or
        // when the old field loses the focus. The inner choice must win, whether it leads back to
        // 0 or on to 2.
        for (bool on_show : {true, false}) {
            control->SetActivePageIndex(0);
            TWinControl* const field = Page(0)->TabStops()[0];
            field->SetFocus();
            auto const choose = [&, other](TComponent*) { control->SetActivePageIndex(other); };
            (on_show ? Page(1)->OnShow : field->OnExit) = choose;
            control->SetActivePageIndex(1);
            // Taken away before the checks, as the next round starts with a change to page 0 that
            // must not be redirected.
            Page(1)->OnShow = field->OnExit = nullptr;
            EXPECT_EQ(control->GetActivePageIndex(), other) << on_show;
            EXPECT_EQ(control->TabIndex(), other) << on_show;
            for (int i = 0; i < 4; i++)
                EXPECT_EQ(Page(i)->Visible(), i == other) << i << on_show;
            EXPECT_TRUE(Page(other)->ContainsFocus()) << other << on_show;
        }
    }
}

TEST_F(TabControlTest, AFailingHandlerStopsNoChange)
{
    std::string told;
    Application().OnException = [&](const std::exception& error) { told = error.what(); };
    Page(1)->OnShow = [](TComponent*) { throw std::runtime_error("no"); };
    // The exception goes to Application().OnException and not to the caller, and the change is
    // carried out to its end.
    control->SetActivePageIndex(1);
    Application().OnException = nullptr;
    EXPECT_EQ(told, "no");
    EXPECT_FALSE(Page(0)->Visible());
    EXPECT_EQ(control->TabIndex(), 1);
}

TEST_F(TabControlTest, HandlersMayDeletePagesAndTheControl)
{
    using Act = std::function<void()>;
    std::function<void(TKVZTabControl&, Act)> const events[] = {
        [](auto& control, Act act) { control.OnChanging = [act](auto, auto&) { act(); }; },
        [](auto& control, Act act) { control.OnChange = [act](auto) { act(); }; },
        [](auto& control, Act act) { control.Pages()[1]->OnShow = [act](auto) { act(); }; },
        [](auto& control, Act act) { control.Pages()[0]->OnHide = [act](auto) { act(); }; },
    };
    // Four events with four victims: 0 to 2 are the pages, 3 is the control itself.
    for (auto& bind : events)
        for (int victim : {0, 1, 2, 3}) {
            Ref<TKVZTabControl> const other = Add<TKVZTabControl>(&form, {200, 0, 400, 150});
            for (const char* caption : {"aa", "bb", "cc"}) {
                auto* const page = new TKVZPage(other);
                page->Caption = caption;
                page->SetParent(other);
            }
            std::vector<Ref<TComponent>> victims(other->Pages().begin(), other->Pages().end());
            victims.push_back(static_cast<TKVZTabControl*>(other));
            other->ActivePage()->SetFocus();
            // The handler holds its own copies of the references. One that has turned null makes
            // delete do nothing, should the event come a second time.
            bind(*other, [=] { delete static_cast<TComponent*>(victims[victim]); });
            person.Click({other, {40, 10}});
            if (other) {
                // Shows also that the event came at all: one of three pages must be gone.
                EXPECT_EQ(other->Pages().size(), 2u);
                EXPECT_TRUE(other->ActivePage() && other->ActivePage()->Visible());
                EXPECT_EQ(other->TabIndex(), other->ActivePage()->GetTabIndex());
            }
            // Does nothing if the handler has already deleted the control.
            delete static_cast<TKVZTabControl*>(other);
        }
}

}
}
