// What a caller can ask of a conversion besides its files.

#include "conversion.h"

#include "platform/base/threads.h"
#include "vidoshift/converter/segment_plan.h"
#include "vidoshift/converter/thread_type_checker.h"

#include <bit>
#include <sys/resource.h>

namespace vidoshift::UniversalConverter {
namespace {

using namespace std::chrono_literals;

// A small picture of 64 by 48 keeps the encoding quick, even for compositions that last for hours.
ComPtr<IKIVVideoFormat> Format()
{
    auto const format = media::DvdVideoFormat(media::TvSystem::Pal, 4, 3);
    format->SetWidth(64);
    format->SetHeight(48);
    return format;
}

std::string Compose(const std::string& items)
{
    return MultiSource(SingleSource(items, Format()));
}

// Expects S_OK even where there is nothing to report yet; the tests tell that from the value
// itself, such as an empty object or a time of 0.
com::Variant Ask(Conversion& conversion, const char* name)
{
    com::Variant answer;
    EXPECT_EQ(conversion.converter->GetAdditionalParam(com::Bstr(name).Get(), &answer), S_OK);
    return answer;
}

void SetPriority(Conversion& conversion, int32_t priority)
{
    conversion.converter->SetAdditionalParam(com::Bstr("ThreadPriority").Get(), com::Variant::Int(priority));
}

// Linux lists the threads of a process in this folder by their ids, and getpriority takes such an
// id as well. A thread that ends in between yields -1, which is not one of the values the tests
// look for.
int CountThreadsOfNice(int nice)
{
    int count = 0;
    for (auto& task : std::filesystem::directory_iterator("/proc/self/task"))
        count += getpriority(PRIO_PROCESS, std::stoi(task.path().filename())) == nice;
    return count;
}

}

TEST(Control, TakesAThumbnailFromTheFinishedFile)
{
    TemporaryFolder const folder;
    // Two colours of two seconds each: the thumbnail's time of 3000 ms falls into the second.
    // Colours in a document have red in the lowest byte, so 0x0000FF is compared with kRed below.
    std::string const items = ColorItem(0, 2000) + ColorItem(0x0000FF, 2000);
    std::string const photo = folder / "photo.png";
    com::Create<ImageFile3>()->Save(MakePicture(8, 8, kGreen).Get(), 0, photo);
    auto const thumbnail = [&](const std::string& path) {
        return "<Thumbnail FilePath=\"" + path +
            "\" FileType=\"3\" Width=\"32\" Height=\"24\" AspectX=\"4\" AspectY=\"3\" Time=\"3000\"/>";
    };

    Conversion conversion(ConverterDocument(Compose(items), Format(),
        {.path = folder / "out.mpg", .thread_type = 1, .settings = thumbnail(folder / "a.png")}));
    ASSERT_TRUE(conversion.Wait());
    EXPECT_EQ(conversion.error, kNoError);
    auto const picture = com::Create<ImageFile3>()->Load(folder / "a.png");
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->Width(), 32);
    EXPECT_EQ(picture->Height(), 24);
    // The picture went through a lossy encoder, so a small deviation is allowed.
    EXPECT_LE(Difference(ColorAt(picture, 16, 12), kRed), 8);

    // One that cannot be made does no harm, but one that would take a photo's place is refused.
    Output output{.path = folder / "out.mpg", .thread_type = 1, .settings = thumbnail("/nowhere/a.png")};
    Conversion without(ConverterDocument(Compose(items), Format(), output));
    ASSERT_TRUE(without.Wait());
    EXPECT_EQ(without.error, kNoError);
    // The photo is now a source of the composition and the target of the thumbnail at once. Start
    // has to refuse that, because writing the thumbnail would replace the user's picture.
    output.settings = thumbnail(photo);
    EXPECT_EQ(Conversion(ConverterDocument(Compose(items + PictureItem(photo, 1000)), Format(), output)).started,
        kOutputIsInput);
}

