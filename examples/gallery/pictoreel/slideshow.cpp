// Photos and clips become slides by dragging them onto the storyboard. Transitions are dragged between two slides, or
// clicked for the selected one.

#include "photo_folder.h"
#include "photos.h"
#include "pictoreel/storyboard/browser/thumbnail_browser.h"
#include "pictoreel/storyboard/lists/transitions_list.h"
#include "pictoreel/storyboard/strip/storyboard.h"
#include "platform/com/server.h"
#include "platform/media/video_file.h"
#include "platform/ui/pack/controls/skin_combo_box.h"
#include "platform/ui/pack/controls/skin_display.h"
#include "ui/skinned.h"

#include <deque>

namespace gallery {
namespace {

using namespace pictoreel;

// Key stores this as the type to take a transition away, while its slide stays.
constexpr int kNoTransition = -1;
constexpr int kCrossfade = 1;
constexpr double kTransitionTime = 1000;

// A photo, or the first picture of a clip.
ComPtr<IKIVUncompressedVideoFrame> ReadFirstPicture(const std::string& path, TSize box)
{
    // Tried first. Only a file that gives no photo is opened as a clip.
    if (auto photo = ThumbnailLoader::ReadPhoto(path, box))
        return photo;
    auto const clip = com::Create<CVideoFile3>();
    ComPtr<IVODUzuruData> picture;
    // Each step needs the one before, and the first that fails ends the attempt with null.
    if (!clip || clip->Open(path) != S_OK || clip->ReadVideo(picture) != S_OK || !picture)
        return nullptr;
    return picture.As<IKIVUncompressedVideoFrame>();
}

// Ties the browser, the board, the list of transitions, its categories and the label together.
// Dropped photos go into a queue, their pictures are read by the loader, and PlaceSlides puts them
// on the board in the order of the queue. Until then the user may go on editing, so a waiting
// slide remembers the item it goes before, not an index.
class SlideshowEditor : public TComponent {
public:
    SlideshowEditor(Stage& stage, TKVZThumbnailBrowser& photos, StoryBoard& board, TVideoComposeListView& transitions,
        TspSkinComboBox& categories, TspSkinLabel& refusal)
        : TComponent(&stage.Form())
        , photos_(&photos)
        , board_(&board)
        , transitions_(&transitions)
        , categories_(&categories)
        , refusal_(&refusal)
    {
        categories.Items.Add("All transitions");
        for (int i = 0; i < transitions.GetCategoriesCount(); i++)
            categories.Items.Add(transitions.GetCategoryName(i));
        categories.ItemIndex = 0;
        // Called by hand, as OnChange is connected only further down.
        ShowCategory(nullptr);
        // The first slides take the same way as dropped ones. AddSlides copies the selection into
        // the queue, so it can be cleared at once, though the pictures are not read yet.
        photos.SelectRange(0, 2);
        AddSlides(0);
        photos.ClearSelection();

        board.OnDragOver = {this, &SlideshowEditor::DragOver};
        board.OnDragDrop = {this, &SlideshowEditor::Drop};
        board.OnOnWMChar = {this, &SlideshowEditor::Key};
        // Both events count, so that a click on the transition that is already selected applies it
        // too.
        transitions.OnSelect = transitions.OnClick = {this, &SlideshowEditor::ChooseTransition};
        categories.OnChange = {this, &SlideshowEditor::ShowCategory};
    }

    // Refused files leave the queue as well, so they do not hold this up.
    bool IsReady() const { return coming_.empty(); }

private:
    struct Slide {
        pictoreel::Photo file;
        Ref<SBItem> next; // none at the end
    };

    // Those that are selected. They come one after another, as their pictures are read.
    void AddSlides(int index)
    {
        // Starts a new list of refusals. Slides of an earlier drop may still be in the queue; if
        // they are refused later, they are named in the new list.
        refused_.clear();
        ShowRefusal("");
        shows_next_ = true;
        for (int i = 0; i < photos_->Count(); i++) {
            auto const& file = static_cast<const TKVZTBItem&>(*photos_->Items(i));
            // All get the same next item and so keep their order: three photos dropped at 2 end up
            // at 2, 3 and 4. Folders may be selected, but never become slides.
            if (file.Selected() && !file.IsFolder)
                coming_.push_back({file.AsPhoto(), board_->GetItems(index)});
        }
        // Goes through the whole queue, so pictures that earlier drops still wait for are asked
        // for again.
        std::vector<pictoreel::Photo> wanted;
        for (const Slide& slide : coming_)
            if (!pictures_.Find(slide.file))
                wanted.push_back(slide.file);
        pictures_.Load(std::move(wanted), {board_->FrameWidth, board_->FrameHeight});
        // Some pictures may have been read before, and those slides can be placed right away.
        PlaceSlides();
    }

