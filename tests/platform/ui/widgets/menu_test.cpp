/*
 * Drives popup menus and menu bars with a simulated user and checks what gets chosen and which
 * menu windows stay open. Items made by AddItem() have a fixed size and write their caption into a
 * shared list when chosen, so Row() and OnBar() can work out where to click. Time passes only
 * where a test advances the clock, which is how submenus open under a resting pointer.
 */
#include "desk.h"

#include "platform/ui/widgets/menu.h"

namespace ui {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class Menus : public Desk {
protected:
    static constexpr int kRow = 20;

    // An item of known size that writes down when it is chosen.
    TMenuItem* AddItem(TMenuItem& above, const std::string& caption)
    {
        TMenuItem* const item = above.Add(caption, [this](TComponent* item) {
            EXPECT_TRUE(Open().empty());
            chosen.push_back(static_cast<TMenuItem*>(item)->Caption);
        });
        item->OnMeasureItem = [](TComponent*, TCanvas&, int& width, int& height) {
            width = 100;
            height = kRow;
        };
        return item;
    }
    static std::vector<TForm*> Open()
    {
        std::vector<TForm*> open;
        std::ranges::copy_if(Screen().Forms(), std::back_inserter(open),
            [](const TForm* form) { return form->Kind() == fkPopup && form->Visible(); });
        return open;
    }
    // The level counts menu windows in the order Open() finds them, the index counts visible rows,
    // lines among them. Row(0, 3) is 3 + 60 + 10 = 73 down, the middle of the fourth row, which is
    // "&More" in Popups as "Hidden" takes no row. at() throws if that menu isn't open.
    static TPoint Row(int level, int index)
    {
        return Open().at(level)->ClientToScreen({50, 3 + kRow * index + kRow / 2});
    }
    // Empties the list, so each check sees only what was chosen since the one before.
    std::vector<std::string> Chosen() { return std::exchange(chosen, {}); }

