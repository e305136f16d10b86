/*
 * Turns the separate values of a control's record into pieces, fonts and size limits, and stores a
 * piece back into them.
 */
#include "skin_records.h"

namespace ui {

void TspDataSkinCustomControl::SetPiece(const SkinPiece& piece)
{
    SkinRect = piece.place;
    ClRect = piece.client;
    LTPoint = piece.left_top;
    RTPoint = piece.right_top;
    LBPoint = piece.left_bottom;
    RBPoint = piece.right_bottom;
}

TFont TspDataSkinButtonControl::FontIn(TSkinState state) const
{
    // In the order of TSkinState, which is the index below.
    TColor const colors[] = {Font.Color, ActiveFontColor, DownFontColor, DisabledFontColor};
    return TFont(Font).With(colors[state]);
}

void LimitToPiece(const TspDataSkinControl* record, int& width, int& height)
{
    // A null record or one without corners fails the cast, and the size stays as it was.
    auto* const custom = dynamic_cast<const TspDataSkinCustomControl*>(record);
    if (!custom || !custom->Piece().Valid())
        return;
    if (custom->LTPoint->x >= custom->RTPoint->x)
        width = custom->SkinRect->Width();
    if (custom->LTPoint->y >= custom->LBPoint->y)
        height = custom->SkinRect->Height();
}

}
