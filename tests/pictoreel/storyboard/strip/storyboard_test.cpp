/*
 * Drives a strip of slides with simulated mouse, keys and clock, and reads the result back from
 * the order of the slides, the selection, the events and the pixels of the composed form. One
 * fixture builds the strip and names its parts by short strings; a second adds a control to drag
 * from and turns drops into insertions and moves. Time passes when a test advances the clock, so
 * animation, hints and scrolling go in exact steps. The last test stands apart and deletes slides
 * or the whole strip from inside its events.
 */
#include "common/skin/suite_skin.h"
#include "pictoreel/storyboard/strip/storyboard.h"
#include "tests/support/window_test.h"

#include <set>

namespace pictoreel {
namespace {

// One flat colour lets a test tell from a single pixel which picture is shown.
TBitmap Plain(TColor color, int size = 20)
{
    TBitmap picture(size, size);
    TCanvas(picture).FillRect(picture.Area(), color);
    return picture;
}

// A person in front of a strip of slides, which are called a, b, c and so on. "a" is the selected slide, "a>" its
// transition, "." the end and "" nothing.
class Desk : public WindowTest {
protected:
    Desk()
    {
        form->SetBounds(0, 0, 700, 300);
        board->FrameWidth = 60;
        board->FrameHeight = 40;
        board->TransImageA = Plain(clRed);
        board->TransImageB = Plain(clBlue);
        // Each report is followed by a space, so a change to no selection still leaves a trace, a
        // lone space.
        board->OnSelectItem = [&](auto...) { told += Selected() + " "; };
        form->Show();
        board->SetFocus();
    }

    using WindowTest::Add;
    // An index of -1 appends, which is how Fill gets the slides in the order of their names. The
    // transition test relies on the duration of 1000.
    SBItem* Add(char name, int index = -1)
    {
        SBItem* const item = board->Insert(index);
        item->Frame.Caption = std::string(1, name);
        item->Transition.Type = 1;
        item->Transition.Duration = 1000;
        return item;
    }
    // The first slide put into an empty strip becomes the selected one, so told is emptied last
    // and then holds just what the test itself causes.
    void Fill(const std::string& names)
    {
        board->Clear();
        for (char name : names)
            Add(name);
        told.clear();
    }
    std::string Order() const
    {
        std::string order;
        for (int i = 0; i < board->GetCount(); i++)
            order += *board->GetItems(i)->Frame.Caption;
        return order;
    }
    std::string Selected() const
    {
        SBItem* const item = board->SelectedItem();
        if (!item)
            return "";
        return (item == board->EndItem() ? "." : *item->Frame.Caption) + (board->SelectedTransition() ? ">" : "");
    }
    // Raises no OnSelectItem, as the cases show in which nothing is deleted afterwards. Apart from
    // ".", the part must be in the strip, or the index is -1.
    void Select(const std::string& part)
    {
        int const index = static_cast<int>(Order().find(part[0]));
        SBItem* const item = part == "." ? board->EndItem() : board->GetItems(index);
        if (part.size() > 1)
            board->SetSelectedTransition(&item->Transition);
        else
            board->SetSelectedFrame(&item->Frame);
    }
    // The middle of a part, wherever it can be seen.
    TPoint Find(const SBItem* item, SBItemType type = sbiFrame) const
    {
        // Probing every 3 pixels across and 12 down keeps the search short, but a part that falls
        // between these points is missed. The point is relative to the board, and a negative x
        // means not found.
        for (int y = 0; y < board->Height(); y += 12)
            for (int x = 0; x < board->Width(); x += 3)
                if (auto const place = board->GetObjectByCoordinate(x, y); place.item == item && place.type == type)
                    return place.rect.Centre();
        return {-1, -1};
    }
    bool Sees(const SBItem* item, SBItemType type = sbiFrame) const { return Find(item, type).x >= 0; }

