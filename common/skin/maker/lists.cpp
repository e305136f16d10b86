#include "sections.h"

namespace skin {

void AddLists(TspSkinData& skin, Sheet& sheet)
{
    SkinPiece const selected = sheet.Add({kSelection, clNone, 0, 2});
    TRect const unfocused = sheet.Add({kSunken, clNone, 0, 2}).place;
    struct {
        const char* name;
        Box frame;
    } const lists[] = {{"listview", {kPaper, kFaintLine}}, {"listbox", {kPaper, kHotLine, 1, 0}}};
    for (const auto& [name, frame] : lists) {
        auto& list = AddRecord<TspDataSkinListControl>(skin, name);
        list.SetPiece(sheet.Add(frame));
        list.FocusRect = sheet.Add({clNone, kAccent, frame.line_width, frame.radius}).place;
        list.Item = selected;
        list.UnfocusedItemRect = unfocused;
        list.Font = kFont;
        list.SelectFontColor = kText;
        list.DisabledFontColor = kDisabledText;
    }
}

}
