/*
 * Recognises TIFF files and reads their size or pixels through libtiff, which gets at the open
 * file only by the callbacks of Reader. Its constructor finds the main picture, checks its size
 * and changes some tags in memory so that the library leaves alpha and profiled inks alone;
 * ReadPixels then decodes block by block into BGRA. Callbacks and error handlers note whether the
 * data is damaged or the system failed to read it, and ReadTiff weighs both before it turns the
 * picture upright.
 */
#include "tiff.h"

#include "room.h"

#include "platform/graphics/files/plausible.h"
#include "platform/media/frames.h"
#include "platform/media/images/drawing/upright.h"

#include <algorithm>
#include <cstring>
#include <functional>
#include <memory>
#include <tiffio.h>
#include <vector>

namespace images {
namespace {

// In bytes: a tile, or so many rows as are compressed together.
constexpr tmsize_t kLargestBlock = tmsize_t(1) << 29;

// One open picture. The file stays the caller's and must outlive this; the object's address goes
// to the library as the callbacks' argument, so it must not be copied or moved.
class Reader {
public:
    explicit Reader(std::FILE* file) : file_(file)
    {
        std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> const options(
            TIFFOpenOptionsAlloc(), &TIFFOpenOptionsFree);
        TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), kLargestBlock);
        TIFFOpenOptionsSetErrorHandlerExtR(options.get(), &HearError, this);
        TIFFOpenOptionsSetWarningHandlerExtR(options.get(), &HearWarning, this);
        // The m keeps the library from mapping the file into memory, for which no callbacks are
        // given here.
        constexpr char kReadWithoutMapping[] = "rm";
        tiff_.reset(TIFFClientOpenExt(
            "", kReadWithoutMapping, this, &Read, &Write, &Seek, &Close, &TellSize, nullptr, nullptr, options.get()));
        char reason[1024];
        // The order counts. The size is checked before anything is allocated for pixels, and the
        // tags are changed before TIFFRGBAImageBegin, which chooses its way of converting by them.
        // PrepareColors comes after PrepareAlpha because it replaces alpha_ for inks.
        if (tiff_ && FindPicture() && HasPlausibleSize()) {
            PrepareAlpha();
            PrepareWhite();
            PrepareColors();
            is_known_ = TIFFRGBAImageBegin(&image_, tiff_.get(), 0, reason);
        }
    }
    Reader(const Reader&) = delete;
    ~Reader()
    {
        if (is_known_)
            TIFFRGBAImageEnd(&image_);
    }

    // For a picture that can be read.
    std::optional<graphics::Size> StoredSize() const
    {
        if (!is_known_)
            return std::nullopt;
        return graphics::Size{static_cast<int32_t>(image_.width), static_cast<int32_t>(image_.height)};
    }
    graphics::Orientation Orientation() const
    {
        bool const is_valid = image_.orientation >= 1 && image_.orientation <= 8;
        return is_valid ? static_cast<graphics::Orientation>(image_.orientation) : graphics::Orientation::Normal;
    }

    // What is missing stays see-through. False when nothing is there.
    bool ReadPixels(const graphics::PixelTarget& picture)
    {
        // From here on errors count as damage and short reads are filled up; see HearError and
        // Read.
        is_decoding_ = true;
        // Asks for the rows as they are stored, so the library flips nothing; ReadTiff turns the
        // finished picture.
        image_.req_orientation = image_.orientation;
        uint32_t width = image_.width, height = image_.height;
        if (TIFFIsTiled(tiff_.get())) {
            TIFFGetField(tiff_.get(), TIFFTAG_TILEWIDTH, &width);
            TIFFGetField(tiff_.get(), TIFFTAG_TILELENGTH, &height);
        } else
            TIFFGetFieldDefaulted(tiff_.get(), TIFFTAG_ROWSPERSTRIP, &height);
        // Without its tag, a strip's height is 2^32 - 1, which becomes the picture's height here;
        // a 0 becomes 1, so that the loops below advance.
        width = std::clamp(width, 1u, image_.width);
        height = std::clamp(height, 1u, image_.height);

        graphics::Fill(picture, 0);
        std::vector<uint32_t> block(size_t(width) * height);
        bool has_any = false;
        // Each block is decoded by itself, so a broken one leaves the others whole. With 256 x 256
        // tiles, a 1000 x 700 picture ends in a tile at 768, 512, of which 232 x 188 pixels are
        // used.
        for (uint32_t y = 0; y < image_.height; y += height) {
            for (uint32_t x = 0; x < image_.width; x += width) {
                image_.col_offset = static_cast<int>(x);
                image_.row_offset = static_cast<int>(y);
                uint32_t const columns = std::min(width, image_.width - x), rows = std::min(height, image_.height - y);
                if (!TIFFRGBAImageGet(&image_, block.data(), columns, rows))
                    continue;
                has_any = true;
                for (uint32_t row = 0; row < rows; row++)
                    Convert(&block[size_t(row) * columns], columns, picture.Row(y + row) + size_t(x) * 4);
            }
        }
        // Only where the file itself has multiplied colours: for separate alpha, PrepareAlpha has
        // kept the library from multiplying.
        if (alpha_ == EXTRASAMPLE_ASSOCALPHA)
            graphics::Unpremultiply(picture);
        return has_any;
    }

