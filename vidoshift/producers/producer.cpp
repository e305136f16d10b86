/*
 * Turns effect texts into the components that carry them out, and applies picture effects so that
 * the result still fits the screen of the original picture.
 */
#include "producer.h"

#include "platform/com/server.h"
#include "platform/media/frames.h"

namespace vidoshift {

double OutputSettings::FrameDuration() const
{
    // Without a format, or with a rate below 1, this gives 1000 / 25 = 40 milliseconds.
    return 1000 / (video && video->FrameRate() >= 1 ? video->FrameRate() : 25);
}

bool HasMediaServers()
{
    return com::Create<ImageFile3>() && com::Create<CVideoFile3>() && com::Create<AudioTransform>();
}

ComPtr<IImageTransforms> MakeImageTransforms(std::string_view xml)
{
    auto const transforms = xml.empty() ? nullptr : com::Create<ImageTransforms>();
    return transforms && transforms->SetXml(xml) && transforms->EffectsCount() != 0 ? transforms : nullptr;
}

ComPtr<IAudioTransform> MakeAudioTransforms(std::string_view xml)
{
    auto const transforms = xml.empty() ? nullptr : com::Create<AudioTransform>();
    if (!transforms || !transforms->SetXml(xml))
        return nullptr;
    // Starts the effects at time 0; a caller that begins elsewhere has to seek again, as
    // CVideoFile::ResetAudio does.
    transforms->Seek(0);
    return transforms;
}

ComPtr<IKIVUncompressedVideoFrame> ApplyTransforms(
    const ComPtr<IImageTransforms>& transforms, double time, const ComPtr<IKIVUncompressedVideoFrame>& picture)
{
    // Without transforms, without a picture or when the transform gives nothing, the input is
    // returned as it came, which may be null.
    auto const changed = transforms && picture ? transforms->Transform(time, std::span(&picture, 1)) : nullptr;
    if (!changed)
        return picture;
    if (media::FitTheSameScreen(*changed, *picture))
        return changed;

    // The effects gave another size or shape, so the result is fitted into a format built from the
    // original picture's size, aspect ratio and color space.
    auto const screen = com::Create<CKIVVideoFormat>();
    screen->SetWidth(picture->Width());
    screen->SetHeight(picture->Height());
    screen->SetAspectRatioX(picture->AspectRatioX());
    screen->SetAspectRatioY(picture->AspectRatioY());
    screen->SetColorSpace(picture->ColorSpace());
    auto const transform = com::Create<CKIVVideoFrameTransform>();
    transform->SetFormat(screen.Get());
    transform->SetResizeMode(static_cast<int32_t>(ResizeMode::Fit));
    return transform->Transform(changed.Get());
}

}
