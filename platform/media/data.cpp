/*
 * Implements the media objects that carry video frames and audio, and a buffer that joins audio
 * blocks and hands them out in other sizes. Frames and audio blocks keep their bytes in a counted
 * Block, which duplicates share until one of them asks for Buffer() to write. A content id changes
 * whenever the bytes may have changed, so equal ids mean equal content. An audio block starts with
 * a WaveHeader, and one without a valid header is treated as silence of the block's duration.
 */
#include "data.h"

#include "memory.h"

#include "platform/com/object.h"
#include "platform/com/server.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstring>
#include <memory>
#include <new>

namespace media {
namespace {

// Keeps sizes, with a header added, well inside int32_t.
constexpr int64_t kLargestBuffer = int64_t(1) << 30;
constexpr int32_t kLargestSide = 32768;

// The bytes of one or more media objects.
class Block {
public:
    // The count starts at 0, so the first pointer to take the block brings it to 1.
    explicit Block(int32_t size) : size_(size), bytes_(AllocateMemory(size)) { }
    Block(const Block& other) : Block(other.size_) { std::memcpy(bytes_, other.bytes_, size_); }

    void AddRef() { references_++; }
    void Release()
    {
        // Decrement and test are one atomic step, so a single thread sees 0 and deletes. The
        // destructor is private to keep a block from being destroyed in another way.
        if (--references_ == 0)
            delete this;
    }
    bool IsShared() const { return references_ > 1; }
    uint8_t* Bytes() { return bytes_; }
    int32_t Size() const { return size_; }

private:
    ~Block() { FreeMemory(bytes_, size_); }

    std::atomic<int32_t> references_ = 0;
    int32_t const size_;
    uint8_t* const bytes_;
};

// Ids are unique among the objects of the process and start at 1; 0 remains for an object that has
// had no bytes yet.
uint64_t NewContentId()
{
    static std::atomic<uint64_t> last = 0;
    return ++last;
}

// What all media objects have in common; Self is the finished class.
template <class Self, class Interface>
class DataObject : public com::Object<Interface> {
public:
    ComPtr<IVODUzuruData> Duplicate() const override
    {
        auto copy = com::Make<Self>();
        // Calls the CopyFrom of the finished class, which hides the one here and copies its own
        // fields too. The bytes are shared, not copied.
        copy->CopyFrom(static_cast<const Self&>(*this));
        return copy;
    }

    HRESULT Allocate(int32_t bytes) override
    {
        if (bytes < 0 || bytes > kLargestBuffer)
            return E_INVALIDARG;
        try {
            // A new block replaces the old one, so duplicates keep their bytes. If memory runs
            // out, this object also keeps its old block and id.
            block_ = new Block(bytes);
        } catch (const std::bad_alloc&) {
            return E_OUTOFMEMORY;
        }
        content_id_ = NewContentId();
        return S_OK;
    }

    int32_t BufferSize() const override { return block_ ? block_->Size() : 0; }
    int32_t DataSize() const override { return BufferSize(); }
    const uint8_t* Data() const override { return block_ ? block_->Bytes() : nullptr; }
    uint8_t* Buffer() override
    {
        if (!block_)
            return nullptr;
        // Copies the bytes before the first write if a duplicate shares them. A pointer obtained
        // before Duplicate() still leads to the shared block, so ask for the buffer again before
        // writing.
        if (block_->IsShared())
            block_ = new Block(*block_);
        // The caller may write through the pointer, so each call counts as a change; use Data()
        // for reading.
        content_id_ = NewContentId();
        return block_->Bytes();
    }
    uint64_t ContentId() const override { return content_id_; }

