/*
 * Writes films with numbered pictures and tones and reads them back with ffmpeg, ffprobe, lsdvd
 * and helpers of the tests, to compare frames, sound, chapters, colours and sizes with what went
 * in. An Order gathers the settings, Writer turns it into a writer that is not yet open, and Write
 * carries such a writer through Open, the frames with their sound, and Finish. Settings come
 * before Open and Finish comes last; a writer that is dropped before Finish has to leave the
 * folder as it was. The tests work in temporary folders, while SizeLimit changes a limit of the
 * whole process for the length of a case.
 */
#include "platform/com/results.h"
#include "tests/support/media/media_files.h"

#include <csignal>
#include <fstream>
#include <set>
#include <sstream>
#include <sys/resource.h>
#include <sys/stat.h>

namespace media {
namespace {

namespace fs = std::filesystem;

// The defaults describe a PAL DVD folder in 4:3 with one sound track, and a test names just the
// fields that differ. Each Order makes format objects of its own, so a test may change them
// through the pointers, even in a const Order, without touching another case.
struct Order {
    int32_t type = static_cast<int32_t>(FileType::DvdFolder);
    ComPtr<IKIVVideoFormat> video = DvdVideoFormat(TvSystem::Pal, 4, 3);
    std::vector<ComPtr<IKIVAudioFormat>> audio = {DvdAudioFormat()};
    std::string settings = {};
};

// The number says which title set to write. With 0 the new one goes behind those that are there
// already, as the test with the killed program shows.
std::string TitleSet(int number, std::string chapters = {})
{
    return "<AdditionalParam><DVDParam><Params PrepareDVDFolder=\"1\"/><Titleset TitlesetNumber=\"" +
        std::to_string(number) + "\"/><Chapters>" + chapters + "</Chapters></DVDParam></AdditionalParam>";
}

ComPtr<IVideoFileWriter3> Writer(const Order& order)
{
    auto const writer = com::Create<CVideoFileWriter3>();
    writer->SetFileType(order.type);
    writer->SetVideoFormat(order.video.Get());
    writer->SetAudioFormats(order.audio);
    writer->SetXmlSetting(order.settings);
    return writer;
}

// So many numbered frames, each with its share of a tone.
HRESULT Write(const Order& order, const fs::path& path, int frames, int first = 0)
{
    auto const writer = Writer(order);
    HRESULT result = writer->Open(path.native());
    double const rate = order.video->FrameRate();
    int64_t samples = 0;
    // The first failure ends the loop and is returned as it is, without a call of Finish. The
    // caller therefore sees the reason itself, whether it came from Open, a picture or a sound.
    for (int i = 0; i < frames && Succeeded(result); i++) {
        auto const frame = NumberedFrame(first + i, order.video->Width(), order.video->Height());
        frame->SetTimeStamp(i * 1000 / rate);
        frame->SetDuration(1000 / rate);
        result = writer->WriteVideo(frame.Get());
        // The end of each share is rounded from the start of the film, not from the last share, so
        // that rounding errors do not add up. At 25 frames a second a share is 1920 samples; at
        // about 29.97 the ends are 1602, 3203 and 4805, which gives shares of 1602, 1601 and 1602.
        auto const end = std::llround((i + 1) * 48000 / rate);
        auto const tone = Tone(1000, 48000, static_cast<int32_t>(end - samples));
        samples = end;
        for (size_t track = 0; track < order.audio.size() && Succeeded(result); track++)
            result = writer->WriteAudio(static_cast<int32_t>(track), tone.Get());
    }
    return Succeeded(result) ? writer->Finish() : result;
}

std::vector<int> Numbers(int count, int first = 0)
{
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), first);
    return numbers;
}

// Folders are listed as well as files, with paths relative to the folder. They are sorted because
// a directory iterator promises no order, and the tests compare whole lists.
std::vector<std::string> NamesIn(const fs::path& folder)
{
    std::vector<std::string> names;
    for (auto& entry : fs::recursive_directory_iterator(folder))
        names.push_back(fs::relative(entry.path(), folder));
    std::ranges::sort(names);
    return names;
}

