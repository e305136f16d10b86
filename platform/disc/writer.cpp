/*
 * Carries out disc operations one at a time on a worker thread, while the COM callers return at
 * once and poll for the outcome. A call such as WriteStart hands a task to Start, which refuses it
 * while another operation is under way; Work picks it up, Run turns exceptions into an error and a
 * reason, and Work stores the result. Callers and worker share their state under mutex_: tasks
 * copy what they need, do slow work unlocked and store the outcome under the lock. Drives have to
 * be detected before anything that needs one. Between operations the worker watches the chosen
 * disc.
 */
#include "writer.h"

#include "burning.h"

#include "platform/base/numbers.h"
#include "platform/base/reason.h"

#include <algorithm>
#include <ctime>
#include <fcntl.h>

namespace disc {
namespace {

constexpr auto kWatchInterval = std::chrono::milliseconds(500);

// Widened before the multiplication, which could overflow 32 bits. The shift rounds down, so two
// slightly different sizes can print alike.
std::string InMb(int32_t sectors)
{
    return base::ToText(int64_t(sectors) * kSectorSize >> 20) + " MB";
}

}

// The thread starts here and uses the other members at once, so worker_ has to remain the last one
// declared.
Writer::Writer() : worker_([this](std::stop_token stop) { Work(stop); }) { }

// The flag lets a running write end early, the stop request wakes an idle wait, and join keeps the
// members in place until the worker is done with them.
Writer::~Writer()
{
    progress_.cancelled = true;
    worker_.request_stop();
    worker_.join();
}

void Writer::Work(std::stop_token stop)
{
    std::unique_lock lock(mutex_);
    while (!stop.stop_requested()) {
        // False after the interval or a stop request, and then the worker looks at the disc
        // instead. A stop can thus allow one more look before the loop ends.
        bool const called = called_.wait_for(lock, stop, kWatchInterval, [&] { return task_ != nullptr; });
        Task const task = called ? std::exchange(task_, nullptr) : [this] { return WatchDisc(); };
        lock.unlock();
        int32_t const error = Run(task);
        lock.lock();
        // Watching leaves last_error_ alone, so the result of the last operation stays readable.
        // operation_ becomes idle under the same lock, so whoever reads kIdle finds the result in
        // place.
        if (called) {
            progress_.phase = kNoPhase;
            // Who cancelled is told of no failure, but of a disc that is whole all the same.
            bool const cancelled = operation_ == kWriting && progress_.cancelled;
            last_error_ = cancelled && error != kWriterDone ? kCancelled : error;
            operation_ = kIdle;
        }
    }
}

int32_t Writer::Run(const Task& task)
{
    int32_t error = kOperationFailed;
    try {
        error = task();
    } catch (const std::exception& problem) {
        Complain(base::ReasonOf(problem));
    }
    // The library's messages come last. As the first reason is the one kept, they supply it only
    // if the task gave none.
    for (auto& message : LibraryMessages())
        Complain(message);
    if (error != kWriterDone)
        Log("Error " + base::ToText(int64_t(error)));
    return error;
}

HRESULT Writer::Start(int32_t operation, Task task)
{
    std::lock_guard lock(mutex_);
    if (operation_ != kIdle)
        return kWriterBusy;
    operation_ = operation;
    reason_.clear();
    // Cleared here and not by the worker, or a WriteCancel right after WriteStart could be wiped
    // out.
    progress_.cancelled = false;
    progress_.sectors = 0;
    task_ = std::move(task);
    called_.notify_all();
    return S_OK;
}

// The caller must hold mutex_. The shared pointer keeps the drive alive after the lock is gone,
// even if DetectDrives drops it from the list.
std::shared_ptr<Drive> Writer::ChosenDrive() const
{
    return drive_ < drives_.size() ? drives_[drive_] : nullptr;
}

HRESULT Writer::StartWithDrive(int32_t operation, DriveTask task)
{
    // The drive is fixed at the time of the call. With none chosen the call is still accepted, and
    // kNoDrives arrives as the last error. The lock has to go before Start, which takes the same
    // mutex.
    std::unique_lock lock(mutex_);
    auto const drive = ChosenDrive();
    lock.unlock();
    return Start(operation, [drive, task = std::move(task)] { return drive ? task(*drive) : kNoDrives; });
}

template <class T, class Read>
HRESULT Writer::Answer(T* out, Read read)
{
    if (!out)
        return E_POINTER;
    std::lock_guard lock(mutex_);
    *out = read();
    return S_OK;
}

void Writer::Complain(const std::string& reason)
{
    // Log takes mutex_ itself and so has to come before the lock. An empty reason has no effect,
    // which lets callers pass one on without asking.
    Log(reason);
    std::lock_guard lock(mutex_);
    if (operation_ != kIdle && reason_.empty())
        reason_ = reason.substr(0, reason.find('\n'));
}

void Writer::Complain(const Compilation::Complaints& left_out)
{
    for (auto& complaint : left_out)
        Log("Left out " + complaint);
    if (left_out.empty())
        return;
    // The return above keeps this from wrapping below zero. Three complaints read "first (and 2
    // more)".
    size_t const others = left_out.size() - 1;
    std::lock_guard lock(mutex_);
    reason_ = left_out[0] + (others ? " (and " + std::to_string(others) + " more)" : "");
}

void Writer::Log(const std::string& text)
{
    if (text.empty())
        return;
    std::unique_lock lock(mutex_);
    // With logging off the path is empty, open fails and nothing is written. A log that cannot be
    // opened does not fail the operation either.
    base::Path const path = log_enabled_ ? log_file_ : base::Path();
    lock.unlock();
    base::Descriptor const file(open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600));
    if (!file)
        return;
    std::time_t const now = std::time(nullptr);
    std::tm parts;
    char time[32];
    std::strftime(time, sizeof time, "%Y-%m-%d %H:%M:%S ", localtime_r(&now, &parts));
    dprintf(file.Number(), "%s%s\n", time, text.c_str());
}

