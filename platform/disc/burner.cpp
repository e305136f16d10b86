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

    std::string Mark() override { return std::to_string(Control(CDROM_DRIVE_STATUS, CDSL_CURRENT)); }
    Disc ReadDisc() override;
    std::vector<int32_t> Speeds() override;

    int32_t Write(ImageReader& image, const WriteOptions& options, Progress& progress) override
    {
        return WriteImage(address_, image, options, progress);
    }
    int32_t Verify(const ImageReader& image, Progress& progress) override
    {
        return CompareImage(address_, image, progress);
    }
    int32_t Erase(bool fast) override;
    int32_t Eject() override
    {
        Control(CDROM_LOCKDOOR, 0);
        return Control(CDROMEJECT, 0) == 0 ? kWriterDone : kOperationFailed;
    }

private:
    int Control(unsigned long request, int argument) const
    {
        base::Descriptor const device(open(address_.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
        return device ? ioctl(device.Number(), request, argument) : -1;
    }

    std::string const address_;
    Name const name_;
};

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

int32_t StateOfOverwritable(GrabbedDrive& drive)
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

int32_t StateOf(GrabbedDrive& drive, const Medium& medium)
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

Disc Burner::ReadDisc()
{
    GrabbedDrive drive(address_);
    if (!drive)
        return {Control(CDROM_DRIVE_STATUS, CDSL_CURRENT) == CDS_DISC_OK ? kUnknownDisc : kNoDisc};
    if (burn_disc_get_status(drive.Get()) == BURN_DISC_EMPTY)
        return {};
    const Medium* const medium = MediumIn(drive.Get());
    if (!medium)
        return {kUnknownDisc};

    Disc disc{medium->type, StateOf(drive, *medium), medium->sectors};
    if (!IsEmpty(disc))
        disc.id = base::ToText(int64_t(std::hash<std::string>()(drive.Read(0, kStartSize))));
    if (IsEmpty(disc) || medium->overwritable)
        disc.sectors = static_cast<int32_t>(burn_disc_available_space(drive.Get(), nullptr) / kSectorSize);
    if (disc.sectors > kBdSectors)
        disc.type = disc.type == kBdR ? kBdRDouble : disc.type == kBdRe ? kBdReDouble : disc.type;
    return disc;
}

std::vector<int32_t> Burner::Speeds()
{
    std::vector<int32_t> speeds;
    GrabbedDrive drive(address_);
    burn_speed_descriptor* list = nullptr;
    if (!drive || burn_drive_get_speedlist(drive.Get(), &list) <= 0)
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

int32_t Burner::Erase(bool fast)
{
    GrabbedDrive drive(address_);
    if (!drive)
        return kDriveNotOpened;
    const Medium* const medium = MediumIn(drive.Get());
    if (medium && medium->overwritable) {
        std::string nothing(kStartSize, '\0');
        bool const done = burn_random_access_write(drive.Get(), 0, nothing.data(), nothing.size(), 1) > 0;
        return done ? kWriterDone : kOperationFailed;
    }
    burn_disc_erase(drive.Get(), fast);
    WaitUntilIdle(drive.Get());
    return burn_drive_wrote_well(drive.Get()) ? kWriterDone : kOperationFailed;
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
