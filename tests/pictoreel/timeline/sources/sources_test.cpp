// Sources made of real files, through the conversion server's caches.

#include "pictoreel/timeline/sources/library.h"
#include "pictoreel/timeline/timeline.h"
#include "tests/support/media/files.h"

namespace TimeLineEditing {
namespace {

// Objects at namespace scope in one file are built in the order they stand in, so this must stay
// above saved_before_main, which already uses timelines. For the same reason it is destroyed after
// that text.
Init const timeline_library;

// A program may use timelines before main.
std::string const saved_before_main = [] {
    // This runs while the program's globals are built. Only the text is kept, and WorkBeforeMain
    // checks it later.
    TimeLine timeline;
    timeline.GetSourceLine()->AppendObject(std::make_unique<SourceLineObject>(ColorSource::Create(7)));
    std::string text;
    XML::XMLNodeWrapper const node = XML::XMLDocumentWrapper::CreateNode("node");
    timeline.Save(node);
    node.GetXml(text);
    return text;
}();

class Sources : public testing::Test {
protected:
    // A file with what the options of ffmpeg say.
    std::string Make(const char* name, std::vector<std::string> options)
    {
        std::string const path = folder_ / name;
        // The options are a copy, so the caller's list stays as it was. ffmpeg applies options to
        // the file named after them, so the output path has to come last.
        options.insert(options.begin(), {"ffmpeg", "-v", "error"});
        options.push_back(path);
        OutputOf(options);
        return path;
    }
    static std::vector<std::string> Picture(const char* duration)
    {
        return {"-f", "lavfi", "-i", std::string("testsrc=size=160x90:rate=25:duration=") + duration};
    }
    static std::vector<std::string> Sound(const char* duration)
    {
        return {"-f", "lavfi", "-i", std::string("sine=sample_rate=48000:duration=") + duration};
    }

private:
    TemporaryFolder folder_;
};

}

TEST_F(Sources, WorkBeforeMain)
{
    EXPECT_NE(saved_before_main.find("color=\"7\""), std::string::npos);
    ASSERT_TRUE(GetVideoFilesCache() && GetVideoFilesCache()->IsValid());
    ASSERT_TRUE(GetImageFilesCache() && GetImageFilesCache()->IsValid());
    int32_t limit = 0;
    CacheLock(GetVideoFilesCache())->get_MaxFilesCount(&limit);
    EXPECT_EQ(limit, 10);
}

TEST_F(Sources, KnowTheirVideo)
{
    // Both inputs go into one command, so the file gets a picture track and a sound track.
    auto options = Picture("2");
    auto const sound = Sound("2");
    options.insert(options.end(), sound.begin(), sound.end());
    std::string const path = Make("клип 1.mp4", options);

    // Starting from a failure shows that S_OK was set by the call.
    HRESULT result = E_FAIL;
    auto const video = VideoSource::CreateFromFile(path, result);
    ASSERT_TRUE(video) << result;
    EXPECT_EQ(result, S_OK);
    EXPECT_EQ(video->GetVideoTrack(), 0);
    EXPECT_EQ(video->GetAudioTrack(), 0);
    EXPECT_EQ(video->GetVideoTracksCount(), 1);
    EXPECT_EQ(video->GetAudioTracksCount(), 1);
    EXPECT_TRUE(video->IsSeekEnabled());
    // One picture at 25 a second lasts 40 ms, so 50 leaves room for a track that is a picture
    // longer than asked.
    EXPECT_NEAR(video->GetDuration(), 2000, 50);
    EXPECT_EQ(video->GetEnd(), video->GetDuration());
    EXPECT_EQ(video->CreateVideoFormat()->Width(), 160);
    EXPECT_EQ(video->CreateAudioFormat()->SampleRate(), 48000);
    // One without a video track takes it from no other source of the file.
    VideoSource::Create(path, 0, 1000)->GetAudioTracksCount();
    EXPECT_NEAR(AudioSource::CreateFromFile(path, result)->GetDuration(), 2000, 50);

    // A picture in the picture has the shape of its file.
    PipLineObject pip(video->Clone());
    EXPECT_NEAR(pip.GetTrajectory()->GetAspect(), 16.0 / 9, 0.01);
    // Only the clone went into the object, so the original still has no parent. The clone, now
    // owned, refuses to lose its parent.
    EXPECT_FALSE(video->GetParent());
    EXPECT_FALSE(pip.GetSource()->SetParent(nullptr));
}

TEST_F(Sources, NeedTheRightTrack)
{
    std::string const silent = Make("silent.mp4", Picture("1"));
    std::string const song = Make("song.wav", Sound("1.5"));
    // This colour input has no duration and would never end, so the command stops after one
    // picture.
    std::string const picture = Make("picture.png", {"-f", "lavfi", "-i", "color=size=40x30", "-frames:v", "1"});

    // Here the start is S_OK, so the error codes below must come from the failing calls.
    HRESULT result = S_OK;
    EXPECT_EQ(VideoSource::CreateFromFile(silent, result)->GetAudioTrack(), -1);
    EXPECT_FALSE(AudioSource::CreateFromFile(silent, result));
    EXPECT_EQ(result, kNoAudioTrack);
    EXPECT_FALSE(VideoSource::CreateFromFile(song, result));
    EXPECT_EQ(result, kNoVideoTrack);
    // A WAV file holds plain samples without a codec's padding, so the length may differ by 1 ms
    // at most.
    EXPECT_NEAR(AudioSource::CreateFromFile(song, result)->GetEnd(), 1500, 1);
    EXPECT_FALSE(AudioSource::CreateFromFile(song + ".none", result));
    EXPECT_NE(result, S_OK);

    auto const image = ImageSource::CreateFromFile(picture, result);
    ASSERT_TRUE(image);
    EXPECT_EQ(image->GetWidth(), 40);
    EXPECT_EQ(image->CreateVideoFormat()->Height(), 30);
    EXPECT_FALSE(ImageSource::CreateFromFile(song, result));
    EXPECT_TRUE(Failed(result));
}

}
