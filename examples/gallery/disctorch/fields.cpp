/*
 * Builds galleries of entry fields as a grid, a border style to each row and a state to each
 * column, so that looks can be compared side by side. ShowFields places, styles and connects the
 * fields, and calls back into fill for what differs between field types. The samples name Field
 * outright, which lets their captureless lambdas convert to its plain function pointer. The spin
 * buttons bypass ShowFields and lay out a single row of their own.
 */
#include "disctorch/kvz/fields/kvzcombobox.h"
#include "disctorch/kvz/fields/kvzedit.h"
#include "disctorch/kvz/fields/kvzmaskspin.h"
#include "disctorch/kvz/fields/kvzspin.h"
#include "skin.h"

namespace gallery {
namespace {

using namespace disctorch;

constexpr TKVZBorderStyle kStyles[] = {sRect3D, sFlatRect, sFlatRoundRect};

// A row for each style: one to use, one with the focus, one that is disabled.
template <class Field>
void ShowFields(Stage& stage, int height, void (*fill)(Field&, int column))
{
    Field* focused = nullptr;
    int top = 10;
    for (auto style : kStyles) {
        for (int column = 0; column < 3; column++) {
            auto* const field = stage.Add<Field>(TRect::At({10 + column * 155, top}, {145, height}));
            // Decided for each field type at compile time: a type whose BorderStyle accepts the
            // style gets it there, another one through Style.
            if constexpr (requires { field->BorderStyle = style; })
                field->BorderStyle = style;
            else
                field->Style = style;
            field->ActiveBorderColor = clHighlight;
            // Comes after the border style, so a Style set by fill is the one that stays, and
            // before OnChange is passed to the log.
            fill(*field, column);
            field->SetEnabled(column != 2);
            field->SetSkinContainer(KvzSkin(stage));
            stage.Log("OnChange", field->OnChange);
            // Ends as the middle field of the last row, since each row replaces the choice of the
            // row before.
            focused = column == 1 ? field : focused;
        }
        top += height + 12;
    }
    stage.Form().SetActiveControl(focused);
}

Sample const edit("disctorch.TKVZEdit", [](Stage& stage) {
    ShowFields<TKVZEdit>(stage, 24, [](TKVZEdit& edit, int column) {
        edit.SetText(column == 0 ? "Summer in the mountains" : "Summer");
        edit.PasswordChar = column == 1 ? '*' : '\0';
    });
});

Sample const memo("disctorch.TKVZMemo", [](Stage& stage) {
    ShowFields<TKVZMemo>(stage, 80, [](TKVZMemo& memo, int column) {
        memo.SetText("Summer in the mountains\nEleven days of rain and one of sun, with pictures of both");
        memo.ScrollBars = column == 0 ? ssBoth : column == 1 ? ssVertical : ssNone;
        memo.WordWrap = column > 0;
    });
});

template <class Spin>
void ShowNumbers(Stage& stage)
{
    ShowFields<Spin>(stage, 24, [](Spin& spin, int column) {
        spin.SetMax(100000);
        // Passes 12.5, 25 and 37.5 from left to right.
        spin.SetValue(12.5 * (column + 1));
        spin.Gradient = column == 1;
        spin.SBFaceColorEnd = clBtnShadow;
    });
}
Sample const spin("disctorch.TKVZSpin", ShowNumbers<TKVZSpin>);
Sample const float_spin("disctorch.TKVZFloatSpin", ShowNumbers<TKVZFloatSpin>);

Sample const combo_box("disctorch.TKVZComboBox", [](Stage& stage) {
    ShowFields<TKVZComboBox>(stage, 24, [](TKVZComboBox& box, int column) {
        box.Items = {"Maximum", "-", "16x", "8x", "4x"};
        box.SetItemIndex(2);
        box.Style = column == 1 ? sDrobDownList : sDrobDown;
    });
});

Sample const mask_spin("disctorch.TKVZMaskSpin", [](Stage& stage) {
    ShowFields<TKVZMaskSpin>(stage, 24, [](TKVZMaskSpin& spin, int column) {
        constexpr timeFormat kFormats[] = {hhmmss, hhmmsszzz, hhmmssz};
        spin.Format = kFormats[column];
        // The value is the same in the three columns, so that the text differs by format alone.
        spin.SetValue(3723456);
    });
});

Sample const spin_button("disctorch.TKVZSpinButton", [](Stage& stage) {
    int left = 10;
    for (auto style : kStyles)
        for (bool enabled : {true, false}) {
            // Left edges run from 10 to 210 in steps of 40, with an enabled and a disabled button
            // for each style.
            auto* const button = stage.Add<TKVZSpinButton>({left, 10, left + 24, 50});
            button->Style = style;
            button->SetEnabled(enabled);
            button->SetSkinContainer(KvzSkin(stage));
            left += 40;
        }
});

}
}
