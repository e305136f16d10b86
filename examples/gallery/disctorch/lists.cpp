/*
 * Shows the current folder in four list views, one for each view style, and a pair of check lists.
 * A Folder reads the files and makes their images once, then fills each view from that shared
 * data. Sorting belongs to the single view: SortBy keeps its state in the column images, and both
 * Fill and a click on a column header go through it. Image numbers are Kind values followed by the
 * two sort marks, so the order in which images are added must not change.
 */
#include "disctorch/kvz/lists/kvzchecklistbox.h"
#include "disctorch/kvz/lists/kvzlistview.h"
#include "icons.h"
#include "platform/base/collation.h"
#include "platform/ui/draw/smooth.h"
#include "platform/ui/shell/items.h"
#include "skin.h"

#include <filesystem>

namespace gallery {
namespace {

using namespace disctorch;

// Small images after those of the kinds: by which column the files are sorted, and how.
constexpr int kAscending = kFile + 1;
constexpr int kDescending = kFile + 2;

// For kAscending the base lies at 10 and the tip at 6, so the triangle points up; any other image
// swaps the two and points down.
TBitmap Triangle(int image)
{
    TBitmap picture(16, 16);
    TCanvas canvas(picture);
    double const base = image == kAscending ? 10 : 6;
    TSmoothCanvas shape(canvas);
    shape.MoveTo({4, base}).LineTo({12, base}).LineTo({8, 16 - base}).Fill(Hex(0x5A6472));
    return picture;
}

// The column's image doubles as the memory of its direction. A column that shows kAscending turns
// to kDescending; any other, including one not sorted by before, starts with kAscending.
void SortBy(TKVZListView& list, TKVZListColumn* column)
{
    int const image = column->ImageIndex() == kAscending ? kDescending : kAscending;
    // The old image has been read above; clearing first would lose the direction and each click
    // would sort ascending.
    for (const auto& other : list.Columns)
        other->SetImageIndex(-1);
    column->SetImageIndex(image);
    // Index and image are captured by value because the handler outlives this call.
    list.OnCompare = [index = column->Index(), image](
                         TComponent*, TKVZListItem* first, TKVZListItem* second, int, int& compare) {
        // Sizes are compared as numbers from Data, since as text "10 KB" would come before "9 KB".
        // A first item of 100 bytes against a second of 200 gives 1 here, and -1 once negated for
        // kDescending. Column 0 is the caption, so the others look one place lower in SubItems:
        // column 2 reads SubItems[1].
        if (index == 1)
            compare = first->Data() < second->Data() ? 1 : first->Data() > second->Data() ? -1 : 0;
        else if (index == 0)
            compare = base::CompareNames(second->Caption(), first->Caption());
        else
            compare = base::CompareNames(second->SubItems[index - 1], first->SubItems[index - 1]);
        if (image == kDescending)
            compare = -compare;
    };
    list.SortType = sData;
    list.Sort();
}

// The image lists are created with the form as owner and are not deleted here, so the views can go
// on using them after the Folder, a local of the sample, is gone.
class Folder {
public:
    Folder(TForm& form, const ShellItem& folder)
        : small_(new TImageList(&form))
        , large_(new TImageList(&form, 32, 32))
        , thumbnails_(new TImageList(&form, 96, 64))
    {
        // Added in the order of Kind, so that a kind's value is also its image number: 0, 1 and 2.
        // The triangles follow as 3 and 4, in the small images only.
        for (Kind kind : {kFolder, kPicture, kFile}) {
            small_->Add(Icon(16, kind));
            large_->Add(Icon(32, kind));
        }
        for (int image : {kAscending, kDescending})
            small_->Add(Triangle(image));
        // A folder whose children can't be had counts as empty.
        for (const ShellItem& file : folder.Children().value_or(std::vector<ShellItem>())) {
            TBitmap const picture = file.IsFolder() ? TBitmap() : Load(file);
            // Whether a file is a picture is decided by loading it, not by its name.
            Kind const kind = file.IsFolder() ? kFolder : picture.Empty() ? kFile : kPicture;
            files_.push_back({file, kind, AddThumbnail(picture.Empty() ? Icon(48, kind) : picture)});
        }
    }