HRESULT Writer::put_logFileEnabled(VARIANT_BOOL enabled)
{
    std::lock_guard lock(mutex_);
    log_enabled_ = enabled != VARIANT_FALSE;
    return S_OK;
}

HRESULT Writer::put_logFileName(BSTR path)
{
    std::lock_guard lock(mutex_);
    log_file_ = com::ToUtf8(path);
    return S_OK;
}

HRESULT Writer::DetectDrives()
{
    return Start(kBusy, [this] {
        ReleaseDrives();
        Drives drives = ImageDrives('D');
        // Burners are lettered after the images: with two images on D and E, they start at F.
        std::ranges::move(Burners(char('D' + drives.size())), std::back_inserter(drives));
        std::lock_guard lock(mutex_);
        drives_ = std::move(drives);
        drive_ = 0;
        disc_ = {};
        speeds_.clear();
        return drives_.empty() ? kNoDrives : kWriterDone;
    });
}

HRESULT Writer::get_driveCount(uint16_t* count)
{
    return Answer(count, [&] { return drives_.size(); });
}

HRESULT Writer::get_driveNum(uint16_t* drive)
{
    return Answer(drive, [&] { return drive_; });
}

HRESULT Writer::put_driveNum(uint16_t drive)
{
    std::lock_guard lock(mutex_);
    if (operation_ != kIdle)
        return kWriterBusy;
    if (drive >= drives_.size())
        return E_INVALIDARG;
    if (drive_ != drive) {
        disc_ = {};
        speeds_.clear();
    }
    drive_ = drive;
    return S_OK;
}

HRESULT Writer::get_driveLetter(BSTR* letter)
{
    return Answer(letter, [&] { return com::NewBstr(ChosenDrive() ? std::string(1, ChosenDrive()->Letter()) : ""); });
}

HRESULT Writer::get_driveVendor(BSTR* vendor)
{
    return Answer(vendor, [&] { return com::NewBstr(ChosenDrive() ? ChosenDrive()->Vendor() : ""); });
}

