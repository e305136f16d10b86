/*
 * Watches a scrolling text view through its pixels: the tests set the clock forward by hand, and
 * Top() and Way() find where the dark letters are and how far they moved. The constructor writes a
 * document of one line, and each test starts the view with Execute(). The expected rows follow
 * from the speed times the time advanced.
 */
#include "common/controls/document_view.h"
#include "platform/base/files.h"
#include "tests/support/window_test.h"

namespace common {
namespace {

// A view of 100 rows that shows a text of one line, whose font makes a black bar of it.
class DocumentView : public WindowTest {
protected:
    DocumentView()
    {
        Write("{\\rtf1 HHHH\\par}");
        form->SetBounds(0, 0, 200, 100);
        view->FileName = file;
        view->ScrollSpeed = 16;
        form->Show();
    }

    void Write(std::string_view document) { base::ReplaceFile(file, document); }
    // The first row with letters; -1 when nothing is seen.
    int Top()
    {
        const TBitmap& picture = form->Compose();
        for (int y = 0; y < picture.Height(); y++)
            for (int x = 0; x < picture.Width(); x++)
                if ((picture.Pixel(x, y) & 0xFF) < 0x60)
                    return y;
        return -1;
    }
    // By how many rows it moves up in a second.
    int Way()
    {
        int const top = Top();
        Clock::Main().Advance(1000);
        // Positive is up, since rows count downwards. Both readings must find letters: with a -1
        // among them the difference means nothing.
        return top - Top();
    }

    base::TempFolder folder;
    std::string const file = folder.Location() / "text.rtf";
    TKVZDocumentView* const view = Add<TKVZDocumentView>({0, 0, 200, 100});
};

TEST_F(DocumentView, ScrollsWithoutAnEnd)
{
    view->Execute();
    EXPECT_EQ(Top(), -1) << "it comes from below";
    std::vector<int> steps;
    Clock::Main().Advance(2000);
    for (int i = 0, before = Top(); i < 40; i++, before = Top()) {
        // 25 ms are 0.4 rows at this speed, so two rows in one step would be a jump.
        Clock::Main().Advance(25);
        steps.push_back(before - Top());
    }
    EXPECT_THAT(steps, testing::Each(testing::AnyOf(0, 1))) << "row by row";
    EXPECT_NEAR(Way(), 16, 1);
    // About 64 rows are done by now; 48 more make 112 and take the line out at the top. The next
    // 48 bring it in from below again.
    Clock::Main().Advance(3000);
    EXPECT_EQ(Top(), -1);
    Clock::Main().Advance(3000);
    EXPECT_GT(Top(), 50);
    view->ScrollSpeed = -16;
    EXPECT_NEAR(Way(), -16, 1);
    view->Stop();
    EXPECT_EQ(Way(), 0);
}

TEST_F(DocumentView, IsHeldAndDragged)
{
    view->Execute();
    Clock::Main().Advance(3000);
    int const top = Top();
    person.MoveTo(view);
    person.Press();
    EXPECT_EQ(Way(), 0);
    // It was pressed in the middle, at row 50, so row 70 drags the text 20 rows down.
    person.MoveTo({view, {100, 70}});
    EXPECT_EQ(Top(), top + 20);
    person.Release();
    EXPECT_NEAR(Way(), -16, 1) << "it goes on the way it was moved";
    view->Stop();
    person.Click(view);
    EXPECT_EQ(Way(), 0);
}

TEST_F(DocumentView, ComesBackFromFarOutOfSight)
{
    view->Execute();
    for (int far : {-500, 500})
        for (int last_move : {-10, 10}) {
            person.MoveTo(view);
            person.Press();
            // At 16 rows a second 500 rows would take half a minute. The line has to be back
            // within 2 seconds, whichever way the last move sends it.
            person.MoveTo({view, {100, 50 + far}});
            person.MoveTo({view, {100, 50 + far + last_move}});
            person.Release();
            Clock::Main().Advance(2000);
            EXPECT_NE(Top(), -1) << far << " " << last_move;
        }
}

TEST_F(DocumentView, TheWheelChangesTheSpeed)
{
    view->ScrollSpeed = 2;
    view->Execute();
    std::vector<int> speeds;
    for (int i = 0; i < 4; i++) {
        person.TurnWheel(view, -1);
        speeds.push_back(view->ScrollSpeed);
    }
    // The speed rests at 0 for one more turn before it changes its sign.
    EXPECT_THAT(speeds, testing::ElementsAre(1, 0, 0, -1));
    view->ScrollSpeed = 2;
    view->UpdateScrollSpeed(-5);
    EXPECT_EQ(view->ScrollSpeed, 0) << "it stops before it turns";
    view->SetMaxStep(0);
    for (int i = 0; i < 50; i++)
        person.TurnWheel(view, -1);
    EXPECT_EQ(view->ScrollSpeed, -30);
    view->SetMaxStep(1);
    view->ScrollSpeed = 0;
    // A speed that was set to 0 takes the first turn at once, without that rest.
    person.TurnWheel(view, 1);
    EXPECT_EQ(view->ScrollSpeed, 1);
}

TEST_F(DocumentView, KeepsOrEmptiesTheText)
{
    view->Execute();
    Clock::Main().Advance(3000);
    view->Stop();
    view->FileName = "missing.rtf";
    view->Execute();
    EXPECT_NE(Top(), -1) << "a missing file changes nothing";
    view->Stop();
    view->FileName = file;
    Write("{\\rtf1 HHHH\\par}}");
    view->Execute();
    // A new width must not bring the old text back. Ten seconds are 160 rows, twice the height, so
    // a text that is still there would be seen in one of the looks.
    view->SetBounds(0, 0, 150, 80);
    for (int i = 0; i < 10; i++) {
        Clock::Main().Advance(1000);
        EXPECT_EQ(Top(), -1) << "a damaged one is not shown";
    }
}

}
}
