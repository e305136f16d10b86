// A thousand photos to choose from. Those dragged onto the field below are named there.

#include "common/skin/suite_skin.h"
#include "photo_folder.h"
#include "pictoreel/storyboard/browser/thumbnail_browser.h"
#include "sample.h"

#include <fstream>

namespace gallery {
namespace {

using namespace pictoreel;

// Takes drags from a thumbnail browser only, and shows what was dropped by writing the names into
// its own caption. DragDrop counts on DragOver to have turned other sources away, so a new kind of
// source has to be added to both.
class DropField : public TWinControl {
public:
    using TWinControl::TWinControl;

    void DragOver(TComponent* source, int, int, TDragState, bool& accept) override
    {
        // The cast gives null for any other component, so those are refused, and so is a browser
        // in which no file is selected.
        auto* const browser = dynamic_cast<const TKVZThumbnailBrowser*>(source);
        accept = browser && browser->SelectFileCount() > 0;
    }
    void DragDrop(TComponent* source, int, int) override
    {
        // Unchecked, because DragOver accepts nothing but this class.
        auto const& browser = static_cast<const TKVZThumbnailBrowser&>(*source);
        std::string text = std::to_string(browser.SelectFileCount()) + " photos:";
        // The stem drops the folder and the extension: two files selected give "2 photos: IMG_0006
        // IMG_0007".
        for (int i = 0; i < browser.SelectFileCount(); i++)
            text += " " + base::Path(browser.SelectedFile(i)).stem().string();
        Caption = text;
    }

protected:
    void Paint() override
    {
        canvas_.RoundRect(ClientRect(), 6, clBtnShadow, clWindow);
        canvas_.TextRect(ClientRect().Inset(10, 0), *Caption, {.vertical = taVerticalCenter, .ellipsis = true});
    }
};

TKVZThumbnailBrowser* AddBrowser(Stage& stage, const TRect& place, TBBView style, TSize thumbnail)
{
    auto* const browser = stage.Add<TKVZThumbnailBrowser>(place);
    browser->ViewStyle = style;
    browser->ThumbnailWidth = thumbnail.width;
    browser->ThumbnailHeight = thumbnail.height;
    browser->DragMode = dmAutomatic;
    // The first call of PhotoFolder draws the photos. Later ones return the same folder, so the
    // three browsers show the same files.
    browser->SetDirectory(PhotoFolder());
    if (stage.Skinned())
        browser->SetSkinData(&common::SuiteSkin());
    return browser;
}

Sample const browsers("pictoreel.TKVZThumbnailBrowser",
    [](Stage& stage) {
        // The subfolder and the text file have to be there before the browsers are given the
        // folder. They stay for as long as it does, so other samples that use PhotoFolder in the
        // same run meet them too.
        std::filesystem::create_directory(PhotoFolder() / "Last summer");
        // The stream is a temporary: it is closed at the end of this statement, with the text
        // written out.
        std::ofstream(PhotoFolder() / "Notes.txt") << "What to show first";

        auto* const photos = AddBrowser(stage, {12, 12, 640, 420}, tbbPreviewTop, {120, 90});
        photos->AutoSizeThumbnail = true;
        photos->MinThWidth = 110;
        photos->MaxThWidth = 160;
        photos->ShowHint = true;
        photos->SelectRange(6, 7);
        stage.Log("OnRunFile", photos->OnRunFile);
        stage.Log("OnChangeDir", photos->OnChangeDir);
        auto* const details = AddBrowser(stage, {652, 12, 1012, 420}, tbbPreviewLeft, {96, 72});
        details->CaptionWidth = 180;
        details->FileSortType = stSize;
        auto* const strip = AddBrowser(stage, {12, 432, 1012, 532}, tbbPreviewTopWithoutInfo, {100, 70});
        strip->Orientation = Horizontal;
        // Takes one option out of the set and leaves the others as they were.
        strip->Options = *strip->Options - fvsShowFolder;
        strip->ShowLevelUp = false;
        stage.Add<DropField>({12, 544, 1012, 584})->Caption = "Drag photos here";
        stage.GrowWithWindow();
        // Asked after this function has returned, so the three pointers are captured by value.
        stage.IsReady = [=] {
            return photos->HasThumbnailsInSight() && details->HasThumbnailsInSight() && strip->HasThumbnailsInSight();
        };
    },
    {1024, 596});

// The order of the loop is the order of the pictures: left first, then right.
TImageList* Arrows(TComponent* owner)
{
    auto* const arrows = new TImageList(owner);
    for (TArrow arrow : {arLeft, arRight}) {
        TBitmap picture(arrows->Width(), arrows->Height());
        TCanvas canvas(picture);
        DrawArrow(canvas, picture.Area(), arrow, clBtnText);
        arrows->Add(picture);
    }
    return arrows;
}

Sample const viewers("pictoreel.TKVZListViewer",
    [](Stage& stage) {
        // Static, as the draw handlers below keep a pointer to the colours long after this
        // function is done.
        static TspSkinColors const plain;
        const TspSkinColors* const colors = stage.Skinned() ? &common::SuiteSkin().SkinColors : &plain;
        for (TKVZOrientation orientation : {Vertical, Horizontal}) {
            auto* const viewer =
                stage.Add<TKVZListViewer>(orientation == Vertical ? TRect{12, 12, 468, 220} : TRect{12, 232, 468, 308});
            viewer->SetItemWidth(60);
            viewer->SetItemHeight(60);
            viewer->Orientation = orientation;
            viewer->AutoSize = astInterval;
            viewer->ButtonImage = Arrows(viewer);
            // Each item is drawn here in full: a rounded box, then its index, both in the
            // highlight colours if the item is selected.
            viewer->OnDrawItem = [=](TComponent*, TCanvas& canvas, TKVZListItem* item, const TRect& rect) {
                canvas.RoundRect(rect, 8, colors->cBtnShadow, item->Selected() ? colors->cHighLight : colors->cBtnFace);
                canvas.Font.color = item->Selected() ? colors->cHighLightText : colors->cWindowText;
                canvas.TextRect(rect, std::to_string(item->Index()), {taCenter, taVerticalCenter});
            };
            viewer->SetCount(100);
            // Only after SetCount is there an item 2 to select.
            viewer->Items(2)->SetSelected(true);
            if (stage.Skinned()) {
                viewer->SetSkinDataName("KVZThumbnailItems");
                viewer->SetSkinData(&common::SuiteSkin());
            }
        }
    },
    {480, 320});

}
}
