/*
 * Gives the tip window the skin's font and draws its wrapped text over the skin's picture; without
 * a skin the plain tip paints itself.
 */
#include "skin_hint.h"

namespace ui {

void TspSkinHintWindow::ChangeSkinData()
{
    auto* const record = GetSkinData();
    Font = record ? TFont(record->Font) : TFont().With(clInfoText);
    Skinned::ChangeSkinData();
}

void TspSkinHintWindow::CreateControlSkinImage(TCanvas& canvas)
{
    Skinned::CreateControlSkinImage(canvas);
    canvas.TextRect(ClientRect().Inset(kTextPlace.x, kTextPlace.y), *Caption, {.wrap = true});
}

}