    StoryBoard* const board = Add<StoryBoard>({0, 0, 500, 120});
    std::string told;
};

TEST_F(Desk, SelectionStaysWhileItemsComeAndGo)
{
    Add('a');
    EXPECT_EQ(Selected(), "a");
    struct {
        const char* selected;
        int index, count;
        const char* order;
        const char* told;
    } const cases[] = {{"c", 2, 1, "ab", "b "}, {"b>", 1, 1, "ac", "c> "}, {"a", 1, 9, "a", ""},
        {"a", -4, 2, "c", "c "}, {"b", 0, 3, "", "a  "}, {"b", 7, 1, "abc", ""}, {"b", 0, -1, "abc", ""}};
    // The slide after a deleted selection takes over, or the one before if there is none, and a
    // selected transition stays a transition. The range is cut to the strip: from -4 a count of 2
    // still removes a and b. Deleting all three with b selected reports "a" and then nothing,
    // because slides go from the back: c, then b, which hands over to a, then a.
    for (auto const& c : cases) {
        Fill("abc");
        Select(c.selected);
        board->Delete(c.index, c.count);
        EXPECT_EQ(Order(), c.order);
        EXPECT_EQ(told, c.told) << c.selected << c.index << c.count;
    }
    Fill("abc");
    // A target of 99 is cut to the last place, giving "bca". The move from 7 is ignored, and the
    // exchange then gives "cba".
    board->MoveItem(0, 99);
    board->MoveItem(7, 0);
    board->Exchange(0, 1);
    EXPECT_EQ(Order(), "cba");
}

TEST_F(Desk, KeysWalkFromPartToPart)
{
    struct {
        const char* slides;
        const char* from;
        TKey key;
        const char* to;
    } const cases[] = {{"abc", "a", VK_RIGHT, "a>"}, {"abc", "a>", VK_RIGHT, "b"}, {"abc", "c", VK_RIGHT, "."},
        {"abc", ".", VK_RIGHT, "."}, {"abc", ".", VK_LEFT, "c"}, {"abc", "c", VK_LEFT, "b>"},
        {"abc", "a>", VK_LEFT, "a"}, {"abc", "a", VK_LEFT, "a"}, {"abc", "b>", VK_END, "."}, {"abc", "a", VK_END, "c"},
        {"abc", "c", VK_HOME, "a"}, {"abc", "a", VK_NEXT, "."}, {"a", "a", VK_LEFT, "."}, {"a", ".", VK_LEFT, "a"}};
    // The last slide's transition is skipped, so Right leads from c to the end. End goes to the
    // last slide from a slide, but to the end from a transition. Left stays on the first of three
    // slides, yet goes to the end if there is just one.
    for (auto const& c : cases) {
        Fill(c.slides);
        Select(c.from);
        person.Key(c.key);
        EXPECT_EQ(Selected(), c.to) << c.from << " " << c.key;
    }
    // Without a selection Right has nowhere to start from and changes nothing, while Home still
    // finds the first slide.
    board->SetSelectedItem(nullptr);
    person.Key(VK_RIGHT);
    EXPECT_EQ(Selected(), "");
    person.Key(VK_HOME);
    EXPECT_EQ(Selected(), "a");
}

TEST_F(Desk, TheFocusShows)
{
    board->SetSkinData(&common::SuiteSkin());
    auto const edge = [&] { return form->Compose().Pixel(board->Left() + board->Width() / 2, board->Top()); };
    // The fixture has given the board the focus, so it is taken away first to get the pixel to
    // compare with.
    form->SetActiveControl(nullptr);
    uint32_t const without = edge();
    board->SetFocus();
    EXPECT_NE(edge(), without);
}

TEST_F(Desk, ASkinsCornersFrameTheSlides)
{
    Fill("abcdefghijk");
    TspSkinData skin(nullptr);
    skin.Pictures.push_back(Plain(clRed));
    auto& record = skin.Add<TKVZStoryBoardSkinData>("StoryBoard");
    record.PictureIndex = 0;
    // The picture is 20 by 20, and its four corner points leave margins of 2 at the left and right
    // and 3 at the top and bottom.
    record.SetPiece({{0, 0, 20, 20}, {6, 6, 14, 14}, {2, 3}, {18, 3}, {2, 17}, {18, 17}});
    auto& scroll_bar = skin.Add<TspDataSkinScrollBarControl>("vscrollbar");
    scroll_bar.PictureIndex = 0;
    scroll_bar.SkinRect = {0, 0, 11, 11};
    board->ScrollType = Vertical;
    board->SetSkinData(&skin);
    // The margins 2 and 3 move the first slide, which begins another 10 pixels inside them, to 12,
    // 13.
    EXPECT_EQ(board->GetObjectByCoordinate(15, 15).rect.TopLeft(), (TPoint{12, 13}));
    // On a board of 500 by 120 the margins leave 2 to 498 and 3 to 117. The bar takes its width of
    // 11 from its SkinRect, so it begins at 498 - 11 = 487.
    EXPECT_EQ(board->Controls()[0]->Bounds(), (TRect{487, 3, 498, 117}));
    scroll_bar.SkinRect = TRect();
    // The record was changed in place, so the board has to be told to read it again.
    board->ChangeSkinData();
    EXPECT_EQ(board->Controls()[0]->Width(), 17) << "the skin has no picture of it";
}

TEST_F(Desk, EveryPartIsReachedAtEveryWidth)
{
    Fill("abcdefghijk");
    for (TspSkinData* skin : {static_cast<TspSkinData*>(nullptr), &common::SuiteSkin()})
        for (TKVZOrientation way : {Horizontal, Vertical})
            for (int width : {45, 70, 117, 118, 235, 236, 500, 690}) {
                board->SetSkinData(skin);
                board->ScrollType = way;
                board->SetBounds(0, 0, width, 120);
                SCOPED_TRACE(testing::Message() << width << (way == Vertical ? " down" : "") << (skin ? " skin" : ""));
                Select("a");
                std::string walked = Selected();
                // The bound on the length ends the loop if a key stops moving the selection, and
                // the comparison below then fails instead of the test hanging.
                while (Selected() != "." && walked.size() < 100) {
                    person.Key(VK_RIGHT);
                    walked += Selected();
                    // Rows don't scroll sideways to what is behind a slide that fills the width.
                    bool const fits = board->SelectedFrame() || way == Horizontal || width > 117 + kScrollBarSize;
                    SBItemType const type = board->SelectedFrame() ? sbiFrame : sbiTransition;
                    EXPECT_TRUE(Sees(board->SelectedItem(), type) || !fits) << Selected();
                }
                EXPECT_EQ(walked, "aa>bb>cc>dd>ee>ff>gg>hh>ii>jj>k.");
                std::set<SBItem*> seen;
                // Scrolling by hand has to uncover the same parts as the keys. The index equal to
                // the count stands for the end, hence 11 slides and 1 end make 12.
                for (int value = 0; value <= board->MaxScrollValue(); value += 60) {
                    board->SetScrollValue(value);
                    for (int i = 0; i <= board->GetCount(); i++)
                        if (SBItem* const item = i < board->GetCount() ? board->GetItems(i) : board->EndItem();
                            Sees(item))
                            seen.insert(item);
                }
                EXPECT_EQ(seen.size(), 12u);
            }
}

TEST_F(Desk, SizesWithoutSenseDoNoHarm)
{
    Fill("abc");
    // Pointers to the properties make each assignment go through the property as it would in a
    // program. Afterwards a slide must still be large enough for Find to hit.
    for (Property<int>* size : {&board->FrameWidth, &board->FrameHeight, &board->TransWidth, &board->TransHeight,
             &board->XBetweenItem, &board->YBetweenItem})
        *size = -500;
    form->Compose();
    EXPECT_TRUE(Sees(board->GetItems(0)));
}

TEST_F(Desk, ClicksSelectWhatIsEnabled)
{
    Fill("abc");
    board->GetItems(1)->Frame.Enabled = false;
    std::string pressed;
    board->OnMouseDown = [&](auto, auto, auto, int, int, SBItem* item, SBItemType type) {
        pressed += item == board->EndItem() ? "." : *item->Frame.Caption;
        pressed += type == sbiTransition ? ">" : "";
    };
    for (int i = 0; i < 4; i++)
        for (SBItemType type : {sbiFrame, sbiTransition})
            person.Click({board, Find(i < 3 ? board->GetItems(i) : board->EndItem(), type)});
    // The first click reports nothing because a is selected already, and the disabled b is passed
    // over though its transition is not. The places behind c and behind the end report a press
    // below, but never become the selection.
    EXPECT_EQ(told, "a> b> c . ");
    EXPECT_EQ(pressed, "aa>bb>cc>..>");
    // Half the frame height of 40 plus 10 leads from the centre of the frame to the caption below
    // it.
    TPoint const under = Find(board->GetItems(0)) + TPoint{0, 20 + 10};
    person.Click({board, under});
    EXPECT_EQ(Selected(), "a") << "by its caption";
}

TEST_F(Desk, TheTransitionUnderThePointerPlays)
{
    Fill("abc");
    TPoint const first = Find(board->GetItems(0), sbiTransition), second = Find(board->GetItems(1), sbiTransition);
    // The board lies at 0, 0 of the form, so a place on the board can be used for the form's
    // picture unchanged.
    auto const shown = [&](TPoint place) { return form->Compose().Pixel(place.x, place.y); };
    uint32_t const still = shown(second);
    person.MoveTo({board, first});
    uint32_t const begin = shown(first);
    // A quarter of the duration of 1000 shows a picture between the two; the 750 after it complete
    // the transition, which ends on the blue TransImageB.
    Clock::Main().Advance(250);
    EXPECT_NE(shown(first), begin);
    Clock::Main().Advance(750);
    EXPECT_EQ(shown(first), 0xFF0000FF) << "then it rests on the second picture";
    EXPECT_EQ(shown(second), still);
    // The slide goes while the pointer is on its transition, and the clock runs on to let a
    // leftover animation step do its harm. Afterwards b stands first, with its transition at rest.
    board->Delete(0);
    Clock::Main().Advance(1000);
    person.MoveTo({board, Find(board->GetItems(0))});
    EXPECT_EQ(shown(first), still);
}

TEST_F(Desk, HintsAreThoseOfTheParts)
{
    Fill("ab");
    board->ShowHint = true;
    board->Hint = "Slides";
    board->GetItems(0)->Frame.Hint = "Morning";
    board->GetItems(0)->Transition.Hint = "Crossfade";
    board->GetItems(1)->Frame.Hint = "Evening";
    board->GetItems(1)->Frame.Enabled = false;
    auto const hint = [&] {
        auto const tip = std::ranges::find_if(
            Screen().Forms(), [](TForm* window) { return window->Kind() == fkTip && window->Visible(); });
        return tip == Screen().Forms().end() ? "" : *(*tip)->Caption;
    };
    auto const shown = [&](TPoint place) {
        person.MoveTo({board, place});
        // One millisecond past the pause, so that the tip is due whichever way the limit is
        // compared.
        Clock::Main().Advance(Application().HintPause + 1);
        return hint();
    };
    TPoint const slide = Find(board->GetItems(0));
    EXPECT_EQ(shown(slide), "Morning");
    person.MoveTo({board, slide + TPoint{0, 30}});
    EXPECT_EQ(hint(), "Morning") << "the caption belongs to the slide";
    EXPECT_EQ(shown(Find(board->GetItems(0), sbiTransition)), "Crossfade");
    // At the right edge there is no part, so the board's own hint appears. A disabled slide in
    // contrast shows none at all, not even that of the board.
    EXPECT_EQ(shown({499, 3}), "Slides");
    EXPECT_EQ(shown(Find(board->GetItems(1))), "");
}

// Photos are dragged from a control beside the strip.
class Dragging : public Desk {
protected:
    Dragging()
    {
        photos->DragMode = dmAutomatic;
        board->DragMode = dmAutomatic;
        board->OnDragOver = [](auto, auto, int, int, auto, auto, auto, bool& accept) { accept = true; };
        board->OnDragDrop = [&](auto, TComponent* source, int x, int y, auto, auto) {
            // DropIndex counts gaps while the dragged slide is still in its place. If the slide
            // comes from before the gap, taking it out shifts the gap by one: a, dropped behind c
            // at 3, moves to 2 and gives "bcade". Pressing has selected the slide, so the
            // selection tells which one is dragged.
            int const index = board->DropIndex(x, y), from = board->IndexOfI(board->SelectedItem());
            if (source == photos)
                Add('N', index);
            else
                board->MoveItem(from, from < index ? index - 1 : index);
        };
    }

