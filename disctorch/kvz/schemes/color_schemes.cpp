/*
 * Recolours the components that one owner holds, by one of two schemes. ColorAll goes through the
 * owner's own list and hands each component whose class is named in the call to the scheme's
 * matching Color overload; what those components own in turn is not visited. GradientScheme takes
 * its tones from the system's button colour and spares some components by their Tag, while
 * AbsoluteScheme uses fixed greys and pays no heed to Tag. In both, private helpers set what
 * related controls have in common.
 */
#include "color_schemes.h"

#include "disctorch/kvz/containers/kvzappperfect.h"
#include "disctorch/kvz/controls/kvzbutton.h"
#include "disctorch/kvz/controls/kvzcheckbox.h"
#include "disctorch/kvz/controls/kvzpanel.h"
#include "disctorch/kvz/controls/kvzradiobutton.h"
#include "disctorch/kvz/controls/kvzslider.h"
#include "disctorch/kvz/fields/kvzcombobox.h"
#include "disctorch/kvz/fields/kvzedit.h"
#include "disctorch/kvz/fields/kvzspin.h"
#include "disctorch/kvz/lists/kvzchecklistbox.h"
#include "disctorch/kvz/lists/kvzlistview.h"
#include "disctorch/kvz/lists/kvztreeview.h"
#include "disctorch/kvz/lists/menus/kvzmenus.h"

namespace disctorch {
namespace {

// In GradientScheme, buttons, list views and tree views with this Tag keep their colours. Combo
// boxes and sliders do so with any negative Tag, and the other classes don't look at it.
constexpr int kOwnColors = -10; // a Tag

// Takes references, so the assignments reach the control's own properties, from left to right.
void Set(TColor color, auto&... properties)
{
    ((properties = color), ...);
}

// Colours each component of one of these classes as the scheme says.
template <class... Controls>
void ColorAll(TComponent& owner, const auto& scheme)
{
    // The second argument is a null pointer that only carries the class. The comparison is exact,
    // so a class derived from a listed one is left alone, and the cast after it can't go wrong.
    // Components in the list must not be null, because typeid would throw.
    auto const color = [&]<class Control>(TComponent* component, Control*) {
        if (typeid(*component) == typeid(Control))
            scheme.Color(static_cast<Control&>(*component));
    };
    for (size_t i = 0; i < owner.Components().size(); i++)
        (color(owner.Components()[i], static_cast<Controls*>(nullptr)), ...);
}

struct GradientScheme {
    // Must stay the first member: ApplyGradientScheme fills it by position, and face reads it
    // while the others are initialised. The tones are worked out anew for each call.
    bool gradient;
    TColor dark = ColorChannelsChange(clBtnFace, -30);
    TColor darker = ColorChannelsChange(clBtnFace, -60);
    // Only this tone depends on gradient; dark and darker are the same either way and are assigned
    // even when the gradient is off.
    TColor face = gradient ? ColorChannelsChange(clBtnFace, 30) : clBtnFace;

