/*
 * Chooses the frames, fonts and spaces for a thumbnail cell from the skin's record, by text place
 * and cell state, and measures what they take.
 */
#include "cell_look.h"

namespace pictoreel {

TextPlace TextPlaceOf(TBBView style)
{
    // Indexed by TBBView, so the entries must keep the order of that enum.
    constexpr TextPlace kPlaces[] = {tpBelow, tpRight, tpBelow, tpNone, tpRight};
    return kPlaces[style];
}

CellLook LookOf(const common::TKVZThumbnailBrowserData* record, TextPlace text, CellState state, const TFont& font)
{
    if (!record) {
        SkinPiece const thin = SkinPiece::Cut({0, 0, 3, 3}, {1, 1}, {2, 2});
        return {thin, thin, font, font};
    }
    auto const& skin = *record;
    using Pieces = const SkinCutValue* [3];
    // The pieces below are indexed by CellState: normal, active, selected.
    if (text == tpBelow) {
        Pieces pictures{&skin.PTItem, &skin.PTActiveItem, &skin.PTSelectItem};
        Pieces texts{&skin.PTText, &skin.PTActiveText, &skin.PTSelectText};
        return {*pictures[state], *texts[state], skin.PTFont, skin.PTFont};
    }
    if (text == tpRight) {
        Pieces pictures{&skin.PLItem, &skin.PLActiveItem, &skin.PLSelectItem};
        Pieces texts{&skin.PLText, &skin.PLActiveText, &skin.PLSelectText};
        return {*pictures[state], *texts[state], skin.PLFont, skin.PLFont1, skin.FirstTextInterval,
            skin.SecondTextInterval};
    }
    // No text is drawn beside these pictures, so its frame stays empty and the caller's font is
    // passed through.
    Pieces pictures{&skin.PWIItem, &skin.PWIActiveItem, &skin.PWISelectItem};
    return {*pictures[state], {}, font, font};
}

TSize FrameOf(const SkinPiece& piece)
{
    return {piece.place.Width() - piece.client.Width(), piece.place.Height() - piece.client.Height()};
}

int LineHeight(const TFont& font)
{
    // Gives a canvas to measure on without a window.
    TBitmap nothing;
    TCanvas canvas(nothing);
    canvas.Font = font;
    return canvas.TextHeight("tyfl1q");
}

}
