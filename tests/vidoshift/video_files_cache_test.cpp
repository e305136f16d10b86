/*
 * Checks a cache that lends out open readers of video files and describes the files by their
 * settings. The fixture writes fake files to a temporary folder, and the tests compare pointers or
 * count openings to tell what was reused from what was made anew. A reader is lent by locking and
 * goes back by unlocking, while a setting is asked for by path alone. Later tests cover the events
 * while a file opens, learning files in advance, and readers that rest.
 */
#include "tests/support/media/fake_video_file.h"
#include "tests/support/media/files.h"
#include "tests/support/media/pictures.h"

#include "vidoshift/video_files_cache.h"

#include <gmock/gmock.h>

namespace vidoshift {
namespace {

class VideoFilesCache : public testing::Test {
protected:
    // The file has two seconds of pictures and as many milliseconds of sound as asked. Tests
    // change a file by writing the same name again with another length of sound.
    std::string File(const std::string& name, double sound = 1000)
    {
        return WriteFakeFile(folder_ / name, 25, 2000, sound);
    }
    ComPtr<IUnknown> Lock(const std::string& path)
    {
        ComPtr<IUnknown> reader;
        EXPECT_EQ(cache_->LockVideoFile(com::Bstr(path).Get(), reader.Out()), S_OK);
        return reader;
    }
    // The temporary pointer lives until the whole expression ends, so the reader is still held
    // while it is given back.
    void LockAndUnlock(const std::string& path) { cache_->UnlockVideoFile(Lock(path).Get()); }
    // The result of the call is not checked, so that a test can expect an empty setting for a file
    // that is gone.
    ComPtr<IKIVVideoFileSetting> Setting(const std::string& path)
    {
        ComPtr<IKIVVideoFileSetting> setting;
        cache_->GetFileSetting(com::Bstr(path).Get(), setting.Out());
        return setting;
    }
    // How many files are opened while something is done.
    template <class Action>
    int Opened(Action action)
    {
        // The counter goes on through all tests, so only the difference tells something.
        int const before = FakeVideoFile::opened;
        action();
        return FakeVideoFile::opened - before;
    }

