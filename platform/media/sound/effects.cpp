#include "effects.h"

#include "echo.h"
#include "filter_effect.h"
#include "gain.h"
#include "setting.h"
#include "wah_wah.h"

#include "platform/base/numbers.h"
#include "platform/media/files/ffmpeg/filters.h"

#include <algorithm>
#include <cmath>

namespace media {
namespace {

constexpr std::string_view kPrefix = "AudioTransform-";

struct OwnEffect {
    std::string_view name;
    EffectSettings (*read)(const xml::Node& element, double length);
};

struct FilteredEffect {
    std::string_view name;
    // "%1" stands for the first setting, and so on.
    std::string filters;
    std::vector<Setting> settings;
    // The setting that says how often a second the effect swings.
    int swings = 0;
    int32_t (*delay)(int32_t sample_rate) = nullptr;
};

// A room answers as loudly as it is asked, however long it echoes. Since FFmpeg 7 afir is told so in another way.
std::string KeepsPower()
{
    return files::HasOption("afir", "irnorm") ? "wet=1.4:irnorm=2" : "wet=0.7:gtype=gn";
}

const FilteredEffect kFilteredEffects[] = {
    {"Flanger", "flanger=delay=%1:depth=%2:regen=%3:speed=%4",
        {{"Delay", 0, 0, 30}, {"Depth", 2, 0, 10}, {"pcFeedback", 0, -95, 95}, {"Speed", 0.5, 0.1, 10}}, 4},
    {"Chorus", "chorus=in_gain=0.6:out_gain=1:delays=%1:decays=0.4:depths=%2:speeds=%3",
        {{"Delay", 40, 20, 100}, {"Depth", 2, 0, 10}, {"Speed", 0.5, 0.1, 5}}, 3},
    {"Phaser", "aphaser=in_gain=0.6:out_gain=1:delay=%1:decay=0.4:speed=%2",
        {{"Delay", 3, 0.1, 5}, {"Speed", 0.5, 0.1, 2}}, 2},
    {"Vibrato", "vibrato=f=%1:d=%2", {{"Speed", 5, 0.1, 20}, {"Depth", 0.5, 0, 1}}, 1,
        [](int32_t sample_rate) { return sample_rate / 200; }},
    {"Compressor", "acompressor=threshold=%1dB:ratio=%2:attack=%3:release=%4:makeup=%5dB",
        {{"dbThreshold", -20, -60, 0}, {"Ratio", 4, 1, 20}, {"Attack", 20, 0.01, 2000}, {"Release", 250, 0.01, 9000},
            {"dbGain", 0, 0, 36}}},
    {"Expander", "agate=threshold=%1dB:ratio=%2:attack=%3:release=%4:range=0.01",
        {{"dbThreshold", -40, -60, 0}, {"Ratio", 2, 1, 100}, {"Attack", 20, 0.01, 9000}, {"Release", 250, 0.01, 9000}}},
    // The volume follows from 15 stretches of 100 ms, which short sounds only have with silence after them. What lies
    // beyond the beginning and the end does not hold it down (b).
    {"Normalize", "apad=pad_dur=1.5,dynaudnorm=f=100:g=15:b=1:p=%1:m=%2",
        {{"Peak", 0.95, 0.01, 1}, {"MaxGain", 10, 1, 100}}},
    {"NoiseRemover", "afftdn=nr=%1:nf=%2", {{"dbReduction", 12, 0.01, 97}, {"dbNoise", -50, -80, -20}}, 0,
        [](int32_t sample_rate) { return sample_rate / 80 * 2; }},
    // The room answers with noise that fades away. Its answer comes late, and the mix ends with the first sound it is
    // given, so that is the answer.
    {"Reverb",
        "asplit[dry][copy];"
        "anoisesrc=duration=%1:amplitude=0.1:seed=1,afade=t=out:duration=%1:curve=cub[room];"
        "[copy][room]afir=" +
            KeepsPower() +
            "[wet];"
            "[wet][dry]amix=weights=%2 1:normalize=0",
        {{"Time", 1.5, 0.1, 5}, {"Level", 0.3, 0, 1}}},
};

std::string FillIn(const FilteredEffect& effect, const std::vector<double>& values)
{
    std::string text;
    for (size_t i = 0; i < effect.filters.size(); i++) {
        if (effect.filters[i] == '%')
            text += base::ToFixed(values[effect.filters[++i] - '1'], 6);
        else
            text += effect.filters[i];
    }
    return text;
}

EffectSettings ReadFiltered(const xml::Node& element, const FilteredEffect& effect)
{
    std::vector<double> values;
    for (auto& setting : effect.settings)
        values.push_back(Read(setting, element));
    return Filter({.filters = FillIn(effect, values),
        .swings = effect.swings > 0 ? values[effect.swings - 1] : 0,
        .delay = effect.delay});
}

EffectSettings BandFilters(const xml::Node& element, double)
{
    constexpr const char* kKinds[] = {"bandpass", "bandreject", "lowpass", "highpass"};
    auto const kind = static_cast<size_t>(Read({"Type", 0, 0, std::size(kKinds) - 1.0}, element));
    std::string filters = kKinds[kind] + ("=f=" + base::ToFixed(Read({"Frequency", 1000, 10, 20000}, element), 3));
    // For the first two, in octaves.
    if (kind < 2)
        filters += ":t=o:w=" + base::ToFixed(Read({"Width", 2, 0.1, 10}, element), 3);
    return Filter({.filters = filters});
}

// As many bands as there are frequencies, each with its gain; without any the sound stays as it is.
EffectSettings Equalizer(const xml::Node& element, double)
{
    auto const frequencies = base::ReadDoubles(element.Attribute("FrequencyArray").value_or(""));
    auto const gains = base::ReadDoubles(element.Attribute("dbGainArray").value_or(""));
    std::string filters = "anull";
    for (size_t i = 0; i < std::min({frequencies.size(), gains.size(), size_t(64)}); i++) {
        filters += ",equalizer=t=o:w=1:f=" + base::ToFixed(std::clamp(frequencies[i], 10.0, 20000.0), 3) +
            ":g=" + base::ToFixed(std::clamp(gains[i], -60.0, 30.0), 3);
    }
    return Filter({.filters = filters});
}

// One filter alone is good for half to double the speed.
std::string Tempo(double factor)
{
    std::string text;
    for (; factor < 0.5; factor *= 2)
        text += "atempo=0.5,";
    for (; factor > 2; factor /= 2)
        text += "atempo=2,";
    return text + "atempo=" + base::ToFixed(factor, 6);
}

// Faster or slower at the same pitch, in percent.
EffectSettings TimeStretch(const xml::Node& element, double)
{
    return Filter({.filters = Tempo(Read({"Rate", 100, 1, 10000}, element) / 100), .changes_length = true});
}

// Faster and higher, or slower and lower, like a tape.
EffectSettings Resample(const xml::Node& element, double)
{
    return Filter({.filters = "anull", .changes_length = true, .tape = Read({"Rate", 100, 10, 1000}, element) / 100});
}

// Higher or lower at the same speed, in half tones.
EffectSettings PitchShift(const xml::Node& element, double)
{
    double const factor = std::exp2(Read({"HalfTones", 0, -24, 24}, element) / 12);
    // Changing the tempo swallows the last moment, which had better be silence.
    return Filter({.filters = "apad=pad_dur=0.5," + Tempo(1 / factor), .tape = factor});
}

constexpr OwnEffect kOwnEffects[] = {
    {"Amplify", Amplify},
    {"Silence", Silence},
    {"Invert", Invert},
    {"Fade", Fade},
    {"Envelope", Envelope},
    {"Delay", Echo},
    {"WahWah", WahWah},
    {"BandFilters", BandFilters},
    {"Equalizer", Equalizer},
    {"TimeStretch", TimeStretch},
    {"Resample", Resample},
    {"PitchShift", PitchShift},
};

}

std::optional<EffectSettings> ReadEffect(const xml::Node& element, double length)
{
    std::string const element_name = element.Name();
    if (!element_name.starts_with(kPrefix))
        return {};
    auto const name = std::string_view(element_name).substr(kPrefix.size());
    if (auto const own = std::ranges::find(kOwnEffects, name, &OwnEffect::name); own != std::end(kOwnEffects))
        return own->read(element, length);
    auto const filtered = std::ranges::find(kFilteredEffects, name, &FilteredEffect::name);
    return filtered != std::end(kFilteredEffects) ? std::optional(ReadFiltered(element, *filtered)) : std::nullopt;
}

}
