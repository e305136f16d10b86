/*
 * Makes the records of the list view, the list box and the thumbnail browser. Pieces that several
 * items share are added to the sheet once and then copied into each field, which keeps the picture
 * small.
 */
#include "sections.h"

namespace skin {
namespace {

void AddThumbnails(TspSkinData& skin, Sheet& sheet)
{
    auto& thumbnails = AddRecord<common::TKVZThumbnailBrowserData>(skin, "KVZThumbnailItems");
    thumbnails.SetPiece(sheet.Add({kPaper, kFaintLine, 1, 0}));
    // The line width of 2 draws nothing here, yet it counts in the cut: 3 and half of 2 make 4, as
    // for the active and selected pictures, so all three have equal edges.
    SkinPiece const picture = sheet.Add({kWindow, clNone, 2, 3});
    SkinPiece const active_picture = sheet.Add({kHot, kHotLine, 2, 3});
    SkinPiece const selected_picture = sheet.Add({kSelection, kAccent, 2, 3});
    // Nothing is drawn, but the piece still takes its place on the sheet, cut like the selected
    // text, whose line width and radius it has.
    SkinPiece const text = sheet.Add({clNone, clNone, 1, 2});
    SkinPiece const selected_text = sheet.Add({kSelection, clNone, 1, 2});
    for (auto* item : {&thumbnails.PTItem, &thumbnails.PLItem, &thumbnails.PWIItem})
        *item = picture;
    for (auto* item : {&thumbnails.PTActiveItem, &thumbnails.PLActiveItem, &thumbnails.PWIActiveItem})
        *item = active_picture;
    for (auto* item : {&thumbnails.PTSelectItem, &thumbnails.PLSelectItem, &thumbnails.PWISelectItem})
        *item = selected_picture;
    for (auto* item : {&thumbnails.PTText, &thumbnails.PLText, &thumbnails.PTActiveText, &thumbnails.PLActiveText})
        *item = text;
    for (auto* item : {&thumbnails.PTSelectText, &thumbnails.PLSelectText})
        *item = selected_text;
    thumbnails.PTFont = kFont;
    thumbnails.PLFont = kFont;
    thumbnails.PLFont1 = kFont.With(kMutedText);
    thumbnails.FirstTextInterval = thumbnails.SecondTextInterval = 3;
}

}

void AddLists(TspSkinData& skin, Sheet& sheet)
{
    SkinPiece const selected = sheet.Add({kSelection, clNone, 0, 2});
    // Same line width and radius as the selected item, so the place alone is enough and the cut of
    // that piece applies.
    TRect const unfocused = sheet.Add({kSunken, clNone, 0, 2}).place;
    struct {
        const char* name;
        Box frame;
    } const lists[] = {{"listview", {kPaper, kFaintLine}}, {"listbox", {kPaper, kHotLine, 1, 0}}};
    for (const auto& [name, frame] : lists) {
        auto& list = AddRecord<TspDataSkinListControl>(skin, name);
        list.SetPiece(sheet.Add(frame));
        // Takes the width and radius of the list's own frame to be cut like it: 4 from each edge
        // for the list view, 1 for the list box. The inside stays see-through, so this is just the
        // line.
        list.FocusRect = sheet.Add({clNone, kAccent, frame.line_width, frame.radius}).place;
        list.Item = selected;
        list.UnfocusedItemRect = unfocused;
        list.Font = kFont;
        list.SelectFontColor = kText;
        list.DisabledFontColor = kDisabledText;
    }
    AddThumbnails(skin, sheet);
}

}
