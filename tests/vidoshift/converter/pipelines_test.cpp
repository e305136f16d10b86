// Whatever pipeline renders a composition, the same comes out.

#include "conversion.h"

#include "vidoshift/converter/straight_threads.h"

#include <fstream>

namespace vidoshift::UniversalConverter {
namespace {

// MakeFilm tells its writer the size from Format and draws its numbered frames at the same one, so
// both have to take it from here.
constexpr int32_t kWidth = 96, kHeight = 32;
// Time stamps in MakeFilm and the times found by TonesIn are both worked out from this rate. A
// block of kSampleRate / 100 is 480 samples, or 10 ms.
constexpr int32_t kSampleRate = 48000;

// Exactly 25 chooses PAL, any other rate NTSC, which is what the tests want for 29.97. Apart from
// the size, the DVD format is kept as it comes.
ComPtr<IKIVVideoFormat> Format(double rate)
{
    auto const format = media::DvdVideoFormat(rate == 25 ? media::TvSystem::Pal : media::TvSystem::Ntsc, 4, 3);
    format->SetWidth(kWidth);
    format->SetHeight(kHeight);
    return format;
}

// A tone of 50 ms at each of the times, else silence.
bool Sounds(const std::vector<double>& tones, double ms)
{
    // The end is open: a tone at 500 covers the blocks at 500, 510, 520, 530 and 540, while the
    // one at 550 is silent again.
    return std::ranges::any_of(tones, [&](double tone) { return ms >= tone && ms < tone + 50; });
}

// A film whose frames are numbered from 0.
std::string MakeFilm(const std::string& path, double rate, int frames, const std::vector<double>& tones)
{
    // Pictures and sound are written in turns, so that neither runs far ahead of the other in the
    // file.
    auto const writer = com::Create<CVideoFileWriter3>();
    auto const format = Format(rate);
    writer->SetVideoFormat(format.Get());
    writer->SetAudioFormats({media::DvdAudioFormat()});
    EXPECT_EQ(writer->Open(path), S_OK);
    double const frame_ms = 1000 / rate;
    // One block holds ten whole periods of 1000 Hz, so blocks put one behind the other make a tone
    // without jumps.
    auto const tone = media::Tone(1000, kSampleRate, kSampleRate / 100);
    for (int i = 0, samples = 0; i < frames; i++) {
        auto const frame = media::NumberedFrame(i, kWidth, kHeight);
        frame->SetTimeStamp(i * frame_ms);
        frame->SetDuration(frame_ms);
        EXPECT_EQ(writer->WriteVideo(frame.Get()), S_OK);
        // The sample count lives on from frame to frame, as blocks and frames do not end together.
        // At 29.97 a frame lasts 33.37 ms: the first one brings the blocks at 0, 10, 20 and 30 ms,
        // the second one those at 40, 50 and 60. The sound thus reaches the end of the picture and
        // passes it by less than one block.
        for (; samples * 1000.0 / kSampleRate < (i + 1) * frame_ms; samples += kSampleRate / 100) {
            double const time = samples * 1000.0 / kSampleRate;
            // Each block gets a time stamp of its own, so the tone is copied instead of being
            // stamped and handed over again and again.
            auto const block =
                Sounds(tones, time) ? media::Copy(tone) : media::MakeAudio(kSampleRate, 2, 16, kSampleRate / 100);
            block->SetTimeStamp(time);
            EXPECT_EQ(writer->WriteAudio(0, block.Get()), S_OK);
        }
    }
    // The film has to be finished before its path is returned, as the callers open it for reading
    // at once.
    EXPECT_EQ(writer->Finish(), S_OK);
    return path;
}

// When the tones of a track begin.
std::vector<double> TonesIn(const std::string& path, int track = 0)
{
    // Expects one value for each moment, so that the index divided by the rate gives the time:
    // sample 24000 is at 500 ms.
    auto const samples = media::SamplesIn(path, track);
    std::vector<double> tones;
    for (size_t i = 0; i < samples.size(); i++) {
        double const time = i * 1000.0 / kSampleRate;
        // A wave falls below the threshold between its peaks, so a loud sample counts as a new
        // tone only if it comes more than 200 ms after the last beginning. That bridges the 50 ms
        // of a tone. Tones at 59900 and 60100 are still told apart, because the second one goes on
        // sounding beyond the limit.
        if (std::abs(samples[i]) > 3000 && (tones.empty() || time > tones.back() + 200))
            tones.push_back(time);
    }
    return tones;
}

// Runs a conversion to its end and expects it to succeed. The result is looked at after Wait, when
// error and progress no longer change. Progress may stand still but not fall, and has to end at
// exactly 1,000,000.
void Render(const std::string& document)
{
    Conversion conversion(document);
    EXPECT_EQ(conversion.started, S_OK);
    EXPECT_TRUE(conversion.Wait());
    EXPECT_EQ(conversion.error, kNoError);
    EXPECT_TRUE(!conversion.progress.empty() && conversion.progress.back() == 1'000'000);
    EXPECT_TRUE(std::ranges::is_sorted(conversion.progress));
}

// Reading stops at the first call that fails or brings no frame, so a file that breaks off in the
// middle shows up as a count that is too small.
int CountFrames(const std::string& path)
{
    auto const reader = com::Create<CVideoFile3>();
    EXPECT_EQ(reader->Open(path), S_OK);
    int count = 0;
    for (ComPtr<IVODUzuruData> frame; reader->ReadVideo(frame) == S_OK && frame;)
        count++;
    return count;
}

// The numbers from 0 to count - 1, as MakeFilm gives them to its frames: Count(3) is 0, 1, 2.
std::vector<int> Count(int count)
{
    std::vector<int> numbers(count);
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

}

// Renders the same composition with three thread types and compares the numbers read from the
// pictures. A frame that is lost, doubled or out of order at a cut or between two segments makes
// the lists differ.
TEST(Pipelines, ShowTheSameFrames)
{
    TemporaryFolder const folder;
    struct {
        double rate;
        bool whole;
        // Only this one tells where its key frames are, so that segments begin there.
        std::string film = "film.ts";
    } const cases[] = {{25, true}, {29.97, true}, {29.97, false}, {25, true, "film.mp4"}, {29.97, false, "film.mp4"}};
    for (auto& c : cases) {
        // 91 s make 2275 frames at 25 and 2727 at 29.97, long enough to go on after the first
        // segment of thread type 2.
        int const frames = int(c.rate * 91);
        std::string const film = MakeFilm(folder / c.film, c.rate, frames, {});
        // The cut composition has times that fall between frames, and a last colour of 12.3 ms,
        // which is shorter than a frame of 33.37 ms. Its parts last 41976.4, 333.3, 60457.5 and
        // 12.3 ms, so the end of the first minute lies inside the second clip.
        std::string const items = c.whole ? ClipItem(film)
                                          : ClipItem(film, "StartTime=\"1234.5\" EndTime=\"43210.9\"") +
                ColorItem(0, 333.3) + ClipItem(film, "StartTime=\"777\" EndTime=\"61234.5\"") + ColorItem(255, 12.3);
        std::string const source = MultiSource(SingleSource(items, Format(c.rate)));
        // For a whole film the right numbers are known beforehand. For the cut one they are left
        // empty, and what thread type 0 renders becomes the measure for types 1 and 2, so type 0
        // has to come first.
        std::vector<int> first = c.whole ? Count(frames) : std::vector<int>();
        for (int thread_type : {0, 1, 2}) {
            std::string const file = folder / "out.mpg";
            Render(ConverterDocument(source, Format(c.rate), {file, thread_type}));
            auto const numbers = media::NumbersIn(file);
            if (first.empty())
                first = numbers;
            EXPECT_EQ(numbers, first) << thread_type << " at " << c.rate << " from " << c.film;
        }
    }
}

// Mixes a second film into the first track and puts it on a track of its own as well, then looks
// for the tones in both. A block of sound lost or repeated where segments meet would move the
// tones after it.
TEST(Pipelines, PutEverySoundInItsPlace)
{
    TemporaryFolder const folder;
    double const rate = 29.97;
    // 2750 frames last 91.8 s, so that the tone at 90000 still fits. Those at 59900 and 60100 lie
    // close to the place where one segment gives way to the next.
    std::string const film = MakeFilm(folder / "film.ts", rate, 2750, {0, 1000, 30000, 59900, 60100, 90000});
    std::string const other = MakeFilm(folder / "other.ts", rate, 2750, {500, 70000});
    // The overlay begins at 2000, which moves the tones at 500 and 70000 to 2500 and 72000. It
    // lasts until 82000, so both are heard.
    std::string const music =
        "<AudioOverlays><AudioSources><AudioSource StartTime=\"2000\" Duration=\"80000\"><Source FilePath=\"" + other +
        "\"/></AudioSource></AudioSources><DestinationFormat>" +
        media::FormatToXml(media::DvdAudioFormat().Get(), "AudioFormat") + "</DestinationFormat></AudioOverlays>";
    std::string const track =
        "<AddtionalAudioTracks>" + SingleSource(ClipItem(other), Format(rate)) + "</AddtionalAudioTracks>";
    std::string const source = MultiSource(SingleSource(ClipItem(film), Format(rate)), music + track);
    for (int thread_type : {0, 1, 2}) {
        std::string const file = folder / "out.mpg";
        Render(ConverterDocument(source, Format(rate), {.path = file, .thread_type = thread_type, .audio_tracks = 2}));
        // The six tones of the film and the two moved ones of the overlay, in order of time. With
        // 6 ms to spare, a track that is off by one block of 10 ms already fails.
        EXPECT_THAT(TonesIn(file),
            testing::Pointwise(testing::DoubleNear(6), {0., 1000., 2500., 30000., 59900., 60100., 72000., 90000.}));
        // On the second track the other film is not moved, so its tones stay at 500 and 70000.
        EXPECT_THAT(TonesIn(file, 1), testing::Pointwise(testing::DoubleNear(6), {500., 70000.}));
    }
}

// Cut out of a film, a clip may begin with pictures that lean on what was before the cut.
TEST(Pipelines, PassClipsOnWithoutPicturesThatCannotBeDecoded)
{
    TemporaryFolder const folder;
    std::string const film = MakeFilm(folder / "film.ts", 25, 200, {});
    std::string const open = folder / "open.ts", cut = folder / "cut.ts";
    // A key frame comes every 12 pictures and nowhere else, as the threshold rules out those for
    // new scenes. The groups are open: the B pictures shown before a key frame also refer to the
    // group before it.
    OutputOf({"ffmpeg", "-v", "error", "-i", film, "-c:v", "mpeg2video", "-q:v", "2", "-g", "12", "-bf", "2",
        "-sc_threshold", "1000000000", "-c:a", "copy", open});
    // Copying cannot begin between key frames, so the new file starts with a whole group, but
    // without the group that its first B pictures refer to.
    OutputOf({"ffmpeg", "-v", "error", "-ss", "3.3", "-i", open, "-an", "-c", "copy", cut});
    auto const reader = com::Create<CVideoFile3>();
    ASSERT_EQ(reader->Open(cut), S_OK);
    auto const format = reader->VideoFormat();
    format->SetInternalCodecType(media::kNoCodec); // its four characters name the codec, too
    // The cut film has no sound, hence no audio track; an end of -1 takes the clip up to its end.
    std::string const clip = ClipItem(cut, "AudioTrack=\"-1\" EndTime=\"-1\"");
    std::vector<int> encoded;
    // Type 0 encodes and sets the measure; type 3 passes the pictures on as they are and has to
    // leave out the same ones.
    for (int thread_type : {0, 3}) {
        std::string const file = folder / "out.mpg";
        // The clip stands there twice, so that the pictures without a reference also come up at a
        // seam, where another clip's pictures precede them.
        Render(ConverterDocument(MultiSource(SingleSource(clip + clip, format)), format, {file, thread_type}));
        auto const numbers = media::NumbersIn(file);
        if (thread_type == 0)
            encoded = numbers;
        EXPECT_EQ(numbers, encoded);
    }
}

// Between two groups lie pictures that refer to both. Only the first key frame brings what a decoder has to know.
TEST(Pipelines, CutPassedClipsIntoFilesThatCanBeDecoded)
{
    TemporaryFolder const folder;
    std::string const film = MakeFilm(folder / "film.ts", 25, 60, {}), clip = folder / "clip.mp4";
    // Both codings put key frames at 0, 24 and 48, with three B pictures before each later one.
    // These refer to the key frame that follows them on the screen, and so come after it in the
    // stream.
    std::vector<std::string> const codings[] = {
        {"libx264", "-x264-params", "open-gop=1:keyint=24:min-keyint=24:scenecut=0:bframes=3:b-adapt=0"},
        {"mpeg4", "-g", "24", "-bf", "3", "-sc_threshold", "1000000000"}};
    for (auto& coding : codings) {
        // Both codings write to the same clip, so ffmpeg needs -y to replace the first one.
        std::vector<std::string> command{"ffmpeg", "-v", "error", "-y", "-i", film, "-an", "-c:v"};
        command.insert(command.end(), coding.begin(), coding.end());
        command.push_back(clip);
        OutputOf(command);
        auto const reader = com::Create<CVideoFile3>();
        ASSERT_EQ(reader->Open(clip), S_OK);
        auto const format = reader->VideoFormat();
        std::string const item = ClipItem(clip, "AudioTrack=\"-1\" EndTime=\"-1\"");
        // 2000 bytes are so few that a new file begins with each group, which gives three files
        // for 60 frames.
        Render(ConverterDocument(MultiSource(SingleSource(item, format)), format,
            {.path = folder / "out.mp4", .thread_type = 3, .file_type = 0, .attributes = "MaxFileSize=\"2000\""}));
        std::vector<int> numbers;
        for (auto name : {"out.mp4", "out_0.mp4", "out_1.mp4"})
            std::ranges::copy(media::NumbersIn(folder / name), std::back_inserter(numbers));
        auto expected = Count(60);
        // Leaves out 21, 22, 23, 45, 46 and 47. Once the file is cut before key frame 24, pictures
        // 21 to 23 go with it into the new file, while the group they also refer to stays in the
        // old one. After 48 there is no further cut, so 54 numbers remain.
        std::erase_if(expected, [](int number) { return number < 48 && number % 24 > 20; });
        EXPECT_EQ(numbers, expected) << coding[0];
    }
}

// The stream does not say when its pictures are shown.
TEST(Pipelines, EncodeWhatCannotBePassedOnAfterAll)
{
    TemporaryFolder const folder;
    std::string const clip = folder / "clip.h264", file = folder / "out.mp4";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=96x32:rate=25:duration=1", "-c:v", "libx264",
        "-bf", "3", clip});
    auto const reader = com::Create<CVideoFile3>();
    ASSERT_EQ(reader->Open(clip), S_OK);
    auto const format = reader->VideoFormat();
    std::string const source = MultiSource(SingleSource(ClipItem(clip, "AudioTrack=\"-1\" EndTime=\"-1\""), format));
    // Type 3 may do nothing but pass on, so it has to give up here. Type -1 below gets the same
    // source and falls back on encoding.
    Conversion passed(ConverterDocument(source, format, {file, 3, 0}));
    ASSERT_TRUE(passed.Wait());
    EXPECT_EQ(passed.error, kCompositionNotOpened);
    EXPECT_THAT(passed.files, testing::IsEmpty()) << "it shows before anything is written";
    Render(ConverterDocument(source, format, {file, -1, 0}));
    EXPECT_EQ(CountFrames(file), 25);
}

