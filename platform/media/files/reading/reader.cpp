/*
 * Serves a video file or a DVD's film to COM callers as tracks of pictures, sound and
 * sub-pictures. Opening finds the film, opens the input, finds its tracks and then makes one
 * source for pictures and one for sound, each with a position of its own; sub-pictures are opened
 * when first needed. Reads run through Guarded, and those of pictures and sound also through
 * Noted, which records the path of what failed. Settings that are handed on to the picture or
 * sound source last only as long as the open file.
 */
#include "classes.h"

#include "audio_reader.h"
#include "formats.h"
#include "other_pictures.h"
#include "picture_source.h"
#include "sub_pictures.h"
#include "unreadable.h"

#include "platform/com/events.h"
#include "platform/com/results.h"
#include "platform/media/video_file.h"

#include <cmath>
#include <map>
#include <new>

extern "C" {
#include <libavutil/imgutils.h>
}

namespace media::files {
namespace {

constexpr DISPID kProgressEvent = 1;
// Stands for no track and for no stream alike; PictureSource refuses to read from a negative
// stream.
constexpr int32_t kNone = -1;

// Callers get over a file that is damaged, and go on without what it lacks. Want of memory is none of the file's faults
// and must not look like one: it is thrown on.
template <class Action>
HRESULT Guarded(const Action& action)
{
    HRESULT const result = com::Guarded(action);
    if (result == E_OUTOFMEMORY)
        throw std::bad_alloc();
    return result;
}

class VideoFile : public com::Object<IVideoFile3, IDVDFile3, com::EventSource<_IVideoFile3Events>> {
public:
    HRESULT Open(std::string_view path) override
    {
        // Closed first, so that a path that cannot be opened leaves nothing open.
        // SelectProgramChain goes straight to the other Open, which keeps the present film until
        // the new one is found.
        Close();
        return Open({base::Path(path), nullptr}, dvd::Film::kWholeFilm);
    }
    HRESULT SelectProgramChain(int32_t number) override
    {
        // Only a DVD has program chains. Asking for the one that is already open keeps the readers
        // and their positions.
        if (!medium_.film)
            return S_FALSE;
        return input_ && number == program_chain_ ? S_OK : Open(medium_, number);
    }

    int32_t VideoTracksCount() const override { return Count(&Input::Video); }
    int32_t VideoTrackNumber() const override { return video_track_; }
    void SetVideoTrackNumber(int32_t track) override
    {
        // A number that does not exist becomes kNone, and the source then gets a stream of -1.
        video_track_ = Existing(&Input::Video, track);
        if (pictures_)
            pictures_->SetStream(StreamOf(&Input::Video, video_track_));
    }
    int32_t AudioTracksCount() const override { return Count(&Input::Audio); }
    int32_t AudioTrackNumber() const override { return audio_track_; }
    void SetAudioTrackNumber(int32_t track) override
    {
        // Set before the call below, because AudioDuration goes by audio_track_. HUGE_VAL sets no
        // end to the sound.
        audio_track_ = Existing(&Input::Audio, track);
        if (sound_)
            sound_->SetTrack(
                StreamOf(&Input::Audio, audio_track_), input_->CutsLastPacket() ? AudioDuration() : HUGE_VAL);
    }
    int32_t DataTracksCount() const override { return Count(&Input::Data); }
    void SetDataTrackNumber(int32_t track) override
    {
        track = Existing(&Input::Data, track);
        // Sub-pictures belong to one track, so another choice drops them, and SubPictureAt opens
        // the new track when it is next asked.
        if (track != data_track_)
            sub_pictures_.reset();
        data_track_ = track;
    }

    double VideoDuration() const override { return EndOf(&Input::Video, video_track_); }
    double AudioDuration() const override { return EndOf(&Input::Audio, audio_track_); }
    double DataDuration() const override { return EndOf(&Input::Data, data_track_); }

    ComPtr<IKIVVideoFormat> VideoFormat() const override
    {
        return video_track_ == kNone ? nullptr
                                     : VideoFormatOf(input_->Context(), StreamOf(&Input::Video, video_track_));
    }
    ComPtr<IKIVAudioFormat> AudioFormat() const override
    {
        return audio_track_ == kNone ? nullptr
                                     : AudioFormatOf(input_->Context(), StreamOf(&Input::Audio, audio_track_));
    }
    ComPtr<IVODUzuruFormat> DataFormat() const override
    {
        // The format is derived from that of the film's pictures, so there is none without a video
        // track.
        if (data_track_ == kNone || video_track_ == kNone)
            return nullptr;
        // They are frames like the film's, but no codec's.
        auto const format = com::Create<CKIVVideoFormat>();
        format->Assign(VideoFormat().Get());
        format->SetFccHandler(0);
        format->SetInternalCodecType(kNoCodec);
        return format;
    }
    uint16_t AudioLanguage(int32_t track) const override { return LanguageOf(&Input::Audio, track); }
    uint16_t DataLanguage(int32_t track) const override { return LanguageOf(&Input::Data, track); }

