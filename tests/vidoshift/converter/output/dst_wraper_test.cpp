/*
 * Tests how a destination is read from XML and how CDstWraper spreads video and sound over output
 * files, with a fake writer in place of the real one. The wraper gets its writer through COM, so a
 * test never holds that object; what it was given lands in the global files list, and
 * finish_result decides how Finish() ends. The fixture empties both before each test. Calls go in
 * the order Init, Open, writes, then Finish or Close, and sizes and times are chosen so that each
 * cut can be worked out by hand.
 */
#include "vidoshift/converter/output/dst_wraper.h"

#include "platform/com/server.h"
#include "vidoshift/converter/output/errors.h"
#include "vidoshift/mpeg2_frame.h"

#include <cstring>
#include <gmock/gmock.h>

namespace vidoshift::UniversalConverter {
namespace {

// What the fake writer was given, file by file.
struct Written {
    std::string path;
    std::string settings = {};
    int64_t bytes = 0;
    std::vector<double> frames = {};
    std::vector<int> references = {};
    std::vector<ComPtr<IKIVAudioData>> sound = {};
};
// Global because it has to outlast the writers. The last entry is the file being written, so the
// write methods need an Open() before them.
std::vector<Written> files;
HRESULT finish_result = S_OK;

class FakeWriter : public com::Object<IVideoFileWriter3> {
public:
    void SetFileType(int32_t) override { }
    void SetCompressedVideo(bool) override { }
    void SetVideoFormat(IKIVVideoFormat*) override { }
    void SetAudioFormats(std::vector<ComPtr<IKIVAudioFormat>>) override { }
    void SetDataFormats(std::vector<ComPtr<IVODUzuruFormat>>) override { }
    // Kept until Open(), which stores it with the new file. Settings that came after Open() would
    // not show up in that file's entry.
    void SetXmlSetting(std::string_view xml) override { settings_ = xml; }
    HRESULT Open(std::string_view path) override
    {
        files.push_back({std::string(path), settings_});
        return S_OK;
    }
    HRESULT WriteVideo(IVODUzuruData* frame) override
    {
        files.back().bytes += frame->DataSize();
        files.back().frames.push_back(frame->TimeStamp());
        files.back().references.push_back(CMPEG2FrameWraper(*frame).TemporalReference());
        return S_OK;
    }
    HRESULT WriteAudio(int32_t, IKIVAudioData* block) override
    {
        files.back().sound.push_back(block);
        return S_OK;
    }
    HRESULT WriteData(int32_t, IVODUzuruData*) override { return S_OK; }
    // Counts video only, as WriteAudio() adds nothing to bytes. The sizes in the tests therefore
    // follow from the frames alone.
    int64_t EncodedSize() override { return files.back().bytes; }
    HRESULT Finish() override { return finish_result; }
    void Abort() override { }

private:
    std::string settings_;
};

struct DstWraper : testing::Test {
    DstWraper()
    {
        // The registration holds for the whole process while a fixture is made for each test, so
        // it is done once, and the module is static to stay alive as long as the process.
        static bool const registered = [] {
            static com::ServerModule module(
                "Fakes", GUID(), {com::Serve<FakeWriter>(CVideoFileWriter3::Clsid, "FakeWriter")});
            com::AddBuiltinClasses(module);
            return true;
        }();
        (void)registered;
        files.clear();
        finish_result = S_OK;
    }

    // Builds the element with one video and two audio formats, so tracks 0 and 1 both exist. The
    // attributes go in as they are and must already be valid XML.
    static std::optional<Destination> DestinationWith(const std::string& attributes)
    {
        auto const video = media::DvdVideoFormat(media::TvSystem::Pal, 4, 3);
        video->SetBitrate(8'000'000); // 1000 bytes a ms
        auto const audio = media::DvdAudioFormat();
        CXMLReader xml;
        xml.LoadXml("<Destination " + attributes + ">" + media::FormatToXml(video.Get(), "VideoFormat") +
            media::FormatToXml(audio.Get(), "AudioFormat") + media::FormatToXml(audio.Get(), "AudioFormat") +
            "</Destination>");
        return ReadDestination(xml);
    }

    // 40,000 bytes that last as long as a group of pictures.
    static constexpr double kFrameMs = 600;
    static ComPtr<IVODUzuruData> Frame(double time)
    {
        // 100 * 100 pixels of 4 bytes give the 40,000 bytes. A limit of 100,000 then holds two
        // frames, and one of 50,000 holds one.
        auto frame = media::MakeFrame(100, 100, 4, 3);
        frame->SetTimeStamp(time);
        frame->SetDuration(kFrameMs);
        return frame;
    }