    const graphics::Colors& Colors() const { return colors_; }
    bool IsDamaged() const { return is_damaged_; }
    bool IsUnread() const { return is_unread_ || std::ferror(file_); }

private:
    // Cameras put a small copy before the picture.
    bool FindPicture()
    {
        // Goes on to the next directory until one isn't marked as a reduced copy; false if there
        // are only copies.
        for (;;) {
            uint32_t kind = 0;
            TIFFGetFieldDefaulted(tiff_.get(), TIFFTAG_SUBFILETYPE, &kind);
            if (!(kind & FILETYPE_REDUCEDIMAGE))
                return true;
            if (!TIFFReadDirectory(tiff_.get()))
                return false;
        }
    }

    bool HasPlausibleSize()
    {
        constexpr int kMostBitsPerPixel = 128;
        uint32_t width = 0, height = 0;
        uint16_t samples = 0, bits = 0;
        TIFFGetField(tiff_.get(), TIFFTAG_IMAGEWIDTH, &width);
        TIFFGetField(tiff_.get(), TIFFTAG_IMAGELENGTH, &height);
        TIFFGetFieldDefaulted(tiff_.get(), TIFFTAG_SAMPLESPERPIXEL, &samples);
        TIFFGetFieldDefaulted(tiff_.get(), TIFFTAG_BITSPERSAMPLE, &bits);
        return width <= INT32_MAX && height <= INT32_MAX && samples * bits <= kMostBitsPerPixel &&
            graphics::IsPlausible(
                {static_cast<int32_t>(width), static_cast<int32_t>(height)}, TellSize(this), kFewPixels);
    }

    // The library multiplies the colours by their alpha, unless it believes that the file did so.
    void PrepareAlpha()
    {
        uint16_t count = 0;
        const uint16_t* kinds = nullptr;
        TIFFGetFieldDefaulted(tiff_.get(), TIFFTAG_EXTRASAMPLES, &count, &kinds);
        // Remembers what the file says, as the tag may be changed below. Only the first extra
        // sample counts.
        alpha_ = count > 0 ? kinds[0] : EXTRASAMPLE_UNSPECIFIED;
        uint16_t const multiplied = EXTRASAMPLE_ASSOCALPHA;
        if (alpha_ == EXTRASAMPLE_UNASSALPHA)
            TIFFSetField(tiff_.get(), TIFFTAG_EXTRASAMPLES, 1, &multiplied);
    }

    // L*a*b* colours are relative to white. Unless that is the screen's, the library gives all of them a tint.
    void PrepareWhite()
    {
        constexpr float kWhiteOfScreen[] = {0.3127F, 0.3290F};
        TIFFSetField(tiff_.get(), TIFFTAG_WHITEPOINT, kWhiteOfScreen);
    }

