/*
 * Tests the store that keeps encoded frames between writing and reading, in memory or in a
 * numbered file. Frames go in between BeginWrite() and EndWrite() and come out between BeginRead()
 * and EndRead(). Frame() derives every property from a number, so ReadAll() can check order and
 * content by counting.
 */
#include "vidoshift/converter/output/encoded_frames.h"

#include "platform/base/files.h"
#include "platform/com/results.h"
#include "platform/com/server.h"

#include <cstring>
#include <gtest/gtest.h>

namespace vidoshift {
namespace {

ComPtr<IKIVCompressedVideoFrame> Frame(int number, int size)
{
    auto frame = com::Create<CKIVCompressedVideoFrame>();
    frame->Allocate(size);
    std::memset(frame->Buffer(), number, size);
    // The quarter makes a store that rounds times to whole ms fail, and it is exact in binary, so
    // it can be compared for equality.
    frame->SetTimeStamp(number * 40 + 0.25);
    frame->SetDuration(40);
    frame->SetPictureType(number % 3 + 1);
    frame->SetDecodeLead(number * 3600);
    return frame;
}

int ReadAll(IEncodedFramesFile& store)
{
    int count = 0;
    for (ComPtr<IKIVCompressedVideoFrame> frame; store.Read(frame) && frame; count++) {
        EXPECT_EQ(frame->TimeStamp(), count * 40 + 0.25);
        EXPECT_EQ(frame->PictureType(), count % 3 + 1);
        EXPECT_EQ(frame->DecodeLead(), count * 3600);
        // The last byte shows a frame that came back short or was filled from another one.
        EXPECT_EQ(frame->Data()[frame->DataSize() - 1], count);
    }
    return count;
}

}

TEST(EncodedFrames, ComeBackInOrderFromMemoryAndFromDisk)
{
    base::TempFolder const folder;
    // With a budget of 0 the frames go to disk; 1 << 30 bytes is far more than the 30,000,000
    // written, so no file appears.
    for (int64_t budget : {int64_t(0), int64_t(1) << 30}) {
        CEncodedFramesFilesStorage storage(folder.Location(), budget);
        auto const store = storage.GetFile(7);
        ASSERT_TRUE(store->BeginWrite());
        // More than is kept in memory at once.
        for (int i = 0; i < 30; i++)
            ASSERT_TRUE(store->Write(Frame(i, 1'000'000)));
        ComPtr<IKIVCompressedVideoFrame> none;
        EXPECT_FALSE(store->Read(none));
        ASSERT_TRUE(store->EndWrite());
        EXPECT_EQ(std::filesystem::exists(folder.Location() / "7.temp"), budget == 0);

        ASSERT_TRUE(store->BeginRead());
        EXPECT_FALSE(storage.RemoveFile(7)) << "still being read";
        EXPECT_EQ(ReadAll(*store), 30);
        store->EndRead();
        EXPECT_TRUE(storage.RemoveFile(7));
        EXPECT_TRUE(std::filesystem::is_empty(folder.Location()));
    }
}

TEST(EncodedFrames, ASegmentThatLostAPartIsNotReadAtAll)
{
    // A header of 32 bytes and the 1000 bytes of the frame.
    constexpr uintmax_t kRecord = 1032;
    base::TempFolder const folder;
    // Within the last frame, within its header, behind the second frame, and all of it.
    for (uintmax_t const left : {3 * kRecord - 1, 2 * kRecord + 31, 2 * kRecord, uintmax_t(0)}) {
        CEncodedFramesFilesStorage storage(folder.Location(), 0);
        auto const store = storage.GetFile(0);
        store->BeginWrite();
        for (int i = 0; i < 3; i++)
            store->Write(Frame(i, 1000));
        ASSERT_TRUE(store->EndWrite());
        ASSERT_EQ(std::filesystem::file_size(folder.Location() / "0.temp"), 3 * kRecord);
        std::filesystem::resize_file(folder.Location() / "0.temp", left);
        EXPECT_FALSE(store->BeginRead()) << left;
    }
}

TEST(EncodedFrames, AStoreTellsWhyItFails)
{
    base::TempFolder const folder;
    CEncodedFramesFilesStorage storage(folder.Location() / "missing", 0);
    auto const store = storage.GetFile(0);
    // The results of these two calls are not looked at: EndWrite() must report a failure from any
    // step before it.
    store->BeginWrite();
    store->Write(Frame(0, 1000));
    EXPECT_FALSE(store->EndWrite());
    EXPECT_EQ(store->Reason(), com::SystemFailure(std::make_error_code(std::errc::no_such_file_or_directory)));

    std::filesystem::create_directory(folder.Location() / "missing");
    // This device can be opened, but each write to it fails for lack of space. The link has the
    // name that the store gives to file 1.
    std::filesystem::create_symlink("/dev/full", folder.Location() / "missing/1.temp");
    auto const full = storage.GetFile(1);
    full->BeginWrite();
    full->Write(Frame(0, 1000));
    EXPECT_FALSE(full->EndWrite());
    EXPECT_EQ(full->Reason(), com::SystemFailure(std::make_error_code(std::errc::no_space_on_device)));
}

}
