#pragma once
// What a skin says about the suite's own controls.

#include "platform/ui/pack/skin_data.h"

namespace common {

using namespace ui;

// The timeline, from the whole to its parts.

struct TKIVTimelineSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "timeline";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<TColor> CursorColor{this, "CursorColor"};
    SkinValue<TColor> MoveCursorColor{this, "MoveCursorColor"};
    SkinValue<TColor> FullLineColor{this, "FullLineColor"};
    SkinValue<TColor> MarkerColor{this, "MarkerColor"};
    SkinValue<TColor> ActivedMarkerColor{this, "ActivedMarkerColor"};
    SkinValue<TColor> FixedMarkerColor{this, "FixedMarkerColor"};
    SkinValue<TColor> MoveRectColor{this, "MoveRectColor"};
};

struct TKIVScaleSliderSkinData3 : TspDataSkinCustomControl {
    static constexpr const char* kType = "scaleslider3";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinPieceValue SelectArea{this, "SelectAreaRect", "ClSARect", "LTSAPoint", "RTSAPoint", "LBSAPoint", "RBSAPoint"};
    SkinPieceValue BigSelectArea{
        this, "BigSelectAreaRect", "ClBSRect", "LTBSPoint", "RTBSPoint", "LBBSPoint", "RBBSPoint"};
    SkinPieceValue CriticalSelectArea{
        this, "CriticalSelectAreaRect", "ClCSRect", "LTCSPoint", "RTCSPoint", "LBCSPoint", "RBCSPoint"};
    SkinValue<TRect> CriticalLabelRect{this, "CriticalLabelRect"};
    SkinValue<TRect> CursorRect{this, "CursorRect"};
    SkinValue<TRect> SmallCursorRect{this, "SmallCursorRect"};
    SkinDistance YForSmallCursor{this, "YForSmallCursor"};
    SkinValue<TRect> MoveCursorRect{this, "MoveCursorRect"};
    SkinValue<TRect> SmallMoveCursorRect{this, "SmallMoveCursorRect"};
    SkinDistance YForMoveCursor{this, "YForMoveCursor"};
    SkinValue<TRect> MarkerRect{this, "MarkerRect"};
    SkinValue<TRect> ActivedMarkerRect{this, "ActivedMarkerRect"};
    SkinValue<TRect> FixedMarkerRect{this, "FixedMarkerRect"};
    SkinDistance YForMarker{this, "YForMarker"};
    SkinValue<TColor> TransparentColor{this, "TransparentColor"};
};

// A clip. The other states are cut like the main piece.
struct TKIVSelectionSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "selection";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<TRect> ActivedRect{this, "ActivedRect"};
    SkinValue<TRect> DisabledRect{this, "DisabledRect"};
    SkinValue<TColor> FadeColor{this, "FadeColor"};
    SkinValue<TColor> SelectFadeColor{this, "SelectFadeColor"};
    SkinValue<TColor> DisabledFadeColor{this, "DisabledFadeColor"};
};

struct TKIVAudioSelectionSkinData : TKIVSelectionSkinData {
    static constexpr const char* kType = "audioselection";
    using TKIVSelectionSkinData::TKIVSelectionSkinData;

    SkinPieceValue LeftOpen{
        this, "LeftOpenRect", "LeftOpenClientRect", "LTLOPoint", "RTLOPoint", "LBLOPoint", "RBLOPoint"};
    SkinValue<TRect> LeftOpenSelectedRect{this, "LeftOpenSelectedRect"};
    SkinValue<TRect> LeftOpenDisabledRect{this, "LeftOpenDisabledRect"};
    SkinPieceValue Closed{this, "ClosedRect", "ClosedClientRect", "LTCPoint", "RTCPoint", "LBCPoint", "RBCPoint"};
    SkinValue<TRect> ClosedSelectedRect{this, "ClosedSelectedRect"};
    SkinValue<TRect> ClosedDisabledRect{this, "ClosedDisabledRect"};
    SkinPieceValue RightOpen{
        this, "RightOpenRect", "RightOpenClientRect", "LTROPoint", "RTROPoint", "LBROPoint", "RBROPoint"};
    SkinValue<TRect> RightOpenSelectedRect{this, "RightOpenSelectedRect"};
    SkinValue<TRect> RightOpenDisabledRect{this, "RightOpenDisabledRect"};
    SkinValue<TColor> WaveColor{this, "WaveColor"};
};

