#pragma once

#include "platform/base/files.h"
#include "platform/dvd/film.h"
#include "platform/media/files/ffmpeg/handles.h"

namespace media::files {

// What is read: a file, or the film of a DVD.
struct Medium {
    base::Path path;
    std::shared_ptr<const dvd::Film> film;
    // A file is read as if it were only what lies between.
    int64_t begin = 0;
    int64_t end = INT64_MAX;
};
// Opens the film when the path names a DVD.
HRESULT FindFilm(int program_chain, Medium& medium);

// The bytes of a medium, as a demuxer takes them.
class Bytes {
public:
    virtual ~Bytes() = default;
    virtual int64_t Size() const = 0;
    // As many as there are at once: 0 at the end, negative for an error of the system.
    virtual int64_t Read(int64_t position, std::span<uint8_t> bytes) = 0;
};
// Nothing, and errno tells why, when the medium cannot be opened. Places that cannot be read give zeros, so that a
// demuxer finds what lies behind them.
std::unique_ptr<Bytes> OpenBytes(const Medium& medium);
// Whether the file holds a whole disc. Of a DVD's image, a demuxer would find no more than the first packs.
bool IsDiscImage(Bytes& file);
// Whether it is a photo in the kind of file that films lie in, too. A demuxer takes its tiles for films.
bool IsPhoto(Bytes& file);

// The film's streams as the disc numbers them, the pictures first.
std::vector<int> StreamsOf(const dvd::Film& film, const AVFormatContext& context);
// Adds what only the disc tells: languages, and the colours of sub-pictures.
void Describe(const dvd::Film& film, AVFormatContext& context);

// Where a film goes on amid a recording, leaves out the pictures that lean on others which are not there. The rest of
// their group becomes a whole one.
class BrokenLinks {
public:
    // Takes all pictures in the order of decoding; false for those to be left out.
    bool Take(AVPacket& picture);

private:
    int first_shown_ = 0; // by the numbers in the current group
};

}
