#include "platform/base/files.h"
#include "platform/base/process.h"
#include "platform/com/events.h"
#include "platform/com/server.h"
#include "platform/media/formats.h"
#include "vidoshift/api/converter.h"
#include "vidoshift/converter/output/errors.h"

#include <condition_variable>
#include <csignal>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <thread>

namespace UniversalConverter {
namespace {

using namespace std::chrono_literals;
using Events = _IKIVUniversalConverterEvents;

// A converter whose events are written down.
class Conversion {
public:
    explicit Conversion(const std::string& document)
    {
        auto const sink = com::Make<com::FunctionSink<Events>>([this](DISPID event, const com::Arguments& arguments) {
            std::lock_guard lock(mutex_);
            if (event == Events::kOnProcess)
                progress.push_back(arguments[0].lVal);
            else if (event == Events::kOnError)
                error = arguments[0].lVal;
            else if (event == Events::kOnNewDestinationFile)
                files.push_back(com::ToUtf8(arguments[0].bstrVal));
            else
                stopped_ = true;
            changed_.notify_all();
            return S_OK;
        });
        connection_ = {converter.Get(), Events::Iid, sink->Identity()};
        started = converter->Start(com::Bstr(document).Get());
    }

    // False when it does not end by itself in time.
    bool Wait(std::chrono::seconds most = 120s)
    {
        std::unique_lock lock(mutex_);
        return changed_.wait_for(lock, most, [&] { return stopped_; });
    }

