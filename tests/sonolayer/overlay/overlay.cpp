/*
 * Builds the XML of an overlay from pieces, opens it and reads its sound as plain numbers. Source
 * makes the entries that Document wraps, Open turns the text into a ready object, and Read and
 * ReadAll take the sound from where the last read ended. Sine and Sweep are the waves that files
 * are made of and results compared with.
 */
#include "overlay.h"

#include "platform/com/server.h"
#include "platform/media/formats.h"

#include <cmath>
#include <numbers>

namespace overlay {

std::string Document(const std::string& sources, const tones::Format& format, const std::string& more)
{
    auto output = com::Create<CKIVAudioFormat>();
    output->SetSampleRate(format.sample_rate);
    output->SetChannels(format.channels);
    output->SetSampleSize(format.bits);
    return "<AudioOverlays><AudioSources OverflowCorrection='0'>" + sources + "</AudioSources><DestinationFormat>" +
        media::FormatToXml(output.Get(), "AudioFormat") + "</DestinationFormat>" + more + "</AudioOverlays>";
}

std::string Source(const std::string& place, const std::string& file, const std::string& more)
{
    return "<AudioSource " + place + "><Source " + file + "/>" + more + "</AudioSource>";
}

// Open may succeed without anything to play, so readiness is asked for separately.
ComPtr<ISonolayer> Open(const std::string& document)
{
    auto overlay = com::Create<CSonolayerClass>();
    VARIANT_BOOL ready = VARIANT_FALSE;
    if (overlay && overlay->Open(com::Bstr(document).Get()) == S_OK)
        overlay->get_SourceReady(&ready);
    return ready ? overlay : nullptr;
}

// The result code is dropped; callers judge by the block alone.
ComPtr<IKIVAudioData> Read(ISonolayer& overlay, double ms)
{
    ComPtr<IUnknown> block;
    overlay.ReadAudio(ms, block.Out());
    return block.As<IKIVAudioData>();
}

// Reads whole steps only: 1000 ms in steps of 40 are 25 reads, while 1010 ms would give 1040.
std::vector<double> ReadAll(ISonolayer& overlay, double ms, double step, int channel)
{
    std::vector<double> samples;
    for (double time = 0; time < ms; time += step) {
        auto const part = tones::Channel(Read(overlay, step), channel);
        samples.insert(samples.end(), part.begin(), part.end());
    }
    return samples;
}

double Sine(double ms, double frequency)
{
    return 0.5 * std::sin(2 * std::numbers::pi * frequency * ms / 1000);
}

// The pitch is 200 * (1 + ms / 30000) Hz, so 200 at the start, 220 after 3 s and 600 after 60 s.
double Sweep(double ms, int)
{
    return Sine(ms + ms * ms / 60000, 200);
}

}
