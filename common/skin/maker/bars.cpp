#include "sections.h"

namespace skin {
namespace {

constexpr int kBarHeight = 26;
constexpr int kThumb = 14;

// As wide as wanted, as high as drawn: the corners leave no room between top and bottom.
SkinPiece AddBand(Sheet& sheet, int height, const Box& box)
{
    int const corner = static_cast<int>(box.radius) + 2;
    int const width = 2 * corner + 1;
    TRect const place = sheet.Add({width, height}, [&](TCanvas& canvas) {
        DrawBox(canvas, {0, 0, width, height}, box);
    });
    return {place, {corner, 0, corner + 1, height}, {corner, height}, {corner + 1, height}, {corner, height},
        {corner + 1, height}};
}

TRect AddRing(Sheet& sheet, TColor inside)
{
    return sheet.Add({kThumb, kThumb}, [&](TCanvas& canvas) {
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
static void AddTrimBar(TspSkinData& skin, Sheet& sheet)
{
    auto& bar = AddRecord<common::TKVZMultyTrimSkinData>(skin, "KVZMultyTrim");
    constexpr int kGroove = 6;
    TRect const groove = sheet.Add({33, kBarHeight}, [](TCanvas& canvas) {
        DrawBox(canvas, {4, (kBarHeight - kGroove) / 2, 29, (kBarHeight + kGroove) / 2}, {kTrack, clNone, 0, 3});
    });
    bar.SetPiece(
        {groove, {12, 0, 21, kBarHeight}, {12, kBarHeight}, {21, kBarHeight}, {12, kBarHeight}, {21, kBarHeight}});
    bar.TrackArea = TRect{8, 5, 25, 21};
    bar.ButtonRect = bar.SmallButtonRect = AddRing(sheet, kPaper);
    bar.ActiveButtonRect = bar.ActiveSmallButtonRect = AddRing(sheet, kSelection);
    bar.YForThumb = kThumb / 2;
    bar.YForMarker = kBarHeight / 2;
    bar.YForChangeZoomArea = kBarHeight / 2;
    bar.YBetweenScale = 14;
    bar.Selection = AddBand(sheet, 10, {kSelection, kSelectionLine, 1, 2});
    bar.Fade = AddBand(sheet, 10, {kSelectionLine, kAccent, 1, 2});
    bar.ResizeBorderRect = sheet.Add({2, 10}, [](TCanvas& canvas) { canvas.FillRect({0, 0, 2, 10}, kDownAccent); });
    bar.LeftBoundaryRect = bar.RightBoundaryRect = AddGrip(sheet, 14);
    bar.ZoomRectLeft = bar.ZoomRectRight = AddGrip(sheet, 10);
    bar.ZoomMove = AddBand(sheet, 6, {kSelectionLine, clNone, 0, 3});
    bar.MarkerRect = AddDiamond(sheet, kHotLine);
    bar.ActiveMarkerRect = AddDiamond(sheet, kAccent);
    bar.FixedMarkerRect = AddDiamond(sheet, kText);
    bar.TriangleColor = kSunken;
    bar.TriangleBorderColor = kLine;
}

static void AddDiscGauge(TspSkinData& skin, Sheet& sheet)
{
    constexpr int kDisc = 32;
    auto const disc = [&](TColor color) {
        return sheet.Add({kDisc, kDisc}, [&](TCanvas& canvas) {
            constexpr double kMiddle = kDisc / 2.0;
            TSmoothCanvas shape(canvas);
            shape.Ellipse({1, 1, kDisc - 1, kDisc - 1}).Fill(color);
            shape.NewPath();
            shape.Ellipse({kMiddle - 5, kMiddle - 5, kMiddle + 5, kMiddle + 5}).Erase();
        });
    };
    auto& gauge = AddRecord<common::TKVZDiskInfoViewSkinData>(skin, "KVZDiskInfoView");
    gauge.FreeRect = disc(kLine);
    gauge.UsedRect = disc(kAccent);
}

static void AddDriveBar(TspSkinData& skin, Sheet& sheet)
{
    using Record = common::TKVZDiskInfoSkinData;
    auto& bar = AddRecord<Record>(skin, "KVZDiscInfo");
    bar.Font = kFont;
    auto const add = [&](TColor color, auto left, auto middle, auto right, auto sign) {
        SkinPiece const piece = AddBand(sheet, 12, {color, clNone, 0, 6});
        TRect const place = piece.place;
        int const from = place.left + piece.left_top.x, to = place.left + piece.right_top.x;
        bar.*left = TRect{place.left, place.top, from, place.bottom};
        bar.*middle = TRect{from, place.top, to, place.bottom};
        bar.*right = TRect{to, place.top, place.right, place.bottom};
        bar.*sign = sheet.Add({12, 12}, [&](TCanvas& canvas) {
            DrawBox(canvas, {0, 2, 10, 12}, {color, clNone, 0, 5});
        });
        bar.SetPiece(piece);
    };
    add(kAccent, &Record::UsedLRect, &Record::UsedMRect, &Record::UsedRRect, &Record::LegendUsedRect);
    add(kLine, &Record::FreeLRect, &Record::FreeMRect, &Record::FreeRRect, &Record::LegendFreeRect);
    add(kSelectionLine, &Record::RemainingLRect, &Record::RemainingMRect, &Record::RemainingRRect,
        &Record::LegendRemainingRect);
}

// A groove in which a short bar goes round.
static void AddBusyBar(TspSkinData& skin, Sheet& sheet)
{
    auto& bar = AddRecord<common::TKVZBoundlessSliderSkinData>(skin, "KVZBoundlessSlider");
    bar.SetPiece(sheet.Add({kTrack, clNone, 0, 3}));
    bar.ProgressArea = TRect{0, 0, bar.SkinRect->Width(), bar.SkinRect->Height()};
    bar.Thumb = SkinPiece::Cut(sheet.Add({60, 7},
                                   [](TCanvas& canvas) {
                                       DrawBox(canvas, {0, 0, 60, 7}, {kSelectionLine, clNone, 0, 3});
                                   }),
        {3, 3}, {57, 4});
}

void AddBars(TspSkinData& skin, Sheet& sheet)
{
    AddTrimBar(skin, sheet);
    AddDiscGauge(skin, sheet);
    AddDriveBar(skin, sheet);
    AddBusyBar(skin, sheet);
}

}