    void PrepareColors()
    {
        uint32_t size = 0;
        const char* profile = nullptr;
        // The library owns these bytes, so they are copied. A larger profile counts as none, which
        // also leaves CMYK to the library's own mixing.
        if (TIFFGetField(tiff_.get(), TIFFTAG_ICCPROFILE, &size, &profile) && size <= graphics::Colors::kLargestProfile)
            colors_.profile.assign(profile, size);
        uint16_t photometric = 0, ink_set = 0;
        TIFFGetField(tiff_.get(), TIFFTAG_PHOTOMETRIC, &photometric);
        TIFFGetFieldDefaulted(tiff_.get(), TIFFTAG_INKSET, &ink_set);
        if (photometric == PHOTOMETRIC_MINISBLACK || photometric == PHOTOMETRIC_MINISWHITE)
            colors_.kind = graphics::Colors::Kind::Gray;
        if (photometric != PHOTOMETRIC_SEPARATED || ink_set != INKSET_CMYK || colors_.profile.empty())
            return;
        // The library would mix the inks in its own way. Colours with alpha come as they are.
        colors_.kind = graphics::Colors::Kind::Inks;
        uint16_t const multiplied = EXTRASAMPLE_ASSOCALPHA;
        // As RGB with multiplied alpha, the four samples pass through unchanged: cyan as red,
        // magenta as green, yellow as blue and black as alpha. alpha_ itself must not say so, or
        // ReadPixels would divide by the black ink.
        TIFFSetField(tiff_.get(), TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
        TIFFSetField(tiff_.get(), TIFFTAG_EXTRASAMPLES, 1, &multiplied);
        alpha_ = EXTRASAMPLE_UNSPECIFIED;
    }

    void Convert(const uint32_t* abgr, uint32_t count, uint8_t* bgra) const
    {
        // All four bytes are inverted, black too, which gives the reversed inks that
        // ToScreenColors reads.
        if (colors_.kind == graphics::Colors::Kind::Inks) {
            // The less ink, the more light.
            std::transform(abgr, abgr + count, reinterpret_cast<uint32_t*>(bgra), std::bit_not<uint32_t>());
            return;
        }
        // Samples that nobody explains are no alpha: scanners store infrared light there, editors a selection.
        uint32_t const opaque = alpha_ == EXTRASAMPLE_UNSPECIFIED ? 0xFF000000 : 0;
        for (uint32_t i = 0; i < count; i++, bgra += 4) {
            // In hexadecimal, 80112233 with alpha 80, blue 11, green 22 and red 33 becomes
            // 80332211, whose bytes lie in memory as 11 22 33 80 on a little-endian machine.
            uint32_t const pixel = (abgr[i] & 0xFF00FF00) | (abgr[i] & 0xFF) << 16 | (abgr[i] >> 16 & 0xFF) | opaque;
            std::memcpy(bgra, &pixel, sizeof pixel);
        }
    }

    static tmsize_t Read(thandle_t self, void* to, tmsize_t size)
    {
        auto& reader = *static_cast<Reader*>(self);
        auto const read = static_cast<tmsize_t>(std::fread(to, 1, size, reader.file_));
        // Too few bytes without the end being reached mean that the system failed, not that the
        // file is cut.
        reader.is_unread_ |= read < size && !std::feof(reader.file_);
        // While the tags are read, the true count goes back, so the library sees that they are
        // cut. Later, a strip of 1000 bytes of which 600 are left gets 400 zeros and counts as
        // read.
        if (read == size || !reader.is_decoding_)
            return read;
        // Of a cut file, what is there of the last strip is shown too.
        reader.is_damaged_ = true;
        std::memset(static_cast<char*>(to) + read, 0, size - read);
        return size;
    }
    static tmsize_t Write(thandle_t, void*, tmsize_t) { return 0; }
    static toff_t Seek(thandle_t self, toff_t place, int from)
    {
        std::FILE* const file = static_cast<Reader*>(self)->file_;
        return fseeko(file, static_cast<off_t>(place), from) == 0 ? ftello(file) : toff_t(-1);
    }
    // The file belongs to the caller and stays open.
    static int Close(thandle_t) { return 0; }
    static toff_t TellSize(thandle_t self)
    {
        std::FILE* const file = static_cast<Reader*>(self)->file_;
        off_t const place = ftello(file);
        fseeko(file, 0, SEEK_END);
        off_t const size = ftello(file);
        fseeko(file, place, SEEK_SET);
        return size;
    }

    static int HearError(TIFF*, void* self, const char*, const char*, va_list)
    {
        static_cast<Reader*>(self)->is_damaged_ |= static_cast<Reader*>(self)->is_decoding_;
        return 1;
    }
    // Most warnings are of tags, which leave the picture as it was.
    static int HearWarning(TIFF* tiff, void* self, const char* sender, const char* message, va_list values)
    {
        constexpr std::string_view kDecoders[] = {"JPEGLib", "LibJpeg", "Fax3", "Fax4"};
        bool const is_decoder =
            std::ranges::any_of(kDecoders, [&](auto name) { return std::string_view(sender).starts_with(name); });
        // A decoder's warning is about the pixels, so it counts like an error.
        return is_decoder ? HearError(tiff, self, sender, message, values) : 1;
    }

    struct CloseTiff {
        void operator()(TIFF* tiff) const { TIFFClose(tiff); }
    };

    std::FILE* const file_;
    TIFFRGBAImage image_{};
    bool is_known_ = false;
    uint16_t alpha_ = EXTRASAMPLE_UNSPECIFIED;
    graphics::Colors colors_;
    bool is_decoding_ = false;
    bool is_damaged_ = false;
    bool is_unread_ = false;
    std::unique_ptr<TIFF, CloseTiff> tiff_; // calls back until it is closed
};

}

bool IsTiff(std::string_view file)
{
    // The second of each pair has room for more than 4 GB.
    constexpr std::string_view kBeginnings[] = {{"II*\0", 4}, {"II+\0", 4}, {"MM\0*", 4}, {"MM\0+", 4}};
    return std::ranges::count(kBeginnings, file.substr(0, 4)) > 0;
}

std::optional<graphics::Size> SizeOfTiff(std::FILE* file)
{
    Reader const reader(file);
    auto const size = reader.StoredSize();
    // A picture stored as 3000 x 2000 that has to be turned by a quarter is reported as 2000 x
    // 3000.
    return size && SwapsSides(reader.Orientation()) ? graphics::Size{size->height, size->width} : size;
}

ComPtr<IKIVUncompressedVideoFrame> ReadTiff(std::FILE* file, bool& damaged, graphics::Colors& colors)
{
    Reader reader(file);
    auto const size = reader.StoredSize();
    auto picture = size ? media::MakeFrame(size->width, size->height, size->width, size->height) : nullptr;
    bool const has_any = picture && reader.ReadPixels(media::Target(*picture));
    // A failed read isn't damage: then the result is null and damaged is false. Otherwise damage
    // means either that nothing could be decoded, again with null, or that the picture has flaws.
    damaged = !reader.IsUnread() && (!has_any || reader.IsDamaged());
    colors = reader.Colors();
    return has_any && !reader.IsUnread() ? TurnUpright(picture, reader.Orientation()) : nullptr;
}

}
