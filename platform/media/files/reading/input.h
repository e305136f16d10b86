#pragma once

#include "medium.h"
#include "recordings.h"
#include "unreadable.h"

#include <functional>
#include <string_view>
#include <vector>

namespace media::files {

// Told how far the opening has come, in percent; answers whether to go on.
using Progress = std::function<bool(int percent)>;

struct Track {
    int stream;
    double end; // ms from the file's beginning
};
struct Tracks {
    std::vector<Track> video;
    std::vector<Track> audio;
    std::vector<Track> data;
};

struct FileClock {
    double beginning = 0; // what it shows there, ms
    Recordings recordings;
};

// An open file or film that gives packets. Nothing but the file itself is ever opened, whatever it may refer to.
class Input {
public:
    Input() = default;
    Input(const Input&) = delete;

    HRESULT Open(const Medium& medium);
    // Reads no more than the header.
    HRESULT OpenContainer(const Medium& medium);
    // Finds the tracks and how long they are; a file that does not say so is read to its end.
    HRESULT FindTracks(const Progress& progress);

    const std::vector<Track>& Video() const { return tracks_.video; }
    const std::vector<Track>& Audio() const { return tracks_.audio; }
    const std::vector<Track>& Data() const { return tracks_.data; }
    const FileClock& Clock() const { return clock_; }
    // As another input of the file found it.
    void SetClock(const FileClock& clock) { clock_ = clock; }
    // Recordings often begin amid pictures that refer to earlier ones. Then everything begins with the first whole one,
    // and only its decoder knows which that is.
    bool BeginsAmidPictures();
    void BeginWith(double first_picture);
    // The file is shorter than its header says.
    bool IsCutOff() const { return is_cut_off_; }
    // There is, or was, more in the file than its tracks give.
    bool BreaksOff() const { return is_cut_off_ || clock_.recordings.HasMore() || source_.end != Medium().end; }
    // It has pictures or sound, but only of kinds without a decoder.
    bool LosesPictures() const { return tracks_.video.empty() && HasUndecodable(AVMEDIA_TYPE_VIDEO); }
    bool LosesSound() const { return tracks_.audio.empty() && HasUndecodable(AVMEDIA_TYPE_AUDIO); }
    // How long the last picture stays, besides its own length.
    double StillAtEnd() const { return source_.film ? source_.film->StillAtEnd() * 1000.0 / dvd::kTicksPerSecond : 0; }

    // The tracks end where they say, although the last packet may hold more.
    bool CutsLastPacket() const;
    bool IsRecording() const;

    const Medium& Source() const { return source_; }
    const base::Path& Path() const { return source_.path; }
    bool IsFilm() const { return source_.film != nullptr; }
    bool IsMp4() const { return std::string_view(context_->iformat->name).starts_with("mov"); }
    bool IsAvi() const { return context_->iformat->name == std::string_view("avi"); }
    // Every picture says when it is shown, not only when it is decoded.
    bool HasTimeStamps() const { return IsMp4(); }

    AVFormatContext& Context() const { return *context_; }
    AVStream& Stream(int index) const { return *context_->streams[index]; }
    // Time stamps of a stream in milliseconds from the file's beginning.
    double ToMs(int64_t stamp, int stream) const;
    // How long a picture is shown where it does not say so itself, ms.
    double UsualLength(int stream) const;

    // When the key frames are shown, or a little later, of files with an index of them all; nothing for others. Moves
    // to some other place.
    std::vector<double> KeyFrames(int stream);

    // Only packets of these streams are read from now on.
    void Select(const std::vector<int>& streams);
    // S_FALSE at the end.
    HRESULT Read(AVPacket& packet);
    // Nothing at the end.
    PacketHandle ReadNext();
    // Remembers that some of the pictures are missing or wrong.
    void NoteDamage() const { NoteUnreadable(source_.path); }
    // To a place from which the stream can be decoded by the file's own word, before that time if there is one; or to
    // any picture.
    void Seek(int stream, double ms, bool any_picture = false);

private:
    struct Close {
        void operator()(AVFormatContext* context) const { avformat_close_input(&context); }
    };

    HRESULT Probe(const Medium& medium, bool far);
    void MakeContext();
    bool LacksPictureSize() const;
    bool HasUndecodable(AVMediaType type) const;
    bool IsShown(AVPacket& packet);
    void AddTracks();
    double KeyFramesAhead(int stream, const std::vector<double>& decoding_times);

    Medium source_;
    BrokenLinks broken_links_;
    std::unique_ptr<Bytes> bytes_;
    int64_t position_ = 0;
    BytesHandle reading_; // lets FFmpeg read them; stands before the context, which uses it until it is closed
    std::unique_ptr<AVFormatContext, Close> context_;
    std::vector<PacketHandle> blocks_; // behind the packet that was read last, and from the same one in the file
    FileClock clock_;
    bool is_cut_off_ = false;
    Tracks tracks_;
};

}
