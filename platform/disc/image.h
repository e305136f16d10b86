#pragma once

#include "compilation.h"

#include "platform/base/process.h"
#include "platform/base/threads.h"

namespace disc {

inline constexpr int32_t kSectorSize = 2048;

// The image of a disc with a compilation on it. It is never stored: it is made again whenever somebody reads it.
class Image {
public:
    // A DVD-Video disc gets its files in the order and with the gaps that players rely on.
    Image(const Compilation& compilation, bool dvd_video, const std::string& label);

    // 0 when no image can be made; Complaint then says why.
    int32_t Sectors();
    const std::string& Complaint() const { return complaint_; }

    // The program that writes the image to its output.
    std::vector<std::string> Command() const { return Command({}); }

private:
    std::vector<std::string> Command(std::vector<std::string> more) const;

    // Holds the disc's folders, and in them links to the files under the names they get on the disc.
    base::TempFolder content_;
    std::vector<std::string> options_;
    bool complete_;
    std::string complaint_;
};

// Reads an image once, from its first sector to its last, and remembers what it was. It reads ahead, so that a drive
// need not wait.
class ImageReader {
public:
    static constexpr size_t kBlockSize = 32 * kSectorSize;

    ImageReader(const Image& image, int32_t sectors);
    ~ImageReader() { Stop(); }

    // Reading fails from this sector on.
    void FailAt(int32_t sector) { failing_sector_ = sector; }

    int32_t Sectors() const { return sectors_; }
    // As read(2); only the last call gives less than was asked for.
    int Read(unsigned char* buffer, int size);
    // Nobody reads on.
    void Stop();
    // The image came to its end, and all files were as they had been.
    bool Complete();
    // It ended early.
    bool BrokeOff() const { return at_end_ && given_ < int64_t(sectors_) * kSectorSize; }
    // The file that is being read now, or empty.
    std::string File() const;

    // Says whether a block is what was read, the first being 0.
    bool Matches(size_t number, std::string_view block) const;

private:
    void ReadAhead();
    std::string ReadBlock();

    int32_t const sectors_;
    int32_t failing_sector_ = INT32_MAX;
    base::Process program_;
    base::BlockingQueue<std::string> ahead_{128};

    std::string block_;
    size_t used_ = 0; // of the block
    bool at_end_ = false;
    int64_t given_ = 0;
    std::vector<size_t> checksums_;

    std::jthread thread_;
};

}
