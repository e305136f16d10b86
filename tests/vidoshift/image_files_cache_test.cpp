/*
 * Checks a cache of pictures against a reader that needs no real pictures and counts how often it
 * is asked. The fixture registers that reader as a built-in class, so the cache creates it by
 * itself. Most tests compare the count before and after a call: no change means that the picture
 * came from the cache. Others use names with a special effect to make a load block, fail or run
 * out of memory.
 */
#include "tests/support/media/pictures.h"

#include "vidoshift/image_files_cache.h"

#include "platform/base/files.h"
#include "platform/com/server.h"

#include <fstream>
#include <future>
#include <gmock/gmock.h>

namespace vidoshift {
namespace {

// Reads pictures of 100 x 50 that exist only by name; "slow" takes until the test lets it go on, "bad" is broken, and
// "huge" does not fit into the memory.
class FakeImageFile : public com::Object<IImageFile3> {
public:
    // Static, because the cache creates the reader and the tests have no hold on that object.
    inline static std::atomic<int> loaded = 0;
    inline static std::promise<void> slow;

    Frame Load(std::string_view path) override
    {
        // Counted before anything can block, so a test can see that a slow load has begun.
        loaded++;
        // A promise gives out its future once, so a second load of "slow" would throw instead of
        // waiting.
        if (path == "slow")
            slow.get_future().wait();
        if (path == "huge")
            throw std::bad_alloc();
        return path == "bad" ? nullptr : MakePicture(100, 50, kGreen);
    }
    // Counts as a load like any other and ignores the size, so the fitting is left to the cache.
    Frame LoadScaled(std::string_view path, int32_t, int32_t) override { return Load(path); }
    bool ReadSize(std::string_view, int32_t&, int32_t&) override { return false; }
    HRESULT Save(IKIVUncompressedVideoFrame*, int32_t, std::string_view) override { return E_NOTIMPL; }
};

// A whole picture with four bytes for each pixel: 20,000.
constexpr int32_t kBytes = 100 * 50 * 4;

class ImageFilesCache : public testing::Test {
protected:
    ImageFilesCache()
    {
        // The fixture is built anew for each test, but the class may be registered just once and
        // the module has to live on. Static variables see to both.
        static com::ServerModule module("Fakes", GUID(), {com::Serve<FakeImageFile>(ImageFile3::Clsid, "ImageFile3")});
        static bool const added = (com::AddBuiltinClasses(module), true);
        (void)added;
    }
    // Without a size the whole picture is asked for. A picture that cannot be read comes back as
    // null with S_FALSE, not as an error.
    Frame Load(const char* path, int32_t width = 0, int32_t height = 0)
    {
        ComPtr<IUnknown> picture;
        HRESULT const result = cache_->LoadImageA(com::Bstr(path).Get(), width, height, 2, 1, picture.Out());
        EXPECT_EQ(result, picture ? S_OK : S_FALSE);
        return picture.As<IKIVUncompressedVideoFrame>();
    }
    // The counter runs on through all tests, so only the difference says something.
    template <class Action>
    int Loaded(Action action)
    {
        int const before = FakeImageFile::loaded;
        action();
        return FakeImageFile::loaded - before;
    }

