#pragma once
// What both kinds of drives do through libburn. An address is that of a burner, or "stdio:" and the path of a file.

#include "drive.h"

#include <libburn/libburn.h>
#include <sys/types.h> // libburn uses its types

namespace disc {

using namespace burn; // whose names all begin with that

void StartLibrary();
// What the library has had to complain of since the last call, and what was added to it.
std::vector<std::string> LibraryMessages();
// With the system's number of the error.
void AddMessage(std::string text, int system_error);

// Has a drive while it lives, to itself unless the disc is mounted and shall stay so.
class GrabbedDrive {
public:
    explicit GrabbedDrive(std::string address, bool mounted = false);
    ~GrabbedDrive();
    GrabbedDrive(const GrabbedDrive&) = delete;

    explicit operator bool() const { return grabbed_; }
    burn_drive* Get() const { return info_->drive; }

    // Reads sectors as far as they can be read.
    std::string Read(int32_t first_sector, size_t bytes) const;
    // The disc comes out when the drive is given back.
    void EjectAtEnd() { eject_ = true; }

private:
    burn_drive_info* info_ = nullptr;
    bool const mounted_;
    bool grabbed_;
    bool eject_ = false;
};

// The kind of disc as drives number it.
int ProfileOf(burn_drive* drive);
inline constexpr int kSequentialDvdRw = 0x14;

// Until the drive has ended what it was told to do.
void WaitUntilIdle(burn_drive* drive);

int32_t WriteImage(const GrabbedDrive& drive, ImageReader& image, const WriteOptions& options, Progress& progress);
int32_t CompareImage(const GrabbedDrive& drive, const ImageReader& image, Progress& progress);

}