// A track.
struct TKIVLineSkinData : TKIVSelectionSkinData {
    static constexpr const char* kType = "line";
    using TKIVSelectionSkinData::TKIVSelectionSkinData;

    SkinPieceValue Header{this, "HeaderRect", "HeaderClientRect", "LTHPoint", "RTHPoint", "LBHPoint", "RBHPoint"};
    SkinValue<TRect> HeaderSelectedRect{this, "HeaderSelectedRect"};
    SkinValue<TRect> HeaderDisabledRect{this, "HeaderDisabledRect"};
    SkinCutValue LeftLine{this, "LeftLineRect", "LLLTPoint", "LLRBPoint"};
    SkinValue<TRect> DisLeftLineRect{this, "DisLeftLineRect"};
    SkinValue<TRect> SelLeftLineRect{this, "SelLeftLineRect"};
    SkinCutValue RightLine{this, "RightLineRect", "RLLTPoint", "RLRBPoint"};
    SkinValue<TRect> DisRightLineRect{this, "DisRightLineRect"};
    SkinValue<TRect> SelRightLineRect{this, "SelRightLineRect"};
    SkinDistance TopSelectionOffset{this, "TopSelectionOffset"};
    SkinDistance BottomSelectionOffset{this, "BottomSelectionOffset"};
    SkinDistance DrawOffset{this, "DrawOffset"};
};

// A group of tracks.
struct TKIVGroupLineSkinData : TKIVSelectionSkinData {
    static constexpr const char* kType = "groupline";
    using TKIVSelectionSkinData::TKIVSelectionSkinData;

    SkinValue<TRect> HeaderRect{this, "HeaderRect"};
    SkinValue<TRect> HeaderSelectedRect{this, "HeaderSelectedRect"};
    SkinValue<TRect> HeaderDisabledRect{this, "HeaderDisabledRect"};
    SkinValue<TRect> OpenHeaderRect{this, "OpenHeaderRect"};
    SkinValue<TRect> OpenHeaderSelectedRect{this, "OpenHeaderSelectedRect"};
    SkinValue<TRect> OpenHeaderDisabledRect{this, "OpenHeaderDisabledRect"};
    SkinDistance DrawOffset{this, "DrawOffset"};
};

struct TKIVEnvelopeSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "envelope";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<TColor> LineColor{this, "LineColor"};
    SkinValue<TColor> DisabledLineColor{this, "DisabledLineColor"};
    SkinValue<TColor> SelectedLineColor{this, "SelectedLineColor"};
    SkinValue<TColor> PointColor{this, "PointColor"};
    SkinValue<TColor> DisabledPointColor{this, "DisabledPointColor"};
    SkinValue<TColor> SelectedPointColor{this, "SelectedPointColor"};
};

// The position and trim bar.
struct TKVZMultyTrimSkinData : TspDataSkinTrackBarControl {
    static constexpr const char* kType = "multytrim";
    using TspDataSkinTrackBarControl::TspDataSkinTrackBarControl;

    SkinValue<TRect> SmallButtonRect{this, "SmallButtonRect"};
    SkinValue<TRect> ActiveSmallButtonRect{this, "ActiveSmallButtonRect"};
    SkinDistance YForThumb{this, "YForThumb"};
    SkinValue<TRect> ResizeBorderRect{this, "ResizeBorderRect"};
    SkinPieceValue Selection{
        this, "SelectionRect", "ClSelRect", "LTSelPoint", "RTSelPoint", "LBSelPoint", "RBSelPoint"};
    SkinPieceValue Fade{this, "FadeRect", "ClFadeRect", "LTFadePoint", "RTFadePoint", "LBFadePoint", "RBFadePoint"};
    SkinValue<TRect> LeftBoundaryRect{this, "LeftBoundaryRect"};
    SkinValue<TRect> RightBoundaryRect{this, "RightBoundaryRect"};
    SkinValue<TRect> ZoomRectLeft{this, "ZoomRectLeft"};
    SkinValue<TRect> ZoomRectRight{this, "ZoomRectRight"};
    SkinPieceValue ZoomMove{this, "ZoomMoveRect", "ClZMRect", "LTZMPoint", "RTZMPoint", "LBZMPoint", "RBZMPoint"};
    SkinDistance YForChangeZoomArea{this, "YForChangeZoomArea"};
    SkinValue<TRect> MarkerRect{this, "MarkerRect"};
    SkinValue<TRect> ActiveMarkerRect{this, "ActiveMarkerRect"};
    SkinValue<TRect> FixedMarkerRect{this, "FixedMarkerRect"};
    SkinDistance YForMarker{this, "YForMarker"};
    SkinValue<TColor> TriangleColor{this, "TriangleColor"};
    SkinValue<TColor> TriangleBorderColor{this, "TriangleBorderColor"};
    SkinValue<TColor> TransparentColor{this, "TransparentColor"};
    SkinDistance YBetweenScale{this, "YBetweenScale"};
};

