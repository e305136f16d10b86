/*
 * Checks reading and writing of picture files through one COM object: orientation, scaling, colour
 * conversion, transparency, damage reports and refusal of senseless files. Input comes from three
 * sources: helpers that build JPEG, TIFF, PNG and ICC bytes in memory or on disk, the ffmpeg
 * program, and the object's own Save. A test mostly passes such bytes to Read, which stores them
 * in a temporary folder and loads them back, then compares single pixels within a tolerance. A
 * replaced fread shares a per-thread counter with one test, so that a chosen read can fail. That
 * counter has to be 0 whenever reads should succeed.
 */
#include "tests/support/media/files.h"
#include "tests/support/media/pictures.h"

#include "platform/base/files.h"
#include "platform/base/process.h"
#include "platform/com/server.h"

#include <algorithm>
#include <cstdio>
#include <dlfcn.h>
#include <fstream>
#include <gtest/gtest.h>
#include <jpeglib.h>
#include <lcms2.h>
#include <random>
#include <sys/resource.h>
#include <tiffio.h>
#include <zlib.h>

namespace {

// The first is number 1.
thread_local int failing_read = 0;

}

// Takes the system's place for this program and its servers.
extern "C" size_t fread(void* bytes, size_t size, size_t count, FILE* file)
{
    // RTLD_NEXT finds the fread that comes after this one in the search order. A plain call by
    // name would come back here and never end. The lookup happens once, on the first call.
    static auto const system = reinterpret_cast<decltype(&fread)>(dlsym(RTLD_NEXT, "fread"));
    // The counter runs down on each read of this thread. With 3, two reads pass and leave 2 and 1,
    // the third brings it to 0 and fails, and from then on reads work again. With 0 nothing is
    // counted.
    if (failing_read == 0 || --failing_read > 0)
        return system(bytes, size, count, file);
    // The stream itself is not touched, so neither its error mark nor its end mark is set. Only
    // errno tells this failure from a file that has ended.
    errno = EIO;
    return 0;
}

namespace {

// GoogleTest builds a new object for each test, so no files carry over from one test to the next.
// The folder is declared before the file object and therefore outlives it.
class ImageFileTest : public testing::Test {
protected:
    // The picture in a file with that content.
    Frame Read(std::string_view content, int32_t width = 0, int32_t height = 0)
    {
        // The unnamed stream is destroyed at the end of this statement, which flushes and closes
        // the file before it is loaded. The name has no ending, so the format must be told from
        // the content. The file stays in place, and some tests load it again by the name "read".
        std::ofstream(folder / "read", std::ios::binary) << content;
        return file->LoadScaled(folder / "read", width, height);
    }

    // The type 0 leaves the choice of format to the ending of the name. A failed save is reported
    // but doesn't stop the test, which then works with whatever the file holds, or with an empty
    // string if it can't be read.
    std::string SavedAs(const Frame& frame, const char* name)
    {
        EXPECT_EQ(file->Save(frame.Get(), 0, folder / name), S_OK);
        return base::ReadFile(folder / name).value_or("");
    }

    TemporaryFolder folder;
    ComPtr<IImageFile3> const file = com::Create<ImageFile3>();
};

// Red and green above blue and white.
Frame Quarters(int32_t width, int32_t height)
{
    // The halves are whole-number divisions: in a picture of 70 x 38 the right half begins at
    // column 35 and the lower one at row 19.
    return MakePicture(width, height, [=](int32_t x, int32_t y) {
        return y < height / 2 ? (x < width / 2 ? kRed : kGreen) : (x < width / 2 ? kBlue : kWhite);
    });
}

// One colour in any colour space, written as plain programs do.
std::string JpegOf(J_COLOR_SPACE space, std::vector<uint8_t> pixel, bool adobe_mark, const std::string& profile = {})
{
    // The codec keeps a pointer to this, so both have to live equally long. The standard handler
    // ends the whole program on an error, so wrong arguments don't come back as a failed check.
    jpeg_error_mgr errors;
    jpeg_compress_struct codec;
    codec.err = jpeg_std_error(&errors);
    jpeg_create_compress(&codec);
    uint8_t* bytes = nullptr;
    unsigned long size = 0;
    // The library allocates the buffer and replaces it as the data grows. Both variables hold
    // their final values only after jpeg_finish_compress, and the caller has to free the buffer.
    jpeg_mem_dest(&codec, &bytes, &size);
    codec.image_width = codec.image_height = 16;
    codec.input_components = static_cast<int>(pixel.size());
    codec.in_color_space = space;
    // This reads the colour space set above and overwrites the quality and the Adobe mark. It has
    // to stand between them, or the two settings below would be lost.
    jpeg_set_defaults(&codec);
    jpeg_set_quality(&codec, 100, TRUE);
    codec.write_Adobe_marker = adobe_mark;
    jpeg_start_compress(&codec, TRUE);
    // A profile may only be written after the start and before the first row. The library splits a
    // long one over several markers.
    if (!profile.empty())
        jpeg_write_icc_profile(&codec, reinterpret_cast<const uint8_t*>(profile.data()), profile.size());
    std::vector<uint8_t> row;
    for (int x = 0; x < 16; x++)
        row.insert(row.end(), pixel.begin(), pixel.end());
    for (int y = 0; y < 16; y++) {
        JSAMPROW pixels = row.data();
        jpeg_write_scanlines(&codec, &pixels, 1);
    }
    jpeg_finish_compress(&codec);
    jpeg_destroy_compress(&codec);
    std::string const file(reinterpret_cast<const char*>(bytes), size);
    std::free(bytes);
    return file;
}

// One way to store a picture as a TIFF. The function turns a colour into the bytes of one pixel as
// they lie in the file, and the number of samples follows from how many bytes it returns.
struct TiffKind {
    const char* name;
    int photometric, compression, bits;
    std::vector<uint8_t> (*pixel)(uint8_t red, uint8_t green, uint8_t blue);
    int extra_samples = 0;
    bool tiled = false;
    std::string profile = {};
};

// The picture's sides need not be multiples of a tile's.
void WriteTiff(const base::Path& path, const Frame& picture, const TiffKind& kind)
{
    constexpr uint32_t kTile = 16;
    // A strip is as wide as the picture, so the loop over the columns of blocks runs once for
    // strips. With tiles, 70 columns take five rounds.
    uint32_t const width = picture->Width(), height = picture->Height(), columns = kind.tiled ? kTile : width;
    TIFF* const tiff = TIFFOpen(path.c_str(), "w");
    ASSERT_TRUE(tiff);
    TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, width);
    TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, height);
    TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, kind.bits);
    // Bytes become samples: two bytes at 16 bits are one sample, four bytes at 8 bits are four.
    TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, int(kind.pixel(0, 0, 0).size()) * 8 / kind.bits);
    TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, kind.photometric);
    TIFFSetField(tiff, TIFFTAG_COMPRESSION, kind.compression);
    TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    // The blocks hold RGB although the file is marked as YCbCr. This makes the library convert
    // them. The setting belongs to the JPEG codec, so it is known only after the compression has
    // been set.
    if (kind.compression == COMPRESSION_JPEG)
        TIFFSetField(tiff, TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
    // The library reads as many values from this address as there are extra samples, so a kind can
    // have one at most.
    uint16_t const unexplained = EXTRASAMPLE_UNSPECIFIED;
    if (!kind.profile.empty())
        TIFFSetField(tiff, TIFFTAG_ICCPROFILE, uint32_t(kind.profile.size()), kind.profile.data());
    if (kind.extra_samples > 0)
        TIFFSetField(tiff, TIFFTAG_EXTRASAMPLES, kind.extra_samples, &unexplained);
    if (kind.tiled) {
        TIFFSetField(tiff, TIFFTAG_TILEWIDTH, kTile);
        TIFFSetField(tiff, TIFFTAG_TILELENGTH, kTile);
    } else
        TIFFSetField(tiff, TIFFTAG_ROWSPERSTRIP, kTile);

    for (uint32_t top = 0; top < height; top += kTile) {
        for (uint32_t left = 0; left < width; left += columns) {
            std::vector<uint8_t> block;
            for (uint32_t y = top; y < top + kTile; y++) {
                for (uint32_t x = left; x < left + columns; x++) {
                    // Blocks are built with all their 16 rows, and tiles with all their columns.
                    // Beyond the edge the last pixel is repeated: in a picture of 70 columns the
                    // fifth tile begins at 64, has 6 columns of its own and 10 copies of column
                    // 69.
                    uint32_t const color = ColorAt(picture, std::min(x, width - 1), std::min(y, height - 1));
                    auto const pixel = kind.pixel(color >> 16 & 255, color >> 8 & 255, color & 255);
                    block.insert(block.end(), pixel.begin(), pixel.end());
                }
            }
            // A tile is written whole, but the last strip only as far as the picture reaches. With
            // 38 rows the third strip begins at 32 and keeps 6/16 of the block's bytes.
            auto const bytes = static_cast<tmsize_t>(block.size());
            if (kind.tiled)
                TIFFWriteEncodedTile(tiff, TIFFComputeTile(tiff, left, top, 0, 0), block.data(), bytes);
            else
                TIFFWriteEncodedStrip(tiff, top / kTile, block.data(), bytes * std::min(kTile, height - top) / kTile);
        }
    }
    // Closing writes the directory behind the pixels. A test that spoils pixels relies on this
    // order.
    TIFFClose(tiff);
}

