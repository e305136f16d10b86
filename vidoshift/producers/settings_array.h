#pragma once

#include "source_settings.h"

#include "vidoshift/api/files.h"
#include "vidoshift/xml_reader.h"

#include <functional>
#include <memory>
#include <vector>

namespace vidoshift {

// Why the files of a composition do not fit its document.
inline constexpr HRESULT kNoSuchVideoTrack = Failure(0x80040a00);
inline constexpr HRESULT kNoSuchAudioTrack = Failure(0x80040a01);
inline constexpr HRESULT kNoSuchSubPictureTrack = Failure(0x80040a02);
inline constexpr HRESULT kStartBeyondTrack = Failure(0x80040a10);
inline constexpr HRESULT kEmptyClip = Failure(0x80040a12);

// A place on a composition's time line: an item and the time since its start. Video and sound each have one.
struct Cursor {
    int index = 0;
    // Negative when the sound of the previous item ended a little early; the next block makes up for it.
    double time = 0;
    // The next thing read does not follow the last one.
    bool discontinuity = true;
};

// The look of subtitles, from an element with its attributes.
SubPictureLook ReadSubPictureLook(const CXMLReader& xml, std::string_view default_font);

// Whether the frames of the files can be handed out as they are.
enum class PassThrough { No, Yes, WithSubPictures };

// The items of a composition in the order in which they play, with their places in time.
class CVideoSourceSettingArray {
public:
    // Hears the percentage of files probed and may cancel.
    using ParsingVideoFile = std::function<void(int32_t percent, bool& cancel)>;

    CVideoSourceSettingArray() = default;
    CVideoSourceSettingArray(const CVideoSourceSettingArray& other);
    CVideoSourceSettingArray(CVideoSourceSettingArray&&) = default;
    CVideoSourceSettingArray& operator=(CVideoSourceSettingArray&&) = default;

    // Reads a "VideoSources" element.
    void LoadFromXml(const CXMLReader& video_sources);
    // The base source has nothing below it, so its pictures are made opaque.
    void SetUse(bool disable_audio, bool base_source);
    // Looks into every media file, cuts the clips to what is there and gives the transitions their parts of their
    // neighbours. S_FALSE when the items do not fit together.
    HRESULT ProbeFiles(
        IKIVVideoFilesCache& files, const IKIVVideoFormat& destination, const ParsingVideoFile& parsing_video_file);
    // Gives the composition's length.
    double UpdateStartTimes();
    void Clear();

    bool HasOnlyClips() const;
    int GetCount() const { return static_cast<int>(items_.size()); }
    const IVideoSourceSetting* GetItem(int index) const;

    // What the last probing found.
    bool SeekEnabled() const { return seek_enabled_; }
    PassThrough GetPassThrough() const { return pass_through_; }
    const std::vector<ComPtr<IUnknown>>& SubPictureFormats() const { return sub_picture_formats_; }

    // The item that plays at a time; index -1 beyond the end.
    Cursor ItemAt(double time) const;
    // A move that ends less than half a millisecond before an item's end goes on to the next item.
    void Advance(Cursor& cursor, double length) const;
    // On the composition's time line.
    double TimeOf(const Cursor& cursor) const;
    double RemainingTime(const Cursor& cursor) const;

private:
    void LearnFiles(IKIVVideoFilesCache& files, int first_clip) const;
    HRESULT ProbeClip(CVideoFileSourceSetting& clip, IKIVVideoFileSetting& file, const IKIVVideoFormat& destination);
    HRESULT FindTracks(const CVideoFileSourceSetting& clip, IKIVVideoFileSetting& file);
    bool ApplyTransitions();

    std::vector<std::unique_ptr<IVideoSourceSetting>> items_;
    bool seek_enabled_ = false;
    PassThrough pass_through_ = PassThrough::No;
    std::vector<ComPtr<IUnknown>> sub_picture_formats_;
};

}
