#pragma once

#include "compilation.h"
#include "contents.h"

#include "platform/base/process.h"
#include "platform/base/threads.h"

#include <atomic>
#include <deque>

namespace disc {

// The image of a disc with a compilation on it. It is never stored: it is made again whenever somebody reads it.
class Image {
public:
    // Throws when there is no room for temporary files. A DVD-Video disc gets its films in the order and with the gaps
    // that players rely on.
    Image(Compilation compilation, bool dvd_video, const std::string& label);

    const Compilation& Content() const { return compilation_; }
    const std::string& Label() const { return label_; } // as far as it fits
    // The program that writes the image to its output, and a file for what it has to say.
    std::vector<std::string> Command() const;
    base::Path MessageFile() const { return folder_.Location() / "messages"; }

    // How many files and folders it has.
    size_t Entries() const { return entries_; }
    // What is wrong with the files of a DVD-Video disc; genisoimage overlooks most of it, and has no clear words for
    // the rest.
    const std::vector<std::string>& Faults() const { return faults_; }
    // A complaint when the files of a DVD-Video disc lie elsewhere than its tables say, where players look for them.
    std::string Misplacement(const Contents& contents) const;
    // A complaint about a file that is not what it was when the image was made; empty when there is none.
    std::string Change() const;

private:
    base::Path Links() const { return folder_.Location() / "disc"; }

    Compilation const compilation_;
    std::string const label_;
    // As they were when the image was made.
    struct Version {
        std::uintmax_t size = 0;
        std::filesystem::file_time_type changed;
        bool operator==(const Version&) const = default;
    };
    static Version VersionOf(const Compilation::Item& item);
    std::vector<Version> versions_;

    // Holds the disc's folders, and in them links to the files under the names they get on the disc.
    base::TempFolder folder_;
    std::vector<std::string> options_;
    size_t entries_ = 0;
    std::vector<std::string> faults_;
    std::map<std::string, uint64_t> places_; // as the tables say
};

// Reads an image once, from its first sector to its last, and remembers what it was. It reads ahead, so that a drive
// need not wait.
class ImageReader {
public:
    static constexpr size_t kBlockSize = 32 * kSectorSize;

    // Returns when the image has begun, with all its files found.
    explicit ImageReader(const Image& image);
    ~ImageReader() { Stop(); }

    // Reading fails from this sector on.
    void FailAt(int32_t sector) { failing_sector_ = sector; }

    // 0 when no image can be made.
    int32_t Sectors() const { return sectors_; }
    // Why there is no image, or none with all files; empty when all is well.
    std::string Complaint() const;
    // As read(2); only the last call gives less than was asked for.
    int Read(unsigned char* buffer, int size);
    // To its last sector.
    bool WasRead() const { return given_ == int64_t(sectors_) * kSectorSize; }
    // Nobody reads on.
    void Stop();
    // The image came to its end, and all files are as they were.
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
    void NextBlock();
    // Bytes that were not given yet; less of them when the image ends there.
    std::string LookAhead(uint64_t place, size_t size);

    const Image& image_;
    int32_t sectors_ = 0;
    int32_t failing_sector_ = INT32_MAX;
    base::Process program_;
    base::BlockingQueue<std::string> ahead_{128};

    std::deque<std::string> begun_; // blocks that were looked at
    bool is_whole_ = false; // as its list of files says
    std::string misplacement_;
    std::string block_;
    size_t used_ = 0; // of the block
    bool at_end_ = false;
    std::atomic<int64_t> given_ = 0;
    std::vector<size_t> checksums_;

    std::jthread thread_;
};

}
