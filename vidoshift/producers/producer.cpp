#include "producer.h"

#include "platform/com/server.h"

namespace vidoshift {

double OutputSettings::FrameDuration() const
{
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
    transforms->Seek(0);
    return transforms;
}

}
