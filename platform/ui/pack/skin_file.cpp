/*
 * Packs a skin into one string and takes it apart again. Write notes each picture's PNG size in
 * the sections, then joins text, a zero byte and the PNG data, and Sealed adds the sum. Read
 * checks the sum first, then cuts parts off the front of a single view, so its steps must follow
 * the order in which Write laid them down.
 */
#include "skin_file.h"

#include "platform/base/numbers.h"
#include "platform/graphics/files/files.h"

namespace ui {
namespace {

constexpr char kPictures[] = "PICTURES"; // the sizes of the picture files, by index
constexpr size_t kLongestText = 1 << 17;
constexpr int64_t kMostPixels = 1 << 22;

std::string Sum(std::string_view content)
{
    // This is 64-bit FNV-1a. Without the cast below, a negative char would change the upper bits
    // too.
    uint64_t sum = 0xCBF29CE484222325u;
    for (char byte : content)
        sum = (sum ^ static_cast<uint8_t>(byte)) * 0x100000001B3u;
    std::string bytes;
    // Lowest byte first, whatever the byte order of the machine.
    for (size_t i = 0; i < SkinFile::kSumLength; i++)
        bytes += static_cast<char>(sum >> 8 * i);
    return bytes;
}

std::optional<std::string_view> Take(std::string_view& file, size_t length)
{
    if (length > file.size())
        return std::nullopt;
    std::string_view const part = file.substr(0, length);
    file.remove_prefix(length);
    return part;
}

// Takes the picture's pixels off those that the file may still have.
std::optional<TBitmap> ReadPicture(std::string_view png, int64_t& most_pixels)
{
    TBitmap picture;
    auto const make = [&](graphics::Size size) -> graphics::PixelTarget {
        // The count runs on from picture to picture: one of 2048 by 2048 uses up all 4194304. It
        // is checked before SetSize, so a picture over the limit gets no memory here.
        most_pixels -= int64_t(size.width) * size.height;
        if (most_pixels < 0)
            return {};
        picture.SetSize(size.width, size.height);
        return picture.Target();
    };
    if (!png.empty() && !graphics::ReadPng(png, make))
        return std::nullopt;
    graphics::Premultiply(picture.Target());
    return picture;
}

}

std::optional<SkinFile> SkinFile::Read(std::string_view file)
{
    // A file shorter than the sum gives 0 instead of wrapping round, and its few bytes then cannot
    // equal the eight of a sum.
    size_t const length = std::max(file.size(), kSumLength) - kSumLength;
    if (Sum(file.substr(0, length)) != file.substr(length))
        return std::nullopt;
    file = file.substr(0, length);

    // Without a zero byte, find gives npos, which Take refuses as longer than the file.
    auto const text = Take(file, file.find('\0'));
    if (!text || text->size() > kLongestText)
        return std::nullopt;
    file.remove_prefix(1);

    SkinFile skin{TIniFile::Parse(*text), {}};
    int64_t most_pixels = kMostPixels;
    for (const auto& [index, size] : skin.sections.Section(kPictures)) {
        auto const png = Take(file, base::ReadInt(size));
        auto picture = png ? ReadPicture(*png, most_pixels) : std::nullopt;
        if (!picture)
            return std::nullopt;
        skin.pictures.push_back(std::move(*picture));
    }
    return skin;
}

std::string SkinFile::Write(TIniFile sections, const std::vector<TBitmap>& pictures)
{
    std::string files;
    for (size_t i = 0; i < pictures.size(); i++) {
        std::vector<uint8_t> const png = pictures[i].EncodePng();
        // Has to happen before ToText below, or Read would not know where each picture ends.
        sections.WriteInteger(kPictures, std::to_string(i), static_cast<int>(png.size()));
        files.append(png.begin(), png.end());
    }
    return Sealed(sections.ToText() + '\0' + files);
}

std::string SkinFile::Sealed(std::string content)
{
    return content + Sum(content);
}

}
