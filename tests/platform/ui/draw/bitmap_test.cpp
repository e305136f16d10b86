/*
 * Checks which picture files TBitmap reads and refuses, that PNG keeps transparency, and which
 * area a bitmap reports as changed. Bmp holds header values and raw data, and its File() builds a
 * complete file from them, so that a test can set each value freely, even to nonsense. RowsOf
 * turns decoded pixels into letters: r, b, o and # for red, blue, white and black, and a dot for a
 * clear pixel.
 */
#include "platform/graphics/files/files.h"
#include "tests/support/drawn.h"

#include <gmock/gmock.h>

namespace ui {
namespace {

using Bytes = std::vector<uint8_t>;

Bytes BytesOf(std::string_view text)
{
    return {text.begin(), text.end()};
}

struct Bmp {
    int32_t width;
    int32_t height; // negative: from the top
    int bits;
    int compression;
    Bytes tables; // masks or palette
    Bytes rows;

    Bytes File() const
    {
        Bytes file{'B', 'M'};
        // Appends the low byte first, as BMP files store numbers: 54 in four bytes becomes 54, 0,
        // 0, 0.
        auto const put = [&](int64_t value, int bytes) {
            for (; bytes > 0; bytes--, value >>= 8)
                file.push_back(static_cast<uint8_t>(value));
        };
        // After the two letters come eight fields of four bytes, 34 bytes in all; the rest of the
        // 54 byte header is filled with zeros below. The seventh holds two numbers of 16 bits, one
        // plane in the lower half and the bits per pixel in the upper.
        for (int64_t value : {int64_t(0), int64_t(0), int64_t(54 + tables.size()), int64_t(40), int64_t(width),
                 int64_t(height), int64_t(bits) << 16 | 1, int64_t(compression)})
            put(value, 4);
        file.resize(54);
        file.insert(file.end(), tables.begin(), tables.end());
        file.insert(file.end(), rows.begin(), rows.end());
        return file;
    }
};

// Entries are blue, green, red and a spare byte, so index 0 is red and index 1 is blue.
Bytes const kRedAndBlue{0, 0, 255, 0, 255, 0, 0, 0};

TEST(Bitmap, ReadsBmpFiles)
{
    // Rows are stored from the bottom up unless the height is negative, and each is padded to a
    // multiple of four bytes; the nines are such padding. In "1 bit", 0x40 is 01000000 in binary,
    // so the first three pixels are 0, 1, 0: red, blue, red.
    struct {
        const char* name;
        Bmp bmp;
        Rows expected;
    } const cases[] = {
        {"24 bits", {2, 2, 24, 0, {}, {0, 0, 255, 255, 0, 0, 9, 9, 0, 0, 0, 255, 255, 255, 9, 9}}, {"#o", "rb"}},
        {"from the top", {1, -2, 24, 0, {}, {0, 0, 255, 9, 255, 0, 0, 9}}, {"r", "b"}},
        {"1 bit", {3, 1, 1, 0, kRedAndBlue, {0x40, 0, 0, 0}}, {"rbr"}},
        {"4 bits", {3, 1, 4, 0, kRedAndBlue, {0x10, 0x10, 0, 0}}, {"brb"}},
        {"8 bits, one beyond the palette", {3, 1, 8, 0, kRedAndBlue, {1, 0, 255, 0}}, {"br#"}},
        {"16 bits", {2, 1, 16, 0, {}, {0x00, 0x7C, 0x1F, 0x00}}, {"rb"}},
        {"16 bits by masks", {2, 1, 16, 3, {0, 0xF8, 0, 0, 0xE0, 7, 0, 0, 0x1F, 0, 0, 0}, {0x00, 0xF8, 0xFF, 0xFF}},
            {"ro"}},
        {"32 bits", {2, 1, 32, 0, {}, {0, 0, 255, 0, 255, 255, 255, 0}}, {"ro"}},
    };
    for (const auto& c : cases) {
        Bytes const file = c.bmp.File();
        EXPECT_EQ(RowsOf(TBitmap::Decode(file)), c.expected) << c.name;
        // A BMP that lacks even its last byte is refused whole, also when that byte is mere
        // padding.
        EXPECT_TRUE(TBitmap::Decode(std::span(file).first(file.size() - 1)).Empty()) << c.name;
    }
}

TEST(Bitmap, RefusesDamagedFiles)
{
    Bytes const row{0, 0, 0, 0};
    // INT32_MIN has no positive counterpart in 32 bits, and the sizes with INT32_MAX overflow or
    // ask for far more data than the one row given.
    for (Bmp const& bmp :
        {Bmp{0, 1, 24, 0, {}, row}, Bmp{1, INT32_MIN, 24, 0, {}, row}, Bmp{INT32_MAX, 1, 32, 0, {}, row},
            Bmp{INT32_MAX, INT32_MAX, 1, 0, {}, row}, Bmp{1, 1, 7, 0, {}, row}, Bmp{1, 1, 8, 1, {}, row}})
        EXPECT_TRUE(TBitmap::Decode(bmp.File()).Empty());

    TBitmap picture(40, 30);
    TCanvas(picture).GradientDown(picture.Area(), clRed, clBlue);
    for (const Bytes& file : {picture.EncodePng(), BytesOf(graphics::WriteJpeg(picture.View()).value())}) {
        EXPECT_EQ(TBitmap::Decode(file).Size(), picture.Size());
        // What is there of a cut picture is shown.
        for (size_t size = 0; size < file.size(); size++) {
            TBitmap const cut = TBitmap::Decode(std::span(file).first(size));
            // With at most 12 bytes missing, the length of the closing chunk of a PNG, the picture
            // has to appear. Cut shorter it may be empty, but if it appears, it has its full size.
            EXPECT_TRUE(cut.Empty() ? size < file.size() - 12 : cut.Size() == picture.Size()) << size;
        }
    }
}

TEST(Bitmap, KeepsTransparencyInPngFiles)
{
    TBitmap picture(3, 1);
    TCanvas canvas(picture);
    canvas.SetPixel(0, 0, clRed);
    picture.Row(0)[1] = 0x80800000;
    EXPECT_EQ(TBitmap::Decode(picture.EncodePng()), picture);
}

TEST(Bitmap, NotesWhatChanges)
{
    TBitmap picture(10, 10);
    picture.TakeChanges();
    TCanvas canvas(picture);
    canvas.SetOrigin({2, 2});
    canvas.FillRect({1, 1, 3, 2}, clRed);
    // The origin moves {1, 1, 3, 2} to {3, 3, 5, 4}. Taking the changes also clears them, so the
    // fill outside the picture below has to leave nothing.
    EXPECT_EQ(picture.TakeChanges(), (TRect{3, 3, 5, 4}));
    canvas.FillRect({20, 20, 30, 30}, clRed);
    EXPECT_TRUE(picture.TakeChanges().Empty());
}

}
}