    std::vector<std::string> chosen;
};

class Popups : public Menus {
protected:
    Popups()
    {
        AddItem(menu.Items, "&Cut");
        AddItem(menu.Items, "-");
        AddItem(menu.Items, "Hidden")->Visible = false;
        AddItem(menu.Items, "&Paste")->Enabled = false;
        // The inner call adds "&More" and returns it, the outer one puts "&Inner" beneath it.
        AddItem(*AddItem(menu.Items, "&More"), "&Inner")->ShortCut = TShortCut{'I', ssCtrl};
        AddItem(menu.Items, "В&ыход");
        control->PopupMenu = &menu;
    }
    TPopupMenu menu{nullptr};
    TWinControl* const control = Add<TWinControl>(&form, {0, 0, 200, 200});
};

TEST_F(Popups, ThePointerChooses)
{
    person.Click(control, mbRight);
    ASSERT_EQ(Open().size(), 1u);
    EXPECT_EQ(menu.PopupComponent, control);
    // Lines and what is disabled can't be chosen.
    person.Click(Row(0, 1));
    person.Click(Row(0, 2));
    EXPECT_THAT(Chosen(), IsEmpty());
    // The menu isn't opened again here, so the clicks above must have left it open.
    person.Click(Row(0, 0));
    EXPECT_THAT(Chosen(), ElementsAre("&Cut"));

    person.Click(control, mbRight);
    person.MoveTo(Row(0, 3));
    Clock::Main().Advance(500);
    ASSERT_EQ(Open().size(), 2u);
    // The way into the submenu may cross another item.
    person.MoveTo(Row(0, 4));
    person.MoveTo(Row(1, 0));
    // The pointer already rests in the submenu, so the time that passes must not close it in
    // favour of the item crossed.
    Clock::Main().Advance(500);
    person.Click(Row(1, 0));
    EXPECT_THAT(Chosen(), ElementsAre("&Inner"));
}

TEST_F(Popups, KeysChoose)
{
    // Down twice goes from "&Cut" to "&More", past the line, the hidden and the disabled item.
    // Letters match whatever their case, and the letter of a disabled item leaves the menu open.
    // Each Escape closes one level.
    struct {
        std::vector<TKey> keys;
        std::string typed;
        std::vector<std::string> chosen;
        size_t open;
    } const cases[] = {
        {{VK_DOWN, VK_RETURN}, "", {"&Cut"}, 0},
        {{VK_DOWN, VK_DOWN, VK_RIGHT, VK_RETURN}, "", {"&Inner"}, 0},
        {{VK_UP, VK_RETURN}, "", {"В&ыход"}, 0},
        {{VK_END, VK_DOWN, VK_RETURN}, "", {"&Cut"}, 0},
        {{}, "c", {"&Cut"}, 0},
        {{}, "Ы", {"В&ыход"}, 0},
        {{}, "mi", {"&Inner"}, 0},
        {{}, "p", {}, 1},
        {{VK_END, VK_UP, VK_RIGHT}, "", {}, 2},
        {{VK_END, VK_UP, VK_RIGHT, VK_LEFT}, "", {}, 1},
        {{VK_END, VK_UP, VK_RIGHT, VK_ESCAPE, VK_ESCAPE}, "", {}, 0},
    };
    control->SetFocus();
    for (auto& c : cases) {
        person.Key(VK_APPS);
        for (TKey key : c.keys)
            person.Key(key);
        person.Type(c.typed);
        EXPECT_EQ(Chosen(), c.chosen);
        EXPECT_EQ(Open().size(), c.open);
        // Some cases leave one or two menus open; taking the activation away closes them before
        // the next case.
        form.Input().Activated(false);
        form.Activate();
    }
    person.Key('I', ssCtrl);
    EXPECT_THAT(Chosen(), ElementsAre("&Inner"));
}

TEST_F(Popups, AMenuClosesWhenTheUserTurnsAway)
{
    // The last way empties the menu for good, so it must stay last. It clicks where a row was,
    // which must choose nothing, and then closes the window by key.
    std::function<void()> const ways[] = {
        [&] { person.Click(TPoint{110, 290}); },
        [&] { form.Input().Activated(false); },
        [&] { form.Input().Moved(form.Bounds().Moved(5, 0)); },
        [&] { menu.Items.Clear(), person.Click(Row(0, 0)), person.Key(VK_ESCAPE); },
    };
    for (auto& turn_away : ways) {
        form.Activate();
        person.Click(control, mbRight);
        ASSERT_EQ(Open().size(), 1u);
        turn_away();
        EXPECT_EQ(Open().size(), 0u);
        EXPECT_EQ(Screen().CaptureControl(), nullptr);
    }
    EXPECT_THAT(Chosen(), IsEmpty());
}

TEST_F(Popups, AMenuStaysOnTheScreen)
{
    host.second_monitor = {1280, 0, 2000, 600};
    for (auto& [place, screen] : {std::pair(TPoint{1275, 955}, host.work_area), {TPoint{-50, -50}, host.work_area},
             {TPoint{1300, 590}, host.second_monitor}}) {
        menu.Popup(place.x, place.y);
        // Opens the submenu too, so that both windows are checked against the edges of the screen.
        person.Type("m");
        for (TForm* window : Open())
            EXPECT_EQ(window->Bounds() & screen, window->Bounds());
        person.Key(VK_ESCAPE);
        person.Key(VK_ESCAPE);
    }
}

TEST_F(Popups, WhatFindsNoRoomIsScrolledTo)
{
    menu.Items.Clear();
    host.work_area = {0, 0, 800, 300};
    // A hundred rows of 20 need 2000 pixels, the work area has 300.
    for (int i = 0; i < 100; i++)
        AddItem(menu.Items, std::to_string(i));
    TPoint const lowest{60, 280};

    menu.Popup(10, 10);
    EXPECT_EQ(Open()[0]->Height(), 300);
    person.Key(VK_END);
    person.Click(lowest);
    EXPECT_THAT(Chosen(), ElementsAre("99"));

    menu.Popup(10, 10);
    // Unscrolled, y = 280 would be in row (280 - 3) / 20 = 13 by the reckoning of Row(); after one
    // turn of the wheel item 16 is there, three rows further.
    person.TurnWheel(lowest, -1);
    person.Click(lowest);
    EXPECT_THAT(Chosen(), ElementsAre("16"));

    menu.Popup(10, 10);
    person.MoveTo(TPoint{60, 295});
    // Resting at the lower edge scrolls on to the end, and a click there neither chooses nor
    // closes.
    Clock::Main().Advance(60000);
    person.Click(TPoint{60, 295});
    EXPECT_EQ(Open().size(), 1u);
    person.Click(lowest);
    EXPECT_THAT(Chosen(), ElementsAre("99"));
}

class Bars : public Menus {
protected:
    Bars()
    {
        AddItem(*AddItem(menu->Items, "&File"), "&Open")->ShortCut = TShortCut{'O', ssCtrl};
        AddItem(*AddItem(menu->Items, "&Edit"), "&Undo");
        Application().ProcessMessages();
    }
    // Two items, each 100 wide and its margins.
    TPoint OnBar(int index) const { return menu->Bar()->ClientToScreen({50 + 112 * index, 10}); }

