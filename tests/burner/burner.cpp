/*
 * Emulates optical drives inside the process under test. It defines open, stat and ioctl itself,
 * so that paths beginning with /dev/sr lead to emulated burners and other calls go on to the C
 * library. Burners enter themselves in a table by number; their openings refer to a memory file,
 * by whose device and inode ioctl finds the burner again. SCSI commands go to Execute, which first
 * lets Answer describe drive and disc and otherwise changes tray, state or content. The hooks take
 * the mutex before they touch a burner, and the methods they call count on that.
 */
#include "burner.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdarg>
#include <cstring>
#include <dlfcn.h>
#include <fcntl.h>
#include <linux/cdrom.h>
#include <mutex>
#include <scsi/scsi.h>
#include <scsi/sg.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

constexpr int kSectorSize = 2048;
constexpr std::array kSpeeds{5540, 2770}; // in KB/s

// What a drive answers when it refuses a command.
constexpr int kNotReady = 2, kMediumError = 3, kIllegalRequest = 5;

// For the burners and all that they hold.
std::mutex mutex;
std::array<EmulatedBurner*, 2> plugged_in;

// Numbers go over the wire with their highest byte first.
std::string Bytes(uint32_t value, int size)
{
    std::string bytes;
    // For 2048 in two bytes the shifts are 8 and then 0, which gives the bytes 8 and 0.
    while (size-- > 0)
        bytes += char(value >> 8 * size);
    return bytes;
}
uint32_t NumberIn(const unsigned char* bytes, int size)
{
    uint32_t value = 0;
    while (size-- > 0)
        value = value << 8 | *bytes++;
    return value;
}

std::string Feature(int code, bool current, const std::string& data)
{
    // The length of the data has a single byte, so no feature may carry more than 255.
    return Bytes(code, 2) + char(current) + char(data.size()) + data;
}

}

// The memory file stays empty, as the disc lives in content_; it only gives the drive an inode of
// its own. A number beyond the table makes at throw.
EmulatedBurner::EmulatedBurner(int number) : number_(number), device_(memfd_create("burner", MFD_CLOEXEC))
{
    std::lock_guard lock(mutex);
    plugged_in.at(number) = this;
}

EmulatedBurner::~EmulatedBurner()
{
    std::lock_guard lock(mutex);
    plugged_in[number_] = nullptr;
    close(device_);
}

void EmulatedBurner::PutIn(Kind kind, const std::string& content, int capacity)
{
    std::lock_guard lock(mutex);
    kind_ = kind;
    capacity_ = capacity;
    content_ = content;
    // Content makes the disc closed, so one that is not overwritable takes no writes unless BLANK
    // clears it first.
    state_ = content.empty() ? kBlank : kClosed;
    erased_quickly_ = false;
    tray_open_ = false;
}

std::string EmulatedBurner::Content() const
{
    std::lock_guard lock(mutex);
    return content_;
}

void EmulatedBurner::Mount(const std::string& file)
{
    std::lock_guard lock(mutex);
    mount_ = file;
}

bool EmulatedBurner::IsMounted() const
{
    return access(mount_.c_str(), F_OK) == 0;
}

// Everybody gets an opening of his own, so that the system keeps account of who has the drive to himself.
int EmulatedBurner::Open(int flags) const
{
    if (forbidden) {
        errno = EACCES;
        return -1;
    }
    // A lock by flock belongs to one opening, so openings through /proc compete for it, where
    // duplicated descriptors would share it. This call passes through the open defined below,
    // which takes no mutex for such a path; otherwise it would wait for itself.
    int const file = open(("/proc/self/fd/" + std::to_string(device_)).c_str(), flags & (O_ACCMODE | O_CLOEXEC));
    // The lock lasts as long as the opening, so closing the file is enough to give the drive back.
    // An opening without O_EXCL takes no lock and succeeds beside an exclusive one.
    if (flags & O_EXCL && (IsMounted() || flock(file, LOCK_EX | LOCK_NB) != 0)) {
        close(file);
        // Set after close, which may change errno itself.
        errno = EBUSY;
        return -1;
    }
    return file;
}

bool EmulatedBurner::IsOpenAs(int file) const
{
    struct stat own, other;
    return fstat(device_, &own) == 0 && fstat(file, &other) == 0 && own.st_dev == other.st_dev &&
        own.st_ino == other.st_ino;
}

