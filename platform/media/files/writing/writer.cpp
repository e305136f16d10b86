/*
 * Lets a program write a video file through a COM object. The setters only gather options, so they
 * must come before Open, which hands them to a new WrittenFile. The writing calls check their
 * arguments and pass the data on to that file until Finish lets go of it.
 */
#include "classes.h"

#include "written_file.h"

#include "platform/com/results.h"
#include "platform/media/frames.h"
#include "platform/media/video_file.h"

#include <mutex>

namespace media::files {
namespace {

class VideoFileWriter : public com::Object<IVideoFileWriter3> {
public:
    void SetFileType(int32_t type) override { options_.type = type; }
    void SetCompressedVideo(bool value) override { options_.compressed = value; }
    void SetVideoFormat(IKIVVideoFormat* format) override { options_.video = Copy(ComPtr<IKIVVideoFormat>(format)); }
    void SetAudioFormats(std::vector<ComPtr<IKIVAudioFormat>> formats) override { options_.audio = std::move(formats); }
    void SetDataFormats(std::vector<ComPtr<IVODUzuruFormat>> formats) override
    {
        // Only the number of formats counts; what they say is not looked at.
        options_.sub_pictures = formats.size();
    }
    void SetXmlSetting(std::string_view xml) override { options_.settings = xml; }

    HRESULT Open(std::string_view path) override
    {
        auto file = std::make_unique<WrittenFile>();
        HRESULT const result = com::Guarded([&] { return file->Open(options_, base::Path(path)); });
        // A failed Open leaves an earlier file in place. Until the exchange, Abort cannot reach
        // the new one.
        if (Succeeded(result))
            Exchange(std::move(file));
        return result;
    }

    HRESULT WriteVideo(IVODUzuruData* frame) override
    {
        auto const picture = com::Query<IKIVUncompressedVideoFrame>(frame);
        // Pixels are asked for only when the frame is a picture; a compressed one needs just data.
        if (!frame || !frame->Data() || (picture && !HasPixels(picture.Get())))
            return E_INVALIDARG;
        return With([&](WrittenFile& file) { return file.WriteVideo(frame->Duplicate()); });
    }
    HRESULT WriteAudio(int32_t track, IKIVAudioData* block) override
    {
        if (!block || track < 0)
            return E_INVALIDARG;
        return With([&](WrittenFile& file) { return file.WriteAudio(track, block->Duplicate().As<IKIVAudioData>()); });
    }
    HRESULT WriteData(int32_t track, IVODUzuruData* data) override
    {
        auto const frame = com::Query<IKIVUncompressedVideoFrame>(data);
        if (!HasPixels(frame.Get()) || track < 0)
            return E_INVALIDARG;
        return With([&](WrittenFile& file) { return file.WriteSubPicture(track, Copy(frame)); });
    }

    int64_t EncodedSize() override
    {
        int64_t size = 0;
        // The size stays 0 when no file is open or the estimate fails.
        With([&](WrittenFile& file) { return file.FindEncodedSize(size); });
        return size;
    }

    HRESULT Finish() override
    {
        HRESULT const result = With([&](WrittenFile& file) { return file.Finish(); });
        // The file goes even after a failure, so a second Finish gives E_FAIL.
        Exchange(nullptr);
        return result;
    }
    void Abort() override
    {
        // Keeps the file from being exchanged and destroyed while it is aborted.
        std::lock_guard lock(mutex_);
        if (file_)
            file_->Abort();
    }

private:
    // Fails unless a file is open.
    template <class Action>
    HRESULT With(const Action& action)
    {
        // Reads file_ without the lock, which holds only while the calling thread is also the one
        // that exchanges it.
        return file_ ? com::Guarded([&] { return action(*file_); }) : E_FAIL;
    }

    // The old file is closed after the lock.
    void Exchange(std::unique_ptr<WrittenFile> file)
    {
        std::lock_guard lock(mutex_);
        // The old file moves into the parameter, which outlives the lock guard.
        file_.swap(file);
    }

    FileOptions options_;
    std::mutex mutex_; // guards which file there is; only Abort comes from another thread
    std::unique_ptr<WrittenFile> file_;
};

}

com::ServedClass WriterClass()
{
    return com::Serve<VideoFileWriter>(CVideoFileWriter3::Clsid, "CVideoFileWriter3");
}

}
