// Drives for those who have no burner, and for trying out what can go wrong: their discs are image files.

#include "burning.h"

#include "platform/base/numbers.h"

#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <map>
#include <sys/stat.h>

namespace disc {
namespace {

// Gives the system's error, 0 for none and EEXIST when there is a file of that name, whoever made it.
int MoveWithoutReplacing(const base::Path& from, const base::Path& to)
{
    // Checking the name and taking it are one step, so a file that another program makes at the
    // same moment is not overwritten.
    if (renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE) == 0)
        return 0;
    if (errno != EINVAL)
        return errno;
    // Some file systems have no such call. There an empty file takes the name, if it is free, and gives way.
    if (!base::Descriptor(open(to.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600)))
        return errno;
    std::error_code error;
    // The name now belongs to our own empty file, so a plain rename will do. The first error is
    // the one to return, hence a second one for the removal.
    rename(from, to, error);
    std::error_code ignored;
    if (error)
        remove(to, ignored);
    return error.value();
}

// A drive whose disc is an image file and whose state, if it has a settings file, is kept there.
// Without settings, finished images stay on the disk and the next empty disc gets the next free
// name. With settings there is one image, and State and Inserted tell what was done to it. Apart
// from the vendor, settings are read from the file at each use, so an edit counts at once.
class ImageDrive final : public Drive {
public:
    // "Album.iso" has its settings beside it in "Album.iso.drive". The path is made absolute, so
    // that a later change of the working directory does not move the drive.
    ImageDrive(char letter, const base::Path& image)
        : Drive(letter)
        , first_image_(std::filesystem::absolute(image))
        , settings_file_(first_image_.string() + ".drive")
        , vendor_(Setting("Vendor", "Image"))
    {
        PutInEmptyDisc();
    }

    std::string Vendor() const override { return vendor_; }
    std::string Model() const override { return Setting("Model", Image().filename().string()); }

    // An edit of the settings, another image name or a replaced file gives another mark, by which
    // Writer::WatchDisc notices a change. While there is no image, the mark ends in "Album.iso0
    // 0.0".
    std::string Mark() override
    {
        struct stat file{};
        stat(Image().c_str(), &file);
        return base::ReadFile(settings_file_).value_or("") + Image().string() + base::ToText(int64_t(file.st_ino)) +
            " " + base::ToText(int64_t(file.st_ctim.tv_sec)) + "." + base::ToText(int64_t(file.st_ctim.tv_nsec));
    }
    Disc ReadDisc() override;

    int32_t Write(ImageReader& image, const WriteOptions& options, Progress& progress) override;
    int32_t Verify(const ImageReader& image, Progress& progress) override
    {
        return CompareImage(GrabbedDrive(Address(Image())), image, progress);
    }
    int32_t Erase(bool fast) override;
    int32_t Eject() override;

private:
    using Settings = std::map<std::string, std::string>;

    static std::string Address(const base::Path& image) { return "stdio:" + image.string(); }

    bool HasSettings() const { return exists(settings_file_); }
    Settings ReadSettings() const;
    std::string Setting(const std::string& name, const std::string& otherwise) const;
    int32_t Number(const std::string& name, int32_t otherwise) const
    {
        return base::ReadInt(Setting(name, base::ToText(int64_t(otherwise))));
    }
    // Drives without settings have nothing to change.
    bool Change(const std::string& name, int32_t value) const;

    // "Album.iso", "Album 2.iso" and so on.
    base::Path Image() const;
    void PutInEmptyDisc();
    bool Finish(const base::Path& written) const;
    int32_t NameImage(const base::Path& written) const;