    void SetOutputVideoFormat(IKIVVideoFormat* format) override
    {
        fits_frames_ = format != nullptr;
        // Fields are kept when no format is set or when the format has fields itself. Only a
        // format of whole frames lets them go.
        keeps_fields_ = !format || format->Interlace() != kWholeFrames;
        transform_->SetFormat(format);
    }
    void SetOutputAudioFormat(IKIVAudioFormat* format) override
    {
        // This reaches only the sound that is open now. Set it again after each opening, unlike
        // the video format, which transform_ keeps.
        if (sound_)
            sound_->SetFormat(format);
    }
    ComPtr<IKIVVideoFrameTransform> FrameTransform() const override { return transform_; }

    int32_t FileType() const override
    {
        if (!input_)
            return 0;
        return medium_.film ? static_cast<int32_t>(FileType::DvdFolder) : FileTypeOf(input_->Context());
    }
    bool BreaksOff() const override { return input_ && input_->BreaksOff(); }
    bool LosesPictures() const override { return input_ && input_->LosesPictures(); }
    bool LosesSound() const override { return input_ && input_->LosesSound(); }
    bool SeekEnabled() const override { return input_ != nullptr; }
    void SetSeekMode(SeekMode mode) override { seek_mode_ = mode; }

    HRESULT Seek(double ms) override
    {
        // A closed file gives E_FAIL, a time that is not finite E_INVALIDARG. Times before the
        // start are moved to 0.
        if (!input_ || !std::isfinite(ms))
            return input_ ? E_INVALIDARG : E_FAIL;
        pictures_->Seek(std::max(ms, 0.0), seek_mode_);
        sound_->Seek(std::max(ms, 0.0));
        return S_OK;
    }
    HRESULT SkipVideo(double ms) override
    {
        // Written this way round so that NaN is refused together with negative numbers.
        if (!input_ || !(ms >= 0))
            return input_ ? E_INVALIDARG : E_FAIL;
        // Exact whatever the seek mode is, as a skip counts from the present position: 40 ms from
        // 1000 leads to 1040.
        pictures_->Seek(VideoPosition() + ms, SeekMode::Exact);
        return S_OK;
    }
    HRESULT SkipAudio(double ms) override
    {
        if (!input_ || !(ms >= 0))
            return input_ ? E_INVALIDARG : E_FAIL;
        sound_->Seek(sound_->Position() + ms);
        return S_OK;
    }
    HRESULT PassPictures(const std::function<bool(double begin, double end)>& is_over) override
    {
        return pictures_ ? Guarded([&] { return pictures_->Pass(is_over); }) : E_FAIL;
    }
    double VideoPosition() const override
    {
        double position = 0;
        // Asking may open the decoder and carry out a seek that is still waiting. What is thrown
        // meanwhile ends in Guarded and leaves 0, except for want of memory.
        if (pictures_)
            Guarded([&] { return position = pictures_->Position(), S_OK; });
        return position;
    }
    double AudioPosition() const override { return sound_ ? sound_->Position() : 0; }

    HRESULT ReadVideo(ComPtr<IVODUzuruData>& frame) override
    {
        frame.Reset();
        // Returned without Noted: a track that was not chosen says nothing against the file.
        if (video_track_ == kNone)
            return E_FAIL;
        return Noted(Guarded([&] { return ReadPicture(frame); }));
    }
    HRESULT ReadAudio(double ms, ComPtr<IKIVAudioData>& block) override
    {
        block.Reset();
        if (audio_track_ == kNone)
            return E_FAIL;
        return Noted(Guarded([&] { return sound_->Read(ms, block); }));
    }
    HRESULT ReadData(double ms, ComPtr<IVODUzuruData>& data) override
    {
        data.Reset();
        // Having no sub-pictures is no failure, so the caller gets S_OK and no data, as for a time
        // at which none is shown.
        if (data_track_ == kNone || video_track_ == kNone)
            return S_OK;
        return Guarded([&] {
            ComPtr<IKIVUncompressedVideoFrame> shown;
            HRESULT const result = SubPictureAt(ms, shown);
            if (shown) {
                // The time stamp goes on a duplicate, which leaves the frame that sub_pictures_
                // gave out as it was.
                data = shown->Duplicate();
                data->SetTimeStamp(ms);
            }
            return result;
        });
    }

