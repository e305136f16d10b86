/*
 * Answers the library's questions about media files from a map in memory, so a test can choose a
 * path's length, frame size and number of tracks with no file on the disk. Tests fill the map
 * behind Files(); Cache looks a path up there and hands out a Setting with its own copy of the
 * entry. The constructor of Library registers Cache in the process.
 */
#include "files.h"

#include "platform/com/server.h"
#include "platform/media/formats.h"

namespace fakes {
namespace {

class Setting : public com::Object<com::Dual<IKIVVideoFileSetting>> {
public:
    explicit Setting(const File& file) : file_(file) { }

    HRESULT get_FilePath(BSTR*) override { return E_NOTIMPL; }
    HRESULT get_videoTracksCount(int32_t* count) override { return Give(count, file_.video_tracks); }
    HRESULT get_audioTracksCount(int32_t* count) override { return Give(count, file_.audio_tracks); }
    HRESULT get_dataTracksCount(int32_t* count) override { return Give(count, 0); }
    HRESULT get_videoDuration(int32_t, double* duration) override { return Give(duration, file_.duration); }
    HRESULT get_audioDuration(int32_t, double* duration) override { return Give(duration, file_.duration); }
    HRESULT get_dataDuration(int32_t, double* duration) override { return Give(duration, 0.0); }
    // Makes a new format object for each call. Detach hands its reference on, so the caller has to
    // release it.
    HRESULT get_videoFormat(int32_t, IUnknown** format) override
    {
        auto video = com::Create<CKIVVideoFormat>();
        video->SetWidth(file_.width);
        video->SetHeight(file_.height);
        video->SetAspectRatioX(file_.aspect_x);
        video->SetAspectRatioY(file_.aspect_y);
        return Give<IUnknown*>(format, video.Detach());
    }
    HRESULT get_audioFormat(int32_t, IUnknown** format) override
    {
        return Give<IUnknown*>(format, com::Create<CKIVAudioFormat>().Detach());
    }
    HRESULT get_dataFormat(int32_t, IUnknown**) override { return E_NOTIMPL; }
    HRESULT get_SeekEnabled(VARIANT_BOOL* enabled) override { return Give(enabled, VARIANT_TRUE); }

private:
    // T is deduced from both arguments, which must agree: hence Give<IUnknown*> above, and 0.0
    // instead of 0 for a double.
    template <class T>
    static HRESULT Give(T* place, T value)
    {
        *place = value;
        return S_OK;
    }

    File file_;
};

class Cache : public com::Object<com::Dual<IKIVVideoFilesCache>, com::EventSource<_IKIVVideoFilesCacheEvents>> {
public:
    HRESULT GetFileSetting(BSTR path, IKIVVideoFileSetting** setting) override
    {
        auto const file = Files().find(com::ToUtf8(path));
        // S_FALSE counts as success and *setting stays untouched, so a caller can't go by
        // SUCCEEDED alone.
        if (file == Files().end())
            return S_FALSE;
        *setting = com::Make<Setting>(file->second).Detach();
        return S_OK;
    }
    HRESULT get_MaxFilesCount(int32_t*) override { return E_NOTIMPL; }
    HRESULT put_MaxFilesCount(int32_t) override { return S_OK; }
    HRESULT PrepareFile(BSTR) override { return E_NOTIMPL; }
    HRESULT LockVideoFile(BSTR, IUnknown**) override { return E_NOTIMPL; }
    HRESULT UnlockVideoFile(IUnknown*) override { return E_NOTIMPL; }
    HRESULT Clear() override { return E_NOTIMPL; }
    HRESULT RemoveVideoFile(BSTR) override { return E_NOTIMPL; }
};

}

std::map<std::string, File>& Files()
{
    static std::map<std::string, File> files;
    return files;
}

Library::Library()
{
    // Static, so the first Library registers the class once for the whole process. init_ is
    // already constructed by then, as members come before the body.
    static com::ServerModule module(
        "Fakes", GUID(), {com::Serve<Cache>(CKIVVideoFilesCacheClass::Clsid, "CKIVVideoFilesCache")});
    static bool const added = (com::AddBuiltinClasses(module), true);
    (void)added;
}

}
