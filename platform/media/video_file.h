#pragma once
// Media files: one object reads, another writes.

#include "data.h"
#include "formats.h"
#include "frame_transform.h"
#include "losses.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// What a reader or writer may answer besides the common results.
inline constexpr HRESULT kFileNotFound = Failure(0x80040301);
inline constexpr HRESULT kFileNotReadable = Failure(0x80040302);
inline constexpr HRESULT kFileTypeUnknown = Failure(0x80040303);
inline constexpr HRESULT kOpeningCancelled = Failure(0x80040304);
// A DVD that only licensed players can show.
inline constexpr HRESULT kFileScrambled = Failure(0x80040305);
// Its files have to be taken out first.
inline constexpr HRESULT kFileIsDiscImage = Failure(0x80040306);
inline constexpr HRESULT kFileNotWritable = Failure(0x80040401);
inline constexpr HRESULT kDiskFull = Failure(0x80040402);
inline constexpr HRESULT kFormatNotSupported = Failure(0x80040403);
inline constexpr HRESULT kFileTypeNotSupported = Failure(0x80040404);
inline constexpr HRESULT kEncodingFailed = Failure(0x80040405);
inline constexpr HRESULT kAuthoringFailed = Failure(0x80040406);

enum class SeekMode : int32_t {
    Exact = 0,
    // To the key frame before.
    KeyFrameBefore = 1,
    NearestKeyFrame = 2,
};

// How the text of a sub-picture track is drawn.
struct SubPictureLook {
    bool top = false;
    int32_t color = 0xFFFFFF;
    int32_t alpha = 255;
    std::string font = "Arial";
    double font_size = 0;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strikeout = false;

    bool operator==(const SubPictureLook&) const = default;
};

// While a file opens: (ID, Percent, Cancel by reference), dispatch id 1. An answered Cancel makes the opening fail.
struct _IVideoFile3Events {
    static constexpr GUID Iid = "{941AABE4-4242-4CE9-BFA9-3C3C1A4C9191}"_guid;
};

// Reads a file of any kind that has pictures or sound in time, or the film of a DVD: of a title set by its IFO file, or
// the longest one by that of the disc or by its folder. Pictures and sound have positions of their own, and
// neither disturbs the other. Track numbers count from 0; -1 is none.
struct IVideoFile3 : IUnknown {
    static constexpr GUID Iid = "{3A836AA4-429F-4742-A6B6-98D579FE744F}"_guid;
    using Base = IUnknown;

    virtual HRESULT Open(std::string_view path) = 0;

    virtual int32_t VideoTracksCount() const = 0;
    virtual int32_t VideoTrackNumber() const = 0;
    virtual void SetVideoTrackNumber(int32_t track) = 0;
    virtual int32_t AudioTracksCount() const = 0;
    virtual int32_t AudioTrackNumber() const = 0;
    virtual void SetAudioTrackNumber(int32_t track) = 0;
    virtual int32_t DataTracksCount() const = 0;
    virtual void SetDataTrackNumber(int32_t track) = 0;

    // Of the selected tracks.
    virtual double VideoDuration() const = 0;
    virtual double AudioDuration() const = 0;
    virtual double DataDuration() const = 0;
    // As they lie in the file, codec, rate and bitrate included.
    virtual ComPtr<IKIVVideoFormat> VideoFormat() const = 0;
    virtual ComPtr<IKIVAudioFormat> AudioFormat() const = 0;
    virtual ComPtr<IVODUzuruFormat> DataFormat() const = 0;
    // Two letters, the first in the high byte; 0 when the file names no language.
    virtual uint16_t AudioLanguage(int32_t track) const = 0;
    virtual uint16_t DataLanguage(int32_t track) const = 0;

    // What frames and sound are delivered in; none means the file's own size and rate. Frames keep the file's frame
    // rate. Those in fields become whole ones unless the format has fields, too.
    virtual void SetOutputVideoFormat(IKIVVideoFormat* format) = 0;
    virtual void SetOutputAudioFormat(IKIVAudioFormat* format) = 0;
    // Fits the frames into the output format; its crop and resize mode may be set.
    virtual ComPtr<IKIVVideoFrameTransform> FrameTransform() const = 0;

