#include "disc.h"

#include "failure.h"

#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/com/server.h"
#include "platform/dvd/film.h"
#include "platform/dvd/folder.h"
#include "titleseal/api/titleseal.h"

#include <algorithm>
#include <map>

namespace slideshow {
namespace {

namespace fs = std::filesystem;

constexpr char kVideos[] = "VIDEO_TS";
constexpr char kSounds[] = "AUDIO_TS";
// Stands in the disc's main file, so that a later slideshow may take its place.
constexpr std::string_view kMaker = "Pictoreel slideshow";

size_t CountTitleSets(const dvd::Manager& manager)
{
    size_t count = 0;
    for (auto& title : manager.titles)
        count = std::max<size_t>(count, title.title_set);
    return count;
}

bool IsOurs(const dvd::Manager& manager)
{
    return std::string_view(manager.provider.data(), manager.provider.size()).starts_with(kMaker);
}

// The main file comes first.
std::vector<std::string> DiscFiles(const fs::path& videos)
{
    std::vector<std::string> names = dvd::FileNames(videos);
    std::erase_if(names, [](auto& name) { return !dvd::TitleSetOf(name); });
    std::ranges::sort(names, {}, base::LowerAscii);
    return names;
}

// The bytes of all files of a title set, by its table. No limit when that is damaged.
uint64_t SizeOfTitleSet(const fs::path& videos, size_t number)
{
    auto const table = base::ReadFile(dvd::FileIn(videos, dvd::TitleSetFileName(int(number), 0, "IFO")));
    auto const entry = table ? dvd::ReadTitleSetEntry(*table) : std::nullopt;
    return entry ? uint64_t(entry->sectors) * dvd::kSectorSize : UINT64_MAX;
}

// The first file that is no part of a slideshow. It may lie beside one, under a name that continues a title.
std::optional<std::string> FindForeignFile(const fs::path& videos)
{
    auto const manager = dvd::LoadManager(videos);
    size_t const title_sets = manager && IsOurs(*manager) ? CountTitleSets(*manager) : 0;
    std::map<size_t, uint64_t> sizes;
    for (auto& file : DiscFiles(videos)) {
        size_t const title_set = *dvd::TitleSetOf(file);
        std::error_code none;
        sizes[title_set] += fs::file_size(videos / file, none);
        // A slideshow has no menu with pictures.
        bool const is_added = title_set == 0 ? base::EqualIgnoringCase(file, "VIDEO_TS.VOB")
                                             : sizes[title_set] > SizeOfTitleSet(videos, title_set);
        if (title_sets == 0 || title_set > title_sets || is_added)
            return file;
    }
    return std::nullopt;
}

// Moves files and puts them back where they were, unless all is well in the end.
class Moves {
public:
    ~Moves()
    {
        std::error_code none;
        for (auto move = done_.rbegin(); move != done_.rend(); ++move)
            fs::rename(move->second, move->first, none);
    }
    // Throws when it cannot be done.
    void Add(const fs::path& from, const fs::path& to)
    {
        fs::rename(from, to);
        done_.emplace_back(from, to);
    }
    void Keep() { done_.clear(); }

private:
    std::vector<std::pair<fs::path, fs::path>> done_;
};

}

Disc::Folder::Folder(const base::Path& path) : path(path)
{
    std::error_code none;
    is_new_ = !fs::exists(path, none);
    if (path.native().find('|') != std::string::npos)
        throw Failure("A folder for a slideshow cannot have a '|' in its name");
    if (!base::CreateFolders(path))
        throw Failure("The folder '" + path.string() + "' cannot be made" +
            (is_new_ ? "" : ", because something else has that name"));
}

Disc::Folder::~Folder()
{
    std::error_code none;
    if (is_new_)
        fs::remove(path, none);
}

Disc::Disc(const std::string& folder)
    : folder_(folder)
    , videos_(folder_.path / kVideos)
    , sounds_(folder_.path / kSounds)
    , work_(folder_.path)
{
    if (work_.Location().empty())
        throw Failure("The folder '" + folder + "' cannot be written to");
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
    if (error)
        throw Failure("The slideshow cannot be put into '" + videos_.path.string() +
            "': " + (error == std::errc::cross_device_link ? "it lies on another disk" : error.message()));
    fs::remove(place, error);
}

void Disc::CheckThatOldDiscIsOurs() const
{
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

bool Disc::PlayOn()
{
    auto const finalizer = com::Create<CVideoTitlesetFinalizer>();
    if (!finalizer)
        return false;
    com::Bstr const videos((work_.Location() / kVideos).string());
    VARIANT_BOOL done = VARIANT_FALSE;
    finalizer->Initialize(videos.Get(), 0, &done);
    if (done)
        finalizer->ReBuildIFOs(videos.Get(), VARIANT_FALSE, &done);
    if (done)
        finalizer->CorrectMainIFO(videos.Get(), &done);
    return done;
}

void Disc::Sign() const
{
    fs::path const videos = work_.Location() / kVideos;
    auto manager = dvd::LoadManager(videos);
    if (manager) {
        manager->provider.fill(0);
        std::ranges::copy(kMaker, manager->provider.begin());
    }
    if (!manager || !dvd::SaveManager(videos, *manager, CountTitleSets(*manager)))
        throw Failure("The slideshow could not be written to its end; is the disk full?");
}

void Disc::PutInPlace()
try {
    Sign();
    // Another may have come while this one was made.
    CheckThatOldDiscIsOurs();
    fs::path const made = work_.Location() / kVideos, old = work_.Location() / "old";
    fs::create_directory(old);
    auto const old_files = DiscFiles(videos_.path);
    Moves moves;
    // The main file leaves last and comes first: should this be broken off, it still tells whose disc it was.
    for (auto file = old_files.rbegin(); file != old_files.rend(); ++file)
        moves.Add(videos_.path / *file, old / *file);
    for (auto& file : DiscFiles(made))
        moves.Add(made / file, videos_.path / file);
    moves.Keep();
    for (Folder* folder : {&folder_, &videos_, &sounds_})
        folder->Keep();
} catch (const fs::filesystem_error& error) {
    throw Failure("The slideshow cannot be put into '" + folder_.path.string() + "': " + error.code().message());
}

}