int EmulatedBurner::Control(unsigned long request, void* argument)
{
    switch (request) {
    case CDROM_DRIVE_STATUS:
        return tray_open_ ? CDS_TRAY_OPEN : CDS_DISC_OK;
    case CDROM_LOCKDOOR:
        return 0;
    case SCSI_IOCTL_GET_IDLUN:
    case SCSI_IOCTL_GET_BUS_NUMBER:
        *static_cast<int*>(argument) = number_;
        return 0;
    case CDROMEJECT:
        tray_open_ = true;
        return 0;
    case SG_IO: {
        auto& io = *static_cast<sg_io_hdr_t*>(argument);
        Sense const sense = Execute(io.cmdp, static_cast<unsigned char*>(io.dxferp), io.dxfer_len);
        // A refused command is still a successful ioctl: it returns 0, and the caller learns of
        // the refusal from the status fields and the sense data.
        bool const refused = sense.key != 0;
        if (refused && io.sbp) {
            // Sense data in fixed format: the key is at byte 2, the code and qualifier at 12 and
            // 13. Byte 7 says that 10 more bytes follow the first 8, which makes 18.
            unsigned char const text[18] = {
                0x70, 0, sense.key, 0, 0, 0, 0, 10, 0, 0, 0, 0, sense.code, sense.qualifier};
            io.sb_len_wr = std::min<int>(io.mx_sb_len, sizeof text);
            memcpy(io.sbp, text, io.sb_len_wr);
        }
        io.status = io.masked_status = refused ? 2 : 0;
        io.driver_status = refused ? 8 : 0;
        io.host_status = io.resid = 0;
        io.info = refused;
        return 0;
    }
    }
    errno = ENOTTY;
    return -1;
}

EmulatedBurner::Sense EmulatedBurner::Execute(const unsigned char* command, unsigned char* data, size_t size)
{
    // An empty answer is not yet a refusal. With the tray open, Answer says nothing about the
    // disc, and the command falls through to the not-ready answer below.
    std::string const answer = Answer(command);
    if (!answer.empty()) {
        memcpy(data, answer.data(), std::min(size, answer.size()));
        return {};
    }
    if (command[0] == 0x1B) { // START STOP UNIT, which also moves the tray
        // The lowest bit starts the disc and the next one moves the tray: 2 opens it and 0 only
        // stops the disc, which is counted. With 1 or 3 the tray ends up closed.
        int const action = command[4] & 3;
        spin_downs += action == 0;
        if (action != 0)
            tray_open_ = action == 2;
        return {};
    }
    if (tray_open_)
        return {kNotReady, 0x3A, 2};
    if (unreadable)
        return {kNotReady, 0x30, 0};
    switch (command[0]) {
    case 0x00: // TEST UNIT READY
    case 0x1E: // PREVENT ALLOW MEDIUM REMOVAL
    case 0xB6: // SET STREAMING
        return {};
    case 0x28: { // READ
        size_t const place = size_t(NumberIn(command + 2, 4)) * kSectorSize;
        // Sectors past the content read as zeros instead of failing.
        memset(data, 0, size);
        if (place < content_.size())
            memcpy(data, content_.data() + place, std::min(size, content_.size() - place));
        return {};
    }
    case 0x2A: // WRITE
        return Write(NumberIn(command + 2, 4), data, size);
    case 0x35: // SYNCHRONIZE CACHE
        // A disc written at once closes when all sectors reserved for it have arrived: with 1000
        // announced, a flush after 999 leaves it open and one after 1000 closes it.
        if (!IsOverwritable() && at_once_ && int(content_.size() / kSectorSize) >= announced_)
            state_ = kClosed;
        return {};
    case 0x53: // RESERVE TRACK
        announced_ = NumberIn(command + 5, 4);
        return {};
    case 0x55: // MODE SELECT
        // The mode page follows a header of eight bytes, and the low half of its third byte is the
        // write type, where 2 means session at once.
        at_once_ = (data[10] & 15) == 2;
        return {};
    case 0x5B: // CLOSE TRACK SESSION
        return {};
    case 0xA1: // BLANK
        if (kind_ != DvdRw)
            return {kIllegalRequest, 0x30, 0};
        content_.clear();
        state_ = kBlank;
        // Remembers minimal blanking, after which Write accepts only writing at once.
        erased_quickly_ = command[1] & 1;
        return {};
    }
    return {kIllegalRequest, 0x20, 0};
}

EmulatedBurner::Sense EmulatedBurner::Write(int first, const unsigned char* data, size_t size)
{
    int const next = content_.size() / kSectorSize;
    // Such a disc grows only at its end, so a write has to begin at the first unused sector. With
    // three sectors written, only sector 3 is accepted.
    if (!IsOverwritable() && (state_ == kClosed || first != next))
        return {kIllegalRequest, 0x21, 2};
    if (!at_once_ && erased_quickly_)
        return {kIllegalRequest, 0x64, 0};
    int const end = first + size / kSectorSize;
    // A write that touches the bad sector is refused as a whole, before any of it reaches the
    // content.
    if (bad_sector >= first && bad_sector < end)
        return {kMediumError, 0x0C, 0};
    // Overwriting must not shorten the disc: with 10 sectors in use, writing 4 from sector 3
    // leaves 10, and writing 4 from sector 8 makes 12.
    content_.resize(std::max(next, end) * size_t(kSectorSize));
    memcpy(content_.data() + first * size_t(kSectorSize), data, size);
    state_ = IsOverwritable() ? kClosed : kOpen;
    return {};
}

