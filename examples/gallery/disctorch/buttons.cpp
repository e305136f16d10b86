#include "disctorch/kvz/controls/kvzbutton.h"
#include "skin.h"

namespace gallery {
namespace {

using namespace disctorch;

TImageList* Pictures(Stage& stage)
{
    auto* const list = new TImageList(&stage.Form());
    TBitmap picture(16, 16);
    TCanvas canvas(picture);
    canvas.Ellipse(picture.Area(), clNone, Hex(0x2563EB));
    canvas.Ellipse({6, 6, 10, 10}, clNone, clWhite);
    list->Add(picture);
    return list;
}

// In each row: normal, down, disabled, a hot light, a toggle, and one without a face.
Sample const button("disctorch.TKVZButton",
    [](Stage& stage) {
        TImageList* const pictures = Pictures(stage);
        int top = 10;
        for (auto style : {sRect3D, sFlatRect, sFlatRoundRect})
            for (auto position : {sLeft, sTop}) {
                int left = 10;
                for (auto kind : {bsButton, bsChecks, bsButton, bsHotlight, bsChecks, bsButton}) {
                    int const column = (left - 10) / 95;
                    auto* const button =
                        stage.Add<TKVZButton>({left, top, left + 85, top + (position == sTop ? 52 : 26)});
                    button->Caption = column == 4 ? "Verify the &disc" : "&Burn";
                    button->ButtonStyle = kind;
                    button->Style = style;
                    button->PositionImage = position;
                    button->ImageList = pictures;
                    button->ImageIndex = column == 4 ? -1 : 0;
                    button->SizeSeparator = 4;
                    button->Gradient = style == sFlatRoundRect;
                    button->EndFaceColor = clBtnShadow;
                    button->EndActiveFaceColor = clBtnHighlight;
                    button->SetDown(column == 1);
                    button->SetEnabled(column != 2);
                    button->Transparent = column == 5;
                    button->SetSkinContainer(KvzSkin(stage));
                    stage.Log("OnClick", button->OnClick);
                    left += 95;
                }
                top += position == sTop ? 62 : 36;
            }
    },
    {590, 310});

}
}
