/*
 * Films and sounds are made with ffmpeg or WriteFilm, in some tests changed byte by byte, and then
 * read through CVideoFile3. What comes back is compared with what was put in: numbers drawn into
 * pictures, fields of colour, tones and bursts of noise at known places. Damaged and unsuitable
 * files must be refused or end early. Each test works in a temporary folder of its own, and the
 * helpers between them write sources or fetch single pictures as plain values.
 */
#include "films.h"

#include "platform/base/numbers.h"
#include "platform/com/events.h"

#include <array>
#include <fstream>
#include <sys/stat.h>

namespace media {
namespace {

namespace fs = std::filesystem;

TEST(FileReader, FindsEveryFrameAtItsTime)
{
    constexpr int kFrames = 170;
    auto const dvd = static_cast<int32_t>(FileType::DvdFolder);
    struct {
        const char* name;
        double rate;
        int32_t type;
    } const cases[] = {{"a.mpg", 25, 0}, {"b.mpg", 29.97, 0}, {"c.mp4", 29.97, 0}, {"d.mkv", 25, 0}, {"e.avi", 25, 0},
        {"f.ts", 29.97, 0}, {"g.wmv", 25, 0}, {"h/VIDEO_TS/VTS_01_1.VOB", 25, dvd},
        {"i/VIDEO_TS/VTS_01_1.VOB", 29.97, dvd}};
    base::TempFolder const folder;
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        fs::path const path = folder.Location() / c.name;
        // A DVD is written into a folder but opened by the VOB file within it.
        WriteFilm(c.type ? path.parent_path() : path, kFrames, c.rate, c.type);
        // The times are worked out from the rate as a fraction, because the rounded 29.97 is not
        // quite the rate of the pictures.
        auto const exact = ExactFrameRate(c.rate);
        double const length = 1000.0 * exact.denominator / exact.numerator;

        auto const file = Open(path);
        ASSERT_EQ(file->VideoTracksCount(), 1);
        EXPECT_EQ(file->VideoFormat()->FrameRate(), c.rate);
        EXPECT_NEAR(file->VideoDuration(), kFrames * length, 1);
        ComPtr<IVODUzuruData> frame;
        for (int i = 0; i < kFrames; i++) {
            // The position is the time of the picture that comes next, so it is asked before
            // reading.
            EXPECT_NEAR(file->VideoPosition(), i * length, 1);
            ASSERT_EQ(file->ReadVideo(frame), S_OK);
            ASSERT_EQ(NumberOf(frame), i);
            EXPECT_NEAR(frame->TimeStamp(), i * length, 1);
        }
        // The end is no error: reading succeeds and gives null.
        EXPECT_EQ(file->ReadVideo(frame), S_OK);
        EXPECT_FALSE(frame);

        // Far ahead, back, the very next, the last and the first picture, so that decoding has to
        // go on as well as start over.
        for (int wanted : {100, 3, 4, 169, 60, 45, 0, 168}) {
            EXPECT_EQ(file->Seek((wanted + 0.3) * length), S_OK);
            // A seek into the middle of a picture moves the position back to where the picture
            // begins.
            EXPECT_NEAR(file->VideoPosition(), wanted * length, 1);
            ASSERT_EQ(file->ReadVideo(frame), S_OK);
            EXPECT_EQ(NumberOf(frame), wanted);
        }
        file->Seek(20 * length);
        // Skipping counts from the current position: 20 and 45 pictures lead to picture 65.
        file->SkipVideo(45 * length);
        EXPECT_EQ(file->ReadVideo(frame), S_OK);
        EXPECT_EQ(NumberOf(frame), 65);
        file->SetSeekMode(SeekMode::KeyFrameBefore);
        file->Seek(100 * length);
        // In this mode the place found may be earlier than the one asked for, but not later. The 1
        // allows for rounding.
        EXPECT_LE(file->VideoPosition(), 100 * length + 1);
        // Beyond the end reading must still succeed.
        file->Seek(kFrames * length + 1000);
        EXPECT_EQ(file->ReadVideo(frame), S_OK);
    }
}

TEST(FileReader, SeeksToKeyFramesInEveryKindOfFile)
{
    base::TempFolder const folder;
    // A key frame comes with every twelfth picture, that is every 480 ms. Changes of scene are
    // kept from adding others by the threshold of 0 passed to ffmpeg.
    constexpr double kFrame = 40, kGroup = 12 * kFrame, kLength = 250 * kFrame;
    struct {
        const char* name;
        const char* codec;
        const char* b_frames;
    } const cases[] = {{"a.mpg", "mpeg2video", "2"}, {"b.ts", "libx264", "2"}, {"c.mp4", "mpeg2video", "2"},
        {"d.mkv", "mpeg2video", "2"}, {"e.avi", "mpeg4", "0"}};
    for (auto [name, codec, b_frames] : cases) {
        fs::path const path = folder.Location() / name;
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc=s=160x120:r=25:d=10", "-c:v", codec, "-g",
            "12", "-bf", b_frames, "-sc_threshold", "0", "-b:v", "2M", path});
        // The place found must not depend on whether pictures are decoded or passed on as packets.
        for (bool compressed : {false, true}) {
            auto const file = Open(path);
            file->SetSeekMode(SeekMode::KeyFrameBefore);
            file->SetCompressedVideo(compressed);
            // 480 ms is itself a key frame, while 479 leads back to 0. 3333 ms is in the seventh
            // group, which begins at 6 times 480, or 2880, and 9999 leads to 9600.
            for (double ms : {3333.0, 480.0, 479.0, 5760.0, 9999.0, 1000.0, 0.0}) {
                file->Seek(ms);
                EXPECT_NEAR(file->VideoPosition(), std::floor(std::min(ms, kLength) / kGroup) * kGroup, 1)
                    << name << (compressed ? " compressed " : " ") << ms;
            }
        }
    }
}

