#include "parts.h"

#include "platform/ui/draw/picture_effects.h"
#include "platform/ui/draw/smooth.h"

namespace skin::kvz {
namespace {

KvzSkinRecord GroupBox()
{
    KvzSkinRecord record = Record("TKVZGroupBox", {kPaper, kText, kPaper, kText}, {10});
    // The top edge makes room for the caption.
    std::vector<TBitmap> pictures = Frames();
    for (int state : {0, 8}) {
        TBitmap top(1, 24);
        TCanvas canvas(top);
        canvas.FillRect(top.Area(), kPaper);
        canvas.Copy(0, 0, pictures[state + 4], {0, 0, 1, 2});
        pictures[state + 4] = top;
        pictures[state + 16 + 4] = KvzSkinRecord::MaskOf(top);
    }
    record.SetPictures(pictures, true);
    return record;
}

KvzSkinRecord StatusBar()
{
    constexpr int kHeight = 22;
    auto const piece = [](int width, bool line) {
        TBitmap picture(width, kHeight);
        TCanvas canvas(picture);
        canvas.FillRect(picture.Area(), kWindow);
        canvas.FillRect({0, 0, width, 1}, kLine);
        if (line)
            canvas.FillRect({0, 5, 1, kHeight - 4}, kLine);
        return picture;
    };
    TBitmap grip(14, 14);
    TCanvas canvas(grip);
    for (TPoint dot : {TPoint{9, 1}, {5, 5}, {9, 5}, {1, 9}, {5, 9}, {9, 9}})
        TSmoothCanvas(canvas).Ellipse({dot.x + 0.0, dot.y + 0.0, dot.x + 2.0, dot.y + 2.0}).Fill(kHotLine);
    KvzSkinRecord record = Record("TKVZStatusBar");
    record.SetPictures(
        std::vector{piece(2, false), piece(1, false), piece(2, false), piece(2, true), piece(2, false), grip}, false);
    return record;
}

// What stands on a window's buttons.
void Cross(TSmoothCanvas& drawing)
{
    drawing.MoveTo({5, 4}).LineTo({12, 11}).MoveTo({12, 4}).LineTo({5, 11});
}

void Square(TSmoothCanvas& drawing)
{
    drawing.RoundRect({5.5, 4.5, 11.5, 10.5}, 0);
}

void TwoSquares(TSmoothCanvas& drawing)
{
    drawing.RoundRect({4.5, 5.5, 10.5, 11.5}, 0)
        .MoveTo({6.5, 5.5})
        .LineTo({6.5, 3.5})
        .LineTo({12.5, 3.5})
        .LineTo({12.5, 9.5});
    drawing.LineTo({10.5, 9.5});
}

void Dash(TSmoothCanvas& drawing)
{
    drawing.MoveTo({5, 7.5}).LineTo({12, 7.5});
}

void Chevron(TSmoothCanvas& drawing)
{
    drawing.MoveTo({5, 6}).LineTo({8.5, 9.5}).LineTo({12, 6});
}

// Of paint: for another skin.
void Drop(TSmoothCanvas& drawing)
{
    drawing.MoveTo({8.5, 3}).CurveTo({2, 11.5}, {6, 12}, {8.5, 12}).CurveTo({11, 12}, {15, 11.5}, {8.5, 3});
}

TBitmap SignOn(TColor face, void (*sign)(TSmoothCanvas&), TColor color)
{
    TBitmap picture = Draw({17, 15}, {face}, kPaper);
    TCanvas canvas(picture);
    TSmoothCanvas drawing(canvas);
    sign(drawing);
    drawing.Stroke(color, 1);
    return picture;
}

// Captions of active and inactive windows and menus differ; what has no face of its own stands on all.
TBitmap BareSign(void (*sign)(TSmoothCanvas&), TColor color)
{
    TBitmap picture(17, 15);
    TCanvas canvas(picture);
    canvas.FillRect(picture.Area(), clFuchsia);
    canvas.Draw(0, 0, WithoutColor(SignOn(kPaper, sign, color), kPaper));
    return picture;
}

KvzSkinRecord FormFrame()
{
    constexpr int kCaption = 23;
    std::vector<TBitmap> pictures;
    for (TColor face : {kPaper, kWindow}) {
        TBitmap const box = Draw({9, kCaption + 9}, {face, kLine, 1, 0});
        for (const TRect& part : {TRect{0, 0, 4, kCaption}, {4, 0, 5, kCaption}, {5, 0, 9, kCaption},
                 {0, kCaption + 5, 4, kCaption + 9}, {5, kCaption + 5, 9, kCaption + 9}, {0, kCaption, 4, kCaption + 1},
                 {5, kCaption, 9, kCaption + 1}, {4, kCaption + 5, 5, kCaption + 9}})
            pictures.push_back(Part(box, part));
    }
    for (auto* sign : {Cross, Square, TwoSquares, Dash, Chevron, Drop}) {
        pictures.push_back(BareSign(sign, kText));
        for (TColor face : {kHot, kDown})
            pictures.push_back(SignOn(face, sign, kText));
        pictures.push_back(BareSign(sign, kDisabledText));
    }
    KvzSkinRecord record = Record("TKVZAppPerfect", {}, {2});
    record.SetPictures(pictures, false);
    return record;
}

}

std::vector<KvzSkinRecord> SkinOfContainers()
{
    KvzSkinRecord panel = Button();
    panel.name = "TKVZToolPanel";
    panel.colors.push_back(kPaper);
    return {GroupBox(), StatusBar(), FormFrame(), panel};
}

}
