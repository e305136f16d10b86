/*
 * Wraps the audio overlay server, which mixes the overlaid sounds itself, behind a small class.
 * Until Open succeeds there is no server object: the source is then not ready, seeking does
 * nothing and reading gives no block.
 */
#include "audio_overlay.h"

#include "platform/com/server.h"

namespace vidoshift {

bool CAudioOverlaySource::Open(std::string_view xml)
{
    Clear();
    auto const sonolayer = com::Create<CSonolayerClass>();
    if (!sonolayer || sonolayer->Open(com::Bstr(xml).Get()) != S_OK)
        return false;
    // Kept only after it has opened, so a failed Open leaves the source empty.
    sonolayer_ = sonolayer;
    return true;
}

void CAudioOverlaySource::Clear()
{
    sonolayer_.Reset();
}

bool CAudioOverlaySource::IsReady() const
{
    VARIANT_BOOL ready = VARIANT_FALSE;
    if (sonolayer_)
        sonolayer_->get_SourceReady(&ready);
    return ready != VARIANT_FALSE;
}

void CAudioOverlaySource::Seek(double time)
{
    if (sonolayer_)
        sonolayer_->Seek(time);
}

ComPtr<IKIVAudioData> CAudioOverlaySource::ReadAudio(double length)
{
    ComPtr<IUnknown> block;
    if (sonolayer_)
        sonolayer_->ReadAudio(length, block.Out());
    return block.As<IKIVAudioData>();
}

}
