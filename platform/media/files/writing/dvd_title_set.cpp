#include "dvd_title_set.h"

#include "sub_picture_track.h"

#include "platform/base/numbers.h"
#include "platform/base/text.h"
#include "platform/com/results.h"
#include "platform/dvd/folder.h"
#include "platform/media/files/ffmpeg/handles.h"
#include "platform/media/video_file.h"

#include <algorithm>
#include <csignal>
#include <cstdio>
#include <mutex>
#include <ranges>
#include <sys/socket.h>

namespace media::files {
namespace {

namespace fs = std::filesystem;

constexpr int32_t kMostTitleSets = 99;
constexpr size_t kMostChapters = 99;
constexpr size_t kTestSize = 1 << 20;
constexpr size_t kSentAtOnce = 1 << 16;
constexpr char kVideoFolder[] = "VIDEO_TS";
constexpr char kAudioFolder[] = "AUDIO_TS";

// Several writers may finish in one folder at a time.
std::mutex contents_mutex;

// Beside VIDEO_TS. Old files wait there, safe from whoever clears up, until the new ones are in their places.
fs::path WaitingPlace(const fs::path& root)
{
    return root / std::string(base::kUnfinished).append("replacement");
}

std::string Prefix(int32_t title_set)
{
    return std::string("VTS_") + (title_set < 10 ? "0" : "") + base::ToText(int64_t(title_set)) + "_";
}

std::string InfoFile(int32_t title_set)
{
    return Prefix(title_set) + "0.IFO";
}

// The information file comes last: where it is, the others are.
std::vector<std::string> FilesOf(const fs::path& folder, std::string_view prefix)
{
    std::vector<std::string> names = dvd::FileNames(folder);
    std::erase_if(names, [&](auto& name) { return !name.starts_with(prefix); });
    std::ranges::partition(names, [](auto& name) { return !name.ends_with(".IFO"); });
    return names;
}

uintmax_t SizeOfVideos(const fs::path& folder)
{
    uintmax_t size = 0;
    for (auto& name : dvd::FileNames(folder))
        size += name.ends_with(".VOB") ? fs::file_size(folder / name) : 0;
    return size;
}

// The folders that are missing above and at the path, the innermost first.
std::vector<fs::path> MissingFolders(fs::path path)
{
    std::vector<fs::path> missing;
    std::error_code error;
    for (; !path.empty() && !fs::exists(path, error); path = path.parent_path())
        missing.push_back(path);
    return missing;
}

// One colour on a line, in hexadecimal digits.
std::string PaletteText()
{
    std::string text;
    for (uint32_t const color : kSubPictureColors) {
        for (int shift = 20; shift >= 0; shift -= 4)
            text += "0123456789abcdef"[color >> shift & 15];
        text += '\n';
    }
    return text;
}

std::vector<std::string> Author(const fs::path& folder, const fs::path& xml)
{
    return {"dvdauthor", "-o", folder, "-x", xml};
}

}

DvdTitleSet::DvdTitleSet(const base::Path& folder, const DvdSettings& settings) : settings_(settings)
{
    std::error_code error;
    fs::path path = fs::absolute(folder, error).lexically_normal();
    if (!path.has_filename())
        path = path.parent_path();
    bool const is_video = base::EqualIgnoringCase(path.filename().native(), kVideoFolder);
    root_ = is_video ? path.parent_path() : path;
    video_ = is_video || !settings.prepare_folder ? path : path / kVideoFolder;
}

DvdTitleSet::~DvdTitleSet()
{
    if (author_)
        author_->End();
    if (listener_.valid())
        listener_.wait();
    private_.reset();
    if (committed_)
        return;
    std::error_code error;
    for (auto& folder : made_folders_)
        fs::remove(folder, error);
}

HRESULT DvdTitleSet::Open()
{
    if (settings_.title_set < 0 || settings_.title_set > kMostTitleSets)
        return E_INVALIDARG;
    made_folders_ = MissingFolders(video_);
    // A link would lead old files to somebody else's.
    if (!base::CreateFolders(video_) || fs::is_symlink(WaitingPlace(root_)))
        return kFileNotWritable;
    private_.emplace(root_);
    if (private_->Location().empty())
        return SystemResult();

    base::Path const xml = private_->Location() / "titles.xml";
    int ends[2];
    if (!base::ReplaceFileQuickly(xml, TitleSetXml()) || !base::ReplaceFileQuickly(Palette(), PaletteText()) ||
        socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        return SystemResult();
    stream_ = base::Descriptor(ends[0]);
    author_.emplace(
        Author(private_->Location() / "titles", xml), base::Process::Output::ReadWithErrors, base::Descriptor(ends[1]));
    if (!author_->Started())
        return StartFailure(author_->StartError());
    listener_ = std::async(std::launch::async, [this] { author_->DropOutput(); });
    return S_OK;
}

HRESULT DvdTitleSet::Write(const uint8_t* bytes, int count)
{
    // The muxer writes pack by pack.
    unsent_.insert(unsent_.end(), bytes, bytes + count);
    return unsent_.size() < kSentAtOnce ? S_OK : Send();
}

HRESULT DvdTitleSet::Send()
{
    for (size_t done = 0; done < unsent_.size();) {
        ssize_t const sent = send(stream_.Number(), &unsent_[done], unsent_.size() - done, MSG_NOSIGNAL);
        if (sent < 0 && errno == EINTR)
            continue;
        if (sent < 0) {
            stream_.Close();
            return AuthoringFailure(author_->Wait());
        }
        done += sent;
    }
    sent_ += unsent_.size();
    unsent_.clear();
    return S_OK;
}

HRESULT DvdTitleSet::Commit()
try {
    if (HRESULT const result = Send(); Failed(result))
        return result;
    stream_.Close();
    base::Path const titles = private_->Location() / "titles" / kVideoFolder;
    // dvdauthor takes a stream that it can't read further for a short one.
    if (author_->Wait() != 0 || !fs::exists(titles / InfoFile(1)) || SizeOfVideos(titles) != sent_)
        return AuthoringFailure(author_->Wait());

    std::lock_guard lock(contents_mutex);
    BringBackReplacedFiles();
    for (int32_t number = 1; settings_.title_set == 0 && number <= kMostTitleSets; number++) {
        if (!fs::exists(video_ / InfoFile(number)))
            settings_.title_set = number;
    }
    if (settings_.title_set == 0)
        return kFileNotWritable;
    if (HRESULT const result = AuthorContents(); Failed(result))
        return result;
    if (HRESULT const result = MoveAll(PlanMoves()); Failed(result))
        return result;

    if (base::EqualIgnoringCase(video_.filename().native(), kVideoFolder))
        base::CreateFolders(root_ / kAudioFolder);
    committed_ = true;
    return S_OK;
} catch (const fs::filesystem_error& error) {
    return SystemResult(error.code());
}

// The table of contents needs the information files only, and takes title sets as far as none is missing between them.
// The rest gets in when the missing ones have come.
HRESULT DvdTitleSet::AuthorContents()
{
    base::Path const contents = private_->Location() / "contents";
    base::Path const infos = contents / kVideoFolder;
    if (!base::CreateFolders(infos))
        return SystemResult();

    int32_t count = 0;
    for (int32_t number = 1; number <= kMostTitleSets; number++) {
        bool const is_new = number == settings_.title_set;
        base::Path const info =
            is_new ? private_->Location() / "titles" / kVideoFolder / InfoFile(1) : video_ / InfoFile(number);
        if (!fs::exists(info))
            break;
        auto const table = base::ReadFile(info);
        if (!table || !base::ReplaceFileQuickly(infos / InfoFile(number), *table))
            return SystemResult();
        count++;
    }
    if (count == 0)
        return S_OK;

    xml::Node author = xml::CreateElement("dvdauthor");
    author.SetAttribute("allgprm", "yes");
    xml::Node manager = author.AddChild("vmgm");
    manager.AddChild("fpc").SetText("jump title 1;");
    // A title menu without a picture. A disc that plays from title to title ends there, with 100 in register 15; a
    // viewer who presses the menu button goes on watching.
    xml::Node menus = manager.AddChild("menus");
    // Without a picture dvdauthor takes the size only from here, and writes no television system without it.
    AddVideo(menus).SetAttribute("resolution", "720xfull");
    xml::Node menu = menus.AddChild("pgc");
    menu.SetAttribute("entry", "title");
    menu.AddChild("post").SetText("if (g15 eq 100) exit; resume;");
    base::Path const xml = private_->Location() / "contents.xml";
    if (!base::ReplaceFileQuickly(xml, author.Xml()))
        return SystemResult();
    auto const run = base::RunProgram(Author(contents, xml));
    if (run.start_error)
        return StartFailure(run.start_error);
    return run.exit_code == 0 ? S_OK : AuthoringFailure(run.exit_code);
}

std::vector<DvdTitleSet::Move> DvdTitleSet::PlanMoves() const
{
    base::Path const old = WaitingPlace(root_);
    std::string const prefix = Prefix(settings_.title_set);
    std::vector<Move> moves;
    // Without its table of contents a folder does not look whole: it goes first and comes last.
    for (std::string_view const replaced : {std::string_view("VIDEO_TS."), std::string_view(prefix)}) {
        for (auto& name : FilesOf(video_, replaced) | std::views::reverse)
            moves.push_back({video_ / name, old / name});
    }
    base::Path const titles = private_->Location() / "titles" / kVideoFolder;
    for (auto& name : FilesOf(titles, Prefix(1)))
        moves.push_back({titles / name, video_ / (prefix + name.substr(prefix.size()))});
    base::Path const contents = private_->Location() / "contents" / kVideoFolder;
    for (auto& name : FilesOf(contents, "VIDEO_TS."))
        moves.push_back({contents / name, video_ / name});
    return moves;
}

// Either every file gets to its place or all are where they were. Should even the way back be barred, the next title
// set tries it again.
HRESULT DvdTitleSet::MoveAll(const std::vector<Move>& moves) const
{
    base::Path const old = WaitingPlace(root_);
    if (!fs::create_directory(old))
        return kFileNotWritable;
    std::error_code none;
    for (size_t i = 0; i < moves.size(); i++) {
        if (rename(moves[i].from.c_str(), moves[i].to.c_str()) == 0)
            continue;
        HRESULT const result = SystemResult();
        while (i-- > 0 && rename(moves[i].to.c_str(), moves[i].from.c_str()) == 0) { }
        fs::remove(old, none);
        return result;
    }
    fs::remove_all(old, none);
    return S_OK;
}

// A program was killed while it moved files, or could not move them back. Where an information file is in its place, it
// had brought all new files.
void DvdTitleSet::BringBackReplacedFiles() const
{
    base::Path const place = WaitingPlace(root_);
    base::Descriptor const opened = base::OpenFolder(place);
    if (!opened)
        return;
    fs::path const old = base::PathTo(opened);
    for (auto& name : FilesOf(old, "")) {
        int const title_set = static_cast<int>(dvd::TitleSetOf(name).value_or(0));
        if (!fs::exists(video_ / (title_set ? InfoFile(title_set) : dvd::kManagerFileName)))
            fs::rename(old / name, video_ / name);
    }
    if (std::error_code const error = base::RemoveFolder(place, opened))
        throw fs::filesystem_error("", place, error);
}

xml::Node DvdTitleSet::AddVideo(xml::Node parent) const
{
    xml::Node video = parent.AddChild("video");
    video.SetAttribute("format", settings_.pal ? "pal" : "ntsc");
    video.SetAttribute("aspect", settings_.wide ? "16:9" : "4:3");
    if (settings_.wide)
        video.SetAttribute("widescreen", "nopanscan");
    return video;
}

std::string DvdTitleSet::TitleSetXml() const
{
    std::vector<double> begins = settings_.chapters;
    begins.push_back(0);
    std::ranges::sort(begins);
    begins.erase(std::unique(begins.begin(), begins.end()), begins.end());
    std::string chapters;
    for (size_t i = 0; i < std::min(begins.size(), kMostChapters); i++)
        chapters += (i ? "," : "") + base::ToFixed(std::max(begins[i], 0.0) / 1000, 3);

    xml::Node author = xml::CreateElement("dvdauthor");
    xml::Node titles = author.AddChild("titleset").AddChild("titles");
    AddVideo(titles);
    for (size_t i = 0; i < settings_.sub_pictures; i++)
        titles.AddChild("subpicture");
    xml::Node program = titles.AddChild("pgc");
    if (settings_.sub_pictures > 0)
        program.SetAttribute("palette", Palette().native());
    xml::Node vob = program.AddChild("vob");
    vob.SetAttribute("file", "-");
    vob.SetAttribute("chapters", chapters);
    return author.Xml();
}

HRESULT DvdTitleSet::StartFailure(std::error_code error)
{
    return error == std::errc::no_such_file_or_directory ? kAuthoringFailed : SystemResult(error);
}

HRESULT DvdTitleSet::AuthoringFailure(int exit_code) const
{
    if (exit_code == 128 + SIGXFSZ)
        return SystemResult(std::make_error_code(std::errc::file_too_large));
    // What kept dvdauthor from writing keeps us from it, too.
    bool const can_write = base::ReplaceFile(private_->Location() / "test", std::string(kTestSize, '\0'));
    return can_write ? kAuthoringFailed : SystemResult();
}

}
