/*
 * Plays a main composition with subtitles, video overlays and further sound as one source. Open
 * builds the parts; afterwards the main source delivers pictures and sound, and this class draws
 * into the pictures and mixes the sound. Additional audio tracks stand beside that mix and are
 * read instead of it when selected. The main source also sets the time: after a Seek or SkipAudio
 * on it, the overlays and the mixer go to the time it reports. Switches such as random access are
 * remembered here, so that they can be set before Open.
 */
#include "multi_source.h"

#include "vidoshift/answer.h"
#include "vidoshift/image_files_cache.h"
#include "vidoshift/progress_relay.h"
#include "vidoshift/video_files_cache.h"

#include "platform/base/numbers.h"
#include "platform/com/server.h"

namespace vidoshift {
namespace {

std::shared_ptr<const MultiComposition> ReadComposition(BSTR text)
{
    // The result of loading is not looked at: an unreadable document gives a composition without a
    // main part, which Open and Reopen answer with S_FALSE.
    CXMLReader document;
    document.LoadXml(com::ToUtf8(text));
    return ReadMultiSourceXml(document);
}

}

// A source starts with caches of its own, which put_VideoFilesCache can exchange.
CKIVXMLMultiVideoSource::CKIVXMLMultiVideoSource()
    : caches_{com::Make<CKIVVideoFilesCache>(), com::Make<CKIVImageFilesCache>()}
{
}

// ---- Opening

HRESULT CKIVXMLMultiVideoSource::Open(BSTR XMLString)
{
    return OpenComposition(ReadComposition(XMLString));
}

// The order matters: the main source comes first because nothing plays without it, and SetupMixer
// comes after the overlays because it asks them for their streams and weights. composition_ is set
// last, so Reopen refuses until an Open has gone through completely.
HRESULT CKIVXMLMultiVideoSource::OpenComposition(std::shared_ptr<const MultiComposition> composition)
{
    Close();
    if (!composition->main)
        return S_FALSE;
    if (HRESULT const opened = OpenMain(*composition->main); opened != S_OK)
        return opened;
    const IKIVVideoFormat& format = *composition->main->video_format;
    sub_pictures_.Open(composition->sub_pictures, format.Width(), format.Height());
    video_overlays_.Open(composition->video_overlays, caches_);
    if (!composition->audio_overlays_xml.empty() && !audio_overlay_.Open(composition->audio_overlays_xml))
        return S_FALSE;
    if (!OpenAdditionalAudioTracks(composition->additional_audio_tracks))
        return S_FALSE;
    SetupMixer();
    composition_ = std::move(composition);
    return S_OK;
}

HRESULT CKIVXMLMultiVideoSource::OpenMain(const Composition& composition)
{
    auto const source = com::Make<CKIVXMLSingleVideoSource>();
    // Hands over what was remembered here, perhaps from before there was a main source.
    source->SetAdditionalParam(com::Bstr("DisableAudio").Get(), com::Variant::Bool(disable_audio_));
    source->SetAdditionalParam(com::Bstr("BaseSource").Get(), com::Variant::Bool(true));
    source->put_RandomAccess(ToVariantBool(random_access_));
    caches_.ApplyTo(*source);

    // Passes the progress of parsing on to this object's own listeners while the main source
    // opens.
    auto const relay = com::Make<ProgressRelay<_IKIVXMLVideoSourceEvents>>([this](std::vector<com::Variant> progress) {
        Fire(_IKIVXMLVideoSourceEvents::kParsingVideoFile, std::move(progress));
    });
    // Declared after the relay and so destroyed before it, which disconnects the relay in time. It
    // ends with this method, so the captured this is not used afterwards.
    com::Connection const connection(source->Identity(), _IKIVXMLVideoSourceEvents::Iid, relay->Identity());
    HRESULT const opened = source->OpenComposition(composition);
    if (opened != S_OK)
        return opened;
    source->put_SeparateSubPictureTracks(ToVariantBool(separate_sub_pictures_));
    // Set only now, so that a main source that failed to open is not kept.
    main_ = source;
    return S_OK;
}

bool CKIVXMLMultiVideoSource::OpenAdditionalAudioTracks(const std::vector<Composition>& compositions)
{
    // Collected apart and moved in at the end: if one track fails during Reopen, the tracks in use
    // stay as they were.
    std::vector<ComPtr<CKIVXMLSingleVideoSource>> tracks;
    for (const Composition& composition : compositions) {
        auto const track = com::Make<CKIVXMLSingleVideoSource>();
        caches_.ApplyTo(*track);
        if (track->OpenComposition(composition) != S_OK)
            return false;
        tracks.push_back(track);
    }
    additional_tracks_ = std::move(tracks);
    return true;
}

// Drops what belongs to the composition. The caches, the switches and the selected stream numbers
// stay for the next Open.
HRESULT CKIVXMLMultiVideoSource::Close()
{
    composition_.reset();
    main_.Reset();
    mixer_.Reset();
    sub_pictures_.Clear();
    video_overlays_.Clear();
    audio_overlay_.Clear();
    additional_tracks_.clear();
    return S_OK;
}

// Only the main composition and the additional tracks may change; what is laid over them stays open.
HRESULT CKIVXMLMultiVideoSource::Reopen(BSTR XMLString)
{
    auto const changed = ReadComposition(XMLString);
    if (!changed->main || !composition_)
        return S_FALSE;
    if (HRESULT const reopened = main_->ReopenComposition(*changed->main); reopened != S_OK)
        return reopened;

    // The texts are compared as written, so even a different spelling of the same overlays counts
    // as a change. The main source has already reopened at this point, so S_FALSE does not mean
    // that nothing happened. Since the texts must be equal, composition_ can stay as it is.
    if (changed->sub_pictures_xml != composition_->sub_pictures_xml ||
        changed->video_overlays_xml != composition_->video_overlays_xml ||
        changed->audio_overlays_xml != composition_->audio_overlays_xml)
        return S_FALSE;
    return OpenAdditionalAudioTracks(changed->additional_audio_tracks) ? S_OK : S_FALSE;
}

// ---- Pictures

HRESULT CKIVXMLMultiVideoSource::ReadVideo(IUnknown** pVideo)
{
    if (!pVideo)
        return S_FALSE;
    ComPtr<IUnknown> read;
    // Empties the caller's pointer, then passes on the main source's own result.
    if (HRESULT const result = Ask(&IKIVVideoSource::ReadVideo, read.Out()); result != S_OK)
        return Answer(pVideo, nullptr), result;

    // Subtitles delivered as separate streams are not drawn. With nothing to draw, or with a frame
    // that is not uncompressed, the main source's object goes out untouched.
    bool const draws = (!separate_sub_pictures_ && sub_pictures_.GetCount() > 0) || !video_overlays_.IsEmpty();
    auto frame = draws ? read.As<IKIVUncompressedVideoFrame>() : nullptr;
    if (!frame)
        return AnswerObject(pVideo, read);
    // Subtitles are drawn first, so a video overlay in the same place covers them.
    if (!separate_sub_pictures_)
        sub_pictures_.Draw(*frame);
    video_overlays_.Compose(*frame);
    return AnswerObject(pVideo, deduplicator_.Deduplicate(frame));
}

HRESULT CKIVXMLMultiVideoSource::SkipVideo(double nVal)
{
    return main_ ? main_->SkipVideo(nVal) : S_FALSE;
}

// ---- Sound

// The streams of a mix are the main sound, the audio overlay if there is one, and the sound of each video overlay.
void CKIVXMLMultiVideoSource::SetupMixer()
{
    // Weights are percentages, and their order has to be the one in which MixAudio gathers its
    // blocks. With an audio overlay and one video overlay of weight 50 the list is 100, 100, 50.
    std::vector<double> weights{100};
    if (audio_overlay_.IsReady())
        weights.push_back(100);
    for (double const weight : video_overlays_.AudioWeights())
        weights.push_back(weight);
    // With the main sound alone there is no mixer, and ReadAudio hands out its blocks unchanged.
    if (weights.size() == 1)
        return;

    std::string percentages;
    for (double const weight : weights)
        percentages += base::ToFixed(weight, 1) + " ";
    mixer_ = com::Create<AudioMixer>();
    if (!mixer_ || !mixer_->SetXml("<AudioMixer pcAmplifyArray=\"" + percentages + "\" />")) {
        // A mixer that does not accept its settings is dropped; the main sound then plays alone
        // and Open still succeeds.
        mixer_.Reset();
        return;
    }
    // The mix is delivered in the format of the main sound.
    ComPtr<IUnknown> format;
    main_->get_audioFormat(format.Out());
    mixer_->SetStartTime(0);
    mixer_->SetFormat(format.As<IKIVAudioFormat>().Get());
}

HRESULT CKIVXMLMultiVideoSource::SelectedTrack(ComPtr<CKIVXMLSingleVideoSource>& track) const
{
    // The stream number outlives Close and Reopen, so it can lie beyond a shorter list of tracks.
    if (audio_stream_ > std::ssize(additional_tracks_))
        return S_FALSE;
    // Stream 2 is additional_tracks_[1]. For stream 0 the track stays empty, which tells the
    // callers to use the main sound.
    if (audio_stream_ > 0)
        track = additional_tracks_[audio_stream_ - 1];
    return S_OK;
}

HRESULT CKIVXMLMultiVideoSource::ReadAudio(double Time, IUnknown** pAudio)
{
    ComPtr<CKIVXMLSingleVideoSource> track;
    if (!pAudio || !main_ || disable_audio_ || SelectedTrack(track) != S_OK)
        return Refuse(pAudio);
    // An additional track goes out as it is, without the overlays' sound.
    if (track)
        return track->ReadAudio(Time, pAudio);

    ComPtr<IUnknown> read;
    if (HRESULT const result = main_->ReadAudio(Time, read.Out()); result != S_OK)
        return Answer(pAudio, nullptr), result;
    auto const block = read.As<IKIVAudioData>();
    return AnswerObject(pAudio, block && mixer_ ? MixAudio(block) : block);
}

ComPtr<IKIVAudioData> CKIVXMLMultiVideoSource::MixAudio(const ComPtr<IKIVAudioData>& main_block)
{
    double const duration = main_block->Duration();
    std::vector<ComPtr<IKIVAudioData>> blocks{main_block};
    if (audio_overlay_.IsReady()) {
        // A little more than the length, so that rounding never costs a sample.
        double const quarter_sample = main_block->SampleRate() > 0 ? 250.0 / main_block->SampleRate() : 0;
        // Added even if it is empty, so that the blocks after it keep to their weights. For the
        // same reason IsReady has to answer here as it did in SetupMixer.
        blocks.push_back(audio_overlay_.ReadAudio(duration + quarter_sample));
    }
    // The video overlays are told where the main block ends, not where it starts.
    video_overlays_.ReadAudio(main_block->TimeStamp() + duration, blocks);

    // If mixing fails, the main sound goes on alone rather than breaking off.
    auto const mixed = mixer_->Mix(blocks);
    if (!mixed)
        return main_block;
    // A gap in the main sound is still a gap after mixing, so the mark is carried over.
    if (main_block->Discontinuity())
        mixed->SetDiscontinuity(true);
    return mixed;
}

HRESULT CKIVXMLMultiVideoSource::SkipAudio(double nVal)
{
    ComPtr<CKIVXMLSingleVideoSource> track;
    if (!main_ || disable_audio_ || SelectedTrack(track) != S_OK)
        return S_FALSE;
    // An additional track skips by itself; the main sound, the overlays and the mixer stay where
    // they are, and the track's own result is not passed on.
    if (track)
        return track->SkipAudio(nVal), S_OK;
    if (HRESULT const skipped = main_->SkipAudio(nVal); skipped != S_OK)
        return skipped;

    // Asked for after the skip, so that the overlays and the mixer start where the main sound
    // really is.
    double time = 0;
    main_->get_audioCurrentTime(&time);
    video_overlays_.SeekAudio(time);
    audio_overlay_.Seek(time);
    if (mixer_)
        mixer_->SetStartTime(time);
    return S_OK;
}

// ---- Places in time

HRESULT CKIVXMLMultiVideoSource::Seek(double nVal)
{
    if (!main_)
        return S_FALSE;
    if (HRESULT const sought = main_->Seek(nVal); sought != S_OK)
        return sought;
    // A key frame may lie before the time that was asked for.
    double time = 0;
    // If 5000 was asked for and the main source stopped at 4800, the mixer and the overlays go to
    // 4800 as well.
    main_->get_videoCurrentTime(&time);
    if (mixer_)
        mixer_->SetStartTime(time);
    video_overlays_.Seek(time);
    audio_overlay_.Seek(time);
    return S_OK;
}

// Pictures and sound are sought together, through Seek.
HRESULT CKIVXMLMultiVideoSource::SeekVideo(double)
{
    return E_NOTIMPL;
}

HRESULT CKIVXMLMultiVideoSource::SeekAudio(double)
{
    return E_NOTIMPL;
}

HRESULT CKIVXMLMultiVideoSource::get_SeekEnabled(VARIANT_BOOL* pVal)
{
    HRESULT const result = Ask(&IKIVVideoSource::get_SeekEnabled, pVal);
    // One part that cannot seek is enough to rule it out for the whole. The value is touched only
    // after S_OK, when the main source has filled it in.
    if (result == S_OK && !video_overlays_.SeekEnabled())
        *pVal = VARIANT_FALSE;
    return result;
}

HRESULT CKIVXMLMultiVideoSource::get_SeekMode(int32_t* pVal)
{
    return Ask(&IKIVVideoSource::get_SeekMode, pVal);
}

HRESULT CKIVXMLMultiVideoSource::put_SeekMode(int32_t newVal)
{
    return main_ ? main_->put_SeekMode(newVal) : S_FALSE;
}

HRESULT CKIVXMLMultiVideoSource::get_videoCurrentTime(double* pVal)
{
    return Ask(&IKIVVideoSource::get_videoCurrentTime, pVal);
}

HRESULT CKIVXMLMultiVideoSource::get_audioCurrentTime(double* pVal)
{
    return Ask(&IKIVVideoSource::get_audioCurrentTime, pVal);
}

HRESULT CKIVXMLMultiVideoSource::get_videoDuration(double* pVal)
{
    return Ask(&IKIVXMLVideoSource::get_videoDuration, pVal);
}

HRESULT CKIVXMLMultiVideoSource::get_audioDuration(double* pVal)
{
    return Ask(&IKIVXMLVideoSource::get_audioDuration, pVal);
}

// ---- Properties

HRESULT CKIVXMLMultiVideoSource::get_CompressedVideo(VARIANT_BOOL* pVal)
{
    return Ask(&IKIVVideoSource::get_CompressedVideo, pVal);
}

// Nothing can be drawn into a compressed frame.
HRESULT CKIVXMLMultiVideoSource::put_CompressedVideo(VARIANT_BOOL newVal)
{
    // Refuses whatever value is asked for, and also when the subtitles are separate streams and
    // would not be drawn.
    if (!main_ || !video_overlays_.IsEmpty() || sub_pictures_.GetCount() > 0)
        return S_FALSE;
    return main_->put_CompressedVideo(newVal);
}

HRESULT CKIVXMLMultiVideoSource::get_videoFormat(IUnknown** pVal)
{
    return pVal ? Ask(&IKIVVideoSource::get_videoFormat, pVal) : S_FALSE;
}

HRESULT CKIVXMLMultiVideoSource::get_audioFormat(IUnknown** pVal)
{
    return pVal ? Ask(&IKIVVideoSource::get_audioFormat, pVal) : S_FALSE;
}

HRESULT CKIVXMLMultiVideoSource::get_SourceCanExpire(VARIANT_BOOL* pVal)
{
    // Stands as the answer when there is no main source; otherwise the main source writes its own
    // over it.
    Answer(pVal, VARIANT_TRUE);
    return main_ ? main_->get_SourceCanExpire(pVal) : S_FALSE;
}

HRESULT CKIVXMLMultiVideoSource::get_SourceReady(VARIANT_BOOL* pVal)
{
    return Ask(&IKIVVideoSource::get_SourceReady, pVal);
}

HRESULT CKIVXMLMultiVideoSource::SetAdditionalParam(BSTR ParamName, VARIANT ParamValue)
{
    // Remembered for the next OpenMain as well. The value is read as a VARIANT_BOOL without a look
    // at its type, so callers have to pass one. Without a main source, other parameters are
    // accepted but not kept.
    if (com::View(ParamName) == u"DisableAudio")
        disable_audio_ = ParamValue.boolVal != VARIANT_FALSE;
    return main_ ? main_->SetAdditionalParam(ParamName, ParamValue) : S_OK;
}

HRESULT CKIVXMLMultiVideoSource::GetAdditionalParam(BSTR ParamName, VARIANT* ParamValue)
{
    return main_ ? main_->GetAdditionalParam(ParamName, ParamValue) : S_FALSE;
}

HRESULT CKIVXMLMultiVideoSource::get_VideoFilesCache(IUnknown** ppunkVal)
{
    return AnswerObject(ppunkVal, caches_.video);
}

HRESULT CKIVXMLMultiVideoSource::put_VideoFilesCache(IUnknown* punkVal)
{
    // The sources get their caches when they are created, so a main source that is already open is
    // not changed by this.
    return caches_.Set(punkVal);
}

HRESULT CKIVXMLMultiVideoSource::get_RandomAccess(VARIANT_BOOL* pVal)
{
    return Answer(pVal, ToVariantBool(random_access_));
}

HRESULT CKIVXMLMultiVideoSource::put_RandomAccess(VARIANT_BOOL newVal)
{
    random_access_ = newVal != VARIANT_FALSE;
    if (main_)
        main_->put_RandomAccess(newVal);
    return S_OK;
}

// ---- Sub-pictures as streams: first those of the main composition, then one for each subtitle file

int32_t CKIVXMLMultiVideoSource::MainSubPictureCount() const
{
    // Stays 0 if the main source cannot answer; the subtitle files are then numbered from 0.
    int32_t count = 0;
    Ask(&IKIVXMLVideoSourceSubPicture::get_SubPictureStreamsCount, &count);
    return count;
}

HRESULT CKIVXMLMultiVideoSource::get_SeparateSubPictureTracks(VARIANT_BOOL* pVal)
{
    return Answer(pVal, ToVariantBool(separate_sub_pictures_));
}

HRESULT CKIVXMLMultiVideoSource::put_SeparateSubPictureTracks(VARIANT_BOOL newVal)
{
    // Also decides whether ReadVideo draws the subtitle files, so a subtitle is either in the
    // picture or a stream, not both.
    separate_sub_pictures_ = newVal != VARIANT_FALSE;
    if (main_)
        main_->put_SeparateSubPictureTracks(newVal);
    return S_OK;
}

HRESULT CKIVXMLMultiVideoSource::get_SubPictureStreamsCount(int32_t* Count)
{
    return Answer(Count, separate_sub_pictures_ ? MainSubPictureCount() + sub_pictures_.GetCount() : 0);
}

HRESULT CKIVXMLMultiVideoSource::get_SubPictureStreamNumber(int32_t* Index)
{
    return Answer(Index, separate_sub_pictures_ ? sub_picture_stream_ : -1);
}

HRESULT CKIVXMLMultiVideoSource::put_SubPictureStreamNumber(int32_t Index)
{
    if (!separate_sub_pictures_)
        return S_FALSE;
    // The number is kept without a check against the count. With two streams in the main
    // composition, 0 and 1 are passed on to it, and 3 means the subtitle file at index 3 - 2 = 1.
    sub_picture_stream_ = Index;
    return main_ && Index < MainSubPictureCount() ? main_->put_SubPictureStreamNumber(Index) : S_OK;
}

HRESULT CKIVXMLMultiVideoSource::get_dataFormat(IUnknown** ppunkFormat)
{
    if (!ppunkFormat || !separate_sub_pictures_)
        return S_FALSE;
    int32_t const main_count = MainSubPictureCount();
    // Being below the count also shows that there is a main source, hence no check for null.
    if (sub_picture_stream_ >= 0 && sub_picture_stream_ < main_count)
        return main_->get_dataFormat(ppunkFormat);
    return AnswerObject(ppunkFormat, sub_pictures_.DataFormat(sub_picture_stream_ - main_count));
}

HRESULT CKIVXMLMultiVideoSource::ReadData(IUnknown** ppunkData)
{
    if (!ppunkData || !separate_sub_pictures_)
        return S_FALSE;
    int32_t const main_count = MainSubPictureCount();
    if (sub_picture_stream_ >= 0 && sub_picture_stream_ < main_count)
        return main_->ReadData(ppunkData);
    // Subtitle files are asked for what shows at the time of the main picture, so they follow a
    // Seek without being moved themselves.
    double time = 0;
    get_videoCurrentTime(&time);
    return AnswerObject(ppunkData, sub_pictures_.DataAt(sub_picture_stream_ - main_count, time));
}

// ---- Audio streams: 0 is the mixed main sound, the others are the additional tracks

HRESULT CKIVXMLMultiVideoSource::get_AudioStreamsCount(int32_t* Count)
{
    // One more than the additional tracks, for the main sound.
    return Answer(Count, disable_audio_ ? 0 : static_cast<int32_t>(additional_tracks_.size()) + 1);
}

HRESULT CKIVXMLMultiVideoSource::get_AudioStreamNumber(int32_t* Index)
{
    return Answer(Index, disable_audio_ ? -1 : audio_stream_);
}

HRESULT CKIVXMLMultiVideoSource::put_AudioStreamNumber(int32_t Index)
{
    // The number of tracks is itself a valid index because 0 is the main sound: with two tracks, 0
    // to 2 can be chosen.
    if (disable_audio_ || Index < 0 || Index > std::ssize(additional_tracks_))
        return S_FALSE;
    audio_stream_ = Index;
    return S_OK;
}

}
