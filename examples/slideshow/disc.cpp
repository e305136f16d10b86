#include "disc.h"

#include "failure.h"

#include "platform/com/server.h"
#include "titleseal/api/titleseal.h"

#include <algorithm>

namespace slideshow {
namespace {

namespace fs = std::filesystem;

constexpr const char* kParts[] = {"VIDEO_TS", "AUDIO_TS"};

// What is no part of the old disc, but was put there by somebody, moves into the new one.
void KeepOtherFiles(const fs::path& old, const fs::path& place)
{
    std::error_code none;
    for (auto& file : fs::directory_iterator(old, none)) {
        std::string const name = file.path().filename();
        if (!name.starts_with("VIDEO_TS.") && !name.starts_with("VTS_"))
            fs::rename(file, place / name, none);
    }
}

}

Disc::Folder::Folder(const std::string& name) : path(name)
{
    std::error_code none;
    existed = fs::exists(path, none);
    if (name.find('|') != std::string::npos)
        throw Failure("A folder for a slideshow cannot have a '|' in its name");
    if (!base::CreateFolders(path))
        throw Failure("The folder '" + name + "' cannot be made");
}

Disc::Folder::~Folder()
{
    std::error_code none;
    if (!existed)
        fs::remove(path, none);
}

Disc::Disc(const std::string& folder) : folder_(folder), work_(folder_.path)
{
    if (work_.Location().empty())
        throw Failure("The folder '" + folder + "' cannot be written to");
}

void Disc::CheckSource(const std::string& path) const
{
    std::error_code none;
    fs::path const source = fs::weakly_canonical(path, none);
    fs::path const disc = fs::weakly_canonical(folder_.path / kParts[0], none);
    if (std::ranges::mismatch(disc, source).in1 == disc.end())
        throw Failure("'" + path + "' lies where the new slideshow will be; choose another folder for it");
}

bool Disc::PlayOn()
{
    auto const finalizer = com::Create<CVideoTitlesetFinalizer>();
    if (!finalizer)
        return false;
    com::Bstr const videos((work_.Location() / kParts[0]).string());
    VARIANT_BOOL done = VARIANT_FALSE;
    finalizer->Initialize(videos.Get(), 0, &done);
    if (done)
        finalizer->ReBuildIFOs(videos.Get(), VARIANT_FALSE, &done);
    if (done)
        finalizer->CorrectMainIFO(videos.Get(), &done);
    // Nobody will want the tables back that the disc had for a moment.
    std::error_code none;
    fs::remove_all(work_.Location() / kParts[0] / "BackUp", none);
    return done;
}

void Disc::PutInPlace()
{
    for (const char* part : kParts) {
        fs::path const place = folder_.path / part, old = work_.Location() / (std::string("old ") + part);
        std::error_code none, failed;
        fs::rename(place, old, none);
        fs::rename(work_.Location() / part, place, failed);
        if (failed) {
            fs::rename(old, place, none);
            throw Failure("The slideshow cannot be put into '" + folder_.path.string() + "': " + failed.message());
        }
        KeepOtherFiles(old, place);
    }
}

}