// Tries four codings of one film. Passing on is right for two of them; a pause or hidden pictures
// would be lost, so the other two are refused by type 3 and encoded by type -1.
TEST(Pipelines, PassOnNoClipThatPausesOrHidesPictures)
{
    TemporaryFolder const folder;
    std::string const film = MakeFilm(folder / "film.ts", 25, 200, {});
    std::string const whole = folder / "whole.mp4", paused = folder / "paused.mp4", trimmed = folder / "trimmed.mp4";
    OutputOf({"ffmpeg", "-v", "error", "-i", film, "-an", "-g", "25", whole});
    // Frames 50 to 124 are dropped and the others keep their times, so picture 49 has to stand
    // still for the 3 s between.
    OutputOf({"ffmpeg", "-v", "error", "-i", film, "-an", "-g", "25", "-vf", "select='lt(n,50)+gte(n,125)'", "-vsync",
        "vfr", paused});
    // The copy has to begin at the key frame at 1 s. An MP4 file notes that showing starts at 1.3
    // s, so frames 25 to 32 are in the file but hidden.
    OutputOf({"ffmpeg", "-v", "error", "-ss", "1.3", "-i", whole, "-c", "copy", trimmed});
    // Each of its pictures claims to last 33 ms, a little too short.
    std::string const rounded = folder / "rounded.mkv";
    // Four rounds of 8 s make 960 pictures. A third of a millisecond missing from each adds up to
    // 320 ms, which must not be taken for a pause.
    OutputOf({"ffmpeg", "-v", "error", "-stream_loop", "3", "-i", whole, "-vf", "fps=30", "-g", "30", rounded});
    for (auto& clip : {whole, rounded, paused, trimmed}) {
        SCOPED_TRACE(clip);
        auto const reader = com::Create<CVideoFile3>();
        ASSERT_EQ(reader->Open(clip), S_OK);
        auto const format = reader->VideoFormat();
        format->SetBitrate(1'000'000);
        std::string const source =
            MultiSource(SingleSource(ClipItem(clip, "AudioTrack=\"-1\" EndTime=\"-1\""), format));
        std::string const chosen = folder / "chosen.mp4", encoded = folder / "encoded.mp4";
        Conversion passed(ConverterDocument(source, format, {chosen, 3, 0}));
        ASSERT_TRUE(passed.Wait());
        bool const passes = clip == whole || clip == rounded;
        EXPECT_EQ(passed.error, passes ? kNoError : kCompositionNotOpened);
        // These have been passed on already, so there is no fallback to compare.
        if (passes)
            continue;
        // It may have taken long to find out.
        if (clip == paused) {
            // Runs the passing thread by itself, without the rest of the conversion. Progress
            // above 0 when it stops by itself shows that the pause was found after part of the
            // film had been dealt with, so the fallback below also covers a late refusal.
            CCompressedThread check(0, {ReadJobSettings(ConverterDocument(source, format, {chosen, 3, 0})), {}, {}});
            check.Start(0);
            while (check.IsRunning())
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            EXPECT_GT(check.Progress(), 0);
        }
        Render(ConverterDocument(source, format, {chosen, -1, 0}));
        Render(ConverterDocument(source, format, {encoded, 0, 0}));
        // Falling back must not leave traces of the attempt: the pictures are the same as if
        // encoding had been chosen from the start.
        EXPECT_EQ(media::NumbersIn(chosen), media::NumbersIn(encoded));
    }
}

