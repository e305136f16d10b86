/*
 * Plays the overlap of two neighbouring items as one source. Time 0 is the start of the
 * transition: the incoming item is read at that time and the outgoing one at the same time plus
 * the setting's offset, so positions have to be set through this class to keep the two in step.
 * Pictures are mixed by a transform built from the setting's XML at the first read that needs it,
 * sound by a sample-wise crossfade or by choosing one side. If one side delivers nothing, the
 * other side's picture is used alone, and in a crossfade silence takes its place.
 */
#include "transition_producer.h"

#include "platform/com/server.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <tuple>

namespace vidoshift {
namespace {

// One sample of PCM sound, lowest byte first; 8 bits count from 128, the others from 0.
int32_t ReadSample(const uint8_t* bytes, int size)
{
    if (size == 1)
        return bytes[0] - 128;
    uint32_t value = 0;
    // The bytes go to the top of the 32 bits, so that shifting back down spreads the sign. The two
    // bytes FE FF become 0xFFFE0000 and then -2.
    for (int i = 0; i < size; i++)
        value |= uint32_t(bytes[i]) << 8 * (4 - size + i);
    return static_cast<int32_t>(value) >> 8 * (4 - size);
}

void WriteSample(uint8_t* bytes, int size, int32_t value)
{
    if (size == 1)
        value += 128;
    for (int i = 0; i < size; i++)
        bytes[i] = static_cast<uint8_t>(value >> 8 * i);
}

ComPtr<IKIVAudioData> MakeSilenceLike(const ComPtr<IKIVAudioData>& block)
{
    // Takes over rate, channels, sample size and length from the block, so that the silence can be
    // faded against it sample by sample.
    if (!block)
        return nullptr;
    WaveHeader const header = block->Header();
    return media::MakeAudio(header.sample_rate, header.channels, header.bits_per_sample, block->SampleCount());
}

bool SameFormat(const IKIVAudioData& a, const IKIVAudioData& b)
{
    auto const fields = [](const WaveHeader& header) {
        // Crossfade walks through both blocks with the same steps, which works only if these
        // fields agree.
        return std::tuple(header.tag, header.channels, header.sample_rate, header.block_align, header.bits_per_sample);
    };
    return fields(a.Header()) == fields(b.Header());
}

}

ComPtr<IKIVAudioData> Crossfade(
    const ComPtr<IKIVAudioData>& outgoing, const ComPtr<IKIVAudioData>& incoming, double position, double duration)
{
    if (!SameFormat(*outgoing, *incoming))
        return nullptr;
    WaveHeader const header = outgoing->Header();
    int const size = header.bits_per_sample / 8;
    // ReadSample and WriteSample handle one to four bytes; with other sizes the outgoing sound is
    // passed on unmixed.
    if (size < 1 || size > 4)
        return media::Copy(outgoing);

    double const rate = header.sample_rate ? header.sample_rate : 48000;
    int32_t const common = std::min(outgoing->SampleCount(), incoming->SampleCount());
    // The longer block is copied, so its samples beyond the common length are already in place.
    auto const mixed = media::Copy(outgoing->SampleCount() < incoming->SampleCount() ? incoming : outgoing);
    const uint8_t* from = outgoing->Samples();
    const uint8_t* to = incoming->Samples();
    uint8_t* result = mixed->WritableSamples();
    for (int32_t k = 0; k < common; k++) {
        // The incoming side's share, with times in milliseconds. At position 500 of a fade of 1000
        // and 48000 Hz, sample 0 gets 0.5 and sample 4800, 100 ms later, gets 0.6. The clamp
        // leaves the incoming sound alone once the fade is over. The duration must not be 0.
        double const weight = std::clamp(position / duration + k * 1000 / (rate * duration), 0.0, 1.0);
        for (int channel = 0; channel < header.channels; channel++) {
            double const value = (1 - weight) * ReadSample(from, size) + weight * ReadSample(to, size);
            // Needs no limiting, because a weighted mean lies between the two samples.
            WriteSample(result, size, static_cast<int32_t>(value));
            from += size;
            to += size;
            result += size;
        }
    }
    return mixed;
}

CComposeVideoFile::CComposeVideoFile(const CComposeSourceSetting& setting, IVideoFile& outgoing, IVideoFile& incoming)
    : setting_(setting)
    , outgoing_(outgoing)
    , incoming_(incoming)
{
}

void CComposeVideoFile::Preload(const OutputSettings& output)
{
    incoming_.Preload(output);
}

bool CComposeVideoFile::Open(const OutputSettings& output)
{
    if (output.compressed_video)
        return false;
    // Both are opened before the results are joined; with the calls inside the || the incoming
    // item would stay closed whenever the outgoing one opened.
    bool const outgoing = outgoing_.Open(output);
    bool const incoming = incoming_.Open(output);
    return outgoing || incoming;
}

void CComposeVideoFile::Close()
{
    // The two items belong to others and stay open; just the mixer is this object's own.
    mixer_.Reset();
}

void CComposeVideoFile::ReleaseFile()
{
    outgoing_.ReleaseFile();
    incoming_.ReleaseFile();
}

bool CComposeVideoFile::SetVideoPosition(double time)
{
    // With an offset of 4000, time 500 is 4500 in the outgoing item and 500 in the incoming one.
    outgoing_.SetVideoPosition(setting_.offset + time);
    incoming_.SetVideoPosition(time);
    video_position_ = time;
    return true;
}

bool CComposeVideoFile::SetAudioPosition(double time)
{
    outgoing_.SetAudioPosition(setting_.offset + time);
    incoming_.SetAudioPosition(time);
    audio_position_ = time;
    return true;
}

bool CComposeVideoFile::ReadVideo(ComPtr<IVODUzuruData>& frame)
{
    ComPtr<IVODUzuruData> from, to;
    outgoing_.ReadVideo(from);
    incoming_.ReadVideo(to);
    // The answer when no mix is made: the incoming picture if there is one, else the outgoing.
    frame = to ? to : from;
    if (!from || !to || setting_.duration < 1)
        return bool(frame);
    // Made here, because threads that read only the sound need none.
    if (!mixer_)
        mixer_ = MakeImageTransforms(setting_.xml);
    if (!mixer_)
        return true;

    auto const outgoing = from.As<IKIVUncompressedVideoFrame>();
    auto const incoming = to.As<IKIVUncompressedVideoFrame>();
    // The outgoing picture is passed twice, first as a copy, so that the first two sources do not
    // share one frame.
    std::array const sources{media::Copy(outgoing), outgoing, incoming};
    if (auto const mixed = mixer_->Transform(video_position_, sources))
        frame = mixed;
    return true;
}

bool CComposeVideoFile::ReadAudio(double length, ComPtr<IKIVAudioData>& audio)
{
    ComPtr<IKIVAudioData> from, to;
    outgoing_.ReadAudio(length, from);
    incoming_.ReadAudio(length, to);
    // The fade needs the place where this block begins. The position then moves on even if neither
    // side delivered anything.
    double const position = audio_position_;
    audio_position_ += length;
    if (setting_.audio_effect == AudioEffect::Outgoing)
        audio = from;
    else if (setting_.audio_effect == AudioEffect::Incoming)
        audio = to;
    if (setting_.audio_effect != AudioEffect::Crossfade || setting_.duration < 1)
        return bool(audio);

    // The order of these two lines does not matter: if both sides are missing, both stay empty and
    // nothing is mixed.
    from = from ? from : MakeSilenceLike(to);
    to = to ? to : MakeSilenceLike(from);
    if (from && to)
        audio = Crossfade(from, to, position, setting_.duration);
    return bool(audio);
}

// Texts are not mixed: that of the clip before goes on to its end.
bool CComposeVideoFile::ReadSubPicture(double time, ComPtr<IVODUzuruData>& data)
{
    // Success without data does not count for the outgoing item; the incoming one is asked then
    // too.
    return (outgoing_.ReadSubPicture(setting_.offset + time, data) && data) || incoming_.ReadSubPicture(time, data);
}

double CComposeVideoFile::Seek(double time, SeekMode)
{
    // Exact whatever mode was asked for, since stopping at different key frames would shift the
    // two items against each other.
    outgoing_.Seek(setting_.offset + time, SeekMode::Exact);
    incoming_.Seek(time, SeekMode::Exact);
    video_position_ = time;
    audio_position_ = time;
    return time;
}

void CComposeVideoFile::ActivateVideo(bool on)
{
    outgoing_.ActivateVideo(on);
    incoming_.ActivateVideo(on);
    IVideoFile::ActivateVideo(on);
}

void CComposeVideoFile::ActivateAudio(bool on)
{
    outgoing_.ActivateAudio(on);
    incoming_.ActivateAudio(on);
    IVideoFile::ActivateAudio(on);
}

}