    bool Discontinuity() const override { return discontinuity_; }
    void SetDiscontinuity(bool value) override { discontinuity_ = value; }
    double TimeStamp() const override { return time_stamp_; }
    void SetTimeStamp(double ms) override { time_stamp_ = ms; }
    double Duration() const override { return duration_; }
    void SetDuration(double ms) override { duration_ = ms; }

protected:
    void CopyFrom(const DataObject& other)
    {
        block_ = other.block_;
        content_id_ = other.content_id_;
        discontinuity_ = other.discontinuity_;
        time_stamp_ = other.time_stamp_;
        duration_ = other.duration_;
    }

private:
    ComPtr<Block> block_;
    uint64_t content_id_ = 0;
    bool discontinuity_ = false;
    double time_stamp_ = kNoTime;
    double duration_ = 0;
};

class UncompressedFrame : public DataObject<UncompressedFrame, IKIVUncompressedVideoFrame> {
public:
    HRESULT Allocate(int32_t bytes) override
    {
        // A negative size means that it follows from width and height, which must be set before.
        if (bytes >= 0)
            return DataObject::Allocate(bytes);
        if (width_ <= 0 || height_ <= 0 || width_ > kLargestSide || height_ > kLargestSide)
            return E_INVALIDARG;
        // The limit on the sides is not enough: 32768 by 32768 would take 4 GiB. The product is
        // therefore formed in 64 bits and checked again.
        int64_t const size = int64_t(width_) * height_ * 4;
        return size > kLargestBuffer ? E_INVALIDARG : DataObject::Allocate(static_cast<int32_t>(size));
    }

    int32_t Width() const override { return width_; }
    void SetWidth(int32_t value) override { width_ = value; }
    int32_t Height() const override { return height_; }
    void SetHeight(int32_t value) override { height_ = value; }
    int32_t AspectRatioX() const override { return aspect_x_; }
    void SetAspectRatioX(int32_t value) override { aspect_x_ = value; }
    int32_t AspectRatioY() const override { return aspect_y_; }
    void SetAspectRatioY(int32_t value) override { aspect_y_ = value; }
    int32_t ColorSpace() const override { return color_space_; }
    void SetColorSpace(int32_t value) override { color_space_ = value; }
    int32_t Stride() const override { return width_ * 4; }

    void CopyFrom(const UncompressedFrame& other)
    {
        DataObject::CopyFrom(other);
        width_ = other.width_;
        height_ = other.height_;
        aspect_x_ = other.aspect_x_;
        aspect_y_ = other.aspect_y_;
        color_space_ = other.color_space_;
    }

private:
    int32_t width_ = 0;
    int32_t height_ = 0;
    int32_t aspect_x_ = 0;
    int32_t aspect_y_ = 0;
    int32_t color_space_ = kBgra;
};

class CompressedFrame : public DataObject<CompressedFrame, IKIVCompressedVideoFrame> {
public:
    int32_t PictureType() const override { return picture_type_; }
    void SetPictureType(int32_t value) override { picture_type_ = value; }
    int32_t DecodeLead() const override { return decode_lead_; }
    void SetDecodeLead(int32_t value) override { decode_lead_ = value; }

    void CopyFrom(const CompressedFrame& other)
    {
        DataObject::CopyFrom(other);
        picture_type_ = other.picture_type_;
        decode_lead_ = other.decode_lead_;
    }

private:
    int32_t picture_type_ = 0;
    int32_t decode_lead_ = 0;
};

// A header that passes has a block_align above 0, so dividing by it is possible, and its extra
// bytes end within the data. Two channels of 16 bits need a block_align of 4.
bool HoldsTogether(const WaveHeader& header, int32_t data_size)
{
    return header.channels > 0 && header.sample_rate > 0 && header.bits_per_sample >= 8 &&
        header.block_align == header.channels * (header.bits_per_sample / 8) &&
        int64_t(sizeof header) + header.extra <= data_size;
}

class AudioData : public DataObject<AudioData, IKIVAudioData> {
public:
    WaveHeader Header() const override
    {
        WaveHeader header;
        // Too little data gives an empty header; zero channels is the sign of an invalid one that
        // the callers test for.
        if (DataSize() < int32_t(sizeof header))
            return {};
        std::memcpy(&header, Data(), sizeof header);
        return HoldsTogether(header, DataSize()) ? header : WaveHeader();
    }