    // 11 a DVD title, else the kind of file.
    virtual int32_t FileType() const = 0;
    // The tracks end before the whole film does: the file was copied in part, as it says itself, or goes on with a
    // recording of another kind.
    virtual bool BreaksOff() const = 0;
    // It has pictures or sound, but no track gives them, because nothing can decode their format.
    virtual bool LosesPictures() const = 0;
    virtual bool LosesSound() const = 0;
    virtual bool SeekEnabled() const = 0;
    virtual void SetSeekMode(SeekMode mode) = 0;
    virtual HRESULT Seek(double ms) = 0;
    virtual HRESULT SkipVideo(double ms) = 0;
    virtual HRESULT SkipAudio(double ms) = 0;
    // Leaves out the next pictures for as long as `is_over` says so of the time in which they are shown, but never the
    // last one. They cost no more than their decoding.
    virtual HRESULT PassPictures(const std::function<bool(double begin, double end)>& is_over) = 0;
    // When the next unread frame or sample plays.
    virtual double VideoPosition() const = 0;
    virtual double AudioPosition() const = 0;

    // Each gives nothing at the end. Sound comes in blocks of at most the time asked for.
    virtual HRESULT ReadVideo(ComPtr<IVODUzuruData>& frame) = 0;
    virtual HRESULT ReadAudio(double ms, ComPtr<IKIVAudioData>& block) = 0;
    // What the data track shows at a time, as a frame that is transparent elsewhere; often nothing.
    virtual HRESULT ReadData(double ms, ComPtr<IVODUzuruData>& data) = 0;

    // Hands out frames as they lie in the file.
    virtual void SetCompressedVideo(bool value) = 0;
    virtual void SetDrawSubPictures(bool value) = 0;
    virtual void SetSubPictureLook(int32_t track, const SubPictureLook& look) = 0;
    // How many threads decode pictures, 0 for as many as the machine has processors. More threads take more memory.
    virtual void SetDecoderThreads(int32_t threads) = 0;
    // The bytes that a decoder needs for each picture of the selected track; 0 without one.
    virtual int64_t DecodedSize() = 0;
    // Where decoding can begin: when the key frames of the selected track are shown. Nothing when the file does not
    // say; then they usually lie close together.
    virtual std::vector<double> KeyFrames() = 0;
    // Whether several readers may work on the file at once.
    virtual bool CanBeReadInParallel() const = 0;
};

// The reader has it too.
struct IDVDFile3 : IUnknown {
    static constexpr GUID Iid = "{7D0E3B52-1F0C-4C6E-8E55-6B1A5E0C3F04}"_guid;
    using Base = IUnknown;

    // Opens another film of the title set, or with -1 the longest. Chains count from 1. S_FALSE when no DVD is open.
    virtual HRESULT SelectProgramChain(int32_t number) = 0;
};

// The files and DVDs of which something could not be read or decoded since the last call, each once. Readers go on
// behind such a place, with silence and the last picture in its stead, and whoever plays them may not notice.
struct IUnreadableMedia : IUnknown {
    static constexpr GUID Iid = "{5E0B7C1A-93D4-4F57-8B62-1D7A30C9E4F8}"_guid;
    using Base = IUnknown;

    virtual media::Losses Take() = 0;
};

enum class FileType : int32_t {
    // By the ending of the file's name.
    Automatic = 0,
    ProgramStream = 2,
    WindowsMedia = 3,
    QuickTime = 5,
    DvdFolder = 11,
    TransportStream = 26,
    BluRayFolder = 27,
};
// Documents and settings carry the type as a number, which may also be one that has no name here.
constexpr bool operator==(int32_t number, FileType type)
{
    return number == static_cast<int32_t>(type);
}

