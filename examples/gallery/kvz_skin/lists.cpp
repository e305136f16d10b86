#include "parts.h"

#include "platform/ui/draw/smooth.h"

namespace skin::kvz {
namespace {

KvzSkinRecord ListView()
{
    constexpr int kHeader = 21;
    auto const strip = [](TColor face) {
        TBitmap part(4, kHeader);
        TCanvas canvas(part);
        canvas.FillRect(part.Area(), face);
        canvas.FillRect({0, kHeader - 1, part.Width(), kHeader}, kLine);
        return part;
    };
    std::vector<TBitmap> strips;
    for (TColor face : {kWindow, kWindow, kTrack})
        strips.insert(strips.end(), 3, strip(face));
    std::vector<TBitmap> pictures = Frames();
    Append(pictures, strips);
    Append(pictures, std::vector(4, Part(strip(kLine), {0, 0, 1, kHeader})));

    KvzSkinRecord record = Record("TKVZListView", {kPaper, kPaper, kSelection, kText});
    record.links = {{"TKVZCheckBox", ""}};
    record.SetPictures(pictures, true);
    return record;
}

// A triangle that points to the right, or down when the node is open.
TBitmap TreeButton(bool expanded)
{
    TBitmap picture(9, 9);
    TCanvas canvas(picture);
    TSmoothCanvas shape(canvas);
    if (expanded)
        shape.MoveTo({1, 3}).LineTo({8, 3}).LineTo({4.5, 7});
    else
        shape.MoveTo({3, 1}).LineTo({7, 4.5}).LineTo({3, 8});
    shape.Fill(kDownLine);
    return picture;
}

KvzSkinRecord TreeView()
{
    std::vector<TBitmap> pictures;
    Append(pictures, {TreeButton(false), TreeButton(true)});
    std::ranges::copy(Frames(), std::back_inserter(pictures));
    KvzSkinRecord record = Record("TKVZTreeView", {kPaper, kPaper, kSelection, kText});
    record.fonts = {TFont().With(kText), TFont().With(kAccent)};
    record.SetPictures(pictures, true);
    return record;
}

KvzSkinRecord CheckListFrame()
{
    KvzSkinRecord record = Record("CheckListFrame", {kPaper, kPaper});
    record.SetPictures(Frames(), true);
    return record;
}

KvzSkinRecord CheckListBox()
{
    KvzSkinRecord record = Record("TKVZCheckListBox", {kSelection, kText});
    record.links = {{"CheckListFrame", ""}, {"TKVZCheckBox", ""}};
    record.fonts = {TFont().With(kText), TFont().With(kAccent)};
    return record;
}

}

std::vector<KvzSkinRecord> SkinOfLists()
{
    return {ListView(), TreeView(), CheckListFrame(), CheckListBox()};
}

}
