#include "disc.h"

#include "part.h"

#include "platform/base/reason.h"
#include "platform/base/text.h"
#include "platform/dvd/film.h"
#include "platform/dvd/folder.h"
#include "titleseal/api/titleseal.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <map>
#include <random>
#include <sys/file.h>

namespace slideshow {
namespace {

namespace fs = std::filesystem;

constexpr char kVideos[] = "VIDEO_TS";
constexpr char kSounds[] = "AUDIO_TS";
// Stands in the disc's main file, so that a later slideshow may take its place. With the number that follows it is also
// in each of the disc's title sets, and in no other disc; older slideshows have no number.
constexpr std::string_view kMaker = "Pictoreel slideshow";
constexpr size_t kMarkSize = std::tuple_size_v<decltype(dvd::Manager::provider)>;
// In a title set's table: the first sector's end, which is not in use.
constexpr size_t kPlaceOfMark = dvd::kSectorSize - kMarkSize;
// More than a disc's tables take while they are replaced.
constexpr uint64_t kRoomForTables = 16 << 20;

size_t CountTitleSets(const dvd::Manager& manager)
{
    size_t count = 0;
    for (auto& title : manager.titles)
        count = std::max<size_t>(count, title.title_set);
    return count;
}

std::string NewMark()
{
    std::string mark = std::string(kMaker) + ' ' + std::to_string(std::random_device()());
    mark.resize(kMarkSize);
    return mark;
}

// Empty for the discs of others.
std::string_view MarkOf(const dvd::Manager& manager)
{
    std::string_view const mark(manager.provider.data(), kMarkSize);
    return mark.starts_with(kMaker) ? mark : std::string_view();
}

// Whether a title set belongs to the disc with that mark, as far as the mark tells.
bool HasMark(std::string_view table, std::string_view mark)
{
    bool const has_number = mark[kMaker.size()] != 0;
    return !has_number || (table.size() >= dvd::kSectorSize && table.substr(kPlaceOfMark, kMarkSize) == mark);
}

// The disc's folder of that name, in whichever case its letters are: on a disc they are all capitals. Throws when there
// are several.
fs::path FolderOfDisc(const fs::path& folder, const char* name)
{
    std::vector<std::string> names = dvd::FileNames(folder);
    std::erase_if(names, [&](auto& other) { return !base::EqualIgnoringCase(other, name); });
    if (names.size() > 1)
        throw Failure("In '" + folder.string() + "' lie '" + names[0] + "' and '" + names[1] +
            "', which are the same on a disc; choose another folder for the slideshow");
    return folder / (names.empty() ? name : names[0]);
}

// Only one slideshow at a time is made in a folder.
base::Descriptor LockFolder(const fs::path& folder)
{
    base::Descriptor lock(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (!lock)
        throw Failure("The folder '" + folder.string() + "' cannot be read: " + base::ReasonOf(base::LastError()));
    // Some file systems know no locks.
    if (flock(lock.Number(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK)
        throw Failure("The folder '" + folder.string() + "' is in use: another slideshow is being made there");
    return lock;
}

// After a slideshow was killed the folder is put in order first.
Replacement PrepareReplacement(const fs::path& videos)
{
    Replacement replacement(videos);
    try {
        replacement.CleanUp();
    } catch (const fs::filesystem_error& error) {
        throw Failure("'" + replacement.WaitingPlace().string() +
            "' is in the way, and cannot be cleared up: " + base::ReasonOf(error.code()));
    }
    return replacement;
}

// The main file comes first.
std::vector<std::string> DiscFiles(const fs::path& videos)
{
    std::vector<std::string> names = dvd::FileNames(videos);
    std::erase_if(names, [](auto& name) { return !dvd::TitleSetOf(name); });
    std::ranges::sort(names, {}, base::LowerAscii);
    return names;
}

// The bytes that all files of a title set may have, by its table: none when that belongs to another disc. No limit when
// it is damaged.
uint64_t SizeOfTitleSet(const fs::path& videos, size_t number, std::string_view mark)
{
    auto const table = base::ReadFile(dvd::FileIn(videos, dvd::TitleSetFileName(int(number), 0, "IFO")));
    if (table && !HasMark(*table, mark))
        return 0;
    auto const entry = table ? dvd::ReadTitleSetEntry(*table) : std::nullopt;
    return entry ? uint64_t(entry->sectors) * dvd::kSectorSize : UINT64_MAX;
}

// A table that cannot be read does not tell whose disc it is.
void CheckThatTablesCanBeRead(const fs::path& videos)
{
    for (auto& name : DiscFiles(videos)) {
        fs::path const file = videos / name;
        if (!base::EqualIgnoringCase(file.extension().native(), ".VOB") && !base::ReadFile(file))
            throw Failure("'" + file.string() + "' cannot be read: " + base::ReasonOf(base::LastError()));
    }
}

// The first file that is no part of a slideshow. It may lie beside one, under a name that continues a title, or in the
// place of one of its files.
std::optional<std::string> FindForeignFile(const fs::path& videos)
{
    auto const manager = dvd::LoadManager(videos);
    std::string_view const mark = manager ? MarkOf(*manager) : std::string_view();
    size_t const title_sets = mark.empty() ? 0 : CountTitleSets(*manager);
    std::map<size_t, uint64_t> sizes;
    for (auto& file : DiscFiles(videos)) {
        size_t const title_set = *dvd::TitleSetOf(file);
        if (title_sets == 0 || title_set > title_sets)
            return file;
        std::error_code none;
        sizes[title_set] += fs::file_size(videos / file, none);
        // A slideshow has no menu with pictures.
        bool const is_added = title_set == 0 ? base::EqualIgnoringCase(file, "VIDEO_TS.VOB")
                                             : sizes[title_set] > SizeOfTitleSet(videos, title_set, mark);
        if (is_added)
            return file;
    }
    return std::nullopt;
}

}

Disc::Folder::Folder(const base::Path& path) : path(path)
{
    std::error_code none, error;
    is_new_ = !fs::exists(path, none);
    if (path.native().find('|') != std::string::npos)
        throw Failure("A folder for a slideshow cannot have a '|' in its name");
    fs::create_directories(path, error);
    if (!fs::is_directory(path, none))
        throw Failure("The folder '" + path.string() + "' cannot be made" +
            (is_new_ ? ": " + error.message() : ", because something else has that name"));
}

Disc::Folder::~Folder()
{
    std::error_code none;
    if (is_new_)
        fs::remove(path, none);
}

Disc::Disc(const std::string& folder)
    : folder_(folder)
    , lock_(LockFolder(folder_.path))
    , replacement_(PrepareReplacement(FolderOfDisc(folder_.path, kVideos)))
    , videos_(FolderOfDisc(folder_.path, kVideos))
    , sounds_(FolderOfDisc(folder_.path, kSounds))
    , work_(folder_.path)
{
    if (work_.Location().empty()) {
        std::error_code const reason = base::LastError();
        throw reason == std::errc::no_space_on_device
            ? DiskFull(folder)
            : Failure("The folder '" + folder + "' cannot be written to: " + base::ReasonOf(reason));
    }
    CheckThatFilesCanComeIn();
    CheckThatOldDiscIsOurs();
}

// It may be a link to another disk, or not be ours to change.
void Disc::CheckThatFilesCanComeIn() const
{
    fs::path const test = work_.Location() / "test", place = videos_.path / work_.Location().filename();
    std::error_code error;
    fs::create_directory(test, error);
    if (!error)
        fs::rename(test, place, error);
    if (!error)
        fs::rename(place, replacement_.WaitingPlace(), error);
    std::error_code none;
    for (auto& moved : {place, replacement_.WaitingPlace()})
        fs::remove(moved, none);
    if (error == std::errc::no_space_on_device)
        throw DiskFull(folder_.path);
    if (error)
        throw Failure("The slideshow cannot be put into '" + videos_.path.string() +
            "': " + (error == std::errc::cross_device_link ? "it lies on another disk" : error.message()));
    try {
        replacement_.CheckThatOldCanGo();
    } catch (const fs::filesystem_error& refused) {
        throw Failure("'" + refused.path1().string() +
            "' cannot make way for the new slideshow: " + base::ReasonOf(refused.code()));
    }
}

void Disc::CheckThatOldDiscIsOurs() const
{
    FolderOfDisc(folder_.path, kVideos);
    CheckThatTablesCanBeRead(videos_.path);
    if (auto const file = FindForeignFile(videos_.path))
        throw Failure("'" + (videos_.path / *file).string() +
            "' belongs to another DVD, which stays as it is; choose another folder for the slideshow");
}

void Disc::CheckSource(const std::string& path) const
{
    std::error_code none;
    fs::path const disc = fs::weakly_canonical(videos_.path, none);
    std::vector<base::Path> read = dvd::FilesOfDisc(path);
    read.push_back(path);
    if (std::ranges::any_of(read, [&](const fs::path& file) {
            return std::ranges::mismatch(disc, fs::weakly_canonical(file, none)).in1 == disc.end();
        }))
        throw Failure("'" + path + "' lies where the new slideshow will be; choose another folder for the slideshow");
}

bool Disc::HasOldSlideshow() const
{
    return !DiscFiles(videos_.path).empty();
}

void Disc::PlayOn()
{
    auto const finalizer = CreatePart<CVideoTitlesetFinalizer>();
    com::Bstr const videos((work_.Location() / kVideos).string());
    VARIANT_BOOL done = VARIANT_FALSE;
    finalizer->Initialize(videos.Get(), 0, &done);
    if (done)
        finalizer->ReBuildIFOs(videos.Get(), VARIANT_FALSE, &done);
    if (done)
        finalizer->CorrectMainIFO(videos.Get(), &done);
    if (done)
        return;
    com::Variant reason;
    finalizer->GetAdditionalParam(com::Bstr("Last Reason").Get(), &reason);
    ThrowUnfinished(reason.AsText().value_or(""));
}

void Disc::Sign() const
try {
    fs::path const videos = work_.Location() / kVideos;
    auto manager = dvd::LoadManager(videos);
    if (!manager)
        throw Failure(std::string(dvd::kManagerFileName) + " is damaged");
    std::string const mark = NewMark();
    std::ranges::copy(mark, manager->provider.begin());
    size_t const title_sets = CountTitleSets(*manager);
    std::vector<base::FileContent> tables;
    for (size_t number = 1; number <= title_sets; number++) {
        std::string const name = dvd::TitleSetFileName(int(number), 0, "IFO");
        auto table = base::ReadFile(videos / name);
        if (!table)
            throw fs::filesystem_error("", videos / name, base::LastError());
        if (table->size() < dvd::kSectorSize)
            throw Failure(name + " is damaged");
        table->replace(kPlaceOfMark, kMarkSize, mark);
        tables.push_back({videos / name, *table});
        tables.push_back({videos / dvd::CopyName(name), std::move(*table)});
    }
    base::ReplaceFiles(tables);
    if (!dvd::SaveManager(videos, *manager, title_sets))
        throw Failure("a table is damaged");
} catch (const std::exception& error) {
    ThrowUnfinished(base::ReasonOf(error));
}

void Disc::ThrowUnfinished(const std::string& reason) const
{
    auto const room = base::FreeSpace(work_.Location());
    if (room && *room < kRoomForTables)
        throw DiskFull(folder_.path);
    std::string const because = reason.empty() ? "" : ": " + reason.substr(0, reason.find('\n'));
    throw Failure("The slideshow could not be finished" + because);
}

void Disc::Finish()
{
    Sign();
    try {
        Replacement::Sync(work_.Location() / kVideos);
    } catch (const fs::filesystem_error& error) {
        ThrowNotReplaced(error.code());
    }
}

void Disc::PutInPlace()
{
    // Another may have come while this one was made.
    CheckThatOldDiscIsOurs();
    try {
        replacement_.Exchange(work_.Location() / kVideos);
    } catch (const fs::filesystem_error& error) {
        ThrowNotReplaced(error.code());
    }
    for (Folder* folder : {&folder_, &videos_, &sounds_})
        folder->Keep();
    try {
        replacement_.CleanUp();
    } catch (const fs::filesystem_error&) {
        // The old slideshow still takes room, until the next one is made here.
    }
}

void Disc::ThrowNotReplaced(std::error_code reason) const
{
    std::string rest;
    try {
        replacement_.CleanUp();
    } catch (const fs::filesystem_error&) {
        rest = "; what it lacks now is in '" + replacement_.WaitingPlace().string() +
            "' and comes back when you make a slideshow there again";
    }
    if (reason == std::errc::no_space_on_device && rest.empty())
        throw DiskFull(folder_.path);
    throw Failure("The slideshow cannot be put into '" + folder_.path.string() + "': " + base::ReasonOf(reason) + rest);
}

}
