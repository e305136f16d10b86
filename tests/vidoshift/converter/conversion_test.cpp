/*
 * Runs whole conversions through the COM interface in pipelines 0, 1 and 2 and checks how they end
 * when they are stopped, suspended, dropped, failing or refused. Documents are put together from
 * colour items, transitions and a small or a full DVD format; a Conversion starts them and
 * collects what the events tell. The converter's events fill its fields, so results are read only
 * after Wait() has returned true. The thread count covers the whole process, so it is compared
 * only once the conversion is destroyed.
 */
#include "conversion.h"

#include <array>
#include <csignal>
#include <fstream>
#include <semaphore>
#include <sys/resource.h>
#include <thread>

namespace vidoshift::UniversalConverter {
namespace {

using namespace std::chrono_literals;

ComPtr<IKIVVideoFormat> SmallFormat()
{
    auto const format = media::DvdVideoFormat(media::TvSystem::Pal, 4, 3);
    format->SetWidth(64);
    format->SetHeight(48);
    return format;
}

// Colours that change all the time, so that there is something to encode.
std::string Document(const Output& output, double part_ms = 40'000, const std::string& more = {})
{
    // A transition overlaps both of its neighbours. At 0.45 of a part, two of them take 0.9 of the
    // middle part and never meet. With the default of 40,000 ms each lasts 18,000 ms, and the
    // whole runs 3 * 40,000 - 2 * 18,000 = 84,000 ms.
    std::string const change = Transition(part_ms * 0.45, 1);
    std::string const items =
        more + ColorItem(0, part_ms) + change + ColorItem(0xFFFFFF, part_ms) + change + ColorItem(0, part_ms);
    return ConverterDocument(MultiSource(SingleSource(items, SmallFormat())), SmallFormat(), output);
}

// Two seconds of it for a DVD.
std::string DiscDocument(const Output& output)
{
    auto const format = media::DvdVideoFormat(media::TvSystem::Pal, 4, 3);
    return ConverterDocument(
        MultiSource(SingleSource(ColorItem(0, 1500) + Transition(1000, 1) + ColorItem(255, 1500), format)), format,
        output);
}

int CountFiles(const base::Path& folder)
{
    // Folders count as well as files, so an empty temporary or disc folder that is left behind
    // also fails a test that expects 0.
    return static_cast<int>(std::distance(std::filesystem::recursive_directory_iterator(folder), {}));
}

int CountThreads()
{
    // A sanitizer's own thread comes with the first one that is made.
    static bool const awake = (std::thread([] { }).join(), true);
    (void)awake;
    return static_cast<int>(std::distance(std::filesystem::directory_iterator("/proc/self/task"), {}));
}

}

TEST(Conversion, EndsAtOnceWhenStoppedAndLeavesNothing)
{
    int const threads = CountThreads();
    for (int thread_type : {0, 1, 2}) {
        for (auto after : {0ms, 20ms, 150ms, 400ms}) {
            base::TempFolder const folder;
            {
                std::string const file = folder.Location() / "out.mpg";
                std::string const temp = "<VideoConverter TempFolder=\"" + folder.Location().string() + "/temp\" ";
                // Cuts off the 16 characters of "<VideoConverter " and puts the beginning with the
                // TempFolder attribute in their place. Parts of 4,000,000 ms make more than two
                // hours of video, so that the conversion is still busy after the longest wait.
                Conversion conversion(temp + Document({file, thread_type}, 4'000'000).substr(16));
                ASSERT_EQ(conversion.started, S_OK);
                std::this_thread::sleep_for(after);
                // One of the four delays stops a suspended conversion: Stop() has to end threads
                // that are waiting for Resume().
                if (after == 150ms)
                    conversion.converter->Suspend();
                auto const begin = std::chrono::steady_clock::now();
                conversion.converter->Stop();
                EXPECT_LT(std::chrono::steady_clock::now() - begin, 3s) << thread_type;
                int32_t status = 1;
                conversion.converter->get_Status(&status);
                EXPECT_EQ(status, 0);
            }
            // The inner block has destroyed the conversion by now, while the folder still exists
            // to be counted.
            EXPECT_EQ(CountFiles(folder.Location()), 0) << "pipeline " << thread_type;
            EXPECT_EQ(CountThreads(), threads) << "pipeline " << thread_type;
        }
    }
}

// A big disc keeps the authoring program busy for minutes. Here it is one that never ends.
TEST(Conversion, CanBeStoppedWhileADiscIsAuthored)
{
    base::TempFolder const folder;
    base::Path const busy = folder.Location() / "busy";
    base::Path const program = folder.Location() / "dvdauthor";
    // The script reads all its input first, so that whoever writes to it is not held up, and then
    // makes the file that the test waits for. Through exec the sleep takes over the shell's
    // process, so ending that one process leaves no child behind.
    std::ofstream(program) << "#!/bin/sh\ncat >/dev/null\ntouch '" << busy.string() << "'\nexec sleep 1000\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    std::string const path = getenv("PATH");
    // The folder goes in front, so that this program is found before an installed one. The old
    // path stays behind it because the script needs cat, touch and sleep.
    setenv("PATH", (folder.Location().string() + ":" + path).c_str(), 1);

    for (int thread_type : {0, 1, 2}) {
        base::Path const disc = folder.Location() / "disc/";
        Conversion conversion(DiscDocument({disc, thread_type, 11}));
        // Each look takes up to 10 ms. A conversion that ends before the program has started fails
        // here instead of looping for ever.
        while (!std::filesystem::exists(busy))
            ASSERT_FALSE(conversion.Wait(10ms)) << conversion.error;
        auto const begin = std::chrono::steady_clock::now();
        conversion.converter->Stop();
        EXPECT_LT(std::chrono::steady_clock::now() - begin, 3s) << thread_type;
        EXPECT_FALSE(std::filesystem::exists(disc));
        // Otherwise the next pipeline would find the file of this one and be stopped before its
        // own disc is being authored.
        std::filesystem::remove(busy);
    }
    setenv("PATH", path.c_str(), 1);
}

TEST(Conversion, WaitsWhileSuspended)
{
    base::TempFolder const folder;
    for (int thread_type : {0, 1, 2}) {
        Conversion conversion(Document({folder.Location() / "out.mpg", thread_type}));
        conversion.converter->Suspend();
        // A wait that runs out is the success here: no closing event may come during this second.
        EXPECT_FALSE(conversion.Wait(1s));
        conversion.converter->Resume();
        EXPECT_TRUE(conversion.Wait());
        EXPECT_EQ(conversion.error, kNoError);
    }
}

// The last reference goes while the converter tells its sink something.
TEST(Conversion, MayBeForgottenInItsOwnEvent)
{
    int const threads = CountThreads();
    base::TempFolder const folder;
    for (int thread_type : {0, 1, 2}) {
        for (DISPID const event : {_IKIVUniversalConverterEvents::kOnProcess, _IKIVUniversalConverterEvents::kOnStop}) {
            auto conversion = std::make_unique<Conversion>();
            std::binary_semaphore started(0), gone(0);
            conversion->on_event = [&](DISPID told) {
                if (told != event)
                    return;
                // Holds the event back until Start() has returned on the test's thread, as the
                // object must not go while that call still uses it.
                started.acquire();
                // Destroys the Conversion from inside its own event. The sink calls a copy of
                // on_event, so this function and its captures outlive the reset, and the release
                // below still works.
                conversion.reset();
                gone.release();
            };
            EXPECT_EQ(conversion->Start(Document({folder.Location() / "out.mpg", thread_type}, 4000)), S_OK);
            started.release();
            // Keeps the semaphores alive until the event is done with them. The loop below then
            // waits for the converter's threads to end, so that the next round starts from the
            // same count.
            gone.acquire();
            while (CountThreads() != threads)
                std::this_thread::sleep_for(1ms);
        }
    }
}

TEST(Conversion, TellsWhyItFails)
{
    base::TempFolder const folder;
    std::string const output = folder.Location() / "out.mpg";
    for (int thread_type : {0, 1, 2}) {
        std::string empty = Document({output, thread_type}, 1000);
        // Renames opening and closing tags alike, which leaves a well-formed document without a
        // source. The search may start from the front each time because "Other" does not contain
        // the name.
        for (size_t at; (at = empty.find("SingleSource")) != std::string::npos;)
            empty.replace(at, 12, "Other");
        struct {
            std::string document;
            int32_t expected;
        } const cases[] = {
            {empty, kCompositionNotOpened},
            {Document({"", thread_type}, 1000), kOtherFailure},
            {Document({output, thread_type}, 0.3), kCompositionEmpty},
            {Document({"/nowhere/at/all.mpg", thread_type}, 1000), ToErrorCode(Failure(0x80040401)).code},
            // More tracks than the composition has sounds.
            {Document({.path = output, .thread_type = thread_type, .audio_tracks = 2}, 1000),
                std::array{kNoError, kOtherFailure, kAudioNotRead}[thread_type]},
        };
        for (auto& c : cases) {
            Conversion conversion(c.document);
            // These documents are all accepted. What is wrong with them comes later, as an error
            // event. In the third one the parts last 0.3 ms, so the whole is 0.63 ms long, far
            // less than one frame of 40 ms.
            ASSERT_EQ(conversion.started, S_OK);
            ASSERT_TRUE(conversion.Wait());
            EXPECT_EQ(conversion.error, c.expected) << c.document;
        }
    }
    // These two are turned down by Start() itself, so there is no event to wait for.
    EXPECT_EQ(Conversion("no document").started, S_FALSE);
    EXPECT_EQ(Conversion(Document({"x", 5})).started, S_FALSE);
}

TEST(Conversion, NeverSucceedsOnAFullDisk)
{
    // By default this signal ends the process when a file grows past the limit. Ignored, it lets
    // the write fail with an error that the converter can report.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit old;
    getrlimit(RLIMIT_FSIZE, &old);
    base::TempFolder const folder;
    struct {
        bool disc;
        std::string path;
        std::string largest_file;
    } const cases[] = {{false, "full.mpg", "full.mpg"}, {true, "disc/", "disc/VIDEO_TS/VTS_01_1.VOB"}};
    for (auto& c : cases) {
        for (int thread_type : {0, 1, 2}) {
            std::string const path = folder.Location() / c.path;
            std::string const document =
                c.disc ? DiscDocument({path, thread_type, 11}) : Document({path, thread_type}, 4000);
            // An unlimited run first, to learn the size of the largest file. The limit holds for
            // each file by itself, so size - 1 can only be met if the largest one is measured.
            Conversion whole(document);
            ASSERT_TRUE(whole.Wait());
            ASSERT_EQ(whole.error, kNoError);
            auto const size = std::filesystem::file_size(folder.Location() / c.largest_file);
            std::filesystem::remove_all(path);

            // Full at the beginning, in the middle, and in the very last write.
            for (rlim_t most : {rlim_t(1000), rlim_t(size / 2), rlim_t(size - 1)}) {
                // Only the soft limit is lowered. With the hard one kept, the old value can be set
                // again.
                rlimit const limit{most, old.rlim_max};
                setrlimit(RLIMIT_FSIZE, &limit);
                Conversion conversion(document);
                bool const ended = conversion.Wait();
                // Comes before the checks, because the limit covers everything this process writes
                // and a failed ASSERT leaves the function.
                setrlimit(RLIMIT_FSIZE, &old);
                ASSERT_TRUE(ended);
                EXPECT_NE(conversion.error, kNoError) << document << " " << most;
                EXPECT_THAT(conversion.progress, testing::Each(testing::Lt(1'000'000)));
                EXPECT_EQ(CountFiles(folder.Location()), 0);
            }
        }
    }
}

TEST(Conversion, RefusesToOverwriteAPhoto)
{
    base::TempFolder const folder;
    base::Path const photo = folder.Location() / "photo.jpg";
    std::ofstream(photo) << "picture";
    // The two paths differ as text, so the converter has to follow the link to see that output and
    // input are one file.
    std::filesystem::create_symlink(photo, folder.Location() / "link.mpg");
    for (int thread_type : {-1, 0, 1, 2}) {
        Conversion conversion(Document({folder.Location() / "link.mpg", thread_type}, 1000, PictureItem(photo, 1000)));
        EXPECT_EQ(conversion.started, kOutputIsInput);
    }
    EXPECT_EQ(*base::ReadFile(photo), "picture");
}

}