    void PlaceSlides()
    {
        // Stops at the first slide whose picture has not been read, even if later ones are ready;
        // otherwise the slides would land in the order of loading. An entry with an empty picture
        // has been tried in vain and is refused.
        while (board_ && !coming_.empty()) {
            const Thumbnail* const thumbnail = pictures_.Find(coming_.front().file);
            if (!thumbnail)
                break;
            if (thumbnail->picture.Empty())
                Refuse(coming_.front().file);
            else
                PlaceSlide(coming_.front(), thumbnail->picture);
            coming_.pop_front();
        }
    }

    void Refuse(const pictoreel::Photo& file)
    {
        // Names add up, as in "Notes.txt, Plan.txt", until the next drop.
        refused_ += (refused_.empty() ? "" : ", ") + base::Path(file.path).filename().string();
        ShowRefusal("Left out, for want of a picture: " + refused_);
    }

    void ShowRefusal(const std::string& text)
    {
        if (refusal_)
            refusal_->Caption = text;
    }

    void PlaceSlide(const Slide& slide, const TBitmap& picture)
    {
        // The index is looked up only now, since slides may have been added, moved or deleted
        // since the drop.
        SBItem* const item = board_->Insert(board_->IndexOfI(slide.next));
        item->Frame.Picture = picture;
        item->Frame.Caption = base::Path(slide.file.path).stem().string();
        item->Frame.Hint = slide.file.path;
        item->Transition.Type = kCrossfade;
        item->Transition.Duration = kTransitionTime;
        // Only the first slide after a drop is selected and scrolled to; those that follow leave
        // the selection alone.
        if (std::exchange(shows_next_, false)) {
            board_->SetSelectedFrame(&item->Frame);
            board_->MakeVisible(board_->IndexOfI(item));
        }
    }

    void DragOver(TComponent*, TComponent* source, int x, int y, TDragState, SBItem*, SBItemType, bool& accept)
    {
        if (!source)
            return; // deleted meanwhile
        // The index is a gap, not a slide. With four slides, a transition may go to 1, 2 or 3:
        // before the first and after the last there is nothing to join.
        int const index = board_->DropIndex(x, y);
        if (source == photos_)
            accept = photos_->SelectFileCount() > 0;
        else if (source == transitions_)
            accept = transitions_->Selected() && index > 0 && index < board_->GetCount(); // between two slides
        else
            accept = source == board_ && board_->IndexOfF(board_->SelectedFrame()) >= 0;
    }

    void Drop(TComponent*, TComponent* source, int x, int y, SBItem*, SBItemType)
    {
        int const index = board_->DropIndex(x, y);
        if (source == photos_)
            return AddSlides(index);
        if (source == transitions_) {
            // A transition belongs to the slide before the gap. DragOver let only gaps from 1 on
            // through, so index - 1 is valid. ChooseTransition then works on what is selected
            // here.
            board_->SetSelectedTransition(&board_->GetItems(index - 1)->Transition);
            return ChooseTransition(nullptr);
        }
        int const from = board_->IndexOfF(board_->SelectedFrame());
        // Taking the slide out moves those after it up by one. Dragged from 1 to gap 4 it ends at
        // 3, but from 3 to gap 1 it ends at 1.
        MoveSlide(from, from < index ? index - 1 : index);
    }

    // Slides that are still coming stay together.
    void ComeBefore(const SBItem* next, SBItem* instead)
    {
        for (Slide& slide : coming_)
            if (slide.next == next)
                slide.next = instead;
    }

