/*
 * Lays further compositions over the frames of a main one and delivers their sound beside it. Each
 * overlay owns a source, and TimeInSource maps the main composition's time into it, also for
 * pictures that loop. Pictures are looked up by the time of the frame, while sound runs on from
 * audio_position_ through a buffer, so a jump in time needs SeekAudio or Seek first. Open must
 * have succeeded before anything else is called on an overlay, which is why the array keeps only
 * those where it did.
 */
#include "video_overlays.h"

#include "vidoshift/silent_audio.h"

#include "platform/com/server.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace vidoshift {

HRESULT FilesCaches::Set(IUnknown* cache)
{
    // The interface that the object offers decides where it goes; a second cache of the same kind
    // replaces the first.
    if (auto const video_cache = com::Query<IKIVVideoFilesCache>(cache))
        video = video_cache;
    else if (auto const image_cache = com::Query<IKIVImageFilesCache>(cache))
        images = image_cache;
    else
        return S_FALSE;
    return S_OK;
}

void FilesCaches::ApplyTo(IKIVXMLVideoSource& source) const
{
    source.put_VideoFilesCache(video.Get());
    source.put_VideoFilesCache(images.Get());
}

// ---- One overlay

bool CVideoOverlay::Open(const VideoOverlaySetting& setting, const FilesCaches& caches)
{
    source_ = com::Make<CKIVXMLSingleVideoSource>();
    caches.ApplyTo(*source_);
    if (source_->OpenComposition(setting.composition) != S_OK)
        return false;
    transform_ = com::Create<OverlayTransform>();
    if (!transform_ || setting.xml.empty() || transform_->SetSetting(setting.xml) != S_OK)
        return false;

    start_time_ = setting.start_time;
    end_time_ = setting.end_time;
    loop_ = setting.loop;
    audio_weight_ = setting.audio_weight;
    source_->get_videoDuration(&duration_);
    // An end that is not after the start means no end at all. Without looping, one pass is the
    // limit: start 2000, end 10000 and a duration of 3000 end at 5000.
    if (start_time_ >= end_time_)
        end_time_ = std::numeric_limits<double>::max();
    if (!loop_)
        end_time_ = std::min(end_time_, start_time_ + duration_);

    ComPtr<IUnknown> format;
    source_->get_audioFormat(format.Out());
    audio_format_ = format.As<IKIVAudioFormat>();
    buffer_ = com::Create<CKIVAudioBuffer>();
    // TimeInSource divides by the duration when looping, so an empty composition must be refused
    // before SeekAudio calls it.
    if (duration_ <= 0 || !audio_format_ || !buffer_)
        return false;
    SeekAudio(0);
    return true;
}

// A looping composition ends on its last moment before it begins again.
double CVideoOverlay::TimeInSource(double time) const
{
    double const since_start = std::max(time - start_time_, 0.0);
    if (since_start <= duration_ || !loop_)
        return since_start;
    // With a duration of 4000, 4000 stays 4000, 4001 becomes 1, and 8000 becomes 4000 again.
    return since_start - (std::ceil(since_start / duration_) - 1) * duration_;
}

void CVideoOverlay::Compose(IKIVUncompressedVideoFrame& frame)
{
    double const time = frame.TimeStamp();
    if (time < start_time_ || time > end_time_)
        return;
    // A frame shows until shortly before the next one begins.
    constexpr double kTolerance = 0.5;
    double const place = TimeInSource(time);
    // A frame stamped 40 that lasts 40 serves places from 39.5 to just below 79.5. Any other place
    // seeks and reads anew, so frames of the main composition may come in any order or rate. A
    // read that fails leaves no frame, and the next call tries again.
    bool const shown = frame_ && place >= frame_->TimeStamp() - kTolerance &&
        place < frame_->TimeStamp() + frame_->Duration() - kTolerance;
    if (!shown) {
        ComPtr<IUnknown> next;
        source_->SeekVideo(place);
        source_->ReadVideo(next.Out());
        frame_ = next.As<IKIVUncompressedVideoFrame>();
    }
    if (frame_)
        transform_->Compose(place, frame_.Get(), &frame);
}

