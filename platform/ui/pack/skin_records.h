#pragma once
// What a skin says about each kind of control. A record's values have their places in the skin picture that its
// PictureIndex names.

#include "platform/ui/pack/skin_value.h"

namespace ui {

struct TspDataSkinControl : SkinSection {
    using SkinSection::SkinSection;

    // The type name under which the skin lists it; empty for a record of no listed kind.
    std::string Type;

    SkinValue<int> PictureIndex{this, "pictureindex", -1};
    SkinValue<int> MaskPictureIndex{this, "maskpictureindex", -1};
    SkinValue<int> CursorIndex{this, "cursorindex", -1};
    SkinValue<TRect> SkinRect{this, "skinrect"};
};

struct TspDataSkinCustomControl : TspDataSkinControl {
    using TspDataSkinControl::TspDataSkinControl;

    SkinValue<TPoint> LTPoint{this, "lefttoppoint"};
    SkinValue<TPoint> RTPoint{this, "righttoppoint"};
    SkinValue<TPoint> LBPoint{this, "leftbottompoint"};
    SkinValue<TPoint> RBPoint{this, "rightbottompoint"};
    SkinValue<TRect> ClRect{this, "clientrect"};
    SkinValue<bool> LeftStretch{this, "leftstretch"};
    SkinValue<bool> TopStretch{this, "topstretch"};
    SkinValue<bool> RightStretch{this, "rightstretch"};
    SkinValue<bool> BottomStretch{this, "bottomstretch"};
    SkinValue<bool> StretchEffect{this, "stretcheffect"};
    SkinValue<std::string> StretchType{this, "stretchtype", "stfull"};

    // The main piece, or another place cut in the same way.
    SkinPiece Piece() const { return Piece(SkinRect); }
    SkinPiece Piece(const TRect& place) const { return {place, ClRect, LTPoint, RTPoint, LBPoint, RBPoint}; }
    void SetPiece(const SkinPiece& piece);
};

// A control whose main piece has no room between its corners is as wide or high as that piece.
void LimitToPiece(const TspDataSkinControl* record, int& width, int& height);

// A button, and what else answers to the pointer as a whole.
struct TspDataSkinButtonControl : TspDataSkinCustomControl {
    static constexpr const char* kType = "button";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinLooks Looks{this, SkinRect};
    SkinValue<TRect> FocusRect{this, "focusrect"}; // drawn over it, cut like the main piece
    SkinFontValue Font{this, {"fontname", "fontheight", "fontstyle", "fontcolor"}, 14};
    SkinValue<TColor> ActiveFontColor{this, "activefontcolor"};
    SkinValue<TColor> DownFontColor{this, "downfontcolor"};
    SkinValue<TColor> DisabledFontColor{this, "disabledfontcolor", clGray};

    TFont FontIn(TSkinState state) const;
};

// The box stands left of the caption, and so does its focus.
struct TspDataSkinCheckRadioControl : TspDataSkinButtonControl {
    static constexpr const char* kType = "checkradio";
    using TspDataSkinButtonControl::TspDataSkinButtonControl;

    SkinValue<TRect> UnCheckRect{this, "uncheckrect"};
    SkinLooks UnCheckLooks{this, UnCheckRect};
    SkinValue<TRect> CheckRect{this, "checkrect"};
    SkinLooks CheckLooks{this, CheckRect};
    SkinValue<TRect> GrayRect{this, "grayrect"};
    SkinLooks GrayLooks{this, GrayRect};
};

struct TspDataSkinComboBoxControl : TspDataSkinButtonControl {
    static constexpr const char* kType = "combobox";
    using TspDataSkinButtonControl::TspDataSkinButtonControl;

    SkinValue<TRect> ArrowRect{this, "arrowrect"};
    SkinLooks ArrowLooks{this, ArrowRect};
    SkinValue<std::string> ListBoxName{this, "listboxname", "listbox"};
};

struct TspDataSkinPanelControl : TspDataSkinCustomControl {
    static constexpr const char* kType = "panel";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;
};

struct TspDataSkinLabelControl : TspDataSkinControl {
    static constexpr const char* kType = "stdlabel";
    using TspDataSkinControl::TspDataSkinControl;

    SkinFontValue Font{this, {"fontname", "fontheight", "fontstyle", "fontcolor"}, 14};
    SkinValue<TColor> ActiveFontColor{this, "activefontcolor", clRed}; // of links
    SkinValue<TColor> DisabledFontColor{this, "disabledfontcolor", clGray};
};

struct TspDataSkinBevel : TspDataSkinControl {
    static constexpr const char* kType = "bevel";
    using TspDataSkinControl::TspDataSkinControl;