TEST(Control, ShowsThePictureAndTheTimeThatIsLeft)
{
    TemporaryFolder const folder;
    // More than an hour of picture, so the conversion is still at work while it is being asked.
    std::string const items = ColorItem(0x0000FF, 4e6) + Transition(3.9e6, 1) + ColorItem(0x0000FF, 4e6);
    for (int thread_type : {0, 1, 2}) {
        Conversion conversion;
        // Before the start the answer already has the type of an object, but the object is null.
        EXPECT_EQ(Ask(conversion, "CurrentPicture").vt, VT_UNKNOWN);
        EXPECT_FALSE(Ask(conversion, "CurrentPicture").AsObject());
        EXPECT_EQ(Ask(conversion, "EstimatedTime").AsDouble(), 0);

        conversion.Start(ConverterDocument(Compose(items), Format(), {folder / "out.mpg", thread_type}));
        // Waits until there is a picture as well as a time. Should the conversion end before that,
        // Wait returns true and the test fails instead of looping on.
        while (!Ask(conversion, "CurrentPicture").AsObject() || Ask(conversion, "EstimatedTime").AsDouble() <= 0)
            ASSERT_FALSE(conversion.Wait(10ms));
        auto const picture = Ask(conversion, "CurrentPicture").AsObject().As<IKIVUncompressedVideoFrame>();
        EXPECT_LE(Difference(Color(picture), kRed), 8);
        // A second start changes nothing.
        EXPECT_EQ(conversion.converter->Start(com::Bstr("<VideoConverter/>").Get()), S_FALSE);
        int32_t status = 0;
        conversion.converter->get_Status(&status);
        // Still 1 after the second Start, so the running job was not disturbed by it.
        EXPECT_EQ(status, 1);
    }
}

