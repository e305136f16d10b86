/*
 * Builds source documents from the inside out and reads pictures and sound from the opened source.
 * The item functions write single entries, SingleSource puts them in order and adds the output
 * formats, and MultiSource wraps that together with overlays. The text then goes to Open, after
 * which the read functions give one block at a time. Paths and attributes are pasted in as they
 * are, so they must already be valid XML.
 */
#pragma once
// Writes the documents of sources and reads what they play.

#include "files.h"
#include "pictures.h"

#include "platform/base/numbers.h"
#include "platform/com/server.h"
#include "platform/media/formats.h"
#include "platform/media/images.h"
#include "vidoshift/api/files.h"
#include "vidoshift/api/video_source.h"

#include <string>
#include <vector>

// The colour is written as a signed number: opaque black, 0xFF000000, becomes -16777216.
inline std::string ColorItem(int32_t color, double duration, const std::string& content = {})
{
    return "<ColorSource Color=\"" + base::ToText(int64_t(color)) + "\" Duration=\"" + base::ToText(duration) + "\">" +
        content + "</ColorSource>";
}

inline std::string PictureItem(const std::string& path, double duration, const std::string& content = {})
{
    return "<ImageSource FilePath=\"" + path + "\" ResizeType=\"1\" Duration=\"" + base::ToText(duration) + "\">" +
        content + "</ImageSource>";
}

// Attributes passed in replace both default times, so a caller who sets one has to write the other
// too.
inline std::string ClipItem(const std::string& path, const std::string& attributes = "StartTime=\"0\" EndTime=\"-1\"")
{
    return "<VideoSource FilePath=\"" + path + "\" SPTrack=\"-1\" " + attributes + "/>";
}

inline std::string Transition(double duration, int effect, int audio_effect = 2)
{
    return "<VideoCompose Time=\"" + base::ToText(duration) + "\" effectid=\"" + base::ToText(int64_t(effect)) +
        "\" AudioEffectID=\"" + base::ToText(int64_t(audio_effect)) + "\"/>";
}

struct Screen {
    double rate = 25;
    int32_t width = 32;
    int32_t height = 16;
};

// Only the picture format can be chosen; the sound format is the one of DvdAudioFormat each time.
inline std::string SingleSource(const std::string& items, const ComPtr<IKIVVideoFormat>& format)
{
    return "<SingleSource><VideoSources>" + items + "</VideoSources><DestinationFormat>" +
        media::FormatToXml(format.Get(), "VideoFormat") +
        media::FormatToXml(media::DvdAudioFormat().Get(), "AudioFormat") + "</DestinationFormat></SingleSource>";
}

inline std::string SingleSource(const std::string& items, Screen screen = {})
{
    auto const format = com::Create<CKIVVideoFormat>();
    format->SetWidth(screen.width);
    format->SetHeight(screen.height);
    format->SetFrameRate(screen.rate);
    format->SetColorSpace(kBgra);
    return SingleSource(items, format);
}

inline std::string MultiSource(const std::string& single_source, const std::string& overlays = {})
{
    return "<MultiSource>" + single_source + overlays + "</MultiSource>";
}

inline HRESULT Open(const ComPtr<IKIVXMLVideoSource>& source, const std::string& xml)
{
    return source->Open(com::Bstr(xml).Get());
}

// Gives null for any result but S_OK, so a failure looks like the end.
inline Frame ReadFrame(const ComPtr<IKIVXMLVideoSource>& source)
{
    ComPtr<IUnknown> read;
    return source->ReadVideo(read.Out()) == S_OK ? read.As<IKIVUncompressedVideoFrame>() : nullptr;
}

inline ComPtr<IKIVAudioData> ReadSound(const ComPtr<IKIVXMLVideoSource>& source, double length)
{
    ComPtr<IUnknown> read;
    return source->ReadAudio(length, read.Out()) == S_OK ? read.As<IKIVAudioData>() : nullptr;
}

// Looks at the middle pixel, (16, 8) on the default screen; a missing frame gives 0.
inline uint32_t Color(const Frame& frame)
{
    return frame ? ColorAt(frame, frame->Width() / 2, frame->Height() / 2) : 0;
}

// All frames up to the end.
inline std::vector<Frame> ReadAllFrames(const ComPtr<IKIVXMLVideoSource>& source)
{
    // Stops at the first null frame, so a failed read ends the list early without a sign of it.
    std::vector<Frame> frames;
    while (Frame frame = ReadFrame(source))
        frames.push_back(frame);
    return frames;
}
