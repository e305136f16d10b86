/*
 * Draws the window's frame and the signs of its caption buttons and enters them in the form
 * record. The client area, caption and button point are measured from the frame's own rectangle,
 * so SetPiece has to come first.
 */
#include "sections.h"

namespace skin {
namespace {

constexpr int kCorner = 8;
constexpr int kCaption = 27;

SkinPiece AddFrame(Sheet& sheet, TColor line)
{
    // 24 by 44: the line and the caption take 28 at the top, then come 8 in the middle and 8 at
    // the bottom.
    TSize const size{3 * kCorner, 1 + kCaption + 2 * kCorner};
    TRect const place = sheet.Add(size,
        [&](TCanvas& canvas) { DrawBox(canvas, {0, 0, size.width, size.height}, {kWindow, line, 1, kCorner - 1}); });
    return SkinPiece::Cut(place, {kCorner, 1 + kCaption}, {size.width - kCorner, size.height - kCorner});
}

enum Sign { kCross, kDash };

TRect AddSign(Sheet& sheet, Sign sign, TColor color, TColor back)
{
    constexpr TSize kSize{23, 20};
    return sheet.Add(kSize, [&](TCanvas& canvas) {
        // The box spans 1 to 22, so its middle is at 11.5, where both signs have theirs.
        DrawBox(canvas, {1, 0, kSize.width - 1, kSize.height}, {back, clNone, 0, 4});
        TSmoothCanvas drawing(canvas);
        if (sign == kCross)
            drawing.MoveTo({7.5, 6}).LineTo({15.5, 14}).MoveTo({15.5, 6}).LineTo({7.5, 14});
        else
            drawing.MoveTo({7.5, 10.5}).LineTo({15.5, 10.5});
        drawing.Stroke(color, 1.3);
    });
}

void SetButton(SkinValue<TRect>& normal, SkinLooks& looks, Sheet& sheet, Sign sign)
{
    // Without a back colour DrawBox paints nothing, and the sign stands directly on the caption.
    normal = AddSign(sheet, sign, kMutedText, clNone);
    looks.Active = AddSign(sheet, sign, kText, kDown);
    looks.Down = AddSign(sheet, sign, kText, kLine);
}

}

void AddForms(TspSkinData& skin, Sheet& sheet)
{
    auto& form = AddRecord<TspDataSkinForm>(skin, "form");
    form.SetPiece(AddFrame(sheet, kWindowLine));
    // Both frames have the same size, so the cut of the active one holds here too.
    form.InactiveSkinRect = AddFrame(sheet, kPanelLine).place;
    form.ClientArea = {1, 1 + kCaption, form.SkinRect->Width() - 1, form.SkinRect->Height() - 1};
    // Twice the radius of 7 that AddFrame draws with; the two have to change together.
    form.CornerDiameter = 2 * kCorner - 2;
    int const right = form.SkinRect->Width();
    form.CaptionRect = {12, 1, right - 6, kCaption + 1};
    form.Font = kFont.With(TFontStyles(fsBold));
    form.InactiveFontColor = kMutedText;
    form.ButtonPoint = {right - 6, 4};
    SetButton(form.CloseRect, form.CloseLooks, sheet, kCross);
    SetButton(form.MinimizeRect, form.MinimizeLooks, sheet, kDash);
}

}