// Many files only say when a picture is decoded, some not even that.
TEST(FileReader, ShowsFilmsWithoutPresentationTimesToTheirEnd)
{
    // Not a multiple of the 12 pictures in a group, so the film breaks off within one.
    constexpr int kFrames = 121;
    struct {
        const char* name;
        const char* codec;
        double rate;
    } const cases[] = {
        {"a.asf", "mpeg2video", 25}, {"b.avi", "mpeg4", 25}, {"c.avi", "libx264", 10}, {"d.h264", "libx264", 25}};
    TemporaryFolder const folder;
    std::string const film = folder / "film.mp4";
    WriteFilm(film, kFrames, 25);
    for (auto [name, codec, rate] : cases) {
        SCOPED_TRACE(name);
        std::string const path = folder / name;
        // Placed before the input, the rate does not drop or repeat pictures but times the same
        // 121 anew: at 10 a second the film lasts 12,100 ms.
        OutputOf({"ffmpeg", "-v", "error", "-r", base::ToText(rate), "-i", film, "-an", "-c:v", codec, "-g", "12",
            "-bf", "2", "-b:v", "2M", path});
        auto const file = Open(path);
        double const length = 1000 / rate;
        EXPECT_NEAR(file->VideoDuration(), kFrames * length, 1);
        ComPtr<IVODUzuruData> frame;
        for (int i = 0; i < kFrames; i++) {
            ASSERT_EQ(file->ReadVideo(frame), S_OK);
            ASSERT_EQ(NumberOf(frame), i);
            EXPECT_NEAR(frame->TimeStamp(), i * length, 1);
        }
        // Seeks to the last 14 pictures from behind, 120 down to 107. These are more than one
        // group, and they include those that a decoder holds back until it is told that no more
        // packets come.
        for (int wanted = kFrames; wanted-- > kFrames - 14;) {
            file->Seek((wanted + 0.3) * length);
            ASSERT_EQ(file->ReadVideo(frame), S_OK);
            EXPECT_EQ(NumberOf(frame), wanted);
        }
    }
}

// Right leaves the file as it is, All marks every picture, None takes the marks away, and Late
// moves each mark to the picture after the real key frame.
enum class Marks { Right, All, None, Late };

// Changes which pictures the index of a film calls key frames.
void SetMarks(const fs::path& path, Marks marks)
{
    std::string bytes = *base::ReadFile(path);
    // The AVI index lies near the end of the file, hence the search from behind. A film has one
    // table or the other, and the AVI one decides which way is taken.
    size_t const avi = bytes.rfind("idx1"), mp4 = bytes.find("stss");
    if (avi != std::string::npos) {
        // Behind the name and the size, 4 bytes each, come entries of 16 bytes. Byte 4 of an entry
        // holds the lowest flags, of which 0x10 marks a key frame.
        for (size_t entry = avi + 8; entry + 16 <= bytes.size(); entry += 16)
            bytes[entry + 4] = marks == Marks::All ? 0x10 : 0;
    } else if (marks == Marks::All) {
        // Readers pass over a box called "free", and an MP4 track without a table of key frames
        // counts as having nothing else.
        bytes.replace(mp4, 4, "free");
    } else {
        // The count's lowest byte is at 11, and the entries of 4 bytes follow from 12 on, so the
        // lowest byte of the first is at 15. Pictures 1, 61 and 121 become 2, 62 and 122, which
        // still fit into one byte.
        for (int i = 0; i < bytes[mp4 + 11]; i++)
            bytes[mp4 + 15 + 4 * i]++;
    }
    std::ofstream(path, std::ios::binary) << bytes;
}

// Empty at the end and also when reading fails. The pixels are copied, so they stay valid when the
// next picture is read.
std::vector<uint8_t> NextPicture(IVideoFile3& file)
{
    ComPtr<IVODUzuruData> data;
    if (file.ReadVideo(data) != S_OK || !data)
        return {};
    auto const frame = data.As<IKIVUncompressedVideoFrame>();
    return {frame->Buffer(), frame->Buffer() + frame->DataSize()};
}

TEST(FileReader, ShowsWholePicturesWhateverIsMarkedAsKeyFrame)
{
    // With 60 pictures to a group the real key frames are 2400 ms apart.
    constexpr double kFrame = 40, kGroup = 60 * kFrame;
    struct {
        const char* name;
        const char* codec;
        Marks marks;
    } const cases[] = {{"a.ts", "mpeg4", Marks::Right}, {"b.avi", "mpeg4", Marks::All}, {"c.avi", "mpeg4", Marks::None},
        {"d.mp4", "libx265", Marks::All}, {"e.mp4", "libvpx-vp9", Marks::Late}};
    base::TempFolder const folder;
    for (auto [name, codec, marks] : cases) {
        SCOPED_TRACE(name);
        fs::path const path = folder.Location() / name;
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=s=160x120:r=25:d=6", "-c:v", codec, "-g",
            "60", "-b:v", "500k", path});
        if (marks != Marks::Right)
            SetMarks(path, marks);

        auto const file = Open(path);
        std::vector<std::vector<uint8_t>> pictures;
        // The pictures decoded in one go from the start serve as the pattern for those found by
        // seeking.
        while (pictures.empty() || !pictures.back().empty())
            pictures.push_back(NextPicture(*file));
        // 6 seconds of 25 pictures and the empty one that ended the loop. A failure on the way
        // would end it too early and show here.
        ASSERT_EQ(pictures.size(), 151u);
        // 59 closes the first group and 61 comes just after the second begins, where a wrong mark
        // does most harm. If decoding began at a picture that is no key frame, the bytes would
        // differ from the pattern.
        for (int wanted : {100, 59, 130, 61, 3}) {
            file->Seek((wanted + 0.3) * kFrame);
            EXPECT_EQ(NextPicture(*file), pictures[wanted]) << wanted;
        }
        file->SetCompressedVideo(true);
        // Packets are of use only from a real key frame on, so the position has to be a multiple
        // of 2400 ms whatever the index says.
        for (double ms : {5000.0, 4000.0, 1000.0}) {
            file->Seek(ms);
            EXPECT_LE(file->VideoPosition(), ms);
            // The remainder is the distance to the nearest multiple, so 2399.9 counts as -0.1 and
            // not as almost a whole group.
            EXPECT_NEAR(std::remainder(file->VideoPosition(), kGroup), 0, 1);
        }
    }
}

// Pictures with fine colours by an old x264 are decoded in another way, and only the first packet names the version.
TEST(FileReader, KnowsWhichX264WroteAClipFromAnyPlaceOn)
{
    constexpr std::string_view kVersion = "x264 - core ";
    base::TempFolder const folder;
    fs::path const recent = folder.Location() / "recent.mp4", old = folder.Location() / "old.mp4";
    // 1200 ms is picture 30, and a group has 25, so decoding can begin with the second key frame,
    // without the first packet ever being met on the way.
    auto const picture_amid = [](const fs::path& path) {
        auto const file = Open(path);
        file->Seek(1200);
        return NextPicture(*file);
    };
    std::pair<const char*, const char*> constexpr kCases[] = {
        {"libx264", "yuv444p"}, {"libx264", "yuvj444p"}, {"libx264", "yuv444p10le"}, {"libx264rgb", "gbrp"}};
    for (auto [codec, format] : kCases) {
        OutputOf({"ffmpeg", "-y", "-v", "error", "-f", "lavfi", "-i", "testsrc2=s=160x120:r=25:d=2", "-c:v", codec,
            "-pix_fmt", format, "-g", "25", recent});
        std::string film = *base::ReadFile(recent);
        // Only the three digits of the version differ between the two files. If their pictures
        // differ as well, the reader must have found the version and told the decoder.
        std::ofstream(old, std::ios::binary) << film.replace(film.find(kVersion) + kVersion.size(), 3, "150");
        EXPECT_NE(picture_amid(old), picture_amid(recent)) << format;
    }
}

