/*
 * Gives a demuxer the bytes of a file, of a part of it or of a DVD's film through one interface,
 * and adds what only the disc knows to the streams found. FindFilm has to come before OpenBytes,
 * which knows a DVD only by the film stored in the medium. Reads pass through layers: a source,
 * around it one that puts zeros for unreadable places, and outermost, for a part, one that shifts
 * positions.
 */
#include "medium.h"

#include "unreadable.h"

#include "platform/base/files.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstring>

namespace media::files {
namespace {

class FileBytes : public Bytes {
public:
    FileBytes(base::Descriptor file, int64_t size) : file_(std::move(file)), size_(size) { }

    int64_t Size() const override { return size_; }
    int64_t Read(int64_t position, std::span<uint8_t> bytes) override
    {
        ssize_t got;
        do
            got = pread(file_.Number(), bytes.data(), bytes.size(), position);
        while (got < 0 && errno == EINTR);
        return got < 0 ? -errno : got;
    }

private:
    base::Descriptor const file_;
    int64_t const size_;
};

class PartOfBytes : public Bytes {
public:
    // bytes_ must stay declared before size_, which asks it for its size. Where the part begins
    // behind the file's end, size_ is negative, and Size() and Read() both take that as empty.
    PartOfBytes(std::unique_ptr<Bytes> bytes, int64_t begin, int64_t end)
        : bytes_(std::move(bytes))
        , begin_(begin)
        , size_(std::min(end, bytes_->Size()) - begin)
    {
    }

    int64_t Size() const override { return std::max<int64_t>(size_, 0); }
    int64_t Read(int64_t position, std::span<uint8_t> bytes) override
    {
        int64_t const count = std::clamp<int64_t>(size_ - position, 0, std::ssize(bytes));
        return count == 0 ? 0 : bytes_->Read(begin_ + position, bytes.first(count));
    }

private:
    std::unique_ptr<Bytes> const bytes_;
    int64_t const begin_;
    int64_t const size_;
};

class FilmBytes : public Bytes {
public:
    explicit FilmBytes(std::shared_ptr<const dvd::Film> film)
        : film_(std::move(film))
        , packs_(kPacks * dvd::kSectorSize)
    {
    }

    int64_t Size() const override { return film_->PackCount() * dvd::kSectorSize; }
    int64_t Read(int64_t position, std::span<uint8_t> bytes) override
    {
        // With sectors of 2048 bytes, position 5000 loads up to 32 packs from pack 2 on: begin_ is
        // 4096, and the copy starts at offset 904. If none could be read, end_ equals begin_, so
        // that the next call tries again instead of giving old bytes.
        if (position < begin_ || position >= end_) {
            uint64_t const first = position / dvd::kSectorSize;
            begin_ = first * dvd::kSectorSize;
            end_ = begin_ + film_->Read(first, packs_) * dvd::kSectorSize;
            if (position >= end_)
                return position < Size() ? -EIO : 0;
        }
        int64_t const count = std::min<int64_t>(bytes.size(), end_ - position);
        std::memcpy(bytes.data(), &packs_[position - begin_], count);
        return count;
    }

private:
    static constexpr size_t kPacks = 32;

    std::shared_ptr<const dvd::Film> const film_;
    // Those that were read last.
    std::vector<uint8_t> packs_;
    int64_t begin_ = 0;
    int64_t end_ = 0;
};

// False when its disk has gone, though the medium is open. Of a DVD the folder may stay behind without its files.
bool IsThere(const base::Path& path)
try {
    return dvd::IsDisc(path) ? dvd::FindFilm(path).has_value() : base::ReadBeginning(path, 1).has_value();
} catch (const std::filesystem::filesystem_error&) {
    return false;
}

// A medium of which some places cannot be read, as on a scratched disc.
class PatchedBytes : public Bytes {
public:
    PatchedBytes(std::unique_ptr<Bytes> bytes, base::Path path) : bytes_(std::move(bytes)), path_(std::move(path)) { }

    int64_t Size() const override { return bytes_->Size(); }
    int64_t Read(int64_t position, std::span<uint8_t> bytes) override
    {
        if (position < bad_begin_ || position >= bad_end_) {
            // After a failure only the rest of the first sector is tried again, at 5000 the 1144
            // bytes up to 6144. Only if that fails too is the place passed over.
            int64_t got = bytes_->Read(position, bytes);
            // What lies in front of the place must not be lost with it.
            if (got < 0)
                got = bytes_->Read(position, bytes.first(std::min<size_t>(bytes.size(), kSector - position % kSector)));
            if (got >= 0 || position >= Size())
                return std::max<int64_t>(got, 0);
            PassOver(position);
        }
        auto const count = std::min<int64_t>(bytes.size(), bad_end_ - position);
        std::fill_n(bytes.data(), count, uint8_t(0));
        return count;
    }

private:
    static constexpr int64_t kSector = dvd::kSectorSize;
    // A drive may try for seconds before it gives a place up. After so many sectors each step is twice as long.
    static constexpr int kSingleSectors = 8;
    static constexpr int64_t kLongestStep = int64_t(1) << 26;