// What the drive tells of itself and its disc; nothing for other commands.
std::string EmulatedBurner::Answer(const unsigned char* command) const
{
    int const used = content_.size() / kSectorSize;
    switch (command[0]) {
    case 0x12: // INQUIRY
        // Vendor, product and revision fill 8, 16 and 4 characters, with the burner's number
        // inside the product. Together with the 8 bytes before them that makes 36, of which 0x1F =
        // 31 follow the fifth byte, so the padding has to stay exact.
        return "\x05\x80\x05\x32\x1F" + std::string(3, '\0') + "Sample  Burner " + std::to_string(number_) +
            "        1.00";
    case 0x46: { // GET CONFIGURATION
        std::string profiles;
        for (int profile : {DvdR, DvdRw, DvdPlusRw})
            profiles += Bytes(profile, 2) + char(profile == kind_) + '\0';
        // With promises_too_much the drive reports incremental writing as current even on a
        // quickly erased disc, although Write refuses it there.
        std::string const features = Feature(0, true, profiles) +
            Feature(0x21, !IsOverwritable() && (!erased_quickly_ || promises_too_much),
                Bytes(0x00010001, 4) + Bytes(0x10000000, 4)) + // incremental writing
            Feature(0x2A, IsOverwritable(), Bytes(0x01000000, 4)) + // DVD+RW
            Feature(0x2F, !IsOverwritable(), Bytes(0x42000000, 4)); // DVD-R and DVD-RW
        // The length leaves out its own four bytes but counts the four that follow it, which hold
        // the current profile, or zero with the tray open.
        return Bytes(features.size() + 4, 4) + Bytes(tray_open_ ? 0 : kind_, 4) + features;
    }
    case 0x5A: { // MODE SENSE
        std::string page = Bytes((command[2] & 63) << 8 | 50, 2) + std::string(50, '\0');
        // Other pages come back with nothing but zeros after their two leading bytes.
        if (page[0] == 0x2A) {
            page.replace(2, 2, "\x3F\x37"); // reads and writes all kinds
            page[31] = kSpeeds.size();
            // The speed entries begin at byte 32 with four bytes each and hold the speed in their
            // last two, hence 34 for the first and 38 for the second.
            for (size_t i = 0; i < kSpeeds.size(); i++)
                page.replace(34 + 4 * i, 2, Bytes(kSpeeds[i], 2));
        }
        return Bytes(page.size() + 6, 2) + std::string(6, '\0') + page;
    }
    }
    if (tray_open_)
        return {};
    switch (command[0]) {
    case 0x43: { // READ TOC, which is only asked how much a CD holds
        if (kind_ != CdRw || (command[2] & 15) != 4)
            return {};
        // Times on a CD count from 150 sectors before the first one, at 75 sectors a second. A
        // capacity of 333000 gives 333150, which is 74 minutes, 2 seconds and 0 sectors.
        int const end = capacity_ + 150;
        return Bytes(26, 2) + std::string(10, '\0') + char(end / 75 / 60) + char(end / 75 % 60) + char(end % 75) +
            std::string(13, '\0');
    }
    case 0x23: // READ FORMAT CAPACITIES
        return Bytes(16, 4) + Bytes(capacity_, 4) + Bytes(0x02000800, 4) + Bytes(capacity_, 4) + Bytes(0x26 << 26, 4);
    case 0x25: // READ CAPACITY
        // The command asks for the number of the last sector, not for how many there are. An
        // overwritable disc reports its full capacity however little was written.
        return Bytes((IsOverwritable() ? capacity_ : used) - 1, 4) + Bytes(kSectorSize, 4);
    case 0x51: { // READ DISC INFORMATION
        // An open disc shows a second track, the one still to be written. Its last session counts
        // as complete only when the disc is closed.
        int const tracks = state_ == kOpen ? 2 : 1;
        int const last_session = state_ == kClosed ? 3 : 0;
        return Bytes(32, 2) + char((kind_ != DvdR) << 4 | last_session << 2 | state_) + '\x01' + char(tracks) +
            char(tracks) + char(tracks) + char(0x20 | (IsOverwritable() ? 3 : 0)) + std::string(26, '\0');
    }
    case 0x52: { // READ TRACK INFORMATION
        // A track number above 1 asks for the unwritten rest: with 100 sectors used it starts at
        // sector 100 and has capacity_ - 100 sectors free.
        bool const blank = state_ == kBlank || command[5] > 1;
        int const start = command[5] > 1 ? used : 0;
        int const next = state_ == kClosed ? 0 : used;
        return Bytes(34, 2) + char(command[5]) + char(command[5]) + std::string(1, '\0') + '\x04' +
            char(blank ? 0x41 : 1) + char(state_ == kClosed ? 0 : 1) + Bytes(start, 4) + Bytes(next, 4) +
            Bytes(blank ? capacity_ - used : 0, 4) + Bytes(16, 4) + Bytes(blank ? capacity_ - start : used, 4) +
            std::string(8, '\0');
    }
    case 0x5C: // READ BUFFER CAPACITY
        return Bytes(10, 4) + Bytes(1 << 20, 4) + Bytes(1 << 20, 4);
    }
    return {};
}

