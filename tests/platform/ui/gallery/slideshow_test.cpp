/*
 * Opens the slideshow sample on a headless host and works it with simulated drags and keys. Slides
 * appear while messages are processed, so a step that adds slides is followed by WaitFor before
 * Slides() is compared. Slides() reads the captions from left to right, which shows order as well
 * as content.
 */
#include "pictoreel/storyboard/browser/thumbnail_browser.h"
#include "pictoreel/storyboard/strip/storyboard.h"
#include "platform/ui/host/headless/headless.h"
#include "sample.h"

#include <gmock/gmock.h>

namespace pictoreel {
namespace {

using testing::ElementsAre;

class SlideshowSample : public testing::Test {
protected:
    SlideshowSample() { WaitFor(3); }
    ~SlideshowSample() override
    {
        delete form;
        FreeDeletedComponents();
    }

    template <class Control>
    Control* Find()
    {
        for (TComponent* component : form->Components())
            if (auto* const control = dynamic_cast<Control*>(component))
                return control;
        return nullptr;
    }
    void WaitFor(int slides)
    {
        // There is no time limit here: a count that is never reached keeps the test running.
        while (board->GetCount() < slides)
            Application().ProcessMessages(true);
    }
    void PressDelete()
    {
        board->SetFocus();
        person.Key(VK_DELETE);
    }
    // Before the first slide.
    void DropPhotos(int first, int last)
    {
        photos->ClearSelection();
        photos->SelectRange(first, last);
        photos->ScrollIntoView(photos->Items(first));
        person.Drag({photos, photos->CellRect(first).Centre()}, {board, {3, 30}});
    }
    std::vector<std::string> Slides() const
    {
        std::vector<std::string> names;
        for (int i = 0; i < board->GetCount(); i++)
            names.push_back(board->GetItems(i)->Frame.Caption);
        return names;
    }

    // The order of these members matters: the host must be installed before the form opens, and
    // the form must exist before Find can search its components.
    HeadlessHost& host = HeadlessHost::Install();
    TForm* const form = &gallery::Open(**std::ranges::find(gallery::Sample::All(), "pictoreel.Slideshow",
                                           [](const gallery::Sample* sample) { return sample->name; }),
        false)
                             .Form();
    TKVZThumbnailBrowser* const photos = Find<TKVZThumbnailBrowser>();
    StoryBoard* const board = Find<StoryBoard>();
    Person person;
};

}

TEST_F(SlideshowSample, PhotosStayTogetherWhereTheyWereDropped)
{
    ASSERT_THAT(Slides(), ElementsAre("IMG_0000", "IMG_0001", "IMG_0002"));
    SBItem* const first = board->GetItems(0);
    DropPhotos(10, 14);
    // No wait comes between the drop and this deletion, so dropped photos may still be on their
    // way when the slide in front of them goes. In the end there are 3 + 5 - 1 = 7 slides, and the
    // five new ones must still be in one row at the front.
    board->SetSelectedFrame(&first->Frame);
    PressDelete();
    WaitFor(7);
    EXPECT_THAT(
        Slides(), ElementsAre("IMG_0010", "IMG_0011", "IMG_0012", "IMG_0013", "IMG_0014", "IMG_0001", "IMG_0002"));

    SBItem* const moved = board->GetItems(0);
    DropPhotos(20, 21);
    board->SetSelectedFrame(&moved->Frame);
    // Scrolled to the end, the right edge of the board lies behind the last slide, so IMG_0010 is
    // moved there from the front while two photos are still being added: 7 + 2 = 9.
    board->SetScrollValue(board->MaxScrollValue());
    board->DragDrop(board, board->Width() - 3, 30);
    WaitFor(9);
    EXPECT_THAT(Slides(),
        ElementsAre("IMG_0020", "IMG_0021", "IMG_0011", "IMG_0012", "IMG_0013", "IMG_0014", "IMG_0001", "IMG_0002",
            "IMG_0010"));
}

TEST_F(SlideshowSample, DeleteTakesTheTransitionThatIsSelected)
{
    board->SetSelectedTransition(&board->GetItems(0)->Transition);
    PressDelete();
    // The second press finds the transition already gone and must not take the slide in its place.
    PressDelete();
    EXPECT_EQ(board->GetCount(), 3);
    EXPECT_FALSE(board->GetItems(0)->Transition.HasEffect());
    EXPECT_TRUE(board->GetItems(1)->Transition.HasEffect());
}

}