TEST(Control, KeepsTheLastPictureWhileSegmentsAreJoined)
{
    TemporaryFolder const folder;
    Conversion conversion;
    std::atomic<int> missing = 0;
    bool seen = false;
    // Has to be in place before Start, or the first events would be missed.
    conversion.on_event = [&](DISPID event) {
        // The event with the full progress of 1,000,000 is left out, so a picture may be gone by
        // then.
        if (event != _IKIVUniversalConverterEvents::kOnProcess || conversion.progress.back() == 1'000'000)
            return;
        bool const shown = Ask(conversion, "CurrentPicture").AsObject() != nullptr;
        // Counts events without a picture once there has been one. For no picture, picture, none,
        // picture the count becomes 1, at the third event.
        missing += seen && !shown;
        seen |= shown;
    };
    conversion.Start(ConverterDocument(Compose(ColorItem(0, 150'000) + Transition(99'000, 1) + ColorItem(255, 400'000)),
        Format(), {folder / "out.mpg", 2}));
    ASSERT_TRUE(conversion.Wait());
    EXPECT_TRUE(seen);
    EXPECT_EQ(missing, 0);
}

TEST(Control, NamesTheEffectsThatItLeavesOut)
{
    TemporaryFolder const folder;
    // DrawPuzzle stands here twice but is to be named once, and AdjustSepia is not to be named at
    // all. The conversion starts in spite of the effect that it leaves out.
    std::string const item = "<Color Color=\"0\" EndTime=\"100\"><VideoTransforms><ImagePaint-DrawPuzzle/>"
                             "<ImageTransform-AdjustSepia /><ImagePaint-DrawPuzzle/></VideoTransforms></Color>";
    Conversion conversion(ConverterDocument(Compose(item + ColorItem(0, 200)), Format(), {folder / "out.mpg", 1}));
    EXPECT_EQ(conversion.started, S_OK);
    EXPECT_EQ(Ask(conversion, "MissingEffects").AsText(), "ImagePaint-DrawPuzzle");
}

TEST(Control, RunsAsPolitelyAsItIsTold)
{
    // The test looks for fixed nice values, which would come out differently if the process did
    // not start from 0.
    if (getpriority(PRIO_PROCESS, 0) != 0)
        GTEST_SKIP() << "the tests run with a priority of their own";
    TemporaryFolder const folder;
    for (int thread_type : {0, 1, 2}) {
        Conversion conversion;
        // Set before the start, -1 has to lead to threads of nice 5. The change to -9 while the
        // job runs has to reach its threads too, as nice 10.
        SetPriority(conversion, -1);
        conversion.Start(ConverterDocument(Compose(ColorItem(0, 8e6)), Format(), {folder / "out.mpg", thread_type}));
        while (CountThreadsOfNice(5) == 0)
            ASSERT_FALSE(conversion.Wait(1ms)) << thread_type;
        SetPriority(conversion, -9);
        while (CountThreadsOfNice(10) == 0)
            ASSERT_FALSE(conversion.Wait(1ms)) << thread_type;
    }
}

TEST(Control, ChoosesThePipelineThatFits)
{
    // Counts the processors among the first four that this process may use.
    if (std::popcount(base::ProcessorsOfProcess() & 0xF) < 2)
        GTEST_SKIP() << "there is no choice for one processor";
    TemporaryFolder const folder;
    std::string const clip = folder / "clip.mpg";
    OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "testsrc=size=64x48:duration=2:rate=25", clip});
    auto const two_passes = com::Create<CKIVH264VideoFormat>();
    two_passes->Assign(Format().Get());
    two_passes->SetInternalCodecType(257);
    two_passes->SetFccHandler(0);
    two_passes.As<IKIVH264VideoFormat>()->SetMode(2);

    // The clip lasts two seconds, but the document does not say so. The same clip with an EndTime
    // of 2000 is expected to take another pipeline.
    std::string const endless = ClipItem(clip);
    // Pictures of 239 and 241 seconds enclose the limit from which a long composition goes to the
    // Manager. A missing file, the two-pass format and the file types 3 and 7 lead to Multi even
    // with a clip of open length.
    struct {
        std::string items;
        ComPtr<IKIVVideoFormat> format;
        int file_type;
        Pipeline expected;
    } const cases[] = {
        {endless, Format(), 2, Pipeline::Manager},
        {endless, Format(), 11, Pipeline::Manager},
        {ClipItem(clip, "EndTime=\"2000\""), Format(), 2, Pipeline::Multi},
        {PictureItem("photo", 239'000), Format(), 2, Pipeline::Multi},
        {PictureItem("photo", 241'000), Format(), 2, Pipeline::Manager},
        {endless + ClipItem(folder / "missing.mpg"), Format(), 2, Pipeline::Multi},
        {endless, two_passes, 2, Pipeline::Multi},
        {endless, Format(), 3, Pipeline::Multi},
        {endless, Format(), 7, Pipeline::Multi},
        {endless, Format(), 8, Pipeline::Refused},
        {endless, nullptr, 2, Pipeline::Refused},
    };
    for (auto& c : cases) {
        std::string const document =
            ConverterDocument(Compose(c.items), c.format, {folder / "out.mpg", -1, c.file_type});
        // The checker gets the parsed settings and the list of sources directly, so no conversion
        // is started and the output file is not written.
        Job const job{ReadJobSettings(document), {}, {}};
        SourceFiles const sources = ListSourceFiles(*job.settings->composition);
        EXPECT_EQ(CThreadTypeChecker(job, sources).Check(), c.expected) << document;
    }
}

TEST(Control, CutsPicturesAfterAboutAMinute)
{
    struct {
        double duration, rate;
        // The ends are in milliseconds and the last is the full duration. At 25 pictures a second
        // each takes 40 ms, and 59,920 is 1498 of them, so a cut falls between two pictures. 70
        // seconds stay in one piece rather than leave a short rest. At a rate of 0.01 a picture
        // takes 100,000 ms, and each segment holds at least a part of one.
        std::vector<double> ends;
    } const cases[] = {{70'000, 25, {70'000}}, {100'000, 25, {59'920, 100'000}},
        // Each picture is shown longer than that.
        {250'000, 0.01, {100'000, 200'000, 250'000}}};
    // The one second of colour only serves to get valid settings; the durations under test are
    // passed to PlanPictures separately.
    Job const job{ReadJobSettings(ConverterDocument(Compose(ColorItem(0, 1000)), Format(), {"out.mpg", 2})), {}, {}};
    for (auto& c : cases)
        EXPECT_EQ(PlanPictures(job, c.duration, c.rate).ends, c.ends) << c.duration;
}

// A decoder keeps a picture for each of its threads, and some to decode the next ones from.
TEST(Control, TakesLittleMemoryForLargePictures)
{
    TemporaryFolder const folder;
    // Bytes for each pixel: 4:2:0 needs one and a half samples, which take one byte at 8 bits and
    // two at 10.
    for (auto [colors, bytes] : {std::pair{"yuv420p", 1.5}, {"yuv420p10le", 3.0}}) {
        std::string const clip = folder / colors + ".mp4";
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=size=3840x2160:duration=6:rate=1", "-c:v",
            "libx264", "-preset", "ultrafast", "-pix_fmt", colors, clip});
        std::string const item = ClipItem(clip, "StartTime=\"0\" EndTime=\"-1\" AudioTrack=\"-1\"");
        for (bool const fades : {false, true}) {
            std::string const items = item + (fades ? Transition(1000, 1) : "") + item;
            Job const job{
                ReadJobSettings(ConverterDocument(Compose(items), Format(), {folder / "out.mpg", -1})), {}, {}};
            auto const plan = PlanClips(job, 25);
            ASSERT_TRUE(plan);
            // During a fade both clips are needed at the same time, so each encoder is fed by two
            // decoders.
            int const decoders = plan->encoders * (fades ? 2 : 1);
            // A picture takes about 12.4 MB at 8 bits and 24.9 MB at 10, so the limit allows 48 or
            // 24 of them. With fades at 10 bits, one encoder has two decoders with 12 pictures
            // each, which leaves at most 5 threads per decoder.
            EXPECT_LE(decoders * (plan->decoder_threads + 7) * bytes * 3840 * 2160, 600e6) << colors << fades;
        }
    }
}

}