// Takes over the profile and closes it, so callers must not use it afterwards. The first call,
// without a buffer, only asks for the size.
std::string Save(cmsHPROFILE profile)
{
    cmsUInt32Number size = 0;
    cmsSaveProfileToMem(profile, nullptr, &size);
    std::string file(size, '\0');
    cmsSaveProfileToMem(profile, file.data(), &size);
    cmsCloseProfile(profile);
    return file;
}

// A curve of one number is a plain power. Otherwise it needs five: the power, the factor and
// offset inside it, the factor of the straight part near black, and the input value where that
// part ends.
std::string RgbProfile(const cmsCIExyYTRIPLE& primaries, const std::vector<double>& curve)
{
    constexpr cmsCIExyY kWhite{0.3127, 0.3290, 1};
    cmsToneCurve* const tone = cmsBuildParametricToneCurve(nullptr, curve.size() == 1 ? 1 : 4, curve.data());
    cmsToneCurve* const tones[] = {tone, tone, tone};
    cmsHPROFILE const profile = cmsCreateRGBProfile(&kWhite, &primaries, tones);
    // The profile holds its own copies, so the curve can go before the profile is saved.
    cmsFreeToneCurve(tone);
    return Save(profile);
}

std::string GrayProfile(double gamma)
{
    cmsToneCurve* const tone = cmsBuildGamma(nullptr, gamma);
    cmsHPROFILE const profile = cmsCreateGrayProfile(cmsD50_xyY(), tone);
    cmsFreeToneCurve(tone);
    return Save(profile);
}

// Of a printer for which a full sample is a middle gray, and two are black.
std::string PrinterProfile(cmsColorSpaceSignature space, int channels)
{
    cmsHPROFILE const profile = cmsCreateProfilePlaceholder(nullptr);
    // The version decides how the table's Lab values are read. It has to fit the version 2
    // encoding that the sampler below uses.
    cmsSetProfileVersion(profile, 2.1);
    cmsSetDeviceClass(profile, cmsSigOutputClass);
    cmsSetColorSpace(profile, space);
    cmsSetPCS(profile, cmsSigLabData);
    // Two grid points for each channel leave only the corners, none and full: 16 entries for four
    // inks, 8 for three channels. All samples in between are interpolated.
    cmsStage* const table = cmsStageAllocCLut16bit(nullptr, 2, channels, 3, nullptr);
    // The library takes a plain function pointer, so the lambda can't capture anything and gets
    // the number of channels through the last argument. One full channel gives a lightness of 50,
    // two or more give 0.
    auto const sample = [](const uint16_t* samples, uint16_t* color, void* channels) {
        auto const full = std::count(samples, samples + *static_cast<int*>(channels), 0xFFFF);
        cmsCIELab const lab{full == 0 ? 100.0 : full == 1 ? 50.0 : 0.0, 0, 0};
        cmsFloat2LabEncodedV2(color, &lab);
        return TRUE;
    };
    cmsStageSampleCLut16bit(table, sample, &channels, 0);
    cmsPipeline* const pipeline = cmsPipelineAlloc(nullptr, channels, 3);
    // From here the pipeline owns the table and frees it along with itself.
    cmsPipelineInsertStage(pipeline, cmsAT_END, table);
    cmsWriteTag(profile, cmsSigAToB0Tag, pipeline);
    cmsPipelineFree(pipeline);
    return Save(profile);
}

// Gives a zlib stream, as PNG wants it for both pixels and profiles. The buffer has room for the
// worst case, and the call sets the size to the bytes really used, so the rest is cut off.
std::string Packed(const std::string& content)
{
    uLongf size = compressBound(content.size());
    std::string packed(size, '\0');
    compress(
        reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(content.data()), content.size());
    return packed.substr(0, size);
}

// The highest byte comes first, so 16 becomes 0, 0, 0, 16. Longer sizes are cut to 32 bits.
std::string BigEndian(uint32_t number)
{
    return {char(number >> 24), char(number >> 16), char(number >> 8), char(number)};
}

