/*
 * Gives the vertical and the horizontal bar the same groove and thumb, so the drawings are made
 * once, before the loop.
 */
#include "sections.h"

namespace skin {

// A thumb in a groove, without arrows.
void AddScrollBars(TspSkinData& skin, Sheet& sheet)
{
    SkinPiece const groove = sheet.Add({kTrack, clNone, 0, 5, 3});
    // Margin and radius add up to 8, as in the groove, so both are 17 wide: the groove shows 11 of
    // them and the thumb 7, with 2 free on either side.
    SkinPiece const thumb = sheet.Add({kWindowLine, clNone, 0, 3, 5});
    TRect const hot = sheet.Add({kHotLine, clNone, 0, 3, 5}).place;
    TRect const down = sheet.Add({kDownLine, clNone, 0, 3, 5}).place;
    TRect const disabled = sheet.Add({kDown, clNone, 0, 3, 5}).place;
    for (const char* name : {"vscrollbar", "hscrollbar"}) {
        auto& bar = AddRecord<TspDataSkinScrollBarControl>(skin, name);
        bar.SetPiece(groove);
        bar.Thumb = thumb;
        bar.ThumbLooks.Active = hot;
        bar.ThumbLooks.Down = down;
        bar.ThumbLooks.Disabled = disabled;
    }
}

}
