/*
 * Plays one sound at its place in the overlay. ReadOverlay turns the time asked for into samples,
 * finds the part that the sound covers and fills the rest with silence; ReadBody restarts the
 * sound when that part does not follow the last one. ReadPiece supplies the material from
 * `speed_`.
 */
#include "audio_file.h"

#include "times.h"

#include "platform/base/numbers.h"
#include "platform/com/server.h"
#include "vidoshift/api/document_names.h"

#include <algorithm>

namespace NSAudioOverlay {
namespace {

namespace names = vidoshift::names;

// How long transforms go on behind a sound.
constexpr double kLongestEcho = 20'000;

void AddFade(
    xml::Node& transforms, int32_t type, const char* begin_level, const char* end_level, double begin, double end)
{
    xml::Node fade = transforms.AddChild("AudioTransform-Fade");
    fade.SetAttribute("Type", base::ToText(int64_t(type)));
    fade.SetAttribute("pcAmplifyBegin", begin_level);
    fade.SetAttribute("pcAmplifyEnd", end_level);
    xml::Node timeline = fade.AddChild("timeline");
    timeline.SetAttribute("begin", base::ToText(begin));
    timeline.SetAttribute("end", base::ToText(end));
}

}

bool CAudioFile::ReadOverlaySourceXml(const xml::Node& source)
{
    start_time_ = ReadNumber(source, names::StartTime);
    duration_ = ReadNumber(source, names::Duration);
    amplify_ = ReadNumber(source, names::Amplify, 100);
    xml::Node const own = source.Child(names::AudioTransforms);
    // Written as a negated condition, so that a NaN is refused too.
    if (!(start_time_ >= 0 && duration_ > kShortest && SetTransforms(own.Xml()) &&
            speed_.ReadOverlaySpeedXml(source.Child(names::Source))))
        return false;
    // Fades go behind transforms that change the length, otherwise into `speed_`, ahead of the
    // sound's own. The clone keeps them out of the caller's document.
    if (ChangesLength())
        return SetTransforms(WithFades(own.Clone(), source));
    return speed_.SetTransforms(WithFades(xml::CreateElement(names::AudioTransforms), source));
}

// Adds to the tree behind the handle, so the caller's node changes. A type of -1 switches a fade
// off. With a duration of 10000 and a fade-out of 2000 the fade runs from 8000 to 10000, counted
// from the start of the sound.
std::string CAudioFile::WithFades(xml::Node transforms, const xml::Node& source) const
{
    double const fade_in = ReadNumber(source, names::FadeIn);
    double const fade_out = ReadNumber(source, names::FadeOut);
    int32_t const in_type = base::ReadInt(source.Attribute(names::FadeInType).value_or(""));
    int32_t const out_type = base::ReadInt(source.Attribute(names::FadeOutType).value_or(""));
    if (fade_in > kShortest && in_type != -1)
        AddFade(transforms, in_type, "0", "100", 0, fade_in);
    if (fade_out > kShortest && out_type != -1)
        AddFade(transforms, out_type, "100", "0", duration_ - fade_out, duration_);
    return transforms.FirstChild() ? transforms.Xml() : "";
}

ComPtr<IKIVAudioData> CAudioFile::ReadOverlay(double ms)
{
    // Both ends come from absolute times, so the next block begins exactly where this one stops
    // and rounding cannot add up.
    int64_t const from = media::SampleAt(SampleRate(), position_);
    int64_t const to = media::SampleAt(SampleRate(), position_ + ms);
    int64_t const start = media::SampleAt(SampleRate(), start_time_);
    bool const echoes = HasTransforms() && !ChangesLength();
    int64_t const end = media::SampleAt(SampleRate(), EndTime() + (echoes ? kLongestEcho : 0));
    // Before or after the sound both limits meet and the body is empty. At 44100 Hz, a block from
    // 1000 to 1100 ms and a sound from 1050 ms give 44100, 48510 and 46305: 2205 samples of
    // silence, then 2205 of sound.
    int64_t const body_from = std::clamp(start, from, to);
    int64_t const body_to = std::clamp(end, body_from, to);
    // Moves on before any return, so that silent and failed blocks take up their time as well.
    position_ += ms;

    auto silence = com::Create<CKIVAudioData>();
    silence->SetDuration(ms);
    if (body_from == body_to)
        return silence;
    auto const body = ReadBody(body_from - start, static_cast<int32_t>(body_to - body_from));
    if (!body || body_to - body_from == to - from)
        return body ? body : silence;

    auto const whole = com::Create<CKIVAudioBuffer>();
    whole->Append(Silence(static_cast<int32_t>(body_from - from)).Get());
    whole->Append(body.Get());
    whole->Append(Silence(static_cast<int32_t>(to - body_to)).Get());
    return whole->Take(whole->SampleCount());
}

ComPtr<IKIVAudioData> CAudioFile::ReadBody(int64_t sample, int32_t count)
{
    // Seek sets only the position; a jump is noticed here. The initial -1 matches no sample, so
    // the first read starts the sound too.
    if (next_ != sample)
        StartAt(sample);
    next_ = sample + count;
    return Read(count);
}

// The sound, and then silence. One whose length changes is cut at its end instead.
ComPtr<IKIVAudioData> CAudioFile::ReadPiece()
{
    int32_t const piece = PieceOf(SampleRate());
    if (ChangesLength())
        return speed_.Read(piece);
    int64_t const length = media::SampleAt(SampleRate(), EndTime()) - media::SampleAt(SampleRate(), start_time_);
    int64_t const left = length - taken_;
    // The last piece of sound is cut short: with 1000 samples left of a piece of 4410 it has 1000,
    // and the next is silence.
    auto const samples = static_cast<int32_t>(left > 0 ? std::min<int64_t>(piece, left) : piece);
    taken_ += samples;
    return left > 0 ? speed_.Read(samples) : Silence(samples);
}

void CAudioFile::StartAt(int64_t sample)
{
    // Where the length changes, an output sample does not tell its place in the source; the sound
    // is then played from 0 and skipped up to `sample`. Otherwise nothing is left to skip.
    int64_t const start = ChangesLength() ? 0 : sample;
    ClearOutput();
    taken_ = start;
    speed_.Seek(start);
    SeekTransforms(start * 1000.0 / SampleRate());
    Skip(sample - start);
}

}
