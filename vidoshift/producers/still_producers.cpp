/*
 * Turns a picture file or a single colour into a video source that shows one frame for as long as
 * it is read, with silence as sound. The frame is made in the delivery format at the first read
 * and kept until Close; a read copies it, stamps the copy with the current position and applies
 * the item's transforms. A picture is loaded, changed by its initial transforms, flattened if it
 * is a base source and then fitted, either at that first read or earlier in the task that Preload
 * starts. Open has to succeed before anything can be read, and reading does not advance the
 * positions.
 */
#include "still_producers.h"

#include "vidoshift/image_files_cache.h"
#include "vidoshift/silent_audio.h"

#include "platform/com/server.h"

namespace vidoshift {
namespace {

using Frame = ComPtr<IKIVUncompressedVideoFrame>;

Frame FitInto(IKIVVideoFormat* format, int32_t resize_mode, int32_t back_color, IKIVUncompressedVideoFrame* picture)
{
    auto const transform = com::Create<CKIVVideoFrameTransform>();
    if (!transform || !picture)
        return nullptr;
    transform->SetFormat(format);
    // A still is fitted once, so it may cost a little more to be sharp.
    transform->SetResizeMode(resize_mode | kBestFilter);
    transform->SetBackColor(back_color);
    return transform->Transform(picture);
}

// At its own size when something is still done to it before it is fitted, else as small as will do.
Frame LoadPicture(const CImageFileSourceSetting& setting, IKIVVideoFormat& format, IKIVImageFilesCache2* cache)
{
    // Initial transforms have to see the picture in its own size, for which a width and height of
    // 0 stand; otherwise the delivery size is enough.
    bool const whole = !setting.initial_video_transforms.empty();
    int32_t const width = whole ? 0 : format.Width();
    int32_t const height = whole ? 0 : format.Height();
    if (auto const pictures = com::Query<IPictures>(cache))
        return pictures->LoadToFill(setting.path, width, height);
    // A cache without IPictures is asked through its COM method, with zeros whatever size was
    // worked out above.
    if (cache) {
        ComPtr<IUnknown> picture;
        cache->LoadImageA(com::Bstr(setting.path).Get(), 0, 0, 0, 0, picture.Out());
        return picture.As<IKIVUncompressedVideoFrame>();
    }
    auto const reader = com::Create<ImageFile3>();
    if (!reader)
        return nullptr;
    return whole ? reader->Load(setting.path) : reader->LoadScaled(setting.path, width, height);
}

// Nothing for a text that is no list of transforms: the picture would not be what its author meant.
Frame ApplyInitialTransforms(const std::string& xml, const Frame& picture)
{
    if (xml.empty())
        return picture;
    auto const transforms = com::Create<ImageTransforms>();
    if (!transforms || !transforms->SetXml(xml))
        return nullptr;
    return transforms->EffectsCount() == 0 ? picture : transforms->Transform(0, std::span(&picture, 1));
}

void FlattenOntoBlack(IKIVUncompressedVideoFrame& picture)
{
    const uint8_t* const data = picture.Data();
    int32_t const size = picture.DataSize();
    // Byte 3 of a four-byte pixel is its alpha. If the third pixel is the first that is not
    // opaque, the search stops at 11 and the rewriting below starts at byte 8.
    int32_t first = 3;
    while (first < size && data[first] == 255)
        first += 4;
    if (first >= size)
        return;
    // Only a picture that is not opaque gets bytes of its own.
    uint8_t* const pixels = picture.Buffer();
    for (int32_t i = first - 3; i + 3 < size; i += 4) {
        uint8_t const alpha = pixels[i + 3];
        // Opaque pixels are left alone because the shift divides by 256, not 255: a full 255 would
        // come out as 254.
        if (alpha == 255)
            continue;
        // Blends with black by scaling the colour: 200 at alpha 128 becomes 25600 >> 8 = 100.
        for (int32_t color = i; color < i + 3; color++)
            pixels[color] = static_cast<uint8_t>(pixels[color] * alpha >> 8);
        pixels[i + 3] = 255;
    }
}

// Runs in the background too, so it uses nothing but its arguments.
Frame MakePictureFrame(
    const CImageFileSourceSetting& setting, ComPtr<IKIVVideoFormat> format, ComPtr<IKIVImageFilesCache2> cache)
{
    Frame picture = LoadPicture(setting, *format, cache.Get());
    if (picture)
        picture = ApplyInitialTransforms(setting.initial_video_transforms, picture);
    if (!picture)
        return nullptr;
    // Done before the fitting, so that the transform gets an opaque picture and transparent parts
    // end up black, not in the back colour.
    if (setting.base_source)
        FlattenOntoBlack(*picture);
    return FitInto(format.Get(), setting.resize_mode, setting.back_color, picture.Get());
}

}

ComPtr<IKIVUncompressedVideoFrame> MakeColorFrame(IKIVVideoFormat& format, int32_t color, uint8_t alpha)
{
    auto const frame = media::MakeFrame(format.Width(), format.Height(), format.AspectRatioX(), format.AspectRatioY());
    if (!frame)
        return nullptr;
    uint8_t* const pixels = frame->Buffer();
    for (int32_t i = 0; i < frame->DataSize(); i += 4) {
        // Bytes lie in memory as blue, green, red, alpha: the colour 0x00FF8000 is written as FF,
        // 80, 00.
        pixels[i] = static_cast<uint8_t>(color >> 16);
        pixels[i + 1] = static_cast<uint8_t>(color >> 8);
        pixels[i + 2] = static_cast<uint8_t>(color);
        pixels[i + 3] = alpha;
    }
    return FitInto(&format, 0, 0, frame.Get());
}

bool StillFile::Open(const OutputSettings& output)
{
    // Both formats are required because making the frame and the silence dereferences them without
    // a further check.
    if (output.compressed_video || !output.video || !output.audio)
        return false;
    // A second Open without a Close keeps the settings of the first.
    if (open_)
        return true;
    output_ = output;
    open_ = true;
    // Has to follow open_ = true, since the transforms are built for an open source and otherwise
    // just remembered as text.
    SetVideoTransforms(transforms_xml_);
    return true;
}

void StillFile::Close()
{
    open_ = false;
    made_.reset();
    transforms_.Reset();
}

void StillFile::SetVideoTransforms(std::string_view xml)
{
    transforms_xml_ = xml;
    transforms_ = open_ ? MakeImageTransforms(transforms_xml_) : nullptr;
}

bool StillFile::SetVideoPosition(double time)
{
    video_position_ = time;
    return true;
}

bool StillFile::SetAudioPosition(double time)
{
    audio_position_ = time;
    return true;
}

bool StillFile::ReadVideo(ComPtr<IVODUzuruData>& frame)
{
    if (!open_)
        return false;
    // The result is kept even if it is null, so a picture that failed is not loaded again before
    // Close.
    if (!made_)
        made_ = MakeFrame();
    // A copy, because the time stamp and the transforms must not touch the frame kept for later
    // reads.
    Frame picture = media::Copy(*made_);
    if (!picture)
        return false;
    picture->SetTimeStamp(video_position_);
    picture->SetDuration(output_.FrameDuration());
    frame = ApplyTransforms(transforms_, video_position_, picture);
    return true;
}

bool StillFile::ReadAudio(double length, ComPtr<IKIVAudioData>& audio)
{
    if (!open_)
        return false;
    // Succeeds even when there is no block, as for a length below 1 ms.
    audio = CreateSilentAudio(*output_.audio, audio_position_, length, false);
    return true;
}

double StillFile::Seek(double time, SeekMode)
{
    video_position_ = time;
    audio_position_ = time;
    return time;
}

CImageFile::CImageFile(const CImageFileSourceSetting& setting, ComPtr<IKIVImageFilesCache2> cache)
    : StillFile(setting.video_transforms)
    , setting_(setting)
    , cache_(std::move(cache))
{
}

void CImageFile::Preload(const OutputSettings& output)
{
    // Starts no second load while one is pending or the frame exists. The task gets copies of its
    // arguments and so does not depend on this object. MakeFrame takes its result unchecked, so
    // the format must be the one that Open gets.
    if (!IsMade() && !preloading_.valid())
        preloading_ = std::async(MakePictureFrame, setting_, output.video, cache_);
}

void CImageFile::Close()
{
    // Letting go of a future from std::async waits for a load that is already running.
    preloading_ = {};
    StillFile::Close();
}

StillFile::Frame CImageFile::MakeFrame()
{
    // Waits for the load if need be; get() also empties the future, so that a frame made after the
    // next Close is loaded anew.
    if (preloading_.valid())
        return preloading_.get();
    return MakePictureFrame(setting_, GetOutput().video, cache_);
}

CColorFile::CColorFile(const CColorFileSourceSetting& setting)
    : StillFile(setting.video_transforms)
    , color_(setting.color)
{
}

StillFile::Frame CColorFile::MakeFrame()
{
    return MakeColorFrame(*GetOutput().video, color_);
}

}