    TemporaryFolder folder_;
    ComPtr<CKIVVideoFilesCache> cache_ = com::Make<CKIVVideoFilesCache>();
};

double SoundOf(const ComPtr<IKIVVideoFileSetting>& setting)
{
    // Starts at -1, so that a call which writes nothing is not taken for a length of 0.
    double duration = -1;
    setting->get_audioDuration(0, &duration);
    return duration;
}

}

TEST_F(VideoFilesCache, KeepsTheLastFilesOpen)
{
    cache_->put_MaxFilesCount(2);
    std::string const a = File("a"), b = File("b"), c = File("c");
    // The commas run these from left to right, so with room for two files it is the first, a, that
    // has to go.
    EXPECT_EQ(Opened([&] { LockAndUnlock(a), LockAndUnlock(b), LockAndUnlock(c); }), 3);
    EXPECT_EQ(Opened([&] { LockAndUnlock(b), LockAndUnlock(c); }), 0);
    EXPECT_EQ(Opened([&] { LockAndUnlock(a); }), 1);
}

TEST_F(VideoFilesCache, LendsEachReaderToOneUser)
{
    cache_->put_MaxFilesCount(1);
    std::string const path = File("a");
    // Both locks are held at once although the limit is 1: a reader in use is not shared, and the
    // limit does not make the second lock fail.
    auto const first = Lock(path), second = Lock(path);
    EXPECT_NE(first, second);
    cache_->UnlockVideoFile(first.Get());
    EXPECT_NE(Lock(path), second);
}

TEST_F(VideoFilesCache, NoticesThatAFileChanged)
{
    std::string const path = File("a", 1000);
    LockAndUnlock(path);
    auto const setting = Setting(path);
    EXPECT_EQ(Opened([&] { EXPECT_EQ(Setting(path), setting); }), 0);

    File("a", 500);
    EXPECT_EQ(Opened([&] { LockAndUnlock(path); }), 1);
    EXPECT_EQ(SoundOf(Setting(path)), 500);

    // Also when the reader was closed long ago.
    cache_->RemoveVideoFile(com::Bstr(path).Get());
    File("a", 250);
    EXPECT_EQ(SoundOf(Setting(path)), 250);

    // The setting known from before must not outlive the file.
    std::filesystem::remove(path);
    EXPECT_FALSE(Setting(path));
}

TEST_F(VideoFilesCache, OpensAPreparedFileOnce)
{
    std::string const path = File("a");
    int events = 0;
    auto const sink = com::Make<com::FunctionSink<_IKIVVideoFilesCacheEvents>>([&](DISPID, const com::Arguments&) {
        events++;
        return S_OK;
    });
    com::Connection const connection(cache_->Identity(), _IKIVVideoFilesCacheEvents::Iid, sink->Identity());
    EXPECT_EQ(Opened([&] {
        cache_->PrepareFile(com::Bstr(path).Get());
        LockAndUnlock(path);
    }),
        1);
    // Neither preparing the file nor locking it afterwards tells the sink anything.
    EXPECT_EQ(events, 0);
}

TEST_F(VideoFilesCache, TellsHowOpeningGoesOnAndLetsSinksCancel)
{
    std::vector<int> told;
    // Keeps the two numbers of the latest event, and cancels by writing through the third
    // argument, which is passed by reference.
    auto const sink =
        com::Make<com::FunctionSink<_IKIVVideoFilesCacheEvents>>([&](DISPID, const com::Arguments& arguments) {
            told = {arguments[0].lVal, arguments[1].lVal};
            *arguments[2].pboolVal = VARIANT_TRUE;
            return S_OK;
        });
    com::Connection const connection(cache_->Identity(), _IKIVVideoFilesCacheEvents::Iid, sink->Identity());
    ComPtr<IUnknown> reader;
    EXPECT_EQ(cache_->LockVideoFile(com::Bstr(File("a")).Get(), reader.Out()), kOpeningCancelled);
    EXPECT_FALSE(reader);
    EXPECT_THAT(told, testing::ElementsAre(7, 50));
}

TEST_F(VideoFilesCache, LearnsFilesInAdvance)
{
    std::string const a = File("a"), b = File("b", 500), missing = folder_ / "missing";
    // What opens slowly is left to the caller, who may cancel it.
    cache_->LearnFiles({a, b});
    EXPECT_EQ(Opened([&] { Setting(a); }), 1);

    FakeVideoFile::open_at_once = true;
    EXPECT_EQ(Opened([&] { cache_->LearnFiles({a, b, missing, b}); }), 2);
    EXPECT_EQ(Opened([&] { EXPECT_EQ(SoundOf(Setting(b)), 500); }), 0);
    EXPECT_FALSE(Setting(missing));
    // The flag is shared by all tests and has to be put back. The checks above are EXPECTs, which
    // do not leave the test early, so a failed one still gets here.
    FakeVideoFile::open_at_once = false;

    File("b", 250);
    EXPECT_EQ(SoundOf(Setting(b)), 250);
}

TEST_F(VideoFilesCache, LetsReadersRestThatNobodyUses)
{
    cache_->put_MaxFilesCount(10);
    std::vector<ComPtr<IVideoFile3>> readers;
    for (char const name : {'a', 'b', 'c', 'd', 'e', 'f'}) {
        // Holding on to the readers lets the test look at their tracks after they were given back.
        readers.push_back(Lock(File({name})).As<IVideoFile3>());
        cache_->UnlockVideoFile(readers.back().Get());
    }
    auto const tracks = [&] {
        std::vector<int32_t> selected;
        for (auto& reader : readers)
            selected.push_back(reader->VideoTrackNumber());
        return selected;
    };
    // Nothing has to be closed with room for ten, yet only the four readers used last keep their
    // track; the others have -1.
    EXPECT_THAT(tracks(), testing::ElementsAre(-1, -1, 0, 0, 0, 0));
    LockAndUnlock(folder_ / "a");
    // Using a again wakes it and makes it the latest, so c is now the fifth from the end and rests
    // beside b.
    EXPECT_THAT(tracks(), testing::ElementsAre(0, -1, -1, 0, 0, 0));
}

TEST_F(VideoFilesCache, DescribesAFileWithoutPictures)
{
    auto const setting = Setting(WriteFakeFile(folder_ / "song", 25, 0, 3000));
    ASSERT_TRUE(setting);
    // The starting values differ from the expected ones, so an output that is left untouched
    // fails.
    int32_t count = -1, track = 0;
    double duration = -1;
    ComPtr<IUnknown> format, other;
    EXPECT_EQ(setting->get_videoTracksCount(&count), S_OK);
    EXPECT_EQ(count, 0);
    EXPECT_EQ(setting.As<IKIVVideoFileSetting2>()->get_videoTrackNumber(&track), S_OK);
    EXPECT_EQ(track, -1);
    EXPECT_EQ(setting->get_videoDuration(0, &duration), S_OK);
    EXPECT_EQ(duration, 0);
    EXPECT_EQ(SoundOf(setting), 3000);
    EXPECT_EQ(setting->get_audioFormat(0, format.Out()), S_OK);
    EXPECT_EQ(setting->get_audioFormat(0, other.Out()), S_OK);
    EXPECT_NE(format, other);
    EXPECT_EQ(setting->get_audioFormat(1, other.Out()), S_FALSE);
    EXPECT_FALSE(other);
}

}
