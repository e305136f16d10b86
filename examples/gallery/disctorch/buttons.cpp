/*
 * Registers the samples of buttons, check boxes and radio buttons. The buttons form a grid in
 * which the column decides the state and the row the style and the place of the image. ShowTicks
 * lays out the other two classes alike; its callers give the styles and a function that sets the
 * state for a column. Each control gets its skin after its other looks are set, and then a log of
 * its clicks.
 */
#include "disctorch/kvz/controls/kvzbutton.h"
#include "disctorch/kvz/controls/kvzcheckbox.h"
#include "disctorch/kvz/controls/kvzradiobutton.h"
#include "skin.h"

namespace gallery {
namespace {

using namespace disctorch;

TImageList* Pictures(Stage& stage)
{
    // The form owns the list, so it stays as long as the buttons that use it.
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
                    // Back from the place to the number: 390 gives (390 - 10) / 95 = 4. It must
                    // follow the step of 95 below.
                    int const column = (left - 10) / 95;
                    auto* const button =
                        stage.Add<TKVZButton>({left, top, left + 85, top + (position == sTop ? 52 : 26)});
                    // Column 4 has a long caption and no image, to show what happens to text that
                    // does not fit in one line.
                    button->Caption = column == 4 ? "Verify the disc when the writer has &burnt it" : "&Burn";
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
                // The height of the row and a gap of 10. Six rows end at 294 and the six columns
                // at 570, inside the 590 x 310 of the sample.
                top += position == sTop ? 62 : 36;
            }
    },
    {590, 310});

// A row for each style, then the places that caption and box may take.
template <class Control, class Style>
void ShowTicks(Stage& stage, std::initializer_list<Style> styles, void (*set)(Control&, int column))
{
    // What both parts of the sample share. The state is set before the skin and the log, so
    // setting it is not logged as a click.
    auto const add = [&](TRect place, const char* caption, int column) {
        auto* const control = stage.Add<Control>(place);
        control->Caption = caption;
        set(*control, column);
        control->SetSkinContainer(KvzSkin(stage));
        stage.Log("OnClick", control->OnClick);
        return control;
    };
    int top = 10;
    for (Style style : styles) {
        int column = 0;
        for (const char* caption : {"Off", "On", "Grayed", "Disabled", "Disabled"}) {
            auto* const control = add(TRect::At({10 + column * 80, top}, {80, 20}), caption, column);
            control->Style = style;
            // Off and On show the gradient, the other three the plain face.
            control->Gradient = column < 2;
            control->FaceColorEnd = clBtnShadow;
            column++;
        }
        top += 24;
    }
    // Runs on through all twelve controls, and the place is worked out from it: 430 gives 430 %
    // 420 = 10 and 430 / 420 = 1, the start of the second row. Six steps of 70 make the 420.
    int left = 10;
    for (auto position : {sLeft, sRight, sTop, sBottom})
        for (auto align : {pcLeftTop, pcCenter, pcBottomRight}) {
            auto* const control = add(TRect::At({left % 420, top + left / 420 * 70}, {66, 64}), "Verify\n&disc", 0);
            control->PositionCaption = position;
            control->AlignCheck = align;
            // Moves the text towards the box: a caption on the left is aligned right, one on the
            // right is aligned left.
            control->AlignText = position == sLeft ? pRight : position == sRight ? pLeft : pCenter;
            // A ground of its own shows how far the control reaches, and so where box and caption
            // stand in it.
            control->ParentColor = false;
            control->Color = clWindow;
            left += 70;
        }
}

Sample const check_box("disctorch.TKVZCheckBox", [](Stage& stage) {
    ShowTicks<TKVZCheckBox, TKVZBorderStyle>(
        stage, {sRect3D, sFlatRect, sFlatRoundRect}, [](TKVZCheckBox& box, int column) {
            // One state for each caption in ShowTicks. The last two are disabled, once empty and
            // once ticked.
            constexpr TCheckBoxState kStates[] = {cbUnchecked, cbChecked, cbGrayed, cbUnchecked, cbChecked};
            box.State = kStates[column];
            box.SetEnabled(column < 3);
        });
});

Sample const radio_button("disctorch.TKVZRadioButton", [](Stage& stage) {
    ShowTicks<TKVZRadioButton, TKVZRadioStyle>(
        stage, {sCircle3D, sFlatCircle, sRoundRect, sRect}, [](TKVZRadioButton& button, int column) {
            // There is no third state here: the one called Grayed is just not chosen, and both
            // disabled ones look the same.
            button.Checked = column == 1;
            button.SetEnabled(column < 3);
        });
});

}
}