    // Between which slides the mark stands on the screen.
    std::string MarkedPlace()
    {
        form->Compose();
        const TBitmap& picture = form->Compose();
        std::string before;
        // Walks along one row of pixels through the slides and notes each slide as its left edge
        // is passed. What has been noted when the colour of the mark appears are the slides before
        // it.
        for (int x = 0, y = 30; x < board->Width(); x++) {
            auto const place = board->GetObjectByCoordinate(x, y);
            if (place.type == sbiFrame && place.item != board->EndItem() && x == place.rect.left)
                before += *place.item->Frame.Caption;
            if (picture.Pixel(x, y) == 0xFF2563EB)
                return before;
        }
        return "none";
    }

    TWinControl* const photos = Add<TWinControl>({0, 200, 100, 300});
};

TEST_F(Dragging, PhotosLandWhereTheMarkWas)
{
    for (int x = 2; x < 498; x += 9) {
        Fill("abcde");
        person.MoveTo(photos);
        person.Press();
        person.MoveTo({board, {x, 90}});
        person.MoveTo({board, {x, 30}});
        // Read before the button is released, because the drop removes the mark.
        std::string const before = MarkedPlace();
        person.Release();
        // If no mark was found, before is "none", which no order begins with, so a missing mark
        // fails here as well.
        EXPECT_EQ(Order().substr(0, before.size() + 1), before + "N") << x;
        EXPECT_EQ(MarkedPlace(), "none");
    }
}

TEST_F(Dragging, SlidesMove)
{
    struct {
        char moved, onto;
        int aside;
        const char* order;
    } const cases[] = {
        {'a', 'c', 10, "bcade"}, {'a', 'c', -10, "bacde"}, {'d', 'a', -10, "dabce"}, {'b', 'b', 20, "abcde"}};
    // An offset of 10 to the right of a slide's centre drops behind it, to the left before it. The
    // slide b dropped on its own right half stays where it is.
    for (auto const& c : cases) {
        Fill("abcde");
        TPoint const target = Find(board->GetItems(c.onto - 'a')) + TPoint{c.aside, 0};
        person.Drag({board, Find(board->GetItems(c.moved - 'a'))}, {board, target});
        EXPECT_EQ(Order(), c.order);
    }
}

TEST_F(Dragging, ScrollsAtTheEdgeUntilTheDrop)
{
    Fill("abcdefghijkl");
    person.MoveTo(photos);
    person.Press();
    person.MoveTo({board, {400, 30}});
    person.MoveTo({board, {495, 30}});
    // The pointer rests 5 pixels from the edge, so whatever scrolls now comes from the passing of
    // time and not from a movement.
    Clock::Main().Advance(1000);
    int const scrolled = board->ScrollValue();
    EXPECT_GT(scrolled, 0);
    person.Release();
    Clock::Main().Advance(1000);
    EXPECT_EQ(board->ScrollValue(), scrolled);
}

// Everything a person does, while a listener deletes something in one event after the other.
TEST(StoryBoardDeletion, IsSafeInEveryEvent)
{
    HeadlessHost::Install();
    enum Victim { Item, All, Board, Victims };
    // Plays one fixed series of actions and strikes in the event with the given number. It returns
    // how many events there were.
    auto const use = [](int victim, int fatal_event) {
        auto* const form = new TForm(nullptr);
        form->SetBounds(0, 0, 400, 100);
        // This reference has to become null once the board is deleted; the checks below depend on
        // it, as each call may raise an event that deletes the board.
        Ref<StoryBoard> const board = new StoryBoard(form);
        board->SetParent(form);
        board->SetBounds(0, 0, 400, 100);
        board->DragMode = dmAutomatic;
        int events = 0;
        auto const strike = [&](auto&&...) {
            // Events are counted whether or not this is the fatal one, which gives each its
            // number. With -1 none is fatal.
            if (events++ != fatal_event || !board)
                return;
            if (victim == Item)
                board->Delete(0);
            else if (victim == All)
                board->Clear();
            else
                delete static_cast<StoryBoard*>(board);
        };
        board->OnMouseDown = strike;
        board->OnMouseUp = strike;
        board->OnMouseMove = strike;
        board->OnDblClick = strike;
        board->OnSelectItem = strike;
        board->OnContextPopup = strike;
        // Accepting is needed for the drag to end in OnDragDrop, which would otherwise not be
        // struck.
        board->OnDragOver = [=](auto, auto, int, int, auto, auto, auto, bool& accept) { accept = true, strike(); };
        board->OnDragDrop = strike;
        board->OnEndDrag = strike;
        board->OnDrawItem = strike;
        board->OnOnWMChar = strike;
        board->Insert(0);
        if (board)
            board->Insert(0, 4);
        form->Show();
        Application().ProcessMessages();
        Person person;
        person.Click(TPoint{30, 30});
        person.Click(TPoint{60, 30});
        person.Click(TPoint{100, 30}, mbRight);
        person.DoubleClick(TPoint{110, 30});
        person.Drag(TPoint{30, 30}, TPoint{200, 30});
        if (board)
            board->DragMode = dmManual;
        // With dmManual the same movement no longer starts a drag by itself, so the board gets
        // plain mouse moves with the button held down.
        person.Drag(TPoint{110, 30}, TPoint{200, 30});
        person.Key(VK_RIGHT);
        if (board)
            board->Delete(0, 2);
        // The form owns the board, so a board that has survived is deleted along with it.
        delete form;
        FreeDeletedComponents();
        return events;
    };
    // A run without a strike counts the events, and the loops then strike in each of them once per
    // victim. The lower bound catches a run in which the simulated input never reached the board.
    int const events = use(Victims, -1);
    EXPECT_GT(events, 30);
    for (int victim = 0; victim < Victims; victim++)
        for (int event = 0; event < events; event++)
            use(victim, event);
}

}
}
