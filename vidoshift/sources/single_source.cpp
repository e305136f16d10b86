/*
 * Plays a list of items one after the other as one stream of pictures and one of sound, with times
 * in milliseconds. Opening probes the files, takes over the composition and builds the list that
 * does the reading. Pictures and sound have a cursor each, made of an item's index, a time within
 * it and a discontinuity flag, so either can be read ahead of the other. A read fetches data at
 * its cursor, stamps it with the composition's time and then moves the cursor on. Reopening swaps
 * effects while the list stays open.
 */
#include "single_source.h"

#include "vidoshift/answer.h"
#include "vidoshift/silent_audio.h"
#include "vidoshift/video_files_cache.h"

#include "platform/com/server.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace vidoshift {
namespace {

// A shorter piece of sound is not worth reading; its time goes to the next item.
constexpr double kShortestSound = 1.001;
// A format that says less does not say how many frames it has.
constexpr double kLowestFrameRate = 0.001;

bool SameFormat(const IKIVAudioFormat& a, const IKIVAudioFormat& b)
{
    auto const fields = [](const IKIVAudioFormat& format) {
        return std::tuple(format.SampleRate(), format.Channels(), format.SampleSize(), format.ChannelMask());
    };
    return fields(a) == fields(b);
}

// Compares start times, so UpdateStartTimes must have run on both lists. Lists without a
// difference pass too.
bool DifferOnlyInTransforms(const CVideoSourceSettingArray& a, const CVideoSourceSettingArray& b)
{
    if (a.GetCount() != b.GetCount())
        return false;
    for (int i = 0; i < a.GetCount(); i++) {
        if (std::abs(a.GetItem(i)->start - b.GetItem(i)->start) > 0.001 ||
            !a.GetItem(i)->DiffersOnlyInTransforms(*b.GetItem(i)))
            return false;
    }
    return true;
}

Composition ReadComposition(BSTR text)
{
    CXMLReader document;
    document.LoadXml(com::ToUtf8(text));
    return ReadSingleSourceXml(document);
}

// The rest of the class takes item 0 and dereferences both formats without asking again, so
// whatever is opened must pass here first.
bool IsPlayable(const Composition& composition)
{
    return composition.settings.GetCount() > 0 && composition.video_format && composition.audio_format;
}

}

// ---- Opening

HRESULT CKIVXMLSingleVideoSource::Open(BSTR XMLString)
{
    return OpenComposition(ReadComposition(XMLString));
}

HRESULT CKIVXMLSingleVideoSource::OpenComposition(Composition composition)
{
    // Close clears the flag, but a caller sets it before opening, so it is carried across.
    bool const disable_audio = disable_audio_;
    Close();
    disable_audio_ = disable_audio;

    if (!IsPlayable(composition))
        return S_FALSE;
    if (!HasMediaServers())
        return REGDB_E_CLASSNOTREG;
    // Probing works on the local composition. If it fails or is cancelled, the source stays closed
    // and empty.
    if (HRESULT const probed = Probe(composition, *composition.video_format); probed != S_OK)
        return probed;
    composition_ = std::move(composition);

    CVideoSourceSettingArray& settings = composition_.settings;
    seek_enabled_ = settings.SeekEnabled();
    length_ = settings.UpdateStartTimes();
    // An item of practically no length at the front is passed over: with a duration of 0 both
    // cursors start at item 1, otherwise at item 0. Both start with a discontinuity.
    bool const first_is_empty = settings.GetItem(0)->duration < 0.001;
    video_ = audio_ = {first_is_empty ? 1 : 0, 0, true};

    SetTransforms(composition_.video_transforms, composition_.audio_transforms);
    converter_ = com::Create<CKIVVideoFrameTransform>();
    if (!converter_)
        return S_FALSE;
    converter_->SetFormat(composition_.video_format.Get());
    // Set last, since reads, skips and Seek go by this flag; a failure before this point leaves
    // them refused.
    opened_ = list_.Build(settings, composition_.video_format.Get(), composition_.audio_format.Get(), base_source_);
    return opened_ ? S_OK : S_FALSE;
}