    static ComPtr<IKIVCompressedVideoFrame> Picture(double time, int type, int reference)
    {
        auto frame = com::Create<CKIVCompressedVideoFrame>();
        frame->Allocate(30'000);
        // Filled with 0xFF so that the picture start code copied in at offset 100 is the only one
        // to be found.
        std::memset(frame->Buffer(), 0xFF, 30'000);
        // The temporal reference has 10 bits: the upper eight fill the fifth byte and the lower
        // two the top of the sixth, whose other six bits are fixed. For reference 3 these bytes
        // are 0x00 and 0xC0 | 0x15 = 0xD5.
        uint8_t const start[] = {0, 0, 1, 0, uint8_t(reference >> 2), uint8_t(reference << 6 | 0x15)};
        std::memcpy(frame->Buffer() + 100, start, sizeof start);
        frame->SetPictureType(type);
        frame->SetTimeStamp(time);
        frame->SetDuration(40);
        return frame;
    }

    static ComPtr<IKIVAudioData> Sound(double time, double duration)
    {
        // 48 samples a ms, each of 4 bytes for two channels of 16 bits: 40 ms are 1920 samples.
        // They are filled with 1 so that silence put in by the wraper can be told from them.
        auto sound = media::MakeAudio(48000, 2, 16, int(duration * 48));
        std::memset(sound->WritableSamples(), 1, size_t(sound->SampleCount()) * 4);
        sound->SetTimeStamp(time);
        return sound;
    }

    CDstWraper destination;
};

}

// Uncompressed video gets its bitrate from width * height * rate * bits. 720 * 576 * 25 is
// 10,368,000 pixels a second, which makes 165,888,000 at 16 bits, 248,832,000 at 24 and
// 331,776,000 at 32. The compressed format keeps the rate it came with.
TEST(Destination, KnowsTheBitrateOfUncompressedVideo)
{
    struct {
        const char* four_cc;
        int32_t expected;
    } const cases[] = {{"YUY2", 165'888'000}, {"RGB ", 248'832'000}, {"DIB ", 331'776'000}, {"MPG2", 6'000'000}};
    for (auto& c : cases) {
        auto const video = media::DvdVideoFormat(media::TvSystem::Pal, 4, 3);
        video->SetFccHandler(media::FourCc(c.four_cc));
        CXMLReader xml;
        xml.LoadXml("<Destination FilePath=\"a\">" + media::FormatToXml(video.Get(), "VideoFormat") + "</Destination>");
        EXPECT_EQ(ReadDestination(xml)->video->Bitrate(), c.expected) << c.four_cc;
    }
}

// Six frames of 40,000 bytes against 100,000 a file: a third frame would make 120,000, so each
// file takes two. Listed paths are used up first, then numbers are added to the last one, before
// its extension; the dot in "x.y/clip" belongs to the folder and does not count as one. Folders
// are not numbered, so the last takes all that is left. A limit of 1 byte, which no frame could
// keep, causes no cut.
TEST_F(DstWraper, StartsANewFileWhenOneIsFull)
{
    struct {
        std::string attributes;
        std::vector<std::string> expected;
    } const cases[] = {
        {R"(FilePath="a.mpg")", {"a.mpg"}},
        {R"(FilePath="a.mpg" MaxFileSize="1")", {"a.mpg"}},
        {R"(FilePath="a.mpg" MaxFileSize="100000")", {"a.mpg", "a_0.mpg", "a_1.mpg"}},
        {R"(FilePath="a.mpg|b.mpg" MaxFileSize="100000")", {"a.mpg", "b.mpg", "b_0.mpg"}},
        {R"(FilePath="x.y/clip" MaxFileSize="100000")", {"x.y/clip", "x.y/clip_0", "x.y/clip_1"}},
        {R"(FilePath="d/|e/" FileType="11" MaxFileSize="100000")", {"d/", "e/"}},
    };
    for (auto& c : cases) {
        files.clear();
        ASSERT_TRUE(destination.Init(DestinationWith(c.attributes)));
        ASSERT_EQ(destination.Open({}), kNoError);
        for (int i = 0; i < 6; i++)
            EXPECT_EQ(destination.WriteVideo(Frame(i * kFrameMs)), S_OK);
        std::vector<std::string> paths;
        size_t frames = 0;
        for (auto& file : files) {
            paths.push_back(file.path);
            // With fewer than three files expected, there is no limit that can be kept or the last
            // file takes the rest, so the size is checked only for the others.
            EXPECT_TRUE(c.expected.size() < 3 || file.bytes <= 100'000);
            frames += file.frames.size();
        }
        EXPECT_EQ(paths, c.expected) << c.attributes;
        EXPECT_EQ(frames, 6u);
        destination.Close();
    }
}

// The first file ends up with four pictures, 120,000 bytes, because it may only be cut at a key
// frame. The second begins with the key frame at 240 ms. The B pictures at 160 and 200 ms are
// shown before it and need pictures of the first file, so they are left out. That lowers the
// references by two: 2 and 3 become 0 and 1.
TEST_F(DstWraper, CutsCompressedVideoAtAKeyFrameAndCountsAnew)
{
    destination.SetCompressedInput(true);
    ASSERT_TRUE(destination.Init(DestinationWith(R"(FilePath="a.mpg" MaxFileSize="100000")")));
    ASSERT_EQ(destination.Open({}), kNoError);
    // In stream order: two B pictures shown before the second key frame follow it.
    ASSERT_EQ(destination.WriteCompressedVideo(Picture(0, 1, 0)), S_OK);
    for (int i = 1; i < 4; i++)
        destination.WriteCompressedVideo(Picture(i * 40, 2, i));
    destination.WriteCompressedVideo(Picture(240, 1, 2));
    destination.WriteCompressedVideo(Picture(160, 3, 0));
    destination.WriteCompressedVideo(Picture(200, 3, 1));
    destination.WriteCompressedVideo(Picture(280, 2, 3));
    ASSERT_EQ(destination.Finish(), S_OK);

    ASSERT_EQ(files.size(), 2u);
    EXPECT_THAT(files[0].references, testing::ElementsAre(0, 1, 2, 3));
    EXPECT_THAT(files[1].references, testing::ElementsAre(0, 1));
    EXPECT_THAT(files[1].frames, testing::ElementsAre(240, 280));
}

// One frame fits into each file, so they begin at 0, 600 and 1200 ms. In the second, 900.5 becomes
// 300.5, next to a chapter at 0. The third begins behind the last chapter and gets none.
TEST_F(DstWraper, CountsChaptersFromTheBeginningOfTheirFile)
{
    auto to = DestinationWith(R"(FilePath="a.mpg" MaxFileSize="50000")");
    to->writer_settings = R"(<AdditionalParam><QTParam><Chapters><Chapter TimeStamp="0"/><Chapter TimeStamp="590"/>)"
                          R"(<Chapter TimeStamp="900.5"/></Chapters></QTParam></AdditionalParam>)";
    to->chapters = {0, 590, 900.5};
    ASSERT_TRUE(destination.Init(to));
    ASSERT_EQ(destination.Open({}), kNoError);
    for (int i = 0; i < 3; i++)
        EXPECT_EQ(destination.WriteVideo(Frame(i * kFrameMs)), S_OK);
    ASSERT_EQ(files.size(), 3u);
    EXPECT_EQ(files[0].settings, to->writer_settings);
    EXPECT_THAT(files[1].settings,
        testing::HasSubstr(R"(<Chapters><Chapter TimeStamp="0"/><Chapter TimeStamp="300.5"/></Chapters>)"));
    // The blank in the text matters: it matches a single chapter but not the "<Chapters>" element
    // around them, which may remain.
    EXPECT_THAT(files[2].settings, testing::Not(testing::HasSubstr("<Chapter ")));
}

// Sound has to begin with the first frame, at 1000 ms. A start at 1020 is filled up with 20 ms of
// silence, 960 samples, to 2880 in all; one at 980 loses its first 960 and keeps 960. A gap of 3
// ms is left as it is.
TEST_F(DstWraper, FitsTheFirstSoundOfEachTrackToTheFirstFrame)
{
    struct {
        double begin;
        double expected_begin;
        int expected_samples, silent_samples;
    } const cases[] = {{1000, 1000, 1920, 0}, {1003, 1003, 1920, 0}, {1020, 1000, 2880, 960}, {980, 1000, 960, 0}};
    for (auto& c : cases) {
        files.clear();
        ASSERT_TRUE(destination.Init(DestinationWith(R"(FilePath="a.mpg")")));
        destination.Open({});
        destination.WriteVideo(Frame(1000));
        for (int track : {0, 1}) {
            EXPECT_EQ(destination.WriteAudio(track, Sound(900, 40)), S_OK) << "ends before the frame: left out";
            EXPECT_EQ(destination.WriteAudio(track, Sound(c.begin, 40)), S_OK);
        }
        ASSERT_EQ(files[0].sound.size(), 2u);
        for (auto& sound : files[0].sound) {
            EXPECT_EQ(sound->TimeStamp(), c.expected_begin);
            EXPECT_EQ(sound->SampleCount(), c.expected_samples);
            EXPECT_TRUE(sound->Discontinuity());
            int silent = 0;
            // Looks at one byte of each 4-byte sample. The test's own sound is 1 throughout, so
            // the count stops where it begins.
            while (silent < sound->SampleCount() && sound->Samples()[silent * 4] == 0)
                silent++;
            EXPECT_EQ(silent, c.silent_samples);
        }
        destination.Close();
    }
}

// The second frame does not fit into 50,000 bytes, so writing it finishes the first file. That
// failure has to come back from WriteVideo(), as the caller makes no other call that could tell
// it.
TEST_F(DstWraper, TellsAFileThatCouldNotBeFinished)
{
    ASSERT_TRUE(destination.Init(DestinationWith(R"(FilePath="a.mpg" MaxFileSize="50000")")));
    destination.Open({});
    destination.WriteVideo(Frame(0));
    finish_result = kDiskFull;
    EXPECT_EQ(destination.WriteVideo(Frame(kFrameMs)), kDiskFull) << "before a cut";
    EXPECT_EQ(ToErrorCode(kDiskFull).code, 0x202);
}

}
