/*
 * Decodes JPEG data from memory or an open stream into upright pixels of four bytes, and encodes
 * such pixels, through libjpeg. A Reader parses the header when it is made; Read then chooses a
 * scale, asks the caller for a target and fills it, by way of a buffer if the picture has to be
 * turned. Errors of the library land in Errors, which notes their kind and jumps to the latest
 * `setjmp`, so the steps that decode or encode each set their own. Ink pictures leave the Reader
 * unmixed.
 */
#include "exif.h"
#include "plausible.h"

#include "platform/base/free_by.h"

#include <algorithm>
#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <jerror.h>
#include <jpeglib.h>
#include <memory>
#include <new>
#include <vector>

namespace graphics {
namespace {

constexpr int kQuality = 85;
// Honest progressive pictures have about ten; thousands would keep the decoder busy for hours.
constexpr int kMostScans = 200;

// Errors of the library jump back to the call that set `back`; the functions that do so hold no objects of their own.
struct Errors : jpeg_error_mgr {
    // Valid only while the function that set it is still running, so Open, ReadProfile, Start and
    // ReadRows each set it anew.
    std::jmp_buf back;
    bool empty = false; // the file ends before the first row of blocks is complete
    bool damaged = false; // blocks are missing or wrong
    bool ran_out = false; // the source gave no more bytes

    Errors()
    {
        // Fills in all handlers of the base, so the two replacements must come after it.
        jpeg_std_error(this);
        // The library relies on this never returning; its own version would end the process.
        error_exit = [](j_common_ptr codec) {
            auto* const errors = static_cast<Errors*>(codec->err);
            errors->damaged = true;
            errors->ran_out |= errors->msg_code == JERR_INPUT_EMPTY;
            std::longjmp(errors->back, 1);
        };
        // Warnings don't stop the decoder, so they are only noted here. A source that ends early
        // is not in itself damage: a file that lacks just its end marker has all its blocks.
        emit_message = [](j_common_ptr codec, int) {
            auto* const errors = static_cast<Errors*>(codec->err);
            // The Writer shares this handler, but the reader's fields are touched only after a
            // warning that decoders alone give.
            auto* const reader = reinterpret_cast<j_decompress_ptr>(codec);
            // Its other warnings are of things that leave the picture as it was.
            for (int const code : {JWRN_HIT_MARKER, JWRN_HUFF_BAD_CODE, JWRN_MUST_RESYNC})
                errors->damaged |= errors->msg_code == code;
            errors->ran_out |= errors->msg_code == JWRN_JPEG_EOF;
            if (errors->msg_code == JWRN_HIT_MARKER && reader->input_scan_number <= 1 && reader->input_iMCU_row == 0)
                errors->empty = true;
        };
    }
};

// The smallest of the sizes the decoder makes quickly, n eighths, that still fills what is wanted.
int Eighths(int32_t width, int32_t height, Size wanted)
{
    if (wanted.width <= 0 || wanted.height <= 0)
        return 8;
    // Rounds up as the decoder does. For 4000 x 3000 with 900 x 700 wanted, one eighth gives 500 x
    // 375, too small; two give 1000 x 750, so the answer is 2.
    auto const fills = [](int32_t side, int n, int32_t wanted) { return (int64_t(side) * n + 7) / 8 >= wanted; };
    for (int n : {1, 2, 4}) {
        if (fills(width, n, wanted.width) && fills(height, n, wanted.height))
            return n;
    }
    return 8;
}

// Must stay where it was made, because the codec points to its errors and progress. A file in
// memory is not copied and must outlive it. Read works once; the colours are asked for afterwards.
class Reader {
public:
    explicit Reader(std::string_view file)
    {
        Open(file.size(), [&] { jpeg_mem_src(&codec_, reinterpret_cast<const uint8_t*>(file.data()), file.size()); });
    }
    Reader(std::FILE* file, size_t size)
    {
        Open(size, [&] { jpeg_stdio_src(&codec_, file); });
    }
    ~Reader() { jpeg_destroy_decompress(&codec_); }

    bool Read(const MakePicture& make, Size wanted)
    {
        if (!readable_)
            return false;
        // The caller thinks of the upright picture, the decoder of the stored one. With Rotate90,
        // a wish for 750 x 1000 becomes 1000 x 750 here, and the size is swapped back for `make`.
        Orientation const orientation = ExifOrientation(ExifBlock());
        if (SwapsSides(orientation))
            std::swap(wanted.width, wanted.height);
        if (!Start(wanted))
            return false;
        // The output size is known only after Start, since it depends on the scale.
        Size const size{static_cast<int32_t>(codec_.output_width), static_cast<int32_t>(codec_.output_height)};
        PixelTarget const picture = make(SwapsSides(orientation) ? Size{size.height, size.width} : size);
        if (!picture.pixels)
            return false;
        if (orientation == Orientation::Normal)
            return ReadRows(picture);
        // A turned row may gather pixels from all stored rows, so the whole scaled picture is
        // needed first. The buffer lives here and not in ReadRows, where a jump would skip its
        // destructor.
        std::vector<uint8_t> stored(size_t(size.width) * size.height * 4);
        PixelTarget const rows{stored.data(), ptrdiff_t(size.width) * 4, size.width, size.height};
        if (!ReadRows(rows))
            return false;
        Reorient(rows, orientation, picture);
        return true;
    }

