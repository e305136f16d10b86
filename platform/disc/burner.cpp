// The burners of this machine.

#include "burning.h"

#include "platform/base/files.h"
#include "platform/base/numbers.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <linux/cdrom.h>
#include <optional>
#include <scsi/sg.h>
#include <sys/ioctl.h>
#include <thread>

namespace disc {
namespace {

// One row for each profile number that MediumIn can recognise. A type may stand in two rows:
// kDvdRw is overwritable at 0x13 but not at kSequentialDvdRw. So whatever depends on how a disc is
// erased or measured must ask the row, not WritableOf.
struct Medium {
    int profile;
    int32_t type;
    int32_t sectors; // of a usual one; some do not tell once they are used
    // Can be written again anywhere, so that the drive takes it for empty whatever it holds.
    bool overwritable = false;
};
// Also the border between one and two layers: DiscIn takes a BD-R or BD-RE with more sectors than
// this for a double one.
constexpr int32_t kBdSectors = 12219392;
constexpr Medium kMedia[] = {
    {0x08, kCdRom, 0},
    {0x09, kCdR, 359844},
    {0x0A, kCdRw, 359844},
    {0x10, kDvdRom, 0},
    {0x11, kDvdR, 2298496},
    {0x12, kDvdRam, 2236704, true},
    {0x13, kDvdRw, 2298496, true},
    {kSequentialDvdRw, kDvdRw, 2298496},
    {0x15, kDvdRDouble, 4171712},
    {0x1A, kDvdPlusRw, 2295104, true},
    {0x1B, kDvdPlusR, 2295104},
    {0x2A, kDvdPlusRwDouble, 4173824, true},
    {0x2B, kDvdPlusRDouble, 4173824},
    {0x40, kBdRom, 0},
    {0x41, kBdR, kBdSectors},
    {0x43, kBdRe, kBdSectors, true},
};

struct Name {
    std::string vendor;
    std::string model;
};

// Asks what a drive answers at any time without being disturbed, even while another program writes. The library would
// ask more.
std::optional<Name> ReadName(const base::Descriptor& device)
{
    unsigned char inquiry[] = {0x12, 0, 0, 0, 36, 0};
    char answer[36] = {};
    sg_io_hdr_t io{};
    io.interface_id = 'S';
    io.cmdp = inquiry;
    io.cmd_len = sizeof inquiry;
    io.dxfer_direction = SG_DXFER_FROM_DEV;
    io.dxferp = answer;
    io.dxfer_len = sizeof answer;
    io.timeout = 10'000;
    // The call can succeed although the drive refused the command, which only `status` tells.
    if (ioctl(device.Number(), SG_IO, &io) != 0 || io.status != 0)
        return std::nullopt;
    auto const text = [&](int place, int size) {
        std::string const padded(answer + place, size);
        // The fields are padded with spaces: "AB" and six spaces give position 1, so 2 characters
        // are kept. With nothing but spaces npos + 1 wraps to 0 and the text is empty.
        return padded.substr(0, padded.find_last_not_of(' ') + 1);
    };
    return Name{text(8, 8), text(16, 16)};
}

const Medium* MediumIn(burn_drive* drive)
{
    auto const found = std::ranges::find(kMedia, ProfileOf(drive), &Medium::profile);
    return found != std::end(kMedia) ? found : nullptr;
}

struct Formats {
    int status = BURN_FORMAT_IS_UNKNOWN;
    int count = 0;
};

// StateOfOverwritable needs only the status, SizeOnceErased only the number of descriptors.
Formats FormatsOf(burn_drive* drive)
{
    Formats formats;
    off_t size = 0;
    unsigned block_size = 0;
    burn_disc_get_formats(drive, &formats.status, &size, &block_size, &formats.count);
    return formats;
}

// What a used disc will hold when it is erased, in sectors; nothing when it does not tell.
std::optional<int32_t> SizeOnceErased(burn_drive* drive)
{
    // The ATIP has to be read before the library can tell the end of a CD. When any of the three
    // conditions fails, the format descriptors are tried instead.
    int start = 0, end = 0; // of a CD
    if (burn_disc_read_atip(drive) > 0 && burn_drive_get_start_end_lba(drive, &start, &end, 0) > 0 && end > 0)
        return end;
    off_t largest = 0;
    // The descriptors come in no order to rely on, so the largest size counts. It is in bytes.
    // Without descriptors it stays 0, and DiscIn falls back on the sectors in kMedia.
    for (int i = FormatsOf(drive).count - 1; i >= 0; i--) {
        int type = 0;
        off_t size = 0;
        unsigned parameter = 0;
        burn_disc_get_format_descr(drive, i, &type, &size, &parameter);
        largest = std::max(largest, size);
    }
    return largest > 0 ? std::optional(static_cast<int32_t>(largest / kSectorSize)) : std::nullopt;
}

// Without what lies at the start of a disc nothing is found on it, whatever the file system.
constexpr size_t kStartSize = 512 * kSectorSize;

// Empty means that the first 512 sectors are all zeros, which is just what EraseDisc writes. Read
// shortens its result to what it got, so a partly unreadable start is unequal to the full length
// of zeros and counts as closed.
int32_t StateOfOverwritable(const GrabbedDrive& drive)
{
    if (FormatsOf(drive.Get()).status == BURN_FORMAT_IS_UNFORMATTED)
        return kDiscFormattable;
    // What cannot be read may be precious.
    return drive.Read(0, kStartSize) == std::string(kStartSize, '\0') ? kDiscEmpty : kDiscClosed;
}

int32_t StateOf(const GrabbedDrive& drive, const Medium& medium)
{
    if (medium.overwritable)
        return StateOfOverwritable(drive);
    switch (burn_disc_get_status(drive.Get())) {
    case BURN_DISC_BLANK:
        return kDiscEmpty;
    case BURN_DISC_APPENDABLE:
        return kDiscOpen;
    case BURN_DISC_FULL:
        return kDiscClosed;
    default:
        return kDiscStateUnknown;
    }
}

std::vector<int32_t> SpeedsOf(const GrabbedDrive& drive)
{
    std::vector<int32_t> speeds;
    burn_speed_descriptor* list = nullptr;
    if (burn_drive_get_speedlist(drive.Get(), &list) <= 0)
        return speeds;
    for (auto* speed = list; speed; speed = speed->next) {
        if (speed->write_speed > 0)
            speeds.push_back(speed->write_speed);
    }
    burn_drive_free_speedlist(&list);
    // unique only drops equal neighbours, so sorting must come first: 2700, 1350, 2700 becomes
    // 1350, 2700, 2700 and then 1350, 2700. Callers are also promised the slowest first.
    std::ranges::sort(speeds);
    auto const repeated = std::ranges::unique(speeds);
    speeds.erase(repeated.begin(), repeated.end());
    return speeds;
}

Disc DiscIn(const GrabbedDrive& drive)
{
    if (burn_disc_get_status(drive.Get()) == BURN_DISC_EMPTY)
        return {};
    const Medium* const medium = MediumIn(drive.Get());
    if (!medium)
        return {kUnknownDisc};

    Disc disc{medium->type, StateOf(drive, *medium), medium->sectors, SpeedsOf(drive)};
    if (!IsEmpty(disc))
        disc.id = base::ToText(int64_t(std::hash<std::string>()(drive.Read(0, kStartSize))));
    // The drive's free space is the whole size only for an empty or overwritable disc. A used one
    // that must be erased first gets the size it will have then, and a used write-once disc keeps
    // the usual number from kMedia.
    if (IsEmpty(disc) || medium->overwritable)
        disc.sectors = static_cast<int32_t>(burn_disc_available_space(drive.Get(), nullptr) / kSectorSize);
    else if (WritableOf(disc.type) == Writable::Again)
        disc.sectors = SizeOnceErased(drive.Get()).value_or(medium->sectors);
    // One and two layers share a profile, so only the size tells them apart, and `sectors` must be
    // final here. With 24438784 sectors kBdR becomes kBdRDouble; types other than the two stay as
    // they are.
    if (disc.sectors > kBdSectors)
        disc.type = disc.type == kBdR ? kBdRDouble : disc.type == kBdRe ? kBdReDouble : disc.type;
    return disc;
}

int32_t EraseDisc(burn_drive* drive, bool fast)
{
    const Medium* const medium = MediumIn(drive);
    // An overwritable disc is not blanked: zeros over its start make StateOfOverwritable call it
    // empty, and `fast` makes no difference. What lies behind the start stays on the disc.
    if (medium && medium->overwritable) {
        std::string nothing(kStartSize, '\0');
        bool const done = burn_random_access_write(drive, 0, nothing.data(), nothing.size(), 1) > 0;
        return done ? kWriterDone : kOperationFailed;
    }
    // This only starts a thread of the library. The result can be asked for once the drive is idle
    // again.
    burn_disc_erase(drive, fast);
    WaitUntilIdle(drive);
    return burn_drive_wrote_well(drive) ? kWriterDone : kOperationFailed;
}

// Claim fills `grabbed_` and Release empties it. Write, Verify and Erase use it unchecked, so they
// need a Claim that returned kWriterDone. Mark, ReadDisc and Eject work with or without it.
class Burner final : public Drive {
public:
    Burner(char letter, const std::string& address, const std::optional<Name>& name)
        : Drive(letter)
        , address_(address)
        , name_(name.value_or(Name{"Drive", address}))
    {
    }