    // Reading vendor_ needs settings_file_, which is made from first_image_, so these three have
    // to stay in this order.
    base::Path const first_image_;
    base::Path const settings_file_;
    std::string const vendor_;
    // Atomic because Model() can run on a caller's thread while the worker moves on to another
    // image.
    std::atomic<int> number_ = 1; // of the image that is in the drive
    bool written_ = false; // by this drive
};

// Takes lines of the form "name=value". A line without "=" is skipped, a value may itself contain
// "=", and of two lines with the same name the later one counts.
ImageDrive::Settings ImageDrive::ReadSettings() const
{
    Settings settings;
    std::string const text = base::ReadFile(settings_file_).value_or("");
    for (size_t start = 0; start < text.size();) {
        size_t const end = std::min(text.find('\n', start), text.size());
        std::string const line = text.substr(start, end - start);
        if (size_t const sign = line.find('='); sign != std::string::npos)
            settings[line.substr(0, sign)] = line.substr(sign + 1);
        start = end + 1;
    }
    return settings;
}

std::string ImageDrive::Setting(const std::string& name, const std::string& otherwise) const
{
    Settings const settings = ReadSettings();
    auto const found = settings.find(name);
    return found != settings.end() ? found->second : otherwise;
}

bool ImageDrive::Change(const std::string& name, int32_t value) const
{
    if (!HasSettings())
        return true;
    Settings settings = ReadSettings();
    settings[name] = base::ToText(int64_t(value));
    std::string text;
    for (auto& [key, content] : settings)
        text += key + "=" + content + "\n";
    return base::ReplaceFile(settings_file_, text);
}

base::Path ImageDrive::Image() const
{
    int const number = number_;
    std::string const name = first_image_.stem().string() + " " + base::ToText(int64_t(number));
    return number == 1 ? first_image_ : first_image_.parent_path() / (name + first_image_.extension().string());
}

// A drive with settings has only one disc.
void ImageDrive::PutInEmptyDisc()
{
    written_ = false;
    // A dangling link counts as a taken name too. With "Album.iso" and "Album 2.iso" there,
    // number_ ends at 3 and the disc is "Album 3.iso".
    while (!HasSettings() && exists(symlink_status(Image())))
        number_++;
}

Disc ImageDrive::ReadDisc()
{
    // Another program may have made the file in the meantime.
    if (!written_)
        PutInEmptyDisc();
    // After Eject, a drive with settings stays empty until somebody edits Inserted in the file;
    // nothing in this class puts the disc back.
    if (!Number("Inserted", 1))
        return {};
    Disc disc;
    disc.type = Number("Type", kDvdR);
    disc.state = Number("State", kDiscEmpty);
    disc.sectors = Number("Capacity", 2298496);
    for (double speed : base::ReadDoubles(Setting("Speeds", "1350 2700 5400 10800")))
        disc.speeds.push_back(static_cast<int32_t>(speed));
    disc.id = Mark();
    // Without settings State is not stored, so the image's existence is what shows that the disc
    // was written.
    if (exists(Image()) && IsEmpty(disc))
        disc.state = kDiscClosed;
    return disc;
}

// The image gets its name when it is whole.
int32_t ImageDrive::Write(ImageReader& image, const WriteOptions& options, Progress& progress)
{
    // The folder lies beside the image, hence on the same file system, where a rename can give the
    // finished file its name in one step.
    base::TempFolder const beside(first_image_.parent_path());
    if (beside.Location().empty()) {
        AddMessage(first_image_.parent_path().string() + " cannot be written to", errno);
        return kWritingFailed;
    }
    base::Path const written = beside.Location() / "image";
    // What is wrong with the name shows before a whole disc is written.
    std::ofstream(written).close();
    if (int32_t const error = NameImage(written))
        return error;
    remove(Image());
    int32_t const injected = Number("WriteError", kWriterDone);
    if (injected != kWriterDone)
        image.FailAt(Number("WriteErrorSector", 0));

    // Nobody waits for an image without need.
    WriteOptions const unhurried{Setting("Speeds", "").empty() ? 0 : options.speed, options.leave_open};
    // An injected code replaces whatever error the failing sector caused, but a cancelled write is
    // still reported as cancelled.
    if (int32_t const error = WriteImage(GrabbedDrive(Address(written)), image, unhurried, progress))
        return error != kCancelled && injected != kWriterDone ? injected : error;
    progress.phase = kClosingSession;
    if (!Finish(written))
        return kWritingFailed;
    if (int32_t const error = NameImage(written))
        return error;
    // Keeps this image in the drive for Verify and ReadDisc. Otherwise the next ReadDisc would
    // find the name taken and go on to "Album 2.iso".
    written_ = true;
    return Change("State", options.leave_open ? kDiscOpen : kDiscClosed) ? kWriterDone : kWritingFailed;
}

// Brings the file safely to the disk, with the fault it may be meant to have.
bool ImageDrive::Finish(const base::Path& written) const
{
    base::Descriptor const file(open(written.c_str(), O_WRONLY | O_CLOEXEC));
    int32_t const sector = Number("SpoiledSector", -1);
    // The spoiled bytes are not reported, so only a comparison can find them. The data is synced
    // before NameImage runs, so that the name does not stand for an image still on its way to the
    // disk.
    if ((sector < 0 || pwrite(file.Number(), "spoiled", 7, off_t(sector) * kSectorSize) == 7) &&
        fsync(file.Number()) == 0)
        return true;
    AddMessage(written.string() + " cannot be written", errno);
    return false;
}

int32_t ImageDrive::NameImage(const base::Path& written) const
{
    int const error = MoveWithoutReplacing(written, Image());
    if (error == 0)
        return kWriterDone;
    AddMessage(Image().string() + " cannot be made", error);
    return error == EEXIST ? kWrongDisc : kWritingFailed;
}

int32_t ImageDrive::Erase(bool)
{
    if (int32_t const injected = Number("EraseError", kWriterDone))
        return injected;
    // A missing image is no error for remove, so erasing an empty disc succeeds too. State changes
    // only once the file is gone.
    std::error_code failed;
    remove(Image(), failed);
    return !failed && Change("State", kDiscEmpty) ? kWriterDone : kOperationFailed;
}

int32_t ImageDrive::Eject()
{
    PutInEmptyDisc();
    return Change("Inserted", 0) ? kWriterDone : kOperationFailed;
}

}

Drives ImageDrives(char first_letter)
{
    Drives drives;
    const char* const images = getenv("DISC_IMAGES");
    std::string const list = images ? images : "";
    // Empty entries are skipped and use up no letter: starting at 'D', ":/a.iso::/b.iso" gives D
    // and E.
    for (size_t start = 0; start < list.size();) {
        size_t const end = std::min(list.find(':', start), list.size());
        if (end > start)
            drives.push_back(
                std::make_shared<ImageDrive>(char(first_letter + drives.size()), list.substr(start, end - start)));
        start = end + 1;
    }
    return drives;
}

}
