/*
 * Makes the image of a disc by letting genisoimage run over a temporary tree of real folders and
 * links to the files, and hands it out as a stream. Image builds that tree once and notes the
 * state of the files; each ImageReader starts the program anew. A thread of the reader moves
 * blocks from the program's output into a queue. The constructor takes the first ones out to check
 * the list of files, and Read gives them out again before it turns to the queue. Each block given
 * out leaves a checksum, with which Matches can later compare the disc.
 */
#include "image.h"

#include "platform/base/numbers.h"
#include "platform/base/reason.h"
#include "platform/base/text.h"
#include "platform/dvd/folder.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <set>
#include <stdexcept>
#include <unistd.h>

namespace disc {
namespace {

constexpr size_t kLongestLabel = 32; // bytes
constexpr size_t kLongestName = 103; // UTF-16 units

// Discs know the characters of the basic plane only.
std::u16string WithoutPairs(std::string_view text)
{
    // The second half of a pair is erased and the first becomes an underscore, so one character
    // outside the plane gives one underscore, not two.
    std::u16string wide = base::ToUtf16(text);
    std::erase_if(wide, [](char16_t c) { return c >= 0xDC00 && c < 0xE000; });
    std::ranges::replace_if(wide, [](char16_t c) { return c < ' ' || (c >= 0xD800 && c < 0xDC00); }, u'_');
    return wide;
}

std::string LabelOnDisc(std::string_view label)
{
    std::u16string fitting = WithoutPairs(label);
    // The limit is in bytes, but whole characters are dropped: 20 Cyrillic letters take 40 bytes,
    // and 16 of them stay.
    while (base::ToUtf8(fitting).size() > kLongestLabel)
        fitting.pop_back();
    return base::ToUtf8(fitting);
}

// A name that every system can read. Further attempts are for names that became the same.
std::string NameOnDisc(std::string_view name, int attempt)
{
    std::u16string wide = WithoutPairs(name);
    std::ranges::replace_if(
        wide, [](char16_t c) { return std::u16string_view(u"*/:;?\\").find(c) != std::u16string::npos; }, u'_');
    // The ending is kept apart, so that numbering and shortening touch only what stands before it:
    // film.avi becomes film 2.avi. A last dot with 19 or more units behind it begins no ending.
    size_t const dot = wide.rfind(u'.');
    std::u16string end = dot != std::u16string::npos && wide.size() - dot < 20 ? wide.substr(dot) : u"";
    wide.resize(wide.size() - end.size());
    if (attempt > 1)
        end = base::ToUtf16(" " + base::ToText(int64_t(attempt))) + end;
    // With .avi as the end, 99 units are left for the rest. The end has at most 19 units and the
    // number, so the difference stays positive.
    wide.resize(std::min(wide.size(), kLongestName - end.size()));
    return base::ToUtf8(wide + end);
}

// Players look for these folders and their files in capital letters.
bool IsVideoFolder(std::string_view name)
{
    return base::EqualIgnoringCase(name, "VIDEO_TS") || base::EqualIgnoringCase(name, "AUDIO_TS");
}

// Whoever changes the tables of a DVD folder keeps the old ones in it. Nobody needs them on the disc.
bool IsBackup(const Compilation::Item& item)
{
    return item.folder && base::EqualIgnoringCase(item.name, "BackUp");
}

// Every table of a DVD-Video disc has a copy behind its VOB files, and later files lie where they should only when that
// is whole. Gives how many had none.
size_t LinkCopiesOfTables(const base::Path& videos)
{
    size_t added = 0;
    for (auto& name : dvd::FileNames(videos)) {
        if (!dvd::TitleSetOf(name) || !name.ends_with(".IFO") || !is_symlink(videos / name))
            continue;
        base::Path const copy = videos / dvd::CopyName(name);
        // It is there for the case that the table is damaged.
        std::error_code missing;
        // A copy as long as its table is left as it is. One that is missing or has another length
        // is replaced by a link to the table's own source.
        if (auto const size = file_size(copy, missing); !missing && size == file_size(videos / name, missing))
            continue;
        // remove gives true when there was something to replace, so only copies that are new in
        // the folder are counted.
        added += !remove(copy);
        create_symlink(read_symlink(videos / name), copy);
    }
    return added;
}

// Gives the number of files and folders that will be on the disc.
size_t Link(const Compilation& compilation, bool dvd_video, const base::Path& top)
{
    // Both lists get one element for each item, the root included, so the index of a parent fits
    // them too. Skipping an item without adding to them would shift all later ones.
    std::vector<base::Path> places{top};
    std::vector<bool> in_capitals{false};
    // Some systems take names for the same that differ in capital letters only.
    std::set<base::Path> taken;
    for (auto& item : compilation.Items()) {
        if (item.parent < 0)
            continue;
        in_capitals.push_back(
            dvd_video && (in_capitals[item.parent] || (item.parent == 0 && IsVideoFolder(item.name))));
        // An empty place marks what is left out, and so passes on to everything inside a left-out
        // folder.
        if (places[item.parent].empty() || (in_capitals[item.parent] && IsBackup(item))) {
            places.emplace_back();
            continue;
        }
        const base::Path& folder = places[item.parent];
        std::string name;
        // The key contains the folder, so names clash only within one. After Film.avi, film.AVI
        // becomes film 2.AVI.
        for (int attempt = 1; name.empty() || !taken.insert(folder / base::LowerAscii(name)).second; attempt++)
            name = NameOnDisc(item.name, attempt);
        // Can make no two names equal, since they already differ regardless of case.
        if (in_capitals.back())
            std::ranges::transform(name, name.begin(), [](char c) { return c >= 'a' && c <= 'z' ? c - 32 : c; });
        base::Path const place = folder / name;
        if (item.folder)
            create_directory(place);
        else
            create_symlink(item.source, place);
        places.push_back(place);
    }
    // One key was added for each item that got a place, so this is their number.
    return taken.size();
}

}

Image::Image(Compilation compilation, bool dvd_video, const std::string& label)
    : compilation_(std::move(compilation))
    , label_(LabelOnDisc(label))
    , options_{"-quiet", "-f", "-input-charset", "utf-8", "-udf", "-V", label_}
{
    // Noted before the links are made, in the order of the items, as Change compares them by
    // index.
    for (auto& item : compilation_.Items())
        versions_.push_back(VersionOf(item));
    if (folder_.Location().empty())
        throw std::runtime_error("There is no place for temporary files");
    create_directory(Links());
    entries_ = Link(compilation_, dvd_video, Links());
    if (base::Path const videos = Links() / "VIDEO_TS"; dvd_video && exists(videos)) {
        entries_ += LinkCopiesOfTables(videos);
        faults_ = dvd::FindGaps(videos);
        if (faults_.empty())
            faults_ = dvd::FindOverlongFiles(videos);
        places_ = dvd::PlacesOnDisc(videos);
        // A table and its copy may be the same file, but each has its own place on the disc.
        options_.insert(options_.end(), {"-dvd-video", "-no-cache-inodes"});
    } else {
        // Without -D, folders that lie very deep could be moved into an extra one, and the number
        // of entries would not agree with Entries any more.
        options_.insert(options_.end(), {"-J", "-joliet-long", "-r", "-D", "-iso-level", "3", "-allow-limited-size"});
    }
}

std::string Image::Misplacement(const Contents& contents) const
{
    auto const place_of = [&](const std::string& name) {
        auto const entry = contents.entries.find("/VIDEO_TS/" + name);
        return entry == contents.entries.end() ? 0 : uint64_t(entry->second);
    };
    // The tables count from the manager file: if that begins at sector 300, a place of 40 means
    // sector 340. A file that is not on the disc counts as sector 0.
    for (auto& [name, place] : places_) {
        if (place_of(name) != place_of(dvd::kManagerFileName) + place)
            return name + ": players would not find it, for the disc's tables expect it in another place";
    }
    return {};
}

Image::Version Image::VersionOf(const Compilation::Item& item)
{
    if (item.folder)
        return {};
    // For a file that has gone these calls give special values instead of throwing, so it differs
    // from the version noted while it was there.
    std::error_code gone;
    return {file_size(item.source, gone), last_write_time(item.source, gone)};
}

std::vector<std::string> Image::Command() const
{
    std::vector<std::string> command = options_;
    command.insert(command.begin(), "genisoimage");
    command.push_back(Links());
    return command;
}

std::string Image::Change() const
{
    auto const& items = compilation_.Items();
    for (size_t i = 0; i < items.size(); i++) {
        if (VersionOf(items[i]) != versions_[i])
            return items[i].source.string() + ": changed while it was written";
    }
    return {};
}

// The thread is the last member, so the program and the queue exist before it starts, and it is
// joined before they are destroyed.
ImageReader::ImageReader(const Image& image)
    : image_(image)
    , program_(image.Command(), base::Process::Output::Read, {},
          base::Descriptor(open(image.MessageFile().c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600)))
    , thread_([this] { ReadAhead(); })
{
    Contents const contents = ReadContents([this](uint64_t place, size_t size) { return LookAhead(place, size); });
    is_whole_ = contents.entries.size() == image.Entries();
    misplacement_ = image.Misplacement(contents);
    // Complaint uses both results above, so they have to be set first. With a complaint the number
    // of sectors stays 0.
    if (Complaint().empty())
        sectors_ = contents.sectors;
}

std::string ImageReader::Complaint() const
{
    if (!image_.Faults().empty())
        return image_.Faults().front();
    if (!program_.Started())
        return "genisoimage cannot be started: " + base::ReasonOf(program_.StartError());
    // It goes on without a file or folder that it cannot read or store, and says so in many ways.
    if (is_whole_ && !BrokeOff())
        return misplacement_;
    std::string const messages = base::ReadFile(image_.MessageFile()).value_or("");
    return messages.empty() ? "genisoimage made no whole image" : messages;
}

void ImageReader::ReadAhead()
try {
    for (;;) {
        std::string block = ReadBlock();
        // A short block is the last one. If the image ends exactly with a full block, an empty one
        // follows.
        bool const last = block.size() < kBlockSize;
        if (!ahead_.Push(std::move(block)) || last)
            break;
    }
    ahead_.Close();
} catch (...) {
    // An exception that left the thread would terminate the whole process.
    ahead_.Close(std::current_exception());
}

std::string ImageReader::ReadBlock()
{
    std::string block(kBlockSize, '\0');
    // A failed read gives an empty block, which counts as the end of the image.
    block.resize(base::ReadUpTo(program_.OutputEnd(), block.data(), kBlockSize).value_or(0));
    return block;
}

std::string ImageReader::LookAhead(uint64_t place, size_t size)
{
    std::string bytes;
    for (size_t number = place / kBlockSize; bytes.size() < size; number++) {
        // Blocks are found by their number in the image, which works only as long as NextBlock has
        // taken none away.
        while (begun_.size() <= number) {
            auto block = ahead_.Pop();
            if (!block)
                return bytes;
            begun_.push_back(std::move(*block));
        }
        // Only the first block is entered in the middle: place 70000 is byte 4464 of block 1. The
        // limit keeps append from throwing when a short last block ends before that.
        size_t const start = std::min<size_t>(bytes.empty() ? place % kBlockSize : 0, begun_[number].size());
        bytes.append(begun_[number], start, size - bytes.size());
    }
    return bytes;
}

void ImageReader::NextBlock()
{
    if (begun_.empty()) {
        block_ = ahead_.Pop().value_or("");
    } else {
        block_ = std::move(begun_.front());
        begun_.pop_front();
    }
    used_ = 0;
    at_end_ = block_.empty();
    // The empty block at the end gets no checksum, so there are as many as blocks with content.
    if (!at_end_)
        checksums_.push_back(std::hash<std::string_view>()(block_));
}

int ImageReader::Read(unsigned char* buffer, int size)
{
    // Looked at only when a call begins: with sector 100, calls fail once 204800 bytes were given.
    if (given_ / kSectorSize >= failing_sector_)
        return -1;
    int given = 0;
    while (given < size && !at_end_) {
        // Also true at the very start, when both are 0, and so fetches the first block.
        if (used_ == block_.size())
            NextBlock();
        size_t const piece = std::min<size_t>(size - given, block_.size() - used_);
        std::copy_n(block_.data() + used_, piece, buffer + given);
        used_ += piece;
        given += piece;
    }
    given_ += given;
    return given;
}

void ImageReader::Stop()
{
    // The thread may be busy with the queue or with the program's output, so both are ended before
    // its destructor waits for it.
    ahead_.Close();
    program_.End();
}

bool ImageReader::Complete()
{
    if (!WasRead() || used_ < block_.size())
        return false;
    // The image has to end just where its descriptor says, so the next block must be empty. Only
    // then is the program waited for, as one with output left might not end.
    NextBlock();
    return at_end_ && program_.Wait() == 0 && Complaint().empty() && image_.Change().empty();
}

std::string ImageReader::File() const
{
    // Whatever the program opened itself is the file that it copies.
    std::error_code error;
    for (auto& open : std::filesystem::directory_iterator("/proc/" + std::to_string(program_.Id()) + "/fd", error)) {
        auto const file = read_symlink(open.path(), error);
        // The first three descriptors were given to the program at its start. The system shows the
        // file a link led to, so this is the source and not the temporary name.
        if (base::ReadInt(open.path().filename().native()) > STDERR_FILENO && is_regular_file(file, error))
            return file;
    }
    return {};
}

bool ImageReader::Matches(size_t number, std::string_view block) const
{
    // The caller has to cut the disc into blocks of kBlockSize, as they were read. A number beyond
    // the last block read matches nothing.
    return number < checksums_.size() && checksums_[number] == std::hash<std::string_view>()(block);
}

}