    void Fill(TKVZListView& list) const
    {
        list.SetSmallImages(small_);
        list.SetLargeImages(large_);
        list.SetThumbImages(thumbnails_);
        for (const auto& [file, kind, thumbnail] : files_) {
            TKVZListItem* const item = list.Items.Add();
            item->SetCaption(file.DisplayName());
            item->SetImageIndex(kind);
            // The state index carries the number that AddThumbnail returned, as thumbnails are
            // numbered by file and not by kind.
            item->SetStateIndex(thumbnail);
            // The -1 keeps folders apart from empty files, whose size is 0, when sorting by size.
            item->SetData(file.IsFolder() ? -1 : file.Details().size);
            // Rounds up to whole KB: 1 byte gives 1, 1025 bytes give 2, and 0 stays 0.
            std::string const size = std::to_string((file.Details().size + 1023) / 1024) + " KB";
            item->SubItems = {file.IsFolder() ? "" : size, file.TypeName()};
        }
        // Needs the columns to be there already, so the caller adds them before Fill.
        SortBy(list, list.Columns[0]);
    }

private:
    struct File {
        ShellItem item;
        Kind kind;
        int thumbnail;
    };

    // Empty when the file is no picture.
    static TBitmap Load(const ShellItem& file)
    {
        // 20971520 bytes. Files of this size or more are not opened and pass for plain files.
        constexpr int64_t kLargest = 20 << 20;
        return file.Details().size < kLargest ? TBitmap::Load(file.Path()) : TBitmap();
    }

    int AddThumbnail(const TBitmap& picture)
    {
        TSize const room{thumbnails_->Width(), thumbnails_->Height()};
        // The 1.0 keeps small pictures from being enlarged. One of 1920 by 1080 gets 0.05 from its
        // width and about 0.059 from its height; the smaller wins, giving 96 by 54, placed 5
        // pixels from the top. An icon of 48 stays as it is, at 24, 8.
        double const scale = std::min({1.0, 1.0 * room.width / picture.Width(), 1.0 * room.height / picture.Height()});
        TSize const size{static_cast<int>(picture.Width() * scale), static_cast<int>(picture.Height() * scale)};
        TBitmap thumbnail(room.width, room.height);
        TRect const place = TRect::At({(room.width - size.width) / 2, (room.height - size.height) / 2}, size);
        TCanvas(thumbnail).SmoothDraw(place, picture, picture.Area());
        return thumbnails_->Add(thumbnail);
    }

    TImageList* const small_;
    TImageList* const large_;
    TImageList* const thumbnails_;
    std::vector<File> files_;
};

Sample const list_view("disctorch.TKVZListView",
    [](Stage& stage) {
        Folder const folder(stage.Form(), *ShellItem::Parse(std::filesystem::current_path()));
        TRect const place{10, 10, 410, 240};
        for (TViewStyle view : {vsReport, vsList, vsIcon, vsSmallIcon}) {
            // The number of the view style picks the cell: 0 stays in place, 3 moves right by 410
            // and down by 240.
            auto* const list = stage.Add<TKVZListView>(place.Moved(view % 2 * 410, view / 2 * 240));
            for (auto [caption, width] : {std::pair{"Name", 190}, {"Size", 70}, {"Type", 115}}) {
                TKVZListColumn* const column = list->Columns.Add();
                column->SetCaption(caption);
                column->SetWidth(width);
            }
            list->Columns[1]->SetAlignment(taRightJustify);
            list->MultiSelect = true;
            list->HotTrack = true;
            list->HotFont = list->Font->With(fsUnderline);
            list->SetSkinContainer(KvzSkin(stage));
            folder.Fill(*list);
            list->ViewStyle = view;
            list->SetItemIndex(0);
            list->OnColumnClick = [list](TComponent*, TKVZListColumn* column) { SortBy(*list, column); };
            list->OnItemClick = [list](TComponent*, int index) {
                Stage::Print("OnItemClick " + list->Items[index]->Caption());
            };
            stage.Log("OnDblClick", list->OnDblClick);
        }
        stage.GrowWithWindow();
    },
    {830, 490});

Sample const check_list("disctorch.TKVZCheckListBox",
    [](Stage& stage) {
        auto const add = [&](const TRect& place) {
            auto* const box = stage.Add<TKVZCheckListBox>(place);
            for (const char* text : {"Verify the disc", "Finalize", "Eject when done", "Copy to the hard disk",
                     "Write the label", "Erase first", "Keep the project", "Shut down afterwards", "Play a sound"})
                box->Items.Add(text);
            box->SetSkinContainer(KvzSkin(stage));
            if (stage.Skinned())
                box->ItemHeight = 17;
            // Counted from 0, these are "Copy to the hard disk" and "Shut down afterwards".
            // OnChange is set only afterwards, so these two toggles print nothing.
            box->Items.ToggleChecked(3);
            box->Items.ToggleChecked(7);
            box->OnChange = [](TComponent*, int index) { Stage::Print("OnChange " + std::to_string(index)); };
            return box;
        };
        add({10, 10, 180, 110});
        auto* const columns = add({190, 10, 490, 110});
        columns->Columns = 2;
        columns->BorderStyle = sFlatRoundRect;
        columns->MultiSelect = true;
        columns->ExtendedSelect = true;
    },
    {500, 120});

}
}