    void MoveSlide(int from, int to)
    {
        // Nothing was selected, or the slide was dropped where it already is.
        if (from < 0 || from == to)
            return;
        SBItem* const slide = board_->GetItems(from);
        // Has to come before the move, while the old neighbour can still be found. Slides waiting
        // to go before the moved one would otherwise travel with it.
        ComeBefore(slide, board_->GetItems(from + 1));
        board_->MoveItem(from, to);
        // If the slide now stands where others are still arriving, they go before it. With X1
        // placed and X2 waiting to go before C, a slide moved between X1 and C would otherwise
        // part them.
        ComeBefore(board_->GetItems(to + 1), slide);
        board_->MakeVisible(to);
    }

    void Key(TComponent*, TKey key, TShiftState, bool& handled)
    {
        int const selected = board_->IndexOfI(board_->SelectedItem());
        if (key != VK_DELETE || selected < 0)
            return;
        handled = true;
        // With a transition selected, the key removes just that and not the slide it belongs to.
        if (SBTransition* const transition = board_->SelectedTransition()) {
            transition->Type = kNoTransition;
            return;
        }
        // Done before the item is deleted: a waiting slide without a next item counts as one for
        // the end.
        ComeBefore(board_->GetItems(selected), board_->GetItems(selected + 1));
        board_->Delete(selected);
    }

    void ChooseTransition(TComponent*)
    {
        // It may be on its way to another place.
        if (!board_ || transitions_->MouseCapture())
            return;
        auto* const chosen = static_cast<TVideoComposeListItem*>(transitions_->Selected());
        // Does nothing if no slide or no transition is selected.
        if (SBItem* const slide = board_->GetItems(board_->IndexOfI(board_->SelectedItem())); slide && chosen)
            slide->Transition.Type = chosen->EffectID;
    }

    void ShowCategory(TComponent*)
    {
        if (!transitions_)
            return;
        // The handler is off while the list is refilled, or a change of selection in there could
        // alter the transition of the selected slide.
        auto const chosen = std::exchange(transitions_->OnSelect, nullptr);
        // Item 0 stands for all and gives -1; category 0 is item 1.
        transitions_->Fill(categories_->ItemIndex - 1);
        transitions_->OnSelect = chosen;
    }

    // Any of them may go before the others.
    Ref<TKVZThumbnailBrowser> photos_;
    Ref<StoryBoard> board_;
    Ref<TVideoComposeListView> transitions_;
    Ref<TspSkinComboBox> categories_;
    Ref<TspSkinLabel> refusal_;
    ThumbnailLoader pictures_{[this] { PlaceSlides(); }, ReadFirstPicture};
    std::deque<Slide> coming_;
    bool shows_next_ = false; // the first one of those that come
    std::string refused_;
};

Sample const sample("pictoreel.Slideshow",
    [](Stage& stage) {
        TForm* const form = &stage.Form();
        auto* const photos = AddSkinned<TKVZThumbnailBrowser>(stage, {12, 12, 400, 342});
        photos->ViewStyle = tbbPreviewTop;
        photos->ThumbnailWidth = 96;
        photos->ThumbnailHeight = 72;
        photos->DragMode = dmAutomatic;
        photos->ShowLevelUp = false;
        photos->SetDirectory(PhotoFolder());

        auto* const categories = AddSkinned<TspSkinComboBox>(stage, {412, 12, 788, 36}, "combobox");
        auto* const transitions = AddSkinned<TVideoComposeListView>(stage, {412, 44, 788, 342});
        auto* const samples = new TImageList(form, 80, 60);
        samples->Add(Photo(1, {80, 60}));
        samples->Add(Photo(3, {80, 60}));
        transitions->LargeImages = samples;
        transitions->HideSelection = false;
        transitions->DragMode = dmAutomatic;

        auto* const board = AddSkinned<StoryBoard>(stage, {12, 354, 788, 504});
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
        auto* const refusal = AddSkinned<TspSkinLabel>(stage, {12, 508, 788, 524}, "stdlabel");
        refusal->Anchors = board->Anchors;
        // Made last, because its constructor at once selects photos in the folder and reads the
        // frame size of the board.
        auto* const editor = new SlideshowEditor(stage, *photos, *board, *transitions, *categories, *refusal);
        stage.IsReady = [=] { return photos->HasThumbnailsInSight() && editor->IsReady(); };
        stage.Form().SetActiveControl(board);
    },
    {800, 532});

}
}