    void SetCompressedVideo(bool value) override
    {
        if (pictures_)
            pictures_->SetCompressed(value);
    }
    void SetDrawSubPictures(bool value) override { draws_sub_pictures_ = value; }
    void SetSubPictureLook(int32_t track, const SubPictureLook& look) override
    {
        // A track without an entry gets a default look here, so setting the default changes
        // nothing. Another look needs the sub-pictures opened anew, since they take it in Open.
        if (looks_[track] == look)
            return;
        looks_[track] = look;
        sub_pictures_.reset();
    }
    void SetDecoderThreads(int32_t threads) override
    {
        if (pictures_)
            pictures_->SetDecoderThreads(threads);
    }
    int64_t DecodedSize() override
    {
        if (video_track_ == kNone)
            return 0;
        auto const& pictures = *input_->Stream(StreamOf(&Input::Video, video_track_)).codecpar;
        // When the stream does not tell its pixel format, 4:2:0 with 8 bits is assumed. Rows are
        // counted without padding: 1920 by 1080 then takes 3,110,400 bytes.
        auto const format = pictures.format == AV_PIX_FMT_NONE ? AV_PIX_FMT_YUV420P : AVPixelFormat(pictures.format);
        return av_image_get_buffer_size(format, pictures.width, pictures.height, 1);
    }
    std::vector<double> KeyFrames() override { return pictures_ ? pictures_->KeyFrames() : std::vector<double>(); }
    bool CanBeReadInParallel() const override { return input_ != nullptr; }

private:
    using Tracks = const std::vector<Track>& (Input::*)() const;

    // A DVD without such a film changes nothing.
    HRESULT Open(Medium medium, int32_t program_chain)
    {
        // The film is looked for with the local medium, and members change only after it is found.
        // Close must not come earlier, or a wrong number would end the film that is playing.
        if (HRESULT const found = Guarded([&] { return FindFilm(program_chain, medium); }); Failed(found))
            return found;
        Close();
        medium_ = std::move(medium);
        program_chain_ = program_chain;
        HRESULT const result = Guarded([&] { return OpenInput(); });
        // A file of an unknown type and an opening that the user cancelled are not noted as
        // unreadable.
        if (result != kFileTypeUnknown && result != kOpeningCancelled)
            Noted(result);
        if (Failed(result))
            Close();
        return result;
    }

    // What fails here is missing wherever the file is played.
    HRESULT Noted(HRESULT result) const
    {
        if (Failed(result))
            NoteUnreadable(medium_.path);
        return result;
    }

    HRESULT OpenInput()
    {
        input_ = std::make_unique<Input>();
        if (HRESULT const result = input_->Open(medium_); Failed(result))
            return result;
        // The end goes into medium_, not just into this input, because sound and sub-pictures are
        // opened from medium_ later and must get the same one.
        if (auto const end = FindOtherPictures(*input_)) {
            medium_.end = *end;
            if (HRESULT const result = input_->Open(medium_); Failed(result))
                return result;
        }
        HRESULT const result = input_->FindTracks([this](int percent) {
            VARIANT_BOOL cancel = VARIANT_FALSE;
            // A listener can set `cancel` through the reference; whatever it sets other than
            // VARIANT_FALSE makes the answer false.
            Fire(kProgressEvent, {com::Variant::Int(0), com::Variant::Int(percent), com::Variant::BoolByRef(&cancel)});
            return cancel == VARIANT_FALSE;
        });
        if (Failed(result))
            return result;
        if (input_->BeginsAmidPictures()) {
            // A reader for the moment, with one thread, tells when the first picture is shown.
            // This is settled before the sound is given the input's clock, and the reader is gone
            // before the lasting source is made.
            VideoReader pictures(*input_, input_->Video()[0].stream);
            if (HRESULT const opened = pictures.Open(1); Failed(opened))
                return opened;
            input_->BeginWith(pictures.Position());
        }
        pictures_ = std::make_unique<PictureSource>(*input_);
        sound_ = std::make_unique<AudioReader>(medium_, input_->Clock());
        // Track 0 of each kind is chosen if there is one. Sub-pictures stay off, as Close has set
        // their track to kNone.
        SetVideoTrackNumber(0);
        SetAudioTrackNumber(0);
        return S_OK;
    }

    void Close()
    {
        // The picture source holds a reference to the input, so the input goes last. The output
        // video format, the seek mode and the wish for drawn sub-pictures outlast the file.
        video_track_ = audio_track_ = data_track_ = kNone;
        pictures_.reset();
        sound_.reset();
        sub_pictures_.reset();
        looks_.clear();
        input_.reset();
    }

