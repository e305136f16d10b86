/*
 * Keeps the settings of video and audio formats in COM objects and turns them into XML and back.
 * Tables of fields drive both directions, so a setting that is added to a table is written and
 * read without further code. One C++ class serves every kind of video, and an entry of
 * kVideoClasses tells it its name, its extra fields and the codec interface it answers. Around
 * these stand comparisons of formats, ready-made formats for DVDs and the conversion of frame
 * rates into fractions.
 */
#include "formats.h"

#include "data.h"

#include "platform/base/numbers.h"
#include "platform/com/object.h"
#include "platform/com/server.h"
#include "platform/xml/document.h"

#include <array>
#include <cmath>
#include <span>
#include <tuple>
#include <variant>

namespace media {
namespace {

// One table for each class says what a format is made of, and in which order it is written.
template <class Settings>
struct Field {
    const char* name;
    // The type of the member pointer decides how the value becomes text and how it is read back.
    std::variant<int32_t Settings::*, double Settings::*, std::string Settings::*> member;
};

// Callers have to name Settings, because the compiler cannot deduce it from an array that is
// passed as a span.
template <class Settings>
void WriteFields(xml::Node& element, const Settings& settings, std::span<const Field<Settings>> fields)
{
    for (auto& field : fields) {
        auto const text = std::visit(
            [&](auto member) -> std::string {
                // Decided at compile time, since returning a number as a string would not compile.
                if constexpr (std::is_same_v<decltype(member), std::string Settings::*>)
                    return settings.*member;
                else if constexpr (std::is_same_v<decltype(member), double Settings::*>)
                    return base::ToText(settings.*member);
                else
                    return base::ToText(int64_t(settings.*member));
            },
            field.member);
        element.SetAttribute(field.name, text);
    }
}

template <class Settings>
void ReadFields(const xml::Node& element, Settings& settings, std::span<const Field<Settings>> fields)
{
    for (auto& field : fields) {
        // A missing attribute leaves the member as it was. An MPEG2 element without "GOP" thus
        // keeps the 15 of its class.
        auto const text = element.Attribute(field.name);
        if (!text)
            continue;
        std::visit(
            [&](auto member) {
                if constexpr (std::is_same_v<decltype(member), std::string Settings::*>)
                    settings.*member = *text;
                else if constexpr (std::is_same_v<decltype(member), double Settings::*>)
                    settings.*member = base::ReadDouble(*text);
                else
                    settings.*member = base::ReadInt(*text);
            },
            field.member);
    }
}

struct VideoSettings {
    int32_t width = 0;
    int32_t height = 0;
    int32_t aspect_x = 0;
    int32_t aspect_y = 0;
    double frame_rate = 0;
    int32_t interlace = 0;
    int32_t color_space = 0;
    int32_t bitrate = 0;
    // Signed, as the table knows no unsigned members; FccHandler() casts it back. A code with its
    // top bit set is therefore written as a negative number.
    int32_t four_cc = 0;
    int32_t codec = 0;
};

constexpr Field<VideoSettings> kVideoFields[] = {
    {"Width", &VideoSettings::width},
    {"Height", &VideoSettings::height},
    {"AspectX", &VideoSettings::aspect_x},
    {"AspectY", &VideoSettings::aspect_y},
    {"FrameRate", &VideoSettings::frame_rate},
    {"Interlace", &VideoSettings::interlace},
    {"ColorSpace", &VideoSettings::color_space},
    {"Bitrate", &VideoSettings::bitrate},
    {"FourCC", &VideoSettings::four_cc},
    {"Codec", &VideoSettings::codec},
};

// What only some codecs have. `kind` is MPEG-2's kind, H.264's mode or MPEG-4's kind.
struct CodecSettings {
    int32_t kind = 0;
    int32_t max_bitrate = 0;
    int32_t gop_size = 0;
    int32_t b_frames = 0;
};

constexpr Field<CodecSettings> kMpeg2Fields[] = {
    {"Kind", &CodecSettings::kind},
    {"MaxBitrate", &CodecSettings::max_bitrate},
    {"GOP", &CodecSettings::gop_size},
    {"BFrames", &CodecSettings::b_frames},
};
constexpr Field<CodecSettings> kKindField[] = {{"Kind", &CodecSettings::kind}};

// Describes what sets one kind of video format apart from the others. Objects keep a reference to
// their entry and compare entries by address, so these must live as long as the program.
struct VideoClass {
    const char* name;
    // The interface that only this class answers.
    GUID codec_interface;
    // Which codec settings are written and read; empty for a class that has none.
    std::span<const Field<CodecSettings>> fields;
    CodecSettings defaults;
};

// The order counts: VideoFormatOf picks entries by their place, and both FormatClasses and
// DvdVideoFormat rely on it. The names are what FormatFromXml looks for, so a renamed class could
// no longer read documents written before.
constexpr VideoClass kVideoClasses[] = {
    {"Video", IUnknown::Iid, {}, {}},
    {"MPEG2", IKIVMPEG2VideoFormat::Iid, kMpeg2Fields, {kMpeg2, 0, 15, 2}},
    {"H264", IKIVH264VideoFormat::Iid, kKindField, {}},
    {"MPEG4", IKIVMPEG4VideoFormat::Iid, kKindField, {}},
};

// Implements the interfaces of all codecs at once, while Find lets a caller query only the one
// that belongs to the object's class. Values are kept as they are set, without checks.
class VideoFormat
    : public com::Object<IKIVVideoFormat, IKIVMPEG2VideoFormat, IKIVH264VideoFormat, IKIVMPEG4VideoFormat> {
public:
    explicit VideoFormat(const VideoClass& video_class) : class_(video_class), codec_(video_class.defaults) { }

    ComPtr<IVODUzuruFormat> Copy() const override
    {
        // Made with the same class, so the copy answers the same codec interface as the original.
        auto copy = com::Make<VideoFormat>(class_);
        copy->settings_ = settings_;
        copy->codec_ = codec_;
        return ComPtr<IVODUzuruFormat>(copy.Get());
    }

    void Assign(IVODUzuruFormat* other) override
    {
        auto const video = com::Query<IKIVVideoFormat>(other);
        // The settings can be taken only from this implementation, not from a foreign object with
        // the same interface. Such a format changes nothing.
        auto const own = dynamic_cast<VideoFormat*>(video.Get());
        if (!own)
            return;
        settings_ = own->settings_;
        // General settings pass between all video classes, but those of the codec only within one,
        // since `kind` means something else in each. Assigning an H264 format to an MPEG2 one
        // keeps the latter's GOP size and B-frames.
        if (&own->class_ == &class_)
            codec_ = own->codec_;
    }

    int32_t Width() const override { return settings_.width; }
    void SetWidth(int32_t value) override { settings_.width = value; }
    int32_t Height() const override { return settings_.height; }
    void SetHeight(int32_t value) override { settings_.height = value; }
    int32_t AspectRatioX() const override { return settings_.aspect_x; }
    void SetAspectRatioX(int32_t value) override { settings_.aspect_x = value; }
    int32_t AspectRatioY() const override { return settings_.aspect_y; }
    void SetAspectRatioY(int32_t value) override { settings_.aspect_y = value; }
    double FrameRate() const override { return settings_.frame_rate; }
    void SetFrameRate(double value) override { settings_.frame_rate = value; }
    int32_t Interlace() const override { return settings_.interlace; }
    void SetInterlace(int32_t value) override { settings_.interlace = value; }
    int32_t ColorSpace() const override { return settings_.color_space; }
    void SetColorSpace(int32_t value) override { settings_.color_space = value; }
    int32_t Bitrate() const override { return settings_.bitrate; }
    void SetBitrate(int32_t value) override { settings_.bitrate = value; }
    uint32_t FccHandler() const override { return static_cast<uint32_t>(settings_.four_cc); }
    void SetFccHandler(uint32_t value) override { settings_.four_cc = static_cast<int32_t>(value); }
    int32_t InternalCodecType() const override { return settings_.codec; }
    void SetInternalCodecType(int32_t value) override { settings_.codec = value; }

    int32_t Kind() const override { return codec_.kind; }
    void SetKind(int32_t value) override { codec_.kind = value; }
    // Kind and Mode are one field under the names that different codec interfaces use.
    int32_t Mode() const override { return codec_.kind; }
    void SetMode(int32_t value) override { codec_.kind = value; }
    int32_t MaxBitrate() const override { return codec_.max_bitrate; }
    void SetMaxBitrate(int32_t value) override { codec_.max_bitrate = value; }
    int32_t GopSize() const override { return codec_.gop_size; }
    void SetGopSize(int32_t value) override { codec_.gop_size = value; }
    int32_t BFrames() const override { return codec_.b_frames; }
    void SetBFrames(int32_t value) override { codec_.b_frames = value; }

    void Write(xml::Node& element) const
    {
        // FormatFromXml chooses the class by this attribute, which is why Read does not look at
        // it.
        element.SetAttribute("Class", class_.name);
        WriteFields<VideoSettings>(element, settings_, kVideoFields);
        // The plain "Video" class has no such fields, so codec settings made on it are not
        // written.
        WriteFields<CodecSettings>(element, codec_, class_.fields);
    }
    void Read(const xml::Node& element)
    {
        ReadFields<VideoSettings>(element, settings_, kVideoFields);
        ReadFields<CodecSettings>(element, codec_, class_.fields);
    }

private:
    // Refuses the codec interfaces of the other classes, although the C++ type implements them: an
    // H264 format asked for the MPEG-2 interface gives null. Anything else is left to Object. A
    // dynamic_cast does not pass through here and still finds them all.
    void* Find(const GUID& iid) override
    {
        for (auto& other : kVideoClasses) {
            if (iid == other.codec_interface && &other != &class_)
                return nullptr;
        }
        return Object::Find(iid);
    }

    // Refers into kVideoClasses; see Assign and Find, which compare its address.
    const VideoClass& class_;
    VideoSettings settings_;
    CodecSettings codec_;
};

// Makes a type of a table entry, one that can be constructed without arguments. Serving a class
// needs that, as it is given only the type, the Clsid and the name.
template <int Class>
struct VideoFormatOf : VideoFormat {
    VideoFormatOf() : VideoFormat(kVideoClasses[Class]) { }
};

struct AudioSettings {
    int32_t sample_rate = 0;
    int32_t channels = 0;
    int32_t sample_size = 0;
    int32_t bitrate = 0;
    int32_t channel_mask = 0;
    // A new format stands for uncompressed sound, and so does an element that has no "Codec"
    // attribute.
    std::string codec = "pcm";
};

constexpr char kAudioClass[] = "Audio";
// A damaged document may ask for any; a second of sound must still find room in memory.
constexpr int32_t kHighestSampleRate = 768'000;
constexpr Field<AudioSettings> kAudioFields[] = {
    {"SampleRate", &AudioSettings::sample_rate},
    {"Channels", &AudioSettings::channels},
    {"SampleSize", &AudioSettings::sample_size},
    {"Bitrate", &AudioSettings::bitrate},
    {"ChannelMask", &AudioSettings::channel_mask},
    {"Codec", &AudioSettings::codec},
};

class AudioFormat : public com::Object<IKIVAudioFormat> {
public:
    ComPtr<IVODUzuruFormat> Copy() const override
    {
        auto copy = com::Make<AudioFormat>();
        copy->settings_ = settings_;
        return copy;
    }
    void Assign(IVODUzuruFormat* other) override
    {
        auto const audio = com::Query<IKIVAudioFormat>(other);
        // As with video, only this implementation's settings can be copied; for any other object
        // the assignment does nothing.
        if (auto const own = dynamic_cast<AudioFormat*>(audio.Get()))
            settings_ = own->settings_;
    }

