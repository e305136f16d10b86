/*
 * Serves the mixed sound of an overlay document block by block. Open builds the format and the
 * sources from XML. Seek places the sources somewhat early and notes how many samples lie before
 * the sought place; the next ReadAudio drops these and then fills its block. With nothing open,
 * ReadAudio still hands out a block, and the video methods answer with null, zero or false.
 */
#include "sonolayer.h"

#include "platform/com/server.h"
#include "vidoshift/api/document_names.h"

#include <algorithm>
#include <cmath>

namespace {

namespace names = vidoshift::names;

// After a seek reading begins at a whole second this long before the place, so that converters and echoes have settled
// and the place sounds as if all before it had been played.
constexpr double kLeadIn = 3000;
constexpr double kGrid = 1000;

constexpr double kLongestBlock = 600'000;
constexpr double kLongest = 1e10;

// The type is deduced from the pointer alone, so that a plain 0 or nullptr fits a place for a
// double or a pointer.
template <class T>
HRESULT Answer(T* place, std::type_identity_t<T> value)
{
    if (!place)
        return E_POINTER;
    *place = value;
    return S_OK;
}

}

HRESULT CSonolayer::Open(BSTR xmlstr)
{
    Close();
    // A document that cannot be used leaves the object closed, yet the answer is still S_OK;
    // get_SourceReady tells the two cases apart.
    if (!ReadAudioOverlayXml(com::ToUtf8(xmlstr)))
        Close();
    return S_OK;
}

bool CSonolayer::ReadAudioOverlayXml(std::string_view xml)
{
    xml::Document document;
    if (!document.Load(xml))
        return false;
    xml::Node const overlays = document.Top().FirstChild();
    format_ =
        media::FormatFromXml(overlays.Child(names::DestinationFormat).Child(names::AudioFormat)).As<IKIVAudioFormat>();
    sources_ = std::make_unique<NSAudioOverlay::CAudioFileList>();
    return format_ &&
        sources_->ReadAudioSourceXml(
            format_.Get(), overlays.Child(names::AudioSources), overlays.Child(names::AudioTransforms));
}

HRESULT CSonolayer::Close()
{
    format_ = nullptr;
    sources_ = nullptr;
    time_ = 0;
    ahead_ = 0;
    return S_OK;
}

HRESULT CSonolayer::ReadAudio(double Time, IUnknown** pAudio)
{
    if (!pAudio)
        return E_POINTER;
    auto block = FillAudio(Time);
    if (!block) {
        block = com::Create<CKIVAudioData>();
        // The block without sound lasts as long as was asked for, or zero for a negative or
        // non-finite time.
        block->SetDuration(std::isfinite(Time) ? std::max(Time, 0.0) : 0);
    }
    com::HandOut(std::move(block), pAudio);
    return S_OK;
}

ComPtr<IKIVAudioData> CSonolayer::FillAudio(double ms)
{
    // Written as a negated range so that NaN is turned away too.
    if (!sources_ || !(ms > 0 && ms <= kLongestBlock))
        return nullptr;
    // The count is cleared as it is handed over, so that a second read does not skip again.
    sources_->Skip(std::exchange(ahead_, 0));
    auto block = sources_->Read(media::WholeSamples(format_->SampleRate(), ms));
    if (block)
        time_ = block->TimeStamp() + block->Duration();
    return block;
}

HRESULT CSonolayer::Seek(double nVal)
{
    time_ = std::isfinite(nVal) ? std::clamp(nVal, 0.0, kLongest) : 0;
    if (!sources_)
        return S_OK;
    // Seeking to 7400 ms begins at floor(4.4) * 1000 = 4000 ms and leaves 3400 ms to pass over.
    // For places below 4000 ms reading begins at 0.
    double const begin = std::max(std::floor((time_ - kLeadIn) / kGrid) * kGrid, 0.0);
    sources_->Seek(begin);
    ahead_ = media::SampleAt(format_->SampleRate(), time_ - begin);
    return S_OK;
}

HRESULT CSonolayer::SkipAudio(double nVal)
{
    return Seek(time_ + nVal);
}

HRESULT CSonolayer::get_audioCurrentTime(double* pVal)
{
    // While samples are still to be passed over, the sources stand before the sought place, so the
    // noted time is the one to report.
    return Answer(pVal, ahead_ > 0 || !sources_ ? time_ : sources_->Time());
}

HRESULT CSonolayer::get_audioDuration(double* pVal)
{
    return Answer(pVal, sources_ ? sources_->Duration() : 0);
}

HRESULT CSonolayer::get_audioFormat(IUnknown** pVal)
{
    if (!pVal)
        return E_POINTER;
    com::HandOut(format_, pVal);
    return S_OK;
}

HRESULT CSonolayer::get_SourceReady(VARIANT_BOOL* pVal)
{
    return Answer(pVal, ToVariantBool(sources_ != nullptr));
}

HRESULT CSonolayer::get_SeekEnabled(VARIANT_BOOL* pVal)
{
    return Answer(pVal, VARIANT_TRUE);
}

HRESULT CSonolayer::get_SeekMode(int32_t* pVal)
{
    return Answer(pVal, 0);
}

HRESULT CSonolayer::get_SourceCanExpire(VARIANT_BOOL* pVal)
{
    return Answer(pVal, VARIANT_TRUE);
}

HRESULT CSonolayer::ReadVideo(IUnknown** pVideo)
{
    return Answer(pVideo, nullptr);
}

HRESULT CSonolayer::get_CompressedVideo(VARIANT_BOOL* pVal)
{
    return Answer(pVal, VARIANT_FALSE);
}

HRESULT CSonolayer::get_videoFormat(IUnknown** pVal)
{
    return Answer(pVal, nullptr);
}

HRESULT CSonolayer::get_videoCurrentTime(double* pVal)
{
    return Answer(pVal, 0);
}
