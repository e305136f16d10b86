#include "burning.h"

#include <future>
#include <system_error>
#include <thread>

namespace disc {
namespace {

constexpr auto kLook = std::chrono::milliseconds(20);

template <auto Free>
struct Freeing {
    void operator()(auto* object) const { Free(object); }
};
using BurnDisc = std::unique_ptr<burn_disc, Freeing<burn_disc_free>>;
using BurnSession = std::unique_ptr<burn_session, Freeing<burn_session_free>>;
using BurnTrack = std::unique_ptr<burn_track, Freeing<burn_track_free>>;
using BurnSource = std::unique_ptr<burn_source, Freeing<burn_source_free>>;
using BurnOptions = std::unique_ptr<burn_write_opts, Freeing<burn_write_opts_free>>;

// What a disc gets: one session with one track of data.
struct Content {
    Content()
    {
        burn_track_define_data(track.get(), 0, 0, 1, BURN_MODE1);
        if (!burn_session_add_track(session.get(), track.get(), BURN_POS_END) ||
            !burn_disc_add_session(disc.get(), session.get(), BURN_POS_END))
            throw std::bad_alloc();
    }

    BurnDisc const disc{burn_disc_create()};
    BurnSession const session{burn_session_create()};
    BurnTrack const track{burn_track_create()};
};

struct Message {
    int code;
    std::string text;
    int system_error;
};

// Takes what the library has to say since the last time.
std::vector<Message> TakeMessages()
{
    std::vector<Message> messages;
    char least[] = "SORRY";
    char text[BURN_MSGS_MESSAGE_LEN];
    char severity[80];
    int code = 0;
    int system_error = 0;
    while (burn_msgs_obtain(least, &code, text, &system_error, severity) > 0)
        messages.push_back({code, text, system_error});
    return messages;
}

// Whether a thread of the library works for the drive. As long as there is one, every other job is refused because of
// it, also a job that nothing else could make possible: one that begins within a sector.
bool HasThread(burn_drive* drive)
{
    constexpr int kStillGoingOn = 0x00020102, kUnsuitable = 0x00020139;
    Content const content;
    BurnOptions const impossible(burn_write_opts_new(drive));
    burn_write_opts_set_start_byte(impossible.get(), 1);
    burn_disc_write(impossible.get(), content.disc.get());

    bool has_thread = false;
    for (auto& message : TakeMessages()) {
        if (message.code == kStillGoingOn)
            has_thread = true;
        else if (message.code != kUnsuitable) // it is about the real job
            AddMessage(message.text, message.system_error);
    }
    return has_thread;
}

// Waits until the library has begun what the drive was told to do. It does not say when it can start no thread for
// that, and the drive would seem to be busy for ever.
void AwaitBegin(burn_drive* drive)
{
    auto const waits = [&] { return burn_drive_get_status(drive, nullptr) == BURN_DRIVE_SPAWNING; };
    while (waits()) {
        std::this_thread::sleep_for(kLook);
        if (waits() && !HasThread(drive) && waits()) {
            burn_drive_re_assess(drive, 0); // it becomes idle again
            LibraryMessages(); // about that
            throw std::system_error(EAGAIN, std::generic_category());
        }
    }
}

struct ThreadEnd {
    std::promise<void> notice;
    ~ThreadEnd() { notice.set_value(); }
};

// What the library's writing thread reads. A file seems to be an idle drive before that thread has ended, and until
// then nothing else can be written.
struct Source {
    ImageReader& image;
    std::atomic<bool> begun = false;
    std::promise<void> thread_ended = {};
    std::future<void> thread_end = thread_ended.get_future();
    std::exception_ptr failure = nullptr;

