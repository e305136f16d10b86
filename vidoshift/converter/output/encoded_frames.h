#pragma once
// Where encoded segments wait until it is their turn in the output: in memory, or in temporary files when that fills
// up.

#include "platform/base/files.h"
#include "platform/media/data.h"

#include <atomic>
#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <mutex>

namespace vidoshift {

// Receives the memory use of the stores.
class IUsedMemorySizeEvents {
public:
    virtual ~IUsedMemorySizeEvents() = default;
    virtual void OnUsedMemoryChange(int64_t delta) = 0;
    // The size of a store that is complete.
    virtual void OnStoreSize(int64_t size) = 0;
};

// The frames of one segment, first in, first out: written by one thread, later read once by another.
class IEncodedFramesFile {
public:
    enum class State { Idle, Reading, Writing };

    explicit IEncodedFramesFile(IUsedMemorySizeEvents& events) : events_(events) { }
    IEncodedFramesFile(const IEncodedFramesFile&) = delete;
    virtual ~IEncodedFramesFile() = default;

    State GetState() const { return state_; }
    // Of a call that gave false, when it was the system that failed.
    HRESULT Reason() const { return reason_; }

    virtual bool BeginWrite();
    virtual bool Write(ComPtr<IKIVCompressedVideoFrame> frame);
    virtual bool EndWrite();
    virtual bool BeginRead();
    // True without a frame at the end.
    bool Read(ComPtr<IKIVCompressedVideoFrame>& frame);
    void EndRead();

protected:
    void Keep(ComPtr<IKIVCompressedVideoFrame> frame);
    ComPtr<IKIVCompressedVideoFrame> Take();
    bool IsEmpty() const { return frames_.empty(); }
    void DropFrames();
    // Gives false.
    bool Fail(HRESULT reason);

private:
    IUsedMemorySizeEvents& events_;
    std::deque<ComPtr<IKIVCompressedVideoFrame>> frames_;
    State state_ = State::Idle;
    int64_t total_ = 0;
    HRESULT reason_ = S_OK;
};

class CEncodedFramesInMemoryFile final : public IEncodedFramesFile {
public:
    using IEncodedFramesFile::IEncodedFramesFile;
    ~CEncodedFramesInMemoryFile() override { DropFrames(); }
};

class CEncodedFramesDiskFile final : public IEncodedFramesFile {
public:
    CEncodedFramesDiskFile(IUsedMemorySizeEvents& events, base::Path path);
    ~CEncodedFramesDiskFile() override;

    bool BeginWrite() override;
    bool Write(ComPtr<IKIVCompressedVideoFrame> frame) override;
    bool EndWrite() override;
    bool BeginRead() override;

private:
    bool Flush();
    bool Load();
    bool ReadBytes(const base::Descriptor& file, void* bytes, size_t count);

    base::Path const path_;
    base::Descriptor file_; // while it is written
    int64_t stored_ = 0; // frames in it
    int64_t waiting_ = 0; // bytes in memory
};

// All stores of one conversion, by the number of their segment.
class CEncodedFramesFilesStorage final : public IUsedMemorySizeEvents {
public:
    // Bytes that may wait in memory; negative for a share of what the machine has free.
    CEncodedFramesFilesStorage(base::Path folder, int64_t budget);

    std::shared_ptr<IEncodedFramesFile> GetFile(int32_t segment);
    // Nothing when the segment has none.
    std::shared_ptr<IEncodedFramesFile> FindFile(int32_t segment) const;
    // A store that is in use stays.
    bool RemoveFile(int32_t segment);

    void OnUsedMemoryChange(int64_t delta) override { used_ += delta; }
    void OnStoreSize(int64_t size) override;

private:
    base::Path const folder_;
    int64_t const budget_;
    std::atomic<int64_t> used_ = 0;
    std::atomic<int64_t> largest_ = 0;
    mutable std::mutex mutex_;
    std::map<int32_t, std::shared_ptr<IEncodedFramesFile>> files_;
};

}
