/*
 * Plays a loop at a changed speed, in chapters of 20 seconds of heard sound. CStretchedLoop reads
 * the loop through a time-stretch transform. CAudioSpeed counts its place in heard samples, begins
 * the stretch anew for each chapter and crossfades from the old stretch to the new one in the
 * second before it. At 100 percent there is no stretch, and reads and seeks go straight through.
 */
#include "audio_speed.h"

#include "platform/base/numbers.h"
#include "platform/media/pcm.h"
#include "vidoshift/api/document_names.h"

#include <algorithm>
#include <cmath>

namespace NSAudioOverlay {
namespace {

namespace names = vidoshift::names;

// In seconds of what is heard.
constexpr int32_t kChapter = 20;
constexpr int32_t kOverlap = 1;
constexpr int32_t kFadesInASecond = 50;

// Normalised correlation of two pieces of sound; 1 when they are equal.
double Correlation(const double* a, const double* b, size_t count)
{
    // The tiny energies keep the division defined for silence; two silent pieces come out as 1.
    double product = 0, energy_a = 1e-9, energy_b = 1e-9;
    for (size_t i = 0; i < count; i++) {
        product += a[i] * b[i];
        energy_a += a[i] * a[i];
        energy_b += b[i] * b[i];
    }
    return (product + 1e-9) / std::sqrt(energy_a * energy_b);
}

// Crossfades between two sounds of the same length where they correlate best.
void Crossfade(std::vector<double>& from, const std::vector<double>& to, size_t channels, int32_t sample_rate)
{
    // Counted in single values: at 48000 Hz with two channels a fade has 960 * 2 = 1920 of them,
    // and places are tried 240 apart. Multiplying by the channels last keeps each place on a first
    // channel.
    size_t const fade = sample_rate / kFadesInASecond * channels;
    size_t best = 0;
    double best_correlation = -2;
    for (size_t place = 0; place + fade <= from.size(); place += fade / channels / 8 * channels) {
        double const correlation = Correlation(&from[place], &to[place], fade);
        if (correlation > best_correlation) {
            best = place;
            best_correlation = correlation;
        }
    }
    for (size_t i = 0; i < fade; i++)
        from[best + i] = std::lerp(from[best + i], to[best + i], double(i / channels) / (fade / channels));
    // After the fade only the new sound remains, so the block ends exactly where the new stretch
    // reads on.
    std::copy(to.begin() + best + fade, to.end(), from.begin() + best + fade);
}

}

bool CStretchedLoop::ReadOverlaySpeedXml(const xml::Node& source)
{
    double speed = base::ReadDouble(source.Attribute(names::Speed).value_or("1"));
    // A negative speed counts as normal, while zero is raised to one percent.
    speed = speed < 0 ? 1 : std::clamp(speed, 0.01, 100.0);
    // Whole percents; a hair below one, as 1.15 * 100 is, counts as reached.
    percent_ = static_cast<int32_t>(speed * 100 + 1e-6);
    if (IsStretched() &&
        !SetTransforms("<AudioTransform-TimeStretch Rate=\"" + base::ToText(int64_t(percent_)) +
            "\"><timeline begin=\"0.0\" end=\"2592000000\" fadein=\"0\" fadeout=\"0\" channelmask=\"-1\"/>"
            "</AudioTransform-TimeStretch>"))
        return false;
    return loop_.ReadOverlayFileXml(source);
}

void CStretchedLoop::Seek(int64_t sample)
{
    // At 150 percent, heard sample 48000 lies at sample 72000 of the loop.
    loop_.Seek(std::llround(sample * (percent_ / 100.0)));
    SeekTransforms(0);
    ClearOutput();
}

ComPtr<IKIVAudioData> CStretchedLoop::ReadPiece()
{
    return loop_.Read(PieceOf(SampleRate()));
}

void CAudioSpeed::Seek(int64_t sample)
{
    ClearOutput();
    if (!stretched_.IsStretched()) {
        stretched_.Seek(sample);
        SeekTransforms(sample * 1000.0 / SampleRate());
        return;
    }
    // At 48000 Hz, sample 1000000 belongs to the chapter that starts at 960000. The stretch begins
    // one second earlier, at 912000, just as ReadJoint begins it in playing, and the last 40000
    // samples are skipped through this item's own transforms. The first chapter has no joint
    // before it and so no overlap.
    int64_t const chapter = sample / (int64_t(kChapter) * SampleRate()) * kChapter * SampleRate();
    int64_t const overlap = chapter > 0 ? int64_t(kOverlap) * SampleRate() : 0;
    stretched_.Seek(chapter - overlap);
    stretched_.Skip(overlap);
    position_ = chapter;
    SeekTransforms(chapter * 1000.0 / SampleRate());
    Skip(sample - chapter);
}

ComPtr<IKIVAudioData> CAudioSpeed::ReadPiece()
{
    int32_t const piece = PieceOf(SampleRate());
    if (!stretched_.IsStretched())
        return stretched_.Read(piece);

    int64_t const chapter = (position_ / (int64_t(kChapter) * SampleRate()) + 1) * kChapter * SampleRate();
    int64_t const joint = chapter - int64_t(kOverlap) * SampleRate();
    if (position_ == joint)
        return ReadJoint(chapter);
    // Pieces stop at the joint, so that position_ meets it exactly and the comparison above can
    // ask for equality.
    auto const samples = static_cast<int32_t>(std::min<int64_t>(piece, joint - position_));
    position_ += samples;
    return stretched_.Read(samples);
}

// The last second of a chapter, in which the next one begins.
ComPtr<IKIVAudioData> CAudioSpeed::ReadJoint(int64_t chapter)
{
    int32_t const overlap = kOverlap * SampleRate();
    // The old stretch has to be read before the seek, which discards its state. Afterwards
    // stretched_ stands at the start of the next chapter.
    auto const before = stretched_.Read(overlap);
    stretched_.Seek(position_);
    auto const after = stretched_.Read(overlap);
    position_ = chapter;
    if (!before || !after)
        return after;

    std::vector<double> from, to;
    media::ReadSamples(*before, from);
    media::ReadSamples(*after, to);
    Crossfade(from, to, before->Channels(), SampleRate());
    media::WriteSamples(from, *before);
    return before;
}

}
