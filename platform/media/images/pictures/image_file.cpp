#include "image_file.h"

#include "other.h"

#include "platform/base/files.h"
#include "platform/base/text.h"
#include "platform/graphics/files/files.h"
#include "platform/media/frames.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <memory>
#include <vector>

namespace images {
namespace {

constexpr uintmax_t kLargestFile = uintmax_t(1) << 30;
constexpr uintmax_t kBeginning = 1 << 16;
constexpr size_t kReadAtOnce = 1 << 17;

enum class Kind { ByName, Bmp, Jpeg, Png, Unknown };

Kind KindByName(const base::Path& path)
{
    struct {
        const char* ending;
        Kind kind;
    } constexpr kinds[] = {
        {".bmp", Kind::Bmp}, {".jpg", Kind::Jpeg}, {".jpeg", Kind::Jpeg}, {".jpe", Kind::Jpeg}, {".png", Kind::Png}};
    for (auto [ending, kind] : kinds) {
        if (base::EqualIgnoringCase(path.extension().string(), ending))
            return kind;
    }
    return Kind::Unknown;
}

std::optional<std::string> Encode(const IKIVUncompressedVideoFrame& frame, Kind kind)
{
    if (kind == Kind::Png)
        return graphics::WritePng(media::View(frame));

    // The others know no transparency: the picture comes to lie on black.
    ComPtr<IKIVUncompressedVideoFrame> const flat = frame.Duplicate().As<IKIVUncompressedVideoFrame>();
    if (!graphics::IsOpaque(media::View(frame)))
        graphics::Premultiply(media::Target(*flat));
    return kind == Kind::Jpeg ? graphics::WriteJpeg(media::View(*flat)) : graphics::WriteBmp(media::View(*flat));
}

// Empty for what is no file, or too large for a picture.
std::string ReadBeginning(const base::Path& path)
{
    std::error_code error;
    auto const size = std::filesystem::file_size(path, error);
    if (error || size > kLargestFile)
        return {};
    std::string beginning(std::min(size, kBeginning), '\0');
    std::ifstream(path, std::ios::binary).read(beginning.data(), beginning.size());
    return beginning;
}

// Films are not read to their end only to see that they are none.
std::optional<std::string> ReadPictureFile(const base::Path& path, std::string_view beginning)
{
    return graphics::IsJpeg(beginning) || graphics::IsPng(beginning) || IsOther(beginning) ? base::ReadFile(path)
                                                                                           : std::nullopt;
}

// A new picture whose shape is that of the whole photo.
graphics::PixelTarget MakeTarget(ComPtr<IKIVUncompressedVideoFrame>& picture, graphics::Size size, graphics::Size whole)
{
    picture = media::MakeFrame(size.width, size.height, whole.width, whole.height);
    return picture ? media::Target(*picture) : graphics::PixelTarget{};
}

std::optional<graphics::Size> SizeOf(std::string_view file)
{
    if (graphics::IsJpeg(file))
        return graphics::SizeOfJpeg(file);
    if (graphics::IsPng(file))
        return graphics::SizeOfPng(file);
    auto const picture = ReadOther(file);
    return picture ? std::optional(graphics::Size{picture->Width(), picture->Height()}) : std::nullopt;
}

std::optional<graphics::Size> ReadSizeOf(const base::Path& path)
{
    std::string const beginning = ReadBeginning(path);
    // The headers of most photos lie within it.
    auto const size = graphics::IsJpeg(beginning) ? graphics::SizeOfJpeg(beginning) : std::nullopt;
    if (size)
        return size;
    auto const file = ReadPictureFile(path, beginning);
    return file ? SizeOf(*file) : std::nullopt;
}

ComPtr<IKIVUncompressedVideoFrame> LoadJpeg(const base::Path& path, graphics::Size wanted, bool& damaged)
{
    std::vector<char> buffer(kReadAtOnce);
    std::unique_ptr<std::FILE, decltype(&std::fclose)> const file(std::fopen(path.c_str(), "rbe"), &std::fclose);
    std::error_code error;
    auto const size = std::filesystem::file_size(path, error);
    auto const whole = ReadSizeOf(path);
    if (!file || error || !whole)
        return nullptr;
    std::setvbuf(file.get(), buffer.data(), _IOFBF, buffer.size());

    ComPtr<IKIVUncompressedVideoFrame> picture;
    auto const make = [&](graphics::Size size) { return MakeTarget(picture, size, *whole); };
    bool const read = graphics::ReadJpeg(file.get(), size, make, wanted, &damaged) && !std::ferror(file.get());
    return read ? picture : nullptr;
}

}

ComPtr<IKIVUncompressedVideoFrame> ImageFile::LoadScaled(std::string_view path, int32_t width, int32_t height)
{
    bool damaged = false;
    return LoadAndCheck(path, width, height, damaged);
}

ComPtr<IKIVUncompressedVideoFrame> ImageFile::LoadAndCheck(
    std::string_view path, int32_t width, int32_t height, bool& damaged)
{
    damaged = false;
    std::string const beginning = ReadBeginning(path);
    if (graphics::IsJpeg(beginning))
        return LoadJpeg(path, {width, height}, damaged);
    auto const file = ReadPictureFile(path, beginning);
    if (!file)
        return nullptr;
    if (!graphics::IsPng(*file))
        return ReadOther(*file);

    ComPtr<IKIVUncompressedVideoFrame> picture;
    auto const make = [&](graphics::Size size) { return MakeTarget(picture, size, size); };
    return graphics::ReadPng(*file, make, &damaged) ? picture : nullptr;
}

bool ImageFile::ReadSize(std::string_view path, int32_t& width, int32_t& height)
{
    auto const size = ReadSizeOf(path);
    if (!size)
        return false;
    width = size->width;
    height = size->height;
    return true;
}

HRESULT ImageFile::Save(IKIVUncompressedVideoFrame* frame, int32_t type, std::string_view path)
{
    if (!frame || !frame->Data())
        return E_POINTER;
    Kind const kind = type == 0 ? KindByName(path) : static_cast<Kind>(type);
    if (kind != Kind::Bmp && kind != Kind::Jpeg && kind != Kind::Png)
        return E_INVALIDARG;
    auto const file = Encode(*frame, kind);
    return file && base::ReplaceFile(path, *file) ? S_OK : E_FAIL;
}

}
