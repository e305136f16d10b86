/*
 * Turns a composition into one sequence of packets. Next() hands out what is queued in ready_ and
 * runs another pass when the queue is empty. The sums of the durations read, video_time_ and each
 * track's time, decide which track needs sound. After a failure no new pass starts, but packets
 * already queued still come out first.
 */
#include "composition_reader.h"

#include "vidoshift/converter/output/errors.h"

namespace vidoshift::UniversalConverter {

CompositionReader::CompositionReader(
    CSourceWraper& source, int32_t audio_tracks, int32_t sub_pictures, MissingTrack missing)
    : source_(source)
    , tracks_(audio_tracks)
    , sub_pictures_(sub_pictures)
    , missing_(missing)
{
}

std::optional<Packet> CompositionReader::Next()
{
    while (ready_.empty() && !done_ && error_ == kNoError)
        ReadPass();
    if (ready_.empty())
        return std::nullopt;
    Packet packet = std::move(ready_.front());
    ready_.pop_front();
    return packet;
}

void CompositionReader::ReadPass()
{
    if (!video_done_)
        ReadFrame();
    bool more_sound = false;
    // The |= calls ReadTrack() for each track even when an earlier one had sound; a
    // short-circuiting || would starve the later ones.
    for (int32_t i = 0; i < static_cast<int32_t>(tracks_.size()) && error_ == kNoError; i++)
        more_sound |= ReadTrack(i, tracks_[i]);
    for (int32_t i = 0; i < sub_pictures_; i++) {
        if (auto data = source_.ReadSubPicture(i))
            ready_.push_back({Packet::Kind::SubPicture, i, std::move(data)});
    }
    done_ = video_done_ && !more_sound;
}

void CompositionReader::ReadFrame()
{
    ComPtr<IVODUzuruData> frame;
    if (HRESULT const read = source_.ReadVideo(frame); read != S_OK) {
        error_ = {kOtherFailure, read};
        return;
    }
    video_done_ = !frame;
    if (!frame)
        return;
    video_time_ += frame->Duration();
    ready_.push_back({Packet::Kind::Video, 0, std::move(frame)});
}

// Whether the track may still have something to read.
bool CompositionReader::ReadTrack(int32_t number, AudioTrack& track)
{
    if (track.finished)
        return false;
    double const lag = video_time_ - track.time;
    // A track close enough to the video waits for the next frame. Once the video has ended no
    // frame will follow, so the track is finished.
    if (lag <= kAudioLagMs) {
        track.finished = video_done_;
        return !track.finished;
    }

    ComPtr<IKIVAudioData> block;
    HRESULT const result = source_.ReadAudio(number, lag, block);
    // With three output tracks and two in the source, number 2 is missing. Under StaysEmpty its
    // failed read is ignored, and the absent block finishes the track.
    bool const missing = number >= source_.AudioStreamsCount();
    if (result != S_OK && !(missing && missing_ == MissingTrack::StaysEmpty))
        error_ = ToErrorCode(result);
    track.finished = !block;
    if (!block)
        return false;
    track.time += block->Duration();
    ready_.push_back({Packet::Kind::Audio, number, std::move(block)});
    return true;
}

}