// A burst of noise that begins at this sample of every second.
constexpr int kBurst = 12'345;

// Writes bare 16-bit samples of one channel. Noise suits this better than a tone: no piece of it
// resembles another, so a shift by a single sample shows when two readings are compared.
void WriteBursts(const fs::path& path, int32_t rate, double seconds)
{
    auto const sound = MakeAudio(rate, 1, 16, static_cast<int32_t>(rate * seconds));
    auto* const values = reinterpret_cast<int16_t*>(sound->WritableSamples());
    uint32_t seed = 1;
    for (int32_t i = 0; i < sound->SampleCount(); i++) {
        seed = seed * 1664525 + 1013904223;
        // The burst lasts 6000 samples and begins at the same place in each second, so every
        // second can be checked by itself.
        if (i % rate >= kBurst && i % rate < kBurst + 6000)
            values[i] = static_cast<int16_t>(int32_t(seed >> 16) % 20000 - 10000);
    }
    std::ofstream(path, std::ios::binary)
        .write(reinterpret_cast<const char*>(sound->Samples()), std::streamsize(sound->SampleCount()) * 2);
}

// Decoding begins with the key frame that is told, not with the one before it. Where groups are open, their last
// pictures are decoded after the next key frame.
TEST(FileReader, TellsWhereDecodingCanBegin)
{
    TemporaryFolder const folder;
    // The first word names the coder, the rest are its options. The last coding writes Matroska
    // into a file called .mp4, so there the reader has to go by the contents and not by the name.
    std::vector<std::string> const codings[] = {
        {"libx264", "-g", "75", "-bf", "3"},
        {"libx264", "-g", "75", "-bf", "3", "-x264-params", "open-gop=1"},
        {"libx265", "-x265-params", "keyint=75:bframes=4:open-gop=1:log-level=none"},
        {"libx264", "-g", "75", "-bf", "3", "-f", "matroska"},
    };
    for (auto& coding : codings) {
        std::string const film = folder / "film.mp4";
        std::vector<std::string> command{
            "ffmpeg", "-y", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=64x48:rate=30:duration=10", "-c:v"};
        // Goes right behind "-c:v", the last word so far; the output file has to follow the
        // options.
        command.insert(command.end(), coding.begin(), coding.end());
        command.push_back(film);
        OutputOf(command);
        auto const reader = com::Create<CVideoFile3>();
        ASSERT_EQ(reader->Open(film), S_OK);
        std::vector<double> const times = reader->KeyFrames();
        // 300 pictures in groups of 75 give four key frames, at about 0, 2500, 5000 and 7500 ms.
        ASSERT_EQ(times.size(), 4u) << coding.back();
        for (size_t i = 1; i < times.size(); i++) {
            // Where groups are open a few pictures may be shown between the start of a group and
            // its key frame, so the key frame can come some 33 ms later for each of them. It must
            // not come earlier.
            EXPECT_NEAR(times[i], i * 2500, 110) << coding.back();
            EXPECT_GE(times[i], i * 2500 - 0.1) << coding.back();
        }
    }
}

TEST(FileReader, GivesEverySampleItsPlace)
{
    struct {
        const char* name;
        int32_t rate;
        std::vector<std::string> encoder;
        int tolerance; // of the burst's begin: coders smear a little
    } const cases[] = {{"a.wav", 44100, {"pcm_s16le"}, 0}, {"b.wav", 48000, {"pcm_s24le"}, 0},
        {"c.flac", 44100, {"flac"}, 0}, {"d.mp3", 44100, {"libmp3lame", "-q:a", "2"}, 250},
        {"e.mp3", 48000, {"libmp3lame", "-b:a", "128k"}, 250}, {"f.m4a", 44100, {"aac", "-aac_pns", "0"}, 250},
        {"g.ogg", 44100, {"libvorbis"}, 250}, {"h.opus", 48000, {"libopus"}, 250}, {"i.mkv", 48000, {"libopus"}, 250}};
    // Chosen so that the last block of a coder is only partly filled. What it adds to fill the
    // block, and what it puts in front, must not count as sound.
    constexpr double kSeconds = 7.77;
    base::TempFolder const folder;
    fs::path const raw = folder.Location() / "raw";
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        fs::path const path = folder.Location() / c.name;
        // The raw file is written anew for every case, because its rate must be that of the case.
        WriteBursts(raw, c.rate, kSeconds);
        std::vector<std::string> command = {
            "ffmpeg", "-v", "error", "-f", "s16le", "-ac", "1", "-ar", std::to_string(c.rate), "-i", raw, "-c:a"};
        command.insert(command.end(), c.encoder.begin(), c.encoder.end());
        command.push_back(path);
        OutputOf(command);

        auto const file = Open(path);
        EXPECT_EQ(file->VideoTracksCount(), 0);
        EXPECT_EQ(file->VideoTrackNumber(), -1);
        EXPECT_NEAR(file->AudioDuration(), kSeconds * 1000, 1);
        EXPECT_EQ(file->AudioFormat()->SampleRate(), c.rate);
        // 24 bits come as 32 unless 16 are asked for; another rate shows that converting moves nothing.
        auto const format = Copy(file->AudioFormat());
        format->SetSampleSize(16);
        for (int32_t rate : {c.rate, 32000}) {
            format->SetSampleRate(rate);
            file->SetOutputAudioFormat(format.Get());
            // Starts over at every rate, since the reading before went to the end.
            file->Seek(0);
            auto const all = ReadSound(*file, 200);
            // One millisecond more or less is allowed at either rate.
            EXPECT_NEAR(all.size(), rate * kSeconds, rate / 1000.0);
            // Seven whole seconds fit into 7.77, so the search for the burst stays within the
            // samples.
            for (int second = 0; second < 7; second++) {
                auto const begin = all.begin() + second * rate;
                auto const loud =
                    std::find_if(begin, begin + rate, [](int16_t value) { return std::abs(value) > 1500; });
                // Converted from 44,100 to 32,000 samples a second, the burst begins at 12,345
                // times 32,000 / 44,100, about sample 8958. Three samples more are allowed because
                // noise need not be loud from its first sample on.
                EXPECT_NEAR(loud - begin, double(kBurst) * rate / c.rate, c.tolerance + 3);
            }
            // Places before, within and behind the bursts, in no order, so that seeking goes both
            // ways. The piece from each must equal the same stretch of the sound read in one go.
            for (int64_t place : {5 * rate + 77, 2 * rate + 12'001, 1, 6 * rate + 1234, 6 * rate + 9000, 300}) {
                file->Seek(place * 1000.0 / rate);
                // 33.37 ms are 1471.6 samples at 44,100 a second. Blocks must take turns in
                // length, or samples would be lost or doubled where one ends.
                auto const piece = ReadSound(*file, 33.37, 3000);
                ASSERT_EQ(piece.size(), 3000u);
                int largest = 0;
                for (size_t i = 0; i < piece.size(); i++)
                    largest = std::max(largest, std::abs(piece[i] - all[place + i]));
                EXPECT_LE(largest, 3) << rate << " from " << place;
            }
        }
    }
}

// Old phones put five blocks into each packet.
TEST(FileReader, HearsAllBlocksOfAPacket)
{
    // One block lasts 20 ms in both kinds: 160 samples at 8000 a second and 320 at 16,000.
    struct {
        const char* mark; // in front of a bare stream
        char kind; // in front of each block; tells its size
        uint32_t size;
        uint32_t samples;
    } const cases[] = {{"#!AMR\n", 0x3C, 32, 160}, {"#!AMR-WB\n", 0x44, 61, 320}};
    constexpr uint32_t kBlocks = 100, kTogether = 5;
    TemporaryFolder const folder;
    std::string const stream = folder / "stream.amr", single = folder / "single.3gp", joined = folder / "joined.3gp";
    for (auto& c : cases) {
        std::string sound = c.mark;
        // Each block is filled with another byte, so a block that is left out or takes another's
        // place changes the sound.
        for (uint32_t i = 0; i < kBlocks; i++)
            sound += c.kind + std::string(c.size - 1, static_cast<char>(i * 37));
        std::ofstream(stream, std::ios::binary) << sound;
        OutputOf({"ffmpeg", "-v", "error", "-y", "-i", stream, "-c", "copy", single});

        // The blocks lie one behind the other; tables say where a packet ends.
        std::string file = *base::ReadFile(single);
        // Writes a number of 4 bytes, highest first, at a distance from the table's name.
        auto const change = [&](const char* table, size_t place, uint32_t value) {
            for (size_t i = 0, begin = file.find(table) + place; i < 4; i++)
                file[begin + i] = static_cast<char>(value >> (24 - 8 * i));
        };
        // Instead of 100 packets of one block the tables now tell of 20 packets with five. For the
        // first kind that is 160 bytes and 800 samples each. The sound itself is not touched.
        change("stsz", 8, c.size * kTogether);
        change("stsz", 12, kBlocks / kTogether);
        change("stts", 12, kBlocks / kTogether);
        change("stts", 16, c.samples * kTogether);
        // All 20 packets lie in the same chunk, so their number there has to shrink as well.
        change("stsc", 16, kBlocks / kTogether);
        std::ofstream(joined, std::ios::binary) << file;

        auto const whole = ReadSound(*Open(single), 100);
        // 100 blocks of 160 samples are 16,000. With this known to be right, the joined file only
        // needs to sound the same.
        EXPECT_EQ(whole.size(), kBlocks * c.samples);
        EXPECT_EQ(ReadSound(*Open(joined), 100), whole) << c.mark;
    }
}

TEST(FileReader, PicturesAndSoundDoNotDisturbEachOther)
{
    base::TempFolder const folder;
    WriteFilm(folder.Location() / "film.mp4", 200, 25);
    auto const file = Open(folder.Location() / "film.mp4");
    file->Seek(4000);
    // Moves the sound alone, from 4000 to 5500 ms, while the pictures go on with number 100. From
    // here on the two are read by turns from places 1.5 seconds apart.
    file->SkipAudio(1500);
    ComPtr<IVODUzuruData> frame;
    ComPtr<IKIVAudioData> block;
    for (int i = 0; i < 50; i++) {
        ASSERT_EQ(file->ReadVideo(frame), S_OK);
        EXPECT_EQ(NumberOf(frame), 100 + i);
        ASSERT_EQ(file->ReadAudio(40, block), S_OK);
        EXPECT_NEAR(block->TimeStamp(), 5500 + i * 40, 0.01);
        // The tone sounds in the first of every two seconds.
        auto const* const values = reinterpret_cast<const int16_t*>(block->Samples());
        // A block of 40 ms that begins near the end of a second may reach into the next and hold
        // both tone and silence.
        if (std::fmod(block->TimeStamp(), 1000) > 900)
            continue;
        // Two channels, so there are twice as many values as samples.
        bool const loud = *std::max_element(values, values + block->SampleCount() * 2) > 6000;
        EXPECT_EQ(loud, int(block->TimeStamp() / 1000) % 2 == 0) << block->TimeStamp();
    }
}

TEST(FileReader, DeliversTheFormatAskedForAndTurnsPicturesUpright)
{
    base::TempFolder const folder;
    fs::path const path = folder.Location() / "film.mp4", turned = folder.Location() / "turned.mp4";
    WriteFilm(path, 30, 25);
    // A phone that is held upright films as always, and tells in the track's header where x and y point.
    constexpr std::string_view kMatrix("\0\0\0\0\xFF\xFF\0\0\0\0\0\0\0\1\0\0\0\0\0\0", 20);
    std::string film = base::ReadFile(path).value();
    // In the track's header the matrix begins 44 bytes after the name. The first five of its nine
    // numbers are replaced, which turns the picture by a quarter. The length is passed along
    // because the bytes contain zeros.
    std::ofstream(turned) << film.replace(film.find("tkhd") + 44, kMatrix.size(), kMatrix);

    auto const file = Open(turned);
    // Stored as 320 by 240, so width and height must already be exchanged in the format and not
    // only in the pictures.
    EXPECT_EQ(file->VideoFormat()->Width(), 240);
    EXPECT_EQ(file->VideoFormat()->Height(), 320);
    file->Seek(200);
    ComPtr<IVODUzuruData> data;
    ASSERT_EQ(file->ReadVideo(data), S_OK);
    auto const upright = data.As<IKIVUncompressedVideoFrame>();
    EXPECT_EQ(upright->Width(), 240);
    // Frame 5 is white, black, white and black from then on; turned this way its first bar lies at the bottom.
    constexpr int kBar = 320 / kNumberBits;
    // Bar 0 is sought at the bottom and the others upwards from it, each in its middle. 5 is 1 +
    // 4, so bars 0 and 2 are white.
    for (auto [bar, white] : {std::pair{0, true}, {1, false}, {2, true}, {3, false}, {11, false}})
        EXPECT_EQ(Row(*upright, 319 - bar * kBar - kBar / 2)[4 * 120] > 127, white) << bar;

    auto const format = DvdVideoFormat(TvSystem::Pal, 4, 3);
    // The format may change between two pictures. Reading just goes on, so the next is picture 6,
    // at 240 ms.
    file->SetOutputVideoFormat(format.Get());
    file->FrameTransform()->SetResizeMode(static_cast<int32_t>(ResizeMode::Fit));
    ASSERT_EQ(file->ReadVideo(data), S_OK);
    auto const fitted = data.As<IKIVUncompressedVideoFrame>();
    EXPECT_EQ(fitted->Width(), 720);
    EXPECT_EQ(fitted->Height(), 576);
    EXPECT_NEAR(fitted->TimeStamp(), 240, 0.1);
    // Shown whole in a frame of 4:3, the upright picture fills only the middle, and column 100
    // lies left of it.
    EXPECT_LT(Row(*fitted, 20)[4 * 100], 20) << "a bar beside the upright picture";
}

// As a recorded talk has them. The file's header counts by when they are decoded, which is earlier.
TEST(FileReader, ShowsPicturesThatComeSecondsApartToTheLast)
{
    TemporaryFolder const folder;
    std::string const path = folder / "talk.mp4";
    // The first 50 pictures are kept and then one every two seconds. The last is picture 200, at
    // 8000 ms, and it stands for 40 ms.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc=size=64x48:rate=25:duration=9", "-vf",
        "select='lt(n,50)+eq(n,100)+eq(n,150)+eq(n,200)'", "-fps_mode", "vfr", "-c:v", "libx264", path});
    EXPECT_NEAR(Open(path)->VideoDuration(), 8040, 1);
}