// Used by opening and reopening alike. The files cache is made on first need and outlives Close,
// so a later probe works with the same one. The event's second argument refers to a local
// variable: a listener that sets it to true cancels the probing.
HRESULT CKIVXMLSingleVideoSource::Probe(Composition& composition, const IKIVVideoFormat& destination)
{
    composition.settings.SetUse(disable_audio_, base_source_);
    if (!video_files_)
        video_files_ = com::Make<CKIVVideoFilesCache>();
    return composition.settings.ProbeFiles(*video_files_, destination, [this](int32_t percent, bool& cancel) {
        VARIANT_BOOL answer = ToVariantBool(cancel);
        Fire(_IKIVXMLVideoSourceEvents::kParsingVideoFile,
            {com::Variant::Int(percent), com::Variant::BoolByRef(&answer)});
        cancel = answer != VARIANT_FALSE;
    });
}

// The sample buffer exists just when there are sound effects. It is made anew here, so samples
// that waited in the former one are gone; whoever calls this in the middle of playing must also
// flag a discontinuity on the sound cursor.
void CKIVXMLSingleVideoSource::SetTransforms(const std::string& video, const std::string& audio)
{
    video_transforms_ = MakeImageTransforms(video);
    audio_transforms_ = MakeAudioTransforms(audio);
    transformed_ = audio_transforms_ ? com::Create<CKIVAudioBuffer>() : nullptr;
}

// Settings such as the files cache, the seek mode and the base source flag are kept for the next
// opening; the flag that disables sound is not.
HRESULT CKIVXMLSingleVideoSource::Close()
{
    opened_ = false;
    composition_ = {};
    length_ = 0;
    SetTransforms({}, {});
    converter_.Reset();
    disable_audio_ = false;
    return S_OK;
}

HRESULT CKIVXMLSingleVideoSource::Reopen(BSTR XMLString)
{
    return ReopenComposition(ReadComposition(XMLString));
}

// Only what changes pictures and sound may differ; then everything that is open stays open.
HRESULT CKIVXMLSingleVideoSource::ReopenComposition(Composition changed)
{
    // The new document is probed against the format that is already open. Until all checks have
    // passed nothing of the open composition is touched, so a refusal leaves it playing as before.
    if (!opened_ || !IsPlayable(changed))
        return S_FALSE;
    if (HRESULT const probed = Probe(changed, *composition_.video_format); probed != S_OK)
        return probed;
    // Must come before the comparison below, which looks at start times.
    changed.settings.UpdateStartTimes();
    if (!media::SameFormat(*changed.video_format, *composition_.video_format) ||
        !SameFormat(*changed.audio_format, *composition_.audio_format) ||
        !DifferOnlyInTransforms(changed.settings, composition_.settings))
        return S_FALSE;

    // The lists were just found to have the same items in the same order, so an index means the
    // same item in both. Items whose effects did not change are left alone.
    for (int i = 0; i < changed.settings.GetCount(); i++) {
        const std::string* const transforms = changed.settings.GetItem(i)->VideoTransforms();
        if (transforms && *transforms != *composition_.settings.GetItem(i)->VideoTransforms())
            list_.SetItemVideoTransforms(i, *transforms);
    }
    if (changed.video_transforms != composition_.video_transforms ||
        changed.audio_transforms != composition_.audio_transforms) {
        SetTransforms(changed.video_transforms, changed.audio_transforms);
        // Sound may have been read further than it was handed out. If the cursor is at 2800 and
        // the reading ahead at 3000, the 200 ms between were in the old buffer; the flag makes
        // ReadTransformed go back to 2800 and read them again.
        audio_.discontinuity = true;
    }
    composition_ = std::move(changed);
    return S_OK;
}

// ---- Reading

HRESULT CKIVXMLSingleVideoSource::ReadVideo(IUnknown** pVideo)
{
    if (!opened_ || !pVideo)
        return S_FALSE;
    *pVideo = nullptr;
    ComPtr<IVODUzuruData> frame;
    if (list_.CompressedVideo())
        return ReadCompressedFrame(frame) ? AnswerObject(pVideo, frame) : S_FALSE;
    // Past the last item the answer is S_OK without a picture, which tells the end from a failure.
    if (!composition_.settings.GetItem(video_.index))
        return S_OK;

    // A failure here or in FinishFrame leaves the cursor where it was.
    if (!list_.ReadVideo(video_.index, video_.time, frame))
        return S_FALSE;
    frame = FinishFrame(frame);
    return frame ? AnswerObject(pVideo, frame) : S_FALSE;
}

