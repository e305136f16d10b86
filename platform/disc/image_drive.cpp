// Drives for those who have no burner, and for trying out what can go wrong: their discs are image files.

#include "burning.h"

#include "platform/base/numbers.h"

#include <cstdlib>
#include <fcntl.h>
#include <map>

namespace disc {
namespace {

class ImageDrive final : public Drive {
public:
    explicit ImageDrive(const base::Path& image)
        : image_(std::filesystem::absolute(image))
        , settings_file_(image_.string() + ".drive")
        , first_image_(image_)
        , vendor_(Setting("Vendor", "Image"))
        , model_(Setting("Model", image_.filename().string()))
    {
        if (!HasSettings())
            PutInEmptyDisc();
    }

    std::string Vendor() const override { return vendor_; }
    std::string Model() const override { return model_; }

    std::string Mark() override
    {
        return base::ReadFile(settings_file_).value_or("") + (exists(image_) ? "+" : "-") + image_.string();
    }
    Disc ReadDisc() override;
    std::vector<int32_t> Speeds() override;

    int32_t Write(ImageReader& image, const WriteOptions& options, Progress& progress) override;
    int32_t Verify(const ImageReader& image, Progress& progress) override
    {
        return CompareImage(Address(image_), image, progress);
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

    void PutInEmptyDisc();
    bool Keep(const base::Path& written) const;

    base::Path image_;
    base::Path const settings_file_;
    base::Path const first_image_;
    std::string const vendor_;
    std::string const model_;
};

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

// "Album.iso", "Album 2.iso" and so on, the first that is not there yet.
void ImageDrive::PutInEmptyDisc()
{
    for (int number = 2; exists(symlink_status(image_)); number++) {
        std::string const name = first_image_.stem().string() + " " + base::ToText(int64_t(number));
        image_ = first_image_.parent_path() / (name + first_image_.extension().string());
    }
}

Disc ImageDrive::ReadDisc()
{
    if (!Number("Inserted", 1))
        return {};
    Disc disc;
    disc.type = Number("Type", kDvdR);
    disc.state = Number("State", kDiscEmpty);
    disc.sectors = Number("Capacity", 2298496);
    if (exists(image_) && IsEmpty(disc))
        disc.state = kDiscClosed;
    return disc;
}

std::vector<int32_t> ImageDrive::Speeds()
{
    std::vector<int32_t> speeds;
    if (!Number("Inserted", 1))
        return speeds;
    for (double speed : base::ReadDoubles(Setting("Speeds", "1350 2700 5400 10800")))
        speeds.push_back(static_cast<int32_t>(speed));
    return speeds;
}

// The image gets its name when it is whole.
int32_t ImageDrive::Write(ImageReader& image, const WriteOptions& options, Progress& progress)
{
    base::TempFolder const beside(image_.parent_path());
    if (beside.Location().empty())
        return kWritingFailed;
    base::Path const written = beside.Location() / "image";
    int32_t const injected = Number("WriteError", kWriterDone);
    if (injected != kWriterDone)
        image.FailAt(Number("WriteErrorSector", 0));

    // Nobody waits for an image without need.
    WriteOptions const unhurried{Setting("Speeds", "").empty() ? 0 : options.speed, options.leave_open};
    int32_t const error = WriteImage(Address(written), image, unhurried, progress);
    if (error != kWriterDone)
        return error != kCancelled && injected != kWriterDone ? injected : error;
    if (exists(symlink_status(image_)))
        return kWrongDisc;
    progress.phase = kClosingSession;
    std::error_code failed;
    if (Keep(written) && !progress.cancelled)
        rename(written, image_, failed);
    bool const done = exists(image_) && Change("State", options.leave_open ? kDiscOpen : kDiscClosed);
    return done ? kWriterDone : kWritingFailed;
}

// Brings the file safely to the disk, with the fault it may be meant to have.
bool ImageDrive::Keep(const base::Path& written) const
{
    base::Descriptor const file(open(written.c_str(), O_WRONLY | O_CLOEXEC));
    int32_t const sector = Number("SpoiledSector", -1);
    bool const spoiled = sector < 0 || pwrite(file.Number(), "spoiled", 7, off_t(sector) * kSectorSize) == 7;
    return spoiled && fsync(file.Number()) == 0;
}

int32_t ImageDrive::Erase(bool)
{
    if (int32_t const injected = Number("EraseError", kWriterDone))
        return injected;
    std::error_code failed;
    remove(image_, failed);
    return !failed && Change("State", kDiscEmpty) ? kWriterDone : kOperationFailed;
}

int32_t ImageDrive::Eject()
{
    if (!HasSettings())
        PutInEmptyDisc();
    return Change("Inserted", 0) ? kWriterDone : kOperationFailed;
}

}

Drives ImageDrives()
{
    Drives drives;
    const char* const images = getenv("DISC_IMAGES");
    std::string const list = images ? images : "";
    for (size_t start = 0; start < list.size();) {
        size_t const end = std::min(list.find(':', start), list.size());
        if (end > start)
            drives.push_back(std::make_shared<ImageDrive>(list.substr(start, end - start)));
        start = end + 1;
    }
    return drives;
}

}