// 16 x 16 pixels. They also tell the curve of their light, for programs that know no profiles.
std::string PngOf(std::string pixel, const std::string& profile)
{
    using namespace std::string_literals;
    // The checksum covers the name and the content but not the length in front of them.
    auto const chunk = [](const std::string& name, const std::string& content) {
        std::string const checked = name + content;
        auto const sum = crc32(0, reinterpret_cast<const Bytef*>(checked.data()), checked.size());
        return BigEndian(content.size()) + checked + BigEndian(sum);
    };
    // Each row starts with the number of its filter, and 0 means that the bytes are stored as they
    // are.
    std::string row(1, '\0'), rows;
    for (int x = 0; x < 16; x++)
        row += pixel;
    for (int y = 0; y < 16; y++)
        rows += row;
    // Gray, colours, and colours with alpha.
    std::string const kind = "\x08"s + (pixel.size() == 1 ? '\0' : pixel.size() == 3 ? '\2' : '\6') + "\0\0\0"s;
    // A gamma of 100000 stands for 1, which is linear light. A reader that followed it instead of
    // the profile would show 128 as 255 * (128 / 255)^(1 / 2.2), about 186 or 0xBA. The test of
    // profiles expects just that where the profile is cut short.
    return "\x89PNG\r\n\x1A\n" + chunk("IHDR", BigEndian(16) + BigEndian(16) + kind) +
        chunk("gAMA", BigEndian(100000)) + chunk("iCCP", "name\0\0"s + Packed(profile)) + chunk("IDAT", Packed(rows)) +
        chunk("IEND", "");
}

}

TEST_F(ImageFileTest, ShowsPhotosAsTheCameraWasHeld)
{
    // The colours from left to right, the upper row first.
    struct {
        // The valid numbers go from 1 to 8. The cases 0 and 9 lie outside and must leave the
        // picture as it is stored, like 1.
        char orientation;
        uint32_t colors[4];
    } const cases[] = {
        {0, {kRed, kGreen, kBlue, kWhite}},
        {1, {kRed, kGreen, kBlue, kWhite}},
        {2, {kGreen, kRed, kWhite, kBlue}},
        {3, {kWhite, kBlue, kGreen, kRed}},
        {4, {kBlue, kWhite, kRed, kGreen}},
        {5, {kRed, kBlue, kGreen, kWhite}},
        {6, {kBlue, kRed, kWhite, kGreen}},
        {7, {kWhite, kGreen, kBlue, kRed}},
        {8, {kGreen, kWhite, kRed, kBlue}},
        {9, {kRed, kGreen, kBlue, kWhite}},
    };
    std::string const jpeg = SavedAs(Quarters(96, 64), "quarters.jpg");
    for (auto const& c : cases) {
        // With 0 the picture keeps its size, with 20 it may be made smaller while it is decoded.
        // Turning has to work in both cases.
        for (int32_t wanted : {0, 20}) {
            Frame const frame = Read(WithOrientation(jpeg, c.orientation), wanted, wanted);
            ASSERT_TRUE(frame) << int(c.orientation);
            // The numbers from 5 to 8 exchange the sides, so 96 x 64 with its ratio of 3 : 2 comes
            // out as 2 : 3. The aspect ratio that the frame reports has to turn with it.
            bool const sideways = c.orientation >= 5 && c.orientation <= 8;
            EXPECT_EQ(frame->Width() * (sideways ? 3 : 2), frame->Height() * (sideways ? 2 : 3));
            EXPECT_EQ(frame->AspectRatioX() * frame->Height(), frame->AspectRatioY() * frame->Width());
            // The points lie three pixels inside each corner, away from the borders between the
            // quarters, where JPEG mixes colours.
            int32_t const right = frame->Width() - 4, bottom = frame->Height() - 4;
            EXPECT_LT(Difference(ColorAt(frame, 3, 3), c.colors[0]), 9) << int(c.orientation);
            EXPECT_LT(Difference(ColorAt(frame, right, 3), c.colors[1]), 9) << int(c.orientation);
            EXPECT_LT(Difference(ColorAt(frame, 3, bottom), c.colors[2]), 9) << int(c.orientation);
            EXPECT_LT(Difference(ColorAt(frame, right, bottom), c.colors[3]), 9) << int(c.orientation);
        }
    }
}

TEST_F(ImageFileTest, ScaledPicturesStillFillTheWantedSize)
{
    std::string const jpeg = SavedAs(Quarters(1000, 600), "large.jpg");
    // JPEGs shrink to a half, a quarter or an eighth, as long as both sides still reach the wanted
    // ones. A half is 500 x 300, so 501 needs the full size. For 10 x 150 the height decides: a
    // quarter has exactly 150 rows and 250 columns. Even 1 x 1 goes no further than an eighth.
    struct {
        int32_t wanted_width, wanted_height, width;
    } const cases[] = {{0, 0, 1000}, {5000, 10, 1000}, {501, 300, 1000}, {500, 300, 500}, {10, 150, 250}, {1, 1, 125}};
    for (auto c : cases) {
        Frame const frame = Read(jpeg, c.wanted_width, c.wanted_height);
        ASSERT_TRUE(frame);
        EXPECT_EQ(frame->Width(), c.width) << c.wanted_width;
    }
    std::string const png = SavedAs(Quarters(1000, 600), "large.png");
    // PNGs shrink by any whole factor. For 300 x 150 it is 3, which gives 333 x 200, because 4
    // would leave only 250 columns.
    for (auto [wanted, width] : {std::pair(0, 1000), {501, 1000}, {500, 500}, {300, 333}, {100, 100}}) {
        Frame const frame = Read(png, wanted, wanted / 2);
        ASSERT_TRUE(frame);
        EXPECT_EQ(frame->Width(), width) << wanted;
        // The ratio is that of the whole picture, since 333 x 200 is no longer exactly 5 : 3.
        EXPECT_EQ(frame->AspectRatioX() * 600, frame->AspectRatioY() * 1000);
        EXPECT_EQ(ColorAt(frame, frame->Width() - 1, 0), kGreen) << wanted;
    }
}

TEST_F(ImageFileTest, ReadsAllColorSpaces)
{
    // Without the Adobe mark 0 means no ink, so full magenta and yellow are red. With the mark the
    // same red is stored inverted. Black ink of 127 leaves 255 - 127 = 128, a middle gray.
    struct {
        const char* name;
        std::string file;
        uint32_t color;
    } const cases[] = {
        {"gray", JpegOf(JCS_GRAYSCALE, {128}, false), kGray},
        {"inks", JpegOf(JCS_CMYK, {0, 255, 255, 0}, false), kRed},
        {"inverted inks", JpegOf(JCS_CMYK, {255, 0, 0, 255}, true), kRed},
        {"inks and black", JpegOf(JCS_CMYK, {0, 0, 0, 127}, false), kGray},
        {"plain map", "P6\n2 1\n255\n\xFF\xFF\xFF\xFF\xFF\xFF", kWhite},
    };
    for (auto const& c : cases) {
        Frame const frame = Read(c.file);
        ASSERT_TRUE(frame) << c.name;
        // The second pixel of the first row exists even in the map of 2 x 1.
        EXPECT_LT(Difference(ColorAt(frame, 1, 0), c.color), 3) << c.name;
    }
}