// Storyboard and thumbnails.

struct TKVZStoryBoardSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "storyboard";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    // What slides and transitions look like in one state.
    struct Cells {
        Cells(SkinSection* section, const std::string& state)
            : Frame(section, state + "FrameRect", state + "FrameLTPoint", state + "FrameRBPoint")
            , Trans(section, state + "TransRect", state + "TransLTPoint", state + "TransRBPoint")
            , Caption(section, state + "CaptionRect", state + "CaptionLTPoint", state + "CaptionRBPoint")
        {
        }
        SkinCutValue Frame; // around a slide's picture
        SkinCutValue Trans;
        SkinCutValue Caption;
    };

    SkinValue<TRect> EmptyTransImage{this, "EmptyTransImage"};
    Cells Normal{this, ""};
    Cells Active{this, "Act"};
    Cells Selected{this, "Sel"};
    Cells Disabled{this, "Dis"};
    SkinFontValue TextFont{this, {"TextFontName", "TextFontHeight", "TextFontStyle", "TextFontColor"}, 14};
    SkinFontValue CaptionFont{
        this, {"CaptionFontName", "CaptionFontHeight", "CaptionFontStyle", "CaptionFontColor"}, 14};
    SkinValue<TColor> TransparentColor{this, "TransparentColor"};
};

// Items with the preview above their text (PT), left of it (PL), and without text (PWI).
struct TKVZThumbnailBrowserData : TspDataSkinCustomControl {
    static constexpr const char* kType = "thumbnailbrowser";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinCutValue PTItem{this, "PTItemRect", "PTLTIPoint", "PTRBIPoint"};
    SkinCutValue PTSelectItem{this, "PTSelectItemRect", "PTLTSIPoint", "PTRBSIPoint"};
    SkinCutValue PTActiveItem{this, "PTActiveItemRect", "PTLTSAPoint", "PTRBSAPoint"};
    SkinCutValue PTText{this, "PTTextRect", "PTLTTPoint", "PTRBTPoint"};
    SkinCutValue PTSelectText{this, "PTSelectTextRect", "PTLTSTPoint", "PTRBSTPoint"};
    SkinCutValue PTActiveText{this, "PTActiveTextRect", "PTLTATPoint", "PTRBATPoint"};
    SkinCutValue PLItem{this, "PLItemRect", "PLLTIPoint", "PLRBIPoint"};
    SkinCutValue PLSelectItem{this, "PLSelectItemRect", "PLLTSIPoint", "PLRBSIPoint"};
    SkinCutValue PLActiveItem{this, "PLActiveItemRect", "PLLTSAPoint", "PLRBSAPoint"};
    SkinCutValue PLText{this, "PLTextRect", "PLLTTPoint", "PLRBTPoint"};
    SkinCutValue PLSelectText{this, "PLSelectTextRect", "PLLTSTPoint", "PLRBSTPoint"};
    SkinCutValue PLActiveText{this, "PLActiveTextRect", "PLLTATPoint", "PLRBATPoint"};
    SkinCutValue PWIItem{this, "PWIItemRect", "PWILTIPoint", "PWIRBIPoint"};
    SkinCutValue PWISelectItem{this, "PWISelectItemRect", "PWILTSIPoint", "PWIRBSIPoint"};
    SkinCutValue PWIActiveItem{this, "PWIActiveItemRect", "PWILTSAPoint", "PWIRBSAPoint"};
    SkinFontValue PTFont{this, {"PTFontName", "PTFontHeight", "PTFontStyle", "PTFontColor"}, 14};
    SkinFontValue PLFont{this, {"PLFontName", "PLFontHeight", "PLFontStyle", "PLFontColor"}, 14};
    SkinFontValue PLFont1{this, {"PLFontName1", "PLFontHeight1", "PLFontStyle1", "PLFontColor1"}, 14};
    SkinDistance FirstTextInterval{this, "FirstTextInterval"};
    SkinDistance SecondTextInterval{this, "SecondTextInterval"};
    SkinValue<std::string> ButtonSkinDataName{this, "ButtonSkinDataName", "button"};
};

