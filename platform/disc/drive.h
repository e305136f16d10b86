#pragma once
// A drive and the disc in it. All calls but those for its name may take long, and come one at a time.

#include "image.h"

#include "platform/disc/api/data_writer.h"

#include <atomic>

namespace disc {

struct Disc {
    int32_t type = kNoDisc;
    int32_t state = kDiscStateUnknown;
    int32_t sectors = 0; // of the whole disc; 0 when it does not tell
    std::vector<int32_t> speeds = {}; // at which it can be written, in KB/s, the slowest first
    std::string id = {}; // tells it from other used discs
    std::string mark = {}; // the drive's while it was read; empty when that changes with reading
    int32_t error = kWriterDone; // why it could not be read
};

inline bool IsEmpty(const Disc& disc)
{
    return disc.state == kDiscEmpty || disc.state == kDiscFormattable;
}

// What others may know of an operation while it runs, and how they stop it.
class Progress {
public:
    std::atomic<int32_t> phase = kNoPhase;
    std::atomic<int32_t> sectors = 0;
    std::atomic<bool> cancelled = false;

    // The one that is being written.
    void SetFile(std::string file)
    {
        std::lock_guard lock(mutex_);
        file_ = std::move(file);
    }
    std::string File() const
    {
        std::lock_guard lock(mutex_);
        return file_;
    }

private:
    mutable std::mutex mutex_;
    std::string file_;
};

struct WriteOptions {
    int32_t speed = 0; // KB/s; 0 for the drive's choice
    bool leave_open = false;
};

// Calls that answer a number give one of the errors, kWriterDone when they succeeded.
class Drive {
public:
    explicit Drive(char letter) : letter_(letter) { }
    virtual ~Drive() = default;

    // The same whatever becomes of other drives, for people start on one by its letter.
    char Letter() const { return letter_; }
    virtual std::string Vendor() const = 0;
    virtual std::string Model() const = 0;

    // Another text as soon as another disc can be read or none is left; found without disturbing the drive.
    virtual std::string Mark() = 0;
    virtual Disc ReadDisc() = 0;

    // Unmounts the disc and has the drive to itself until it is released or the disc ejected. The three calls below
    // need that.
    virtual int32_t Claim() { return kWriterDone; }
    virtual void Release() { }
    virtual int32_t Write(ImageReader& image, const WriteOptions& options, Progress& progress) = 0;
    // Compares the disc with the image that was written.
    virtual int32_t Verify(const ImageReader& image, Progress& progress) = 0;
    virtual int32_t Erase(bool fast) = 0;

    virtual int32_t Eject() = 0;

private:
    char const letter_;
};

using Drives = std::vector<std::shared_ptr<Drive>>;

// The files of DISC_IMAGES, and the burners of this machine. Their letters count from this one on; that of a burner
// which has gone is given to no other.
Drives ImageDrives(char first_letter);
Drives Burners(char first_letter);

}