TEST_F(ImageFileTest, ReadsTheColorsThatOtherProgramsWrote)
{
    struct {
        const char* name;
        const char* pixels;
        // Formats that store the exact values get 0. The others allow for rounding of deep samples
        // or for lossy coding.
        int tolerance;
    } const cases[] = {
        {"deep.png", "gray16be", 1},
        {"deep colors.png", "rgb48be", 2},
        {"a.tga", "bgr24", 0},
        {"a.tiff", "rgb24", 0},
        {"full range.avif", "yuvj420p", 4},
        {"limited range.avif", "yuv420p", 4},
        {"a.webp", "bgra", 2},
    };
    for (auto const& c : cases) {
        auto const made = base::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=0x808080:size=50x40",
            "-frames:v", "1", "-pix_fmt", c.pixels, folder / c.name});
        ASSERT_EQ(made.exit_code, 0) << made.output;
        Frame const read = file->Load(folder / c.name);
        ASSERT_TRUE(read) << c.name;
        // This is the very last pixel of 50 x 40, so a picture that was filled only in part
        // doesn't pass.
        EXPECT_LE(Difference(ColorAt(read, 49, 39), kGray), c.tolerance) << c.name;
    }
}

// Some programs name the place of the mask before that of the picture.
TEST_F(ImageFileTest, TakesNoMaskOfAnAvifPhotoForThePhoto)
{
    std::string const path = folder / "a.avif";
    for (std::string const pixels : {"yuv444p", "gray"}) {
        auto const made = base::RunProgram(
            {"ffmpeg", "-y", "-v", "error", "-f", "lavfi", "-i", "color=0x808080:size=50x40,format=" + pixels, "-f",
                "lavfi", "-i", "color=white:size=50x40,format=gray", "-map", "0", "-map", "1", "-frames:v", "1", path});
        ASSERT_EQ(made.exit_code, 0) << made.output;
        std::string photo = *base::ReadFile(path);
        // In front of the entries the box has 16 bytes: 4 of size, 4 of name, 4 of version and
        // flags, 2 of field widths and 2 of count. The rest belongs to two entries of equal
        // length, so a box of 44 bytes has entries of 14. Only the lowest byte of the size is
        // read, so the box must stay below 256 bytes.
        size_t const box = photo.find("iloc"), places = box + 12, size = (uint8_t(photo[box - 1]) - 16) / 2;
        // This exchanges the two entries, and the mask's now comes first. The mask is white, so
        // taking it for the photo would fail the comparison with gray.
        std::rotate(&photo[places], &photo[places + size], &photo[places + 2 * size]);
        Frame const read = Read(photo);
        ASSERT_TRUE(read) << pixels;
        EXPECT_LE(Difference(ColorAt(read, 1, 1), kGray), 4) << pixels;
    }
}

TEST_F(ImageFileTest, ConvertsTheLightOfHdrPhotosInLittleMemory)
{
    // The brightness climbs by one step of ten bits every three rows, from 64, which is black, to
    // 563 in the last row. The colour parts stay neutral at 512.
    auto const made = base::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i",
        "nullsrc=size=2000x1500,format=yuv420p10,geq=lum='64+Y/3':cb=512:cr=512", "-frames:v", "1", "-color_trc",
        "smpte2084", "-color_primaries", "bt2020", "-colorspace", "bt2020nc", "-usage", "realtime", "-cpu-used", "8",
        folder / "a.avif"});
    ASSERT_EQ(made.exit_code, 0) << made.output;
    // The system reports the peak in kilobytes, and it never falls. The difference of two calls
    // thus tells how far the loading between them raised it. Child processes such as ffmpeg are
    // not counted.
    auto const most_memory = [] {
        rusage usage;
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss;
    };
    [[maybe_unused]] long const before = most_memory();
    Frame const whole = file->Load(folder / "a.avif"), small = file->LoadScaled(folder / "a.avif", 500, 375);
    ASSERT_TRUE(whole && small);
#if !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
    // Both loads together may raise the peak by about 60 MB. Sanitizers need much memory of their
    // own, so the check is left out there.
    EXPECT_LT(most_memory() - before, 60'000);
#endif
    ASSERT_EQ(whole->Height(), 1500);
    ASSERT_EQ(small->Height(), 375);
    EXPECT_LT(Difference(ColorAt(whole, 0, 0), kBlack), 9);
    EXPECT_GT(ColorAt(whole, 0, 1499) & 255, 128);
    for (int32_t y = 0; y < 375; y++) {
        // Row y of the small picture stands for rows 4y to 4y + 3 of the whole one, and column 249
        // for columns 996 to 999. The comparison takes a row near the middle of that block.
        EXPECT_LE(Difference(ColorAt(whole, 999, y * 4 + 2), ColorAt(small, 249, y)), 4) << y;
        // The light rises slowly, so four rows in a block have to be nearly alike. A larger
        // difference would show as a stripe.
        EXPECT_LE(Difference(ColorAt(whole, 999, y * 4), ColorAt(whole, 999, y * 4 + 3)), 4) << y;
    }
}

