/*
 * Holds the encoded frames of each segment between the thread that encodes them and the one that
 * joins them. A store goes through BeginWrite, Write and EndWrite, then BeginRead, Read and
 * EndRead, and frames enter and leave by its queue in memory. The disk store empties that queue
 * into a temporary file whenever enough has gathered, and BeginRead fills it again from there.
 * Changes of the queue are reported to the storage, which weighs their sum against its budget to
 * choose the kind of the next new store.
 */
#include "encoded_frames.h"

#include "platform/base/numbers.h"
#include "platform/base/reason.h"
#include "platform/com/results.h"
#include "platform/com/server.h"

#include <fcntl.h>
#include <string>
#include <string_view>
#include <system_error>

namespace vidoshift {
namespace {

// 10 MiB. With frames of 4 MiB, the third brings the sum to 12 and sets off a flush.
constexpr int64_t kFlushAt = 0xA00000;

// What stands in front of each frame in a temporary file.
struct Record {
    double time_stamp;
    double duration;
    int32_t picture_type;
    int32_t decode_lead;
    uint32_t size;
    uint32_t reserved;
};
// Records go to the file as raw bytes, so padding would be written along; 8 + 8 + 4 * 4 leaves
// none.
static_assert(sizeof(Record) == 32);

// Memory that only keeps files at hand is free, too.
int64_t ShareOfFreeMemory()
{
    constexpr std::string_view kAvailable = "MemAvailable:";
    std::string const about = base::ReadFile("/proc/meminfo").value_or("");
    size_t const line = about.find(kAvailable);
    // The kernel counts in units of 1024 bytes, and an eighth is taken: 8000000 gives 1024000000
    // bytes. Without that line the budget is 0, and new stores go to disk.
    return line == about.npos ? 0 : base::ReadInt64(about.substr(line + kAvailable.size())) * 1024 / 8;
}

}

bool IEncodedFramesFile::BeginWrite()
{
    if (state_ == State::Writing)
        return true;
    EndRead();
    state_ = State::Writing;
    total_ = 0;
    return true;
}

bool IEncodedFramesFile::Write(ComPtr<IKIVCompressedVideoFrame> frame)
{
    if (state_ == State::Reading || !frame)
        return false;
    total_ += frame->DataSize();
    Keep(std::move(frame));
    return true;
}

bool IEncodedFramesFile::EndWrite()
{
    if (state_ == State::Writing) {
        state_ = State::Idle;
        events_.OnStoreSize(total_);
    }
    return true;
}

bool IEncodedFramesFile::BeginRead()
{
    // For a disk store this reaches its own EndWrite, so the file is flushed and closed before
    // Load opens it.
    if (state_ == State::Writing && !EndWrite())
        return false;
    state_ = State::Reading;
    return true;
}

bool IEncodedFramesFile::Read(ComPtr<IKIVCompressedVideoFrame>& frame)
{
    frame.Reset();
    if (state_ == State::Writing)
        return false;
    if (!frames_.empty())
        frame = Take();
    return true;
}

void IEncodedFramesFile::EndRead()
{
    if (state_ == State::Reading)
        state_ = State::Idle;
}

void IEncodedFramesFile::Keep(ComPtr<IKIVCompressedVideoFrame> frame)
{
    events_.OnUsedMemoryChange(frame->DataSize());
    frames_.push_back(std::move(frame));
}

ComPtr<IKIVCompressedVideoFrame> IEncodedFramesFile::Take()
{
    auto frame = std::move(frames_.front());
    frames_.pop_front();
    events_.OnUsedMemoryChange(-int64_t(frame->DataSize()));
    return frame;
}

void IEncodedFramesFile::DropFrames()
{
    // Going through Take lowers the storage's count as well. Destructors call this, so the events
    // object must outlive the store.
    while (!IsEmpty())
        Take();
}

bool IEncodedFramesFile::Fail(HRESULT reason)
{
    reason_ = reason;
    return false;
}

CEncodedFramesDiskFile::CEncodedFramesDiskFile(IUsedMemorySizeEvents& events, base::Path path)
    : IEncodedFramesFile(events)
    , path_(std::move(path))
{
}

CEncodedFramesDiskFile::~CEncodedFramesDiskFile()
{
    DropFrames();
    std::error_code none;
    std::filesystem::remove(path_, none);
}

bool CEncodedFramesDiskFile::BeginWrite()
{
    // Asked before the base sets Writing: a repeated call must not lose the count of frames
    // already in the file.
    if (GetState() != State::Writing)
        waiting_ = stored_ = 0;
    return IEncodedFramesFile::BeginWrite();
}

bool CEncodedFramesDiskFile::Write(ComPtr<IKIVCompressedVideoFrame> frame)
{
    int64_t const size = frame ? frame->DataSize() : 0;
    if (!IEncodedFramesFile::Write(std::move(frame)))
        return false;
    waiting_ += size;
    return waiting_ <= kFlushAt || Flush();
}

bool CEncodedFramesDiskFile::EndWrite()
{
    if (GetState() != State::Writing)
        return true;
    // A failed flush stops neither the close nor the base's EndWrite; otherwise the store would
    // stay in Writing and RemoveFile would refuse it.
    bool const flushed = Flush();
    bool const closed = file_.Close() || Fail(com::SystemFailure(base::LastError()));
    return IEncodedFramesFile::EndWrite() && flushed && closed;
}

bool CEncodedFramesDiskFile::Flush()
{
    if (IsEmpty())
        return true;
    if (!file_) {
        // Truncating drops what an earlier write left. Later flushes add to the end, as the
        // descriptor stays open until EndWrite.
        file_ = base::Descriptor(open(path_.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600));
        if (!file_)
            return Fail(com::SystemFailure(base::LastError()));
    }
    // A frame counts only once its record and its bytes are both written, for Load reads exactly
    // that many.
    for (; !IsEmpty(); stored_++) {
        auto const frame = Take();
        Record const record{frame->TimeStamp(), frame->Duration(), frame->PictureType(), frame->DecodeLead(),
            static_cast<uint32_t>(frame->DataSize()), 0};
        if (!base::WriteAll(file_, {reinterpret_cast<const char*>(&record), sizeof record}) ||
            !base::WriteAll(file_, {reinterpret_cast<const char*>(frame->Data()), record.size}))
            return Fail(com::SystemFailure(base::LastError()));
    }
    waiting_ = 0;
    return true;
}

bool CEncodedFramesDiskFile::BeginRead()
{
    if (GetState() == State::Reading)
        return true;
    return IEncodedFramesFile::BeginRead() && Load();
}

bool CEncodedFramesDiskFile::Load()
{
    uintmax_t size = 0;
    base::Descriptor const file = base::OpenFile(path_, size);
    if (!file)
        return Fail(com::SystemFailure(base::LastError()));
    // Read only takes from the queue, so the whole segment comes back into memory here, in the
    // order it was written.
    for (; stored_ > 0; stored_--) {
        Record record;
        if (!ReadBytes(file, &record, sizeof record))
            return false;
        auto const frame = com::Create<CKIVCompressedVideoFrame>();
        if (!frame)
            return Fail(E_OUTOFMEMORY);
        if (HRESULT const allocated = frame->Allocate(static_cast<int32_t>(record.size)); Failed(allocated))
            return Fail(allocated);
        if (!ReadBytes(file, frame->Buffer(), record.size))
            return false;
        frame->SetTimeStamp(record.time_stamp);
        frame->SetDuration(record.duration);
        frame->SetPictureType(record.picture_type);
        frame->SetDecodeLead(record.decode_lead);
        Keep(frame);
    }
    std::error_code none;
    std::filesystem::remove(path_, none);
    return true;
}

// False also when the file ends before: a segment that lost its end would make the film shorter.
bool CEncodedFramesDiskFile::ReadBytes(const base::Descriptor& file, void* bytes, size_t count)
{
    auto const got = base::ReadUpTo(file, static_cast<char*>(bytes), count);
    return got == count || Fail(got ? E_FAIL : com::SystemFailure(base::LastError()));
}

CEncodedFramesFilesStorage::CEncodedFramesFilesStorage(base::Path folder, int64_t budget)
    : folder_(std::move(folder))
    , budget_(budget < 0 ? ShareOfFreeMemory() : budget)
{
}

std::shared_ptr<IEncodedFramesFile> CEncodedFramesFilesStorage::GetFile(int32_t segment)
{
    std::lock_guard lock(mutex_);
    // The kind is settled at the first request and kept. With a budget of 100 MB and a largest
    // store of 30 MB, new stores go to disk once 70 MB are in use.
    auto& file = files_[segment];
    if (file)
        return file;
    // One more segment of the largest size must still fit.
    if (used_ >= budget_ - largest_)
        file = std::make_shared<CEncodedFramesDiskFile>(*this, folder_ / (std::to_string(segment) + ".temp"));
    else
        file = std::make_shared<CEncodedFramesInMemoryFile>(*this);
    return file;
}

std::shared_ptr<IEncodedFramesFile> CEncodedFramesFilesStorage::FindFile(int32_t segment) const
{
    std::lock_guard lock(mutex_);
    auto const found = files_.find(segment);
    return found == files_.end() ? nullptr : found->second;
}

bool CEncodedFramesFilesStorage::RemoveFile(int32_t segment)
{
    // A store may delete its file and free many frames as it goes, and other threads need not wait
    // for that.
    std::shared_ptr<IEncodedFramesFile> removed; // destroyed after the lock
    std::lock_guard lock(mutex_);
    auto const found = files_.find(segment);
    if (found == files_.end())
        return true;
    if (found->second->GetState() != IEncodedFramesFile::State::Idle)
        return false;
    removed = std::move(found->second);
    files_.erase(found);
    return true;
}

void CEncodedFramesFilesStorage::OnStoreSize(int64_t size)
{
    int64_t largest = largest_;
    // A failed exchange loads the current value into largest, so the loop ends once another thread
    // has stored as much: 40 gives up after 50 got in.
    while (size > largest && !largest_.compare_exchange_weak(largest, size)) { }
}

}