    int32_t SampleCount() const override
    {
        WaveHeader const header = Header();
        if (header.channels == 0)
            return 0;
        // An incomplete last sample is left out: 403 bytes at 4 for each sample count as 100.
        return (DataSize() - int32_t(sizeof header) - header.extra) / header.block_align;
    }
};

class AudioBuffer : public com::Object<IKIVAudioBuffer> {
public:
    HRESULT Append(IKIVAudioData* block) override
    {
        if (!block)
            return E_POINTER;
        WaveHeader const header = block->Header();
        // Silence may come before the format is known, so only its length is noted. Its time stamp
        // still counts as the start.
        if (header.channels == 0) {
            TakeOverTime(block->TimeStamp());
            silence_ms_ += std::max(0.0, block->Duration());
            return S_OK;
        }
        // Checked before anything is changed, so a refused block leaves the buffer as it was. The
        // format stays fixed even when the buffer has run empty, until Clear().
        if (format_.channels != 0 && !SameSamples(format_, header))
            return E_INVALIDARG;

        TakeOverTime(block->TimeStamp());
        // The format has to be set before the silence is settled, because that needs the sample
        // rate. The silence in turn must be written before the new samples to keep the order of
        // time. Extra header bytes are not stored, hence the 0.
        format_ = header;
        format_.extra = 0;
        SettleSilence();
        const uint8_t* const samples = block->Samples();
        bytes_.insert(bytes_.end(), samples, samples + int64_t(block->SampleCount()) * header.block_align);
        return S_OK;
    }

    int32_t SampleCount() const override
    {
        if (format_.channels == 0)
            return 0;
        // Silence still pending is included, although no bytes exist for it yet.
        return static_cast<int32_t>((bytes_.size() - taken_) / format_.block_align) + SilentSamples();
    }

    double StartTime() const override { return SampleCount() > 0 && start_ != kNoTime ? start_ : -1; }

    ComPtr<IKIVAudioData> Take(int32_t samples) override
    {
        if (samples <= 0 || samples > SampleCount())
            return nullptr;
        // Turns pending silence into bytes, so that the samples counted above can really be
        // copied. The count stays the same.
        SettleSilence();
        auto block = MakeAudio(format_.sample_rate, format_.channels, format_.bits_per_sample, samples);
        if (!block)
            return nullptr;
        size_t const size = size_t(samples) * format_.block_align;
        std::memcpy(block->WritableSamples(), bytes_.data() + taken_, size);
        taken_ += size;
        // The block gets the time of its first sample, then the start moves on by its length: 480
        // samples at 48000 per second are 10 ms. An unknown start stays unknown.
        block->SetTimeStamp(start_);
        if (start_ != kNoTime)
            start_ += block->Duration();

        // The rest is moved to the front only when at least half is taken, so each byte is moved once on average.
        if (taken_ * 2 >= bytes_.size()) {
            bytes_.erase(bytes_.begin(), bytes_.begin() + taken_);
            taken_ = 0;
        }
        return block;
    }

    void Clear() override
    {
        bytes_.clear();
        taken_ = 0;
        format_ = {};
        silence_ms_ = 0;
        start_ = kNoTime;
    }

private:
    // PCM of more than two channels may have a tag of its own.
    static bool SameSamples(const WaveHeader& a, const WaveHeader& b)
    {
        return a.channels == b.channels && a.sample_rate == b.sample_rate && a.bits_per_sample == b.bits_per_sample;
    }

    // Only the first time stamp is used; later times follow from the number of samples.
    void TakeOverTime(double stamp)
    {
        if (start_ == kNoTime)
            start_ = stamp;
    }

    // Durations are added up before rounding, so fractions are not lost block by block. Two
    // silences of 2.5 ms at 44100 make 220.5 samples, rounded to 221, where each alone would give
    // 110.
    int32_t SilentSamples() const { return static_cast<int32_t>(silence_ms_ * format_.sample_rate / 1000 + 0.5); }

    // Silence is kept as a duration until the format is known and samples follow.
    void SettleSilence()
    {
        int32_t const samples = SilentSamples();
        silence_ms_ = 0;
        // Samples of 8 bits are unsigned and have their middle at 0x80; for the others silence is
        // 0.
        bytes_.resize(bytes_.size() + size_t(samples) * format_.block_align, format_.bits_per_sample == 8 ? 0x80 : 0);
    }