TEST_F(ImageFileTest, ReadsTiffsOfScannersAndEditors)
{
    using Pixel = std::vector<uint8_t>;
    auto const rgb = [](uint8_t red, uint8_t green, uint8_t blue) { return Pixel{red, green, blue}; };
    // The fourth sample has no declared meaning. Taken for transparency, its 7 would make the
    // picture almost clear.
    auto const with_infrared = [](uint8_t red, uint8_t green, uint8_t blue) { return Pixel{red, green, blue, 7}; };
    auto const inks = [](uint8_t red, uint8_t green, uint8_t blue) {
        return Pixel{uint8_t(~red), uint8_t(~green), uint8_t(~blue), 0};
    };
    // The same byte twice is one sample of 16 bits, 0x34 becoming 0x3434, so the byte order
    // doesn't matter.
    auto const deep_gray = [](uint8_t red, uint8_t, uint8_t) { return Pixel{red, red}; };
    // The first byte is the lightness, with 255 for 100. The gray 0x34 has a lightness of about
    // 21.7 and so gets 55, and 0xE6 has about 91.3 and gets 233. The two zeros mean no colour.
    auto const lab_gray = [](uint8_t red, uint8_t, uint8_t) { return Pixel{uint8_t(red == 0x34 ? 55 : 233), 0, 0}; };
    TiffKind const kinds[] = {
        {"tiles", PHOTOMETRIC_RGB, COMPRESSION_LZW, 8, rgb, 0, true},
        {"JPEG", PHOTOMETRIC_YCBCR, COMPRESSION_JPEG, 8, rgb},
        {"JPEG tiles", PHOTOMETRIC_YCBCR, COMPRESSION_JPEG, 8, rgb, 0, true},
        {"infrared", PHOTOMETRIC_RGB, COMPRESSION_ADOBE_DEFLATE, 8, with_infrared, 1},
        {"inks", PHOTOMETRIC_SEPARATED, COMPRESSION_ADOBE_DEFLATE, 8, inks},
        {"deep gray", PHOTOMETRIC_MINISBLACK, COMPRESSION_LZW, 16, deep_gray},
        {"Lab", PHOTOMETRIC_CIELAB, COMPRESSION_LZW, 8, lab_gray},
    };
    Frame const colors = Quarters(70, 38);
    // The gray kinds keep only the red part, so they need a picture that has equal parts.
    Frame const grays = MakePicture(70, 38, [](int32_t x, int32_t) { return x < 35 ? 0xFF343434 : 0xFFE6E6E6; });
    for (auto& kind : kinds) {
        Frame const& picture = kind.pixel == deep_gray || kind.pixel == lab_gray ? grays : colors;
        WriteTiff(folder / "a.tif", picture, kind);
        // It starts as true, so the call has to clear it itself for a sound file.
        bool damaged = true;
        Frame const read = file->LoadAndCheck(folder / "a.tif", 0, 0, damaged);
        ASSERT_TRUE(read) << kind.name;
        EXPECT_FALSE(damaged) << kind.name;
        ASSERT_EQ(read->Width(), 70) << kind.name;
        ASSERT_EQ(read->Height(), 38) << kind.name;
        // Besides the corners, which lie partly in cut tiles and in the short last strip, this
        // takes two points inside the picture.
        for (auto [x, y] : {std::pair(0, 0), {69, 0}, {0, 37}, {69, 37}, {40, 10}, {10, 30}})
            EXPECT_LE(Difference(ColorAt(read, x, y), ColorAt(picture, x, y)), 9) << kind.name << ' ' << x << ' ' << y;

        // The directory comes last, behind the pixels.
        std::string spoilt = base::ReadFile(folder / "a.tif").value_or("");
        // The header names the place of the directory, low byte first. Only two bytes are read, so
        // the file must stay below 64 KB.
        size_t const directory = uint8_t(spoilt[4]) | uint8_t(spoilt[5]) << 8;
        // Clears the last third of what lies before the directory: with the directory at 3000,
        // bytes 2000 to 2999. Header and directory stay whole, so the picture still opens and only
        // its pixels are damaged.
        std::fill(spoilt.begin() + directory * 2 / 3, spoilt.begin() + directory, '\0');
        std::ofstream(folder / "a.tif", std::ios::binary) << spoilt;
        EXPECT_TRUE(file->LoadAndCheck(folder / "a.tif", 0, 0, damaged)) << kind.name;
        EXPECT_TRUE(damaged) << kind.name;
    }
}