TEST(DvdFolder, HoldsEveryFrameAndPlaysWithoutAMessage)
{
    auto const dvd_pcm = DvdAudioFormat();
    dvd_pcm->SetCodec("pcm");
    auto const mp2 = DvdAudioFormat();
    mp2->SetCodec("mp2");
    struct {
        TvSystem system;
        int aspect_x, aspect_y;
        std::vector<ComPtr<IKIVAudioFormat>> audio;
        std::string aspect, length;
        std::vector<std::string> audio_codecs;
    } const cases[] = {
        {TvSystem::Pal, 4, 3, {DvdAudioFormat()}, "4/3", "00:00:12.", {"ac3"}},
        {TvSystem::Ntsc, 16, 9, {DvdAudioFormat(), mp2, dvd_pcm}, "16/9", "00:00:10.", {"ac3", "mpeg1", "lpcm"}},
    };
    for (auto& c : cases) {
        base::TempFolder const folder;
        // 300 frames last 12 s at the 25 frames of PAL and about 10 s at the rate of NTSC, which
        // is why the expected lengths differ. The second chapter runs from 4000 to 8000 ms in both
        // cases and so lasts 4 s.
        Order const order{.video = DvdVideoFormat(c.system, c.aspect_x, c.aspect_y),
            .audio = c.audio,
            .settings = TitleSet(1, "<Chapter TimeStamp=\"4000\"/><Chapter TimeStamp=\"8000\"/>")};
        ASSERT_EQ(Write(order, folder.Location() / "show/", 300), S_OK);

        std::string const vob = folder.Location() / "show/VIDEO_TS/VTS_01_1.VOB";
        EXPECT_EQ(
            OutputOf({"ffprobe", "-v", "error", "-show_entries", "format=nb_programs", "-of", "csv=p=0", vob}), "0\n");
        // Comparing the whole list of numbers finds a frame that is lost, doubled or out of its
        // place, also at the very start and end.
        EXPECT_EQ(NumbersIn(vob), Numbers(300));
        std::string const about = OutputOf({"lsdvd", "-x", "-c", folder.Location() / "show"});
        EXPECT_THAT(about, testing::HasSubstr("Aspect ratio: " + c.aspect));
        EXPECT_THAT(about, testing::HasSubstr("Length: " + c.length));
        for (auto& codec : c.audio_codecs)
            EXPECT_THAT(about, testing::HasSubstr("Format: " + codec));
        EXPECT_THAT(about, testing::HasSubstr("Chapter: 02, Length: 00:00:04.000"));

        // The television system and aspect of the title menu and of the title.
        auto const picture_of = [&](const char* file, size_t position) {
            // The mask keeps the lower six bits, so a difference in the upper two does not count.
            // A position behind the end of the file throws and fails the test.
            return base::ReadFile(folder.Location() / "show/VIDEO_TS" / file)->at(position) & 0x3F;
        };
        EXPECT_EQ(picture_of("VIDEO_TS.IFO", 0x100), picture_of("VTS_01_0.IFO", 0x200));
    }
}

