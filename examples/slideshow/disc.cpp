#include "disc.h"

#include "failure.h"

#include "platform/com/server.h"
#include "titleseal/api/titleseal.h"

#include <algorithm>

namespace slideshow {
namespace {

namespace fs = std::filesystem;

constexpr const char* kParts[] = {"VIDEO_TS", "AUDIO_TS"};

// Others may have put files of their own beside those of a disc.
bool IsOfDisc(const fs::path& file)
{
    std::string const name = file.filename(), kind = file.extension();
    return (name.starts_with("VIDEO_TS.") || name.starts_with("VTS_")) &&
        (kind == ".IFO" || kind == ".BUP" || kind == ".VOB");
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
try {
    Moves moves;
    for (const char* part : kParts) {
        fs::path const place = folder_.path / part, old = work_.Location() / (std::string("old ") + part);
        std::vector<fs::path> kept;
        if (fs::exists(place)) {
            for (auto& file : fs::directory_iterator(place)) {
                if (!IsOfDisc(file.path()))
                    kept.push_back(file.path().filename());
            }
            moves.Add(place, old);
        }
        moves.Add(work_.Location() / part, place);
        for (auto& name : kept)
            moves.Add(old / name, place / name);
    }
    moves.Keep();
} catch (const fs::filesystem_error& error) {
    throw Failure("The slideshow cannot be put into '" + folder_.path.string() + "': " + error.code().message());
}

}