// Gives nothing at the end.
bool CKIVXMLSingleVideoSource::ReadCompressedFrame(ComPtr<IVODUzuruData>& frame)
{
    const CVideoSourceSettingArray& settings = composition_.settings;
    while (settings.GetItem(video_.index)) {
        bool const is_next_item = std::exchange(passed_item_, video_.index) != video_.index;
        // The exchange stands first because the right side of || may be skipped: the flag has to
        // be cleared even when the item is new as well, or the next frame would start the stream
        // over once more.
        if (std::exchange(video_.discontinuity, false) || is_next_item)
            passed_start_ = StreamStart(media::CodecOf(*composition_.video_format));
        if (!list_.ReadVideo(video_.index, video_.time, frame))
            return false;
        if (!frame) {
            // A file may have less than it said.
            video_ = {video_.index + 1, 0, true};
            continue;
        }
        auto const picture = frame.As<IKIVCompressedVideoFrame>();
        // Frames refused at the start of a stream are dropped, and the cursor does not move for
        // them.
        if (picture && !passed_start_.Take(*picture))
            continue;
        // Its own time counts, for frames come in the order in which they are decoded.
        frame->SetTimeStamp(settings.GetItem(video_.index)->start + frame->TimeStamp());
        // A frame that states no duration moves the cursor to the next line of the frame rate's
        // grid.
        settings.Advance(video_, frame->Duration() > 0 ? frame->Duration() : TimeToNextFrame(settings.TimeOf(video_)));
        return true;
    }
    frame.Reset();
    return true;
}

// Applies the effects of the whole composition, then converts to its format, so the effects get
// the picture as the item delivered it. The time is taken before the cursor advances, and stamps
// from the item are replaced.
ComPtr<IVODUzuruData> CKIVXMLSingleVideoSource::FinishFrame(const ComPtr<IVODUzuruData>& frame)
{
    double const time = composition_.settings.TimeOf(video_);
    auto picture = frame.As<IKIVUncompressedVideoFrame>();
    picture = converter_->Transform(ApplyTransforms(video_transforms_, time, picture).Get());
    if (!picture)
        return nullptr;

    double const duration = TimeToNextFrame(time);
    picture->SetTimeStamp(time);
    picture->SetDuration(duration);
    picture->SetDiscontinuity(std::exchange(video_.discontinuity, false));
    composition_.settings.Advance(video_, duration);
    return picture;
}

// Up to the next line of the frame rate's grid; from just before a line, to the one after it.
double CKIVXMLSingleVideoSource::TimeToNextFrame(double time) const
{
    double const wanted = composition_.video_format->FrameRate();
    // Without a usable rate 25 counts, which makes frames of 40 ms.
    double const rate = wanted >= kLowestFrameRate ? wanted : 25;
    // At 25 frames per second and time 50, floor(1.25) + 1 is 2, so the next line is at 80 and the
    // result is 30.
    double const next = (std::floor(rate * time / 1000) + 1) * 1000 / rate;
    // At time 79.8 the line at 80 is just 0.2 away; a whole 40 is given instead of a frame that
    // lasts next to nothing.
    return next - time < 0.5 ? 1000 / rate : next - time;
}

HRESULT CKIVXMLSingleVideoSource::ReadAudio(double Time, IUnknown** pAudio)
{
    if (!opened_ || !pAudio)
        return S_FALSE;
    *pAudio = nullptr;
    // Written with a negation so that a NaN is refused too.
    if (!(Time > 0.5))
        return S_FALSE;
    // May move the cursor to a later item, so the stamp below must be taken after it.
    double const length = FindSound(audio_, Time);
    if (length == 0)
        return S_OK;

    auto const audio = audio_transforms_ ? ReadTransformed(length) : ReadItem(audio_, length);
    if (!audio)
        return S_FALSE;
    audio->SetTimeStamp(composition_.settings.TimeOf(audio_));
    audio->SetDiscontinuity(std::exchange(audio_.discontinuity, false));
    // Advances by what was really delivered, which may differ from the length asked for.
    composition_.settings.Advance(audio_, audio->Duration());
    return AnswerObject(pAudio, audio);
}