    int32_t SampleRate() const override { return settings_.sample_rate; }
    void SetSampleRate(int32_t value) override { settings_.sample_rate = value; }
    int32_t Channels() const override { return settings_.channels; }
    void SetChannels(int32_t value) override { settings_.channels = value; }
    int32_t SampleSize() const override { return settings_.sample_size; }
    void SetSampleSize(int32_t value) override { settings_.sample_size = value; }
    int32_t Bitrate() const override { return settings_.bitrate; }
    void SetBitrate(int32_t value) override { settings_.bitrate = value; }
    int32_t ChannelMask() const override { return settings_.channel_mask; }
    void SetChannelMask(int32_t value) override { settings_.channel_mask = value; }
    std::string Codec() const override { return settings_.codec; }
    void SetCodec(std::string_view value) override { settings_.codec = value; }

    void Write(xml::Node& element) const
    {
        element.SetAttribute("Class", kAudioClass);
        WriteFields<AudioSettings>(element, settings_, kAudioFields);
    }
    void Read(const xml::Node& element) { ReadFields<AudioSettings>(element, settings_, kAudioFields); }

private:
    AudioSettings settings_;
};

// Offers FormatToXml and FormatFromXml as a COM object and has no state of its own.
class FormatSerialize : public com::Object<IVODUzuruFormatSerialize> {
public:
    std::string Serialize(IVODUzuruFormat* format, std::string_view element) override
    {
        return FormatToXml(format, element);
    }
    ComPtr<IVODUzuruFormat> Deserialize(std::string_view xml) override { return FormatFromXml(xml); }
};

}

// Compares what shapes the picture; codec, bitrate and colour space do not count. Rates may differ
// by 0.001, so that 29.97 equals 30000/1001, which is 29.97003.
bool SameFormat(const IKIVVideoFormat& a, const IKIVVideoFormat& b)
{
    auto const fields = [](const IKIVVideoFormat& format) {
        return std::tuple(
            format.Interlace(), format.Width(), format.Height(), format.AspectRatioX(), format.AspectRatioY());
    };
    return std::abs(a.FrameRate() - b.FrameRate()) <= 0.001 && fields(a) == fields(b);
}

// Both kinds of MPEG share their codec type.
static bool IsMpeg1(const IKIVVideoFormat& format)
{
    auto const mpeg = dynamic_cast<const IKIVMPEG2VideoFormat*>(&format);
    bool const is_named = format.FccHandler() == FourCc("MPG1") || format.FccHandler() == FourCc("PIM1");
    // Within the shared codec type either mark is enough, the four-character code or the kind. A
    // format with neither counts as MPEG-2.
    return CodecOf(format) == kMpegVideo && (is_named || (mpeg && mpeg->Kind() == kMpeg1));
}

// Not symmetric: `coded` may have a lower bitrate than `stream`, but only a limited amount more.
bool FitsInto(const IKIVVideoFormat& coded, const IKIVVideoFormat& stream)
{
    // What an encoder, too, may spend on difficult pictures.
    int64_t const most_bits = int64_t(stream.Bitrate()) * 3 / 2;
    // A stream of 6,000,000 bits takes coded video of up to 9,000,000, and one with a bitrate of 0
    // sets no limit. Two formats without a known codec do not fit, although their codecs are
    // equal.
    return SameFormat(coded, stream) && CodecOf(coded) != kNoCodec && CodecOf(coded) == CodecOf(stream) &&
        IsMpeg1(coded) == IsMpeg1(stream) && (coded.Bitrate() <= most_bits || most_bits == 0);
}

// Writes only VideoFormat and AudioFormat objects; any other implementation gives an empty text.
// The name of the element is the caller's choice, and reading ignores it.
std::string FormatToXml(IVODUzuruFormat* format, std::string_view element)
{
    xml::Node node = xml::CreateElement(element);
    // The reference from the query ends with the condition. After that the caller's own reference
    // keeps the object alive.
    if (auto const video = dynamic_cast<VideoFormat*>(com::Query<IKIVVideoFormat>(format).Get()))
        video->Write(node);
    else if (auto const audio = dynamic_cast<AudioFormat*>(com::Query<IKIVAudioFormat>(format).Get()))
        audio->Write(node);
    else
        return {};
    return node.Xml();
}

ComPtr<IVODUzuruFormat> FormatFromXml(std::string_view xml)
{
    xml::Document document;
    // Text that cannot be loaded gives null, just as an unknown class does.
    return document.Load(xml) ? FormatFromXml(document.Root()) : nullptr;
}

ComPtr<IVODUzuruFormat> FormatFromXml(const xml::Node& element)
{
    // The attribute alone decides what is made. Null comes back when it is missing or matches
    // neither the audio class nor an entry of kVideoClasses.
    auto const name = element.Attribute("Class");
    if (!name)
        return nullptr;

    if (*name == kAudioClass) {
        auto audio = com::Make<AudioFormat>();
        audio->Read(element);
        // Too high a rate makes the whole format fail and is not lowered; exactly 768,000 still
        // passes.
        if (audio->SampleRate() > kHighestSampleRate)
            return nullptr;
        return audio;
    }
    for (auto& video_class : kVideoClasses) {
        if (*name != video_class.name)
            continue;
        // Starts from the defaults of its class, over which Read then lays the attributes that are
        // there.
        auto video = com::Make<VideoFormat>(video_class);
        video->Read(element);
        return ComPtr<IVODUzuruFormat>(video.Get());
    }
    return nullptr;
}

ComPtr<IKIVVideoFormat> DvdVideoFormat(TvSystem system, int32_t aspect_x, int32_t aspect_y)
{
    bool const pal = system == TvSystem::Pal;
    // Entry 1 is "MPEG2". Its defaults supply what is not set below: the kind, groups of 15
    // pictures and 2 B-frames.
    auto format = com::Make<VideoFormatOf<1>>();
    format->SetWidth(720);
    format->SetHeight(pal ? 576 : 480);
    format->SetAspectRatioX(aspect_x);
    format->SetAspectRatioY(aspect_y);
    // ExactFrameRate turns 29.97 into 30000/1001, the fraction that a DVD's NTSC video must have.
    format->SetFrameRate(pal ? 25 : 29.97);
    format->SetColorSpace(kBgra);
    format->SetBitrate(6'000'000);
    format->SetMaxBitrate(9'000'000);
    // Neither this code nor the default kind marks MPEG-1, so IsMpeg1 is false for the format.
    format->SetFccHandler(FourCc("MPG2"));
    format->SetInternalCodecType(kMpegVideo);
    return ComPtr<IKIVVideoFormat>(format.Get());
}

// AC-3 is among the codecs that the file writer accepts for a DVD, and 48000 is the sample rate it
// opens DVD sound with.
ComPtr<IKIVAudioFormat> DvdAudioFormat()
{
    auto format = com::Make<AudioFormat>();
    format->SetSampleRate(48000);
    format->SetChannels(2);
    format->SetSampleSize(16);
    format->SetBitrate(192'000);
    format->SetCodec("ac3");
    return format;
}

Ratio ExactFrameRate(double frames_a_second)
{
    // The television rates lie a thousandth below a whole number.
    for (int32_t whole : {24, 30, 48, 60, 120}) {
        // 23.976 and 23.98 both become 24000/1001 (23.97602). The margin is narrow enough to leave
        // whole rates alone: 24 lies 0.024 away.
        if (std::abs(frames_a_second - whole * 1000.0 / 1001) < 0.006)
            return {whole * 1000, 1001};
    }
    // Zero, negative, huge and NaN rates fail the comparison and become 25. The lower bound keeps
    // the numerator from being 0, as 0.001 gives 1/1000.
    double const rate = frames_a_second >= 0.001 && frames_a_second <= 1000 ? frames_a_second : 25;
    if (std::abs(rate - std::round(rate)) < 1e-6)
        return {static_cast<int32_t>(std::round(rate)), 1};
    // Other rates are rounded to thousandths and not reduced: 12.5 gives 12500/1000.
    return {static_cast<int32_t>(std::round(rate * 1000)), 1000};
}

std::vector<com::ServedClass> FormatClasses()
{
    // The numbers are places in kVideoClasses, so each Clsid has to stay with the entry of its own
    // kind.
    return {
        com::Serve<VideoFormatOf<0>>(CKIVVideoFormat::Clsid, "CKIVVideoFormat"),
        com::Serve<VideoFormatOf<1>>(CKIVMPEG2VideoFormat::Clsid, "CKIVMPEG2VideoFormat"),
        com::Serve<VideoFormatOf<2>>(CKIVH264VideoFormat::Clsid, "CKIVH264VideoFormat"),
        com::Serve<VideoFormatOf<3>>(CKIVMPEG4VideoFormat::Clsid, "CKIVMPEG4VideoFormat"),
        com::Serve<AudioFormat>(CKIVAudioFormat::Clsid, "CKIVAudioFormat"),
        com::Serve<FormatSerialize>(CVODUzuruFormatSerialize::Clsid, "CVODUzuruFormatSerialize"),
    };
}

}