TEST(FileReader, EndsATrimmedClipAmidItsLastPicture)
{
    TemporaryFolder const folder;
    std::string const path = folder / "trimmed.mp4";
    // One picture every five seconds, so that a cut can fall far from any change of picture.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc=size=64x48:rate=1/5:duration=60", "-c:v",
        "libx264", "-g", "2", path});
    // The length shown lies 12 bytes after the list's name. 0x0BB8 is 3000, so the clip ends while
    // its first picture, due to stand for 5000 ms, is still on.
    std::string bytes = *base::ReadFile(path);
    // What an edit list shows of the track, ms.
    bytes.replace(bytes.find("elst") + 12, 4, "\x00\x00\x0B\xB8", 4);
    std::ofstream(path, std::ios::binary) << bytes;
    EXPECT_EQ(Open(path)->VideoDuration(), 3000);
}

TEST(FileReader, ShowsPicturesInTheShapeThatCountsForThem)
{
    TemporaryFolder const folder;
    std::string const narrow = folder / "narrow.ts", wide = folder / "wide.ts";
    for (auto& [path, shape] : {std::pair(narrow, "4:3"), {wide, "16:9"}}) {
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=size=64x48:rate=25:duration=1", "-c:v",
            "mpeg2video", "-aspect", shape, path});
    }
    // With the streams copied, a shape given to ffmpeg goes only into the MP4's header, and there
    // it outweighs the 4:3 in the pictures. In the joined recordings the shape changes halfway, so
    // each picture has to bring its own.
    struct {
        const char* name;
        // The first entry is the input, which goes right behind "-i"; what follows are options for
        // the output.
        std::vector<std::string> made_from;
        double first, last;
    } const cases[] = {{"corrected.mp4", {narrow, "-aspect", "16:9"}, 16.0 / 9, 16.0 / 9},
        {"broadcast.ts", {"concat:" + narrow + "|" + wide}, 4.0 / 3, 16.0 / 9},
        {"broadcast.mkv", {"concat:" + narrow + "|" + wide}, 4.0 / 3, 16.0 / 9}};
    for (auto& c : cases) {
        std::vector<std::string> command = {"ffmpeg", "-v", "error", "-i"};
        command.insert(command.end(), c.made_from.begin(), c.made_from.end());
        command.insert(command.end(), {"-c", "copy", folder / c.name});
        OutputOf(command);
        auto const file = Open(folder / c.name);
        // One millisecond before the end finds the last picture, which comes from the second
        // recording where two were joined.
        for (auto [ms, shape] : {std::pair(0.0, c.first), {file->VideoDuration() - 1, c.last}}) {
            file->Seek(ms);
            ComPtr<IVODUzuruData> data;
            ASSERT_EQ(file->ReadVideo(data), S_OK);
            auto const picture = data.As<IKIVUncompressedVideoFrame>();
            ASSERT_TRUE(picture);
            EXPECT_NEAR(double(picture->AspectRatioX()) / picture->AspectRatioY(), shape, 0.001) << c.name << ms;
        }
    }
}

