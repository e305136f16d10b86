/*
 * Makes blocking calls out of a disc writer that works on its own. An operation is started, and
 * Finish polls the writer until it is idle, calls OnWait between the polls and returns the last
 * error. What the writer then knows is copied into drives_, disc_ and speeds_, which callers read
 * without asking it again. Drives have to be detected before a disc is read, and a job loaded
 * before it is written, because Write picks the file system by the job type that Load has kept.
 */
#include "recorder.h"

#include "platform/com/server.h"

#include <algorithm>
#include <stdexcept>
#include <thread>

namespace disctorch {

Recorder::Recorder(std::function<void()> disc_changed) : writer_(com::Create<CDataWriter3>())
{
    if (!writer_)
        throw std::runtime_error("A part of this program, the disc writer, is missing. Please install it again.");
    // The handler does not look at which event came, so each one counts as a changed disc.
    auto const sink = com::Make<com::FunctionSink<_IDataWriter3Events>>([disc_changed](DISPID, auto&) {
        disc_changed();
        return S_OK;
    });
    events_ = {writer_.Get(), _IDataWriter3Events::Iid, sink.Get()};

    base::Path const log = base::UserConfigFolder() / "disctorch" / "logs" / "coredw.log";
    base::CreateFolders(log.parent_path());
    writer_->put_logFileEnabled(VARIANT_TRUE);
    writer_->put_logFileName(com::Bstr(log.string()).Get());
}

// The writer can only be asked whether it has finished.
int32_t Recorder::Finish(HRESULT begun)
{
    // A call that could not begin must not wait, and the last error would be that of another
    // operation.
    if (Failed(begun))
        return kWriterIsBusy;
    while (Get(&IDataWriter3::get_operation) != disc::kIdle) {
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        OnWait();
    }
    return Get(&IDataWriter3::get_operationLastError);
}

template <class T>
T Recorder::Get(HRESULT (IDataWriter3::*getter)(T*)) const
{
    // The result of the getter is dropped, so a value that it does not set reads as zero.
    T value{};
    (writer_.Get()->*getter)(&value);
    return value;
}

std::string Recorder::GetText(HRESULT (IDataWriter3::*getter)(BSTR*)) const
{
    // The caller owns a string that a COM getter hands out; Adopt takes it over without another
    // copy.
    return com::Bstr::Adopt(Get(getter)).ToUtf8();
}

void Recorder::SetParameter(const char* name, com::Variant value)
{
    writer_->SetAdditionalParam(com::Bstr(std::string_view(name)).Get(), value);
}

com::Variant Recorder::GetParameter(const char* name) const
{
    com::Variant value;
    writer_->GetAdditionalParam(com::Bstr(std::string_view(name)).Get(), &value);
    return value;
}

int32_t Recorder::DetectDrives(const std::string& letter)
{
    int32_t const error = Finish(writer_->DetectDrives());
    drives_.clear();
    for (uint16_t drive = 0; drive < Get(&IDataWriter3::get_driveCount); drive++) {
        // The writer tells the letter and name of the selected drive only, so each is selected in
        // turn and the wanted one after the loop.
        writer_->put_driveNum(drive);
        drives_.push_back({GetText(&IDataWriter3::get_driveLetter), NameOfDrive()});
    }
    auto const wanted = std::ranges::find(drives_, letter, &Drive::letter);
    // With drives D and E, "E" gives 1, while "F" is not found and gives 0.
    writer_->put_driveNum(static_cast<uint16_t>(wanted == drives_.end() ? 0 : wanted - drives_.begin()));
    Finish(writer_->StartReciveMediaChange());
    return error;
}

std::string Recorder::NameOfDrive() const
{
    return GetText(&IDataWriter3::get_driveVendor) + " " + GetText(&IDataWriter3::get_driveModel);
}

int32_t Recorder::SelectDrive(int drive)
{
    return Failed(writer_->put_driveNum(static_cast<uint16_t>(drive))) ? kWriterIsBusy : ReadDisc();
}

int Recorder::SelectedDrive() const
{
    return Get(&IDataWriter3::get_driveNum);
}

int32_t Recorder::ReadDisc()
{
    int32_t const error = Finish(writer_->Refresh());
    TakeDisc();
    return error;
}

void Recorder::TakeDisc()
{
    disc_.type = Get(&IDataWriter3::get_discType);
    disc_.state = Get(&IDataWriter3::get_cdState);
    disc_.capacity = Get(&IDataWriter3::get_cdATIPEnabled) ? Get(&IDataWriter3::get_cdATIPVolumeMaxSizeBytes) : 0;
    disc_.id = GetParameter("Disc ID").AsText().value_or("");
    // A file in place of a disc gives the drive its name.
    if (size_t const drive = SelectedDrive(); drive < drives_.size())
        drives_[drive].name = NameOfDrive();

    speeds_.clear();
    if (disc_.type == disc::kUnknownDisc)
        return; // with the reason that the disc writer has for that
    Finish(writer_->DetectWriteSpeedsSet());
    // The writer counts from the slowest, so going backwards puts the fastest first.
    for (int speed = Get(&IDataWriter3::get_writeSpeedCount) - 1; speed >= 0; speed--) {
        writer_->put_writeSpeedNum(static_cast<uint16_t>(speed));
        speeds_.push_back(Get(&IDataWriter3::get_writeSpeedValue));
    }
    SelectSpeed(0);
}

void Recorder::SelectSpeed(int speed)
{
    // Turns the place in speeds_ into the writer's number: of four speeds, 0 becomes 3 and 3
    // becomes 0. With no speeds it would be -1, which is raised to 0.
    writer_->put_writeSpeedNum(static_cast<uint16_t>(std::max<int>(speeds_.size() - 1 - speed, 0)));
}

void Recorder::SetFileSystem(disc::VolumeFileSystem file_system, int32_t udf_version)
{
    SetParameter("UDFVersion", com::Variant::Int(udf_version));
    writer_->put_volumeFileSystem(file_system);
}

int32_t Recorder::Load(const Job& job)
{
    Finish(writer_->ItemDeleteAll());
    loaded_ = job.type;
    if (job.type == kDvdVideoJob)
        SetFileSystem(disc::kDvdVideo, 201);
    else if (job.type == kBluRayJob)
        SetFileSystem(disc::kUdf, 260);
    else
        writer_->put_volumeFileSystem(disc::kData);

    base::Path const path = job.path;
    int32_t const error = Add(path);
    base::Path const certificate = path.parent_path() / "CERTIFICATE";
    std::error_code unknown;
    // For "/films/A/BDMV" this looks for "/films/A/CERTIFICATE". A path that ends in a slash has
    // no file name and gets no second folder.
    bool const beside = job.type == kBluRayJob && path.has_filename() && exists(certificate, unknown);
    return beside && error == disc::kWriterDone ? Add(certificate) : error;
}

int32_t Recorder::Size() const
{
    return Get(&IDataWriter3::get_volumeImageSizeSectors);
}

bool Recorder::Fits() const
{
    int32_t const capacity = CapacityOf(disc_);
    // A capacity of 0 sets no limit, and an image of just the capacity still fits.
    return capacity == 0 || Size() <= capacity;
}

int32_t Recorder::Erase()
{
    return Finish(writer_->EraseStart(1));
}

int32_t Recorder::Write(const Options& options)
{
    writer_->put_volumeLabel(com::Bstr(options.label).Get());
    writer_->put_cdWriteClosed(options.finalize ? 0 : 3);
    SetParameter("cdVerification", com::Variant::Bool(options.verify));
    // The video kinds keep the file system that Load gave them.
    if (loaded_ == kDataJob && GetParameter("Support Joliet").AsInt().value_or(0) != 0)
        SetFileSystem(disc::kUdf, 201);
    return Finish(writer_->WriteStart());
}

void Recorder::Cancel()
{
    writer_->WriteCancel();
}

int32_t Recorder::Eject()
{
    Finish(writer_->TrayUnlock());
    return Finish(writer_->Eject());
}

Recorder::Progress Recorder::ReadProgress() const
{
    int64_t const written = Get(&IDataWriter3::get_sectorsWritten);
    // Half of 2,300,000 sectors gives 50. The product needs 64 bits from 21,474,837 sectors on,
    // and the 1 avoids a division by zero while there is no estimate.
    return {Get(&IDataWriter3::get_writePhase), GetText(&IDataWriter3::get_itemProcessingPath),
        static_cast<int>(written * 100 / std::max(Get(&IDataWriter3::get_sectorsEsitmated), 1))};
}

}
