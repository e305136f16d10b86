/*
 * Makes the storyboard record by going through a table of its four states, each with a frame and a
 * caption box.
 */
#include "sections.h"

namespace skin {

using namespace common;

void AddStoryboard(TspSkinData& skin, Sheet& sheet)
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
    // The entry is const, but cells is a reference, so the assignments reach the record itself.
    for (auto const& [cells, frame, caption] : states) {
        SkinPiece const border = sheet.Add(frame);
        cells.Frame = border;
        cells.Trans = border;
        // A box left empty is see-through. Captions are not cut alike, 4 from the edge when empty
        // and 3 when selected, so each state keeps a whole piece.
        cells.Caption = sheet.Add(caption);
    }
    board.EmptyTransImage = sheet.Add({9, 9}, [](TCanvas& canvas) {
        TSmoothCanvas(canvas).MoveTo({3, 1}).LineTo({6.5, 4.5}).LineTo({3, 8}).Stroke(kDisabledText, 1.5);
    });
    board.TextFont = kFont.With(kMutedText);
    board.CaptionFont = kFont;
}

}