// What stands beside them.

// The disc-space bar. Each part has a left end, a middle and a right end.
struct TKVZDiskInfoSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "diskinfo";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinFontValue Font{this, {"fontname", "fontheight", "fontstyle", "fontcolor"}, 14};
    SkinValue<TRect> UsedLRect{this, "UsedLRect"};
    SkinValue<TRect> UsedMRect{this, "UsedMRect"};
    SkinValue<TRect> UsedRRect{this, "UsedRRect"};
    SkinValue<TRect> FreeLRect{this, "FreeLRect"};
    SkinValue<TRect> FreeMRect{this, "FreeMRect"};
    SkinValue<TRect> FreeRRect{this, "FreeRRect"};
    SkinValue<TRect> RemainingLRect{this, "RemainingLRect"};
    SkinValue<TRect> RemainingMRect{this, "RemainingMRect"};
    SkinValue<TRect> RemainingRRect{this, "RemainingRRect"};
    SkinValue<TRect> LegendUsedRect{this, "LegendUsedRect"};
    SkinValue<TRect> LegendFreeRect{this, "LegendFreeRect"};
    SkinValue<TRect> LegendRemainingRect{this, "LegendRemainingRect"};
};

struct TKVZDiskInfoViewSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "diskinfoview";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<TRect> FreeRect{this, "FreeRect"};
    SkinValue<TRect> UsedRect{this, "UsedRect"};
};

struct TKVZBoundlessSliderSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "boundlessslider";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinCutValue Thumb{this, "ThumbRect", "ThumbLT", "ThumbRB"};
    SkinValue<TRect> ProgressArea{this, "ProgressArea"};
};

struct TKVZFormShadowSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "formshadow";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<int> FormImageIndex{this, "FormImageIndex", -1};
    SkinDistance LeftSpacing{this, "LeftSpacing"};
    SkinDistance TopSpacing{this, "TopSpacing"};
    SkinDistance RightSpacing{this, "RightSpacing"};
    SkinDistance BottomSpacing{this, "BottomSpacing"};
};

struct TKVZMaskSpinSkinData : TspDataSkinEditControl {
    static constexpr const char* kType = "maskspin";
    using TspDataSkinEditControl::TspDataSkinEditControl;

    SkinValue<std::string> SkinUpDownName{this, "SkinUpDownName", "vupdown"};
    SkinValue<std::string> SkinButtonName{this, "SkinButtonName", "resizebutton"};
};

// Kinds that skins may hold and no control of today reads. They are kept when a skin is stored again.

struct TKIVScaleSliderSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "scaleslider";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinPieceValue SelectArea{this, "SelectAreaRect", "ClSARect", "LTSAPoint", "RTSAPoint", "LBSAPoint", "RBSAPoint"};
    SkinValue<TRect> CursorRect{this, "CursorRect"};
    SkinValue<TRect> MoveCursorRect{this, "MoveCursorRect"};
    SkinValue<TRect> MarkerRect{this, "MarkerRect"};
    SkinValue<TRect> ActivedMarkerRect{this, "ActivedMarkerRect"};
    SkinValue<TRect> FixedMarkerRect{this, "FixedMarkerRect"};
    SkinValue<TColor> TransparentColor{this, "TransparentColor"};
};

struct TKVZRelationTVSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "relationTV";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinPieceValue Left{this, "LeftRect", "LeftClRect", "LTLPoint", "RTLPoint", "LBLPoint", "RBLPoint"};
    SkinPieceValue Top{this, "TopRect", "TopClRect", "LTTPoint", "RTTPoint", "LBTPoint", "RBTPoint"};
    SkinPieceValue Right{this, "RightRect", "RightClRect", "LTRPoint", "RTRPoint", "LBRPoint", "RBRPoint"};
    SkinPieceValue Bottom{this, "BottomRect", "BottomClRect", "LTBPoint", "RTBPoint", "LBBPoint", "RBBPoint"};
    SkinValue<TRect> FootRect{this, "FootRect"};
    SkinValue<TColor> TransparentColor{this, "TransparentColor"};
};