// How much of the next item to read, at most; 0 at the end. The cursor leaves an item that has next to nothing left.
double CKIVXMLSingleVideoSource::FindSound(Cursor& cursor, double most) const
{
    const CVideoSourceSettingArray& settings = composition_.settings;
    // What was left is carried over, so the composition's time does not jump: with 0.4 left the
    // next item begins at -0.4, and a cursor 5 beyond the end begins it at 5.
    while (settings.GetItem(cursor.index) && settings.RemainingTime(cursor) < kShortestSound)
        cursor = {cursor.index + 1, -settings.RemainingTime(cursor), cursor.discontinuity};
    if (!settings.GetItem(cursor.index))
        return 0;

    double const remaining = settings.RemainingTime(cursor);
    double const length = std::min(most, remaining);
    // Leaves enough at the item's end to be read on its own.
    double const rest = remaining - length;
    // With 100 asked for and 100.5 remaining, the rest of 0.5 would be too short to read. The
    // piece is cut to 98.999, which leaves 1.501. A rest of up to 0.1 is given up, and a short
    // piece is not cut.
    return rest > 0.1 && rest < kShortestSound && length > 2 * kShortestSound ? length - kShortestSound : length;
}

// Does not move the cursor; callers advance it by the duration of what they get. Nothing means
// failure.
ComPtr<IKIVAudioData> CKIVXMLSingleVideoSource::ReadItem(const Cursor& cursor, double length)
{
    ComPtr<IKIVAudioData> audio;
    return list_.ReadAudio(cursor.index, cursor.time, length, audio) ? audio : nullptr;
}

// Effects may hold sound back and hand it over later, so the items are read as far ahead as it takes.
ComPtr<IKIVAudioData> CKIVXMLSingleVideoSource::ReadTransformed(double length)
{
    // After a jump the reading ahead starts again from the cursor, and samples from the old place
    // are dropped. ReadAudio clears the flag once it has succeeded, so a failed read starts over
    // in the same way.
    if (audio_.discontinuity) {
        read_ahead_ = audio_;
        transformed_->Clear();
        audio_transforms_->Seek(composition_.settings.TimeOf(audio_));
    }
    const IKIVAudioFormat& format = *composition_.audio_format;
    // At least one sample, so that a very short length still yields sound and the cursor moves.
    int32_t const samples = std::max(media::WholeSamples(GetSampleRate(format), length), 1);
    while (transformed_->SampleCount() < samples) {
        ComPtr<IKIVAudioData> piece;
        // This cursor is separate from the one that stamps the output and may already be in a
        // later item.
        if (double const next = FindSound(read_ahead_, length); next > 0) {
            auto const audio = ReadItem(read_ahead_, next);
            if (!audio)
                return nullptr;
            composition_.settings.Advance(read_ahead_, audio->Duration());
            piece = audio_transforms_->Transform(audio.Get());
        } else {
            // At the end of the items the effects first hand over what they held back. Once they
            // have nothing more, silence fills exactly the missing samples, which ends the loop.
            piece = audio_transforms_->Finish();
            if (!piece)
                piece = MakeSilence(format, samples - transformed_->SampleCount());
        }
        if (piece && Failed(transformed_->Append(piece.Get())))
            return nullptr;
    }
    // Samples beyond the block stay in the buffer for the next call.
    return transformed_->Take(samples);
}

// Moves on from the cursor without reading. A negative step or a NaN is refused; the next frame is
// marked as a discontinuity.
HRESULT CKIVXMLSingleVideoSource::SkipVideo(double nVal)
{
    if (!opened_ || !(nVal >= 0))
        return S_FALSE;
    composition_.settings.Advance(video_, nVal);
    video_.discontinuity = true;
    return S_OK;
}

HRESULT CKIVXMLSingleVideoSource::SkipAudio(double nVal)
{
    if (!opened_ || !(nVal >= 0))
        return S_FALSE;
    composition_.settings.Advance(audio_, nVal);
    audio_.discontinuity = true;
    return S_OK;
}

