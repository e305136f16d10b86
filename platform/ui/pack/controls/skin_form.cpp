/*
 * Lays a skin's frame around the form that owns this control and takes it off again when the skin
 * or the control goes. ChangeSkinData saves the form's colour, applies the skin's and passes the
 * frame's margins to the form; TakeOff undoes this. own_color_ holds a value just while the form
 * is framed and so doubles as that mark. ButtonRect places the buttons for hit testing and for
 * painting alike, so the two cannot disagree.
 */
#include "skin_form.h"

namespace ui {

TspDynamicSkinForm::TspDynamicSkinForm(TForm* owner) : FormFrame(owner)
{
    SetSkinDataName("form");
}

TspDynamicSkinForm::~TspDynamicSkinForm()
{
    TspDynamicSkinForm::Leave();
}

void TspDynamicSkinForm::Leave()
{
    // A form that goes itself has let go of what it owns.
    if (own_color_ && Owner())
        TakeOff();
    FormFrame::Leave();
}

void TspDynamicSkinForm::ChangeSkinData()
{
    auto* const record = GetSkinData();
    if (!record) {
        if (own_color_)
            TakeOff();
        return;
    }
    // Saved only at the first skin, since at a change of skins the form already wears the former
    // skin's colour.
    if (!own_color_)
        own_color_ = Framed().Color;
    Framed().Color = SkinData()->SkinColors.cBtnFace;
    Framed().SelectionColors = SkinData()->SkinColors.Selection();
    TSize const whole = record->SkinRect->Size();
    // Cut to the picture so that no margin is negative. For a picture of 200 by 100 with a client
    // area from 4, 24 to 196, 96 the margins are 4, 24, 4 and 4.
    TRect client = *record->ClientArea & TRect::At({}, whole);
    if (client.Empty())
        client = TRect::At({}, whole);
    Framed().SetFrame(this, {client.left, client.top, whole.width - client.right, whole.height - client.bottom});
    Resize();
    Invalidate();
}

void TspDynamicSkinForm::TakeOff()
{
    // Needs own_color_ to be set, which the callers check.
    Framed().SetFrame(nullptr);
    Framed().SetRegion(std::nullopt);
    Framed().SelectionColors = {};
    Framed().Color = *std::exchange(own_color_, std::nullopt);
}

// The frame's soft corners show where the client area leaves them free.
void TspDynamicSkinForm::Resize()
{
    if (auto* const record = GetSkinData()) {
        TRect const client = Framed().ClientRect();
        int const diameter = record->CornerDiameter;
        // The rounded shape starts one diameter above the client area, so its upper corners are
        // cut away by the intersection and only the lower ones round the form.
        Framed().SetRegion(TRegion::Rounded({0, -diameter, client.right, client.bottom}, diameter) & TRegion(client));
    }
    FormFrame::Resize();
}

// Caption and buttons.

TRect TspDynamicSkinForm::ButtonRect(int part) const
{
    auto* const record = GetSkinData();
    bool const has_close = BorderIcons->Has(biSystemMenu);
    // A button that is not shown has an empty place, which painting skips.
    if (!record || !(part == kClose ? has_close : BorderIcons->Has(biMinimize)))
        return {};
    // The buttons keep their distance from the right edge: with a picture 200 wide and ButtonPoint
    // at 190, a frame 300 wide puts them at 290.
    int const right = Width() - record->SkinRect->Width() + record->ButtonPoint->x;
    // Minimise stands left of close, or takes its place when there is no close button.
    int const before = part == kMinimize && has_close ? record->CloseRect->Width() : 0;
    TSize const size = (part == kClose ? record->CloseRect : record->MinimizeRect)->Size();
    return TRect::At({right - before - size.width, record->ButtonPoint->y}, size);
}

int TspDynamicSkinForm::PartAt(TPoint place) const
{
    for (int button : {kClose, kMinimize})
        if (ButtonRect(button).Has(place))
            return button;
    // Whatever is no button counts as caption, the side and lower edges too.
    return kCaption;
}

void TspDynamicSkinForm::PartClicked(int part)
{
    if (part == kClose)
        Framed().Close();
    else
        Framed().SetWindowState(wsMinimized);
}

// Painting.

void TspDynamicSkinForm::CreateControlSkinImage(TCanvas& canvas)
{
    auto* const record = GetSkinData();
    const TBitmap& picture = SkinData()->Picture(*record);
    bool const active = Framed().Active();
    DrawSkinRect(canvas, ClientRect(), picture, record->Piece(active ? record->SkinRect : record->InactiveSkinRect));

    TRect caption = record->CaptionRect;
    // The caption widens with the frame, then ends at the leftmost button shown.
    caption.right += Width() - record->SkinRect->Width();
    for (auto [button, looks] : {std::pair(kClose, &record->CloseLooks), {kMinimize, &record->MinimizeLooks}}) {
        TRect const place = ButtonRect(button);
        if (place.Empty())
            continue;
        canvas.Draw(place.left, place.top, picture, (*looks)[State(button)]);
        caption.right = std::min(caption.right, place.left);
    }
    canvas.Font = active ? TFont(record->Font) : TFont(record->Font).With(record->InactiveFontColor);
    canvas.TextRect(caption, *Framed().Caption, {.vertical = taVerticalCenter, .ellipsis = true});
}

}