using Color = std::array<int, 3>;

// Fields of these colours side by side.
fs::path WritePhoto(const fs::path& folder, const std::vector<Color>& colors)
{
    // A picture in plain text, one pixel for each colour and one line high. It is complete once
    // the stream is closed at the end of the function, so callers can pass it to ffmpeg at once.
    fs::path const photo = folder / "photo.ppm";
    std::ofstream file(photo);
    file << "P3 " << colors.size() << " 1 255";
    for (auto [red, green, blue] : colors)
        file << ' ' << red << ' ' << green << ' ' << blue;
    return photo;
}

// The first picture's fields, shown at that size.
std::vector<Color> ReadFields(const fs::path& path, size_t fields, int32_t width, int32_t height)
{
    auto const file = Open(path);
    auto const format = com::Create<CKIVVideoFormat>();
    format->SetWidth(width);
    format->SetHeight(height);
    file->SetOutputVideoFormat(format.Get());
    ComPtr<IVODUzuruData> data;
    // No fields at all if reading fails; callers compare the number before they look at the
    // colours.
    if (file->ReadVideo(data) != S_OK)
        return {};
    auto const frame = data.As<IKIVUncompressedVideoFrame>();
    std::vector<Color> colors;
    for (size_t i = 0; i < fields; i++) {
        // The middle of each field, away from edges that scaling blurs. With five fields on 320
        // pixels the second spans 64 to 127 and is read at 3 times 320 / 10, which is 96.
        const uint8_t* const pixel = Row(*frame, height / 2) + 4 * ((2 * i + 1) * width / (2 * fields));
        // Pixels are stored as blue, green, red; a Color begins with red.
        colors.push_back({pixel[2], pixel[1], pixel[0]});
    }
    return colors;
}

