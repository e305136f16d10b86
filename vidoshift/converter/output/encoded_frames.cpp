#include "encoded_frames.h"

#include "platform/com/server.h"

#include <cstring>
#include <string>
#include <system_error>
#include <unistd.h>

namespace vidoshift {
namespace {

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
static_assert(sizeof(Record) == 32);

int64_t ShareOfFreeMemory()
{
    return int64_t(sysconf(_SC_AVPHYS_PAGES)) * sysconf(_SC_PAGESIZE) / 8;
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
    while (!IsEmpty())
        Take();
}

CEncodedFramesDiskFile::CEncodedFramesDiskFile(IUsedMemorySizeEvents& events, std::filesystem::path path)
    : IEncodedFramesFile(events)
    , path_(std::move(path))
{
}

CEncodedFramesDiskFile::~CEncodedFramesDiskFile()
{
    DropFrames();
    file_.close();
    std::error_code none;
    std::filesystem::remove(path_, none);
}

bool CEncodedFramesDiskFile::BeginWrite()
{
    if (GetState() != State::Writing)
        waiting_ = 0;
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
    bool const flushed = Flush();
    if (file_.is_open())
        file_.close();
    return IEncodedFramesFile::EndWrite() && flushed && !file_.fail();
}

bool CEncodedFramesDiskFile::Flush()
{
    if (IsEmpty())
        return true;
    if (!file_.is_open())
        file_.open(path_, std::ios::binary | std::ios::trunc);
    while (!IsEmpty()) {
        auto const frame = Take();
        Record const record{frame->TimeStamp(), frame->Duration(), frame->PictureType(), frame->DecodeLead(),
            static_cast<uint32_t>(frame->DataSize()), 0};
        file_.write(reinterpret_cast<const char*>(&record), sizeof record);
        file_.write(reinterpret_cast<const char*>(frame->Data()), frame->DataSize());
    }
    waiting_ = 0;
    return file_.flush().good();
}

bool CEncodedFramesDiskFile::BeginRead()
{
    if (GetState() == State::Reading)
        return true;
    return IEncodedFramesFile::BeginRead() && Load();
}

// A record that is cut off ends the segment there.
bool CEncodedFramesDiskFile::Load()
{
    std::ifstream file(path_, std::ios::binary);
    if (!file)
        return false;
    std::error_code failed;
    auto left = static_cast<int64_t>(std::filesystem::file_size(path_, failed));
    Record record;
    while (file.read(reinterpret_cast<char*>(&record), sizeof record)) {
        left -= int64_t(sizeof record) + record.size;
        if (left < 0)
            break;
        auto const frame = com::Create<CKIVCompressedVideoFrame>();
        if (!frame || Failed(frame->Allocate(static_cast<int32_t>(record.size))))
            return false;
        file.read(reinterpret_cast<char*>(frame->Buffer()), record.size);
        frame->SetTimeStamp(record.time_stamp);
        frame->SetDuration(record.duration);
        frame->SetPictureType(record.picture_type);
        frame->SetDecodeLead(record.decode_lead);
        Keep(frame);
    }
    std::filesystem::remove(path_, failed);
    return true;
}

CEncodedFramesFilesStorage::CEncodedFramesFilesStorage(std::filesystem::path folder, int64_t budget)
    : folder_(std::move(folder))
    , budget_(budget < 0 ? ShareOfFreeMemory() : budget)
{
}

std::shared_ptr<IEncodedFramesFile> CEncodedFramesFilesStorage::GetFile(int32_t segment)
{
    std::lock_guard lock(mutex_);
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
    while (size > largest && !largest_.compare_exchange_weak(largest, size)) { }
}

}
