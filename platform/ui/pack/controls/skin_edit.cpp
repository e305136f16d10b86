/*
 * Puts a text field into a frame of the skin, or leaves it to the plain field's look when there is
 * no skin. ChangeSkinData settles border, colour, font and the button's skin together, and also
 * runs when the font, size or button settings change. The button exists only while ButtonMode is
 * on, so code that uses button_ checks it first.
 */
#include "skin_edit.h"

namespace ui {

void TspSkinCustomEdit::ChangeSkinData()
{
    auto* const record = GetSkinData();
    // The skin's picture serves as frame and background, so the field's own border and fill are
    // switched off.
    BorderStyle = record ? bsNone : bsSingle;
    Color = record ? clNone : clWindow;
    // The control's own font waits while the skin's is shown.
    if (own_font_)
        Font = *std::exchange(own_font_, std::nullopt);
    // The own font was put back just above, so an earlier skin's font is never saved as the
    // control's own.
    if (record && UseSkinFont) {
        own_font_ = Font;
        Font = TFont(record->Font);
    }
    if (button_) {
        button_->SetSkinDataName(record && !record->ButtonSkin->empty() ? *record->ButtonSkin : "resizebutton");
        button_->SetSkinData(SkinData());
    }
    Skinned::ChangeSkinData();
}

void TspSkinCustomEdit::CalcSize(int& width, int& height) const
{
    if (UseSkinSize)
        Skinned::CalcSize(width, height);
}

TColor TspSkinCustomEdit::TextColor() const
{
    auto* const record = GetSkinData();
    return record && !Enabled() ? *record->DisabledFontColor : TMaskEdit::TextColor();
}

TSelectionColors TspSkinCustomEdit::SelectionColors() const
{
    return GetSkinData() ? SkinData()->SkinColors.Selection() : TMaskEdit::SelectionColors();
}

TRect TspSkinCustomEdit::TextArea() const
{
    constexpr int kTextMargin = 6;
    TRect area = TMaskEdit::TextArea().Inset(GetSkinData() ? kTextMargin : 0, 0);
    // Half a margin, 3 pixels, stays free between text and button.
    if (button_)
        area.right = ButtonPlace().left - kTextMargin / 2;
    return area;
}

int TspSkinCustomEdit::RoomBefore(int room) const
{
    // Of 40 spare pixels, 40 go before a right-aligned text, 20 before a centred one and none
    // before a left-aligned one.
    return Alignment == taRightJustify ? room : Alignment == taCenter ? room / 2 : 0;
}

void TspSkinCustomEdit::CreateControlSkinImage(TCanvas& canvas)
{
    auto* const record = GetSkinData();
    const TRect& face = !Enabled() ? record->DisabledSkinRect : Focused() ? record->ActiveSkinRect : record->SkinRect;
    DrawSkinRect(canvas, ClientRect(), SkinData()->Picture(*record), record->Piece(face));
    TMaskEdit::Paint();
}

// The button.

void TspSkinCustomEdit::ButtonModeChanged()
{
    if (ButtonMode) {
        button_ = new TspSkinButton(this);
        button_->SetParent(this);
        button_->SetBounds(ButtonPlace());
        // The button has to keep to ButtonPlace, whatever size a skin has for it.
        button_->UseSkinSize = false;
        button_->TabStop = button_->CanFocused = false;
        button_->Cursor = crArrow;
        button_->Caption = "…";
        // Handlers get the edit as the sender, not the button inside it.
        button_->OnClick = [this](TComponent*) { OnButtonClick(this); };
        button_->SetEnabled(Enabled());
    } else
        delete button_;
    // Deleting the button has emptied button_, so these calls then work as for a field without
    // one.
    ChangeSkinData();
    LayOut();
}

TRect TspSkinCustomEdit::ButtonPlace() const
{
    TRect place = ClientRect().Inset(2);
    // A square inside a 2 pixel edge: a field of 120 by 23 has it from 99 to 118.
    place.left = std::max(place.right - place.Height(), place.left);
    return place;
}

void TspSkinCustomEdit::Resize()
{
    if (button_)
        button_->SetBounds(ButtonPlace());
    Skinned::Resize();
}

void TspSkinCustomEdit::EnabledChanged()
{
    if (button_)
        button_->SetEnabled(Enabled());
    Skinned::EnabledChanged();
}

}
