/*
 * Lets several sources share one cache of video files and one of pictures. The first test gives
 * the caches too little room for the album and compares what four threads read at once with what
 * one reads alone. The second checks that a source set to random access leaves the file's reader
 * in the cache between its reads.
 */
#include "tests/support/media/compositions.h"
#include "tests/support/media/fake_video_file.h"

#include <future>
#include <gmock/gmock.h>

namespace {

struct Caches {
    ComPtr<IKIVVideoFilesCache> files = com::Create<CKIVVideoFilesCacheClass>();
    ComPtr<IKIVImageFilesCache2> pictures = com::Create<CKIVImageFilesCacheClass>();

    ComPtr<IKIVXMLVideoSource> Open(const std::string& xml) const
    {
        auto const source = com::Create<CKIVXMLMultiVideoSourceClass>();
        // Both caches go in through the same setter, and before the opening, so that the source
        // uses them from the start.
        source->put_VideoFilesCache(files.Get());
        source->put_VideoFilesCache(pictures.Get());
        // The member hides the helper of the same name, so the global one has to be named
        // explicitly.
        EXPECT_EQ(::Open(source, xml), S_OK);
        return source;
    }
};

std::string Album(const TemporaryFolder& folder)
{
    std::string items;
    for (uint32_t const color : {kRed, kGreen, kBlue, kGray}) {
        std::string const name = std::to_string(color);
        com::Create<ImageFile3>()->Save(MakePicture(300, 150, color).Get(), 3, folder / (name + ".png"));
        // Four pictures of 600 ms and four clips of 1000 ms, less seven overlaps of 200 ms, make
        // 5000 ms. The last clip has no follower and so gets no transition.
        items += PictureItem(folder / (name + ".png"), 600) + Transition(200, 1) +
            ClipItem(WriteFakeFile(folder / name, 25, 1000, 1000)) + (color == kGray ? "" : Transition(200, 1));
    }
    return MultiSource(SingleSource(items));
}

}

TEST(SharedCaches, SeveralThreadsReadTheSameFramesAsOne)
{
    TemporaryFolder const folder;
    std::string const xml = Album(folder);
    Caches const caches;
    // The album has four clips and four pictures, but there is room for three files and, at 4
    // bytes a pixel, two pictures. The caches must therefore let go of things and fetch them again
    // while playing.
    caches.files->put_MaxFilesCount(3);
    caches.pictures->put_MaxSizes(300 * 150 * 4 * 2);

    auto const play = [&] {
        std::vector<uint32_t> colors;
        auto const source = caches.Open(xml);
        while (Frame const frame = ReadFrame(source)) {
            colors.push_back(Color(frame));
            ReadSound(source, 40);
        }
        return colors;
    };
    auto const expected = play();
    EXPECT_EQ(std::ssize(expected), 5000 / 40);
    std::vector<std::future<std::vector<uint32_t>>> players;
    for (int i = 0; i < 4; i++)
        players.push_back(std::async(std::launch::async, play));
    for (auto& player : players)
        EXPECT_EQ(player.get(), expected);
    EXPECT_FALSE(FakeVideoFile::shared_by_threads);
}

TEST(SharedCaches, ACallerThatJumpsAboutKeepsNoFile)
{
    TemporaryFolder const folder;
    std::string const clip = ClipItem(WriteFakeFile(folder / "clip", 25, 4000, 4000));
    Caches const caches;
    auto const source = caches.Open(MultiSource(SingleSource(clip + ColorItem(0, 1000))));
    source->put_RandomAccess(VARIANT_TRUE);
    // The count is taken after the opening, so only files opened by the reads below would raise
    // it.
    int const opened = FakeVideoFile::opened;
    for (int const picture : {30, 31, 5, 99}) {
        EXPECT_EQ(source->Seek(picture * 40), S_OK);
        EXPECT_EQ(Color(ReadFrame(source)), FakeColor(picture));
        // The one reader is there for everybody.
        ComPtr<IUnknown> reader;
        EXPECT_EQ(caches.files->LockVideoFile(com::Bstr(folder / "clip").Get(), reader.Out()), S_OK);
        // The reader has to go back before the next round, where the source needs it again.
        caches.files->UnlockVideoFile(reader.Get());
    }
    EXPECT_EQ(FakeVideoFile::opened, opened);
}