// What programs call. All but the burners is left to the system.

namespace {

constexpr std::string_view kDevice = "/dev/sr";
constexpr std::string_view kMountTable = "/proc/self/mounts";

bool IsBurner(std::string_view path)
{
    return path.starts_with(kDevice);
}

// Without one errno says so.
EmulatedBurner* FindBurner(std::string_view path)
{
    // A character below '0' wraps round to a huge number, so the one comparison with the table's
    // size turns it away as well. The length check refuses longer names such as /dev/sr10.
    size_t const number = path[kDevice.size()] - '0';
    errno = ENOENT;
    return number < plugged_in.size() && path.size() == kDevice.size() + 1 ? plugged_in[number] : nullptr;
}

// Only discs stand in it.
int OpenMountTable()
{
    int const table = memfd_create("mounts", MFD_CLOEXEC);
    std::lock_guard lock(mutex);
    for (size_t i = 0; i < plugged_in.size(); i++) {
        if (plugged_in[i] && plugged_in[i]->IsMounted())
            dprintf(table, "%s%zu /media/disc iso9660 ro 0 0\n", kDevice.data(), i);
    }
    // Rewound so that the reader begins at the first line. The table is a snapshot: a later mount
    // shows only after opening it again.
    lseek(table, 0, SEEK_SET);
    return table;
}

int OpenBurner(const char* path, int flags)
{
    std::lock_guard lock(mutex);
    EmulatedBurner* const burner = FindBurner(path);
    return burner ? burner->Open(flags) : -1;
}

int DescribeBurner(const char* path, struct stat& status)
{
    std::lock_guard lock(mutex);
    status = {};
    // A block device for owner and group; the other fields stay zero.
    status.st_mode = S_IFBLK | 0660;
    return FindBurner(path) ? 0 : -1;
}

}

// RTLD_NEXT finds the next definition after this one, where a plain call would come back here
// without end.
#define REAL(function) reinterpret_cast<decltype(&function)>(dlsym(RTLD_NEXT, #function))

extern "C" {

// The mode is passed only when the flags can create a file, and reading an argument that was not
// passed is undefined.
#define OPEN(function)                                                                                                 \
    int function(const char* path, int flags, ...)                                                                     \
    {                                                                                                                  \
        va_list more;                                                                                                  \
        va_start(more, flags);                                                                                         \
        mode_t const mode = flags & (O_CREAT | __O_TMPFILE) ? va_arg(more, mode_t) : 0;                                \
        va_end(more);                                                                                                  \
        return IsBurner(path)     ? OpenBurner(path, flags)                                                            \
            : path == kMountTable ? OpenMountTable()                                                                   \
                                  : REAL(function)(path, flags, mode);                                                 \
    }
// Programs built for 64-bit file offsets call open64, and those built with _FORTIFY_SOURCE may
// call __open_2.
OPEN(open)
OPEN(open64)
OPEN(__open_2)

int stat(const char* path, struct stat* status) noexcept
{
    return IsBurner(path) ? DescribeBurner(path, *status) : REAL(stat)(path, status);
}

// Libraries that were built before glibc 2.33 call this one.
int __xstat(int version, const char* path, struct stat* status) noexcept
{
    return IsBurner(path) ? DescribeBurner(path, *status) : REAL(__xstat)(version, path, status);
}

int ioctl(int file, unsigned long request, ...) noexcept
{
    va_list more;
    va_start(more, request);
    void* const argument = va_arg(more, void*);
    va_end(more);
    std::unique_lock lock(mutex);
    for (EmulatedBurner* const burner : plugged_in) {
        // The command runs under the mutex, so commands from several threads are carried out one
        // after another, even for different burners.
        if (burner && burner->IsOpenAs(file))
            return burner->Control(request, argument);
    }
    // Released first, as the real call may block for long and would keep other threads from the
    // burners.
    lock.unlock();
    return REAL(ioctl)(file, request, argument);
}
}