// Encoded anew, the film would be cut elsewhere, and the files that are finished would stay among the new ones.
TEST(Pipelines, DoNotBeginAnewOnceAFileIsFinished)
{
    TemporaryFolder const folder;
    std::string const clip = MakeFilm(folder / "film.ts", 25, 100, {});
    auto const reader = com::Create<CVideoFile3>();
    ASSERT_EQ(reader->Open(clip), S_OK);
    auto const format = reader->VideoFormat();
    // A folder takes the name of the second file, so the conversion fails there, when the first
    // file is already finished.
    std::filesystem::create_directory(folder / "out_0.mpg");
    // Type -1 would otherwise answer a failure of passing on by encoding from the beginning.
    Conversion conversion(ConverterDocument(MultiSource(SingleSource(ClipItem(clip, "EndTime=\"-1\""), format)), format,
        {.path = folder / "out.mpg", .thread_type = -1, .attributes = "MaxFileSize=\"50000\""}));
    ASSERT_TRUE(conversion.Wait());
    EXPECT_NE(conversion.error, kNoError);
    // The finished file is told once and stays the only one, so nothing was begun anew.
    EXPECT_THAT(conversion.files, testing::ElementsAre(folder / "out.mpg"));
}

// What a DVD cannot hold is encoded, although only the pictures themselves show it.
TEST(Pipelines, PassOnToADiscOnlyWhatPlayersTake)
{
    TemporaryFolder const folder;
    // The first clip keeps to the 15 pictures that a group may have on a PAL disc. The second is a
    // single group of 25, the third has 4:2:2 colour where a DVD wants 4:2:0, and the noise of the
    // last one, at fine quality, needs more bits than a disc may deliver.
    struct {
        std::vector<std::string> options;
        bool passes;
    } const cases[] = {{{"-g", "15"}, true}, {{"-g", "100", "-sc_threshold", "1000000000"}, false},
        {{"-pix_fmt", "yuv422p"}, false}, {{"-g", "15", "-q:v", "2", "-vf", "noise=alls=50:allf=t"}, false}};
    for (int number = 0; auto& c : cases) {
        std::string const clip = folder / std::to_string(number++) + ".mpg", disc = folder / "disc/";
        std::vector<std::string> command{"ffmpeg", "-v", "error", "-f", "lavfi", "-i",
            "testsrc2=size=720x576:rate=25:duration=1,setdar=4/3", "-f", "lavfi", "-i", "sine=r=48000:d=1", "-c:v",
            "mpeg2video", "-b:v", "5M", "-c:a", "ac3"};
        // ffmpeg applies options to the output named after them, so the clip's path has to come
        // last.
        command.insert(command.end(), c.options.begin(), c.options.end());
        command.push_back(clip);
        OutputOf(command);
        auto const format = media::DvdVideoFormat(media::TvSystem::Pal, 4, 3);
        std::string const source = MultiSource(SingleSource(ClipItem(clip), format));
        Conversion passed(ConverterDocument(source, format, {disc, 3, 11}));
        ASSERT_TRUE(passed.Wait());
        EXPECT_EQ(passed.error, c.passes ? kNoError : kCompositionNotOpened) << clip;
        // Whether type -1 passes the clip on or encodes it, its 25 pictures arrive on the disc.
        Render(ConverterDocument(source, format, {disc, -1, 11}));
        EXPECT_EQ(CountFrames(disc + "VIDEO_TS/VTS_01_1.VOB"), 25);
    }
}

