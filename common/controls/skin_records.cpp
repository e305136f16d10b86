#include "skin_records.h"

namespace common {

TKVZStoryBoardSkinData::Cells::Cells(SkinSection* section, const std::string& state)
    : Frame(section, state + "FrameRect", state + "FrameLTPoint", state + "FrameRBPoint")
    , Trans(section, state + "TransRect", state + "TransLTPoint", state + "TransRBPoint")
    , Caption(section, state + "CaptionRect", state + "CaptionLTPoint", state + "CaptionRBPoint")
{
}

[[maybe_unused]] static bool const added =
    TspSkinData::AddKinds<TKIVTimelineSkinData, TKIVEnvelopeSkinData, TKVZStoryBoardSkinData, TKIVScaleSliderSkinData3,
        TKIVScaleSliderSkinData, TKVZDiskInfoSkinData, TKVZMultyTrimSkinData, TKIVSelectionSkinData,
        TKIVAudioSelectionSkinData, TKIVLineSkinData, TKIVGroupLineSkinData, TKVZRelationTVSkinData, TKVZDeviceSkinData,
        TKVZThumbnailBrowserData, TKVZDiskInfoViewSkinData, TKVZTraffGraphicSkinData, TKVZBoundlessSliderSkinData,
        TKVZTreeViewSkinData, TKVZPanelListViewSkinData, TKIVSliderSkinData, TKVZFormShadowSkinData,
        TKVZMaskSpinSkinData, TKVZSimpleDiagramSkinData, TKVZExtTreeViewSkinData>();

}
