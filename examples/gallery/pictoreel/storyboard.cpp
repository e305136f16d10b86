/*
 * Fills two storyboards with slides, one as a single row and one with several rows that scroll
 * vertically. AddStoryboard does what they have in common; the sample then selects a frame in the
 * first and a transition in the second, and disables one slide there.
 */
#include "pictoreel/storyboard/strip/storyboard.h"
#include "photos.h"
#include "ui/skinned.h"

namespace gallery {
namespace {

using namespace pictoreel;

// One name for each picture: both are picked by the remainder of kPhotos, so the two counts have
// to agree.
constexpr const char* kNames[] = {"Morning", "Summit", "Valley", "Evening", "Night"};

StoryBoard* AddStoryboard(Stage& stage, const TRect& place, int slides)
{
    auto* const board = AddSkinned<StoryBoard>(stage, place, "StoryBoard");
    board->FrameWidth = 120;
    board->FrameHeight = 90;
    board->TransWidth = 44;
    board->TransHeight = 33;
    board->TransImageA = Photo(1, {88, 66});
    board->TransImageB = Photo(3, {88, 66});
    board->EndItem()->Frame.Text = "Drop photos here";
    board->Insert(0, slides);
    for (int i = 0; i < slides; i++) {
        SBItem* const item = board->GetItems(i);
        item->Frame.Picture = Photo(i, {240, 180});
        item->Frame.Caption = kNames[i % kPhotos];
        item->Frame.Hint = std::string(kNames[i % kPhotos]) + ", 8 seconds";
        item->Transition.Duration = 1000;
        // Every third slide has no transition. The others get a new type each: 1, 2, -1, 4, 5, -1
        // and so on.
        item->Transition.Type = i % 3 == 2 ? -1 : i + 1;
    }
    return board;
}

Sample const sample("pictoreel.StoryBoard",
    [](Stage& stage) {
        StoryBoard* const row = AddStoryboard(stage, {12, 12, 788, 162}, 9);
        row->SetSelectedFrame(&row->GetItems(1)->Frame);
        row->SetFocus();
        StoryBoard* const rows = AddStoryboard(stage, {12, 174, 788, 480}, 12);
        rows->ScrollType = Vertical;
        rows->HideSelection = false;
        rows->SetSelectedTransition(&rows->GetItems(0)->Transition);
        stage.GrowWithWindow();
        rows->GetItems(2)->Frame.Enabled = false;
    },
    {800, 492});

}
}