    bool HasInks() const { return codec_.jpeg_color_space == JCS_CMYK || codec_.jpeg_color_space == JCS_YCCK; }
    Colors ReadColors()
    {
        Colors colors;
        colors.kind = HasInks()          ? Colors::Kind::Inks
            : codec_.num_components == 1 ? Colors::Kind::Gray
                                         : Colors::Kind::Rgb;
        unsigned size = 0;
        // The library allocates the profile with malloc, hence the free. It has at most 255 pieces
        // of 65519 bytes, 16707345 in all, which stays below kLargestProfile.
        if (std::unique_ptr<uint8_t, base::FreeBy<std::free>> const profile{ReadProfile(size)})
            colors.profile.assign(reinterpret_cast<const char*>(profile.get()), size);
        if (ExifTellsAdobeRgb(ExifBlock()))
            colors.space = Colors::Space::AdobeRgb;
        return colors;
    }

    bool IsDamaged() const { return errors_.damaged; }
    bool RanOut() const { return errors_.ran_out; }

    // Needs the header only and gives the full size, whatever scale Read uses.
    std::optional<Size> UprightSize() const
    {
        if (!readable_)
            return std::nullopt;
        Size size{static_cast<int32_t>(codec_.image_width), static_cast<int32_t>(codec_.image_height)};
        if (SwapsSides(ExifOrientation(ExifBlock())))
            std::swap(size.width, size.height);
        return size;
    }

private:
    template <class SetSource>
    void Open(size_t size, const SetSource& set_source)
    {
        codec_.err = &errors_;
        // After an error `readable_` is still false, which makes Read and UprightSize give up.
        if (setjmp(errors_.back))
            return;
        // Clears the struct except for `err`, so the handler is set before it and everything else
        // after it.
        jpeg_create_decompress(&codec_);
        // Too many scans end the decoding like an error, though without marking damage; Read then
        // fails or keeps the rows it has.
        progress_.progress_monitor = [](j_common_ptr codec) {
            if (reinterpret_cast<j_decompress_ptr>(codec)->input_scan_number > kMostScans)
                std::longjmp(static_cast<Errors*>(codec->err)->back, 1);
        };
        codec_.progress = &progress_;
        set_source();
        constexpr int kExif = JPEG_APP0 + 1, kProfile = JPEG_APP0 + 2;
        // Markers are dropped unless they are asked for before the header is read.
        jpeg_save_markers(&codec_, kExif, 0xFFFF);
        jpeg_save_markers(&codec_, kProfile, 0xFFFF);
        // The claimed size is checked before memory for pixels is requested: a file of 1000 bytes
        // may claim 20 million pixels at most.
        readable_ = jpeg_read_header(&codec_, TRUE) == JPEG_HEADER_OK &&
            IsPlausible({int32_t(codec_.image_width), int32_t(codec_.image_height)}, int64_t(size));
    }

    // Empty when there is none.
    std::string_view ExifBlock() const
    {
        for (auto* marker = codec_.marker_list; marker; marker = marker->next) {
            std::string_view const block(reinterpret_cast<const char*>(marker->data), marker->data_length);
            if (block.starts_with(std::string_view("Exif\0\0", 6)))
                return block;
        }
        return {};
    }

    // Null when there is no usable profile; otherwise the caller owns the memory. The exception is
    // thrown after the jump has landed, so it never passes through the library's C code.
    uint8_t* ReadProfile(unsigned& size)
    {
        if (setjmp(errors_.back))
            throw std::bad_alloc();
        uint8_t* profile = nullptr;
        return jpeg_read_icc_profile(&codec_, &profile, &size) ? profile : nullptr;
    }

    bool Start(Size wanted)
    {
        if (setjmp(errors_.back))
            return false;
        // The library turns YCCK into CMYK but neither into RGB. Both outputs take four bytes a
        // pixel, so the targets are the same.
        codec_.out_color_space = HasInks() ? JCS_CMYK : JCS_EXT_BGRA;
        codec_.scale_num = Eighths(codec_.image_width, codec_.image_height, wanted);
        codec_.scale_denom = 8;
        return jpeg_start_decompress(&codec_);
    }

