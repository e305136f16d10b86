#pragma once

#include "drive.h"

#include "platform/com/events.h"

#include <condition_variable>
#include <functional>
#include <map>
#include <thread>

namespace disc {

// The disc writer. One thread does all that touches a drive; callers only read and change what it keeps for them.
class Writer : public com::Object<IDataWriter3, com::EventSource<_IDataWriter3Events>> {
public:
    Writer();
    ~Writer() override;

    HRESULT put_logFileEnabled(VARIANT_BOOL enabled) override;
    HRESULT put_logFileName(BSTR path) override;

    HRESULT DetectDrives() override;
    HRESULT get_driveCount(uint16_t* count) override;
    HRESULT get_driveNum(uint16_t* drive) override;
    HRESULT put_driveNum(uint16_t drive) override;
    HRESULT get_driveLetter(BSTR* letter) override;
    HRESULT get_driveVendor(BSTR* vendor) override;
    HRESULT get_driveModel(BSTR* model) override;

    HRESULT StartReciveMediaChange() override;
    HRESULT Refresh() override;
    HRESULT get_discType(int32_t* type) override;
    HRESULT get_cdState(int32_t* state) override;
    HRESULT get_cdATIPEnabled(int32_t* known) override;
    HRESULT get_cdATIPVolumeMaxSizeBytes(int32_t* sectors) override;
    HRESULT get_sectorSizeBytes(int32_t* size) override;
    HRESULT get_cdUsedSpaceBytes(int32_t* used) override;

    HRESULT DetectWriteSpeedsSet() override;
    HRESULT get_writeSpeedCount(uint16_t* count) override;
    HRESULT get_writeSpeedNum(uint16_t* speed) override;
    HRESULT put_writeSpeedNum(uint16_t speed) override;
    HRESULT get_writeSpeedValue(int32_t* speed) override;

    HRESULT get_volumeFileSystem(uint16_t* file_system) override;
    HRESULT put_volumeFileSystem(uint16_t file_system) override;
    HRESULT put_volumePathToTempDirectory(BSTR) override { return S_OK; }
    HRESULT ItemDeleteAll() override;
    HRESULT ItemAdd(BSTR path) override;
    HRESULT get_volumeImageSizeSectors(int32_t* sectors) override;
    HRESULT get_sectorsEsitmated(int32_t* sectors) override { return get_volumeImageSizeSectors(sectors); }

    HRESULT get_itemID(int32_t* id) override;
    HRESULT ItemMoveToRoot() override { return ItemMoveToID(0); }
    HRESULT ItemMoveToChild() override;
    HRESULT ItemMoveToNext() override;
    HRESULT ItemMoveToParent() override;
    HRESULT ItemMoveToID(int32_t id) override;
    HRESULT get_itemSource(BSTR* path) override;
    HRESULT get_itemType(uint16_t* type) override;

    HRESULT put_volumeLabel(BSTR label) override;
    HRESULT put_cdWriteClosed(int32_t how) override;
    HRESULT SetAdditionalParam(BSTR name, VARIANT value) override;
    HRESULT GetAdditionalParam(BSTR name, VARIANT* value) override;

    HRESULT EraseStart(int32_t fast) override;
    HRESULT WriteStart() override;
    HRESULT WriteCancel() override;

    HRESULT get_operation(int32_t* operation) override;
    HRESULT get_writePhase(int32_t* phase) override;
    HRESULT get_sectorsWritten(int32_t* sectors) override;
    HRESULT get_itemProcessingPath(BSTR* path) override;
    HRESULT get_operationLastError(int32_t* error) override;

    HRESULT TrayUnlock() override;
    HRESULT Eject() override;

private:
    // What happens in the drives' time. Its result becomes the last error.
    using Task = std::function<int32_t()>;
    // A task for the drive that is chosen now.
    using DriveTask = std::function<int32_t(Drive& drive)>;

    HRESULT Start(int32_t operation, Task task);
    HRESULT StartWithDrive(int32_t operation, DriveTask task);
    // Moves in the compilation, unless there is no item to move to.
    HRESULT MoveTo(std::optional<int32_t> (*target)(const Compilation&, int32_t from), int32_t error);

    void Work(std::stop_token stop);
    int32_t Run(const Task& task);
    int32_t WatchDisc();
    // Those that were claimed, and with which nobody went on.
    void ReleaseDrives();
    int32_t ReadDisc(Drive& drive);
    int32_t Add(const base::Path& path);
    // Files may have come and gone since they were added.
    int32_t ListAgain();
    Image MakeImage();
    // What is known to fail is refused before the disc is touched.
    int32_t Check(const Image& image, const ImageReader& reader, const Disc& disc);
    int32_t Erase(Drive& drive, bool fast);
    int32_t Write(Drive& drive, const WriteOptions& options, bool verify);
    void Log(const std::string& text);
    // Logs why the operation fails. The first reason is what its caller learns.
    void Complain(const std::string& reason);
    void Complain(const Compilation::Complaints& left_out);

    // Answers a caller while the worker waits with its changes.
    template <class T, class Read>
    HRESULT Answer(T* out, Read read);
    std::shared_ptr<Drive> ChosenDrive() const;

    std::mutex mutex_; // for all up to the progress
    std::condition_variable_any called_;
    Task task_;
    int32_t operation_ = kIdle;
    int32_t last_error_ = kWriterDone;
    std::string reason_; // of the error

    Drives drives_;
    uint16_t drive_ = 0;
    Disc disc_;
    std::vector<int32_t> speeds_;
    uint16_t speed_ = 0;
    bool media_events_ = false;
    std::string told_; // what the last event was about

    Compilation compilation_;
    int32_t item_ = 0;
    int32_t sectors_ = 0;
    uint16_t file_system_ = kData;
    std::string label_;
    bool leave_open_ = false;
    std::map<std::string, com::Variant> parameters_;
    bool log_enabled_ = false;
    base::Path log_file_;

    Progress progress_;
    std::jthread worker_;
};

}