HRESULT Writer::get_driveModel(BSTR* model)
{
    return Answer(model, [&] { return com::NewBstr(ChosenDrive() ? ChosenDrive()->Model() : ""); });
}

HRESULT Writer::StartReciveMediaChange()
{
    return Start(kBusy, [this] {
        std::lock_guard lock(mutex_);
        media_events_ = true;
        return kWriterDone;
    });
}

void Writer::ReleaseDrives()
{
    std::unique_lock lock(mutex_);
    Drives const drives = drives_;
    lock.unlock();
    for (auto& drive : drives)
        drive->Release();
}

// Runs while nothing else does.
int32_t Writer::WatchDisc()
{
    ReleaseDrives();
    std::unique_lock lock(mutex_);
    auto const drive = media_events_ ? ChosenDrive() : nullptr;
    std::string const known = disc_.mark;
    lock.unlock();
    if (!drive)
        return kWriterDone;
    std::string const mark = drive->Mark();
    // The letter is part of the news, so a switch to another drive is told even if both marks are
    // equal.
    std::string const news = drive->Letter() + mark;
    if (news == told_)
        return kWriterDone;
    told_ = news;
    if (mark != known)
        ReadDisc(*drive);
    // Fired after the reading and with mutex_ free, so that a handler can ask about the new disc.
    Fire(_IDataWriter3Events::kOnMediaChange);
    return kWriterDone;
}

int32_t Writer::ReadDisc(Drive& drive)
{
    Disc const disc = drive.ReadDisc();
    std::lock_guard lock(mutex_);
    // The disc was read without the lock, and a caller may have chosen another drive since; then
    // the reading is not kept.
    if (ChosenDrive().get() == &drive)
        disc_ = disc;
    return disc.error;
}

HRESULT Writer::Refresh()
{
    return StartWithDrive(kBusy, [this](Drive& drive) { return ReadDisc(drive); });
}

HRESULT Writer::get_discType(int32_t* type)
{
    return Answer(type, [&] { return disc_.type; });
}

HRESULT Writer::get_cdState(int32_t* state)
{
    return Answer(state, [&] { return disc_.state; });
}

HRESULT Writer::get_cdATIPEnabled(int32_t* known)
{
    return Answer(known, [&] { return disc_.sectors > 0; });
}

// Counts sectors, not bytes; get_sectorSizeBytes gives the factor.
HRESULT Writer::get_cdATIPVolumeMaxSizeBytes(int32_t* sectors)
{
    return Answer(sectors, [&] { return disc_.sectors; });
}

HRESULT Writer::get_sectorSizeBytes(int32_t* size)
{
    return Answer(size, [&] { return kSectorSize; });
}

HRESULT Writer::get_cdUsedSpaceBytes(int32_t* used)
{
    return Answer(used, [&] { return 0; });
}

HRESULT Writer::DetectWriteSpeedsSet()
{
    return StartWithDrive(kBusy, [this](Drive& drive) {
        std::unique_lock lock(mutex_);
        if (disc_.type == kNoDisc) { // maybe nobody has asked for it yet
            lock.unlock();
            ReadDisc(drive);
            lock.lock();
        }
        speeds_ = disc_.speeds;
        // Chooses the last speed listed: "1350 2700 5400 10800" gives number 3, which is 10800. An
        // empty list gives number 0, for which get_writeSpeedValue answers 0.
        speed_ = static_cast<uint16_t>(speeds_.empty() ? 0 : speeds_.size() - 1);
        return kWriterDone;
    });
}

HRESULT Writer::get_writeSpeedCount(uint16_t* count)
{
    return Answer(count, [&] { return speeds_.size(); });
}

HRESULT Writer::get_writeSpeedNum(uint16_t* speed)
{
    return Answer(speed, [&] { return speed_; });
}

HRESULT Writer::put_writeSpeedNum(uint16_t speed)
{
    std::lock_guard lock(mutex_);
    speed_ = speed;
    return S_OK;
}