    SkinValue<TColor> DarkColor{this, "darkcolor", clBtnShadow};
    SkinValue<TColor> LightColor{this, "lightcolor", clBtnHighlight};
};

struct TspDataSkinGaugeControl : TspDataSkinCustomControl {
    static constexpr const char* kType = "gauge";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinCutValue Progress{this, "progressrect", "progresslefttoppoint", "progressrightbottompoint"};
};

// A window's frame around its client area, with the caption above.
struct TspDataSkinForm : TspDataSkinCustomControl {
    static constexpr const char* kType = "form";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<TRect> InactiveSkinRect{this, "inactiveskinrect"};
    SkinValue<TRect> ClientArea{this, "clientarea"}; // in the main piece
    SkinDistance CornerDiameter{this, "cornerdiameter"}; // of the client area, at the bottom
    SkinValue<TRect> CaptionRect{this, "captionrect"}; // in the main piece; grows with it
    SkinFontValue Font{this, {"fontname", "fontheight", "fontstyle", "fontcolor"}, 14};
    SkinValue<TColor> InactiveFontColor{this, "inactivefontcolor", clGray};
    // The buttons stand side by side, the first one where this point of the main piece is its top right corner.
    SkinValue<TPoint> ButtonPoint{this, "buttonpoint"};
    SkinValue<TRect> CloseRect{this, "closerect"};
    SkinLooks CloseLooks{this, CloseRect};
    SkinValue<TRect> MinimizeRect{this, "minimizerect"};
    SkinLooks MinimizeLooks{this, MinimizeRect};
};

struct TspDataSkinListControl : TspDataSkinCustomControl {
    static constexpr const char* kType = "listview";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<TRect> FocusRect{this, "focusrect"}; // drawn over the frame and cut like it
    SkinCutValue Item{this, "selectrect", "selectlefttoppoint", "selectrightbottompoint"}; // a selected one
    SkinValue<TRect> UnfocusedItemRect{this, "unfocusedselectrect"}; // the same while the focus is elsewhere
    SkinFontValue Font{this, {"fontname", "fontheight", "fontstyle", "fontcolor"}, 14};
    SkinValue<TColor> SelectFontColor{this, "selectfontcolor"};
    SkinValue<TColor> DisabledFontColor{this, "disabledfontcolor", clGray};
    SkinValue<std::string> VScrollBarName{this, "vscrollbarname", "vscrollbar"};
};

struct TspDataSkinScrollBarControl : TspDataSkinCustomControl {
    static constexpr const char* kType = "scrollbar";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinCutValue Thumb{this, "thumbrect", "thumblefttoppoint", "thumbrightbottompoint"};
    SkinLooks ThumbLooks{this, Thumb.Place};
    // The arrows at the ends; a bar may have none.
    SkinValue<TRect> UpButtonRect{this, "upbuttonrect"};
    SkinLooks UpButtonLooks{this, UpButtonRect};
    SkinValue<TRect> DownButtonRect{this, "downbuttonrect"};
    SkinLooks DownButtonLooks{this, DownButtonRect};
};

// The arrows stand on the faces of a button.
struct TspDataSkinUpDownControl : TspDataSkinCustomControl {
    static constexpr const char* kType = "updown";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<TRect> UpRect{this, "uprect"};
    SkinLooks UpLooks{this, UpRect};
    SkinValue<TRect> DownRect{this, "downrect"};
    SkinLooks DownLooks{this, DownRect};
};

struct TspDataSkinTrackBarControl : TspDataSkinCustomControl {
    static constexpr const char* kType = "trackbar";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<TRect> ActiveSkinRect{this, "activeskinrect"};
    SkinValue<TRect> DisableSkinRect{this, "disableskinrect"};
    SkinValue<TRect> TrackArea{this, "trackarea"};
    SkinValue<TRect> ButtonRect{this, "buttonrect"};
    SkinValue<TRect> ActiveButtonRect{this, "activebuttonrect"};
    SkinValue<TRect> DisableButtonRect{this, "disablebuttonrect"};
    SkinValue<bool> Vertical{this, "vertical"};
    SkinValue<bool> ButtonTransparent{this, "buttontransparent"};
    SkinValue<TColor> ButtonTransparentColor{this, "buttontransparentcolor"};
};

struct TspDataSkinEditControl : TspDataSkinCustomControl {
    static constexpr const char* kType = "edit";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<TRect> ActiveSkinRect{this, "activeskinrect"}; // with the focus
    SkinValue<TRect> DisabledSkinRect{this, "disabledskinrect"};
    SkinFontValue Font{this, {"fontname", "fontheight", "fontstyle", "fontcolor"}, 14};
    SkinValue<TColor> DisabledFontColor{this, "disabledfontcolor"};
    SkinValue<TColor> ActiveFontColor{this, "activefontcolor"};
    SkinValue<TRect> ButtonRect{this, "buttonrect"};
    SkinValue<TRect> ActiveButtonRect{this, "activebuttonrect"};
    SkinValue<TRect> DownButtonRect{this, "downbuttonrect"};
    SkinValue<TRect> UnEnabledButtonRect{this, "unenabledbuttonrect"};
    SkinValue<std::string> ButtonSkin{this, "ButtonSkin"};
};

struct TspDataSkinTreeView : TspDataSkinCustomControl {
    static constexpr const char* kType = "treeview";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinFontValue Font{this, {"fontname", "fontheight", "fontstyle", "fontcolor"}, 14};
    SkinValue<TColor> BGColor{this, "bgcolor"};
};

}
