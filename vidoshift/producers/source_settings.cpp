/*
 * Tells whether two items are the same but for their video transforms. The other item is cast
 * first, so items of different kinds do not match, and times may differ by up to 0.001 ms. An
 * item's start and its `base_source` are not compared.
 */
#include "source_settings.h"

#include <cmath>

namespace vidoshift {
namespace {

bool Near(double a, double b)
{
    return std::abs(a - b) <= 0.001;
}

bool SameLook(SubPictureLook a, const SubPictureLook& b)
{
    // The size is compared with tolerance and then made equal in the local copy, so that ==
    // decides on the remaining fields alone.
    bool const same_size = Near(a.font_size, b.font_size);
    a.font_size = b.font_size;
    return same_size && a == b;
}

}

bool CVideoFileSourceSetting::DiffersOnlyInTransforms(const IVideoSourceSetting& other) const
{
    auto const clip = dynamic_cast<const CVideoFileSourceSetting*>(&other);
    return clip && Near(duration, clip->duration) && Near(start_time, clip->start_time) &&
        Near(EndTime(), clip->EndTime()) && Near(speed, clip->speed) && Near(loop_end, clip->loop_end) &&
        Near(play_offset, clip->play_offset) && path == clip->path && video_track == clip->video_track &&
        audio_track == clip->audio_track && sub_picture_track == clip->sub_picture_track &&
        crop_scale == clip->crop_scale && resize_mode == clip->resize_mode && program_chain == clip->program_chain &&
        audio_transforms == clip->audio_transforms && SameLook(sub_picture_look, clip->sub_picture_look);
}

bool CImageFileSourceSetting::DiffersOnlyInTransforms(const IVideoSourceSetting& other) const
{
    auto const picture = dynamic_cast<const CImageFileSourceSetting*>(&other);
    return picture && Near(duration, picture->duration) && path == picture->path && back_color == picture->back_color &&
        resize_mode == picture->resize_mode && initial_video_transforms == picture->initial_video_transforms;
}

bool CColorFileSourceSetting::DiffersOnlyInTransforms(const IVideoSourceSetting& other) const
{
    auto const plain = dynamic_cast<const CColorFileSourceSetting*>(&other);
    return plain && Near(duration, plain->duration) && color == plain->color;
}

bool CComposeSourceSetting::DiffersOnlyInTransforms(const IVideoSourceSetting& other) const
{
    auto const transition = dynamic_cast<const CComposeSourceSetting*>(&other);
    // The offset follows from the length of the item before the transition, so a change there can
    // make an otherwise equal transition differ.
    return transition && Near(duration, transition->duration) && Near(offset, transition->offset) &&
        xml == transition->xml;
}

}