TEST(DvdFolder, ChangesOnlyItsOwnTitleSetAndOnlyWhenWhole)
{
    base::TempFolder const folder;
    fs::path const video = folder.Location() / "VIDEO_TS";
    // This path names the VIDEO_TS folder itself, while the next call names the folder above it.
    // Both have to lead to the same place; the list of names below would show a VIDEO_TS within a
    // VIDEO_TS.
    ASSERT_EQ(Write({.settings = TitleSet(1)}, video / "", 30), S_OK);
    auto const first = base::ReadFile(video / "VTS_01_1.VOB");
    ASSERT_EQ(Write({.settings = TitleSet(2)}, folder.Location(), 40, 100), S_OK);
    std::vector<std::string> const whole = {"AUDIO_TS", "VIDEO_TS", "VIDEO_TS/VIDEO_TS.BUP", "VIDEO_TS/VIDEO_TS.IFO",
        "VIDEO_TS/VTS_01_0.BUP", "VIDEO_TS/VTS_01_0.IFO", "VIDEO_TS/VTS_01_1.VOB", "VIDEO_TS/VTS_02_0.BUP",
        "VIDEO_TS/VTS_02_0.IFO", "VIDEO_TS/VTS_02_1.VOB"};
    EXPECT_EQ(NamesIn(folder.Location()), whole);
    EXPECT_EQ(base::ReadFile(video / "VTS_01_1.VOB"), first);
    // 40 frames at 25 a second last 1.6 s.
    EXPECT_THAT(OutputOf({"lsdvd", folder.Location()}), testing::HasSubstr("Title: 02, Length: 00:00:01.6"));

    // Given up on the way, and finished without a frame.
    for (int frames : {60, 0}) {
        Order const order{.settings = TitleSet(2)};
        // The writer dies at the end of each round. In the round with 60 frames nobody calls
        // Finish, so its destructor has to clear away what was begun; in the other round Finish
        // itself has to fail, as there is nothing to play.
        auto const writer = Writer(order);
        ASSERT_EQ(writer->Open(folder.Location().native()), S_OK);
        for (int i = 0; i < frames; i++)
            ASSERT_EQ(writer->WriteVideo(NumberedFrame(i, 720, 576).Get()), S_OK);
        if (frames == 0) {
            EXPECT_TRUE(Failed(writer->Finish()));
        }
    }
    EXPECT_EQ(NamesIn(folder.Location()), whole);
    // The second title set still has its 40 frames from number 100 on, so neither attempt has
    // replaced it, although both named it as their target.
    EXPECT_EQ(NumbersIn(video / "VTS_02_1.VOB"), Numbers(40, 100));

    // A whole film does replace the title set. It is shorter than the old one, 25 frames or 1.0 s,
    // so remains of the old film would show in the numbers or in the length.
    ASSERT_EQ(Write({.settings = TitleSet(2)}, folder.Location(), 25, 200), S_OK);
    EXPECT_EQ(NamesIn(folder.Location()), whole);
    EXPECT_EQ(NumbersIn(video / "VTS_02_1.VOB"), Numbers(25, 200));
    EXPECT_THAT(OutputOf({"lsdvd", folder.Location()}), testing::HasSubstr("Title: 02, Length: 00:00:01.0"));
}

// One was killed while it replaced the second title set.
TEST(DvdFolder, BringsBackWhatAKilledProgramMoved)
{
    base::TempFolder const folder;
    fs::path const video = folder.Location() / "VIDEO_TS",
                   moved = folder.Location() / "pictoreel-unfinished-replacement";
    for (int number : {1, 2})
        ASSERT_EQ(Write({.settings = TitleSet(number)}, folder.Location(), 25, 100 * number), S_OK);
    fs::create_directory(moved);
    // The state is that of a replacement cut off halfway: both files of the menu and two of the
    // second title set have been moved, while VTS_02_0.BUP still lies in its old place.
    for (auto name : {"VIDEO_TS.IFO", "VIDEO_TS.BUP", "VTS_02_0.IFO", "VTS_02_1.VOB"})
        fs::rename(video / name, moved / name);
    // This file has the name of one that was moved. The moved one has to win, or the numbers of
    // the second title set could not be read below.
    std::ofstream(video / "VTS_02_1.VOB") << "a new one, which was to come";

    // Writing another title set is what sets off the repair. The repair has to come before the new
    // number is chosen, so that both old title sets count and the new film becomes the third.
    ASSERT_EQ(Write({.settings = TitleSet(0)}, folder.Location(), 25, 300), S_OK);
    for (int number : {1, 2, 3})
        EXPECT_EQ(NumbersIn(video / ("VTS_0" + std::to_string(number) + "_1.VOB")), Numbers(25, 100 * number));
    EXPECT_THAT(OutputOf({"lsdvd", folder.Location()}), testing::HasSubstr("Title: 03"));
    EXPECT_FALSE(fs::exists(moved));
}

// Somebody has put a link where files wait that a killed program moved.
TEST(DvdFolder, TakesNobodysFilesThroughALink)
{
    base::TempFolder const folder, others;
    std::ofstream(others.Location() / "letter.txt") << "mine";
    fs::create_directory_symlink(others.Location(), folder.Location() / "pictoreel-unfinished-replacement");
    // The writer has to refuse the whole order here. Were it to follow the link and bring back
    // what it finds, the letter would be moved out of a folder that has nothing to do with the
    // DVD.
    EXPECT_EQ(Write({}, folder.Location(), 25), kFileNotWritable);
    EXPECT_EQ(NamesIn(others.Location()), std::vector<std::string>{"letter.txt"});
}

