#pragma once

#include "common/controls/skin_records.h"

namespace pictoreel {

using namespace ui;

enum TBBView { tbbIconTop, tbbIconLeft, tbbPreviewTop, tbbPreviewTopWithoutInfo, tbbPreviewLeft };
enum TextPlace { tpNone, tpBelow, tpRight };
TextPlace TextPlaceOf(TBBView style);

enum CellState { csNormal, csActive, csSelected }; // active: the pointer is on it

// What surrounds the picture and the text of a cell, and how the text is written.
struct CellLook {
    SkinPiece picture;
    SkinPiece text;
    TFont name_font;
    TFont details_font;
    int space_below_name = 0;
    int space_below_size = 0;
};
// Without a record it is thin frames, with the text in the font given.
CellLook LookOf(const common::TKVZThumbnailBrowserData* record, TextPlace text, CellState state, const TFont& font);

// What the piece's frame takes.
TSize FrameOf(const SkinPiece& piece);
int LineHeight(const TFont& font);

}
