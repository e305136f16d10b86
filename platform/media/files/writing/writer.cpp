#include "classes.h"

#include "written_file.h"

#include "platform/media/video_file.h"

#include <new>

namespace media::files {
namespace {

class VideoFileWriter : public com::Object<IVideoFileWriter3> {
public:
    void SetFileType(int32_t type) override { order_.type = type; }
    void SetCompressedVideo(bool value) override { order_.compressed = value; }
    void SetVideoFormat(IKIVVideoFormat* format) override { order_.video = Copy(ComPtr<IKIVVideoFormat>(format)); }
    void SetAudioFormats(std::vector<ComPtr<IKIVAudioFormat>> formats) override { order_.audio = std::move(formats); }
    void SetDataFormats(std::vector<ComPtr<IVODUzuruFormat>> formats) override { data_formats_ = std::move(formats); }
    void SetXmlSetting(std::string_view xml) override { order_.settings = xml; }

    HRESULT Open(std::string_view path) override
    {
        if (!data_formats_.empty())
            return kFormatNotSupported;
        file_ = std::make_unique<WrittenFile>();
        HRESULT const result = With([&](WrittenFile& file) { return file.Open(order_, base::Path(path)); });
        if (Failed(result))
            file_.reset();
        return result;
    }

    HRESULT WriteVideo(IVODUzuruData* frame) override
    {
        if (!frame || !frame->Data())
            return E_INVALIDARG;
        return With([&](WrittenFile& file) { return file.WriteVideo(frame->Duplicate()); });
    }
    HRESULT WriteAudio(int32_t track, IKIVAudioData* block) override
    {
        if (!block || track < 0)
            return E_INVALIDARG;
        return With([&](WrittenFile& file) { return file.WriteAudio(track, block->Duplicate().As<IKIVAudioData>()); });
    }
    HRESULT WriteData(int32_t, IVODUzuruData*) override { return kFormatNotSupported; }

    HRESULT Finish() override
    {
        HRESULT const result = With([&](WrittenFile& file) { return file.Finish(); });
        file_.reset();
        return result;
    }

private:
    // What could not be opened, or is finished, takes nothing.
    template <class Action>
    HRESULT With(const Action& action)
    {
        if (!file_)
            return E_FAIL;
        try {
            return action(*file_);
        } catch (const std::bad_alloc&) {
            return E_OUTOFMEMORY;
        }
    }

    FileOrder order_;
    std::vector<ComPtr<IVODUzuruFormat>> data_formats_;
    std::unique_ptr<WrittenFile> file_;
};

}

com::ServedClass WriterClass()
{
    return com::Serve<VideoFileWriter>(CVideoFileWriter3::Clsid, "CVideoFileWriter3");
}

}