// When something is shown on a film's sub-picture track, to a tenth of a second.
std::vector<int> ShownIn(const std::string& path, int track)
{
    auto const film = com::Create<CVideoFile3>();
    EXPECT_EQ(film->Open(path), S_OK);
    film->SetDataTrackNumber(track);
    std::vector<int> edges;
    // Looks 70 ms into each tenth of a second, so an edge that is a few milliseconds off still
    // falls into the right tenth.
    for (int time = 0; time * 100 < film->VideoDuration(); time++) {
        ComPtr<IVODUzuruData> shown;
        EXPECT_EQ(film->ReadData(time * 100 + 70, shown), S_OK);
        // An odd number of edges means that something was shown at the last look. An edge is added
        // when that changes, so beginnings and ends take turns: 15, 25 is shown from 1.5 s to 2.5
        // s.
        if ((shown != nullptr) != (edges.size() % 2 == 1))
            edges.push_back(time);
    }
    return edges;
}

// Puts two texts on the disc, one that the film brings along and one from a file of its own. Each
// gets its own track, and both have to be moved from the time of their file to that of the
// composition.
TEST(Pipelines, GiveADiscItsSubPictures)
{
    TemporaryFolder const folder;
    std::string const early = folder / "early.srt", late = folder / "late.srt", film = folder / "film.mkv";
    std::ofstream(early) << "1\n00:00:01,000 --> 00:00:02,000\nHello\n";
    std::ofstream(late) << "1\n00:01:01,000 --> 00:01:10,000\nMMMMMMMM\nMMMMMMMM\nMMMMMMMM\n";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=black:s=64x48:r=25:d=4", "-i", early, "-c:s", "srt",
        film});
    // The film begins at 1 s, half a second into itself, with a transition that ends while its text is shown.
    std::string const items = ColorItem(0, 2000) + Transition(1000, 1) + "<VideoSource FilePath=\"" + film +
        "\" AudioTrack=\"-1\" StartTime=\"500\" EndTime=\"4000\"/>";
    // Counting starts at 60000 in the file, so the text at 61000 appears one second after 2000, at
    // 3000. It would last 9 s, but the end at 3500 cuts it off.
    std::string const texts =
        "<Subpictures><Subpicture StartTime=\"2000\" EndTime=\"3500\" OffsetInFile=\"60000\" FilePath=\"" + late +
        "\"><Setting FontSize=\"110\" Alpha=\"255\" Color=\"16777215\"/></Subpicture></Subpictures>";
    auto const format = media::DvdVideoFormat(media::TvSystem::Pal, 4, 3);
    std::string const source = MultiSource(SingleSource(items, format), texts);
    for (int thread_type : {0, 1, 2}) {
        Render(ConverterDocument(source, format, {folder / "disc/", thread_type, 11}));
        std::string const vob = folder / "disc/VIDEO_TS/VTS_01_1.VOB";
        // The film's text stands from 1000 to 2000 in its own time. The film starts 500 ms into
        // itself at 1000 of the composition, which gives 1500 to 2500.
        EXPECT_THAT(ShownIn(vob, 0), testing::ElementsAre(15, 25)) << thread_type;
        EXPECT_THAT(ShownIn(vob, 1), testing::ElementsAre(30, 35)) << thread_type;
    }
}