TEST(FileReader, ShowsFilmsInTheirColorsAtAnySize)
{
    std::vector<Color> const colors = {{255, 255, 255}, {255, 0, 0}, {0, 0, 255}, {200, 150, 120}, {0, 0, 0}};
    base::TempFolder const folder;
    fs::path const photo = WritePhoto(folder.Location(), colors), path = folder.Location() / "film.mkv";
    for (std::string const stored : {"yuv420p", "yuvj420p", "yuv422p", "yuv444p", "yuv420p10", "yuv422p10"}) {
        OutputOf({"ffmpeg", "-v", "error", "-y", "-i", photo, "-vf",
            "scale=iw*64:64:flags=neighbor:out_color_matrix=bt709,format=" + stored + ",setparams=colorspace=bt709",
            "-c:v", "libx264", "-qp", "1", path});
        // As stored, about half as large, smaller in another shape, and twice as large. The
        // colours must be the same whether or not pixels have to be scaled.
        for (auto [width, height] : {std::pair{320, 64}, {160, 36}, {150, 20}, {640, 128}}) {
            auto const shown = ReadFields(path, colors.size(), width, height);
            ASSERT_EQ(shown.size(), colors.size());
            for (size_t i = 0; i < colors.size(); i++)
                EXPECT_THAT(shown[i], testing::Pointwise(testing::DoubleNear(4), colors[i])) << stored << " " << width;
        }
    }
}

// Filmed with a high dynamic range as phones do it.
void WriteHdrFilm(const fs::path& path, const std::vector<Color>& colors, const std::string& transfer, bool tagged)
{
    fs::path const photo = WritePhoto(path.parent_path(), colors);
    // Each field becomes 32 pixels wide and is turned into ten bits in the wide colour space.
    // Without tags the pixels are the same, and only the notes on how to read them are taken away
    // afterwards.
    std::string const filters = "scale=iw*32:32:flags=neighbor,format=gbrp,"
                                "zscale=pin=bt709:tin=bt709:min=gbr:rin=full:p=bt2020:m=bt2020nc:r=limited:npl=203:t=" +
        transfer + ",format=yuv420p10" +
        (tagged ? "" : ",setparams=color_trc=unknown:color_primaries=unknown:colorspace=unknown");
    OutputOf({"ffmpeg", "-v", "error", "-y", "-i", photo, "-vf", filters, "-c:v", "libx265", "-crf", "5",
        "-x265-params", "log-level=error", path});
}

// On the left the picture changes from field to field, on the right stand stripes of four lines.
TEST(FileReader, MakesWholePicturesOfFields)
{
    TemporaryFolder const folder;
    std::string const path = folder / "fields.mpg";
    // Each picture is woven from two moments: its upper field has black on the left and its lower
    // field white, while the stripes on the right are the same in both.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i",
        "nullsrc=size=64x64:rate=50:duration=1,format=yuv420p,geq=cb=128:cr=128:"
        "lum='if(lt(X,32),16+219*mod(N,2),16+219*mod(floor(Y/4),2))',tinterlace=interleave_top",
        "-c:v", "mpeg2video", "-q:v", "1", "-flags", "+ildct+ilme", "-top", "1", path});
    auto const format = com::Create<CKIVVideoFormat>();
    struct {
        int32_t height, order;
        bool changes; // from line to line, on the left
    } const cases[] = {{64, kWholeFrames, false}, {32, kWholeFrames, false}, {64, kTopFieldFirst, true}};
    for (auto& c : cases) {
        format->SetWidth(64);
        format->SetHeight(c.height);
        format->SetInterlace(c.order);
        auto const file = Open(path);
        file->SetOutputVideoFormat(format.Get());
        ComPtr<IVODUzuruData> data;
        ASSERT_EQ(file->ReadVideo(data), S_OK);
        auto const frame = data.As<IKIVUncompressedVideoFrame>();
        // All pictures are equal, and at the very edge such a comb cannot be told from a line that stands still.
        for (int32_t y = 2; y < c.height; y++) {
            // Whole pictures show one moment, so the left side is black all over. Asked for
            // fields, the reader must leave the comb as it is, with every odd line white.
            EXPECT_NEAR(Row(*frame, y)[4 * 8], c.changes && y % 2 == 1 ? 255 : 0, 20) << c.height << ' ' << y;
            // Shrunk to 32 lines the stripes are no longer four lines high, so this pattern holds
            // only at full height.
            if (c.height == 64) {
                EXPECT_NEAR(Row(*frame, y)[4 * 56], y / 4 % 2 == 1 ? 255 : 0, 20) << c.order << ' ' << y;
            }
        }
    }
}

// On the left a bar moves 4 pixels from field to field, on the right every fifth line is white.
TEST(FileReader, KeepsThinLinesThatStandStillInFields)
{
    constexpr int kPictures = 6;
    TemporaryFolder const folder;
    auto const format = com::Create<CKIVVideoFormat>();
    format->SetWidth(128);
    format->SetHeight(64);
    struct {
        std::string name, order, codec, pixels;
    } const cases[] = {{"a.ts", "tff", "mpeg2video", "yuv420p"}, {"b.ts", "bff", "mpeg2video", "yuv420p"},
        {"c.mov", "tff", "prores_ks", "yuv422p10"}, {"d.mov", "tff", "rawvideo", "uyvy422"}};
    for (auto& c : cases) {
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i",
            "nullsrc=size=128x64:rate=50,format=yuv420p,geq=cb=128:cr=128:"
            "lum='16+219*if(lt(X,64),between(X,4*N,4*N+15),eq(mod(Y,5),4))',interlace=lowpass=0:scan=" +
                c.order,
            "-frames:v", std::to_string(kPictures), "-c:v", c.codec, "-pix_fmt", c.pixels, "-q:v", "1", "-g", "3",
            "-flags", "+ildct+ilme", "-top", c.order == "tff" ? "1" : "0", folder / c.name});
        auto const file = Open(folder / c.name);
        file->SetOutputVideoFormat(format.Get());
        // Neighbouring pictures help to tell what moves from what stands still. The first and last
        // have a neighbour on one side only, and after a seek backwards those from before must not
        // be used.
        for (int const number : {0, 1, 2, 3, 4, 5, 3, 0, 5}) {
            file->Seek(number * 40);
            ComPtr<IVODUzuruData> data;
            ASSERT_EQ(file->ReadVideo(data), S_OK);
            auto const frame = data.As<IKIVUncompressedVideoFrame>();
            ASSERT_TRUE(frame);
            int wrong = 0;
            for (int32_t y = 0; y < 64; y++) {
                for (int32_t x = 0; x < 128; x++) {
                    // Two fields make a picture, so the bar moves 8 pixels from one to the next:
                    // in picture 3 it covers columns 24 to 39. A white line on the right lies in
                    // one field only and would be lost or doubled if lines were just made up from
                    // the other.
                    bool const is_white = x < 64 ? x >= 8 * number && x < 8 * number + 16 : y % 5 == 4;
                    // Columns 60 to 68 are left out, where the two halves meet and colours may
                    // mix.
                    wrong += std::abs(x - 64) > 4 && (Row(*frame, y)[4 * x] > 127) != is_white;
                }
            }
            EXPECT_EQ(wrong, 0) << c.name << ", picture " << number;
        }
    }
}