TEST_F(ImageFileTest, ConvertsColorsAsTheirProfileSays)
{
    using namespace std::string_literals;
    std::vector<double> const kScreenCurve{2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045};
    constexpr cmsCIExyYTRIPLE kScreen{{0.64, 0.33, 1}, {0.30, 0.60, 1}, {0.15, 0.06, 1}};
    constexpr cmsCIExyYTRIPLE kP3{{0.680, 0.320, 1}, {0.265, 0.690, 1}, {0.150, 0.060, 1}};
    constexpr cmsCIExyYTRIPLE kAdobeRgb{{0.64, 0.33, 1}, {0.21, 0.71, 1}, {0.15, 0.06, 1}};
    std::string const p3 = RgbProfile(kP3, kScreenCurve);
    std::string const adobe_rgb = RgbProfile(kAdobeRgb, {563 / 256.0});
    std::string const bright = RgbProfile(kScreen, {1.8}), bright_gray = GrayProfile(1.8);
    std::string const inks = PrinterProfile(cmsSigCmykData, 4);
    // A JPEG marker holds less than 64 KB, so the added zeros force the profile into several. Its
    // own header still tells where it really ends.
    std::string const in_several_markers = p3 + std::string(200000, '\0');
    auto const rgb_jpeg = [](const std::string& profile) {
        return JpegOf(JCS_RGB, {0x60, 0xC4, 0x7E}, false, profile);
    };
    auto const tiff = [&](int photometric, std::vector<uint8_t> (*pixel)(uint8_t, uint8_t, uint8_t),
                          const std::string& profile) {
        WriteTiff(folder / "a.tif", MakePicture(20, 20, 0xFF60C47E),
            {"", photometric, COMPRESSION_LZW, 8, pixel, 0, false, profile});
        return base::ReadFile(folder / "a.tif").value_or("");
    };
    auto const rgb = [](uint8_t red, uint8_t green, uint8_t blue) { return std::vector{red, green, blue}; };
    auto const gray = [](uint8_t, uint8_t, uint8_t) { return std::vector<uint8_t>{128}; };
    auto const cyan = [](uint8_t, uint8_t, uint8_t) { return std::vector<uint8_t>{255, 0, 0, 0}; };
    auto const webp = [](const std::string& profile) {
        // RIFF stores sizes with the low byte first, hence the reversal. Content of odd length is
        // followed by a zero that the size doesn't count: 5 bytes get a size of 5 and take up 6.
        auto const chunk = [](const char* name, const std::string& content) {
            std::string const size = BigEndian(content.size());
            return name + std::string(size.rbegin(), size.rend()) + content + std::string(content.size() % 2, '\0');
        };
        std::string const pixels = "\x2F\x0F\xC0\x03\0\x07\x50\xE2\x82\xD5\xAF\xFF\x81\x88\xE8\x7F\0"s;
        return chunk("RIFF",
            "WEBP" + chunk("VP8X", "\x20\0\0\0\x0F\0\0\x0F\0\0"s) + chunk("ICCP", profile) + chunk("VP8L", pixels));
    };
    auto const avif = [&](const std::string& profile) {
        auto const made = base::RunProgram({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=0x808080:size=50x40",
            "-frames:v", "1", "-pix_fmt", "yuvj420p", folder / "a.avif"});
        EXPECT_EQ(made.exit_code, 0) << made.output;
        // The box's size includes 12 bytes for itself: 4 of size, 4 of name and 4 of kind. It
        // lands behind all that ffmpeg wrote, so the reader has to find it there.
        return base::ReadFile(folder / "a.avif").value_or("") + BigEndian(profile.size() + 12) + "colrprof" + profile;
    };

    // The camera's setting, as its interoperability index and its number for the colours tell it.
    auto const with_index = [](const std::string& jpeg, const std::string& index, const std::string& colors) {
        // Places count from the "MM", not from the start of the block. The main directory begins
        // at 8 and takes 2 + 12 + 4 bytes, so the next is at 26 or 0x1A. That one has two entries
        // and takes 30 bytes, so the last is at 56 or 0x38.
        std::string const exif = "Exif\0\0MM\0\x2A\0\0\0\x08"s +
            "\0\1" // the main directory leads to that of the photo
            "\x87\x69\0\4\0\0\0\1\0\0\0\x1A\0\0\0\0"s +
            "\0\2" // and this to the one with the index
            "\xA0\1\0\3\0\0\0\1"s +
            colors +
            "\0\0"
            "\xA0\5\0\4\0\0\0\1\0\0\0\x38\0\0\0\0"s +
            "\0\1"
            "\0\1\0\2\0\0\0\4"s +
            index + "\0\0\0\0\0"s;
        // The block goes right behind the two bytes that open a JPEG. Its length counts its own
        // two bytes, here 80 + 2 = 82. Only the low byte is filled in, so the block can't grow
        // beyond 253 bytes.
        return jpeg.substr(0, 2) + "\xFF\xE1\0"s + static_cast<char>(exif.size() + 2) + exif + jpeg.substr(2);
    };
    std::string const of_camera = JpegOf(JCS_RGB, {0x74, 0xC6, 0x7C}, false);
    // By the number of its primaries, in the file's header or in the picture.
    auto const numbered_avif = [&](const std::string& primaries, char number) {
        std::string const picture = "color=0x60C47E:size=50x40,format=yuv444p10,setparams=color_primaries=";
        auto const made = base::RunProgram({"ffmpeg", "-y", "-v", "error", "-f", "lavfi", "-i", picture + primaries,
            "-frames:v", "1", "-color_primaries", primaries, "-crf", "0", folder / "a.avif"});
        EXPECT_EQ(made.exit_code, 0) << made.output;
        std::string file = base::ReadFile(folder / "a.avif").value_or("");
        // The number of the primaries takes the two bytes behind the eight letters, and this is
        // the lower one. The encoder got its own value above, so header and picture can disagree.
        // The cases show that the header wins if it names something, and that 2 there leaves the
        // choice to the picture.
        file.at(file.find("colrnclx") + 9) = number;
        return file;
    };

    // The stored green is 60C47E, and 28C778 is what the same numbers mean in P3, expressed for
    // the screen. A gray of 128 at a power of 1.8 has about 0.289 of full light, which the
    // screen's curve shows as 146 or 0x92.
    constexpr uint32_t kGreenSeen = 0xFF28C778, kGreenStored = 0xFF60C47E, kBrightSeen = 0xFF929292;
    // The printer's profile gives one full ink a lightness of 50, which is 119 or 0x77 on the
    // screen. Without a usable profile the same ink stays pure cyan.
    constexpr uint32_t kCyanSeen = 0xFF777777, kCyanStored = 0xFF00FFFF;
    struct {
        const char* name;
        std::string file;
        uint32_t color;
    } const cases[] = {
        {"JPEG", rgb_jpeg(p3), kGreenSeen},
        {"JPEG of a camera", JpegOf(JCS_RGB, {0x74, 0xC6, 0x7C}, false, adobe_rgb), kGreenSeen},
        {"JPEG with a large profile", rgb_jpeg(in_several_markers), kGreenSeen},
        {"JPEG, gray", JpegOf(JCS_GRAYSCALE, {128}, false, bright_gray), kBrightSeen},
        {"JPEG, inks", JpegOf(JCS_CMYK, {255, 0, 0, 0}, false, inks), kCyanSeen},
        {"JPEG, inverted inks", JpegOf(JCS_CMYK, {0, 255, 255, 255}, true, inks), kCyanSeen},
        {"PNG", PngOf("\x60\xC4\x7E", p3), kGreenSeen},
        {"PNG, half clear", PngOf("\x60\xC4\x7E\x80", p3), kGreenSeen & 0x80FFFFFF},
        {"PNG, gray", PngOf("\x80", bright_gray), kBrightSeen},
        {"TIFF", tiff(PHOTOMETRIC_RGB, rgb, p3), kGreenSeen},
        {"TIFF, gray", tiff(PHOTOMETRIC_MINISBLACK, gray, bright_gray), kBrightSeen},
        {"TIFF, inks", tiff(PHOTOMETRIC_SEPARATED, cyan, inks), kCyanSeen},
        {"WebP", webp(p3), kGreenSeen},
        {"AVIF", avif(bright), kBrightSeen},
        {"JPEG with a camera's note", with_index(of_camera, "R03", "\xFF\xFF"), kGreenSeen},
        {"AVIF, P3 in the header", numbered_avif("unknown", 12), kGreenSeen},
        {"AVIF, P3 in the picture", numbered_avif("smpte432", 2), kGreenSeen},
        {"AVIF, P3 of projectors", numbered_avif("unknown", 11), 0xFF3FC777},

        // These leave the picture as it is.
        {"the screen's own", rgb_jpeg(RgbProfile(kScreen, kScreenCurve)), kGreenStored},
        {"cut", rgb_jpeg(p3.substr(0, 300)), kGreenStored},
        {"no profile", rgb_jpeg("profile"), kGreenStored},
        {"a camera's usual note", with_index(rgb_jpeg(""), "R98", "\0\1"s), kGreenStored},
        {"converted behind the camera", with_index(rgb_jpeg(""), "R03", "\0\1"s), kGreenStored},
        {"AVIF of the screen", numbered_avif("smpte432", 1), kGreenStored},
        {"all is black", rgb_jpeg(RgbProfile(kScreen, {1, 0, 0, 0, 0})), kGreenStored},
        {"a printer's", rgb_jpeg(PrinterProfile(cmsSigRgbData, 3)), kGreenStored},
        {"gray for colors", rgb_jpeg(bright_gray), kGreenStored},
        {"cut, with a curve", PngOf("\x80", bright_gray.substr(0, 200)), 0xFFBABABA},
        {"colors for gray", JpegOf(JCS_GRAYSCALE, {128}, false, bright), kGray},
        {"colors for inks", JpegOf(JCS_CMYK, {255, 0, 0, 0}, false, p3), kCyanStored},
        {"colors for a TIFF's inks", tiff(PHOTOMETRIC_SEPARATED, cyan, p3), kCyanStored},
    };
    for (auto const& c : cases) {
        // The pictures have one colour, so loading them smaller must give the same result as
        // loading them whole.
        for (int32_t wanted : {0, 5}) {
            Frame const frame = Read(c.file, wanted, wanted);
            ASSERT_TRUE(frame) << c.name;
            EXPECT_LE(Difference(ColorAt(frame, 1, 0), c.color), 2)
                << c.name << ' ' << std::hex << ColorAt(frame, 1, 0);
        }
    }
}

