/*
 * Checks the two functions that recolour a whole form of kvz controls. Each test builds a new
 * Form, sets Tag to 1 on own_colors, applies a scheme and reads the colours back. The gradient
 * scheme has to pass over the tagged button, while the light grey one recolours it as well.
 */
#include "disctorch/kvz/schemes/color_schemes.h"

#include "disctorch/kvz/controls/kvzbutton.h"
#include "disctorch/kvz/controls/kvzslider.h"
#include "disctorch/kvz/lists/kvztreeview.h"
#include "disctorch/kvz/lists/menus/kvzmenus.h"
#include "platform/ui/control/form.h"

#include <gtest/gtest.h>

namespace disctorch {
namespace {

using namespace ui;

class DerivedButton : public TKVZButton {
    using TKVZButton::TKVZButton;
};

struct Form : TForm {
    Form() : TForm(nullptr) { }
    TKVZButton* const button = new TKVZButton(this);
    TKVZButton* const own_colors = new TKVZButton(this);
    TKVZButton* const derived = new DerivedButton(this);
    // Takes button instead of the form, so it must stay declared after button: members are
    // initialised in this order.
    TKVZButton* const elsewhere = new TKVZButton(button);
    TKVZTreeView* const tree = new TKVZTreeView(this);
    TKVZSlider* const bar = new TKVZSlider(this);
    TKVZPopupMenu* const menu = new TKVZPopupMenu(this);
};

TEST(ColorSchemes, ShadesOfTheButtonColour)
{
    Form form;
    form.own_colors->Tag = 1;
    ApplyGradientScheme(&form, true);
    // The button colour is D4D0C8.
    EXPECT_EQ(form.button->FaceColor, Hex(0xF2EEE6));
    // Shades are fixed steps in each channel: D4 + 1E = F2 for the face, D4 - 1E = B6 for its end,
    // D4 - 3C = 98 for the scroll face.
    EXPECT_EQ(form.button->EndFaceColor, Hex(0xB6B2AA));
    EXPECT_EQ(form.tree->ColorScrollFaceActiveEnd, Hex(0x98948C));
    EXPECT_TRUE(form.button->Gradient);
    // A Tag, a derived class or a place inside another control is enough to be left out.
    for (const TKVZButton* button : {form.own_colors, form.derived, form.elsewhere})
        EXPECT_EQ(button->Style, sRect3D);

    ApplyGradientScheme(&form, false);
    EXPECT_EQ(form.button->FaceColor, clBtnFace);
    EXPECT_EQ(form.button->EndFaceColor, Hex(0xB6B2AA));
}

TEST(ColorSchemes, LightGrey)
{
    Form form;
    form.own_colors->Tag = 1;
    form.bar->Type = tProgress;
    ApplyAbsoluteColors(&form);
    EXPECT_EQ(form.Color, Hex(0xE8E8E8));
    EXPECT_EQ(form.own_colors->EndFaceColor, Hex(0xE0E0E0));
    EXPECT_EQ(form.bar->ThumbColor, Hex(0xC1C1C1));
    EXPECT_EQ(form.menu->FaceColor, Hex(0xE8E8E8));
    EXPECT_EQ(form.tree->BorderStyle, sRect3D);
}

}
}
