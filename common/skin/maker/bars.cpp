#include "sections.h"

namespace skin {
namespace {

using namespace common;

TRect AddKnob(Sheet& sheet, int size, TColor inside)
{
    return sheet.Add({size, size},
        [&](TCanvas& canvas) { DrawBox(canvas, {0, 0, size, size}, {inside, kAccent, 1.5, size / 2.0 - 0.75}); });
}

// A groove with a knob; parts of it may be marked.
void AddPositionBar(TspSkinData& skin, Sheet& sheet)
{
    constexpr TSize kSize{40, 26};
    constexpr TRect kGroove{8, 9, 32, 17};
    auto& bar = AddRecord<TKVZMultyTrimSkinData>(skin, "KVZMultyTrim");
    TRect const place =
        sheet.Add(kSize, [&](TCanvas& canvas) { DrawBox(canvas, kGroove.Inset(-4, 0), {kTrack, clNone, 0, 4}); });
    // The corners meet half-way down, so the bar is always as high as this.
    SkinPiece piece = SkinPiece::Cut(place, {12, 13}, {28, 14});
    piece.left_bottom.y = piece.right_bottom.y = 13;
    bar.SetPiece(piece);
    bar.TrackArea = kGroove;

    bar.ButtonRect = AddKnob(sheet, 15, kPaper);
    bar.ActiveButtonRect = AddKnob(sheet, 15, kAccent);
    bar.SmallButtonRect = AddKnob(sheet, 11, kPaper);
    bar.ActiveSmallButtonRect = AddKnob(sheet, 11, kAccent);
    bar.YForThumb = bar.YForChangeZoomArea = kGroove.Centre().y;
    bar.ResizeBorderRect = sheet.Add({2, 8}, [](TCanvas& canvas) { canvas.FillRect({0, 0, 2, 8}, kCursor); });

    // The part that is kept, and where it fades.
    auto const pill = [&](TColor color) {
        TRect const place =
            sheet.Add({11, 8}, [&](TCanvas& canvas) { DrawBox(canvas, {0, 0, 11, 8}, {color, clNone, 0, 4}); });
        return SkinPiece::Cut(place, {4, 3}, {7, 5});
    };
    bar.Fade = pill(kAccent);
    bar.Selection = pill(kSelectionLine);
    auto const handle = [&](bool left) {
        return sheet.Add({7, 16}, [&](TCanvas& canvas) {
            DrawBox(canvas, left ? TRect{0, 0, 10, 16} : TRect{-3, 0, 7, 16}, {kAccent, clNone, 0, 3});
        });
    };
    bar.LeftBoundaryRect = bar.ZoomRectLeft = handle(true);
    bar.RightBoundaryRect = bar.ZoomRectRight = handle(false);
    bar.ZoomMove = sheet.Add({kSelection, kSelectionLine, 1, 2});

    auto const marker = [&](TColor color) {
        return sheet.Add({9, 6}, [&](TCanvas& canvas) {
            TSmoothCanvas(canvas).MoveTo({0, 0}).LineTo({9, 0}).LineTo({4.5, 6}).Close().Fill(color);
        });
    };
    bar.MarkerRect = marker(kAccent);
    bar.ActiveMarkerRect = marker(kActiveMarker);
    bar.FixedMarkerRect = marker(kMutedText);
    bar.YForMarker = 4;
    bar.TriangleColor = kSunken;
    bar.TriangleBorderColor = kPanelLine;
    bar.TransparentColor = clFuchsia;
    bar.YBetweenScale = 22;
}

// Nearly square: the thumb leaves on one side while it comes in on the other.
void AddBusyBar(TspSkinData& skin, Sheet& sheet, const char* name)
{
    auto& bar = AddRecord<TKVZBoundlessSliderSkinData>(skin, name);
    constexpr int kRadius = 2;
    bar.SetPiece(sheet.Add({kTrack, clNone, 0, kRadius}));
    bar.ProgressArea = {0, 0, bar.SkinRect->Width(), bar.SkinRect->Height()};
    constexpr TSize kThumb{80, 13};
    TRect const place = sheet.Add(kThumb, [&](TCanvas& canvas) {
        DrawBox(canvas, {0, 0, kThumb.width, kThumb.height}, {kSelectionLine, clNone, 0, kRadius});
    });
    bar.Thumb = SkinPiece::Cut(place, {6, 6}, {kThumb.width - 6, 7});
}

// How full a disc is, as a bar and as a part of a circle.
void AddDiscSpace(TspSkinData& skin, Sheet& sheet)
{
    constexpr int kHeight = 12, kEnd = 6;
    auto& bar = AddRecord<TKVZDiskInfoSkinData>(skin, "KVZDiscInfo");
    struct {
        TColor color;
        SkinValue<TRect>&left, &middle, &right, &legend;
    } const parts[] = {{kAccent, bar.UsedLRect, bar.UsedMRect, bar.UsedRRect, bar.LegendUsedRect},
        {kTrack, bar.FreeLRect, bar.FreeMRect, bar.FreeRRect, bar.LegendFreeRect},
        {kAmberLine, bar.RemainingLRect, bar.RemainingMRect, bar.RemainingRRect, bar.LegendRemainingRect}};
    for (const auto& part : parts) {
        TRect const pill = sheet.Add({2 * kEnd + 1, kHeight},
            [&](TCanvas& canvas) { DrawBox(canvas, {0, 0, 2 * kEnd + 1, kHeight}, {part.color, clNone, 0, kEnd}); });
        part.left = TRect{pill.left, pill.top, pill.left + kEnd, pill.bottom};
        part.middle = TRect{pill.left + kEnd, pill.top, pill.right - kEnd, pill.bottom};
        part.right = TRect{pill.right - kEnd, pill.top, pill.right, pill.bottom};
        part.legend = sheet.Add({10, 10}, [&](TCanvas& canvas) {
            DrawBox(canvas, {0, 0, 10, 10}, {part.color, part.color == kTrack ? kLine : part.color, 1, 2});
        });
    }
    bar.SkinRect = TRect{bar.FreeLRect->left, bar.FreeLRect->top, bar.FreeRRect->right, bar.FreeRRect->bottom};
    bar.Font = kFont;

    constexpr int kCircle = 40;
    auto const ring = [&](TColor color) {
        return sheet.Add({kCircle, kCircle},
            [&](TCanvas& canvas) { DrawBox(canvas, {1, 1, kCircle - 1, kCircle - 1}, {clNone, color, 8, 15}); });
    };
    auto& circle = AddRecord<TKVZDiskInfoViewSkinData>(skin, "KVZDiskInfoView");
    circle.FreeRect = ring(kTrack);
    circle.UsedRect = ring(kAccent);
}

}

void AddBars(TspSkinData& skin, Sheet& sheet)
{
    AddPositionBar(skin, sheet);
    for (const char* name : {"KVZBoundlessSlider", "KVZProgressBar"})
        AddBusyBar(skin, sheet, name);
    AddDiscSpace(skin, sheet);
}

}