    // Zero channels mean that no samples have arrived since the start or the last Clear().
    WaveHeader format_;
    std::vector<uint8_t> bytes_;
    // Where the bytes not yet taken begin; those before it wait to be erased.
    size_t taken_ = 0;
    double silence_ms_ = 0;
    double start_ = kNoTime;
};

}

ComPtr<IKIVUncompressedVideoFrame> MakeFrame(int32_t width, int32_t height, int32_t aspect_x, int32_t aspect_y)
{
    auto frame = com::Make<UncompressedFrame>();
    frame->SetWidth(width);
    frame->SetHeight(height);
    frame->SetAspectRatioX(aspect_x);
    frame->SetAspectRatioY(aspect_y);
    // The sides are set by now, as -1 derives the size from them. Sides out of range give null,
    // while a lack of memory throws.
    HRESULT const allocated = frame->Allocate(-1);
    if (allocated == E_OUTOFMEMORY)
        throw std::bad_alloc();
    return Succeeded(allocated) ? frame : nullptr;
}

const uint8_t* Row(const IKIVUncompressedVideoFrame& frame, int32_t y)
{
    // In a bottom-up frame the top row lies last: with a height of 480, row 0 is found at 479.
    int32_t const row = frame.ColorSpace() == kBgraBottomUp ? frame.Height() - 1 - y : y;
    return frame.Data() + int64_t(row) * frame.Stride();
}

int32_t WholeSamples(int32_t sample_rate, double ms)
{
    // Rounds down, but the small addition makes up for inexact durations: 9.9999999 ms at 44100
    // still gives 441 samples, not 440. Negative times give 0.
    return static_cast<int32_t>(std::clamp(sample_rate * ms / 1000 + 1e-4, 0.0, double(INT32_MAX)));
}

int64_t SampleAt(int32_t sample_rate, double ms)
{
    // Rounds to the nearest sample, unlike WholeSamples: 0.99 ms at 44100 is 43.659 samples, so 44
    // here and 43 there.
    return std::llround(ms * sample_rate / 1000);
}

ComPtr<IKIVAudioData> MakeAudio(int32_t sample_rate, int32_t channels, int32_t bits, int32_t samples)
{
    // These limits keep block_align within 16 bits, at most 255 * 8 = 2040, and above 0.
    if (sample_rate <= 0 || channels <= 0 || channels > 255 || bits < 8 || bits > 64 || samples < 0)
        return nullptr;
    WaveHeader header;
    header.channels = static_cast<uint16_t>(channels);
    header.sample_rate = sample_rate;
    header.block_align = static_cast<uint16_t>(channels * (bits / 8));
    header.bytes_per_second = sample_rate * header.block_align;
    header.bits_per_sample = static_cast<uint16_t>(bits);

    int64_t const size = int64_t(samples) * header.block_align;
    // The header shares the buffer with the samples, so its size is taken off the limit.
    if (size > kLargestBuffer - int64_t(sizeof header))
        return nullptr;
    auto data = com::Make<AudioData>();
    if (Failed(data->Allocate(static_cast<int32_t>(size + sizeof header))))
        throw std::bad_alloc();
    std::memcpy(data->Buffer(), &header, sizeof header);
    // The samples start as silence, so a caller who fills just a part leaves no noise in the rest.
    std::memset(data->Buffer() + sizeof header, bits == 8 ? 0x80 : 0, size);
    data->SetDuration(samples * 1000.0 / sample_rate);
    return data;
}

std::vector<com::ServedClass> DataClasses()
{
    // The classes are in an unnamed namespace; this list offers them to the outside under their
    // class ids.
    return {
        com::Serve<UncompressedFrame>(CKIVUncompressedVideoFrame::Clsid, "CKIVUncompressedVideoFrame"),
        com::Serve<CompressedFrame>(CKIVCompressedVideoFrame::Clsid, "CKIVCompressedVideoFrame"),
        com::Serve<AudioData>(CKIVAudioData::Clsid, "CKIVAudioData"),
        com::Serve<AudioBuffer>(CKIVAudioBuffer::Clsid, "CKIVAudioBuffer"),
    };
}

}
