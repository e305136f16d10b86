#include "skin.h"

#include "disctorch/kvz/skin/styles.h"

#include "platform/ui/draw/smooth.h"

namespace gallery {
namespace {

using namespace disctorch;

constexpr TColor kPaper = clWhite, kWindow = Hex(0xF3F4F6), kTrack = Hex(0xE5E8ED), kLine = Hex(0xC9CED6);
constexpr TColor kText = Hex(0x24292F), kDisabledText = Hex(0xA3AAB5);
constexpr TColor kAccent = Hex(0x2563EB), kHotAccent = Hex(0x1D4FCC);
constexpr TColor kHot = Hex(0xE8EBF0), kHotLine = Hex(0x9AA3B2), kDown = Hex(0xD5DAE2), kDownLine = Hex(0x7F8998);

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

// The eight pieces of a frame: corners, then sides.
std::vector<TBitmap> Frame(const Box& box)
{
    constexpr int kCorner = 4, kEnd = 2 * kCorner + 1, kMiddle = kCorner + 1;
    TBitmap const whole = Draw({kEnd, kEnd}, box);
    std::vector<TBitmap> pieces;
    for (TRect part : {TRect{0, 0, kCorner, kCorner}, {kMiddle, 0, kEnd, kCorner}, {0, kMiddle, kCorner, kEnd},
             {kMiddle, kMiddle, kEnd, kEnd}, {kCorner, 0, kMiddle, kCorner}, {kCorner, kMiddle, kMiddle, kEnd},
             {0, kCorner, kCorner, kMiddle}, {kMiddle, kCorner, kEnd, kMiddle}})
        pieces.push_back(Part(whole, part));
    return pieces;
}

// Masks follow all pictures.
void SetSoftPictures(KvzSkinRecord& record, std::vector<TBitmap> pictures)
{
    size_t const count = pictures.size();
    for (size_t i = 0; i < count; i++)
        pictures.push_back(KvzSkinRecord::MaskOf(pictures[i]));
    record.SetPictures(pictures, true);
}

KvzSkinRecord Button()
{
    KvzSkinRecord record = Record("TKVZButton");
    std::vector<TBitmap> pictures;
    for (const Box& box : {Box{kPaper, kLine}, {kHot, kHotLine}, {kDown, kDownLine}, {kWindow, kLine}}) {
        std::ranges::copy(Frame(box), std::back_inserter(pictures));
        record.colors.push_back(box.inside);
        record.colors.push_back(box.inside == kWindow ? kDisabledText : kText);
    }
    record.colors.push_back(kPaper);
    SetSoftPictures(record, pictures);
    return record;
}

// Blue with a white mark when it is checked.
KvzSkinRecord Tick(const std::string& name, std::initializer_list<Box> states, void (*mark)(TCanvas&))
{
    KvzSkinRecord record = Record(name, {kText, kText, kText, kDisabledText, kPaper});
    std::vector<TBitmap> pictures;
    for (bool checked : {false, true})
        for (Box box : states) {
            if (checked)
                box.inside = box.line = box.inside == kWindow ? kLine : box.inside == kPaper ? kAccent : kHotAccent;
            TBitmap& picture = pictures.emplace_back(Draw({14, 14}, box));
            TCanvas canvas(picture);
            if (checked)
                mark(canvas);
        }
    SetSoftPictures(record, pictures);
    return record;
}

KvzSkinRecord CheckBox()
{
    return Tick("TKVZCheckBox",
        {{kPaper, kLine}, {kHot, kHotLine}, {kDown, kDownLine}, {kDown, kDownLine}, {kWindow, kLine}},
        [](TCanvas& canvas) {
            TSmoothCanvas(canvas).MoveTo({3.5, 7}).LineTo({6, 9.5}).LineTo({10.5, 4.5}).Stroke(clWhite, 1.8);
        });
}

KvzSkinRecord RadioButton()
{
    return Tick("TKVZRadioButton",
        {{kPaper, kLine, 7}, {kHot, kHotLine, 7}, {kDown, kDownLine, 7}, {kWindow, kLine, 7}}, [](TCanvas& canvas) {
            TSmoothCanvas(canvas).Ellipse({4.5, 4.5, 9.5, 9.5}).Fill(clWhite);
        });
}

// A round thumb on a thin line, or a bar that fills; lying, then upright.
KvzSkinRecord Slider(const std::string& name, bool fills)
{
    constexpr int kCap = 8, kSize = 2 * kCap, kThick = 16;
    KvzSkinRecord record = Record(name, {}, {0, fills});
    std::vector<TBitmap> pictures;
    for (bool upright : {false, true}) {
        auto const add_bar = [&](TColor color) {
            TBitmap bar(kSize, kThick);
            TCanvas canvas(bar);
            double const inset = fills ? 2 : 5;
            double const length = fills ? 0 : 2;
            TRectF const line = upright ? TRectF{inset, length, kThick - inset, kSize - length}
                                        : TRectF{length, inset, kSize - length, kThick - inset};
            TSmoothCanvas(canvas).RoundRect(line, kThick / 2.0 - inset).Fill(color);
            for (int from : {0, kCap - 1, kCap})
                pictures.push_back(Part(bar,
                    upright ? TRect{0, from, kThick, from == kCap - 1 ? kCap : from + kCap}
                            : TRect{from, 0, from == kCap - 1 ? kCap : from + kCap, kThick}));
        };
        size_t const first = pictures.size();
        for (TColor mark : {kAccent, kHotAccent}) {
            add_bar(kTrack);
            if (fills)
                add_bar(mark);
            else
                pictures.push_back(Draw({kSize, kThick}, {kPaper, mark, kCap}));
        }
        for (size_t i = first, end = pictures.size(); i < end; i++)
            pictures.push_back(KvzSkinRecord::MaskOf(pictures[i]));
    }
    record.SetPictures(pictures, true);
    return record;
}

KvzSkinFile SampleSkin()
{
    KvzSkinFile skin;
    skin.records = {
        Record("TKVZPanel", {kPaper, kLine}, {0, -1, sFlatRect}),
        Record("TKVZBoundlessSlider", {kLine, kTrack, Hex(0x2563EB), kTrack}),
        Record("TKVZShape", {kWindow, kLine}),
        Button(),
        CheckBox(),
        RadioButton(),
        Slider("TKVZSlider_tSlider", false),
        Slider("TKVZSlider_tProgress", true),
        Slider("TKVZSlider_tInnerSlider", false),
        ScrollBar(false),
        ScrollBar(true),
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
        auto* made = new TKVZSkinContainer(nullptr);
        made->Load(SampleSkin().Write());
        return made;
    }();
    return container;
}

}
