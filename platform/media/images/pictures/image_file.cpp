/*
 * Loads, measures and saves picture files. The kind is told from the beginning of the file and not
 * from its name; only saving may go by the ending. LoadPixels picks the reader, which fills
 * `colors` and `damaged` on the way, and LoadAndCheck then brings the pixels to screen colours in
 * place. A JPEG reader is given the wanted size itself, while other kinds are decoded first and
 * then go through Shrink. Saving encodes the whole file in memory before anything is written.
 */
#include "image_file.h"

#include "other.h"
#include "room.h"
#include "screen_colors.h"
#include "tiff.h"

#include "platform/base/files.h"
#include "platform/base/free_by.h"
#include "platform/base/text.h"
#include "platform/graphics/files/files.h"
#include "platform/graphics/resample.h"
#include "platform/media/frames.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <vector>

namespace images {
namespace {

// 1 GiB; ReadBeginning gives nothing for a larger file.
constexpr uintmax_t kLargestFile = uintmax_t(1) << 30;
constexpr size_t kBeginning = 1 << 16;
constexpr size_t kReadAtOnce = 1 << 17;

// Save casts its `type` straight to this, so the order is fixed: 0 goes by name, 1 is BMP, 2 JPEG
// and 3 PNG.
enum class Kind { ByName, Bmp, Jpeg, Png, Unknown };

Kind KindByName(const base::Path& path)
{
    struct {
        const char* ending;
        Kind kind;
    } constexpr kinds[] = {
        {".bmp", Kind::Bmp}, {".jpg", Kind::Jpeg}, {".jpeg", Kind::Jpeg}, {".jpe", Kind::Jpeg}, {".png", Kind::Png}};
    // Only the last ending counts, in any case of letters: "a.png.BMP" is a BMP, and a name
    // without an ending is Unknown.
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
    // Premultiplying works in place, hence the copy: the caller's frame must stay as it is. A red
    // of 200 at alpha 128 becomes about 100.
    if (!graphics::IsOpaque(media::View(frame)))
        graphics::Premultiply(media::Target(*flat));
    return kind == Kind::Jpeg ? graphics::WriteJpeg(media::View(*flat)) : graphics::WriteBmp(media::View(*flat));
}

// Empty for what is no file, or too large for a picture.
std::string ReadBeginning(const base::Path& path)
{
    // With an error code, a missing file or a folder gives an empty beginning instead of an
    // exception.
    std::error_code error;
    auto const size = std::filesystem::file_size(path, error);
    if (error || size > kLargestFile)
        return {};
    return base::ReadBeginning(path, kBeginning).value_or("");
}

using OpenedFile = std::unique_ptr<std::FILE, base::FreeBy<std::fclose>>;

// Nothing when it can't be opened.
OpenedFile OpenFile(const base::Path& path)
{
    return OpenedFile(std::fopen(path.c_str(), "rbe"));
}

// A new picture whose shape is that of the whole photo.
graphics::PixelTarget MakeTarget(ComPtr<IKIVUncompressedVideoFrame>& picture, graphics::Size size, graphics::Size whole)
{
    picture = media::MakeFrame(size.width, size.height, whole.width, whole.height);
    // Without memory the target is empty, and callers can tell by the null picture.
    return picture ? media::Target(*picture) : graphics::PixelTarget{};
}

std::optional<graphics::Size> ReadSizeOf(const base::Path& path, const std::string& beginning)
{
    // TIFF is asked first and read through an open file, since its size need not lie in the
    // beginning.
    if (IsTiff(beginning)) {
        auto const file = OpenFile(path);
        return file ? SizeOfTiff(file.get()) : std::nullopt;
    }
    bool const is_jpeg = graphics::IsJpeg(beginning);
    if (!is_jpeg && !graphics::IsPng(beginning))
        return IsOther(beginning) ? SizeOfOther(path, beginning) : std::nullopt;
    // The headers of most photos lie within it.
    if (auto const size = is_jpeg ? graphics::SizeOfJpeg(beginning) : std::nullopt)
        return size;
    // A PNG, or a JPEG whose size was not found in the beginning, is read whole.
    auto const file = base::ReadFile(path);
    if (!file)
        return std::nullopt;
    return is_jpeg ? graphics::SizeOfJpeg(*file) : graphics::SizeOfPng(*file);
}

// What pictures of most kinds take while they are decoded, beside their file.
constexpr int64_t kBytesPerPixel = 8;

// As small as the wanted size allows, so that no more memory is held for long than for a scaled photo.
ComPtr<IKIVUncompressedVideoFrame> Shrink(
    const ComPtr<IKIVUncompressedVideoFrame>& picture, graphics::Size wanted, graphics::Colors::Kind colors)
{
    if (!picture)
        return nullptr;
    graphics::Size const whole{picture->Width(), picture->Height()};
    graphics::Size const size = SizeToKeep(whole, wanted);
    // An equal width is taken to mean that there is nothing to shrink, and the same picture is
    // given back without a copy.
    if (size.width == whole.width)
        return picture;
    ComPtr<IKIVUncompressedVideoFrame> small;
    auto const target = MakeTarget(small, size, whole);
    if (!small)
        return nullptr;
    // The way of resampling depends on the kind of colours, so `colors` must have been filled by
    // the reader before this.
    auto const resample = colors == graphics::Colors::Kind::Inks ? graphics::ResamplePremultiplied : graphics::Resample;
    resample(media::View(*picture), {0, 0, double(whole.width), double(whole.height)}, target, graphics::Filter::Area);
    return small;
}

ComPtr<IKIVUncompressedVideoFrame> LoadJpeg(const base::Path& path, const std::string& beginning, graphics::Size wanted,
    bool& damaged, graphics::Colors& colors)
{
    // Declared before the file so that it is destroyed after it: the stream uses this buffer until
    // it is closed.
    std::vector<char> buffer(kReadAtOnce);
    auto const file = OpenFile(path);
    std::error_code error;
    auto const size = std::filesystem::file_size(path, error);
    auto const whole = ReadSizeOf(path, beginning);
    if (!file || error || !whole)
        return nullptr;
    // Must come before the first read from the stream.
    std::setvbuf(file.get(), buffer.data(), _IOFBF, buffer.size());

    ComPtr<IKIVUncompressedVideoFrame> picture;
    // The reader says how large a picture it will give, and the frame still carries the whole
    // photo's shape: 1500 by 1000 pixels of a 6000 by 4000 photo keep 6000 by 4000 as their shape.
    auto const make = [&](graphics::Size size) { return MakeTarget(picture, size, *whole); };
    // On failure a picture that was already made is dropped, not handed out half filled.
    return graphics::ReadJpeg(file.get(), size, make, wanted, damaged, colors) ? picture : nullptr;
}

ComPtr<IKIVUncompressedVideoFrame> LoadTiff(const base::Path& path, bool& damaged, graphics::Colors& colors)
{
    auto const file = OpenFile(path);
    return file ? ReadTiff(file.get(), damaged, colors) : nullptr;
}

// In the file's own colours.
ComPtr<IKIVUncompressedVideoFrame> LoadPixels(
    const base::Path& path, graphics::Size wanted, bool& damaged, graphics::Colors& colors)
{
    std::string const beginning = ReadBeginning(path);
    // Goes first and returns: LoadJpeg finds the size itself and needs no Shrink.
    if (graphics::IsJpeg(beginning))
        return LoadJpeg(path, beginning, wanted, damaged, colors);
    auto const size = ReadSizeOf(path, beginning);
    if (!size)
        return nullptr;
    std::error_code error;
    auto const bytes = static_cast<int64_t>(std::filesystem::file_size(path, error));
    // Twice the file and 8 bytes a pixel: 10000000 bytes with 4000 by 3000 pixels give 116000000.
    // The product is counted in 64 bits, and `room` lasts until the function returns, so over
    // decoding and shrinking.
    Room const room(2 * bytes + kBytesPerPixel * size->width * size->height);
    ComPtr<IKIVUncompressedVideoFrame> picture;
    if (IsTiff(beginning)) {
        picture = LoadTiff(path, damaged, colors);
        return Shrink(picture, wanted, colors.kind);
    }
    auto const file = base::ReadFile(path);
    if (!file)
        return nullptr;
    auto const make = [&](graphics::Size size) { return MakeTarget(picture, size, size); };
    if (!graphics::IsPng(*file)) {
        picture = ReadOther(*file, wanted, damaged, colors);
        // The size could be read, so a picture that then can't be decoded counts as damaged.
        damaged = damaged || !picture;
    } else {
        // Must be read before the pixels, since ReadPng is told whether the profile is useful.
        colors = graphics::ColorsOfPng(*file);
        if (!graphics::ReadPng(*file, make, &damaged, HasUsefulProfile(colors)))
            return nullptr;
    }
    return Shrink(picture, wanted, colors.kind);
}

}

ComPtr<IKIVUncompressedVideoFrame> ImageFile::LoadScaled(std::string_view path, int32_t width, int32_t height)
{
    // The caller is not told about damage here; LoadAndCheck is the one that tells.
    bool damaged = false;
    return LoadAndCheck(path, width, height, damaged);
}

ComPtr<IKIVUncompressedVideoFrame> ImageFile::LoadAndCheck(
    std::string_view path, int32_t width, int32_t height, bool& damaged)
{
    // Reset first, so that a value left from an earlier call can't pass for this one's.
    damaged = false;
    graphics::Colors colors;
    auto picture = LoadPixels(path, {width, height}, damaged, colors);
    // Done after shrinking, so that fewer pixels have to be converted.
    if (picture)
        ToScreenColors(media::Target(*picture), colors);
    return picture;
}

bool ImageFile::ReadSize(std::string_view path, int32_t& width, int32_t& height)
{
    // On failure width and height keep what the caller had in them.
    auto const size = ReadSizeOf(path, ReadBeginning(path));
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
    // Turns away unknown endings as well as numbers outside the enum.
    if (kind != Kind::Bmp && kind != Kind::Jpeg && kind != Kind::Png)
        return E_INVALIDARG;
    auto const file = Encode(*frame, kind);
    // The old file is touched only once the new one has been encoded, so a failed encoding leaves
    // it as it was.
    return file && base::ReplaceFile(path, *file) ? S_OK : E_FAIL;
}

}
