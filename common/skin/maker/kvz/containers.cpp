/*
 * Builds the records of the group box, the status bar, the form frame and the tool panel as lists
 * of pictures. A picture is known by its position in the list, so the order of adding matters as
 * much as the drawing.
 */
#include "parts.h"

#include "platform/ui/draw/smooth.h"

namespace skin::kvz {
namespace {

KvzSkinRecord GroupBox()
{
    KvzSkinRecord record = Record("TKVZGroupBox", {kPaper, kText, kPaper, kText}, {10});
    // The top edge makes room for the caption.
    std::vector<TBitmap> pictures = Frames();
    // Piece 4 is replaced in two sets of pictures, at 4 and 12; their masks lie 16 further on, at
    // 20 and 28.
    for (int state : {0, 8}) {
        TBitmap top(1, 24);
        TCanvas canvas(top);
        canvas.FillRect(top.Area(), kPaper);
        // Keeps the two topmost rows of the old edge, line included, and must run before the old
        // picture is overwritten below.
        canvas.Copy(0, 0, pictures[state + 4], {0, 0, 1, 2});
        pictures[state + 4] = top;
        // The new edge is 24 high, so the mask is made anew to have the same size.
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
        // A divider from 5 to 18, clear of the top line and the bottom edge.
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

KvzSkinRecord FormFrame()
{
    constexpr int kCaption = 23;
    std::vector<TBitmap> pictures;
    for (TColor face : {kPaper, kWindow}) {
        // 9 by 32: corners 4 wide with a single column between them, and a single row between the
        // caption part of 23 and the 5 rows below it.
        TBitmap const box = Draw({9, kCaption + 9}, {face, kLine, 0});
        // Eight parts for each face; the middle of the box is not among them. Two faces give 16
        // pictures.
        for (const TRect& part : {TRect{0, 0, 4, kCaption}, {4, 0, 5, kCaption}, {5, 0, 9, kCaption},
                 {0, kCaption + 5, 4, kCaption + 9}, {5, kCaption + 5, 9, kCaption + 9}, {0, kCaption, 4, kCaption + 1},
                 {5, kCaption, 9, kCaption + 1}, {4, kCaption + 5, 5, kCaption + 9}})
            pictures.push_back(Part(box, part));
    }
    constexpr const char* kSigns[] = {"\u00D7", "\u25A1", "\u25A3", "\u2013", "\u2304", "s"};
    for (const char* sign : kSigns)
        for (TColor face : {kPaper, kHot, kDown, kPaper}) {
            // The paper face comes twice, so the position tells the disabled one. This works
            // because the 16 frame parts are a multiple of 4, and it has to be read before the
            // picture is added: 19 % 4 is 3 for the first sign.
            bool const disabled = pictures.size() % 4 == 3;
            TBitmap& picture = pictures.emplace_back(Draw({17, 15}, {face, clNone, 3}, kPaper));
            TCanvas canvas(picture);
            canvas.Font.color = disabled ? kDisabledText : kText;
            canvas.TextRect(picture.Area(), sign, {.horizontal = taCenter, .vertical = taVerticalCenter});
        }
    KvzSkinRecord record = Record("TKVZAppPerfect", {}, {2});
    record.SetPictures(pictures, false);
    return record;
}

}

std::vector<KvzSkinRecord> SkinOfContainers()
{
    // The panel is a button under another name, with one more colour after those it already has.
    KvzSkinRecord panel = Button();
    panel.name = "TKVZToolPanel";
    panel.colors.push_back(kPaper);
    return {GroupBox(), StatusBar(), FormFrame(), panel};
}

}
