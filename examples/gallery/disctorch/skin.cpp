#include "skin.h"

#include "disctorch/kvz/skin/styles.h"

#include "platform/base/files.h"
#include "platform/ui/draw/smooth.h"

namespace gallery {
namespace {

using namespace disctorch;

constexpr TColor kPaper = clWhite, kWindow = Hex(0xF3F4F6), kTrack = Hex(0xE5E8ED), kLine = Hex(0xC9CED6);
constexpr TColor kText = Hex(0x24292F), kAccent = Hex(0x2563EB), kSelection = Hex(0xDBE7FE);

struct Box {
    TColor inside;
    TColor line = clNone;
    double radius = 3;
    int margin = 0;
};

TBitmap Draw(TSize size, const Box& box, TColor behind = clNone)
{
    TBitmap picture(size.width, size.height);
    TCanvas canvas(picture);
    if (behind != clNone)
        canvas.FillRect(picture.Area(), behind);
    double const inset = box.margin + (box.line == clNone ? 0 : 0.5);
    TSmoothCanvas shape(canvas);
    shape.RoundRect({inset, inset, size.width - inset, size.height - inset}, box.radius).Fill(box.inside);
    if (box.line != clNone)
        shape.Stroke(box.line, 1);
    return picture;
}

TBitmap Part(const TBitmap& picture, const TRect& part)
{
    TBitmap cut(part.Width(), part.Height());
    TCanvas(cut).Copy(0, 0, picture, part);
    return cut;
}

KvzSkinRecord Record(const std::string& name, std::vector<TColor> colors = {}, std::vector<int32_t> data = {})
{
    KvzSkinRecord record;
    record.name = name;
    record.colors = std::move(colors);
    record.data = std::move(data);
    return record;
}

// A thumb in a groove, without arrows.
KvzSkinRecord ScrollBar(bool vertical)
{
    constexpr int kThick = 17, kArrow = 4, kCap = 8;
    auto const along = [&](int length) { return vertical ? TSize{kThick, length} : TSize{length, kThick}; };
    auto const part = [&](int from, int to) {
        return vertical ? TRect{0, from, kThick, to} : TRect{from, 0, to, kThick};
    };
    std::vector<TBitmap> pictures;
    for (TColor thumb : {Hex(0xB4BAC4), Hex(0x9AA3B2), Hex(0x7F8998)}) {
        TBitmap const whole = Draw(along(2 * kCap + 1), {thumb, clNone, 3.5, 5}, kTrack);
        TBitmap const end = Draw(along(kArrow), {kTrack, clNone, 0}, kTrack);
        pictures.insert(pictures.end(),
            {end, end, Part(whole, part(0, kCap)), Part(whole, part(kCap + 1, 2 * kCap + 1)),
                Part(whole, part(kCap, kCap + 1)), Draw(along(1), {kTrack, clNone, 0})});
    }
    KvzSkinRecord record = Record(vertical ? "TKVZVScrollBar" : "TKVZHScrollBar");
    record.SetPictures(pictures, false);
    return record;
}

void Append(std::vector<TBitmap>& pictures, const std::vector<TBitmap>& soft)
{
    pictures.insert(pictures.end(), soft.begin(), soft.end());
    std::ranges::transform(soft, std::back_inserter(pictures), KvzSkinRecord::MaskOf);
}

// Corners, top, bottom, left and right of a box, as it is and with the focus.
std::vector<TBitmap> Frames()
{
    constexpr int kCorner = 4, kSize = 2 * kCorner + 1, kEnd = kSize - kCorner;
    std::vector<TBitmap> soft;
    for (TColor line : {kLine, kAccent}) {
        TBitmap const box = Draw({kSize, kSize}, {kPaper, line});
        for (const TRect& part : {TRect{0, 0, kCorner, kCorner}, {kEnd, 0, kSize, kCorner}, {0, kEnd, kCorner, kSize},
                 {kEnd, kEnd, kSize, kSize}, {kCorner, 0, kEnd, 2}, {kCorner, kSize - 2, kEnd, kSize},
                 {0, kCorner, 2, kEnd}, {kSize - 2, kCorner, kSize, kEnd}})
            soft.push_back(Part(box, part));
    }
    std::vector<TBitmap> pictures;
    Append(pictures, soft);
    return pictures;
}

// Its first five are empty boxes, the others ticked ones.
KvzSkinRecord CheckBoxes()
{
    constexpr int kSize = 13;
    TBitmap const empty = Draw({kSize, kSize}, {kPaper, Hex(0xA9B1BD), 2.5});
    TBitmap ticked = Draw({kSize, kSize}, {kAccent, clNone, 2.5});
    TCanvas canvas(ticked);
    TSmoothCanvas(canvas).MoveTo({3.3, 6.7}).LineTo({5.7, 9.1}).LineTo({9.8, 4.2}).Stroke(clWhite, 1.7);
    std::vector<TBitmap> soft(5, empty);
    soft.insert(soft.end(), 5, ticked);
    std::vector<TBitmap> pictures;
    Append(pictures, soft);
    KvzSkinRecord record = Record("Check");
    record.SetPictures(pictures, true);
    return record;
}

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
    record.links = {{"Check", ""}};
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
    record.links = {{"CheckListFrame", ""}, {"Check", ""}};
    record.fonts = {TFont().With(kText), TFont().With(kAccent)};
    return record;
}

KvzSkinFile SampleSkin()
{
    KvzSkinFile skin;
    skin.records = {
        Record("TKVZPanel", {kPaper, kLine}, {0, -1, sFlatRect}),
        Record("TKVZBoundlessSlider", {kLine, kTrack, Hex(0x2563EB), kTrack}),
        Record("TKVZShape", {kWindow, kLine}),
        ScrollBar(false),
        ScrollBar(true),
        CheckBoxes(),
        ListView(),
        CheckListFrame(),
        CheckListBox(),
    };
    return skin;
}

}

TKVZSkinContainer* KvzSkin(Stage& stage)
{
    if (!stage.Skinned())
        return nullptr;
    stage.Form().Color = kWindow;
    static auto* const container = [] {
        base::TempFolder const folder;
        base::Path const path = folder.Location() / "skin";
        base::ReplaceFile(path, SampleSkin().Write());
        auto* made = new TKVZSkinContainer(nullptr);
        made->SetPath(path);
        return made;
    }();
    return container;
}

}
