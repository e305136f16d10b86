#pragma once
// The disc writer, as a program with windows uses it: each call returns when the writer has done it, and OnWait comes
// again and again meanwhile. It may call ReadProgress and Cancel, and nothing else here.

#include "discs.h"
#include "jobs.h"

#include "platform/base/files.h"
#include "platform/com/events.h"
#include "platform/disc/api/data_writer.h"

#include <functional>

namespace disctorch {

// What a call answers that came while another one waits.
inline constexpr int32_t kWriterIsBusy = 7943;

class Recorder {
public:
    // The events come on a thread of the writer. Throws std::runtime_error when there is no disc writer.
    explicit Recorder(std::function<void()> disc_changed = [] { });

    std::function<void()> OnWait = [] { };

    // Results are those of the disc writer, kWriterDone when all went well.

    // More about the last failure, such as the name of a file; may be empty.
    std::string Reason() const { return GetParameter("Last Reason").AsText().value_or(""); }

    struct Drive {
        std::string letter;
        std::string name;
    };
    // Selects the one with that letter, or else the first.
    int32_t DetectDrives(const std::string& letter = "");
    const std::vector<Drive>& Drives() const { return drives_; }
    int32_t SelectDrive(int drive); // reads its disc too
    int SelectedDrive() const;

    int32_t ReadDisc();
    // Takes what the disc writer has read of the disc that it told of.
    void TakeDisc();
    const Disc& InDrive() const { return disc_; }
    const std::vector<int32_t>& Speeds() const { return speeds_; } // the fastest first, which is chosen
    void SelectSpeed(int speed);

    // In place of what was loaded before. After kFileLeftOut the rest is loaded.
    int32_t Load(const Job& job);
    bool IsLoaded() const { return Size() > 0; }
    int32_t Size() const; // in sectors
    bool Fits() const;

    int32_t Erase();
    struct Options {
        std::string label;
        bool verify;
        bool finalize;
    };
    int32_t Write(const Options& options);
    void Cancel();
    int32_t Eject();

    struct Progress {
        int32_t phase;
        std::string path; // of the file that is being written
        int percent;
    };
    Progress ReadProgress() const;

private:
    int32_t Finish(HRESULT begun);
    template <class T>
    T Get(HRESULT (IDataWriter3::*getter)(T*)) const;
    std::string GetText(HRESULT (IDataWriter3::*getter)(BSTR*)) const;
    void SetParameter(const char* name, com::Variant value);
    com::Variant GetParameter(const char* name) const;
    std::string NameOfDrive() const;
    void SetFileSystem(disc::VolumeFileSystem file_system, int32_t udf_version);
    int32_t Add(const base::Path& path) { return Finish(writer_->ItemAdd(com::Bstr(path.string()).Get())); }

    ComPtr<IDataWriter3> writer_;
    com::Connection events_;
    std::vector<Drive> drives_;
    Disc disc_;
    std::vector<int32_t> speeds_;
    JobType loaded_ = kDataJob;
};

}