TEST(FileReader, ShowsHdrFilmsInTheirColors)
{
    std::vector<Color> const colors = {
        {255, 255, 255}, {255, 0, 0}, {0, 0, 255}, {128, 128, 128}, {200, 150, 120}, {0, 0, 0}};
    // A film with tags must come close to the colours of the photo. Without them nothing says that
    // the range is high, so the values are shown as they are stored, and white comes out darker.
    struct {
        const char* transfer;
        bool tagged;
        int white;
    } const cases[] = {
        {"arib-std-b67", true, 245}, {"smpte2084", true, 245}, {"arib-std-b67", false, 191}, {"smpte2084", false, 148}};
    base::TempFolder const folder;
    fs::path const path = folder.Location() / "phone.mp4";
    for (auto& c : cases) {
        WriteHdrFilm(path, colors, c.transfer, c.tagged);
        // Once as large as stored and once at half the width.
        for (int32_t const width : {192, 96}) {
            auto const shown = ReadFields(path, colors.size(), width, 32);
            ASSERT_EQ(shown.size(), colors.size());
            EXPECT_NEAR(shown[0][1], c.white, 5) << c.transfer;
            // The other colours are compared only where tags tell how to read them.
            for (size_t i = 0; c.tagged && i < colors.size(); i++)
                EXPECT_THAT(shown[i], testing::Pointwise(testing::DoubleNear(20), colors[i])) << c.transfer;
        }
    }
}

TEST(FileReader, PassesPacketsOnWithoutLoss)
{
    base::TempFolder const folder;
    for (auto [from, to] : {std::pair{"a.mpg", "b.mpg"}, {"c.mp4", "d.mp4"}, {"e.mkv", "f.ts"}}) {
        SCOPED_TRACE(from);
        WriteFilm(folder.Location() / from, 120, 29.97);
        auto const file = Open(folder.Location() / from);
        auto const writer = com::Create<CVideoFileWriter3>();
        // Both ends have to be set to packets: the reader then gives them undecoded, and the
        // writer takes them without coding them again.
        writer->SetCompressedVideo(true);
        writer->SetVideoFormat(file->VideoFormat().Get());
        ASSERT_EQ(writer->Open((folder.Location() / to).native()), S_OK);
        file->SetCompressedVideo(true);
        ComPtr<IVODUzuruData> packet;
        while (file->ReadVideo(packet) == S_OK && packet)
            ASSERT_EQ(writer->WriteVideo(packet.Get()), S_OK);
        ASSERT_EQ(writer->Finish(), S_OK);
        // The copy is decoded to check it. A packet that was lost, doubled or put in the wrong
        // place would show in the row of numbers.
        auto const numbers = NumbersIn(folder.Location() / to);
        ASSERT_EQ(numbers.size(), 120u);
        for (int i = 0; i < 120; i++)
            EXPECT_EQ(numbers[i], i);
    }
}

TEST(FileReader, MeasuresClipsThatDoNotSayHowLongTheyAre)
{
    TemporaryFolder const folder;
    std::string const path = folder / "clip.mp4";
    // Such a file gets its header first and the film in pieces behind it, so the header is written
    // before the length is known.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=64x48:rate=25:duration=5", "-f", "lavfi",
        "-i", "sine=d=5", "-movflags", "frag_keyframe+empty_moov", path});
    std::string clip = *base::ReadFile(path);
    constexpr size_t kLength = 20;
    // Each track has a header of its own. Its length, 20 bytes after the name, is filled with
    // ones, which stands for unknown, so the reader has to find the length in the pieces.
    for (size_t header = clip.find("mdhd"); header != std::string::npos; header = clip.find("mdhd", header + 1))
        clip.replace(header + kLength, 4, 4, '\xFF');
    std::ofstream(path, std::ios::binary) << clip;
    auto const file = Open(path);
    EXPECT_NEAR(file->VideoDuration(), 5000, 1);
    // Sound comes in blocks of about 23 ms here, so its end is less exact than that of the
    // pictures.
    EXPECT_NEAR(file->AudioDuration(), 5000, 30);
}

TEST(FileReader, TellsWhatItCannotRead)
{
    base::TempFolder const folder;
    std::ofstream(folder.Location() / "text.txt") << std::string(5000, 'x');
    std::ofstream(folder.Location() / "empty.mp4");
    // A list that only names another file. It must be refused, not followed.
    std::ofstream(folder.Location() / "list.m3u8") << "#EXTM3U\n#EXTINF:10,\n/etc/passwd\n";
    OutputOf(
        {"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc", "-frames:v", "1", folder.Location() / "photo.png"});
    OutputOf(
        {"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc", "-t", "0", folder.Location() / "no picture.avi"});
    // Opening a pipe for reading waits until somebody writes to it. Nobody does here, so the
    // reader has to notice what it is beforehand, or the test would hang.
    ASSERT_EQ(mkfifo((folder.Location() / "pipe.mp4").c_str(), 0600), 0);
    auto const file = com::Create<CVideoFile3>();
    // The empty name leads to the folder itself. A single photo is not taken for a film, and an
    // AVI without a picture has a known type but nothing to read.
    for (auto [name, result] : {std::pair{"text.txt", kFileTypeUnknown}, {"empty.mp4", kFileTypeUnknown},
             {"photo.png", kFileTypeUnknown}, {"none.mp4", kFileNotFound}, {"pipe.mp4", kFileNotReadable},
             {"", kFileNotReadable}, {"no picture.avi", kFileNotReadable}})
        EXPECT_EQ(file->Open((folder.Location() / name).native()), result) << name;
    EXPECT_TRUE(Failed(file->Open((folder.Location() / "list.m3u8").native())));

    // The object is used on after its failed attempts. It must then behave as if nothing were
    // open: reading and seeking fail, and there are no tracks.
    ComPtr<IVODUzuruData> frame;
    ComPtr<IKIVAudioData> block;
    EXPECT_TRUE(Failed(file->ReadVideo(frame)));
    EXPECT_TRUE(Failed(file->ReadAudio(100, block)));
    EXPECT_TRUE(Failed(file->Seek(0)));
    EXPECT_EQ(file->AudioTracksCount(), 0);
}

