/*
 * Makes the record of the trim bar: its groove, thumbs, selection, zoom area and markers. Helpers
 * draw the shapes that come in several sizes or colours, and fields that look the same share one
 * place on the sheet.
 */
#include "sections.h"

namespace skin {
namespace {

constexpr int kBarHeight = 26;
constexpr int kThumb = 14;

// As wide as wanted, as high as drawn: the corners leave no room between top and bottom.
SkinPiece AddBand(Sheet& sheet, int height, const Box& box)
{
    // The cast drops a fraction of the radius; the 2 added make up for it and leave room for the
    // line. A radius of 2 gives a corner of 4 and a width of 9.
    int const corner = static_cast<int>(box.radius) + 2;
    int const width = 2 * corner + 1;
    TRect const place = sheet.Add({width, height}, [&](TCanvas& canvas) {
        DrawBox(canvas, {0, 0, width, height}, box);
    });
    // The points all lie at the full height and differ just in x, so the band is divided into
    // left, middle and right, and its one middle column takes up the width.
    return {place, {corner, 0, corner + 1, height}, {corner, height}, {corner + 1, height}, {corner, height},
        {corner + 1, height}};
}

TRect AddRing(Sheet& sheet, TColor inside)
{
    return sheet.Add({kThumb, kThumb}, [&](TCanvas& canvas) {
        // The line of 2 runs half outside the ellipse, which is why that is inset by 1: the ring
        // then fills its 14 by 14 exactly.
        TSmoothCanvas(canvas).Ellipse({1, 1, kThumb - 1, kThumb - 1}).Fill(inside).Stroke(kAccent, 2);
    });
}

TRect AddDiamond(Sheet& sheet, TColor color)
{
    return sheet.Add({12, 12}, [&](TCanvas& canvas) {
        TSmoothCanvas(canvas).MoveTo({6, 1}).LineTo({11, 6}).LineTo({6, 11}).LineTo({1, 6}).Close().Fill(kPaper).Stroke(
            color, 1.6);
    });
}

// The edge that something is dragged by.
TRect AddGrip(Sheet& sheet, int height)
{
    return sheet.Add({6, height}, [&](TCanvas& canvas) {
        DrawBox(canvas, {0, 0, 6, height}, {kAccent, clNone, 0, 2});
    });
}

}

// A groove with a round thumb, in the middle of the bar.
void AddPlayers(TspSkinData& skin, Sheet& sheet)
{
    auto& bar = AddRecord<common::TKVZMultyTrimSkinData>(skin, "KVZMultyTrim");
    constexpr int kGroove = 6;
    TRect const groove = sheet.Add({33, kBarHeight}, [](TCanvas& canvas) {
        // From 10 to 16 in a bar of 26, with 4 free at either end. The round ends are over at 7,
        // well before the cut at 12.
        DrawBox(canvas, {4, (kBarHeight - kGroove) / 2, 29, (kBarHeight + kGroove) / 2}, {kTrack, clNone, 0, 3});
    });
    bar.SetPiece(
        {groove, {12, 0, 21, kBarHeight}, {12, kBarHeight}, {21, kBarHeight}, {12, kBarHeight}, {21, kBarHeight}});
    // 16 high around 13, the middle of the bar and of the groove.
    bar.TrackArea = TRect{8, 5, 25, 21};
    bar.ButtonRect = bar.SmallButtonRect = AddRing(sheet, kPaper);
    bar.ActiveButtonRect = bar.ActiveSmallButtonRect = AddRing(sheet, kSelection);
    bar.YForThumb = kThumb / 2;
    bar.YForMarker = kBarHeight / 2;
    bar.YForChangeZoomArea = kBarHeight / 2;
    bar.YBetweenScale = 14;
    bar.Selection = AddBand(sheet, 10, {kSelection, kSelectionLine, 1, 2});
    bar.Fade = AddBand(sheet, 10, {kSelectionLine, kAccent, 1, 2});
    // As high as the selection and fade bands, 10, so that it covers their edge from top to
    // bottom.
    bar.ResizeBorderRect = sheet.Add({2, 10}, [](TCanvas& canvas) { canvas.FillRect({0, 0, 2, 10}, kDownAccent); });
    bar.LeftBoundaryRect = bar.RightBoundaryRect = AddGrip(sheet, 14);
    bar.ZoomRectLeft = bar.ZoomRectRight = AddGrip(sheet, 10);
    // A radius of 3 is half the height of 6, which makes the ends fully round.
    bar.ZoomMove = AddBand(sheet, 6, {kSelectionLine, clNone, 0, 3});
    bar.MarkerRect = AddDiamond(sheet, kHotLine);
    bar.ActiveMarkerRect = AddDiamond(sheet, kAccent);
    bar.FixedMarkerRect = AddDiamond(sheet, kText);
    bar.TriangleColor = kSunken;
    bar.TriangleBorderColor = kLine;
}

}
