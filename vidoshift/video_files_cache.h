#pragma once

#include "file_fingerprint.h"
#include "file_setting.h"

#include <future>
#include <map>
#include <mutex>
#include <optional>

namespace vidoshift {

// Keeps media files open between uses and lends each open reader to one user at a time. What is known of a file stays
// even when its reader is closed, until the file changes.
//
// One lock guards everything, also while a file opens; a sink of the opening's progress may call back in.
class CKIVVideoFilesCache
    : public com::Object<com::Dual<IKIVVideoFilesCache>, IFilesLearner, com::EventSource<_IKIVVideoFilesCacheEvents>,
          com::EventClassInfo<_IKIVVideoFilesCacheEvents>> {
public:
    ~CKIVVideoFilesCache() override { Clear(); }

    HRESULT GetFileSetting(BSTR bsFilePath, IKIVVideoFileSetting** pVal) override;
    HRESULT get_MaxFilesCount(int32_t* pVal) override;
    HRESULT put_MaxFilesCount(int32_t newVal) override;
    HRESULT PrepareFile(BSTR bsFilePath) override;
    HRESULT LockVideoFile(BSTR bsFilePath, IUnknown** ppunkVal) override;
    HRESULT UnlockVideoFile(IUnknown* punkVal) override;
    HRESULT Clear() override;
    HRESULT RemoveVideoFile(BSTR bsFilePath) override;
    void LearnFiles(const std::vector<std::string>& paths) override;

private:
    struct Record {
        std::string path;
        ComPtr<IVideoFile3> reader;
        FileFingerprint fingerprint;
        bool locked;
        int64_t returned = 0; // grows with each reader that is given back
        std::optional<int32_t> resting_track = std::nullopt; // that is selected again when the reader is lent out
    };
    struct KnownFile {
        ComPtr<CKIVVideoFileSetting> setting;
        FileFingerprint fingerprint;
    };
    // A file that opens in the background.
    struct Preparation {
        std::string path;
        FileFingerprint fingerprint;
        ComPtr<IVideoFile3> reader;
        std::future<HRESULT> opened;
    };

    static KnownFile Learn(const std::string& path);
    HRESULT OpenReader(const std::string& path, ComPtr<IVideoFile3>& reader);
    void FinishPreparation();
    std::vector<Record>::iterator FindUnlocked(const std::string& path);
    const ComPtr<CKIVVideoFileSetting>& FindOrMakeSetting(
        const std::string& path, const FileFingerprint& fingerprint, IVideoFile3* reader);
    void Trim();
    void LetRest();

    std::recursive_mutex mutex_;
    std::atomic<int32_t> max_files_count_ = 5;
    // In the order in which they were opened.
    std::vector<Record> records_;
    int64_t returned_ = 0;
    std::map<std::string, KnownFile> known_files_;
    Preparation preparation_;
};

}
