#include "sections.h"

namespace skin {
namespace {

using namespace common;

void AddSlides(TspSkinData& skin, Sheet& sheet)
{
    auto& board = AddRecord<TKVZStoryBoardSkinData>(skin, "StoryBoard");
    board.SetPiece(sheet.Add({kPaper, kFaintLine}));
    struct {
        TKVZStoryBoardSkinData::Cells& cells;
        Box frame;
        Box caption;
    } const states[] = {{board.Normal, {kWindow, kPanelLine, 1, 3}, {}}, {board.Active, {kHot, kHotLine, 1, 3}, {}},
        {board.Selected, {kSelection, kAccent, 2, 2}, {kSelection, clNone, 0, 3}},
        {board.Disabled, {kPaper, kFaintLine, 1, 3}, {}}};
    for (auto const& [cells, frame, caption] : states) {
        SkinPiece const border = sheet.Add(frame);
        cells.Frame = border;
        cells.Trans = border;
        cells.Caption = sheet.Add(caption);
    }
    board.EmptyTransImage = sheet.Add({9, 9}, [](TCanvas& canvas) {
        TSmoothCanvas(canvas).MoveTo({3, 1}).LineTo({6.5, 4.5}).LineTo({3, 8}).Stroke(kDisabledText, 1.5);
    });
    board.TextFont = kFont.With(kMutedText);
    board.CaptionFont = kFont;
}

constexpr int kFrame = 4; // between a cell's edge and its picture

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