struct TKVZDeviceSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "videodevice";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<TRect> DeviceRect{this, "DeviceRect"};
    SkinValue<TRect> ScreenRect{this, "ScreenRect"};
    SkinValue<int> AspectX{this, "AspectX"};
    SkinValue<int> AspectY{this, "AspectY"};
    SkinValue<TColor> TransparentColor{this, "TransparentColor"};
};

struct TKVZTraffGraphicSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "traffgraphic";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinFontValue Font{this, {"FontName", "FontHeight", "FontStyle", "FontColor"}, 14};
    SkinValue<TColor> AxisColor{this, "AxisColor", 0x008000};
    SkinDistance AxisWidth{this, "AxisWidth", 1};
    SkinValue<TColor> GridColor{this, "GridColor", clGray};
    SkinDistance GridWidth{this, "GridWidth", 1};
};

// The type names of the two tree views are crossed, as in all skins there are.
struct TKVZTreeViewSkinData : TspDataSkinTreeView {
    static constexpr const char* kType = "exttreeview";
    using TspDataSkinTreeView::TspDataSkinTreeView;

    SkinValue<std::string> SkinHeaderName{this, "SkinHeaderName", "resizebutton"};
    SkinValue<std::string> SkinVScrollName{this, "SkinVScrollName", "vscrollbar"};
    SkinValue<std::string> SkinHScrollName{this, "SkinHScrollName", "hscrollbar"};
    SkinValue<TColor> LineColor{this, "LineColor", clGray};
    SkinValue<TColor> ActiveLineColor{this, "ActiveLineColor", SystemColor(0x13)};
    SkinValue<TColor> GridColor{this, "GridColor"};
    SkinValue<TColor> LevelDrawColor{this, "LevelDrawColor"};
    SkinValue<TColor> Transparent{this, "Transparent", clFuchsia};
    SkinValue<TColor> FontActiveColor{this, "FontActiveColor", clBlue};
    SkinValue<TColor> FontSelectedColor{this, "FontSelectedColor"};
    SkinValue<TRect> Expand{this, "Expand"};
    SkinValue<TRect> NotExpand{this, "NotExpand"};
    SkinValue<TRect> SelectExpand{this, "SelectExpand"};
    SkinValue<TRect> SelectNotExpand{this, "SelectNotExpand"};
    SkinValue<TRect> NotChecked{this, "NotChecked"};
    SkinValue<TRect> AllChecked{this, "AllChecked"};
    SkinValue<TRect> Checked{this, "Checked"};
    SkinValue<TRect> ClickNotChecked{this, "ClickNotChecked"};
    SkinValue<TRect> ClickAllChecked{this, "ClickAllChecked"};
    SkinValue<TRect> ClickChecked{this, "ClickChecked"};
    SkinValue<TRect> ActiveNotChecked{this, "ActiveNotChecked"};
    SkinValue<TRect> ActiveAllChecked{this, "ActiveAllChecked"};
    SkinValue<TRect> ActiveChecked{this, "ActiveChecked"};
};

struct TKVZExtTreeViewSkinData : TspDataSkinControl {
    static constexpr const char* kType = "kvztreeview";
    using TspDataSkinControl::TspDataSkinControl;

