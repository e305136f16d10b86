/*
 * Gives the edit field and two spin fields one look through a lambda that takes the edit record by
 * reference, which the spin record can be passed as too.
 */
#include "sections.h"

namespace skin {

void AddFields(TspSkinData& skin, Sheet& sheet)
{
    // All three are cut 4 from each edge, so the cut taken from the first fits the others, of
    // which just the place is kept.
    auto const frames = sheet.AddAlike(std::array{Box{kPaper, kLine}, Box{kPaper, kAccent}, Box{kWindow, kLine}});
    auto const set = [&](TspDataSkinEditControl& field) {
        field.SetPiece(frames[0]);
        field.ActiveSkinRect = frames[1].place;
        field.DisabledSkinRect = frames[2].place;
        field.Font = kFont;
        field.ActiveFontColor = kText;
        field.DisabledFontColor = kDisabledText;
    };
    set(AddRecord<TspDataSkinEditControl>(skin, "edit"));
    for (const char* name : {"KVZMaskSpin", "rb_maskSpin"})
        set(AddRecord<common::TKVZMaskSpinSkinData>(skin, name));
}

}
