/*
 * Draws the skin records for buttons, check marks, sliders, scroll bars and a few plain controls.
 * Each builder draws a control's states in a fixed order, cuts stretchable shapes into end and
 * middle pieces, and stores the pictures in a record; SkinOfControls gathers the records. Pictures
 * are told apart by position alone, so changing the order of loops or pieces changes what a
 * picture is used for.
 */
#include "skin_parts.h"

#include "disctorch/kvz/skin/styles.h"
#include "platform/ui/draw/smooth.h"

namespace gallery {
namespace {

// For pictures with soft edges: Append puts them in the form that the true flag goes with. The
// scroll bar's pictures are drawn on kTrack instead and stored with false.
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
    // Both helpers take lengths along the bar, so the code below is the same for either direction.
    auto const along = [&](int length) { return vertical ? TSize{kThick, length} : TSize{length, kThick}; };
    auto const part = [&](int from, int to) {
        return vertical ? TRect{0, from, kThick, to} : TRect{from, 0, to, kThick};
    };
    std::vector<TBitmap> pictures;
    for (TColor thumb : {Hex(0xB4BAC4), Hex(0x9AA3B2), Hex(0x7F8998)}) {
        // The thumb is 17 long: two caps of 8 and one pixel between them. The pieces are 0 to 8, 9
        // to 17 and the middle 8 to 9, stored in that order. With two blank ends before them and a
        // piece of track after, each of the three thumb colors yields six pictures.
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

// Blue with a white mark when it is checked.
KvzSkinRecord Tick(const std::string& name, std::initializer_list<Box> states, void (*mark)(TCanvas&))
{
    KvzSkinRecord record = Record(name, {kText, kText, kText, kDisabledText, kPaper});
    std::vector<TBitmap> pictures;
    // The whole set of unchecked states comes first, then the checked ones in the same order.
    for (bool checked : {false, true})
        for (Box box : states) {
            // The old inside color tells the state: kWindow, the disabled one, turns gray, kPaper
            // turns blue and the rest a darker blue. It is read before either member is assigned,
            // and box is a copy, so the list of states stays unchanged.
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
    // Five states, where the radio button has four; with the checked ones that makes ten pictures
    // against eight.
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
            // The dot is 5 across and centered on 7, the middle of the 14 pixel picture.
            TSmoothCanvas(canvas).Ellipse({4.5, 4.5, 9.5, 9.5}).Fill(clWhite);
        });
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
            // Cuts the bar into 0 to 8, the single pixel 7 to 8, and 8 to 16: first cap, middle,
            // last cap.
            for (int from : {0, kCap - 1, kCap})
                pictures.push_back(Part(bar,
                    upright ? TRect{0, from, kThick, from == kCap - 1 ? kCap : from + kCap}
                            : TRect{from, 0, from == kCap - 1 ? kCap : from + kCap, kThick}));
        };
        // Two states, at rest and hot. A filling bar uses only mark, for six pictures a state;
        // otherwise the thumb takes the place of the second bar, for four.
        for (auto [mark, thumb] : {std::pair(kAccent, kPaper), {kHotAccent, kHotAccent}}) {
            add_bar(kTrack);
            if (fills)
                add_bar(mark);
            else
                pictures.push_back(Draw({kSize, kThick}, {thumb, mark, kCap}));
        }
        // Append runs once for each direction, which keeps the pictures of a direction together.
        // That is why the record is filled directly below and not through SetSoftPictures, which
        // would append a second time.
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
        // Two colors for each state, inside and then text, and a single kPaper after the loop:
        // nine in all.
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
}

}
