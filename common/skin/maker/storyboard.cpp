#include "sections.h"

namespace skin {
namespace {

using namespace common;

constexpr int kFrame = 4; // between a cell's edge and its picture

// Cells of a grid: as they are, pointed at, selected and disabled.
std::array<SkinPiece, 4> AddCells(Sheet& sheet)
{
    auto cells = sheet.AddAlike(std::array{
        Box{kPaper, kLine}, Box{kPaper, kHotLine, 1}, Box{kSelection, kAccent, 2}, Box{kWindow, kFaintLine}});
    for (SkinPiece& cell : cells) {
        TSize const size = cell.place.Size();
        cell = SkinPiece::Cut(cell.place, {kFrame, kFrame}, {size.width - kFrame, size.height - kFrame});
    }
    return cells;
}

// Behind a caption.
SkinPiece AddTextGround(Sheet& sheet, TColor color)
{
    constexpr TSize kSize{9, 5};
    TRect const place = sheet.Add(kSize, [&](TCanvas& canvas) {
        DrawBox(canvas, {0, 0, kSize.width, kSize.height}, {color, clNone, 0, 2});
    });
    return SkinPiece::Cut(place, {4, 2}, {5, 3});
}

void AddSlides(TspSkinData& skin, Sheet& sheet)
{
    auto& board = AddRecord<TKVZStoryBoardSkinData>(skin, "StoryBoard");
    // Cells begin in the control's own corner.
    TRect const ground = sheet.Add({2, 2}, [](TCanvas& canvas) { canvas.FillRect({0, 0, 2, 2}, kPaper); });
    board.SetPiece(SkinPiece::Cut(ground, {0, 0}, {2, 2}));

    auto const cells = AddCells(sheet);
    SkinPiece const plain = AddTextGround(sheet, clNone);
    SkinPiece const chosen = AddTextGround(sheet, kSelection);
    TKVZStoryBoardSkinData::Cells* const states[] = {&board.Normal, &board.Active, &board.Selected, &board.Disabled};
    for (int i = 0; i < 4; i++) {
        states[i]->Frame = states[i]->Trans = cells[i];
        states[i]->Caption = states[i] == &board.Selected ? chosen : plain;
    }
    // Two pictures, one fading into the other.
    board.EmptyTransImage = sheet.Add({24, 16}, [](TCanvas& canvas) {
        DrawBox(canvas, {0, 0, 16, 12}, {clNone, kLine, 1, 2});
        DrawBox(canvas, {8, 4, 24, 16}, {kPaper, kLine, 1, 2});
    });
    board.TextFont = board.CaptionFont = kFont;
    board.TransparentColor = clFuchsia;
}

void AddThumbnails(TspSkinData& skin, Sheet& sheet)
{
    auto& items = AddRecord<TKVZThumbnailBrowserData>(skin, "KVZThumbnailItems");
    items.SetPiece(sheet.Add({kPaper, kFaintLine}));
    auto const cell = [&](const Box& box) {
        SkinPiece const piece = sheet.Add(box);
        TSize const size = piece.place.Size();
        return SkinPiece::Cut(piece.place, {kFrame, kFrame}, {size.width - kFrame, size.height - kFrame});
    };
    SkinPiece const normal = cell({clNone, clNone, 0, 4});
    SkinPiece const active = cell({kHot, clNone, 0, 4});
    SkinPiece const selected = cell({kSelection, clNone, 0, 4});
    items.PTItem = items.PLItem = items.PWIItem = normal;
    items.PTActiveItem = items.PLActiveItem = items.PWIActiveItem = active;
    items.PTSelectItem = items.PLSelectItem = items.PWISelectItem = selected;
    items.PTText = items.PLText = normal;
    items.PTActiveText = items.PLActiveText = active;
    items.PTSelectText = items.PLSelectText = selected;
    items.PTFont = items.PLFont = kFont;
    items.PLFont1 = kFont.With(kMutedText);
    items.FirstTextInterval = 3;
    items.SecondTextInterval = 3;
}

}

void AddStoryboard(TspSkinData& skin, Sheet& sheet)
{
    AddSlides(skin, sheet);
    AddThumbnails(skin, sheet);
}

}
