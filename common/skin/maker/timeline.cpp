/*
 * Makes the records of the timeline: the lines over it, the ruler, tracks, groups of tracks and
 * three kinds of clips. Small helpers draw pins, grounds and buttons in the colours they are
 * given. Where looks have the same size and cut, one is set as a whole piece and the others just
 * as places, so a change to one drawing's size has to be made to all of them.
 */
#include "sections.h"

namespace skin {
namespace {

using namespace common;

constexpr int kHeadWidth = 11;

// A pin that points down at a place in time.
TRect AddPin(Sheet& sheet, int height, TColor color)
{
    return sheet.Add({kHeadWidth, height}, [&](TCanvas& canvas) {
        // The tip is as high as half the head is wide, so its sides slope at 45 degrees. With a
        // height of 19 the straight part ends at 13.5. The numbers follow from the head's width of
        // 11 and have to change with it.
        double const shoulder = height - 5.5;
        TSmoothCanvas(canvas)
            .MoveTo({0, 0})
            .LineTo({11, 0})
            .LineTo({11, shoulder})
            .LineTo({5.5, double(height)})
            .LineTo({0, shoulder})
            .Close()
            .Fill(color);
    });
}

void AddLines(TspSkinData& skin, Sheet& sheet)
{
    auto& timeline = AddRecord<TKIVTimelineSkinData>(skin, "KIVTimeline");
    timeline.SetPiece(sheet.Add({kPaper, clNone, 0, 1}));
    timeline.CursorColor = kCursor;
    timeline.MoveCursorColor = kPlaying;
    timeline.FullLineColor = timeline.MarkerColor = timeline.MoveRectColor = kAccent;
    timeline.ActivedMarkerColor = kActiveMarker;
    timeline.FixedMarkerColor = kMutedText;
}

void AddRuler(TspSkinData& skin, Sheet& sheet)
{
    auto& ruler = AddRecord<TKIVScaleSliderSkinData3>(skin, "KIVScaleSlider3");
    ruler.SetPiece(sheet.Add({kWindow, kPanelLine, 1, 0}));
    ruler.SelectArea = sheet.Add({kAmber, clNone, 0, 1});
    ruler.BigSelectArea = sheet.Add({kGreen, clNone, 0, 1});
    ruler.CriticalSelectArea = sheet.Add({kCursor, clNone, 0, 1});
    ruler.CriticalLabelRect = sheet.Add({3, 4}, [](TCanvas& canvas) { canvas.FillRect({0, 0, 3, 4}, kCursor); });
    // Each kind of pin has one height for all its colours: 19 for cursors, 11 for small ones and 9
    // for markers.
    ruler.CursorRect = AddPin(sheet, 19, kCursor);
    ruler.MoveCursorRect = AddPin(sheet, 19, kPlaying);
    ruler.SmallCursorRect = AddPin(sheet, 11, kCursor);
    ruler.SmallMoveCursorRect = AddPin(sheet, 11, kPlaying);
    ruler.YForSmallCursor = ruler.YForMoveCursor = 6;
    ruler.MarkerRect = AddPin(sheet, 9, kAccent);
    ruler.ActivedMarkerRect = AddPin(sheet, 9, kActiveMarker);
    ruler.FixedMarkerRect = AddPin(sheet, 9, kMutedText);
    ruler.YForMarker = 5;
    ruler.TransparentColor = clFuchsia;
}

struct ClipColors {
    TColor inside, line, curve;
};

// Just the normal look takes the inside and line of the given colours. The active one swaps the
// line for a wider accent line, and the disabled one is the same grey for every kind of clip.
void SetClip(TKIVSelectionSkinData& clip, Sheet& sheet, const ClipColors& colors)
{
    // The widest line decides the cut: 4 and half of 2 make 5, and 4.5 for the thinner lines is
    // rounded up to 5 as well. All are 11 by 11.
    auto const [normal, active, disabled] = sheet.AddAlike(std::array{
        Box{colors.inside, colors.line, 1, 4}, Box{colors.inside, kAccent, 2, 4}, Box{kSunken, kLine, 1, 4}});
    clip.SetPiece(normal);
    clip.ActivedRect = active.place;
    clip.DisabledRect = disabled.place;
    clip.FadeColor = clip.SelectFadeColor = colors.curve;
    clip.DisabledFadeColor = kDisabledText;
}

// A row's ground, with the paper showing above and below.
SkinPiece AddGround(Sheet& sheet, TColor color)
{
    TRect const place = sheet.Add({3, 5}, [&](TCanvas& canvas) {
        canvas.FillRect({0, 0, 3, 5}, kPaper);
        // Rows 1 to 3 get the colour; rows 0 and 4 stay paper. The cut below puts those two in the
        // edges, so they remain one pixel high however tall the track is.
        canvas.FillRect({0, 1, 3, 4}, color);
    });
    return SkinPiece::Cut(place, {1, 1}, {2, 4});
}

void AddTrack(TspSkinData& skin, Sheet& sheet)
{
    auto& track = AddRecord<TKIVLineSkinData>(skin, "KIVLine");
    track.SetPiece(AddGround(sheet, kRow));
    // AddGround gives the same size and cut for any colour, so the place is enough.
    track.ActivedRect = AddGround(sheet, kFaintSelection).place;
    auto const [header, selected] =
        sheet.AddAlike(std::array{Box{kWindow, clNone, 0, 3, 1}, Box{kSelection, clNone, 0, 3, 1}});
    track.Header = header;
    track.HeaderSelectedRect = selected.place;
    track.LeftLine = track.RightLine = AddGround(sheet, kSunken);
    track.TopSelectionOffset = 2;
    track.BottomSelectionOffset = 3;
}

TRect AddExpandButton(Sheet& sheet, bool open, TColor back)
{
    return sheet.Add({9, 9}, [&](TCanvas& canvas) {
        canvas.RoundRect({0, 0, 9, 9}, 3, kHotLine, back);
        // The bar of a minus, in the middle row of 9. A closed group gets the upright bar too,
        // which makes it a plus.
        canvas.FillRect({2, 4, 7, 5}, kMutedText);
        if (!open)
            canvas.FillRect({4, 2, 5, 7}, kMutedText);
    });
}

void AddGroup(TspSkinData& skin, Sheet& sheet)
{
    auto const band = [&](TColor color) {
        TRect const place = sheet.Add({3, 3}, [&](TCanvas& canvas) {
            canvas.FillRect({0, 0, 3, 2}, color);
            // The line lies in the bottom row, below the cut, so it stays one pixel thick and at
            // the lower edge when the band grows.
            canvas.FillRect({0, 2, 3, 3}, kPanelLine);
        });
        return SkinPiece::Cut(place, {1, 1}, {2, 2});
    };
    auto& group = AddRecord<TKIVGroupLineSkinData>(skin, "KIVGroupLine");
    group.SetPiece(band(kWindow));
    // Made by the same lambda and so cut the same; the place alone is kept.
    group.ActivedRect = band(kSelection).place;
    group.HeaderRect = AddExpandButton(sheet, false, kPaper);
    group.HeaderSelectedRect = AddExpandButton(sheet, false, kSelection);
    group.OpenHeaderRect = AddExpandButton(sheet, true, kPaper);
    group.OpenHeaderSelectedRect = AddExpandButton(sheet, true, kSelection);
}

}

void AddTimeline(TspSkinData& skin, Sheet& sheet)
{
    AddLines(skin, sheet);
    AddRuler(skin, sheet);
    AddTrack(skin, sheet);
    AddGroup(skin, sheet);
    SetClip(AddRecord<TKIVSelectionSkinData>(skin, "KIVSelection"), sheet, {kSelection, kSelectionLine, kAccent});
    SetClip(AddRecord<TKIVSelectionSkinData>(skin, "KIVTextSelection"), sheet, {kAmber, kAmberLine, kDarkAmber});
    // Kept in a variable because the wave colour belongs to the sound record alone, while SetClip
    // sees it as a plain selection.
    auto& sound = AddRecord<TKIVAudioSelectionSkinData>(skin, "KIVAudioSelection");
    SetClip(sound, sheet, {kGreen, kGreenLine, kDarkGreen});
    sound.WaveColor = kGreenLine;
}

}
