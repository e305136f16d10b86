#include "skin_up_down.h"

namespace ui {

TspSkinUpDown::TspSkinUpDown(TComponent* owner) : TspSkinPartsControl(owner)
{
    ControlStyle = csCaptureMouse;
    SetBounds(0, 0, 17, 21);
}

void TspSkinUpDown::Settle()
{
    Max = std::max<int>(Min, Max);
    int const position = std::clamp<int>(Position, Min, Max);
    if (position != Position)
        Position = position;
    else if (std::exchange(told_, position) != position)
        OnChange(this);
}

void TspSkinUpDown::PartPressed(int part)
{
    Ref<TControl> const self = this;
    (part == kUp ? OnUpButtonClick : OnDownButtonClick)(this);
    if (self && Position != (part == kUp ? Max : Min))
        Position = Position + (part == kUp ? 1 : -1);
}

TRect TspSkinUpDown::PartRect(int part) const
{
    return part == kUp ? TRect{0, 0, Width(), Height() / 2} : TRect{0, Height() / 2, Width(), Height()};
}

void TspSkinUpDown::CreateControlDefaultImage(TCanvas& canvas)
{
    for (int part : {kUp, kDown}) {
        DrawPlainFace(canvas, PartRect(part), State(part));
        DrawArrow(canvas, PartRect(part), part == kUp ? arUp : arDown, Enabled() ? clBtnText : clGrayText);
    }
}

void TspSkinUpDown::CreateControlSkinImage(TCanvas& canvas)
{
    auto* const record = GetSkinData();
    auto* const button = SkinData()->Find<TspDataSkinButtonControl>(*ButtonSkinDataName);
    for (int part : {kUp, kDown}) {
        TRect const place = PartRect(part);
        if (button)
            DrawSkinRect(canvas, place, SkinData()->Picture(*button), button->Piece(button->Looks[State(part)]));
        const TRect& arrow = (part == kUp ? record->UpLooks : record->DownLooks)[State(part)];
        canvas.Draw(place.Centre().x - arrow.Width() / 2, place.Centre().y - arrow.Height() / 2,
            SkinData()->Picture(*record), arrow);
    }
}

}
