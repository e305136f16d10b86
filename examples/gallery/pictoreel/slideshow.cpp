// Photos become slides by dragging them onto the storyboard; the selected transition changes with the list.

#include "photo_folder.h"
#include "photos.h"
#include "pictoreel/storyboard/browser/thumbnail_browser.h"
#include "pictoreel/storyboard/lists/transitions_list.h"
#include "pictoreel/storyboard/strip/storyboard.h"
#include "platform/com/server.h"
#include "platform/ui/pack/controls/skin_combo_box.h"
#include "ui/skinned.h"

namespace gallery {
namespace {

using namespace pictoreel;

constexpr int kCrossfade = 1;
constexpr double kTransitionTime = 1000;

class SlideshowEditor : public TComponent {
public:
    SlideshowEditor(Stage& stage, TKVZThumbnailBrowser& photos, StoryBoard& board, TVideoComposeListView& transitions,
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
        for (int i : {0, 1, 2})
            AddSlide(i, photos.Files(i));

        board.OnDragOver = {this, &SlideshowEditor::DragOver};
        board.OnDragDrop = {this, &SlideshowEditor::Drop};
        board.OnOnWMChar = {this, &SlideshowEditor::Key};
        transitions.OnSelect = transitions.OnClick = {this, &SlideshowEditor::ChooseTransition};
        categories.OnChange = {this, &SlideshowEditor::ShowCategory};
    }

private:
    void AddSlide(int index, const std::string& photo)
    {
        SBItem* const item = board_.Insert(index);
        item->Frame.SetImage(files_->LoadScaled(photo, board_.FrameWidth, board_.FrameHeight).Get());
        item->Frame.Caption = base::Path(photo).stem().string();
        item->Frame.Hint = photo;
        item->Transition.Type = kCrossfade;
        item->Transition.Duration = kTransitionTime;
        board_.SetSelectedFrame(&item->Frame);
    }

    void DragOver(TComponent*, TComponent* source, int, int, TDragState, SBItem*, SBItemType, bool& accept)
    {
        accept = source == &photos_ ? photos_.SelectFileCount() > 0
                                    : source == &board_ && board_.IndexOfF(board_.SelectedFrame()) >= 0;
    }

    void Drop(TComponent*, TComponent* source, int x, int y, SBItem*, SBItemType)
    {
        int const index = board_.DropIndex(x, y);
        int const from = board_.IndexOfF(board_.SelectedFrame());
        if (source == &board_)
            board_.MoveItem(from, from < index ? index - 1 : index);
        else
            for (int i = photos_.SelectFileCount() - 1; i >= 0; i--)
                AddSlide(index, photos_.SelectedFile(i));
        board_.MakeVisible(board_.IndexOfF(board_.SelectedFrame()));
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

    TKVZThumbnailBrowser& photos_;
    StoryBoard& board_;
    TVideoComposeListView& transitions_;
    TspSkinComboBox& categories_;
    ComPtr<IImageFile3> const files_ = com::Create<ImageFile3>();
};

Sample const sample("pictoreel.Slideshow",
    [](Stage& stage) {
        TForm* const form = &stage.Form();
        auto* const photos = stage.Add<TKVZThumbnailBrowser>({12, 12, 400, 342});
        photos->ViewStyle = tbbPreviewTop;
        photos->ThumbnailWidth = 96;
        photos->ThumbnailHeight = 72;
        photos->DragMode = dmAutomatic;
        photos->ShowLevelUp = false;
        if (stage.Skinned())
            photos->SetSkinData(&common::SuiteSkin());
        photos->SetDirectory(PhotoFolder());
        stage.IsReady = [=] { return photos->HasThumbnailsInSight(); };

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
        board->ShowHint = true;
        board->EndItem()->Frame.Text = "Drop photos here";
        photos->Anchors = {akLeft, akTop, akBottom};
        categories->Anchors = {akLeft, akTop, akRight};
        transitions->Anchors = {akLeft, akTop, akRight, akBottom};
        board->Anchors = {akLeft, akRight, akBottom};
        new SlideshowEditor(stage, *photos, *board, *transitions, *categories);
        board->SetSelectedTransition(&board->GetItems(0)->Transition);
        stage.Form().SetActiveControl(board);
    },
    {800, 516});

}
}
