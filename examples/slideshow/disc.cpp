#include "disc.h"

#include "failure.h"

#include <algorithm>

namespace slideshow {
namespace {

namespace fs = std::filesystem;

constexpr const char* kParts[] = {"VIDEO_TS", "AUDIO_TS"};

// Makes sure that the folder exists.
const std::string& Made(const std::string& folder)
{
    if (!base::CreateFolders(folder))
        throw Failure("The folder '" + folder + "' cannot be made");
    return folder;
}

}

Disc::Disc(const std::string& folder) : folder_(Made(folder)), work_(folder_)
{
    if (work_.Location().empty())
        throw Failure("The folder '" + folder + "' cannot be written to");
}

void Disc::CheckSource(const std::string& path) const
{
    std::error_code none;
    fs::path const source = fs::weakly_canonical(path, none);
    fs::path const disc = fs::weakly_canonical(folder_ / kParts[0], none);
    if (std::ranges::mismatch(disc, source).in1 == disc.end())
        throw Failure("'" + path + "' lies where the new slideshow will be; choose another folder for it");
}

void Disc::PutInPlace()
{
    for (const char* part : kParts) {
        std::error_code failed;
        if (fs::exists(folder_ / part))
            fs::rename(folder_ / part, work_.Location() / (std::string("old ") + part), failed);
        if (!failed)
            fs::rename(work_.Location() / part, folder_ / part, failed);
        if (failed)
            throw Failure("The slideshow cannot be put into '" + folder_.string() + "': " + failed.message());
    }
}

}
