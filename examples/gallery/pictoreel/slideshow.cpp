// Photos become slides by dragging them onto the storyboard; the selected transition changes with the list.

#include "photos.h"
#include "pictoreel/storyboard/lists/transitions_list.h"
#include "pictoreel/storyboard/strip/storyboard.h"
#include "platform/ui/pack/controls/skin_combo_box.h"
#include "ui/skinned.h"

namespace gallery {
namespace {

using namespace pictoreel;

constexpr int kCrossfade = 1;
constexpr double kTransitionTime = 1000;

class SlideshowEditor : public TComponent {
public:
    SlideshowEditor(Stage& stage, TspSkinListView& photos, StoryBoard& board, TVideoComposeListView& transitions,
        TspSkinComboBox& categories)
        : TComponent(&stage.Form())
        , photos_(photos)
        , board_(board)
        , transitions_(transitions)
        , categories_(categories)
    {
        categories.Items.Add("All transitions");
        for (int i = 0; i < transitions.GetCategoriesCount(); i++)
            categories.Items.Add(transitions.GetCategoryName(i));
        categories.ItemIndex = 0;
        ShowCategory(nullptr);
        for (int photo : {0, 1, 2})
            AddSlide(board.GetCount(), photo);

        board.OnDragOver = {this, &SlideshowEditor::DragOver};
        board.OnDragDrop = {this, &SlideshowEditor::Drop};
        board.OnOnWMChar = {this, &SlideshowEditor::Key};
        transitions.OnSelect = transitions.OnClick = {this, &SlideshowEditor::ChooseTransition};
        categories.OnChange = {this, &SlideshowEditor::ShowCategory};
    }

private:
    void AddSlide(int index, int photo)
    {
        SBItem* const item = board_.Insert(index);
        item->Frame.Picture = Photo(photo, {240, 180});
        item->Frame.Caption = *photos_.Items[photo]->Caption;
        item->Transition.Type = kCrossfade;
        item->Transition.Duration = kTransitionTime;
        board_.SetSelectedFrame(&item->Frame);
    }

    void DragOver(TComponent*, TComponent* source, int, int, TDragState, SBItem*, SBItemType, bool& accept)
    {
        accept = source == &photos_ ? photos_.Selected() != nullptr
                                    : source == &board_ && board_.IndexOfF(board_.SelectedFrame()) >= 0;
    }

    void Drop(TComponent*, TComponent* source, int x, int y, SBItem*, SBItemType)
    {
        int const index = board_.DropIndex(x, y);
        int const from = board_.IndexOfF(board_.SelectedFrame());
        if (source == &photos_)
            AddSlide(index, photos_.Selected()->Index());
        else
            board_.MoveItem(from, from < index ? index - 1 : index);
    }

    void Key(TComponent*, TKey key, TShiftState, bool& handled)
    {
        int const selected = board_.IndexOfI(board_.SelectedItem());
        if (key != VK_DELETE || selected < 0)
            return;
        board_.Delete(selected);
        handled = true;
    }

    void ChooseTransition(TComponent*)
    {
        auto* const chosen = static_cast<TVideoComposeListItem*>(transitions_.Selected());
        if (SBTransition* const transition = chosen ? board_.SelectedTransition() : nullptr)
            transition->Type = chosen->EffectID;
    }

    void ShowCategory(TComponent*)
    {
        auto const chosen = std::exchange(transitions_.OnSelect, nullptr);
        transitions_.Fill(categories_.ItemIndex - 1);
        transitions_.OnSelect = chosen;
    }

    TspSkinListView& photos_;
    StoryBoard& board_;
    TVideoComposeListView& transitions_;
    TspSkinComboBox& categories_;
};

Sample const sample("pictoreel.Slideshow",
    [](Stage& stage) {
        TForm* const form = &stage.Form();
        auto* const photos = AddSkinned<TspSkinListView>(stage, {12, 12, 400, 342}, "listview");
        auto* const pictures = new TImageList(form, 96, 72);
        photos->LargeImages = pictures;
        photos->DragMode = dmAutomatic;
        for (auto* name : {"Morning", "Summit", "Valley", "Evening", "Night"}) {
            pictures->Add(Photo(pictures->Count(), {96, 72}));
            TListItem* const item = photos->Items.Add();
            item->Caption = name;
            item->ImageIndex = item->Index();
        }

        auto* const categories = AddSkinned<TspSkinComboBox>(stage, {412, 12, 788, 36}, "combobox");
        auto* const transitions = AddSkinned<TVideoComposeListView>(stage, {412, 44, 788, 342}, "listview");
        auto* const samples = new TImageList(form, 80, 60);
        samples->Add(Photo(1, {80, 60}));
        samples->Add(Photo(3, {80, 60}));
        transitions->LargeImages = samples;
        transitions->HideSelection = false;

        auto* const board = AddSkinned<StoryBoard>(stage, {12, 354, 788, 504}, "StoryBoard");
        board->FrameWidth = 112;
        board->FrameHeight = 84;
        board->TransWidth = 44;
        board->TransHeight = 33;
        board->TransImageA = Photo(1, {88, 66});
        board->TransImageB = Photo(3, {88, 66});
        board->DragMode = dmAutomatic;
        board->EndItem()->Frame.Text = "Drop photos here";
        new SlideshowEditor(stage, *photos, *board, *transitions, *categories);
        board->SetSelectedTransition(&board->GetItems(0)->Transition);
        stage.Form().SetActiveControl(board);
    },
    {800, 516});

}
}