HRESULT Writer::get_writeSpeedValue(int32_t* speed)
{
    return Answer(speed, [&] { return speed_ < speeds_.size() ? speeds_[speed_] : 0; });
}

HRESULT Writer::get_volumeFileSystem(uint16_t* file_system)
{
    return Answer(file_system, [&] { return file_system_; });
}

// sectors_ follows a change only when the next ItemAdd or WriteStart works out the size again.
HRESULT Writer::put_volumeFileSystem(uint16_t file_system)
{
    std::lock_guard lock(mutex_);
    file_system_ = file_system;
    return S_OK;
}

HRESULT Writer::ItemDeleteAll()
{
    return Start(kBusy, [this] {
        std::lock_guard lock(mutex_);
        compilation_ = {};
        item_ = 0;
        sectors_ = 0;
        return kWriterDone;
    });
}

HRESULT Writer::ItemAdd(BSTR path)
{
    // Converted before the task is queued, because the BSTR is the caller's and may be gone when
    // the task runs.
    return Start(kBusy, [this, path = base::Path(com::ToUtf8(path))] { return Add(path); });
}

int32_t Writer::Add(const base::Path& path)
{
    std::unique_lock lock(mutex_);
    // Adds to a copy, so callers see the old list and size until both are replaced together. No
    // other change can be lost, as compilation_ is changed only in tasks, which run one by one.
    Compilation compilation = compilation_;
    bool const dvd_video = file_system_ == kDvdVideo;
    lock.unlock();

    auto const left_out = compilation.Add(path);
    Complain(left_out);
    int32_t sectors = 0;
    if (!compilation.Empty()) {
        Image const image(compilation, dvd_video, {});
        ImageReader const reader(image);
        sectors = reader.Sectors();
        Complain(reader.Complaint());
    }

    lock.lock();
    compilation_ = std::move(compilation);
    sectors_ = sectors;
    if (!left_out.empty())
        return kFileLeftOut;
    return compilation_.Empty() ? kNothingToWrite : sectors == 0 ? kImageNotMade : kWriterDone;
}

HRESULT Writer::get_volumeImageSizeSectors(int32_t* sectors)
{
    return Answer(sectors, [&] { return sectors_; });
}

HRESULT Writer::get_itemID(int32_t* id)
{
    return Answer(id, [&] { return item_; });
}

HRESULT Writer::MoveTo(std::optional<int32_t> (*target)(const Compilation&, int32_t from), int32_t error)
{
    return Start(kBusy, [=, this] {
        std::lock_guard lock(mutex_);
        auto const item = target(compilation_, item_);
        item_ = item.value_or(item_);
        return item ? kWriterDone : error;
    });
}

HRESULT Writer::ItemMoveToChild()
{
    return MoveTo([](auto& compilation, int32_t from) { return compilation.FirstChild(from); }, kNoChild);
}

HRESULT Writer::ItemMoveToNext()
{
    return MoveTo([](auto& compilation, int32_t from) { return compilation.NextSibling(from); }, kNoNextItem);
}

HRESULT Writer::ItemMoveToParent()
{
    // A parent of -1 becomes 0, so the move stops at item 0 and has no failure of its own.
    return MoveTo(
        [](auto& compilation, int32_t from) { return std::optional(std::max(compilation.Items()[from].parent, 0)); },
        kWriterDone);
}

HRESULT Writer::ItemMoveToID(int32_t id)
{
    return Start(kBusy, [this, id]() -> int32_t {
        std::lock_guard lock(mutex_);
        if (id < 0 || id >= static_cast<int32_t>(compilation_.Items().size()))
            return kOperationFailed;
        item_ = id;
        return kWriterDone;
    });
}

HRESULT Writer::get_itemSource(BSTR* path)
{
    return Answer(
        path, [&] { return com::NewBstr(compilation_.AsAdded(compilation_.Items()[item_].source).string()); });
}