// Files may not grow beyond a size while it lives.
class SizeLimit {
public:
    // The signal is ignored before the limit is set, since a write beyond the limit would
    // otherwise end the process by SIGXFSZ. Ignored, it lets the write fail with EFBIG, which the
    // writer can report. Both settings hold for the whole process, not just for this thread.
    explicit SizeLimit(rlim_t bytes) : handler_(std::signal(SIGXFSZ, SIG_IGN))
    {
        getrlimit(RLIMIT_FSIZE, &old_);
        // Just the soft limit changes. The hard one stays as it was, because a process without
        // privileges could not raise it again in the destructor.
        rlimit const limit{bytes, old_.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~SizeLimit()
    {
        // The limit goes first and the handler second, the reverse of the constructor, so that at
        // no moment the low limit meets the old handler.
        setrlimit(RLIMIT_FSIZE, &old_);
        std::signal(SIGXFSZ, handler_);
    }

private:
    sighandler_t handler_;
    rlimit old_;
};

TEST(FileWriter, TellsWhatWentWrongAndLeavesNothing)
{
    auto const odd = DvdVideoFormat(TvSystem::Pal, 4, 3);
    odd->SetWidth(640);
    auto const fast = DvdVideoFormat(TvSystem::Pal, 4, 3);
    fast->SetFrameRate(50);
    auto const aac = DvdAudioFormat();
    aac->SetCodec("aac");
    auto const mov = static_cast<int32_t>(FileType::QuickTime);
    // The expected code is made from the system's error by the same function as other system
    // failures, so the test does not repeat a number.
    HRESULT const too_large = com::SystemFailure(std::make_error_code(std::errc::file_too_large));
    // A case passes when the result is among those in its list. The cases fail at different
    // points: some orders cannot be opened at all, while those with a low limit get as far as
    // writing data.
    struct {
        const char* name;
        Order order;
        rlim_t limit;
        std::vector<HRESULT> results;
    } const cases[] = {
        {"a/", {.video = odd}, RLIM_INFINITY, {kFormatNotSupported}},
        {"b/", {.video = fast}, RLIM_INFINITY, {kFormatNotSupported}},
        {"c/", {.audio = {aac}}, RLIM_INFINITY, {kFormatNotSupported}},
        {"d/", {.settings = TitleSet(100)}, RLIM_INFINITY, {E_INVALIDARG}},
        {"e/", {.settings = "<AdditionalParam"}, RLIM_INFINITY, {E_INVALIDARG}},
        {"f/", {.type = static_cast<int32_t>(FileType::BluRayFolder)}, RLIM_INFINITY, {kFileTypeNotSupported}},
        {"g.xyz", {.type = 0}, RLIM_INFINITY, {kFileTypeNotSupported}},
        {"no/such/h.mpg", {.type = 0}, RLIM_INFINITY, {kFileNotWritable}},
        {"file/i/", {}, RLIM_INFINITY, {kFileNotWritable}},
        {"pipe", {.type = 2}, RLIM_INFINITY, {kFileNotWritable}},
        {"j/", {}, 100'000, {too_large}},
        {"k.mpg", {.type = 0}, 100'000, {too_large}},
        {"l.mov", {.type = mov}, 10'000, {too_large}},
    };
    base::TempFolder const folder;
    std::ofstream(folder.Location() / "file") << "in the way";
    // Opening a pipe for writing waits until somebody reads from it. A writer that opened it like
    // a plain file would hang here, so it has to look at the kind of file beforehand.
    ASSERT_EQ(mkfifo((folder.Location() / "pipe").c_str(), 0600), 0);
    for (auto& c : cases) {
        // The limit lives for one round and is gone before the next case begins.
        SizeLimit const limit(c.limit);
        EXPECT_THAT(c.results, testing::Contains(Write(c.order, folder.Location() / c.name, 300))) << c.name;
        // Besides the two things that stood there before, nothing may be left: no half-written
        // film, no empty DVD folder and no temporary file.
        EXPECT_EQ(NamesIn(folder.Location()), (std::vector<std::string>{"file", "pipe"})) << c.name;
    }
    EXPECT_TRUE(fs::is_fifo(folder.Location() / "pipe"));
}

TEST(FileWriter, RefusesWhatAFileOfThatKindCannotHold)
{
    struct {
        const char* ending;
        const char* video;
        const char* audio = "";
    } const cases[] = {{"mpg", "MJPG"}, {"ts", "MJPG"}, {"ts", "DVSD"}, {"avi", "HEVC"}, {"mp4", "WMV2"},
        {"mov", "IYUV"}, {"ts", "MPG2", "wmav2"}, {"ts", "MPG2", "flac"}, {"mov", "H264", "wmav2"},
        {"avi", "MP4V", "alac"}};
    base::TempFolder const folder;
    for (auto& c : cases) {
        // Each case gets a new Order, as the codecs are set on its format objects and would
        // otherwise stay for the next case.
        Order const order{.type = 0};
        order.video->SetFccHandler(FourCc(c.video));
        order.audio[0]->SetCodec(c.audio);
        // Open alone has to refuse the pair of ending and codec. A refusal that came with the
        // first frame would be too late for this test.
        EXPECT_EQ(Writer(order)->Open((folder.Location() / "film.").string() + c.ending), kFormatNotSupported)
            << c.ending << c.video << c.audio;
    }
}

// Where the sound rises from silence, and falls back to it.
std::vector<int64_t> Edges(const std::vector<int16_t>& samples)
{
    // Both are measured on samples: values below 400 count as quiet, and a pause needs more than
    // 100 samples. A tone of 1000 Hz at 48000 samples a second crosses zero every 24 samples, so
    // its own quiet moments are far too short to count as a pause.
    constexpr int kQuiet = 400, kPause = 100;
    std::vector<int64_t> edges;
    int64_t last_loud = -1;
    for (int64_t i = 0; i < std::ssize(samples); i++) {
        if (std::abs(samples[i]) < kQuiet)
            continue;
        // A loud sample after a pause closes the stretch before it and opens a new one. If samples
        // 4800 to 14399 are loud and the next loud one is 28800, this adds 14400 and then 28800.
        if (last_loud < 0 || i - last_loud > kPause) {
            if (last_loud >= 0)
                edges.push_back(last_loud + 1);
            edges.push_back(i);
        }
        last_loud = i;
    }
    // The last stretch has no loud sample after it to close it, so that is done here. Samples
    // without anything loud give the single edge 0.
    edges.push_back(last_loud + 1);
    return edges;
}

TEST(FileWriter, PutsSoundWhereItBelongs)
{
    struct {
        const char* codec;
        int32_t rate;
        // Counted in samples of the 48000 a second that the expected edges use. 12 samples are a
        // quarter of a millisecond and 40 are less than one.
        int64_t tolerance;
    } const cases[] = {{"pcm", 48000, 3}, {"pcm", 44100, 12}, {"ac3", 48000, 40}, {"aac", 48000, 40}};
    for (auto& c : cases) {
        base::TempFolder const folder;
        std::string const path = folder.Location() / "sound.mov";
        Order order{.type = 0};
        order.audio[0]->SetCodec(c.codec);
        auto const writer = Writer(order);
        ASSERT_EQ(writer->Open(path), S_OK);

        double const start = 60'000; // as in the second file of a long film
        // A silent block carries a duration but no samples, so the writer has to fill in the
        // silence. The stamp counts from the start of the film, and so 60100 ms must come out at
        // 100 ms, which is sample 4800.
        auto const sound = [&](double at, double ms, bool loud, bool discontinuity) {
            auto const block =
                loud ? Tone(1000, c.rate, static_cast<int32_t>(ms * c.rate / 1000)) : com::Create<CKIVAudioData>();
            block->SetTimeStamp(start + at);
            block->SetDuration(ms);
            block->SetDiscontinuity(discontinuity);
            EXPECT_EQ(writer->WriteAudio(0, block.Get()), S_OK);
        };
        sound(100, 200, true, true); // comes before the first frame is known
        for (int i = 0; i < 100; i++) {
            auto const frame = NumberedFrame(i, 720, 576);
            frame->SetTimeStamp(start + i * 40);
            ASSERT_EQ(writer->WriteVideo(frame.Get()), S_OK);
        }
        sound(0, 300, false, false); // follows, whatever its stamp says
        sound(0, 200, true, false); // at 600
        sound(1000.2, 500, true, true); // a gap before it
        sound(1400, 500, true, true); // its first 100 ms are there already
        sound(0, 0.3, false, false);
        ASSERT_EQ(writer->Finish(), S_OK);

        auto const edges = Edges(SamplesIn(path));
        // The tones lie at 100 to 300 ms, 600 to 800 ms and 1000.2 to 1900 ms, times 48 samples.
        // The third is made of two blocks that overlap from 1400 to 1500.2 ms; without the overlap
        // cut away it would end about 100 ms late.
        std::vector<int64_t> const expected = {4800, 14400, 28800, 38400, 48010, 91200};
        ASSERT_EQ(edges.size(), expected.size()) << c.codec;
        for (size_t i = 0; i < edges.size(); i++)
            EXPECT_NEAR(edges[i], expected[i], c.tolerance) << c.codec << c.rate << " edge " << i;
    }
}

// The same seed gives the same picture. The shift leaves the upper five bits of the generator, 0
// to 31, so the bytes lie between 100 and 131: faint noise, yet with hardly anything that a codec
// could predict.
ComPtr<IKIVUncompressedVideoFrame> Noise(uint32_t seed)
{
    auto frame = MakeFrame(720, 576, 4, 3);
    uint8_t* const bytes = frame->Buffer();
    for (int32_t i = 0; i < frame->DataSize(); i++)
        bytes[i] = 100 + ((seed = seed * 1664525 + 1013904223) >> 27);
    return frame;
}

// A chapter behind the end comes when an album goes on in another file.
TEST(FileWriter, GivesAFileTheChaptersThatItHolds)
{
    base::TempFolder const folder;
    Order const order{.type = 0,
        .settings = "<AdditionalParam><QTParam><Chapters><Chapter TimeStamp=\"0\"/><Chapter TimeStamp=\"400\"/>"
                    "<Chapter TimeStamp=\"1500\"/></Chapters></QTParam></AdditionalParam>"};
    for (std::string const ending : {"mp4", "mkv"}) {
        fs::path const file = folder.Location() / ("film." + ending);
        // 25 frames last one second, so the chapters at 0 and 400 ms remain and the one at 1500 ms
        // must go.
        ASSERT_EQ(Write(order, file, 25), S_OK);
        EXPECT_THAT(OutputOf({"ffprobe", "-v", "quiet", "-show_entries", "chapter=start_time", "-of", "csv=p=0", file}),
            testing::MatchesRegex("0.000000\n0.400000\n"));
    }
}

TEST(FileWriter, KeepsTheColorsInEveryCodec)
{
    constexpr uint8_t kOrange[] = {230, 140, 40}; // red first
    struct {
        const char* codec;
        std::vector<const char*> endings;
        TvSystem system;
    } const cases[] = {
        {"MJPG", {"avi", "mov", "mp4", "mkv"}, TvSystem::Pal},
        {"DVSD", {"avi", "mov"}, TvSystem::Pal},
        {"DVSD", {"avi", "mov"}, TvSystem::Ntsc},
        {"MP4V", {"avi", "mp4"}, TvSystem::Ntsc},
        {"WMV2", {"wmv"}, TvSystem::Pal},
        {"H264", {"mkv"}, TvSystem::Pal},
        {"DIV3", {"avi"}, TvSystem::Pal},
        {"YUY2", {"avi", "mov"}, TvSystem::Pal},
        {"IYUV", {"avi"}, TvSystem::Pal},
        {"DIB ", {"avi"}, TvSystem::Pal},
        {"RGB ", {"avi", "mov"}, TvSystem::Pal},
    };
    base::TempFolder const folder;
    for (auto& c : cases) {
        for (std::string const ending : c.endings) {
            std::string const path = folder.Location() / ("film." + ending);
            Order const order{.type = 0, .video = DvdVideoFormat(c.system, 4, 3), .audio = {}};
            order.video->SetFccHandler(FourCc(c.codec));
            auto const writer = Writer(order);
            ASSERT_EQ(writer->Open(path), S_OK) << c.codec << ending;
            auto const frame = MakeFrame(720, order.video->Height(), 4, 3);
            // The pixels are stored with blue first and alpha last, while kOrange begins with red.
            // For bytes 0, 1 and 2 the index is 2, 1 and 0, which gives 40, 140 and 230.
            for (int32_t i = 0; i < frame->DataSize(); i++)
                frame->Buffer()[i] = i % 4 == 3 ? 255 : kOrange[2 - i % 4];
            for (int i = 0; i < 5; i++)
                ASSERT_EQ(writer->WriteVideo(frame.Get()), S_OK) << c.codec << ending;
            ASSERT_EQ(writer->Finish(), S_OK) << c.codec << ending;

            // Each picture shrinks to the average of its area, one pixel of three bytes, so five
            // frames give 15 bytes. Small faults of a codec vanish in the average, but swapped
            // channels or a wrong colour matrix do not.
            std::string const pixels = OutputOf({"ffmpeg", "-v", "error", "-i", path, "-vf",
                "scale=1:1:flags=area:in_color_matrix=bt601,format=rgb24", "-f", "rawvideo", "-"});
            ASSERT_EQ(pixels.size(), 5 * 3u) << c.codec << ending;
            for (size_t i = 0; i < pixels.size(); i++)
                EXPECT_NEAR(uint8_t(pixels[i]), kOrange[i % 3], 5) << c.codec << ending;
        }
    }
}

TEST(FileWriter, NeverExceedsItsBitrate)
{
    base::TempFolder const folder;
    std::string const path = folder.Location() / "noise.mpg";
    Order const order{.type = 0, .audio = {}};
    auto const writer = Writer(order);
    ASSERT_EQ(writer->Open(path), S_OK);
    // A still first saves bits that the noise may then spend.
    auto const still = NumberedFrame(1, 720, 576);
    for (int i = 0; i < 50; i++)
        ASSERT_EQ(writer->WriteVideo(still.Get()), S_OK);
    for (int i = 0; i < 100; i++)
        ASSERT_EQ(writer->WriteVideo(Noise(i).Get()), S_OK);
    ASSERT_EQ(writer->Finish(), S_OK);
    // 150 frames last 6 s. At 6 Mbit/s that is 4,500,000 bytes, and 3 per cent more are allowed
    // for what surrounds the pictures.
    EXPECT_LT(fs::file_size(path), 1.03 * 6'000'000 / 8 * 6);
    // ffmpeg decodes the whole file here and prints errors alone, so an empty answer means that it
    // found none.
    EXPECT_EQ(OutputOf({"ffmpeg", "-v", "error", "-i", path, "-f", "null", "-"}), "");
}

// Players take no more than 9.8 Mbit/s, whatever the format asks for.
TEST(DvdFolder, KeepsToTheRateOfPlayers)
{
    base::TempFolder const folder;
    Order const order{.audio = {}};
    order.video->SetBitrate(40'000'000);
    order.video.As<IKIVMPEG2VideoFormat>()->SetMaxBitrate(50'000'000);
    auto const writer = Writer(order);
    ASSERT_EQ(writer->Open(folder.Location().native()), S_OK);
    for (int i = 0; i < 75; i++)
        ASSERT_EQ(writer->WriteVideo(Noise(i).Get()), S_OK);
    ASSERT_EQ(writer->Finish(), S_OK);
    // 75 frames last 3 s, so the file has to stay below 3,675,000 bytes, although the format asks
    // for about four times that rate.
    EXPECT_LT(fs::file_size(folder.Location() / "VIDEO_TS/VTS_01_1.VOB"), 9'800'000 / 8 * 3);
}

TEST(FileWriter, KeepsStillsPerfectlyStill)
{
    base::TempFolder const folder;
    std::string const path = folder.Location() / "still.mpg";
    Order const order{.type = 0, .audio = {}};
    auto const writer = Writer(order);
    ASSERT_EQ(writer->Open(path), S_OK);
    ComPtr<IKIVUncompressedVideoFrame> const slides[] = {NumberedFrame(5, 720, 576), Noise(7)};
    // The first slide fills frames 0 to 99 and the second 100 to 199.
    for (int i = 0; i < 200; i++)
        ASSERT_EQ(writer->WriteVideo(slides[i / 100].Get()), S_OK);
    ASSERT_EQ(writer->Finish(), S_OK);

    // Passing frames through keeps ffmpeg from doubling or dropping some to even out the rate,
    // which would spoil the count.
    std::string const sums =
        OutputOf({"ffmpeg", "-v", "error", "-i", path, "-f", "framemd5", "-fps_mode", "passthrough", "-"});
    std::istringstream lines(sums);
    std::set<std::string> pictures;
    int frames = 0;
    for (std::string line; std::getline(lines, line);) {
        if (line.starts_with('#'))
            continue;
        // The checksum is the last field of a line. Two different sums among 200 frames mean that
        // a slide looks the same from its first frame to its last, without the small changes that
        // a codec makes when it refines a picture little by little.
        pictures.insert(line.substr(line.rfind(' ')));
        frames++;
    }
    EXPECT_EQ(frames, 200);
    EXPECT_EQ(pictures.size(), 2u);
}

}
}
