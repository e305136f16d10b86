// The burners of this machine.

#include "burning.h"

#include "platform/base/numbers.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <linux/cdrom.h>
#include <optional>
#include <scsi/sg.h>
#include <sys/ioctl.h>

namespace disc {
namespace {

struct Medium {
    int profile; // as drives number them
    int32_t type;
    int32_t sectors; // of a usual one; some do not tell once they are used
    // Can be written again anywhere, so that the drive takes it for empty whatever it holds.
    bool overwritable = false;
};
constexpr int32_t kBdSectors = 12219392;
constexpr Medium kMedia[] = {
    {0x08, kCdRom, 0},
    {0x09, kCdR, 359844},
    {0x0A, kCdRw, 359844},
    {0x10, kDvdRom, 0},
    {0x11, kDvdR, 2298496},
    {0x12, kDvdRam, 2236704, true},
    {0x13, kDvdRw, 2298496, true},
    {0x14, kDvdRw, 2298496},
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
    if (ioctl(device.Number(), SG_IO, &io) != 0 || io.status != 0)
        return std::nullopt;
    auto const text = [&](int place, int size) {
        std::string const padded(answer + place, size);
        return padded.substr(0, padded.find_last_not_of(' ') + 1);
    };
    return Name{text(8, 8), text(16, 16)};
}

const Medium* MediumIn(burn_drive* drive)
{
    int profile = 0;
    char name[80];
    burn_disc_get_profile(drive, &profile, name);
    auto const found = std::ranges::find(kMedia, profile, &Medium::profile);
    return found != std::end(kMedia) ? found : nullptr;
}

// Without what lies at the start of a disc nothing is found on it, whatever the file system.
constexpr size_t kStartSize = 512 * kSectorSize;

int32_t StateOfOverwritable(const GrabbedDrive& drive)
{
    int format = BURN_FORMAT_IS_UNKNOWN;
    off_t size = 0;
    unsigned block_size = 0;
    int formats = 0;
    burn_disc_get_formats(drive.Get(), &format, &size, &block_size, &formats);
    if (format == BURN_FORMAT_IS_UNFORMATTED)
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
    if (IsEmpty(disc) || medium->overwritable)
        disc.sectors = static_cast<int32_t>(burn_disc_available_space(drive.Get(), nullptr) / kSectorSize);
    if (disc.sectors > kBdSectors)
        disc.type = disc.type == kBdR ? kBdRDouble : disc.type == kBdRe ? kBdReDouble : disc.type;
    return disc;
}

int32_t EraseDisc(burn_drive* drive, bool fast)
{
    const Medium* const medium = MediumIn(drive);
    if (medium && medium->overwritable) {
        std::string nothing(kStartSize, '\0');
        bool const done = burn_random_access_write(drive, 0, nothing.data(), nothing.size(), 1) > 0;
        return done ? kWriterDone : kOperationFailed;
    }
    burn_disc_erase(drive, fast);
    WaitUntilIdle(drive);
    return burn_drive_wrote_well(drive) ? kWriterDone : kOperationFailed;
}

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
    int Control(unsigned long request, int argument) const
    {
        base::Descriptor const device(open(address_.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
        return device ? ioctl(device.Number(), request, argument) : -1;
    }
    int Status() const { return Control(CDROM_DRIVE_STATUS, CDSL_CURRENT); }
    // The library does not always look what has become of the disc.
    int32_t AfterChange(int32_t result)
    {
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

Disc Burner::ReadDisc()
{
    Disc disc;
    int const status = Status();
    // Whoever asks an open drive for its disc may have the tray pulled in.
    if (status != CDS_TRAY_OPEN && status != CDS_NO_DISC) {
        std::optional<GrabbedDrive> own;
        const GrabbedDrive& drive = grabbed_ ? *grabbed_ : own.emplace(address_);
        disc = drive ? DiscIn(drive) : Disc{Status() == CDS_DISC_OK ? kUnknownDisc : kNoDisc};
    }
    disc.mark = Mark();
    return disc;
}

int32_t Burner::Claim()
{
    if (!grabbed_)
        grabbed_.emplace(address_);
    if (*grabbed_)
        return kWriterDone;
    Release();
    return kDriveNotOpened;
}

int32_t Burner::Eject()
{
    if (grabbed_) {
        // The system refuses while anybody has the drive open.
        grabbed_->EjectAtEnd();
        Release();
        return Status() == CDS_DISC_OK ? kOperationFailed : kWriterDone;
    }
    Control(CDROM_LOCKDOOR, 0);
    return Control(CDROMEJECT, 0) == 0 ? kWriterDone : kOperationFailed;
}

}

Drives Burners(char first_letter)
{
    Drives drives;
    for (char letter = first_letter; letter <= 'Z'; letter++) {
        std::string const address = "/dev/sr" + base::ToText(int64_t(letter - first_letter));
        base::Descriptor const device(open(address.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
        if (device || errno == EACCES || errno == EPERM)
            drives.push_back(std::make_shared<Burner>(letter, address, ReadName(device)));
    }
    return drives;
}

}