// Several numbers stand for the one family of QuickTime and MPEG-4 files.
constexpr bool IsQuickTimeFamily(int32_t type)
{
    return type == FileType::QuickTime || type == 14 || (type >= 20 && type <= 24);
}

// Writes a file. Everything is set first, then Open, then frames and sound about in time order, then Finish.
struct IVideoFileWriter3 : IUnknown {
    static constexpr GUID Iid = "{7D0E3B52-1F0C-4C6E-8E55-6B1A5E0C3F01}"_guid;
    using Base = IUnknown;

    virtual void SetFileType(int32_t type) = 0;
    // Frames come compressed already.
    virtual void SetCompressedVideo(bool value) = 0;
    virtual void SetVideoFormat(IKIVVideoFormat* format) = 0;
    virtual void SetAudioFormats(std::vector<ComPtr<IKIVAudioFormat>> formats) = 0;
    virtual void SetDataFormats(std::vector<ComPtr<IVODUzuruFormat>> formats) = 0;
    // An "AdditionalParam" element or the empty text: title set number and chapters of a DVD.
    virtual void SetXmlSetting(std::string_view xml) = 0;

    virtual HRESULT Open(std::string_view path) = 0;
    // A frame may be written later than it is handed over; then its failure is told by a later call or by Finish.
    virtual HRESULT WriteVideo(IVODUzuruData* frame) = 0;
    virtual HRESULT WriteAudio(int32_t track, IKIVAudioData* block) = 0;
    // A frame that is transparent where nothing is drawn, again for every frame over which it is shown.
    virtual HRESULT WriteData(int32_t track, IVODUzuruData* data) = 0;
    // Bytes that everything written so far takes once it is encoded, without what the container adds. Waits until it is
    // known, so it should not be asked for every frame.
    virtual int64_t EncodedSize() = 0;
    // Only after S_OK is the file whole. A writer that is released unfinished leaves nothing that looks whole.
    virtual HRESULT Finish() = 0;
    // From another thread: the file is given up, and a call that is under way soon ends with a failure.
    virtual void Abort() = 0;
};

// Encodes runs of frames that can be joined: each segment starts with a key frame and refers to nothing outside itself.
struct IVideoEncoder : IUnknown {
    static constexpr GUID Iid = "{7D0E3B52-1F0C-4C6E-8E55-6B1A5E0C3F02}"_guid;
    using Base = IUnknown;

    // The codec is that of the file for which the frames are, when the format names none.
    virtual HRESULT SetFormat(IKIVVideoFormat* format, int32_t file_type = 0, std::string_view path = {}) = 0;
    // Chapters may begin at these frames, counted from the segment's start and in order.
    virtual HRESULT BeginSegment(std::vector<int64_t> chapters = {}) = 0;
    // No frame ends the stream.
    virtual HRESULT Encode(IKIVUncompressedVideoFrame* frame) = 0;
    // The next finished frame, stamped from the segment's start; nothing while there is none.
    virtual ComPtr<IKIVCompressedVideoFrame> NextFrame() = 0;
    virtual void EndSegment() = 0;
    // From another thread: nobody needs the frames any more, so a call that is under way soon fails.
    virtual void Abort() = 0;
};

struct CVideoFile3 {
    static constexpr GUID Clsid = "{80EB187A-A747-4640-96BD-E5F1D47E0F91}"_guid;
    using Interface = IVideoFile3;
};
struct CUnreadableMedia {
    static constexpr GUID Clsid = "{5E0B7C1A-93D4-4F57-8B62-1D7A30C9E4F9}"_guid;
    using Interface = IUnreadableMedia;
};
struct CVideoFileWriter3 {
    static constexpr GUID Clsid = "{7D0E3B52-1F0C-4C6E-8E55-6B1A5E0C3F03}"_guid;
    using Interface = IVideoFileWriter3;
};
struct CVideoEncoder {
    static constexpr GUID Clsid = "{8B3FF096-DE58-41F0-A727-B3D8F321442F}"_guid;
    using Interface = IVideoEncoder;
};
