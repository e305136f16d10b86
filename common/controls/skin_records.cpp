#include "skin_records.h"

namespace common {

TKVZStoryBoardSkinData::Cells::Cells(SkinSection* section, const std::string& state)
    : Frame(section, state + "FrameRect", state + "FrameLTPoint", state + "FrameRBPoint")
    , Trans(section, state + "TransRect", state + "TransLTPoint", state + "TransRBPoint")
    , Caption(section, state + "CaptionRect", state + "CaptionLTPoint", state + "CaptionRBPoint")
{
}

}