    SkinFontValue Font{this, {"FontName", "FontHeight", "FontStyle", "FontColor"}, 12};
    SkinFontValue RootItemFont{
        this, {"RootItemFontName", "RootItemFontHeight", "RootItemFontStyle", "RootItemFontColor"}, 12};
    SkinValue<std::string> SkinHeaderName{this, "SkinHeaderName", "resizebutton"};
    SkinValue<std::string> SkinCheckBoxName{this, "SkinCheckBoxName", "checkbox"};
    SkinValue<std::string> SkinVScrollName{this, "SkinVScrollName", "vscrollbar"};
    SkinValue<std::string> SkinHScrollName{this, "SkinHScrollName", "hscrollbar"};
    SkinValue<TColor> ItemColor{this, "ItemColor", clWhite};
    SkinValue<TColor> ItemSecondColor{this, "ItemSecondColor", clGray};
    SkinValue<TColor> ItemActiveColor{this, "ItemActiveColor", SystemColor(0x13)};
    SkinValue<TColor> GridColor{this, "GridColor"};
    SkinValue<TColor> LevelDrawColor{this, "LevelDrawColor"};
    SkinValue<TColor> TransparentColor{this, "TransparentColor", clFuchsia};
    SkinValue<TColor> FontActiveColor{this, "FontActiveColor", clBlue};
    SkinValue<TColor> FontSelectedColor{this, "FontSelectedColor"};
    SkinValue<TRect> Expand{this, "Expand"};
    SkinValue<TRect> NotExpand{this, "NotExpand"};
};

struct TKVZPanelListViewSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "panellistview";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<std::string> SkinHeaderName{this, "SkinHeaderName", "resizebutton"};
    SkinValue<std::string> SkinCheckBoxName{this, "SkinCheckBoxName", "checkbox"};
    SkinValue<std::string> SkinVScrollName{this, "SkinVScrollName", "vscrollbar"};
    SkinFontValue Font{this, {"FontName", "FontHeight", "FontStyle", "FontColor"}, 12};
    SkinValue<TColor> ItemColor{this, "ItemColor", clWhite};
    SkinValue<TColor> ItemSecondColor{this, "ItemSecondColor", clGray};
    SkinValue<TColor> ItemActiveColor{this, "ItemActiveColor", SystemColor(0x13)};
    SkinValue<TColor> GridColor{this, "GridColor"};
};

struct TKIVSliderSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "kivslider";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinValue<int> MaskButtonPicture{this, "MaskButtonPicture", -1};
    SkinValue<TRect> LeftTrackFrame{this, "LeftTrackFrame"};
    SkinValue<TRect> RightTrackFrame{this, "RightTrackFrame"};
    SkinValue<TRect> ButtonRect{this, "ButtonRect"};
    SkinValue<TRect> DisabledLeftTrackFrame{this, "DisabledLeftTrackFrame"};
    SkinValue<TRect> DisabledRightTrackFrame{this, "DisabledRightTrackFrame"};
    SkinValue<TRect> DisabledButtonRect{this, "DisabledButtonRect"};
    SkinDistance FrameSize{this, "FrameSize"};
    SkinValue<int> OrientationType{this, "OrientationType", -1};
};

struct TKVZSimpleDiagramSkinData : TspDataSkinCustomControl {
    static constexpr const char* kType = "simplediagram";
    using TspDataSkinCustomControl::TspDataSkinCustomControl;

    SkinFontValue Font{this, {"FontName", "FontHeight", "FontStyle", "FontColor"}, 12, clWhite};
    SkinValue<TColor> BGColor{this, "BGColor"};
    SkinValue<TColor> GridColor{this, "GridColor", clGray};
    SkinValue<TColor> AxisColor{this, "AxisColor", Rgb(255, 255, 0)};
    SkinValue<TColor> ActiveSectionColor{this, "ActiveSectionColor", Rgb(50, 50, 50)};
    SkinValue<TColor> LineSectionColor{this, "LineSectionColor", clSilver};
};

// Whoever reads these records can load skins that have them.
inline bool const kKindsAdded =
    TspSkinData::AddKinds<TKIVTimelineSkinData, TKIVEnvelopeSkinData, TKVZStoryBoardSkinData, TKIVScaleSliderSkinData3,
        TKIVScaleSliderSkinData, TKVZDiskInfoSkinData, TKVZMultyTrimSkinData, TKIVSelectionSkinData,
        TKIVAudioSelectionSkinData, TKIVLineSkinData, TKIVGroupLineSkinData, TKVZRelationTVSkinData, TKVZDeviceSkinData,
        TKVZThumbnailBrowserData, TKVZDiskInfoViewSkinData, TKVZTraffGraphicSkinData, TKVZBoundlessSliderSkinData,
        TKVZTreeViewSkinData, TKVZPanelListViewSkinData, TKIVSliderSkinData, TKVZFormShadowSkinData,
        TKVZMaskSpinSkinData, TKVZSimpleDiagramSkinData, TKVZExtTreeViewSkinData>();

}