TEST(FileReader, PlaysAnimatedPictures)
{
    TemporaryFolder const folder;
    std::string const path = folder / "animation.avif";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=64x64:rate=4:duration=2", "-c:v",
        "libaom-av1", "-cpu-used", "8", path});
    auto const file = Open(path);
    EXPECT_EQ(file->VideoTracksCount(), 1);
    // Eight pictures at four a second. Unlike a photo, a picture that moves counts as a film.
    EXPECT_EQ(file->VideoDuration(), 2000);
}

TEST(FileReader, ACoverIsNoFilmAndAScanCanBeCancelled)
{
    base::TempFolder const folder;
    fs::path const cover = folder.Location() / "cover.png", song = folder.Location() / "song.mp3";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc", "-frames:v", "1", cover});
    // The cover is stored as a video stream and marked as an attached picture; by that mark it is
    // left out of the count.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "sine=d=30", "-i", cover, "-map", "0", "-map", "1", "-c:v",
        "copy", "-disposition:v", "attached_pic", song});
    EXPECT_EQ(Open(song)->VideoTracksCount(), 0);

    // Nothing in such a file says how long it is.
    fs::path const stream = folder.Location() / "stream.aac";
    // A bare stream has no header for the whole, so its length is known only once it has been read
    // through. That is the scan which reports its progress.
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "sine=d=30", stream});
    for (bool cancels : {false, true}) {
        auto const file = com::Create<CVideoFile3>();
        std::vector<int> percents;
        // Called while Open is still running. The second argument is the progress in percent, and
        // through the third the listener says whether to stop.
        auto const sink =
            com::Make<com::FunctionSink<_IVideoFile3Events>>([&](DISPID event, const com::Arguments& told) {
                EXPECT_EQ(event, 1);
                percents.push_back(told[1].lVal);
                *told[2].pboolVal = ToVariantBool(cancels);
                return S_OK;
            });
        auto const connection = com::Connect<_IVideoFile3Events>(file.Get(), sink);
        EXPECT_EQ(file->Open(stream.native()), cancels ? kOpeningCancelled : S_OK);
        EXPECT_TRUE(std::ranges::is_sorted(percents));
        // Stopped at the first report, the scan must not send another; left alone, it sends
        // several. They must not go backwards in either case.
        EXPECT_EQ(percents.size() > 1, !cancels);
        // After a cancelled scan no length is given, not even that of the part already read.
        EXPECT_NEAR(file->AudioDuration(), cancels ? 0 : 30'000, 50);
    }
}

TEST(FileReader, WhatADamagedPictureLacksIsNotTakenFromAnotherClip)
{
    base::TempFolder const folder;
    fs::path const white = folder.Location() / "white.avi", damaged = folder.Location() / "damaged.avi";
    for (auto& [path, source] : {std::pair{white, "color=white:"}, {damaged, "testsrc2="}}) {
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", std::string(source) + "s=1280x720:r=25:d=0.2", "-c:v",
            "mjpeg", path});
    }
    // Every picture ends soon after its pixels begin.
    std::string bytes = *base::ReadFile(damaged);
    // FF DA begins the pixels of a JPEG picture and FF D9 ends the picture. Set 500 bytes later,
    // the end leaves only a first strip to be decoded.
    for (size_t scan = bytes.find("\xFF\xDA"); scan != std::string::npos; scan = bytes.find("\xFF\xDA", scan + 1))
        bytes.replace(scan + 500, 2, "\xFF\xD9");
    std::ofstream(damaged, std::ios::binary) << bytes;

    // The white film is read first and at the same size, so memory that is used again would still
    // hold its white pixels.
    EXPECT_EQ(ReadFields(white, 1, 640, 360), (std::vector<Color>{{255, 255, 255}}));
    auto const shown = ReadFields(damaged, 1, 640, 360);
    ASSERT_EQ(shown.size(), 1U);
    // The middle of the picture was never decoded. It has to be dark, not white like the clip
    // before.
    EXPECT_LT(shown[0][0], 20);
}

// What is cut or damaged may end early or show wrong pictures; it never crashes, hangs or takes all memory.
TEST(FileReader, BearsDamagedFiles)
{
    base::TempFolder const folder;
    for (const char* name : {"a.mpg", "b.mp4", "c.avi", "d.mkv", "e.wmv"}) {
        fs::path const path = folder.Location() / name;
        WriteFilm(path, 60, 25);
        std::string const whole = *base::ReadFile(path);
        // Starts anew for each file, so the damage to one does not depend on which were tried
        // before it.
        uint32_t seed = 7;
        for (int attempt = 0; attempt < 12; attempt++) {
            std::string damaged = whole;
            // The first four attempts only cut the file, to one fifth up to four fifths of its
            // length.
            if (attempt < 4)
                damaged.resize(whole.size() * (attempt + 1) / 5);
            // The other eight change 4 bytes at first and 32 in the end, twice as many after every
            // second attempt.
            for (int i = 0; attempt >= 4 && i < 1 << attempt / 2; i++) {
                seed = seed * 1664525 + 1013904223;
                // Odd attempts damage the first 600 bytes, where headers lie, and even ones any
                // place in the file.
                damaged[(seed >> 8) % (attempt % 2 ? 600 : damaged.size())] = static_cast<char>(seed >> 24);
            }
            std::ofstream(path, std::ios::binary) << damaged;

            auto const file = com::Create<CVideoFile3>();
            // To refuse the file is a good answer. Only one that opens has to stand being read.
            if (Failed(file->Open(path.native())))
                continue;
            ComPtr<IVODUzuruData> frame;
            ComPtr<IKIVAudioData> block;
            // The start, then far ahead, then back, so that seeking has to cope with the damage in
            // both directions.
            for (double place : {0.0, 1500.0, 300.0}) {
                file->Seek(place);
                // More than the film's 60 pictures, yet limited, so that a file which never comes
                // to an end cannot hold up the test.
                for (int i = 0; i < 80 && file->ReadVideo(frame) == S_OK && frame; i++) { }
                for (int i = 0; i < 80 && file->ReadAudio(40, block) == S_OK && block; i++) { }
            }
        }
    }
}

}
}