    TMainMenu* const menu = new TMainMenu(&form);
};

TEST_F(Bars, ThePointerOpensAndChooses)
{
    person.Click(OnBar(0));
    ASSERT_EQ(Open().size(), 1u);
    person.Click(Row(0, 0));
    EXPECT_THAT(Chosen(), ElementsAre("&Open"));

    // One press opens and chooses, and passes from menu to menu.
    person.MoveTo(OnBar(0));
    person.Press();
    person.MoveTo(OnBar(1));
    // Row() finds the menu of "&Edit" at level 0 only if that of "&File" has closed.
    person.MoveTo(Row(0, 0));
    person.Release();
    EXPECT_THAT(Chosen(), ElementsAre("&Undo"));

    person.Click(OnBar(1));
    person.Click(OnBar(1));
    EXPECT_TRUE(Open().empty());

    // The way down may cross an item that can't be chosen.
    AddItem(menu->Items, "&Help");
    menu->Items[1]->Enabled = false;
    person.Click(OnBar(0));
    person.MoveTo(OnBar(1));
    EXPECT_EQ(Open().size(), 1u);

    // What has no items of its own is a command.
    person.Key(VK_ESCAPE);
    person.Click(OnBar(2));
    EXPECT_THAT(Chosen(), ElementsAre("&Help"));
    person.Click(OnBar(0));
    person.Click(OnBar(2));
    EXPECT_THAT(Chosen(), ElementsAre("&Help"));
}

TEST_F(Bars, KeysOpenAndChoose)
{
    person.Key('O', ssCtrl);
    EXPECT_THAT(Chosen(), ElementsAre("&Open"));
    person.Key('E', ssAlt);
    person.Key(VK_RETURN);
    EXPECT_THAT(Chosen(), ElementsAre("&Undo"));
    person.Key(VK_F1 + 9);
    // F10 has opened the first menu, from which left goes round to the last.
    person.Key(VK_LEFT);
    person.Key(VK_RETURN);
    EXPECT_THAT(Chosen(), ElementsAre("&Undo"));

    person.Key(VK_F1 + 9);
    person.Click(TPoint{110, 290});
    EXPECT_TRUE(Open().empty());
}

// As a program does that shows another menu instead.
TEST_F(Bars, MayBeDeletedWhileTheyOpen)
{
    // Tells whether the menu still lives without keeping it alive. F10 opens the first submenu,
    // and measuring its row then deletes the whole menu in the midst of that.
    Ref<TMainMenu> const still_there = menu;
    (*menu->Items[0])[0]->OnMeasureItem = [&](auto...) { delete menu; };
    person.Key(VK_F1 + 9);
    EXPECT_FALSE(still_there);
    EXPECT_TRUE(Open().empty());
}

}
}