HRESULT Writer::get_itemType(uint16_t* type)
{
    return Answer(type, [&] { return compilation_.HasChildren(item_); });
}

HRESULT Writer::put_volumeLabel(BSTR label)
{
    std::lock_guard lock(mutex_);
    label_ = com::ToUtf8(label);
    return S_OK;
}

HRESULT Writer::put_cdWriteClosed(int32_t how)
{
    std::lock_guard lock(mutex_);
    // Zero asks for a closed disc, any other value for one left open.
    leave_open_ = how != 0;
    return S_OK;
}

HRESULT Writer::SetAdditionalParam(BSTR name, VARIANT value)
{
    std::lock_guard lock(mutex_);
    parameters_[com::ToUtf8(name)] = com::Variant(value);
    return S_OK;
}

HRESULT Writer::GetAdditionalParam(BSTR name, VARIANT* value)
{
    if (!value)
        return E_POINTER;
    std::lock_guard lock(mutex_);
    std::string const wanted = com::ToUtf8(name);
    // These three names are answered from the writer's own state, so a value stored under one of
    // them is not returned. Asking for a name that was not set makes an empty entry for it.
    com::Variant answer = wanted == "Support Joliet" ? com::Variant::Int(1)
        : wanted == "Disc ID"                        ? com::Variant::Text(disc_.id)
        : wanted == "Last Reason"                    ? com::Variant::Text(reason_)
                                                     : parameters_[wanted];
    std::swap(*value, static_cast<VARIANT&>(answer));
    return S_OK;
}

HRESULT Writer::EraseStart(int32_t fast)
{
    return StartWithDrive(kErasing, [this, fast](Drive& drive) {
        int32_t const error = Erase(drive, fast != 0);
        ReadDisc(drive);
        return error;
    });
}

int32_t Writer::Erase(Drive& drive, bool fast)
{
    if (int32_t const error = ListAgain())
        return error;
    if (int32_t const error = drive.Claim())
        return error;
    Disc const disc = drive.ReadDisc();
    if (WritableOf(disc.type) != Writable::Again)
        return kWrongDisc;
    // What is to be written next is checked before the old content goes: if it cannot be made or
    // does not fit, the disc is left as it is. An empty compilation skips this, so a disc can also
    // be erased for its own sake.
    Image const image = MakeImage();
    if (!image.Content().Empty()) {
        if (int32_t const error = Check(image, ImageReader(image), disc))
            return error;
    }
    Log("Erasing the disc in " + drive.Vendor() + " " + drive.Model());
    return drive.Erase(fast);
}

HRESULT Writer::WriteStart()
{
    // Speed, closing and verification are fixed at the call; label and file system are read later,
    // in MakeImage.
    std::unique_lock lock(mutex_);
    WriteOptions const options{speed_ < speeds_.size() ? speeds_[speed_] : 0, leave_open_};
    bool const verify = parameters_["cdVerification"].AsBool().value_or(false);
    lock.unlock();
    return StartWithDrive(kWriting, [=, this](Drive& drive) {
        int32_t const error = Write(drive, options, verify);
        ReadDisc(drive);
        return error;
    });
}

int32_t Writer::ListAgain()
{
    std::unique_lock lock(mutex_);
    Compilation compilation = compilation_;
    lock.unlock();
    auto const lost = compilation.ListAgain();
    Complain(lost);
    if (!lost.empty())
        return kFileLeftOut;
    lock.lock();
    compilation_ = std::move(compilation);
    // The new list may number its items differently, so the position goes back to the start.
    item_ = 0;
    return kWriterDone;
}

Image Writer::MakeImage()
{
    // One lock for all three, so that files, file system and label belong to the same moment.
    std::unique_lock lock(mutex_);
    Compilation compilation = compilation_;
    bool const dvd_video = file_system_ == kDvdVideo;
    std::string const label = label_;
    lock.unlock();
    return Image(std::move(compilation), dvd_video, label);
}

