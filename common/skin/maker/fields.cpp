#include "sections.h"

namespace skin {

void AddFields(TspSkinData& skin, Sheet& sheet)
{
    SkinPiece const frame = sheet.Add({kPaper, kLine});
    TRect const focused = sheet.Add({kPaper, kAccent}).place;
    TRect const disabled = sheet.Add({kWindow, kLine}).place;
    auto const set = [&](TspDataSkinEditControl& field) {
        field.SetPiece(frame);
        field.ActiveSkinRect = focused;
        field.DisabledSkinRect = disabled;
        field.Font = kFont;
        field.ActiveFontColor = kText;
        field.DisabledFontColor = kDisabledText;
    };
    set(AddRecord<TspDataSkinEditControl>(skin, "edit"));
    for (const char* name : {"KVZMaskSpin", "rb_maskSpin"})
        set(AddRecord<common::TKVZMaskSpinSkinData>(skin, name));
}

}