// The block tells a quarter turn to the right.
TEST_F(ImageFileTest, TurnsPhotosOfAllFormatsUpright)
{
    using namespace std::string_literals;
    std::string png = SavedAs(Quarters(30, 20), "a.png");
    std::string const block = "MM\0\x2A\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0"s;
    // The signature takes 8 bytes and the header chunk 25: length, name, 13 of content and
    // checksum. The new chunk has to come after these and before the pixels.
    constexpr size_t kBehindHeader = 33;
    // The last four bytes are the checksum of name and block, so any change to the block needs new
    // ones. The length has one variable byte and therefore stays below 256.
    png.insert(kBehindHeader, "\0\0\0"s + char(block.size()) + "eXIf" + block + "\x5A\xD4\x9F\x3B");

    // Two pixels, red and white, with the least that the format asks for.
    std::string const tiff = "II*\0\x08\0\0\0"
                             "\x09\0"
                             "\0\1\3\0\1\0\0\0\2\0\0\0" // width
                             "\1\1\3\0\1\0\0\0\1\0\0\0" // height
                             "\2\1\3\0\1\0\0\0\x08\0\0\0" // bits
                             "\6\1\3\0\1\0\0\0\1\0\0\0" // 0 is black
                             "\x11\1\4\0\1\0\0\0\x7A\0\0\0" // where the pixels lie
                             "\x12\1\3\0\1\0\0\0\6\0\0\0" // orientation
                             "\x15\1\3\0\1\0\0\0\1\0\0\0" // samples in a pixel
                             "\x16\1\3\0\1\0\0\0\1\0\0\0" // rows in a strip
                             "\x17\1\4\0\1\0\0\0\2\0\0\0" // bytes in a strip
                             "\0\0\0\0\x80\xFF"s;
    // A quarter turn to the right brings the lower left corner to the top left, and the lower
    // right one to the bottom left. So blue stands above white in the PNG, and the TIFF's left
    // pixel, 0x80, above its right one.
    struct {
        const char* name;
        std::string file;
        uint32_t top, bottom;
    } const cases[] = {{"png", png, kBlue, kWhite}, {"tiff", tiff, kGray, kWhite}};
    for (auto const& c : cases) {
        Frame const frame = Read(c.file);
        ASSERT_TRUE(frame) << c.name;
        EXPECT_LT(frame->Width(), frame->Height()) << c.name;
        EXPECT_LE(Difference(ColorAt(frame, 0, 0), c.top), 1) << c.name;
        EXPECT_LE(Difference(ColorAt(frame, 0, frame->Height() - 1), c.bottom), 1) << c.name;
    }
}

TEST_F(ImageFileTest, KeepsWhatItSaves)
{
    // Half clear orange on the left. A format without transparency shows it as if laid on black:
    // 255 * 128 / 255 = 128 and 128 * 128 / 255 = 64, which gives 804000.
    Frame const clear = MakePicture(5, 3, [](int32_t x, int32_t) { return x < 2 ? 0x80FF8000 : kBlue; });
    Frame const bottom_up = Quarters(6, 4);
    // Only the meaning of the rows changes, not their place in memory. The row that was on top now
    // counts as the lowest, so blue is expected in the upper left corner.
    bottom_up->SetColorSpace(kBgraBottomUp);
    struct {
        const char* name;
        Frame frame;
        uint32_t corner;
        int tolerance;
    } const cases[] = {
        {"clear.png", clear, 0x80FF8000, 0},
        // The others know no transparency.
        {"clear.bmp", clear, 0xFF804000, 0},
        {"upside down.png", bottom_up, kBlue, 0},
        {"upside down.bmp", bottom_up, kBlue, 0},
        {"Übermut 雪 😀.PNG", clear, 0x80FF8000, 0},
        {"photo.JPEG", MakePicture(16, 16, 0xFF406080), 0xFF406080, 3},
    };
    for (auto const& c : cases) {
        ASSERT_EQ(file->Save(c.frame.Get(), 0, folder / c.name), S_OK) << c.name;
        Frame const read = file->Load(folder / c.name);
        ASSERT_TRUE(read) << c.name;
        EXPECT_EQ(read->Width(), c.frame->Width()) << c.name;
        EXPECT_LE(Difference(ColorAt(read, 0, 0), c.corner), c.tolerance) << c.name;
    }
    EXPECT_TRUE(SavedAs(clear, "a.png").starts_with("\x89PNG"));
    // A type other than 0 goes before the ending of the name: 2 writes a JPEG, as its first two
    // bytes show, into a file called .png.
    EXPECT_EQ(file->Save(clear.Get(), 2, folder / "type counts.png"), S_OK);
    EXPECT_TRUE(base::ReadFile(folder / "type counts.png")->starts_with("\xFF\xD8"));
    // With type 0 and no ending nothing tells the format, so saving has to fail. The next two
    // calls fail for a missing folder and a missing picture.
    EXPECT_NE(file->Save(clear.Get(), 0, folder / "no kind"), S_OK);
    EXPECT_NE(file->Save(clear.Get(), 3, folder / "no folder/a.png"), S_OK);
    EXPECT_NE(file->Save(nullptr, 3, folder / "nothing.png"), S_OK);
}

TEST_F(ImageFileTest, ShowsWhatADamagedPhotoStillHolds)
{
    // The generator starts from its fixed seed, so each run gets the same picture. Noise hardly
    // compresses, so a file cut in the middle breaks off inside the pixels.
    Frame const noise =
        MakePicture(80, 80, [random = std::minstd_rand()](int32_t, int32_t) mutable { return random() | 0xFF000000; });
    for (const char* name : {"a.jpg", "a.png"}) {
        std::string const whole = SavedAs(noise, name);
        Frame const expected = Read(whole);
        // Forty bytes hold no pixels yet, and then no picture at all is expected rather than an
        // empty one.
        EXPECT_FALSE(Read(whole.substr(0, 40))) << name;

        Frame const half = Read(whole.substr(0, whole.size() / 2));
        ASSERT_TRUE(half) << name;
        bool damaged = false;
        // This loads what the last call of Read stored, here the half file, so no other Read may
        // come between. Damage has to be noticed in a reduced picture too.
        file->LoadAndCheck(folder / "read", 20, 20, damaged);
        EXPECT_TRUE(damaged) << name;
        // The picture keeps its full height even though the lower rows are missing from the file.
        EXPECT_EQ(half->Height(), 80);
        EXPECT_EQ(ColorAt(half, 5, 5), ColorAt(expected, 5, 5)) << name;

        // Only the end mark is missing.
        Frame const nearly_whole = Read(whole.substr(0, whole.size() - 2));
        // The two bytes are the JPEG's end mark, or part of the checksum of the PNG's last chunk.
        // No pixel is lost, so this must not count as damage.
        ASSERT_TRUE(nearly_whole) << name;
        file->LoadAndCheck(folder / "read", 0, 0, damaged);
        EXPECT_FALSE(damaged) << name;
        EXPECT_EQ(ColorAt(nearly_whole, 79, 79), ColorAt(expected, 79, 79)) << name;
        int32_t width = 0, height = 0;
        EXPECT_TRUE(file->ReadSize(folder / "read", width, height)) << name;
        EXPECT_EQ(width, 80);
    }
    std::string const jpeg = SavedAs(noise, "a.jpg");
    EXPECT_FALSE(Read(jpeg.substr(0, jpeg.find("\xFF\xDA") + 20))) << "a header shows nothing";

    // Of 16 pixels only the first makes sense. The second file breaks off there.
    constexpr char gif[] = "GIF89a\4\0\4\0\x80\0\0\xFF\xFF\xFF\0\0\0,\0\0\0\0\4\0\4\0\0\2\2\xC4\1\0;";
    // The array's closing zero is not part of the file, hence the one byte less. With three more
    // missing, the data ends inside its block.
    for (size_t const missing : {0, 3}) {
        EXPECT_TRUE(Read(std::string(gif, sizeof gif - 1 - missing))) << missing;
        bool damaged = false;
        file->LoadAndCheck(folder / "read", 0, 0, damaged);
        EXPECT_TRUE(damaged) << missing;
    }
}

