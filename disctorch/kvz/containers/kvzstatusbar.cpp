/*
 * Shows panels side by side, or one text, and resizes the form that owns it. Paint shares out the
 * width and gives each piece to DrawPanel, where a handler may take over the whole panel or just
 * its text. The mouse methods work through sizing_: a press in the corner fills it, moves read it,
 * and a release or a cancel empties it.
 */
#include "kvzstatusbar.h"

#include "platform/ui/control/application.h"

namespace disctorch {
namespace {

// In the order of the skin's pictures. The last name counts the others, so Accepts asks for at
// least six, and the painting can index them unchecked.
enum Picture { kLeftEnd, kMiddle, kRightEnd, kLeftCap, kRightCap, kGrip, kPictureCount };

}

TKVZStatusBar::TKVZStatusBar(TComponent* owner) : Skinned(owner)
{
    constexpr int kHeight = 19;
    Panels.OnChange = [this](TKVZStatusPanel*) { Invalidate(); };
    Color = clWindow;
    ParentColor = true; // once it has one
    SetHeight(kHeight);
    Align = alBottom;
    Application().OnHint.Add({this, &TKVZStatusBar::HintChanged});
}

// The panel at the end had all the room that the others left; now it has as much as its own width.
void TKVZStatusBar::FlipChildren()
{
    if (SimplePanel || Panels.Count() < 2)
        return;
    int left = Width();
    for (int i = 0; i < Panels.Count() - 1; i++)
        left -= Panels[i]->Width;
    Panels.BeginUpdate();
    // Each step takes the last panel to place i: a b c becomes c a b, then c b a.
    for (int i = 0; i < Panels.Count() - 1; i++)
        Panels.Move(Panels.Count() - 1, i);
    // In a bar of 400 with widths 50 and 80 before the last panel, that one filled 270 and keeps
    // it. The old first, now last, is left with 400 - 270 - 80 = 50.
    Panels[0]->Width = std::max(left, 0);
    Panels.EndUpdate();
}

// The hint of another form is not shown.
void TKVZStatusBar::HintChanged()
{
    if (!AutoHint)
        return;
    if (OnHint)
        return OnHint(this);
    std::string const hint = Form() && Form()->Active() ? Application().Hint() : "";
    (ShowsOne() ? SimpleText : Panels[0]->Text) = hint;
}

bool TKVZStatusBar::Accepts(const TKVZSkinElement& element) const
{
    return element.GetPictures().Count() >= kPictureCount;
}

void TKVZStatusBar::SkinChanged()
{
    if (auto* element = Element())
        SetHeight(element->GetPictures().PartSize(kLeftEnd).height);
    TakeSkinFont();
    Skinned::SkinChanged();
}

// Painting.

void TKVZStatusBar::Paint()
{
    canvas_.FillRect(ClientRect(), Color);
    if (ShowsOne()) {
        DrawPanel(nullptr, ClientRect());
    } else {
        int left = 0;
        for (auto& panel : Panels) {
            bool const last = panel == *std::prev(Panels.end());
            // Widths 50, 80 and 50 in a bar of 300 give 0 to 50, 50 to 130 and 130 to 300. Where
            // the others just fill the bar, the last gets an empty piece, which DrawPanel skips.
            int const right = last ? Width() : left + panel->Width;
            DrawPanel(panel.get(), {left, 0, right, Height()});
            left = right;
        }
    }
    if (Sizeable)
        PaintGrip();
}

void TKVZStatusBar::DrawPanel(TKVZStatusPanel* panel, const TRect& rect)
{
    if (rect.Empty())
        return;
    if (OnDrawPanel)
        return OnDrawPanel(this, panel, rect);
    if (auto* element = Element()) {
        PaintSkin(element->GetPictures(), rect);
    } else {
        TRect const frame{rect.left + (rect.left > 0 ? 2 : 0), panel ? 2 : 1, rect.right, rect.bottom};
        canvas_.FrameRect(frame, clBtnShadow, BorderStyle == sRect3D ? clBtnHighlight : clBtnShadow);
    }
    TRect const inside{rect.left + 4, 3, rect.right - 2, rect.bottom - 2};
    bool default_draw = true;
    OnDrawText(this, panel, inside, default_draw);
    if (!default_draw)
        return;
    TKVZStatusPanel* const source = panel ? panel : SimpleText->empty() ? Panels[0] : nullptr;
    canvas_.Font = *Font;
    canvas_.TextRect(inside, source ? *source->Text : *SimpleText,
        {.horizontal = panel ? *panel->Alignment : taLeftJustify, .vertical = taVerticalCenter});
}

void TKVZStatusBar::PaintSkin(const SkinPictures& pictures, const TRect& rect)
{
    // Only pieces at the edges of the bar get an end picture; the sides where panels meet get
    // caps.
    DrawSkinBarHorz(canvas_, rect,
        std::vector{pictures[rect.left == 0 ? kLeftEnd : kLeftCap], pictures[kMiddle],
            pictures[rect.right == Width() ? kRightEnd : kRightCap]},
        true);
}

void TKVZStatusBar::PaintGrip()
{
    if (auto* element = Element()) {
        const TBitmap& grip = element->GetPictures()[kGrip];
        return canvas_.Draw(Width() - grip.Width(), Height() - grip.Height(), grip);
    }
    for (int i = 0; i < 3; i++) {
        // In a bar of 300 by 19 the first line goes from 296, 17 to 299, 14; each further one
        // starts 3 more to the left and ends 3 higher.
        TPoint const from{Width() - 3 * i - 4, Height() - 2}, to{Width() - 1, Height() - 3 * i - 5};
        canvas_.Line(from, to, clBtnShadow);
        if (BorderStyle == sRect3D)
            canvas_.Line(from - TPoint{1, 0}, to - TPoint{0, 1}, clBtnHighlight);
    }
}

// The corner.

bool TKVZStatusBar::InGrip(TPoint place) const
{
    constexpr int kSide = 15;
    return Sizeable && place.x > Width() - kSide && place.y > Height() - kSide;
}

void TKVZStatusBar::MouseDown(TMouseButton button, TShiftState shift, int x, int y)
{
    // The pointer is kept in screen coordinates, because the bar moves with the form's lower edge
    // during the drag. The test of the owner here is what the unchecked cast in MouseMove relies
    // on.
    if (TForm* const form = dynamic_cast<TForm*>(Owner()); form && button == mbLeft && InGrip({x, y}))
        sizing_ = {form->Bounds().Size(), ClientToScreen({x, y})};
    Skinned::MouseDown(button, shift, x, y);
}

void TKVZStatusBar::MouseMove(TShiftState shift, int x, int y)
{
    if (Sizeable)
        Cursor = sizing_ || InGrip({x, y}) ? crSizeNWSE : crDefault;
    if (sizing_) {
        // Counted from the press and not from the last move, so no error adds up while the size is
        // held at its least.
        TPoint const way = ClientToScreen({x, y}) - sizing_->pointer;
        auto* const form = static_cast<TForm*>(Owner());
        // The grip stays in reach.
        form->SetBounds(form->Left(), form->Top(), std::max(sizing_->form.width + way.x, kLeastFormWidth),
            std::max(sizing_->form.height + way.y, Height()));
    }
    Skinned::MouseMove(shift, x, y);
}

void TKVZStatusBar::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    sizing_.reset();
    Skinned::MouseUp(button, shift, x, y);
}

}