    // Rows that damage leaves out are grey, like the blocks that the library can't read.
    bool ReadRows(const PixelTarget& target)
    {
        // `output_scanline` counts the finished rows, so filling starts at the first missing one.
        // It lies in the codec and not in a local variable, whose value could be lost in the jump.
        if (setjmp(errors_.back)) {
            for (int32_t y = codec_.output_scanline; y < target.height; y++)
                std::fill_n(reinterpret_cast<uint32_t*>(target.Row(y)), target.width, 0xFF808080);
            return codec_.output_scanline > 0 && !errors_.empty;
        }
        // Row by row, because the target's stride may differ from the width.
        while (codec_.output_scanline < codec_.output_height) {
            JSAMPROW row = target.Row(codec_.output_scanline);
            jpeg_read_scanlines(&codec_, &row, 1);
            // Programs that leave an Adobe mark store the light that inks let through, all others the inks.
            if (HasInks() && !codec_.saw_Adobe_marker)
                std::transform(row, row + target.width * 4, row, std::bit_not<uint8_t>());
        }
        return !errors_.empty;
    }

    Errors errors_;
    // Zeroed, so that the destructor is harmless even if creating the codec failed.
    jpeg_decompress_struct codec_{};
    jpeg_progress_mgr progress_{};
    bool readable_ = false;
};

class Writer {
public:
    Writer()
    {
        codec_.err = &errors_;
        if (setjmp(errors_.back))
            return;
        jpeg_create_compress(&codec_);
        // The library allocates the buffer and stores its final place and length when compression
        // finishes. Destroying the codec doesn't free it; the destructor does.
        jpeg_mem_dest(&codec_, &bytes_, &size_);
        usable_ = true;
    }
    ~Writer()
    {
        jpeg_destroy_compress(&codec_);
        std::free(bytes_);
    }

    bool IsUsable() const { return usable_; }
    bool Write(const PixelView& picture)
    {
        if (setjmp(errors_.back))
            return false;
        codec_.image_width = picture.width;
        codec_.image_height = picture.height;
        codec_.input_components = 4;
        // The fourth byte is skipped, so alpha is lost. The defaults depend on this colour space
        // and would overwrite the quality, hence the order.
        codec_.in_color_space = JCS_EXT_BGRX;
        jpeg_set_defaults(&codec_);
        jpeg_set_quality(&codec_, kQuality, TRUE);
        jpeg_start_compress(&codec_, TRUE);
        while (codec_.next_scanline < codec_.image_height) {
            auto* row = const_cast<JSAMPROW>(picture.Row(codec_.next_scanline));
            jpeg_write_scanlines(&codec_, &row, 1);
        }
        jpeg_finish_compress(&codec_);
        return true;
    }
    // Complete only after Write has returned true.
    std::string Result() const { return {reinterpret_cast<const char*>(bytes_), size_}; }

private:
    Errors errors_;
    jpeg_compress_struct codec_{};
    uint8_t* bytes_ = nullptr;
    unsigned long size_ = 0;
    bool usable_ = false;
};

}

void MixInks(const PixelTarget& picture)
{
    for (int32_t y = 0; y < picture.height; y++) {
        uint8_t* pixel = picture.Row(y);
        for (int32_t x = 0; x < picture.width; x++, pixel += 4) {
            // Light passes through the ink and then through black: 200 and 128 give (25600 + 127)
            // / 255 = 100. Cyan holds back red, so ink 0 becomes the red byte. All are worked out
            // before the pixel is overwritten.
            auto const mixed = [&](int ink) { return static_cast<uint8_t>((pixel[ink] * pixel[3] + 127) / 255); };
            uint8_t const bgra[] = {mixed(2), mixed(1), mixed(0), 255};
            std::copy_n(bgra, 4, pixel);
        }
    }
}

bool IsJpeg(std::string_view file)
{
    return file.starts_with("\xFF\xD8\xFF");
}

std::optional<Size> SizeOfJpeg(std::string_view file)
{
    return std::make_unique<Reader>(file)->UprightSize();
}

bool ReadJpeg(std::string_view file, const MakePicture& make)
{
    auto const reader = std::make_unique<Reader>(file);
    PixelTarget picture{};
    // Keeps the target that the caller made, so that inks can be mixed in it afterwards. The empty
    // size asks for full scale.
    bool const read = reader->Read([&](Size size) { return picture = make(size); }, {});
    if (read && reader->HasInks())
        MixInks(picture);
    return read;
}

bool ReadJpeg(std::FILE* file, size_t size, const MakePicture& make, Size wanted, bool& damaged, Colors& colors)
{
    auto const reader = std::make_unique<Reader>(file, size);
    bool const read = reader->Read(make, wanted);
    if (read)
        colors = reader->ReadColors();
    // Running out of bytes without reaching the end of the file means that the system failed, not
    // the picture. A file that is really cut has reached its end and counts as damaged if blocks
    // are missing.
    bool const is_unread = std::ferror(file) || (reader->RanOut() && !std::feof(file));
    damaged = !is_unread && (!read || reader->IsDamaged());
    return read && !is_unread;
}

std::optional<std::string> WriteJpeg(const PixelView& picture)
{
    auto const writer = std::make_unique<Writer>();
    if (!writer->IsUsable() || !writer->Write(picture))
        return std::nullopt;
    return writer->Result();
}

}
