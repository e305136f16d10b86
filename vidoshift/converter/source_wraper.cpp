/*
 * Opens a composition as a source and hands out its pictures, sound blocks and subpictures. Open()
 * sets the source up step by step and keeps it once it has passed the checks. The additional audio
 * tracks and the subpictures are optional interfaces of the same source object. Without an open
 * source, Seek() and the reads of video and audio return S_FALSE, and the subpicture calls give
 * nothing.
 */
#include "source_wraper.h"

#include "platform/com/events.h"
#include "vidoshift/sources/multi_source.h"

namespace vidoshift::UniversalConverter {

bool CSourceWraper::Open(CThread& thread, OpenOptions options)
{
    const Job& job = thread.GetJob();
    // What was open before is released first, so a failure below leaves nothing open.
    Close();
    if (!job.settings->composition)
        return false;
    auto const source = com::Make<CKIVXMLMultiVideoSource>();
    source->put_VideoFilesCache(job.video_files.Get());
    source->put_VideoFilesCache(job.image_files.Get());
    com::Bstr const disable_audio("DisableAudio");
    // The parameter is the reverse of the option: audio = false passes true.
    source->SetAdditionalParam(disable_audio.Get(), com::Variant::Bool(!options.audio));
    using Events = _IKIVXMLVideoSourceEvents;
    auto const sink = com::Make<com::FunctionSink<Events>>([&](DISPID, const com::Arguments& arguments) {
        *arguments[1].pboolVal = ToVariantBool(!thread.ShouldContinue());
        return S_OK;
    });
    // The sink captures the thread and these locals by reference, so the connection is a local too
    // and does not outlast this call.
    com::Connection const connection(source->Identity(), Events::Iid, sink->Identity());
    if (source->OpenComposition(job.settings->composition) != S_OK)
        return false;

    source->SetDecoderThreads(options.decoder_threads);
    if (options.compressed) {
        VARIANT_BOOL compressed = VARIANT_FALSE;
        source->put_CompressedVideo(VARIANT_TRUE);
        // The setting is read back, for the source may leave it off. A flag that is still false
        // means that the frames would not come compressed.
        source->get_CompressedVideo(&compressed);
        if (!compressed)
            return false;
    }
    source_ = source;
    audio_tracks_ = source.As<IKIVXMLVideoSourceAdditionalAudioTrack>();
    // The main sound alone, for a source without the interface for additional tracks.
    audio_streams_ = 1;
    if (audio_tracks_)
        audio_tracks_->get_AudioStreamsCount(&audio_streams_);
    if (options.sub_pictures) {
        sub_pictures_ = source.As<IKIVXMLVideoSourceSubPicture>();
        if (sub_pictures_)
            sub_pictures_->put_SeparateSubPictureTracks(VARIANT_TRUE);
    }
    return true;
}

void CSourceWraper::Close()
{
    sub_pictures_.Reset();
    audio_tracks_.Reset();
    source_.Reset();
}

double CSourceWraper::VideoDuration() const
{
    double duration = 0;
    if (source_)
        source_->get_videoDuration(&duration);
    return duration;
}

HRESULT CSourceWraper::Seek(double ms)
{
    return source_ ? source_->Seek(ms) : S_FALSE;
}

HRESULT CSourceWraper::ReadVideo(ComPtr<IVODUzuruData>& frame)
{
    // Cleared first, so that S_OK with an empty frame can tell the caller that the end is reached.
    frame.Reset();
    ComPtr<IUnknown> read;
    HRESULT const result = source_ ? source_->ReadVideo(read.Out()) : S_FALSE;
    if (read)
        frame = read.As<IVODUzuruData>();
    return result;
}

void CSourceWraper::SkipVideoTo(double ms)
{
    double time = 0;
    // SkipVideo() takes a distance, not a position: from 400 ms, a target of 1000 skips 600. A
    // target that is already passed changes nothing.
    if (source_ && source_->get_videoCurrentTime(&time) == S_OK && time < ms)
        source_->SkipVideo(ms - time);
}

HRESULT CSourceWraper::ReadAudio(int32_t stream, double ms, ComPtr<IKIVAudioData>& block)
{
    block.Reset();
    if (!source_ || stream < 0 || stream >= audio_streams_)
        return S_FALSE;
    // The stream number is a state of the source, so it is set before each read; callers can then
    // read the tracks in turn.
    if (audio_tracks_)
        audio_tracks_->put_AudioStreamNumber(stream);
    ComPtr<IUnknown> read;
    HRESULT const result = source_->ReadAudio(ms, read.Out());
    if (read)
        block = read.As<IKIVAudioData>();
    return result;
}

std::vector<ComPtr<IVODUzuruFormat>> CSourceWraper::SubPictureFormats()
{
    int32_t count = 0;
    if (sub_pictures_)
        sub_pictures_->get_SubPictureStreamsCount(&count);
    std::vector<ComPtr<IVODUzuruFormat>> formats;
    for (int32_t i = 0; i < count; i++) {
        ComPtr<IUnknown> format;
        sub_pictures_->put_SubPictureStreamNumber(i);
        sub_pictures_->get_dataFormat(format.Out());
        // A stream without a format still gets an entry, so that the index in the list stays the
        // stream number.
        formats.push_back(format ? format.As<IVODUzuruFormat>() : nullptr);
    }
    return formats;
}

ComPtr<IVODUzuruData> CSourceWraper::ReadSubPicture(int32_t stream)
{
    if (!sub_pictures_)
        return nullptr;
    ComPtr<IUnknown> data;
    sub_pictures_->put_SubPictureStreamNumber(stream);
    sub_pictures_->ReadData(data.Out());
    return data ? data.As<IVODUzuruData>() : nullptr;
}

}