    std::string Vendor() const override { return name_.vendor; }
    std::string Model() const override { return name_.model; }

    std::string Mark() override;
    Disc ReadDisc() override;

    int32_t Claim() override;
    void Release() override { grabbed_.reset(); }
    int32_t Write(ImageReader& image, const WriteOptions& options, Progress& progress) override
    {
        return AfterChange(WriteImage(*grabbed_, image, options, progress));
    }
    int32_t Verify(const ImageReader& image, Progress& progress) override
    {
        return CompareImage(*grabbed_, image, progress);
    }
    int32_t Erase(bool fast) override { return AfterChange(EraseDisc(grabbed_->Get(), fast)); }

    int32_t Eject() override;

private:
    // Opens the device for just one request; O_NONBLOCK lets that succeed without a disc. When
    // opening fails the answer is -1, which IsEmpty does not take for an empty drive, so ReadDisc
    // goes on and Refuse can find the reason.
    int Control(unsigned long request, int argument) const
    {
        base::Descriptor const device(open(address_.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
        return device ? ioctl(device.Number(), request, argument) : -1;
    }
    int Status() const { return Control(CDROM_DRIVE_STATUS, CDSL_CURRENT); }
    bool IsEmpty() const
    {
        int const status = Status();
        return status == CDS_TRAY_OPEN || status == CDS_NO_DISC;
    }
    // The system's error, 0 for none.
    int ErrorOfOpening(int flags) const
    {
        base::Descriptor const device(open(address_.c_str(), flags | O_NONBLOCK | O_CLOEXEC));
        return device ? 0 : errno;
    }
    bool IsMounted() const;
    // By a program, or by the system while the disc is mounted.
    bool IsTaken() const { return ErrorOfOpening(O_RDONLY | O_EXCL) == EBUSY; }
    // A mounted disc can still be read, so ReadUnclaimed only yields to other programs. Claim
    // wants the drive alone and waits for IsTaken instead.
    bool IsInUse() const { return IsTaken() && !IsMounted(); }
    // Programs that only look what disc it is are soon done.
    void AwaitOthers(bool (Burner::*in_the_way)() const) const
    {
        // Gives up after 30 waits of 100 ms, about 3 seconds, without saying so. The callers
        // therefore ask again afterwards.
        for (int i = 0; i < 30 && (this->*in_the_way)(); i++)
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    Disc ReadUnclaimed() const;
    int32_t Refuse() const;
    // The library does not always look what has become of the disc.
    int32_t AfterChange(int32_t result)
    {
        // The operation was evaluated as the argument, so it has ended by now, and its result is
        // kept while the library looks at the disc anew.
        burn_drive_re_assess(grabbed_->Get(), 0);
        return result;
    }

    std::string const address_;
    Name const name_;
    std::string mark_;
    std::optional<GrabbedDrive> grabbed_; // while it is claimed
};

std::string Burner::Mark()
{
    int const status = Status();
    // It will soon know what went in.
    if (status != CDS_DRIVE_NOT_READY)
        mark_ = base::ToText(int64_t(status));
    return mark_;
}

bool Burner::IsMounted() const
{
    // The added line break lets the first line match like the others, and the space after the
    // address keeps /dev/sr1 from matching /dev/sr10. An unreadable list counts as not mounted.
    std::string const mounts = "\n" + base::ReadFile("/proc/self/mounts").value_or("");
    return mounts.find("\n" + address_ + " ") != mounts.npos;
}

// Says why the drive cannot be had, and what helps.
int32_t Burner::Refuse() const
{
    // Opens the drive once more just to learn the system's error, so the answer is about this
    // moment, not about the attempt that failed before.
    int const error = ErrorOfOpening(O_RDWR | O_EXCL);
    if (error != 0)
        LibraryMessages(); // say less
    switch (error) {
    case 0:
        return kWrongDisc; // the drive cannot make it out
    case EBUSY:
        AddMessage("Another program uses the disc. Try again when it is done or closed.", 0);
        return kDriveBusy;
    case EACCES:
    case EPERM:
        AddMessage(address_ + " is for members of the group cdrom only.", 0);
        return kDriveNotOpened;
    default:
        AddMessage(address_, error);
        return kDriveNotOpened;
    }
}

Disc Burner::ReadDisc()
{
    Disc disc;
    // Whoever asks an open drive for its disc may have the tray pulled in.
    if (!IsEmpty())
        disc = grabbed_ ? DiscIn(*grabbed_) : ReadUnclaimed();
    disc.mark = Mark();
    return disc;
}

Disc Burner::ReadUnclaimed() const
{
    AwaitOthers(&Burner::IsInUse);
    // Questions would disturb a program that writes.
    if (!IsInUse()) {
        // A mounted disc is opened without exclusive access and left locked afterwards. The drive
        // is given back on return, when DiscIn has already made its result.
        GrabbedDrive const drive(address_, IsMounted());
        if (drive)
            return DiscIn(drive);
    }
    int32_t const error = Refuse();
    // A disc that cannot be made out is no error when reading: it is reported as kUnknownDisc with
    // kWriterDone.
    return {.type = kUnknownDisc, .error = error == kWrongDisc ? kWriterDone : error};
}

int32_t Burner::Claim()
{
    if (grabbed_)
        return kWriterDone;
    base::Finished unmounting{0, ""};
    if (IsMounted())
        unmounting = base::RunProgram({"udisksctl", "unmount", "-b", address_});
    // Must follow unmounting, because a mounted disc counts as taken too.
    AwaitOthers(&Burner::IsTaken);
    if (!IsTaken() && grabbed_.emplace(address_))
        return kWriterDone;
    // emplace leaves an object behind even when grabbing failed. If it stayed, the next Claim
    // would report success.
    Release();
    int32_t const error = Refuse();
    // Added after Refuse, which empties the message queue when it finds an error and would drop
    // this one.
    if (unmounting.exit_code != 0)
        AddMessage("udisksctl: " + unmounting.output, unmounting.start_error.value());
    return error;
}

int32_t Burner::Eject()
{
    if (grabbed_) {
        // The system refuses while anybody has the drive open.
        grabbed_->EjectAtEnd();
        // The tray opens in the destructor of GrabbedDrive, which returns nothing, so the drive is
        // asked afterwards whether it is open or empty.
        Release();
        return IsEmpty() ? kWriterDone : kOperationFailed;
    }
    // 0 unlocks the door, which may be locked and would then hold back the tray.
    Control(CDROM_LOCKDOOR, 0);
    return Control(CDROMEJECT, 0) == 0 ? kWriterDone : kOperationFailed;
}

}

Drives Burners(char first_letter)
{
    Drives drives;
    for (char letter = first_letter; letter <= 'Z'; letter++) {
        // The letter follows from the device number, not from the place in the list: from D on,
        // /dev/sr1 is E even when /dev/sr0 is missing. A gap is skipped and the search goes on to
        // Z.
        std::string const address = "/dev/sr" + base::ToText(int64_t(letter - first_letter));
        base::Descriptor const device(open(address.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
        // A drive that may not be opened is listed too, so that Claim can tell the user what right
        // is missing. Without a name from ReadName it appears as "Drive" with its address.
        if (device || errno == EACCES || errno == EPERM)
            drives.push_back(std::make_shared<Burner>(letter, address, ReadName(device)));
    }
    return drives;
}

}