    ComPtr<CKIVImageFilesCache> cache_ = com::Make<CKIVImageFilesCache>();
};

}

TEST_F(ImageFilesCache, ReadsAndFitsAPictureOnce)
{
    Frame const first = Load("a", 20, 10);
    Frame second;
    EXPECT_EQ(Loaded([&] { second = Load("a", 20, 10); }), 0);
    // Two callers get objects of their own, but the content id shows that they hold the same
    // picture.
    EXPECT_NE(first, second);
    EXPECT_EQ(first->ContentId(), second->ContentId());
    EXPECT_EQ(second->Width(), 20);

    // Mode 1 is what the picture was fitted with before, so the kept one still serves. Mode 0
    // needs another fit.
    cache_->put_ResizeMode(1);
    EXPECT_EQ(Load("a", 20, 10)->ContentId(), first->ContentId());
    cache_->put_ResizeMode(0);
    EXPECT_NE(Load("a", 20, 10)->ContentId(), first->ContentId());
    EXPECT_EQ(Load("bad", 20, 10), nullptr);
}

TEST_F(ImageFilesCache, ReadsAPhotoAnewThatWasChangedOnDisk)
{
    base::TempFolder const folder;
    std::string const photo = folder.Location() / "photo.jpg";
    auto const load_both = [&] {
        Load(photo.c_str());
        Load(photo.c_str(), 20, 10);
    };
    std::ofstream(photo) << "mountains";
    load_both();
    EXPECT_EQ(Loaded(load_both), 0);
    Frame const before = Load(photo.c_str(), 20, 10);
    // The new text is also shorter, 7 bytes instead of 9, so the files differ in more than their
    // time.
    std::ofstream(photo) << "the sea";
    EXPECT_EQ(Loaded(load_both), 2) << "once whole, once for its size";
    EXPECT_NE(Load(photo.c_str(), 20, 10)->ContentId(), before->ContentId());

    // With the photo gone there is nothing newer to read, and the kept pictures go on serving.
    std::filesystem::remove(photo);
    EXPECT_EQ(Loaded(load_both), 0);
}

TEST_F(ImageFilesCache, WhatItHandsOutBelongsToTheCaller)
{
    Frame const picture = Load("a");
    picture->Buffer()[0] = 77;
    EXPECT_EQ(ColorAt(Load("a"), 0, 0), kGreen);
}

// Room for 60,000 bytes is less than the four whole pictures need. The fitted one takes 800 bytes
// and stays although it is the oldest, while "a" has to give way.
TEST_F(ImageFilesCache, KeepsItsBudgetAndFittedPicturesLongest)
{
    cache_->put_MaxSizes(3 * kBytes);
    Load("fitted", 20, 10);
    for (char const* path : {"a", "b", "c", "d"}) {
        EXPECT_TRUE(Load(path));
        EXPECT_EQ(Loaded([&] { Load(path); }), 0) << path;
    }
    EXPECT_EQ(Loaded([&] { Load("fitted", 20, 10); }), 0);
    EXPECT_EQ(Loaded([&] { Load("d"); }), 0);
    EXPECT_EQ(Loaded([&] { Load("a"); }), 1);

    // Without any budget pictures are still handed out, but read each time.
    cache_->put_MaxSizes(0);
    EXPECT_EQ(Loaded([&] { EXPECT_TRUE(Load("new") && Load("new")); }), 2);
}

TEST_F(ImageFilesCache, OnePictureDoesNotKeepOthersWaiting)
{
    // The future of the former promise may have been taken, so the test needs a fresh one.
    FakeImageFile::slow = {};
    std::atomic<int> before = FakeImageFile::loaded.load();
    auto const load_slow = [&] { return Load("slow"); };
    auto first = std::async(std::launch::async, load_slow);
    // Waits until the first load has begun; the second caller then finds it under way and has to
    // wait for its result.
    while (FakeImageFile::loaded == before)
        std::this_thread::yield();
    auto second = std::async(std::launch::async, load_slow);
    // Has to come back while "slow" is still blocked. The promise is fulfilled afterwards, so a
    // cache that is locked while reading would hang here.
    EXPECT_TRUE(Load("quick"));
    FakeImageFile::slow.set_value();
    EXPECT_EQ(first.get()->ContentId(), second.get()->ContentId());
}

// Whoever asks next must not wait for it for ever.
TEST_F(ImageFilesCache, APictureForWhichThereIsNoMemoryMayBeAskedForAgain)
{
    // Whole and fitted pictures are both tried, as neither may leave behind a mark that the load
    // is still under way.
    for (int const width : {0, 20}) {
        EXPECT_THROW(Load("huge", width, width / 2), std::bad_alloc);
        EXPECT_THROW(Load("huge", width, width / 2), std::bad_alloc);
    }
    EXPECT_TRUE(Load("a"));
}

TEST_F(ImageFilesCache, LateCallersGetThePictureAsTheResult)
{
    // Invoke takes its arguments in reverse order: the path comes last, before it the width, given
    // as text to be converted, and the height.
    std::vector<com::Variant> arguments{com::Variant::Int(1), com::Variant::Int(2), com::Variant::Int(10),
        com::Variant::Text("20"), com::Variant::Text("a")};
    // Plain copies of the variants, so the originals have to live until the last call.
    std::vector<VARIANT> packed(arguments.begin(), arguments.end());
    DISPPARAMS parameters{packed.data(), nullptr, 5, 0};
    auto const invoke = [&](DISPID id, VARIANT* result) {
        return cache_->Invoke(id, GUID(), 0, DISPATCH_METHOD, &parameters, result, nullptr, nullptr);
    };
    com::Variant result;
    EXPECT_EQ(invoke(10010, &result), S_OK);
    EXPECT_EQ(com::Query<IKIVUncompressedVideoFrame>(result.AsObject().Get())->Width(), 20);
    EXPECT_EQ(invoke(0xc8, &result), DISP_E_MEMBERNOTFOUND);
    // Drops the path, the last entry of the array and thus the first argument.
    parameters.cArgs = 4;
    EXPECT_EQ(invoke(10010, &result), DISP_E_BADPARAMCOUNT);
}

}
