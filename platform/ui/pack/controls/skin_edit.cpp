#include "skin_edit.h"

namespace ui {

void TspSkinEdit::ChangeSkinData()
{
    auto* const record = GetSkinData();
    BorderStyle = record ? bsNone : bsSingle;
    Color = record ? clNone : clWindow;
    if (record)
        Font = record->Font;
    Skinned::ChangeSkinData();
}

TRect TspSkinEdit::TextArea() const
{
    constexpr int kTextMargin = 6;
    TRect const area = TEdit::TextArea();
    return GetSkinData() ? area.Inset(kTextMargin, 0) : area;
}

void TspSkinEdit::CreateControlSkinImage(TCanvas& canvas)
{
    auto* const record = GetSkinData();
    const TRect& face = Focused() ? record->ActiveSkinRect : record->SkinRect;
    DrawSkinRect(canvas, ClientRect(), SkinData()->Picture(*record), record->Piece(face));
    TEdit::Paint();
}

}