    void Color(TKVZAppPerfect& frame) const
    {
        frame.Style = asRect;
        // Not face, which would be plain clBtnFace without a gradient: the caption runs from light
        // to dark in both cases.
        frame.ColorCaptionStart = ColorChannelsChange(clBtnFace, 30);
        frame.ColorCaptionFinish = dark;
    }
    void Color(TKVZEdit& edit) const { FrameField(edit); }
    void Color(TKVZSpin& spin) const { ColorSpin(spin); }
    void Color(TKVZFloatSpin& spin) const { ColorSpin(spin); }
    void Color(TKVZComboBox& box) const
    {
        if (box.Tag < 0)
            return;
        Set(face, box.BtnFaceColor, box.ActBtnFaceColor, box.DownBtnFaceColor);
        Set(dark, box.BtnFaceColorEnd);
        Set(darker, box.ActBtnFaceColorEnd, box.DownBtnFaceColorEnd);
        box.Gradient = gradient;
        FrameField(box);
    }
    void Color(TKVZButton& button) const
    {
        // Buttons have a second Tag, 1, that leaves them as they are.
        if (button.Tag == kOwnColors || button.Tag == 1)
            return;
        Set(face, button.FaceColor, button.ActiveFaceColor, button.DownFaceColor);
        Set(dark, button.EndFaceColor);
        Set(darker, button.EndActiveFaceColor, button.EndDownFaceColor);
        Frame(button, sFlatRect);
    }
    void Color(TKVZRadioButton& button) const
    {
        // ColorTick leaves ActiveFaceColor to its callers, because they differ: a radio button
        // goes darker only with a gradient, a check box always.
        Set(gradient ? darker : clWindow, button.ActiveFaceColor);
        ColorTick(button, sFlatCircle);
    }
    void Color(TKVZCheckBox& box) const
    {
        Set(darker, box.ActiveFaceColor);
        ColorTick(box, sFlatRect);
    }
    void Color(TKVZSlider& slider) const
    {
        // Any negative Tag spares the slider, not just kOwnColors.
        if (slider.Tag < 0)
            return;
        Set(face, slider.ThumbColor, slider.ActiveThumbColor);
        Set(dark, slider.ThumbColorEnd);
        Set(darker, slider.ActiveThumbColorEnd);
        Set(clBtnFace, slider.ActiveLineColor, slider.ActiveLineColorEnd);
        Set(clBtnShadow, slider.ActiveBorderColor);
        slider.Gradient = gradient;
        slider.BorderStyle = bsFlatRect;
    }
    void Color(TKVZListView& list) const
    {
        if (list.Tag == kOwnColors)
            return;
        Set(face, list.ColorHeader, list.ColorHeaderActive);
        Set(dark, list.ColorHeaderEnd);
        Set(darker, list.ColorHeaderActiveEnd);
        ColorScrolled(list, cl3DDkShadow);
        // Has to follow ColorScrolled, which sets this property to darker. Without a gradient the
        // list view gets clBtnFace instead.
        Set(gradient ? darker : clBtnFace, list.ColorScrollFaceDownEnd);
    }
    void Color(TKVZTreeView& tree) const
    {
        if (tree.Tag != kOwnColors)
            ColorScrolled(tree, cl3DDkShadow);
    }
    // The active border is the same as the one at rest, so here it doesn't change, unlike in list
    // and tree views.
    void Color(TKVZCheckListBox& list) const { ColorScrolled(list, clBtnShadow); }

private:
    // Base is deduced from the control, so edits, combo boxes and both spins share this although
    // their bases may differ.
    template <class Base>
    void FrameField(Field<Base>& field) const
    {
        field.BorderColor = clBtnShadow;
        field.ActiveBorderColor = cl3DDkShadow;
        field.Style = sFlatRect;
    }
    void ColorSpin(auto& spin) const
    {
        Set(face, spin.SBFaceColor, spin.SBActiveFaceColor, spin.SBDownFaceColor);
        Set(dark, spin.SBFaceColorEnd);
        Set(darker, spin.SBActiveFaceColorEnd, spin.SBDownFaceColorEnd);
        spin.Gradient = gradient;
        FrameField(spin);
    }
    void Frame(auto& control, auto style) const
    {
        control.BorderColor = clBtnShadow;
        control.ActiveBorderColor = cl3DDkShadow;
        control.Gradient = gradient;
        control.Style = style;
    }
    void ColorTick(auto& control, auto style) const
    {
        // With a gradient the face runs from dark to the window colour; without one both ends are
        // the window colour.
        Set(gradient ? dark : clWindow, control.FaceColor);
        Set(clWindow, control.FaceColorEnd, control.ActiveFaceColorEnd);
        Frame(control, style);
    }
    // Sets both the border at rest and the active one; only the latter is the caller's choice.
    void ColorScrolled(ScrolledControl& control, TColor active_border) const
    {
        Set(face, control.ColorScrollFace, control.ColorScrollFaceActive, control.ColorScrollFaceDown);
        Set(dark, control.ColorScrollFaceEnd);
        Set(darker, control.ColorScrollFaceActiveEnd, control.ColorScrollFaceDownEnd);
        control.ColorBorder = clBtnShadow;
        control.ColorBorderActive = active_border;
        control.Gradient = gradient;
        control.BorderStyle = sFlatRect;
    }
};

// Pure greys: the three channels are equal, so their order in a TColor doesn't matter.
constexpr TColor kPaper = Hex(0xE8E8E8), kCaptionEnd = Hex(0xDADADA), kFaceEnd = Hex(0xE0E0E0),
                 kActiveEnd = Hex(0xD4D4D4);
constexpr TColor kBorder = Hex(0xC1C1C1), kActiveBorder = Hex(0x818181);
constexpr TColor kMark = Hex(0x4B4B4B), kActiveMark = Hex(0x414141);

// Holds no state. Gradients are on wherever it sets them, and an even surface comes from giving
// both ends the same colour.
struct AbsoluteScheme {
    void Color(TKVZAppPerfect& frame) const
    {
        frame.Style = asRect;
        frame.ColorCaptionStart = clWhite;
        frame.ColorCaptionFinish = kCaptionEnd;
    }
    void Color(TKVZEdit& edit) const { FrameField(edit); }
    void Color(TKVZComboBox& box) const
    {
        Set(clWhite, box.BtnFaceColor, box.ActBtnFaceColor, box.DownBtnFaceColor);
        Set(kFaceEnd, box.BtnFaceColorEnd);
        Set(kActiveEnd, box.ActBtnFaceColorEnd, box.DownBtnFaceColorEnd);
        box.Gradient = true;
        FrameField(box);
    }
    void Color(TKVZSpin& spin) const
    {
        Set(clWhite, spin.SBFaceColor, spin.SBActiveFaceColor, spin.SBDownFaceColor);
        // The buttons of a spin end in the same grey in all three states, whereas those of a combo
        // box are lighter at rest.
        Set(kActiveEnd, spin.SBFaceColorEnd, spin.SBActiveFaceColorEnd, spin.SBDownFaceColorEnd);
        spin.Gradient = true;
        FrameField(spin);
    }
    void Color(TKVZButton& button) const
    {
        Set(clWhite, button.FaceColor, button.ActiveFaceColor, button.DownFaceColor);
        Set(kFaceEnd, button.EndFaceColor);
        Set(kActiveEnd, button.EndActiveFaceColor, button.EndDownFaceColor);
        // Set here because Frame knows only the borders at rest and active.
        Set(kActiveBorder, button.DownBorderColor);
        Frame(button, sFlatRect);
    }
    void Color(TKVZPanel& panel) const
    {
        panel.BorderColor = kBorder;
        panel.Color = kPaper;
        panel.Style = sFlatRect;
    }
    void Color(TKVZCheckBox& box) const
    {
        Set(kActiveBorder, box.GrayedCheckedColor);
        ColorTick(box, sFlatRect);
    }
    void Color(TKVZRadioButton& button) const { ColorTick(button, sRect); }
    void Color(TKVZSlider& slider) const
    {
        // Sliders of this type keep all their colours, their border and their Gradient.
        if (slider.Type == tSlider)
            return;
        // A progress bar gets kBorder at both ends of its thumb, so it looks even although
        // Gradient is on. Other types run from white to kFaceEnd, or to kActiveEnd when active.
        bool const bar = slider.Type == tProgress;
        Set(bar ? kPaper : clWhite, slider.LineColor, slider.LineColorEnd, slider.ActiveLineColor,
            slider.ActiveLineColorEnd);
        Set(bar ? kBorder : clWhite, slider.ThumbColor, slider.ActiveThumbColor);
        Set(bar ? kBorder : kFaceEnd, slider.ThumbColorEnd);
        Set(bar ? kBorder : kActiveEnd, slider.ActiveThumbColorEnd);
        Set(bar ? kBorder : kActiveBorder, slider.ActiveBorderColor);
        Set(kBorder, slider.BorderColor);
        Set(kPaper, slider.BackColor);
        slider.BorderStyle = bsFlatRect;
        slider.Gradient = true;
    }
    void Color(TKVZListView& list) const
    {
        Set(clWhite, list.ColorBack, list.ColorBackActive, list.ColorHeader, list.ColorHeaderActive,
            list.ColorScrollFace, list.ColorScrollFaceActive);
        Set(kFaceEnd, list.ColorHeaderEnd, list.ColorScrollFaceEnd);
        // The pressed scroll face has this grey at both ends and so shows no gradient.
        Set(kActiveEnd, list.ColorHeaderActiveEnd, list.ColorScrollFaceActiveEnd, list.ColorScrollFaceDown,
            list.ColorScrollFaceDownEnd);
        Set(kBorder, list.ColorBorder);
        Set(kActiveBorder, list.ColorBorderActive);
        list.BorderStyle = sFlatRect;
        list.Gradient = true;
    }
    void Color(TKVZPopupMenu& menu) const
    {
        menu.FaceColor = kPaper;
        menu.BorderStyle = sFlatRect;
    }

private:
    template <class Base>
    void FrameField(Field<Base>& field) const
    {
        field.BorderColor = kBorder;
        field.ActiveBorderColor = kActiveBorder;
        // Unlike its namesake in GradientScheme, this one also whitens the field itself.
        Set(clWhite, field.FaceColor, field.ActiveFaceColor);
        field.Style = sFlatRect;
    }
    void Frame(auto& control, auto style) const
    {
        control.BorderColor = kBorder;
        control.ActiveBorderColor = kActiveBorder;
        control.Gradient = true;
        control.Style = style;
    }
    void ColorTick(auto& control, auto style) const
    {
        // All four are white, so the box stays even with the gradient that Frame turns on.
        Set(clWhite, control.FaceColor, control.FaceColorEnd, control.ActiveFaceColor, control.ActiveFaceColorEnd);
        Set(kMark, control.CheckedColor);
        Set(kActiveMark, control.ActiveCheckedColor);
        // The same colour that ApplyAbsoluteColors gives the owner, so the control blends into it.
        Set(kPaper, control.Color);
        Frame(control, style);
    }
};

}

void ApplyGradientScheme(TComponent* owner, bool gradient)
{
    // A class needs both its name here and a Color overload in the scheme; with the overload alone
    // it is never reached. The owner must not be null.
    ColorAll<TKVZAppPerfect, TKVZButton, TKVZRadioButton, TKVZCheckBox, TKVZComboBox, TKVZEdit, TKVZSpin, TKVZFloatSpin,
        TKVZSlider, TKVZListView, TKVZTreeView, TKVZCheckListBox>(*owner, GradientScheme{gradient});
}

void ApplyAbsoluteColors(TControl* owner)
{
    // The owner isn't among its own components, so it is coloured separately, which is why a
    // TControl is needed here. Float spins, tree views and check list boxes are not listed below
    // and stay as they are.
    owner->Color = kPaper;
    ColorAll<TKVZAppPerfect, TKVZButton, TKVZEdit, TKVZComboBox, TKVZSpin, TKVZPanel, TKVZCheckBox, TKVZRadioButton,
        TKVZSlider, TKVZListView, TKVZPopupMenu>(*owner, AbsoluteScheme());
}

}