TEST_F(ImageFileTest, CallsNoPhotoDamagedThatCouldNotBeRead)
{
    // The larger noise makes files that take several reads, so that there are different places to
    // fail.
    Frame const noise = MakePicture(
        160, 160, [random = std::minstd_rand()](int32_t, int32_t) mutable { return random() | 0xFF000000; });
    SavedAs(noise, "a.jpg");
    auto const rgb = [](uint8_t red, uint8_t green, uint8_t blue) { return std::vector{red, green, blue}; };
    WriteTiff(folder / "a.tif", noise, {"strips", PHOTOMETRIC_RGB, COMPRESSION_LZW, 8, rgb});
    for (const char* name : {"a.jpg", "a.tif"}) {
        int unread = 0;
        // Each round fails one read later. If loading takes five reads, rounds 1 to 5 leave the
        // counter at 0, and round 6 leaves it at 1. That means no read failed, and the loop ends.
        for (int read = 1; failing_read == 0; read++) {
            failing_read = read;
            bool damaged = false;
            unread += !file->LoadAndCheck(folder / name, 0, 0, damaged);
            // A failed read says nothing about the file, so it must not be called damaged, whether
            // or not a picture came back.
            EXPECT_FALSE(damaged) << name << ", read " << read;
        }
        // The last round leaves a count behind, which would otherwise make a read fail in the next
        // file or in a later test.
        failing_read = 0;
        // This also proves that the loader really uses the replaced fread on this thread.
        // Otherwise the loop would end after one round without testing anything.
        EXPECT_GT(unread, 2) << name;
    }
}

TEST_F(ImageFileTest, SurvivesSpoiltBytes)
{
    Frame const noise =
        MakePicture(80, 80, [random = std::minstd_rand()](int32_t, int32_t) mutable { return random() | 0xFF000000; });
    for (const char* name : {"a.jpg", "a.png", "a.bmp"}) {
        // Any answer will do, as long as there is one.
        std::string const whole = SavedAs(noise, name);
        // The fixed seed repeats the same spoilt files on each run, so a crash can be reproduced.
        std::minstd_rand random;
        // The first 200 rounds change bytes among the first 200, where the headers lie. The other
        // 100 spread them over the whole file. The file must have at least 200 bytes.
        for (int round = 0; round < 300; round++) {
            std::string spoilt = whole;
            for (int i = 0; i < 3; i++)
                spoilt[random() % (round < 200 ? 200 : spoilt.size())] = static_cast<char>(random());
            Read(spoilt);
        }
    }
    EXPECT_FALSE(file->Load(folder / "missing.jpg"));
    EXPECT_FALSE(file->Load(folder / ""));
}

// Both kinds of files are built the same way.
TEST_F(ImageFileTest, TellsPicturesFromFilms)
{
    for (const char* name : {"a.avif", "a.gif", "a.tiff", "a.webp", "a.ppm", "a.tga", "a.mp4", "a.mov", "a.mpg"}) {
        auto const made = base::RunProgram(
            {"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc=size=320x240", "-frames:v", "1", folder / name});
        ASSERT_EQ(made.exit_code, 0) << made.output;
        int32_t width = 0, height = 0;
        // Of these names only those of the films contain ".m". For them the size must stay at 0 x
        // 0.
        bool const is_picture = std::string_view(name).find(".m") == std::string::npos;
        EXPECT_EQ(file->ReadSize(folder / name, width, height), is_picture) << name;
        EXPECT_EQ(width * height, is_picture ? 320 * 240 : 0) << name;
        EXPECT_EQ(file->Load(folder / name) != nullptr, is_picture) << name;
    }
}

TEST_F(ImageFileTest, RefusesAbsurdSizes)
{
    std::string png = SavedAs(MakePicture(8, 8, kRed), "a.png");
    std::string bmp = SavedAs(MakePicture(8, 8, kRed), "a.bmp");
    std::string jpeg = SavedAs(MakePicture(8, 8, kRed), "a.jpg");
    // Width and height begin at byte 16, behind the signature of 8, the chunk's length and its
    // name. Each becomes 2147483647, so their product overflows 32 bits many times over.
    png.replace(16, 8, "\x7F\xFF\xFF\xFF\x7F\xFF\xFF\xFF");
    // In a BMP they lie at 18, behind the file header of 14 bytes and a size field of 4, with the
    // low byte first.
    bmp.replace(18, 8, "\xFF\xFF\xFF\x7F\xFF\xFF\xFF\x7F");
    size_t const frame_header = jpeg.find("\xFF\xC0");
    ASSERT_NE(frame_header, std::string::npos);
    // The height begins five bytes into the frame header, behind the mark, the length and the
    // sample depth, and the width follows. 0xFFDC is 65500, the longest side that libjpeg accepts.
    jpeg.replace(frame_header + 5, 4, "\xFF\xDC\xFF\xDC");
    EXPECT_FALSE(Read(png));
    EXPECT_FALSE(Read(bmp));
    EXPECT_FALSE(Read(jpeg));
    jpeg.replace(frame_header + 5, 4, "\x75\x30\x75\x30");
    EXPECT_FALSE(Read(jpeg)) << "30000 x 30000 pixels in some hundred bytes";
    EXPECT_FALSE(Read(std::string("P6\n100000 100000\n255\n")));

    WriteTiff(folder / "a.tif", MakePicture(8, 8, kRed),
        {"gray", PHOTOMETRIC_MINISBLACK, COMPRESSION_LZW, 8,
            [](uint8_t red, uint8_t, uint8_t) { return std::vector{red}; }});
    std::string tiff = *base::ReadFile(folder / "a.tif");
    // The unchanged file has to load, so that the refusal below can only come from the number of
    // samples.
    EXPECT_TRUE(Read(tiff));
    // This is the directory entry for the samples in a pixel: number, type, count and value. The
    // value begins at its ninth byte. The length is given because the text contains zeros.
    size_t const samples = tiff.find(std::string("\x15\1\3\0\1\0\0\0\1\0", 10));
    ASSERT_NE(samples, std::string::npos);
    tiff.replace(samples + 8, 2, "\xFF\xFF");
    EXPECT_FALSE(Read(tiff)) << "65535 samples in a pixel";

    // 16000 x 16000 pixels, which a decoder would fill for half a minute.
    constexpr char webp[] = "RIFF\x1E\0\0\0WEBPVP8L\x11\0\0\0\x2F\x7F\xFE\x9F\x0F\7\x50\xC0"
                            "\2\x35\xB8\xFF\x81\x88\xE8\x7F\0";
    // Here the array's closing zero is wanted. It fills the chunk of 17 bytes up to an even
    // length: 20 + 17 + 1 = 38, which is the 0x1E in the header plus the 8 bytes before its
    // content.
    EXPECT_FALSE(Read(std::string(webp, sizeof webp)));
}
