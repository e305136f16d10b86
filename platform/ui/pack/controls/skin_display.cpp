/*
 * Paints a bevel, a label and a gauge with the colours, fonts and pictures of their skin records,
 * or with desktop colours where there is no record. The label measures and paints with the same
 * TextFont, so a width asked for beforehand fits what is shown. Both looks of the gauge get the
 * length of their bar from Reached.
 */
#include "skin_display.h"

namespace ui {

void TspSkinBevel::Paint()
{
    auto* const record = Record<TspDataSkinBevel>();
    TRect const area = ClientRect();
    canvas_.FillRect({0, area.bottom - 2, area.right, area.bottom - 1}, record ? *record->DarkColor : clBtnShadow);
    canvas_.FillRect({0, area.bottom - 1, area.right, area.bottom}, record ? *record->LightColor : clBtnHighlight);
}

TFont TspSkinLabel::TextFont() const
{
    auto* const record = GetSkinData();
    TFont const font = record && UseSkinFont ? TFont(record->Font) : *Font;
    return Enabled() ? font : font.With(record ? *record->DisabledFontColor : clGrayText);
}

int TspSkinLabel::TextWidth(std::string_view text) const
{
    // The empty bitmap only lends a canvas, so a text can be measured outside painting.
    TBitmap nothing;
    TCanvas measure(nothing);
    measure.Font = TextFont();
    return measure.TextWidth(text);
}

void TspSkinLabel::Paint()
{
    canvas_.Font = TextFont();
    canvas_.TextRect(ClientRect(), *Caption, {*Alignment, *Layout, *WordWrap, !*WordWrap});
}

int TspSkinGauge::Reached(int length) const
{
    int64_t const range = int64_t(MaxValue) - MinValue;
    // The range and the difference may not fit an int, hence 64 bits. A Value beyond either end
    // counts as that end, and the division rounds down: 25 of 0 to 100 over 98 pixels gives 24.
    return range <= 0 ? 0 : static_cast<int>(std::clamp<int64_t>(int64_t(Value) - MinValue, 0, range) * length / range);
}

void TspSkinGauge::CreateControlDefaultImage(TCanvas& canvas)
{
    canvas.FrameRect(ClientRect(), clBtnShadow);
    TRect done = ClientRect().Inset(1);
    done.right = done.left + Reached(done.Width());
    canvas.FillRect(done, clHighlight);
}

void TspSkinGauge::CreateControlSkinImage(TCanvas& canvas)
{
    TspSkinCustomControl::CreateControlSkinImage(canvas);
    auto* const record = GetSkinData();
    TRect done = ClientRect();
    int const reached = Reached(done.Width());
    if (reached == 0)
        return;
    // Never narrower than its rounded ends.
    done.right = done.left + std::max(reached, std::min(record->Progress.Place->Width(), done.Width()));
    DrawSkinRect(canvas, done, SkinData()->Picture(*record), record->Progress);
}

}