HRESULT CKIVXMLSingleVideoSource::Seek(double nVal)
{
    // Refuses a NaN as well as a time beyond the end.
    if (!opened_ || !(nVal <= length_))
        return S_FALSE;
    Cursor place = composition_.settings.ItemAt(nVal);
    if (place.index < 0)
        return S_FALSE;
    // The time that the list returns is the one that counts, and both cursors take it, so pictures
    // and sound go on from the same place.
    place.time = list_.SeekItem(place.index, place.time);
    video_ = audio_ = place;
    return S_OK;
}

// Moves the picture cursor alone and does not ask the list to seek; the sound stays where it is.
HRESULT CKIVXMLSingleVideoSource::SeekVideo(double dTime)
{
    video_ = composition_.settings.ItemAt(dTime);
    return S_OK;
}

HRESULT CKIVXMLSingleVideoSource::SeekAudio(double dTime)
{
    audio_ = composition_.settings.ItemAt(dTime);
    return S_OK;
}

// Reads at the picture cursor without moving it. To get what belongs to a frame, call this before
// ReadVideo, which advances the cursor. While closed the answer is an empty object.
HRESULT CKIVXMLSingleVideoSource::ReadData(IUnknown** ppunkData)
{
    if (!ppunkData)
        return S_FALSE;
    ComPtr<IVODUzuruData> data;
    if (opened_ && list_.ReadSubPicture(video_.index, video_.time, data) && data)
        data->SetTimeStamp(composition_.settings.TimeOf(video_));
    return AnswerObject(ppunkData, data);
}

// ---- Properties

HRESULT CKIVXMLSingleVideoSource::get_SeekEnabled(VARIANT_BOOL* pVal)
{
    return Answer(pVal, ToVariantBool(seek_enabled_));
}

HRESULT CKIVXMLSingleVideoSource::get_SeekMode(int32_t* pVal)
{
    return Answer(pVal, static_cast<int32_t>(list_.GetSeekMode()));
}

HRESULT CKIVXMLSingleVideoSource::put_SeekMode(int32_t newVal)
{
    // A number outside 0 to 2 leaves the mode as it was.
    if (newVal < 0 || newVal > 2)
        return S_FALSE;
    list_.SetSeekMode(static_cast<SeekMode>(newVal));
    return S_OK;
}

HRESULT CKIVXMLSingleVideoSource::get_CompressedVideo(VARIANT_BOOL* pVal)
{
    return Answer(pVal, ToVariantBool(list_.CompressedVideo()));
}

// Passing compressed frames through depends on the items and rules out effects on the whole
// picture, since those work on uncompressed pictures. Where the items have subtitles, separate
// tracks must be switched on first. A refusal leaves the mode unchanged.
HRESULT CKIVXMLSingleVideoSource::put_CompressedVideo(VARIANT_BOOL newVal)
{
    PassThrough const found = composition_.settings.GetPassThrough();
    bool const possible =
        found == PassThrough::Yes || (found == PassThrough::WithSubPictures && list_.SeparateSubPictureTracks());
    if (!opened_ || !possible || video_transforms_)
        return S_FALSE;
    list_.SetCompressedVideo(newVal != VARIANT_FALSE);
    return S_OK;
}

// Callers get a copy, so changing it does not change the open composition.
HRESULT CKIVXMLSingleVideoSource::get_videoFormat(IUnknown** pVal)
{
    if (pVal)
        AnswerObject(pVal, media::Copy(composition_.video_format));
    return S_OK;
}

HRESULT CKIVXMLSingleVideoSource::get_audioFormat(IUnknown** pVal)
{
    if (pVal)
        AnswerObject(pVal, media::Copy(composition_.audio_format));
    return S_OK;
}

HRESULT CKIVXMLSingleVideoSource::get_videoCurrentTime(double* pVal)
{
    if (!opened_ || video_.index < 0)
        return Refuse(pVal);
    const CVideoSourceSettingArray& settings = composition_.settings;
    // After the last item there is no cursor time to compute, so the full length is given. The
    // sound's counterpart below refuses there instead.
    return Answer(pVal, settings.GetItem(video_.index) ? settings.TimeOf(video_) : length_);
}

HRESULT CKIVXMLSingleVideoSource::get_audioCurrentTime(double* pVal)
{
    if (!opened_ || !composition_.settings.GetItem(audio_.index))
        return Refuse(pVal);
    return Answer(pVal, composition_.settings.TimeOf(audio_));
}