    HRESULT ReadPicture(ComPtr<IVODUzuruData>& picture)
    {
        IKIVVideoFrameTransform* const format = fits_frames_ ? transform_.Get() : nullptr;
        // With nothing to draw, the source fits the picture into the format while converting it,
        // which is the cheaper way. Otherwise it is read in full size, drawn over and fitted last.
        if (!draws_sub_pictures_ || data_track_ == kNone)
            return pictures_->Read(format, keeps_fields_, picture);

        // Sub-pictures have the size of the film.
        HRESULT const result = pictures_->Read(nullptr, keeps_fields_, picture);
        auto const frame = picture.As<IKIVUncompressedVideoFrame>();
        // Compressed pictures and the end of the track give no frame here and are passed on as
        // they came.
        if (Failed(result) || !frame)
            return result;
        ComPtr<IKIVUncompressedVideoFrame> shown;
        if (HRESULT const drawn = SubPictureAt(frame->TimeStamp(), shown); Failed(drawn))
            return drawn;
        // `picture` and `frame` are the same object, so without a format the blended picture is
        // already in place.
        if (shown)
            BlendOver(*shown, *frame);
        if (format)
            picture = format->Transform(frame.Get());
        // When fitting gives nothing, this code makes the surrounding Guarded throw
        // std::bad_alloc, and the file is not noted as unreadable.
        return picture ? S_OK : E_OUTOFMEMORY;
    }

    HRESULT SubPictureAt(double ms, ComPtr<IKIVUncompressedVideoFrame>& shown)
    {
        if (!sub_pictures_) {
            // Held in a local until Open succeeds, so that after a failure the next call tries
            // again instead of using a half-opened track.
            auto track = std::make_unique<SubPictures>(
                StreamOf(&Input::Data, data_track_), StreamOf(&Input::Video, video_track_));
            if (HRESULT const result = track->Open(medium_, input_->Clock(), looks_[data_track_]); Failed(result))
                return result;
            sub_pictures_ = std::move(track);
        }
        shown = sub_pictures_->At(ms);
        return S_OK;
    }

    // The member pointer picks the list of pictures, sound or data, so one set of helpers serves
    // all three. Without an input the count is 0, and then no track number exists.
    int32_t Count(Tracks tracks) const { return input_ ? static_cast<int32_t>((*input_.*tracks)().size()) : 0; }
    int32_t Existing(Tracks tracks, int32_t track) const { return track >= 0 && track < Count(tracks) ? track : kNone; }
    int StreamOf(Tracks tracks, int32_t track) const
    {
        // Track numbers count within their kind, streams within the file: if the sound lies in
        // streams 1 and 2, audio track 1 is stream 2.
        return Existing(tracks, track) == kNone ? kNone : (*input_.*tracks)()[track].stream;
    }
    double EndOf(Tracks tracks, int32_t track) const
    {
        return Existing(tracks, track) == kNone ? 0 : (*input_.*tracks)()[track].end;
    }
    uint16_t LanguageOf(Tracks tracks, int32_t track) const
    {
        int const stream = StreamOf(tracks, track);
        return stream == kNone ? 0 : files::LanguageOf(input_->Stream(stream));
    }

    Medium medium_;
    int32_t program_chain_ = dvd::Film::kWholeFilm;
    // Declared before pictures_, and therefore destroyed after it.
    std::unique_ptr<Input> input_; // that of the pictures
    std::unique_ptr<PictureSource> pictures_;
    std::unique_ptr<AudioReader> sound_;
    std::unique_ptr<SubPictures> sub_pictures_;
    std::map<int32_t, SubPictureLook> looks_;
    bool draws_sub_pictures_ = false;
    // A track other than kNone means that input_ is set: Existing finds none without it, and Close
    // resets all three. The methods that check only the track rely on this.
    int32_t video_track_ = kNone;
    int32_t audio_track_ = kNone;
    int32_t data_track_ = kNone;
    SeekMode seek_mode_ = SeekMode::Exact;
    ComPtr<IKIVVideoFrameTransform> const transform_ = com::Create<CKIVVideoFrameTransform>();
    bool fits_frames_ = false;
    bool keeps_fields_ = true;
};

}

com::ServedClass ReaderClass()
{
    // VideoFile lies in the unnamed namespace, so other code gets it through this class id and the
    // interfaces.
    return com::Serve<VideoFile>(CVideoFile3::Clsid, "CVideoFile3");
}

}
