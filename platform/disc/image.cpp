#include "image.h"

#include "platform/base/numbers.h"
#include "platform/base/text.h"

#include <algorithm>
#include <cerrno>
#include <unistd.h>

namespace disc {
namespace {

constexpr size_t kLongestLabel = 32; // bytes
constexpr size_t kLongestName = 103; // UTF-16 units

// Discs know the characters of the basic plane only.
std::u16string WithoutPairs(std::string_view text)
{
    std::u16string wide = base::ToUtf16(text);
    std::erase_if(wide, [](char16_t c) { return c >= 0xDC00 && c < 0xE000; });
    std::ranges::replace_if(
        wide, [](char16_t c) { return c < ' ' || (c >= 0xD800 && c < 0xDC00); }, u'_');
    return wide;
}

std::string LabelOnDisc(std::string_view label)
{
    std::u16string fitting = WithoutPairs(label);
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
    size_t const dot = wide.rfind(u'.');
    std::u16string end = dot != std::u16string::npos && wide.size() - dot < 20 ? wide.substr(dot) : u"";
    wide.resize(wide.size() - end.size());
    if (attempt > 1)
        end = base::ToUtf16(" " + base::ToText(int64_t(attempt))) + end;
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

bool Link(const Compilation& compilation, bool dvd_video, const base::Path& top)
{
    std::vector<base::Path> places{top};
    std::vector<bool> in_capitals{false};
    for (auto& item : compilation.Items()) {
        if (item.parent < 0)
            continue;
        in_capitals.push_back(
            dvd_video && (in_capitals[item.parent] || (item.parent == 0 && IsVideoFolder(item.name))));
        if (places[item.parent].empty() || (in_capitals[item.parent] && IsBackup(item))) {
            places.emplace_back();
            continue;
        }
        std::error_code error;
        base::Path place;
        for (int attempt = 1; place.empty() || exists(symlink_status(place, error)); attempt++) {
            std::string name = NameOnDisc(item.name, attempt);
            if (in_capitals.back())
                std::ranges::transform(name, name.begin(), [](char c) { return c >= 'a' && c <= 'z' ? c - 32 : c; });
            place = places[item.parent] / name;
        }
        if (item.folder)
            create_directory(place, error);
        else
            create_symlink(item.source, place, error);
        if (error)
            return false;
        places.push_back(place);
    }
    return true;
}

}

Image::Image(const Compilation& compilation, bool dvd_video, const std::string& label)
    : options_{"-quiet", "-f", "-input-charset", "utf-8", "-udf", "-V", LabelOnDisc(label)}
    , complete_(!content_.Location().empty() && Link(compilation, dvd_video, content_.Location()))
{
    if (dvd_video)
        options_.push_back("-dvd-video");
    else
        options_.insert(options_.end(), {"-J", "-joliet-long", "-r", "-D", "-iso-level", "3", "-allow-limited-size"});
}

std::vector<std::string> Image::Command(std::vector<std::string> more) const
{
    more.insert(more.begin(), "genisoimage");
    more.insert(more.end(), options_.begin(), options_.end());
    more.push_back(content_.Location());
    return more;
}

int32_t Image::Sectors()
{
    if (!complete_) {
        complaint_ = "No room for temporary files";
        return 0;
    }
    auto const [exit_code, output] = base::RunProgram(Command({"-print-size"}));
    // The number is the last line, after any warnings.
    std::string_view last = output;
    while (last.ends_with('\n'))
        last.remove_suffix(1);
    last.remove_prefix(last.rfind('\n') + 1);
    auto const sectors = base::ParseInt(last);
    if (exit_code == 0 && sectors)
        return *sectors;
    complaint_ = exit_code < 0 ? "genisoimage cannot be started" : output;
    return 0;
}

ImageReader::ImageReader(const Image& image, int32_t sectors)
    : sectors_(sectors)
    , program_(image.Command(), base::Process::Output::Read)
    , thread_([this] { ReadAhead(); })
{
}

void ImageReader::ReadAhead()
{
    for (;;) {
        std::string block = ReadBlock();
        bool const last = block.size() < kBlockSize;
        if (!ahead_.Push(std::move(block)) || last)
            break;
    }
    ahead_.Close();
}

std::string ImageReader::ReadBlock()
{
    std::string block(kBlockSize, '\0');
    size_t length = 0;
    while (length < kBlockSize) {
        ssize_t const got = read(program_.OutputEnd().Number(), block.data() + length, kBlockSize - length);
        if (got < 0 && errno == EINTR)
            continue;
        if (got <= 0)
            break;
        length += got;
    }
    block.resize(length);
    return block;
}

int ImageReader::Read(unsigned char* buffer, int size)
{
    if (given_ / kSectorSize >= failing_sector_)
        return -1;
    int given = 0;
    while (given < size && !at_end_) {
        if (used_ == block_.size()) {
            block_ = ahead_.Pop().value_or("");
            used_ = 0;
            at_end_ = block_.empty();
            checksums_.push_back(std::hash<std::string_view>()(block_));
        }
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
    ahead_.Close();
    program_.End();
}

bool ImageReader::Complete()
{
    return given_ == int64_t(sectors_) * kSectorSize && program_.Wait() == 0;
}

std::string ImageReader::File() const
{
    // Whatever the program opened itself is the file that it copies.
    std::error_code error;
    for (auto& open : std::filesystem::directory_iterator("/proc/" + std::to_string(program_.Id()) + "/fd", error)) {
        auto const file = read_symlink(open.path(), error);
        if (base::ReadInt(open.path().filename().native()) > STDERR_FILENO && is_regular_file(file, error))
            return file;
    }
    return {};
}

bool ImageReader::Matches(size_t number, std::string_view block) const
{
    return number < checksums_.size() && checksums_[number] == std::hash<std::string_view>()(block);
}

}
