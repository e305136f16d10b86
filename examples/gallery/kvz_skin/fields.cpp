#include "parts.h"

#include "platform/ui/draw/smooth.h"

namespace skin::kvz {
namespace {

// Of one kind for all fields.
KvzSkinRecord FieldFrame()
{
    KvzSkinRecord record = Record("Field", {kPaper, kPaper});
    record.SetPictures(Frames(), true);
    return record;
}

KvzSkinRecord InFieldFrame(const std::string& name, std::vector<int32_t> margins = {2, 2})
{
    KvzSkinRecord record = Record(name, {}, std::move(margins));
    record.links.push_back({"Field", ""});
    return record;
}

TBitmap Arrow(TSize size, bool up, TColor color)
{
    TBitmap picture(size.width, size.height);
    TCanvas canvas(picture);
    double const x = size.width / 2.0, y = size.height / 2.0, away = up ? -1.5 : 1.5;
    TSmoothCanvas(canvas).MoveTo({x - 3, y - away}).LineTo({x, y + away}).LineTo({x + 3, y - away}).Stroke(color, 1.5);
    return picture;
}

KvzSkinRecord SpinButton()
{
    constexpr int kWide = 16, kCap = 3;
    KvzSkinRecord record = Record("TKVZSpinButton");
    std::vector<TBitmap> all;
    for (TColor face : {kPaper, kHot, kDown, kPaper}) {
        TBitmap const box = Draw({kWide, 2 * kCap + 1}, {face, clNone, 0, 2});
        TColor const color = all.size() < 30 ? kText : kDisabledText;
        Append(all,
            {Part(box, {0, 0, kWide, kCap}), Part(box, {0, kCap, kWide, kCap + 1}),
                Part(box, {0, kCap + 1, kWide, 2 * kCap + 1}), Arrow({9, 7}, true, color),
                Arrow({9, 7}, false, color)});
    }
    record.SetPictures(all, true);
    return record;
}

KvzSkinRecord ComboBox()
{
    KvzSkinRecord record = InFieldFrame("TKVZComboBox", {2});
    record.colors = {kText, kText, kText, kDisabledText, kSelection};
    std::vector<TBitmap> all;
    for (TColor face : {kPaper, kPaper, kHot, kPaper}) {
        TBitmap const box = Draw({18, 9}, {face, clNone, 0, 2});
        TBitmap const glyph = Arrow({9, 7}, false, all.size() < 24 ? kText : kDisabledText);
        Append(all, {Part(box, {0, 0, 18, 4}), Part(box, {0, 4, 18, 5}), Part(box, {0, 5, 18, 9}), glyph});
    }
    record.SetPictures(all, true);
    return record;
}

}

std::vector<KvzSkinRecord> SkinOfFields()
{
    return {
        FieldFrame(),
        InFieldFrame("TKVZEdit"),
        InFieldFrame("TKVZMemo"),
        InFieldFrame("TKVZSpin"),
        SpinButton(),
        ComboBox(),
    };
}

}