HRESULT CKIVXMLSingleVideoSource::get_SourceCanExpire(VARIANT_BOOL* pVal)
{
    return Answer(pVal, VARIANT_TRUE);
}

HRESULT CKIVXMLSingleVideoSource::get_SourceReady(VARIANT_BOOL* pVal)
{
    return Answer(pVal, ToVariantBool(opened_));
}

// Both flags are handed to the items when files are probed, so a change takes effect with the next
// opening or reopening. Unknown names are accepted and ignored.
HRESULT CKIVXMLSingleVideoSource::SetAdditionalParam(BSTR ParamName, VARIANT ParamValue)
{
    std::string const name = com::ToUtf8(ParamName);
    if (name == "DisableAudio")
        disable_audio_ = ParamValue.boolVal != VARIANT_FALSE;
    else if (name == "BaseSource")
        base_source_ = ParamValue.boolVal != VARIANT_FALSE;
    return S_OK;
}

HRESULT CKIVXMLSingleVideoSource::GetAdditionalParam(BSTR, VARIANT*)
{
    return S_OK;
}

// Pictures and sound share one length, computed at opening; it is 0 after Close.
HRESULT CKIVXMLSingleVideoSource::get_videoDuration(double* pVal)
{
    return Answer(pVal, length_);
}

HRESULT CKIVXMLSingleVideoSource::get_audioDuration(double* pVal)
{
    return Answer(pVal, length_);
}

HRESULT CKIVXMLSingleVideoSource::get_VideoFilesCache(IUnknown** ppunkVal)
{
    return AnswerObject(ppunkVal, video_files_);
}

HRESULT CKIVXMLSingleVideoSource::put_VideoFilesCache(IUnknown* punkVal)
{
    // The list has to accept the cache first. If the object also offers the interface for video
    // files, probing uses it from now on; if not, probing keeps the one it has.
    if (list_.SetFilesCache(punkVal) != S_OK)
        return S_FALSE;
    if (auto const video_files = com::Query<IKIVVideoFilesCache>(punkVal))
        video_files_ = video_files;
    return S_OK;
}

HRESULT CKIVXMLSingleVideoSource::get_RandomAccess(VARIANT_BOOL* pVal)
{
    return Answer(pVal, ToVariantBool(random_access_));
}

HRESULT CKIVXMLSingleVideoSource::put_RandomAccess(VARIANT_BOOL newVal)
{
    random_access_ = newVal != VARIANT_FALSE;
    list_.SetRandomAccess(random_access_);
    return S_OK;
}

HRESULT CKIVXMLSingleVideoSource::get_SeparateSubPictureTracks(VARIANT_BOOL* pVal)
{
    return Answer(pVal, ToVariantBool(list_.SeparateSubPictureTracks()));
}

HRESULT CKIVXMLSingleVideoSource::put_SeparateSubPictureTracks(VARIANT_BOOL newVal)
{
    list_.SetSeparateSubPictureTracks(newVal != VARIANT_FALSE);
    return S_OK;
}

HRESULT CKIVXMLSingleVideoSource::get_SubPictureStreamsCount(int32_t* Count)
{
    return Answer(Count, static_cast<int32_t>(composition_.settings.SubPictureFormats().size()));
}

HRESULT CKIVXMLSingleVideoSource::get_SubPictureStreamNumber(int32_t* Index)
{
    return Answer(Index, sub_picture_stream_);
}

// Any number is stored; get_dataFormat checks it against the formats there are.
HRESULT CKIVXMLSingleVideoSource::put_SubPictureStreamNumber(int32_t Index)
{
    sub_picture_stream_ = Index;
    return S_OK;
}

// The answer is S_FALSE also with a format; callers look at the format alone.
HRESULT CKIVXMLSingleVideoSource::get_dataFormat(IUnknown** ppunkFormat)
{
    const std::vector<ComPtr<IUnknown>>& formats = composition_.settings.SubPictureFormats();
    // A number outside the list gives an empty format.
    bool const known = sub_picture_stream_ >= 0 && sub_picture_stream_ < std::ssize(formats);
    AnswerObject(ppunkFormat, known ? formats[sub_picture_stream_] : nullptr);
    return S_FALSE;
}

}
