#pragma once
// The items of a composition as its document describes them: clips, pictures, colours and the transitions between them.
// Times are milliseconds.

#include "platform/media/video_file.h"

#include <limits>
#include <memory>
#include <string>

namespace vidoshift {

// The duration of a clip that plays to the end of its track, until the file is probed.
inline constexpr double kToTheEnd = std::numeric_limits<double>::max();

struct IVideoSourceSetting {
    virtual ~IVideoSourceSetting() = default;
    virtual std::unique_ptr<IVideoSourceSetting> Clone() const = 0;

    // Whether the other item is the same but for its video transforms.
    virtual bool DiffersOnlyInTransforms(const IVideoSourceSetting& other) const = 0;
    // Null for a transition, which has none.
    virtual const std::string* VideoTransforms() const { return nullptr; }

    // Length and place on the composition's time line. What a transition plays of an item is not counted to the item.
    double duration = 0;
    double start = 0;
    // Nothing lies below the item, so where it is transparent it is black.
    bool base_source = false;
};

struct CVideoFileSourceSetting : IVideoSourceSetting {
    std::string path;
    // -1 for none.
    int32_t video_track = -1;
    int32_t audio_track = -1;
    int32_t sub_picture_track = -1;
    // The audio track in the document, also when audio is disabled: the length of a clip without pictures depends on
    // it.
    int32_t measured_audio_track = -1;
    int32_t crop_scale = 0;
    int32_t resize_mode = 0;
    int32_t program_chain = -1;
    std::string video_transforms;
    std::string audio_transforms;
    SubPictureLook sub_picture_look;
    // Where the clip begins in its file, and how much faster than the file it plays.
    double start_time = 0;
    double speed = 1;
    // A clip that loops repeats its file from `start_time` up to here, and begins with what lies at `play_offset`. The
    // others have no such end.
    double loop_end = 0;
    double play_offset = 0;

    bool Loops() const { return loop_end > 0; }
    double EndTime() const { return start_time + duration * speed; }
    std::unique_ptr<IVideoSourceSetting> Clone() const override
    {
        return std::make_unique<CVideoFileSourceSetting>(*this);
    }
    bool DiffersOnlyInTransforms(const IVideoSourceSetting& other) const override;
    const std::string* VideoTransforms() const override { return &video_transforms; }
};

struct CImageFileSourceSetting : IVideoSourceSetting {
    std::string path;
    std::string video_transforms;
    // Change the picture once, before it is fitted into the frame.
    std::string initial_video_transforms;
    int32_t resize_mode = 0;
    int32_t back_color = 0;

    std::unique_ptr<IVideoSourceSetting> Clone() const override
    {
        return std::make_unique<CImageFileSourceSetting>(*this);
    }
    bool DiffersOnlyInTransforms(const IVideoSourceSetting& other) const override;
    const std::string* VideoTransforms() const override { return &video_transforms; }
};

struct CColorFileSourceSetting : IVideoSourceSetting {
    // 0x00BBGGRR
    int32_t color = 0;
    std::string video_transforms;

    std::unique_ptr<IVideoSourceSetting> Clone() const override
    {
        return std::make_unique<CColorFileSourceSetting>(*this);
    }
    bool DiffersOnlyInTransforms(const IVideoSourceSetting& other) const override;
    const std::string* VideoTransforms() const override { return &video_transforms; }
};

// Whose sound a transition plays; any other number means silence.
enum class AudioEffect : int32_t { Outgoing = 0, Incoming = 1, Crossfade = 2 };

struct CComposeSourceSetting : IVideoSourceSetting {
    // Where the transition begins in the item before it, counted from that item's very beginning.
    double offset = 0;
    AudioEffect audio_effect = AudioEffect::Outgoing;
    // The whole "VideoCompose" element.
    std::string xml;

    std::unique_ptr<IVideoSourceSetting> Clone() const override
    {
        return std::make_unique<CComposeSourceSetting>(*this);
    }
    bool DiffersOnlyInTransforms(const IVideoSourceSetting& other) const override;
};

}