// Long compositions are encoded in segments; the first one ends at 59.92 s.
TEST(Pipelines, BeginEveryChapterWithItsSlide)
{
    TemporaryFolder const folder;
    auto const format = media::DvdVideoFormat(media::TvSystem::Pal, 4, 3);
    // One chapter begins 120 ms before the end of the first segment and the other 200 ms after it,
    // so either lies a few frames from a seam.
    for (int const begin : {59'800, 60'120}) {
        std::string const chapter = "<AdditionalParam><DVDParam><Chapters><Chapter TimeStamp=\"" +
            std::to_string(begin) + "\"/></Chapters></DVDParam></AdditionalParam>";
        // The second slide begins exactly at the chapter. A chapter needs a key frame to start
        // from, so one has to be placed there, too.
        std::string const slides = ColorItem(0, begin) + ColorItem(0xFF, 32'000);
        std::string const disc = folder / std::to_string(begin);
        Render(ConverterDocument(MultiSource(SingleSource(slides, format)), format,
            {.path = disc + "/", .thread_type = 2, .file_type = 11, .settings = chapter}));
        // The first chapter lasts as long as the first slide. Had the second one been moved to
        // another key frame, the length would tell.
        EXPECT_THAT(OutputOf({"lsdvd", "-c", disc}),
            testing::HasSubstr(begin == 59'800 ? "01, Length: 00:00:59.800" : "01, Length: 00:01:00.120"));
    }
}

// The sizes are those of the files, whatever the format says.
TEST(Pipelines, KeepFilesBelowTheirSizeAndTellEachOnce)
{
    TemporaryFolder const folder;
    std::string const film = folder / "film.mpg";
    OutputOf(
        {"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc2=size=176x144:duration=8:rate=25", "-f", "lavfi", "-i",
            "sine=duration=8:sample_rate=48000", "-g", "15", "-c:v", "mpeg2video", "-b:v", "1M", "-c:a", "ac3", film});
    auto const reader = com::Create<CVideoFile3>();
    ASSERT_EQ(reader->Open(film), S_OK);
    auto const named = reader->VideoFormat();
    // The format is copied before its codec is cleared, so that the named one keeps it for the
    // other cases.
    auto const unnamed = com::Create<CKIVVideoFormat>();
    unnamed->Assign(named.Get());
    unnamed->SetInternalCodecType(0);
    unnamed->SetFccHandler(0);

    struct {
        int thread_type;
        ComPtr<IKIVVideoFormat> format;
        std::string ending;
        // This one's groups of pictures are longer than the film.
        bool is_cut = true;
    } const cases[] = {{0, named, ".mpg"}, {1, unnamed, ".mpg"}, {1, unnamed, ".mp4"}, {1, named, ".avi"},
        {2, named, ".ts"}, {2, unnamed, ".mpg"}, {2, unnamed, ".mp4", false}, {3, named, ".mpg"}};
    // The same limit stands as text in the attributes below; both have to be changed together.
    constexpr double kLimit = 400'000;
    for (int number = 0; auto& c : cases) {
        std::string const name = folder / std::to_string(number++);
        Conversion conversion(ConverterDocument(MultiSource(SingleSource(ClipItem(film), c.format)), c.format,
            {.path = name + c.ending,
                .thread_type = c.thread_type,
                .file_type = 0,
                .attributes = "MaxFileSize=\"400000\""}));
        ASSERT_TRUE(conversion.Wait());
        EXPECT_EQ(conversion.error, kNoError);

        std::vector<std::string> files;
        std::string file = name + c.ending;
        // The first file bears the plain name and those after it _0, _1 and so on. The search ends
        // at the first name that does not exist.
        for (int i = 0; std::filesystem::exists(file); file = name + "_" + std::to_string(i++) + c.ending)
            files.push_back(file);
        // The conversion has to report the same files in the same order, without naming one twice.
        EXPECT_EQ(conversion.files, files) << name;
        EXPECT_EQ(files.size() > 1, c.is_cut) << name;
        int frames = 0;
        for (auto& path : files) {
            frames += CountFrames(path);
            auto const size = std::filesystem::file_size(path);
            EXPECT_TRUE(size <= kLimit || !c.is_cut) << path << " " << size;
            // Files that are cut far too early would also stay below the limit, so each but the
            // last has to be at least half full.
            EXPECT_TRUE(size >= kLimit * 0.5 || path == files.back()) << path << " " << size;
        }
        // 8 s at 25 frames a second, however they are spread over the files.
        EXPECT_EQ(frames, 200) << name;
    }
}

// Digital video takes 3.6 MB for each second, whatever bitrate it is given.
TEST(Pipelines, KeepFilesBelowTheirSizeWhenACodecKeepsToNoBitrate)
{
    TemporaryFolder const folder;
    auto const format = com::Create<CKIVVideoFormat>();
    format->Assign(media::DvdVideoFormat(media::TvSystem::Pal, 4, 3).Get());
    format->SetInternalCodecType(260);
    format->SetFccHandler(0);
    // By this bitrate 4 s would take about 0.5 MB and no cut would be needed. They really take
    // 14.4 MB, so the limit of 6 MB holds only if the bytes written are counted.
    format->SetBitrate(1'000'000);
    Conversion conversion(ConverterDocument(MultiSource(SingleSource(ColorItem(0, 4000), format)), format,
        {.path = folder / "out.avi", .thread_type = 0, .file_type = 0, .attributes = "MaxFileSize=\"6e6\""}));
    ASSERT_TRUE(conversion.Wait());
    EXPECT_EQ(conversion.error, kNoError);
    EXPECT_GT(conversion.files.size(), 1u);
    for (auto& file : conversion.files)
        EXPECT_LE(std::filesystem::file_size(file), 6'000'000u) << file;
}

// Frames and sounds go on where the file before ends.
TEST(Pipelines, LoseNothingWhereAFileIsCut)
{
    std::vector<double> const tones{500, 20000, 40000, 50000, 70000, 90000};
    TemporaryFolder const folder;
    // 2300 frames last 92 s, so the tone at 90000 is still inside.
    std::string const film = MakeFilm(folder / "film.ts", 25, 2300, tones);
    auto const reader = com::Create<CVideoFile3>();
    ASSERT_EQ(reader->Open(film), S_OK);
    auto const mpeg2 = reader->VideoFormat(), mpeg4 = Format(25);
    mpeg4->SetInternalCodecType(media::kMpeg4);
    mpeg4->SetFccHandler(0);
    struct {
        int thread_type;
        ComPtr<IKIVVideoFormat> format;
        std::string ending;
    } const cases[] = {{0, mpeg2, ".mpg"}, {1, mpeg2, ".mpg"}, {2, mpeg2, ".mpg"}, {3, mpeg2, ".mpg"},
        {-1, mpeg2, ".mpg"}, {1, mpeg4, ".avi"}, {2, mpeg4, ".avi"}};
    for (auto& [thread_type, format, ending] : cases) {
        SCOPED_TRACE(ending + std::to_string(thread_type));
        // Types 1 and 2 come twice, but with different endings, so no case finds the files of
        // another.
        std::string const name = folder / std::to_string(thread_type);
        Render(ConverterDocument(MultiSource(SingleSource(ClipItem(film), format)), format,
            {.path = name + ending, .thread_type = thread_type, .file_type = 0, .attributes = "MaxFileSize=\"1e6\""}));
        // Without at least one cut the comparisons below would prove nothing.
        ASSERT_TRUE(std::filesystem::exists(name + "_0" + ending));
        std::vector<int> numbers;
        std::vector<double> heard;
        std::string file = name + ending;
        for (int i = 0; std::filesystem::exists(file); file = name + "_" + std::to_string(i++) + ending) {
            // Has to be taken before the numbers of this file are added: if 500 frames lie in the
            // files before, it begins at 20000 ms, and a tone 1000 ms into it belongs to 21000.
            double const begin = numbers.size() * 40.0;
            for (double const tone : TonesIn(file))
                heard.push_back(begin + tone);
            std::ranges::copy(media::NumbersIn(file), std::back_inserter(numbers));
        }
        EXPECT_EQ(numbers, Count(2300));
        EXPECT_THAT(heard, testing::Pointwise(testing::DoubleNear(6), tones));
    }
}

// Their headers stand in the file alone, not with the frames.
TEST(Pipelines, PutWindowsMediaTogetherFromSegments)
{
    TemporaryFolder const folder;
    std::string const film = MakeFilm(folder / "film.ts", 25, 2000, {});
    auto const format = com::Create<CKIVVideoFormat>();
    format->Assign(Format(25).Get());
    format->SetInternalCodecType(media::kNoCodec);
    format->SetFccHandler(0);
    // 2000 frames last 80 s, so type 2 has more than one segment to put together.
    Render(ConverterDocument(MultiSource(SingleSource(ClipItem(film), format)), format,
        {.path = folder / "out.wmv", .thread_type = 2, .file_type = static_cast<int>(FileType::WindowsMedia)}));
    EXPECT_EQ(media::NumbersIn(folder / "out.wmv"), Count(2000));
}

}