    ComPtr<IKIVUniversalConverter> converter = com::Create<CKIVUniversalConverterClass>();
    HRESULT started;
    std::vector<int32_t> progress;
    std::vector<std::string> files;
    int32_t error = 0;

private:
    std::mutex mutex_;
    std::condition_variable changed_;
    bool stopped_ = false;
    com::Connection connection_;
};

// Black, white and black again, changing slowly, so that a frame's brightness tells its place.
std::string Document(const std::string& output, int thread_type, double part_ms = 40'000,
    const std::string& attributes = "", const std::string& extra_source = "")
{
    auto const video = media::DvdVideoFormat(media::TvSystem::Pal, 4, 3);
    video->SetWidth(64);
    video->SetHeight(48);
    auto const audio = media::DvdAudioFormat();
    std::string const formats =
        media::FormatToXml(video.Get(), "VideoFormat") + media::FormatToXml(audio.Get(), "AudioFormat");
    std::string const duration = "Duration=\"" + std::to_string(part_ms) + "\"/>";
    std::string const change = "<VideoCompose effectid=\"1\" Time=\"" + std::to_string(part_ms * 0.45) + "\"/>";
    return "<VideoConverter ThreadType=\"" + std::to_string(thread_type) + "\" " + attributes +
        "><MultiSource><SingleSource><VideoSources>" + extra_source + "<ColorSource Color=\"0\" " + duration + change +
        "<ColorSource Color=\"16777215\" " + duration + change + "<ColorSource Color=\"0\" " + duration +
        "</VideoSources><DestinationFormat>" + formats + "</DestinationFormat></SingleSource></MultiSource>" +
        "<Destination FilePath=\"" + output + "\" FileType=\"2\">" + formats + "</Destination></VideoConverter>";
}

// The brightness of every frame.
std::vector<int> Frames(const std::string& file)
{
    base::Process decoder({"ffmpeg", "-v", "quiet", "-i", file, "-vf", "scale=1:1", "-fps_mode", "passthrough", "-f",
                              "rawvideo", "-pix_fmt", "gray", "-"},
        base::Process::Output::Read);
    std::vector<int> frames;
    for (std::string piece; !(piece = decoder.Read()).empty();) {
        for (char brightness : piece)
            frames.push_back(static_cast<uint8_t>(brightness));
    }
    return frames;
}

int CountFiles(const base::Path& folder)
{
    return static_cast<int>(std::distance(std::filesystem::recursive_directory_iterator(folder), {}));
}

}

TEST(Conversion, GivesTheSameFramesThroughEveryPipeline)
{
    base::TempFolder const folder;
    std::vector<int> first;
    for (int thread_type : {0, 1, 2}) {
        std::string const file = folder.Location() / (std::to_string(thread_type) + ".mpg");
        Conversion conversion(Document(file, thread_type));
        ASSERT_EQ(conversion.started, S_OK);
        ASSERT_TRUE(conversion.Wait());
        EXPECT_EQ(conversion.error, kNoError);
        EXPECT_EQ(conversion.progress.back(), 1'000'000);
        EXPECT_TRUE(std::ranges::is_sorted(conversion.progress));

        std::vector<int> const frames = Frames(file);
        EXPECT_EQ(frames.size(), 84'000 / 40u);
        if (first.empty())
            first = frames;
        ASSERT_EQ(frames.size(), first.size());
        for (size_t i = 0; i < frames.size(); i++)
            ASSERT_NEAR(frames[i], first[i], 3) << "frame " << i << " of pipeline " << thread_type;
    }
    EXPECT_EQ(CountFiles(folder.Location()), 3) << "no temporary file stays";
}

TEST(Conversion, EndsAtOnceWhenStoppedAndLeavesNothingThatLooksWhole)
{
    for (int thread_type : {0, 1, 2}) {
        for (auto after : {0ms, 20ms, 150ms, 400ms}) {
            base::TempFolder const folder;
            std::string const file = folder.Location() / "out.mpg";
            Conversion conversion(Document(file, thread_type, 4'000'000));
            ASSERT_EQ(conversion.started, S_OK);
            std::this_thread::sleep_for(after);
            if (after == 150ms)
                conversion.converter->Suspend();
            auto const begin = std::chrono::steady_clock::now();
            conversion.converter->Stop();
            EXPECT_LT(std::chrono::steady_clock::now() - begin, 3s) << thread_type;
            int32_t status = 1;
            conversion.converter->get_Status(&status);
            EXPECT_EQ(status, 0);
            EXPECT_EQ(CountFiles(folder.Location()), 0) << "pipeline " << thread_type;
        }
    }
}

TEST(Conversion, WaitsWhileSuspended)
{
    base::TempFolder const folder;
    for (int thread_type : {0, 1, 2}) {
        Conversion conversion(Document(folder.Location() / "out.mpg", thread_type));
        conversion.converter->Suspend();
        EXPECT_FALSE(conversion.Wait(1s));
        conversion.converter->Resume();
        EXPECT_TRUE(conversion.Wait());
        EXPECT_EQ(conversion.error, kNoError);
    }
}

TEST(Conversion, TellsWhyItFails)
{
    base::TempFolder const folder;
    std::string const output = folder.Location() / "out.mpg";
    std::string empty = Document(output, 0, 1000);
    for (size_t at; (at = empty.find("SingleSource")) != std::string::npos;)
        empty.replace(at, 12, "Other");
    struct {
        std::string document;
        int32_t expected;
    } const cases[] = {
        {empty, kCompositionNotOpened},
        {Document("", 0, 1000), kOtherFailure},
        {Document(output, 0, 0.3), kCompositionEmpty},
        {Document("/nowhere/at/all.mpg", 0, 1000), ErrorOf(Failure(0x80040401))},
    };
    for (int thread_type : {0, 1, 2}) {
        for (auto& c : cases) {
            std::string document = c.document;
            document[document.find("ThreadType=\"0") + 12] = static_cast<char>('0' + thread_type);
            Conversion conversion(document);
            ASSERT_EQ(conversion.started, S_OK);
            ASSERT_TRUE(conversion.Wait());
            EXPECT_EQ(conversion.error, c.expected) << thread_type << " " << c.document;
        }
    }
    EXPECT_EQ(Conversion("no document").started, S_FALSE);
    EXPECT_EQ(Conversion(Document("x", 5)).started, S_FALSE);
}

TEST(Conversion, NeverSucceedsOnAFullDisk)
{
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit old;
    getrlimit(RLIMIT_FSIZE, &old);
    base::TempFolder const folder;
    // Full at the beginning, in the middle, and in the very last write.
    std::string const whole = folder.Location() / "whole.mpg";
    ASSERT_TRUE(Conversion(Document(whole, 0)).Wait());
    auto const size = std::filesystem::file_size(whole);
    for (int thread_type : {0, 1, 2}) {
        for (rlim_t most : {rlim_t(1000), rlim_t(size / 2), rlim_t(size - 1)}) {
            rlimit const limit{most, old.rlim_max};
            setrlimit(RLIMIT_FSIZE, &limit);
            std::string const file = folder.Location() / "full.mpg";
            Conversion conversion(Document(file, thread_type));
            bool const ended = conversion.Wait();
            setrlimit(RLIMIT_FSIZE, &old);
            ASSERT_TRUE(ended);
            // Another pipeline's file may be a little smaller and fit.
            if (most < size - 1 || thread_type == 0) {
                EXPECT_NE(conversion.error, kNoError) << thread_type << " " << most;
                EXPECT_FALSE(std::filesystem::exists(file));
            }
        }
    }
}

TEST(Conversion, RefusesToOverwriteAPhoto)
{
    base::TempFolder const folder;
    base::Path const photo = folder.Location() / "photo.jpg";
    std::ofstream(photo) << "picture";
    std::filesystem::create_symlink(photo, folder.Location() / "link.mpg");
    std::string const source = "<ImageSource Duration=\"1000\" FilePath=\"" + photo.string() + "\"/>";
    for (int thread_type : {-1, 0, 1, 2}) {
        Conversion conversion(Document(folder.Location() / "link.mpg", thread_type, 1000, "", source));
        EXPECT_EQ(conversion.started, kOutputIsInput);
    }
    EXPECT_EQ(*base::ReadFile(photo), "picture");
}

}