ComPtr<IKIVAudioData> CVideoOverlay::ReadAudio(double end)
{
    int32_t const rate = GetSampleRate(*audio_format_);
    int32_t const samples = media::WholeSamples(rate, end - audio_position_);
    // A piece may end early, at the start of the overlay or the end of a pass, so several may be
    // needed. Each has at least one sample, which lets the loop end.
    while (buffer_->SampleCount() < samples) {
        double const time = audio_position_ + buffer_->SampleCount() * 1000.0 / rate;
        auto const piece = ReadPiece(time, samples - buffer_->SampleCount());
        if (!piece || Failed(buffer_->Append(piece.Get())))
            return nullptr;
    }
    auto const block = buffer_->Take(samples);
    if (block) {
        block->SetTimeStamp(audio_position_);
        // Moves on by what was really delivered and not to the asked end, so that rounding to
        // whole samples does not add up from block to block.
        audio_position_ += block->Duration();
    }
    return block;
}

// Some of the sound from a time on, where so many samples are wanted.
ComPtr<IKIVAudioData> CVideoOverlay::ReadPiece(double time, int32_t samples)
{
    int32_t const rate = GetSampleRate(*audio_format_);
    auto const silence_until = [&](double end) {
        return MakeSilence(*audio_format_, std::clamp(media::WholeSamples(rate, end - time), 1, samples));
    };
    // A boundary less than half a sample away counts as reached, about 0.01 ms at 48000 Hz.
    // Otherwise rounding could leave a remainder too short to hold a sample.
    double const half_sample = 500.0 / rate;
    if (time < start_time_ - half_sample)
        return silence_until(start_time_);
    if (time > end_time_ - half_sample)
        return MakeSilence(*audio_format_, samples);
    // Only a looping overlay gets this far at the end of a pass: one that plays once has an
    // end_time_ no later than pass_end_, and the silence above has answered already.
    if (time > pass_end_ - half_sample) {
        source_->SeekAudio(0);
        pass_end_ += duration_;
    }

    // Very short pieces cannot be read; what is too much waits in the buffer.
    double const until = std::min(end_time_, pass_end_);
    // At 48000 Hz, 240 wanted samples are 5 ms, so 10 ms are read and the rest waits. Near the end
    // of the pass or of the overlay the piece is cut there, even below 10 ms.
    double const length = std::min(std::max(samples * 1000.0 / rate, 10.0), until - time);
    ComPtr<IUnknown> block;
    source_->ReadAudio(length, block.Out());
    auto const audio = block.As<IKIVAudioData>();
    return audio && audio->SampleCount() > 0 ? audio : silence_until(until);
}

void CVideoOverlay::Seek(double time)
{
    source_->Seek(TimeInSource(time));
    SeekAudio(time);
}

void CVideoOverlay::SeekAudio(double time)
{
    double const place = TimeInSource(time);
    source_->SeekAudio(place);
    buffer_->Clear();
    audio_position_ = time;
    // The end of the pass in the main composition's time. With start 1000 and duration 4000, a
    // seek to 7000 lands at place 2000, and the pass ends at 9000. Before the start, the first
    // pass counts, which ends at 5000.
    pass_end_ = std::max(time, start_time_) - place + duration_;
}

bool CVideoOverlay::SeekEnabled() const
{
    VARIANT_BOOL enabled = VARIANT_FALSE;
    source_->get_SeekEnabled(&enabled);
    return enabled != VARIANT_FALSE;
}

// ---- All overlays

void CVideoOverlayArray::Open(const std::vector<VideoOverlaySetting>& settings, const FilesCaches& caches)
{
    overlays_.clear();
    for (const VideoOverlaySetting& setting : settings) {
        CVideoOverlay overlay;
        if (overlay.Open(setting, caches))
            overlays_.push_back(std::move(overlay));
    }
}

void CVideoOverlayArray::Compose(IKIVUncompressedVideoFrame& frame)
{
    for (CVideoOverlay& overlay : overlays_)
        overlay.Compose(frame);
}

void CVideoOverlayArray::ReadAudio(double end, std::vector<ComPtr<IKIVAudioData>>& blocks)
{
    for (CVideoOverlay& overlay : overlays_)
        blocks.push_back(overlay.ReadAudio(end));
}

void CVideoOverlayArray::Seek(double time)
{
    for (CVideoOverlay& overlay : overlays_)
        overlay.Seek(time);
}

void CVideoOverlayArray::SeekAudio(double time)
{
    for (CVideoOverlay& overlay : overlays_)
        overlay.SeekAudio(time);
}

bool CVideoOverlayArray::SeekEnabled() const
{
    // True when there are no overlays.
    return std::ranges::all_of(overlays_, &CVideoOverlay::SeekEnabled);
}

std::vector<double> CVideoOverlayArray::AudioWeights() const
{
    std::vector<double> weights;
    for (const CVideoOverlay& overlay : overlays_)
        weights.push_back(overlay.AudioWeight());
    return weights;
}

}