int32_t Writer::Check(const Image& image, const ImageReader& reader, const Disc& disc)
{
    // No sectors means that the image could not be made, and the reader knows why. Otherwise the
    // image is asked whether its files have changed.
    std::string const complaint = reader.Sectors() ? image.Change() : reader.Complaint();
    Complain(complaint);
    if (reader.Sectors() == 0 || !complaint.empty())
        return kImageNotMade;
    // A capacity of zero is an unknown one and refuses nothing. A disc of 2298496 sectors takes an
    // image of just that size; one sector more gives kDiscTooSmall.
    if (disc.sectors == 0 || reader.Sectors() <= disc.sectors)
        return kWriterDone;
    Complain("The disc holds " + InMb(disc.sectors) + ", the files take " + InMb(reader.Sectors()));
    return kDiscTooSmall;
}

int32_t Writer::Write(Drive& drive, const WriteOptions& options, bool verify)
{
    progress_.phase = kPreparing;
    if (int32_t const error = ListAgain())
        return error;
    Image const image = MakeImage();
    if (image.Content().Empty())
        return kNothingToWrite;
    if (int32_t const error = drive.Claim())
        return error;
    Disc const disc = drive.ReadDisc();
    // A rewritable disc with something on it has to go through EraseStart first.
    if (WritableOf(disc.type) == Writable::Never || !IsEmpty(disc))
        return kWrongDisc;
    std::optional<ImageReader> reader(image);
    if (int32_t const error = Check(image, *reader, disc))
        return error;
    std::unique_lock lock(mutex_);
    sectors_ = reader->Sectors(); // files may have changed since they were added
    lock.unlock();

    Log("Writing '" + image.Label() + "', " + base::ToText(int64_t(reader->Sectors())) + " sectors, in " +
        drive.Vendor() + " " + drive.Model());
    int32_t error = drive.Write(*reader, options, progress_);
    // Many drives offer to leave a DVD-RW open that was erased quickly, and refuse its first sector.
    if (error == kWriteMethodUnknown && options.leave_open) {
        // Left there, they would be logged by Run and could become the reason of a write that
        // succeeds.
        LibraryMessages(); // about that
        reader.emplace(image);
        error = drive.Write(*reader, {options.speed, false}, progress_);
    }
    if (error == kWriterDone && verify)
        error = drive.Verify(*reader, progress_);
    if (error == kWriterDone)
        Log(verify ? "Written and verified" : "Written");
    // Check ran before the write and cannot know of a file that changed during it, so the image is
    // asked again.
    if (error == kImageNotMade)
        Complain(reader->Complaint() + image.Change());
    return error;
}

HRESULT Writer::WriteCancel()
{
    // Only raises a flag; the write is over when get_operation answers kIdle. A cancel while
    // nothing runs is forgotten at the next Start.
    progress_.cancelled = true;
    return S_OK;
}

HRESULT Writer::get_operation(int32_t* operation)
{
    return Answer(operation, [&] { return operation_; });
}

HRESULT Writer::get_writePhase(int32_t* phase)
{
    return Answer(phase, [&] { return progress_.phase.load(); });
}

HRESULT Writer::get_sectorsWritten(int32_t* sectors)
{
    return Answer(sectors, [&] { return progress_.sectors.load(); });
}

HRESULT Writer::get_itemProcessingPath(BSTR* path)
{
    return Answer(path, [&] { return com::NewBstr(compilation_.AsAdded(progress_.File()).string()); });
}

HRESULT Writer::get_operationLastError(int32_t* error)
{
    return Answer(error, [&] { return last_error_; });
}

HRESULT Writer::TrayUnlock()
{
    // Leaves the drive alone: the result is kWriterDone if a drive is chosen and kNoDrives
    // otherwise.
    return StartWithDrive(kBusy, [](Drive&) { return kWriterDone; });
}

HRESULT Writer::Eject()
{
    return StartWithDrive(kBusy, [this](Drive& drive) {
        int32_t const error = drive.Eject();
        ReadDisc(drive);
        return error;
    });
}

}
