// The sources that play a media file.

#include "library.h"
#include "pictoreel/timeline/data/fields.h"
#include "platform/com/server.h"
#include "platform/media/video_file.h"
#include "source.h"

#include <algorithm>
#include <cmath>

namespace TimeLineEditing {
namespace {

using Setting = ComPtr<IKIVVideoFileSetting>;

// What the setting answers; 0 or nothing without one.
template <class T>
T Ask(const Setting& setting, HRESULT (IKIVVideoFileSetting::*get)(T*))
{
    T answer{};
    if (setting)
        ((*setting).*get)(&answer);
    return answer;
}
template <class T>
T Ask(const Setting& setting, HRESULT (IKIVVideoFileSetting::*get)(int32_t, T*), int32_t track)
{
    T answer{};
    if (setting)
        ((*setting).*get)(track, &answer);
    return answer;
}

double ReadTime(const XML::XMLNodeWrapper& node, const char* name)
{
    double time = 0;
    LoadField{node}(name, time);
    return time;
}

// Lets `make` look into an open file and make a source of it.
template <class Make>
auto MakeFromFile(const std::string& path, HRESULT& result, Make make) -> decltype(make(std::declval<IVideoFile3&>()))
{
    result = E_FAIL;
    CacheLock const cache(GetVideoFilesCache());
    if (!cache)
        return nullptr;

    ComPtr<IUnknown> lent;
    result = cache->LockVideoFile(com::Bstr(path).Get(), lent.Out());
    if (!lent)
        return nullptr;
    struct GiveBack {
        ~GiveBack() { lender->UnlockVideoFile(file); }
        const CacheLock<VideoFilesCache>& lender;
        IUnknown* file;
    } const give_back{cache, lent.Get()};

    if (result != S_OK)
        return nullptr;
    auto const file = lent.As<IVideoFile3>();
    if (!file)
        result = E_NOINTERFACE;
    return file ? make(*file) : nullptr;
}

}

std::unique_ptr<AudioSource> AudioSource::CreateFromFile(const std::string& path, HRESULT& result)
{
    return MakeFromFile(path, result, [&](IVideoFile3& file) -> std::unique_ptr<AudioSource> {
        if (file.AudioTracksCount() < 1) {
            result = kNoAudioTrack;
            return nullptr;
        }
        file.SetAudioTrackNumber(0);
        std::unique_ptr<AudioSource> source(new AudioSource(path, 0, file.AudioDuration()));
        source->audio_track_ = file.AudioTrackNumber();
        return source;
    });
}

std::unique_ptr<AudioSource> AudioSource::Create(const std::string& path, double begin, double end)
{
    return std::unique_ptr<AudioSource>(new AudioSource(path, std::floor(begin), std::floor(end)));
}

AudioSource::AudioSource(std::string path, const XML::XMLNodeWrapper& node)
    : AudioSource(std::move(path), ReadTime(node, tags::sourcebegin), ReadTime(node, tags::sourceend))
{
    LoadField{node}(tags::audiotrack, audio_track_);
}

void AudioSource::SetAudioTrack(int32_t track)
{
    AnnounceChange([&] { audio_track_ = track; });
}

std::unique_ptr<Source> AudioSource::Clone() const
{
    auto clone = Create(path_, GetBegin(), GetEnd());
    clone->audio_track_ = audio_track_;
    return clone;
}

Setting AudioSource::GetFileSetting() const
{
    Setting setting;
    if (CacheLock const cache(GetVideoFilesCache()); cache)
        cache->GetFileSetting(com::Bstr(path_).Get(), setting.Out());
    return setting;
}

int32_t AudioSource::GetAudioTracksCount() const
{
    return Ask(GetFileSetting(), &IKIVVideoFileSetting::get_audioTracksCount);
}

ComPtr<IKIVVideoFormat> AudioSource::CreateVideoFormat() const
{
    return com::Create<CKIVVideoFormat>();
}

ComPtr<IKIVAudioFormat> AudioSource::CreateAudioFormat() const
{
    IUnknown* const format = Ask(GetFileSetting(), &IKIVVideoFileSetting::get_audioFormat, audio_track_);
    return ComPtr<IUnknown>::Adopt(format).As<IKIVAudioFormat>();
}

double AudioSource::GetDuration() const
{
    return Ask(GetFileSetting(), &IKIVVideoFileSetting::get_audioDuration, audio_track_);
}

bool AudioSource::IsSeekEnabled() const
{
    return Ask(GetFileSetting(), &IKIVVideoFileSetting::get_SeekEnabled) == VARIANT_TRUE;
}

void AudioSource::Save(XML::XMLNodeWrapper node) const
{
    node.SetAttribute(tags::sourcetype, kAudioSource);
    node.SetAttribute(tags::filename, path_);
    node.SetAttribute(tags::sourcebegin, GetBegin());
    node.SetAttribute(tags::sourceend, GetEnd());
    node.SetAttribute(tags::audiotrack, audio_track_);
}

std::unique_ptr<VideoSource> VideoSource::CreateFromFile(const std::string& path, HRESULT& result)
{
    return MakeFromFile(path, result, [&](IVideoFile3& file) -> std::unique_ptr<VideoSource> {
        if (file.VideoTracksCount() < 1) {
            result = kNoVideoTrack;
            return nullptr;
        }
        if (file.VideoTrackNumber() < 0)
            file.SetVideoTrackNumber(0);
        std::unique_ptr<VideoSource> source(new VideoSource(path, 0, file.VideoDuration()));
        source->SetAudioTrack(file.AudioTracksCount() < 1 ? -1 : 0);
        source->video_track_ = file.VideoTrackNumber();
        return source;
    });
}

std::unique_ptr<VideoSource> VideoSource::Create(const std::string& path, double begin, double end)
{
    return std::unique_ptr<VideoSource>(new VideoSource(path, std::floor(begin), std::floor(end)));
}

VideoSource::VideoSource(std::string path, const XML::XMLNodeWrapper& node) : AudioSource(std::move(path), node)
{
    Fields(*this, LoadField(node));
    crop_scale_ = std::clamp(crop_scale_, 0, 100);
}

void VideoSource::SetVideoTrack(int32_t track)
{
    AnnounceChange([&] { video_track_ = track; });
}

void VideoSource::SetSubpictureTrack(int32_t track)
{
    AnnounceChange([&] { subpicture_track_ = track; });
}

void VideoSource::SetCropScale(int32_t percent)
{
    AnnounceChange([&] { crop_scale_ = std::clamp(percent, 0, 100); });
}

std::unique_ptr<Source> VideoSource::Clone() const
{
    auto clone = Create(GetFileName(), GetBegin(), GetEnd());
    clone->SetAudioTrack(GetAudioTrack());
    clone->video_track_ = video_track_;
    clone->subpicture_track_ = subpicture_track_;
    clone->crop_scale_ = crop_scale_;
    return clone;
}

Setting VideoSource::GetFileSetting() const
{
    Setting const setting = AudioSource::GetFileSetting();
    // All sources of a file share the setting; none may leave it without a track.
    if (auto const tracks = setting.As<IKIVVideoFileSetting2>(); tracks && video_track_ >= 0)
        tracks->put_videoTrackNumber(video_track_);
    return setting;
}

int32_t VideoSource::GetVideoTracksCount() const
{
    return Ask(GetFileSetting(), &IKIVVideoFileSetting::get_videoTracksCount);
}

int32_t VideoSource::GetSubpictureTracksCount() const
{
    return Ask(GetFileSetting(), &IKIVVideoFileSetting::get_dataTracksCount);
}

ComPtr<IKIVVideoFormat> VideoSource::CreateVideoFormat() const
{
    IUnknown* const format = Ask(GetFileSetting(), &IKIVVideoFileSetting::get_videoFormat, video_track_);
    return ComPtr<IUnknown>::Adopt(format).As<IKIVVideoFormat>();
}

double VideoSource::GetDuration() const
{
    return Ask(GetFileSetting(), &IKIVVideoFileSetting::get_videoDuration, video_track_);
}

template <class Self, class Field>
void VideoSource::Fields(Self& self, Field field)
{
    field(tags::videotrack, self.video_track_);
    field(tags::subpicturetrack, self.subpicture_track_);
    field(tags::cropscale, self.crop_scale_);
}

void VideoSource::Save(XML::XMLNodeWrapper node) const
{
    AudioSource::Save(node);
    node.SetAttribute(tags::sourcetype, kVideoSource);
    Fields(*this, SaveField(node));
}

}
