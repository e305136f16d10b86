/*
 * Opens media files, lends their readers out and remembers their settings by path. LockVideoFile
 * hands out a free reader or opens another, so one path may have several records; UnlockVideoFile
 * frees it, and then surplus readers are closed and older ones lose their decoders. A fingerprint,
 * taken before a file is opened, tells whether a reader or setting still fits the file. One file
 * at a time can be opened ahead by PrepareFile, and FinishPreparation turns the result into a
 * record.
 */
#include "video_files_cache.h"

#include "answer.h"
#include "progress_relay.h"

#include "platform/com/server.h"

#include <algorithm>

namespace vidoshift {
namespace {

// Whoever had a DVD before may have chosen another of its films.
bool ShowsUsualFilm(IVideoFile3& reader)
{
    auto const dvd = com::Query<IDVDFile3>(&reader);
    return !dvd || !Failed(dvd->SelectProgramChain(-1));
}

}

// Decoders of large pictures hold some hundred megabytes. Only the readers used last keep theirs, for a caller that
// jumps about between a few clips.
constexpr ptrdiff_t kMostDecoders = 4;

HRESULT CKIVVideoFilesCache::GetFileSetting(BSTR bsFilePath, IKIVVideoFileSetting** pVal)
{
    if (!pVal)
        return S_FALSE;
    *pVal = nullptr;
    std::lock_guard lock(mutex_);
    std::string const path = com::ToUtf8(bsFilePath);
    FileFingerprint const fingerprint = ReadFileFingerprint(path);
    if (auto const known = known_files_.find(path); known != known_files_.end()) {
        if (known->second.fingerprint == fingerprint) {
            com::HandOut(known->second.setting, pVal);
            return S_OK;
        }
        // The file has changed, so its old setting is of no use. If it is gone altogether, there
        // is nothing to open.
        known_files_.erase(known);
        std::error_code error;
        if (!std::filesystem::exists(path, error))
            return S_FALSE;
    }

    ComPtr<IVideoFile3> reader;
    if (HRESULT const opened = OpenReader(path, reader); opened != S_OK)
        return opened;
    if (std::ssize(records_) <= max_files_count_)
        records_.push_back({path, reader, fingerprint, false});
    com::HandOut(FindOrMakeSetting(path, fingerprint, reader.Get()), pVal);
    return S_OK;
}

HRESULT CKIVVideoFilesCache::get_MaxFilesCount(int32_t* pVal)
{
    return Answer(pVal, max_files_count_);
}

HRESULT CKIVVideoFilesCache::put_MaxFilesCount(int32_t newVal)
{
    // Closes nothing by itself; the new limit counts from the next Trim, when a reader is lent or
    // given back.
    max_files_count_ = newVal;
    return S_OK;
}

HRESULT CKIVVideoFilesCache::PrepareFile(BSTR bsFilePath)
{
    std::lock_guard lock(mutex_);
    // There is room for one preparation, so this waits for an earlier one to end.
    FinishPreparation();
    std::string const path = com::ToUtf8(bsFilePath);
    if (FindUnlocked(path) != records_.end())
        return S_OK;
    auto const reader = com::Create<CVideoFile3>();
    if (reader)
        preparation_ = {
            path, ReadFileFingerprint(path), reader, std::async([reader, path] { return reader->Open(path); })};
    return S_OK;
}

HRESULT CKIVVideoFilesCache::LockVideoFile(BSTR bsFilePath, IUnknown** ppunkVal)
{
    if (!ppunkVal)
        return S_FALSE;
    *ppunkVal = nullptr;
    std::unique_lock lock(mutex_);
    FinishPreparation();
    std::string const path = com::ToUtf8(bsFilePath);
    FileFingerprint const fingerprint = ReadFileFingerprint(path);
    // A record that no longer fits is erased and the search starts again, since erasing makes the
    // iterator invalid.
    for (auto record = FindUnlocked(path); record != records_.end(); record = FindUnlocked(path)) {
        if (record->fingerprint == fingerprint && ShowsUsualFilm(*record->reader)) {
            record->locked = true;
            // LetRest may have taken the video track away; the borrower must get the reader with
            // its track selected.
            if (auto const track = std::exchange(record->resting_track, std::nullopt))
                record->reader->SetVideoTrackNumber(*track);
            com::HandOut(record->reader, ppunkVal);
            return S_OK;
        }
        records_.erase(record);
        known_files_.erase(path);
    }

    // Several threads may open files at once.
    lock.unlock();
    ComPtr<IVideoFile3> reader;
    if (HRESULT const opened = OpenReader(path, reader); opened != S_OK)
        return opened;
    lock.lock();
    // Entered as locked, so that Trim below cannot close the reader that is about to be handed
    // out.
    records_.push_back({path, reader, fingerprint, true});
    FindOrMakeSetting(path, fingerprint, reader.Get());
    Trim();
    com::HandOut(reader, ppunkVal);
    return S_OK;
}

HRESULT CKIVVideoFilesCache::UnlockVideoFile(IUnknown* punkVal)
{
    std::lock_guard lock(mutex_);
    for (Record& record : records_) {
        if (record.locked && com::IsSameObject(record.reader.Get(), punkVal)) {
            record.locked = false;
            // The running number tells LetRest which readers were used last.
            record.returned = ++returned_;
        }
    }
    // Trim goes first, so that readers it closes do not take a place among those that keep a
    // decoder.
    Trim();
    LetRest();
    return S_OK;
}

HRESULT CKIVVideoFilesCache::Clear()
{
    std::lock_guard lock(mutex_);
    // Readers that are lent out lose their records too; giving one back later finds no match and
    // changes nothing.
    preparation_ = {};
    records_.clear();
    known_files_.clear();
    return S_OK;
}

HRESULT CKIVVideoFilesCache::RemoveVideoFile(BSTR bsFilePath)
{
    std::lock_guard lock(mutex_);
    // Brings a file that is still being prepared into the records, so that it can be removed as
    // well. The known setting stays.
    FinishPreparation();
    std::erase_if(records_, [path = com::ToUtf8(bsFilePath)](auto& record) { return record.path == path; });
    return S_OK;
}

void CKIVVideoFilesCache::LearnFiles(const std::vector<std::string>& paths)
{
    std::lock_guard lock(mutex_);
    std::map<std::string, std::future<KnownFile>> learned;
    for (const std::string& path : paths) {
        // Files open side by side while this thread holds the lock and waits for them. Learn must
        // therefore never need the lock, which is why it is static and returns its result.
        if (!known_files_.contains(path) && !learned.contains(path))
            learned[path] = std::async(&CKIVVideoFilesCache::Learn, path);
    }
    for (auto& [path, file] : learned) {
        // A file that failed or was cancelled is not entered, so GetFileSetting opens it later
        // with progress events.
        if (KnownFile known = file.get(); known.setting)
            known_files_[path] = std::move(known);
    }
}

// Without a setting when the file does not open. One that tells its progress takes long: the caller's sinks shall hear
// of it and may cancel, so it is opened later, where they can.
CKIVVideoFilesCache::KnownFile CKIVVideoFilesCache::Learn(const std::string& path)
{
    KnownFile known{nullptr, ReadFileFingerprint(path)};
    auto const reader = com::Create<CVideoFile3>();
    if (!reader)
        return known;
    // The last argument of the event points to the cancel flag, so the first report of progress
    // stops the opening.
    auto const cancel = com::Make<ProgressRelay<_IVideoFile3Events>>(
        [](std::vector<com::Variant> progress) { *progress.back().pboolVal = VARIANT_TRUE; });
    com::Connection const connection(reader.Get(), _IVideoFile3Events::Iid, cancel->Identity());
    if (reader->Open(path) == S_OK) {
        known.setting = com::Make<CKIVVideoFileSetting>();
        known.setting->FillFromFile(path, reader.Get());
    }
    return known;
}

HRESULT CKIVVideoFilesCache::OpenReader(const std::string& path, ComPtr<IVideoFile3>& reader)
{
    auto const opening = com::Create<CVideoFile3>();
    if (!opening)
        return E_NOINTERFACE;
    auto const relay = com::Make<ProgressRelay<_IVideoFile3Events>>([this](std::vector<com::Variant> progress) {
        Fire(_IKIVVideoFilesCacheEvents::kProcessVideoFile, std::move(progress));
    });
    // Must live until Open returns; it ends with this method, and so the relay does not outlast
    // its use of this object.
    com::Connection const connection(opening.Get(), _IVideoFile3Events::Iid, relay->Identity());
    HRESULT const opened = opening->Open(path);
    if (opened == S_OK)
        reader = opening;
    return opened;
}

void CKIVVideoFilesCache::FinishPreparation()
{
    Preparation done = std::exchange(preparation_, {});
    // The reader is tested first, because an empty preparation has no future to ask. Asking waits
    // until the file is open. A failure is dropped here; LockVideoFile opens the file again and
    // returns the error.
    if (!done.reader || done.opened.get() != S_OK)
        return;
    records_.push_back({done.path, done.reader, done.fingerprint, false});
    FindOrMakeSetting(done.path, done.fingerprint, done.reader.Get());
}

std::vector<CKIVVideoFilesCache::Record>::iterator CKIVVideoFilesCache::FindUnlocked(const std::string& path)
{
    return std::ranges::find_if(records_, [&](auto& record) { return !record.locked && record.path == path; });
}

// The file's setting, made from the reader when there is none of the file as it is now.
const ComPtr<CKIVVideoFileSetting>& CKIVVideoFilesCache::FindOrMakeSetting(
    const std::string& path, const FileFingerprint& fingerprint, IVideoFile3* reader)
{
    // Adds an empty entry for a new path, which the missing setting then reveals.
    KnownFile& known = known_files_[path];
    if (!known.setting || known.fingerprint != fingerprint) {
        known = {com::Make<CKIVVideoFileSetting>(), fingerprint};
        known.setting->FillFromFile(path, reader);
    }
    return known.setting;
}

// Closes the files that were opened first; those lent out stay.
void CKIVVideoFilesCache::Trim()
{
    // With a limit of 5 and seven records, the first of them lent out, the second and third are
    // closed. When too many are lent out, the count stays above the limit.
    for (auto record = records_.begin(); record != records_.end() && std::ssize(records_) > max_files_count_;)
        record = record->locked ? record + 1 : records_.erase(record);
}

// A reader without a video track has no decoder.
void CKIVVideoFilesCache::LetRest()
{
    std::vector<Record*> awake;
    for (Record& record : records_) {
        if (!record.locked && !record.resting_track)
            awake.push_back(&record);
    }
    // Sorts pointers, so the records keep their order of opening for Trim. Readers never given
    // back have 0 and rest first. Of six awake, the four returned last keep their decoders.
    std::ranges::sort(awake, std::greater(), &Record::returned);
    for (ptrdiff_t i = kMostDecoders; i < std::ssize(awake); i++) {
        // The track is noted before it is deselected, since LockVideoFile needs it to wake the
        // reader.
        awake[i]->resting_track = awake[i]->reader->VideoTrackNumber();
        awake[i]->reader->SetVideoTrackNumber(-1);
    }
}

}