    // The first eight bad places in a row end with their sector, the ninth takes two sectors, the
    // tenth four, up to 64 MiB. A failure elsewhere than right behind the last place starts the
    // count again. Ending on a sector's start spares a try on the rest of a bad one.
    void PassOver(int64_t position)
    {
        NoteUnreadable(path_, IsThere(path_) ? Loss::Part : Loss::Unread);
        bool const goes_on = position == bad_end_;
        sectors_ = goes_on ? sectors_ + 1 : 1;
        step_ = sectors_ > kSingleSectors ? std::min(step_ * 2, kLongestStep) : kSector;
        bad_begin_ = position;
        bad_end_ = std::min<int64_t>(position - position % kSector + step_, Size());
    }

    std::unique_ptr<Bytes> const bytes_;
    base::Path const path_;
    // The last place that could not be read.
    int64_t bad_begin_ = 0;
    int64_t bad_end_ = 0;
    int sectors_ = 0; // found bad one after the other
    int64_t step_ = 0;
};

// A start code is the number of a stream, except where several share one.
int StreamId(uint8_t id)
{
    // 0xC0 becomes 0x1C0, the whole start code, which the demuxer uses as the stream's number.
    // 0x80 stays as it is, since it counts within a shared stream.
    return id >= 0xC0 ? 0x100 | id : id;
}

int FindStream(const AVFormatContext& context, int id)
{
    for (unsigned i = 0; i < context.nb_streams; i++) {
        if (context.streams[i]->id == id)
            return static_cast<int>(i);
    }
    return -1;
}

// From the first header of a kind on, which has at least eight bytes; nothing when there is none.
std::span<uint8_t> FindHeader(std::span<uint8_t> picture, uint8_t kind)
{
    uint8_t const start[] = {0, 0, 1, kind};
    auto const found = picture.subspan(std::ranges::search(picture, start).begin() - picture.begin());
    // Without a match the rest is empty. A header cut short counts as none, so that callers may
    // read up to index 7 unchecked.
    return found.size() >= 8 ? found : std::span<uint8_t>();
}

// As a decoder reads it: sixteen times red, green and blue in two digits each.
std::string PaletteText(const std::array<uint32_t, 16>& palette)
{
    std::string text = "palette: ";
    for (uint32_t const color : palette) {
        // Light is black at 16, and the differences for red and blue are none at 128: 0xEB8080
        // gives 254.9 in each channel, so ffffff. Some colours land outside 0 to 255 and would
        // need more than two digits unless clamped.
        double const light = 1.164 * (int(color >> 16 & 0xFF) - 16);
        double const red = int(color >> 8 & 0xFF) - 128, blue = int(color & 0xFF) - 128;
        char digits[16];
        auto const channel = [](double value) {
            return static_cast<unsigned>(std::lround(std::clamp(value, 0.0, 255.0)));
        };
        snprintf(digits, sizeof digits, "%02x%02x%02x, ", channel(light + 1.596 * red),
            channel(light - 0.813 * red - 0.392 * blue), channel(light + 2.017 * blue));
        text += digits;
    }
    return text + "\n";
}

}

HRESULT FindFilm(int program_chain, Medium& medium)
try {
    if (!dvd::IsDisc(medium.path))
        return S_OK;
    medium.film = dvd::Film::Open(medium.path, program_chain);
    if (!medium.film)
        return kFileNotReadable;
    return medium.film->IsScrambled() ? kFileScrambled : S_OK;
} catch (const std::filesystem::filesystem_error&) {
    NoteUnreadable(medium.path, Loss::Unread);
    return kFileNotReadable;
}

std::unique_ptr<Bytes> OpenBytes(const Medium& medium)
{
    if (medium.film)
        return std::make_unique<PatchedBytes>(std::make_unique<FilmBytes>(medium.film), medium.path);
    uintmax_t size = 0;
    base::Descriptor file = base::OpenFile(medium.path, size);
    if (!file)
        return nullptr;
    auto bytes = std::make_unique<PatchedBytes>(
        std::make_unique<FileBytes>(std::move(file), static_cast<int64_t>(size)), medium.path);
    if (medium.begin == 0 && medium.end >= bytes->Size())
        return bytes;
    // The part goes outermost, so that the layer below still counts sectors from the start of the
    // file.
    return std::make_unique<PartOfBytes>(std::move(bytes), medium.begin, medium.end);
}

bool IsDiscImage(Bytes& file)
{
    // Volumes are described from the 17th sector on, in the ISO 9660 format or in UDF.
    constexpr int64_t kFirstDescriptor = 16 * dvd::kSectorSize;
    // Zeros stay where the file is too short, and they match neither name.
    std::array<uint8_t, 6> descriptor{};
    file.Read(kFirstDescriptor, descriptor);
    std::string_view const format(reinterpret_cast<const char*>(&descriptor[1]), 5);
    return format == "CD001" || format == "BEA01";
}

bool IsPhoto(Bytes& file)
{
    constexpr std::string_view kBrands[] = {"heic", "heix", "heim", "heis", "mif1", "avif"};
    std::array<uint8_t, 12> header{};
    file.Read(0, header);
    // The first four bytes are a length. Only the main brand counts: ftypheic is a photo, ftypisom
    // is not.
    std::string_view const type(reinterpret_cast<const char*>(&header[4]), 8);
    return type.starts_with("ftyp") && std::ranges::count(kBrands, type.substr(4)) > 0;
}

std::vector<int> StreamsOf(const dvd::Film& film, const AVFormatContext& context)
{
    constexpr int kPictures = 0x1E0;
    std::vector<int> streams = {FindStream(context, kPictures)};
    for (auto* tracks : {&film.Audio(), &film.Subpictures()}) {
        for (auto& track : *tracks)
            streams.push_back(FindStream(context, StreamId(track.id)));
    }
    // Tracks that the demuxer has not found drop out, so an index here is not that of a track on
    // the disc.
    std::erase(streams, -1);
    return streams;
}

void Describe(const dvd::Film& film, AVFormatContext& context)
{
    for (auto* tracks : {&film.Audio(), &film.Subpictures()}) {
        for (auto& track : *tracks) {
            int const stream = FindStream(context, StreamId(track.id));
            // Two letters in one number: 0x656E is en, and 0 sets nothing.
            char const language[] = {static_cast<char>(track.language >> 8), static_cast<char>(track.language), 0};
            if (stream >= 0 && track.language)
                av_dict_set(&context.streams[stream]->metadata, "language", language, 0);
        }
    }
    std::string const palette = PaletteText(film.Palette());
    for (auto& track : film.Subpictures()) {
        int const stream = FindStream(context, StreamId(track.id));
        if (stream < 0)
            continue;
        auto& parameters = *context.streams[stream]->codecpar;
        av_freep(&parameters.extradata);
        // Goes to 0 with the old data, so that both still agree if the allocation fails and this
        // throws.
        parameters.extradata_size = 0;
        parameters.extradata = static_cast<uint8_t*>(av_mallocz(palette.size() + AV_INPUT_BUFFER_PADDING_SIZE));
        if (!parameters.extradata)
            throw std::bad_alloc();
        std::ranges::copy(palette, parameters.extradata);
        parameters.extradata_size = static_cast<int>(palette.size());
    }
}

bool BrokenLinks::Take(AVPacket& picture)
{
    constexpr uint8_t kPicture = 0x00, kGroup = 0xB8, kIsClosed = 0x40, kBrokenLink = 0x20;
    // The headers are changed in place, but packets may share their data. This can move it, so
    // bytes is taken afterwards.
    if (av_packet_make_writable(&picture) < 0)
        throw std::bad_alloc();
    std::span const bytes(picture.data, static_cast<size_t>(picture.size));
    auto header = FindHeader(bytes, kPicture);
    if (header.empty())
        return true;
    int const shown = header[4] << 2 | header[5] >> 6;
    if (auto const group = FindHeader(bytes.first(bytes.size() - header.size()), kGroup); !group.empty()) {
        // A group's first picture in decoding needs no other. If it is shown as number 2 after a
        // broken link, 0 and 1 lean on the group before and have to go. The value holds until the
        // next group header.
        first_shown_ = group[7] & kBrokenLink ? shown : 0;
        if (first_shown_ > 0)
            group[7] ^= kBrokenLink | kIsClosed;
        // Its decoder has less to do before it is shown.
        if (picture.dts != AV_NOPTS_VALUE)
            picture.dts += first_shown_ * picture.duration;
    }
    if (first_shown_ == 0)
        return true;
    // Each of two fields has the number.
    int const number = shown - first_shown_;
    // With first_shown_ 2, pictures decoded as 2 0 1 5 3 4 become 0 -2 -1 3 1 2, and the two
    // negative ones are left out. The search goes on behind each header for a second field's. The
    // lower six bits of the second byte belong to other values and stay.
    for (; !header.empty(); header = FindHeader(header.subspan(4), kPicture)) {
        header[4] = static_cast<uint8_t>(number >> 2);
        header[5] = static_cast<uint8_t>((header[5] & 0x3F) | (number & 3) << 6);
    }
    return number >= 0;
}

}
