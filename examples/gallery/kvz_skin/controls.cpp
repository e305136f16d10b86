#include "parts.h"

#include "disctorch/kvz/skin/styles.h"
#include "platform/ui/draw/smooth.h"

namespace skin::kvz {
namespace {

void SetSoftPictures(KvzSkinRecord& record, const std::vector<TBitmap>& soft)
{
    std::vector<TBitmap> pictures;
    Append(pictures, soft);
    record.SetPictures(pictures, true);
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
    for (TColor thumb : {kWindowLine, kHotLine, kDownLine}) {
        TBitmap const whole = Draw(along(2 * kCap + 1), {thumb, clNone, 0, 3.5, 5}, kTrack);
        TBitmap const end = Draw(along(kArrow), {kTrack, clNone, 0, 0}, kTrack);
        pictures.insert(pictures.end(),
            {end, end, Part(whole, part(0, kCap)), Part(whole, part(kCap + 1, 2 * kCap + 1)),
                Part(whole, part(kCap, kCap + 1)), Draw(along(1), {kTrack, clNone, 0, 0})});
    }
    KvzSkinRecord record = Record(vertical ? "TKVZVScrollBar" : "TKVZHScrollBar");
    record.SetPictures(pictures, false);
    return record;
}

struct TickBox {
    TColor inside, line;
    void (*mark)(TCanvas&) = nullptr;
};

KvzSkinRecord Tick(const std::string& name, double radius, std::initializer_list<TickBox> states)
{
    KvzSkinRecord record = Record(name, {kText, kText, kText, kDisabledText, kPaper});
    std::vector<TBitmap> pictures;
    for (const TickBox& box : states) {
        TCanvas canvas(pictures.emplace_back(Draw({14, 14}, {box.inside, box.line, 1, radius})));
        if (box.mark)
            box.mark(canvas);
    }
    SetSoftPictures(record, pictures);
    return record;
}

// A pressed box looks like one that is neither on nor off.
KvzSkinRecord CheckBox()
{
    auto const some = [](TCanvas& canvas) { canvas.FillRect({4, 6, 10, 8}, kMutedText); };
    auto const tick = [](TCanvas& canvas) {
        TSmoothCanvas(canvas).MoveTo({3.5, 7}).LineTo({6, 9.5}).LineTo({10.5, 4.5}).Stroke(kPaper, 1.8);
    };
    return Tick("TKVZCheckBox", 3,
        {{kPaper, kLine}, {kHot, kHotLine}, {kDown, kDownLine, some}, {kDown, kDownLine, some}, {kWindow, kLine},
            {kAccent, kAccent, tick}, {kHotAccent, kHotAccent, tick}, {kDownAccent, kDownAccent, tick},
            {kDownAccent, kDownAccent, tick}, {kDisabledText, kLine, tick}});
}

KvzSkinRecord RadioButton()
{
    auto const dot = [](TCanvas& canvas) { TSmoothCanvas(canvas).Ellipse({4.5, 4.5, 9.5, 9.5}).Fill(kPaper); };
    return Tick("TKVZRadioButton", 7,
        {{kPaper, kLine}, {kHot, kHotLine}, {kDown, kDownLine}, {kWindow, kLine}, {kAccent, kAccent, dot},
            {kHotAccent, kHotAccent, dot}, {kDownAccent, kDownAccent, dot}, {kDisabledText, kLine, dot}});
}

// A round thumb on a thin line, or a bar that fills; lying, then upright.
KvzSkinRecord Slider(const std::string& name, bool fills)
{
    constexpr int kCap = 8, kSize = 2 * kCap, kThick = 16;
    KvzSkinRecord record = Record(name, {}, {0, fills});
    std::vector<TBitmap> all;
    for (bool upright : {false, true}) {
        std::vector<TBitmap> pictures;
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
        for (auto [mark, thumb] : {std::pair(kAccent, kPaper), {kHotAccent, kHotAccent}}) {
            add_bar(kTrack);
            if (fills)
                add_bar(mark);
            else
                pictures.push_back(Draw({kSize, kThick}, {thumb, mark, 1, kCap}));
        }
        Append(all, pictures);
    }
    record.SetPictures(all, true);
    return record;
}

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

std::vector<KvzSkinRecord> SkinOfControls()
{
    return {
        Record("TKVZPanel", {kPaper, kLine}, {0, -1, sFlatRect}),
        Record("TKVZBoundlessSlider", {kLine, kTrack, kAccent, kTrack}),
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
}

}
