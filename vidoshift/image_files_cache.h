#pragma once

#include "file_fingerprint.h"

#include "vidoshift/api/files.h"

#include "platform/com/events.h"
#include "platform/media/data.h"

#include <atomic>
#include <condition_variable>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

namespace vidoshift {

// What the server's own sources ask of the cache.
struct IPictures : IUnknown {
    static constexpr GUID Iid = "{0B2F1B38-9D0A-4C52-8E0C-3D5F0E6A7C21}"_guid;
    using Base = IUnknown;
    // The picture as it lies in the file, or smaller but still large enough to fill that size; photos are read much
    // quicker so. Nothing when it cannot be read.
    virtual ComPtr<IKIVUncompressedVideoFrame> LoadToFill(const std::string& path, int32_t width, int32_t height) = 0;
};

// Keeps decoded pictures and fitted versions of them, up to a budget of bytes. What it hands out is always a copy.
// A photo that was changed on disk is read anew; one that is gone stays as it was.
//
// Several threads may ask at once. While one of them reads or fits a picture the others go on; only those who want the
// very same picture wait for it.
class CKIVImageFilesCache
    : public com::Object<com::Dual<IKIVImageFilesCache2>, IPictures, IUnreadablePictures, com::ClassInfo> {
public:
    HRESULT get_MaxSizes(int32_t* pVal) override;
    HRESULT put_MaxSizes(int32_t newVal) override;
    HRESULT get_ResizeMode(int32_t* pVal) override;
    HRESULT put_ResizeMode(int32_t newVal) override;
    HRESULT get_BackColor(int32_t* pVal) override;
    HRESULT put_BackColor(int32_t newVal) override;
    HRESULT PrepareImage(BSTR bsFilePath, int32_t Width, int32_t Height) override;
    HRESULT LoadImageA(BSTR bsFilePath, int32_t Width, int32_t Height, IUnknown** ppunkVal) override;
    HRESULT Clear() override;
    HRESULT RemoveImage(BSTR bsFilePath) override;
    HRESULT PrepareImage(BSTR bsFilePath, int32_t Width, int32_t Height, int32_t lAspectX, int32_t lAspectY) override;
    HRESULT LoadImageA(BSTR bsFilePath, int32_t Width, int32_t Height, int32_t lAspectX, int32_t lAspectY,
        IUnknown** ppunkVal) override;

    // Late-bound callers give five arguments and get the picture as the result.
    HRESULT Invoke(DISPID id, const GUID& reserved, uint32_t locale, uint16_t flags, DISPPARAMS* arguments,
        VARIANT* result, void* exception, uint32_t* bad_argument) override;

    ComPtr<IKIVUncompressedVideoFrame> LoadToFill(const std::string& path, int32_t width, int32_t height) override;
    media::Losses Take() override;

private:
    using Frame = ComPtr<IKIVUncompressedVideoFrame>;

    // Which picture of a file: as it was read, perhaps only for a size, or fitted into a frame.
    struct Kind {
        bool fitted = false;
        int32_t width = 0;
        int32_t height = 0;
        int32_t aspect_x = 0;
        int32_t aspect_y = 0;
        int32_t resize_mode = 0;
        int32_t back_color = 0;
        bool operator==(const Kind&) const = default;
    };
    struct Picture {
        Kind kind;
        Frame frame;
    };
    // All pictures of one file.
    struct CImageCacheEntry {
        FileFingerprint fingerprint;
        std::vector<Picture> pictures;
        std::vector<Kind> in_progress;
        uint64_t last_use = 0;

        int64_t Bytes() const;
        int64_t Drop(bool fitted);
    };
    using Entries = std::map<std::string, std::shared_ptr<CImageCacheEntry>>;
    class InProgress;

    Frame Read(const std::string& path, int32_t width, int32_t height);
    Frame Fit(const std::string& path, const Kind& kind);
    Frame Load(const std::string& path, int32_t width, int32_t height, int32_t aspect_x, int32_t aspect_y);
    Frame FindOrMake(const std::string& path, const Kind& kind, const std::function<Frame()>& make);
    void ForgetIfEmpty(const std::string& path);
    void DropFitted();
    void Trim();

    std::atomic<int32_t> max_sizes_ = 100 << 20;
    std::atomic<int32_t> resize_mode_ = 1;
    std::atomic<int32_t> back_color_ = 0;

    std::mutex mutex_;
    std::condition_variable made_;
    Entries entries_;
    uint64_t uses_ = 0;
    media::Losses losses_;
};

}
