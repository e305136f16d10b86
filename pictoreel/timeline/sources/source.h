#pragma once
// What a clip plays. A source describes its media and asks the files caches about them; it reads nothing itself.
// Times are milliseconds.

#include "pictoreel/timeline/data/object.h"
#include "platform/media/formats.h"
#include "vidoshift/api/files.h"

#include <memory>

namespace TimeLineEditing {

// A file has no track of the kind that was asked for.
inline constexpr HRESULT kNoVideoTrack = Failure(0x80040C01);
inline constexpr HRESULT kNoAudioTrack = Failure(0x80040C02);

// The kinds of source, as projects name them.
inline constexpr char kVideoSource[] = "video";
inline constexpr char kAudioSource[] = "audio";
inline constexpr char kImageSource[] = "image";
inline constexpr char kColorSource[] = "color";

class Source : public TimeLineObject {
public:
    TimeLineObject* GetParent() override { return owner_; }
    // False when the source has an owner already.
    bool SetParent(TimeLineObject* owner);

    // An equal source without an owner.
    virtual std::unique_ptr<Source> Clone() const = 0;
    // New formats, or nothing when the file does not tell them.
    virtual ComPtr<IKIVVideoFormat> CreateVideoFormat() const = 0;
    virtual ComPtr<IKIVAudioFormat> CreateAudioFormat() const = 0;

    virtual void Save(XML::XMLNodeWrapper node) const = 0;
    // Nothing for a node that describes no source.
    static std::unique_ptr<Source> Load(const XML::XMLNodeWrapper& node);

protected:
    template <class Change>
    void AnnounceChange(Change change)
    {
        Announce(&ITimeLineEventsReceiver::SourceChange, this, change);
    }

private:
    TimeLineObject* owner_ = nullptr;
};

// Plays a part of something that has a length.
class TimedSource : public Source {
public:
    // The length of all of it; 0 when it is not known.
    virtual double GetDuration() const = 0;
    virtual bool IsSeekEnabled() const = 0;
    // The part that is used, in the media's own time. Set in whole milliseconds, by the clip, which announces it.
    double GetBegin() const { return begin_; }
    double GetEnd() const { return end_; }
    void SetBegin(double time);
    void SetEnd(double time);

protected:
    TimedSource(double begin, double end) : begin_(begin), end_(end) { }

private:
    double begin_;
    double end_;
};

class AudioSource : public TimedSource {
public:
    // The whole file. Nothing when it has no sound or cannot be read; `result` says why.
    static std::unique_ptr<AudioSource> CreateFromFile(const std::string& path, HRESULT& result);
    static std::unique_ptr<AudioSource> Create(const std::string& path, double begin, double end);

    const std::string& GetFileName() const { return path_; }
    // Tracks count from 0; -1 is none.
    int32_t GetAudioTrack() const { return audio_track_; }
    void SetAudioTrack(int32_t track);
    int32_t GetAudioTracksCount() const;

    std::unique_ptr<Source> Clone() const override;
    ComPtr<IKIVVideoFormat> CreateVideoFormat() const override;
    ComPtr<IKIVAudioFormat> CreateAudioFormat() const override;
    double GetDuration() const override;
    bool IsSeekEnabled() const override;
    void Save(XML::XMLNodeWrapper node) const override;

protected:
    friend class Source;
    AudioSource(std::string path, double begin, double end) : TimedSource(begin, end), path_(std::move(path)) { }
    AudioSource(std::string path, const XML::XMLNodeWrapper& node);
    // What the cache knows of the file; nothing when it cannot be had.
    virtual ComPtr<IKIVVideoFileSetting> GetFileSetting() const;

private:
    std::string path_;
    int32_t audio_track_ = -1;
};

// A video file is an audio file too.
class VideoSource : public AudioSource {
public:
    static std::unique_ptr<VideoSource> CreateFromFile(const std::string& path, HRESULT& result);
    static std::unique_ptr<VideoSource> Create(const std::string& path, double begin, double end);

    int32_t GetVideoTrack() const { return video_track_; }
    void SetVideoTrack(int32_t track);
    int32_t GetSubpictureTrack() const { return subpicture_track_; }
    void SetSubpictureTrack(int32_t track);
    // From 0, the whole picture, to 100, the whole screen.
    int32_t GetCropScale() const { return crop_scale_; }
    void SetCropScale(int32_t percent);
    int32_t GetVideoTracksCount() const;
    int32_t GetSubpictureTracksCount() const;

    std::unique_ptr<Source> Clone() const override;
    ComPtr<IKIVVideoFormat> CreateVideoFormat() const override;
    double GetDuration() const override;
    void Save(XML::XMLNodeWrapper node) const override;

private:
    friend class Source;
    using AudioSource::AudioSource;
    VideoSource(std::string path, const XML::XMLNodeWrapper& node);
    // With the source's video track selected, so that sound and sub-pictures are those of that track.
    ComPtr<IKIVVideoFileSetting> GetFileSetting() const override;
    template <class Self, class Field>
    static void Fields(Self& self, Field field);

    int32_t video_track_ = -1;
    int32_t subpicture_track_ = -1;
    int32_t crop_scale_ = 0;
};

class ColorSource : public Source {
public:
    static std::unique_ptr<ColorSource> Create(int32_t color);

    int32_t GetColor() const { return color_; }

    std::unique_ptr<Source> Clone() const override;
    ComPtr<IKIVVideoFormat> CreateVideoFormat() const override;
    ComPtr<IKIVAudioFormat> CreateAudioFormat() const override;
    void Save(XML::XMLNodeWrapper node) const override;

private:
    explicit ColorSource(int32_t color) : color_(color) { }

    int32_t color_;
};

class ImageSource : public Source {
public:
    static std::unique_ptr<ImageSource> CreateFromFile(const std::string& path, HRESULT& result);
    static std::unique_ptr<ImageSource> Create(const std::string& path, int32_t width, int32_t height);

    const std::string& GetFileName() const { return path_; }
    // In pixels.
    int32_t GetWidth() const { return width_; }
    int32_t GetHeight() const { return height_; }
    int32_t GetBackColor() const { return back_color_; }
    void SetBackColor(int32_t color);
    // The part of the picture that is shown, in its pixels. One without an area, as all zero, is the whole.
    Structures::RECTD GetRect() const { return rect_; }
    void SetRect(const Structures::RECTD& rect);

    std::unique_ptr<Source> Clone() const override;
    ComPtr<IKIVVideoFormat> CreateVideoFormat() const override;
    ComPtr<IKIVAudioFormat> CreateAudioFormat() const override;
    void Save(XML::XMLNodeWrapper node) const override;

private:
    friend class Source;
    ImageSource(std::string path, int32_t width, int32_t height)
        : path_(std::move(path))
        , width_(width)
        , height_(height)
    {
    }
    ImageSource(std::string path, const XML::XMLNodeWrapper& node);
    template <class Self, class Field>
    static void Fields(Self& self, Field field);

    std::string path_;
    int32_t width_ = 0;
    int32_t height_ = 0;
    int32_t back_color_ = 0;
    Structures::RECTD rect_;
};

}