    int Read(unsigned char* buffer, int size)
    {
        if (!begun.exchange(true)) {
            thread_local ThreadEnd end;
            end.notice = std::move(thread_ended);
        }
        // The library knows no exceptions.
        try {
            return image.Read(buffer, size);
        } catch (...) {
            failure = std::current_exception();
            return -1;
        }
    }
    // Throws when the image could not be read.
    void AwaitEnd()
    {
        if (begun)
            thread_end.wait();
        if (failure)
            std::rethrow_exception(failure);
    }
};

Source& SourceIn(burn_source* source)
{
    return *static_cast<Source*>(source->data);
}

BurnSource Wrap(Source& source)
{
    // The library frees it as what malloc gave.
    BurnSource wrapped(static_cast<burn_source*>(calloc(1, sizeof(burn_source))));
    if (!wrapped)
        throw std::bad_alloc();
    wrapped->refcount = 1;
    wrapped->data = &source;
    wrapped->read = [](burn_source* from, unsigned char* buffer, int size) {
        return SourceIn(from).Read(buffer, size);
    };
    wrapped->get_size = [](burn_source* from) { return off_t(SourceIn(from).image.Sectors()) * kSectorSize; };
    wrapped->set_size = [](burn_source*, off_t) { return 1; };
    wrapped->free_data = [](burn_source*) { };
    return wrapped;
}

// Until the drive has nothing more to do.
void Follow(burn_drive* drive, Progress& progress, ImageReader& image)
{
    AwaitBegin(drive);
    burn_progress at{};
    burn_drive_status status;
    while ((status = burn_drive_get_status(drive, &at)) != BURN_DRIVE_IDLE) {
        // With the last sector the drive begins to close the disc, which the library often still calls writing.
        if (image.WasRead()) {
            progress.phase = kClosingSession;
            progress.sectors = image.Sectors();
        } else if (progress.cancelled) {
            progress.phase = kCancelling;
            burn_drive_cancel(drive);
            image.Stop();
        } else if (status == BURN_DRIVE_WRITING) {
            progress.phase = kWritingFiles;
            // Before the first sector the files that are open are none of the disc's.
            if (at.sector > 0)
                progress.SetFile(image.File());
            progress.sectors = at.sector;
        }
        std::this_thread::sleep_for(kLook);
    }
    progress.SetFile({});
}

}

void StartLibrary()
{
    static std::once_flag once;
    std::call_once(once, [] {
        char queued[] = "SORRY";
        char printed[] = "NEVER";
        char prefix[] = "";
        burn_initialize();
        burn_msgs_set_severities(queued, printed, prefix);
    });
}

std::vector<std::string> LibraryMessages()
{
    StartLibrary();
    std::vector<std::string> texts;
    for (auto& [code, text, system_error] : TakeMessages()) {
        std::string const cause = system_error ? ": " + std::generic_category().message(system_error) : "";
        // Of a full disk the library only tells how many bytes it could not write.
        texts.push_back(system_error == ENOSPC ? "The disk is full" : text + cause);
    }
    return texts;
}

void AddMessage(std::string text, int system_error)
{
    StartLibrary();
    char severity[] = "FAILURE";
    burn_msgs_submit(0, text.data(), system_error, severity, nullptr);
}

GrabbedDrive::GrabbedDrive(std::string address, bool mounted) : mounted_(mounted)
{
    StartLibrary();
    // The library has one setting for all drives.
    static std::mutex opening;
    std::lock_guard lock(opening);
    burn_preset_device_open(!mounted, 0, 0);
    grabbed_ = burn_drive_scan_and_grab(&info_, address.data(), 0) == 1;
}

GrabbedDrive::~GrabbedDrive()
{
    if (grabbed_ && mounted_)
        burn_drive_leave_locked(Get(), 0);
    else if (grabbed_)
        burn_drive_release(Get(), eject_);
    burn_drive_info_free(info_); // there is one even when the drive could not be had
}

std::string GrabbedDrive::Read(int32_t first_sector, size_t bytes) const
{
    std::string data(bytes, '\0');
    off_t got = 0;
    burn_read_data(Get(), off_t(first_sector) * kSectorSize, data.data(), bytes, &got, 2);
    data.resize(std::max<off_t>(got, 0));
    return data;
}

int ProfileOf(burn_drive* drive)
{
    int profile = 0;
    char name[80];
    burn_disc_get_profile(drive, &profile, name);
    return profile;
}

void WaitUntilIdle(burn_drive* drive)
{
    AwaitBegin(drive);
    while (burn_drive_get_status(drive, nullptr) != BURN_DRIVE_IDLE)
        std::this_thread::sleep_for(kLook);
}

int32_t WriteImage(const GrabbedDrive& drive, ImageReader& image, const WriteOptions& options, Progress& progress)
{
    progress.phase = kOpeningSession;
    if (!drive)
        return kDriveNotOpened;

    Content const content;
    Source source{image};
    BurnSource const wrapped = Wrap(source);
    if (burn_track_set_source(content.track.get(), wrapped.get()) != BURN_SOURCE_OK)
        return kOperationFailed;

    BurnOptions const how(burn_write_opts_new(drive.Get()));
    burn_write_opts_set_underrun_proof(how.get(), 1);
    burn_write_opts_set_stdio_fsync(how.get(), -1); // it would overlook a full disk
    auto finds_method = [&](bool leave_open) {
        char reasons[BURN_REASONS_LEN];
        burn_write_opts_set_multi(how.get(), leave_open);
        return burn_write_opts_auto_write_type(how.get(), content.disc.get(), reasons, 0) != BURN_WRITE_NONE;
    };
    // Not every disc can be left open.
    if (!(options.leave_open && finds_method(true)) && !finds_method(false))
        return kWriteMethodUnknown;
    LibraryMessages(); // about the method that was not found

    // From here on a disc that can be written once is used up.
    if (progress.cancelled)
        return kCancelled;
    burn_drive_set_speed(drive.Get(), 0, options.speed);
    burn_disc_write(how.get(), content.disc.get());
    Follow(drive.Get(), progress, image);
    source.AwaitEnd();
    if (progress.cancelled && !burn_drive_wrote_well(drive.Get())) // else it was too late
        return kCancelled;
    if (image.BrokeOff())
        return kImageNotMade;
    if (burn_drive_wrote_well(drive.Get()))
        return image.Complete() ? kWriterDone : kImageNotMade;
    // For other discs the library may answer what was true of an earlier one.
    bool const refused = ProfileOf(drive.Get()) == kSequentialDvdRw && burn_drive_was_feat21_failure(drive.Get());
    return refused ? kWriteMethodUnknown : kWritingFailed;
}

int32_t CompareImage(const GrabbedDrive& drive, const ImageReader& image, Progress& progress)
{
    progress.sectors = 0;
    progress.phase = kVerifying;
    if (!drive)
        return kDriveNotOpened;
    constexpr int32_t kSectors = ImageReader::kBlockSize / kSectorSize;
    for (int32_t first = 0; first < image.Sectors(); first += kSectors) {
        if (progress.cancelled)
            return kCancelled;
        int32_t const count = std::min(kSectors, image.Sectors() - first);
        if (!image.Matches(first / kSectors, drive.Read(first, size_t(count) * kSectorSize)))
            return kVerifyFailed;
        progress.sectors = first + count;
    }
    return kWriterDone;
}

}
