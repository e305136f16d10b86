/*
 * Finalizes a disc in steps that build on each other. Initialize loads the main file and the title
 * sets into a snapshot; ReBuildIFOs adds the title chain to a copy of its menus, rebuilds the
 * title sets to call that chain, and saves them together. CorrectMainIFO drops the snapshot, reads
 * the folder anew and writes the chain that plays first. The work is done by functions that answer
 * with a bool or an empty optional, and ReportSuccess turns this, or an exception, into what the
 * caller sees.
 */
#include "finalizer.h"

#include "commands.h"
#include "platform/base/numbers.h"
#include "platform/base/reason.h"
#include "platform/base/text.h"
#include "platform/dvd/folder.h"

#include <algorithm>
#include <map>

// The argument only selects the overload by its type and is never read, so Invoke can pass a null
// pointer.
const com::DispatchTable& MembersOf(const IVideoTitlesetFinalizer*)
{
    using I = IVideoTitlesetFinalizer;
    static const com::DispatchTable table{{
        com::Method<&I::Initialize>("Initialize", 100),
        com::Method<&I::ReBuildIFOs>("ReBuildIFOs", 101),
        com::Method<&I::CorrectMainIFO>("CorrectMainIFO", 102),
        com::Method<&I::SetAdditionalParam>("SetAdditionalParam", 1000),
        com::Method<&I::GetAdditionalParam>("GetAdditionalParam", 1001),
    }};
    return table;
}

namespace titleseal {
namespace {

constexpr uint32_t kMostArguments = 3;
constexpr std::string_view kProvider = "Titleseal";
// The commands name a page, and the title chain after the last one, by one byte.
constexpr size_t kMostMenuPages = 254;

struct TitlesetFile {
    int titleset;
    int part;
};

// "VTS_03_1.VOB" is part 1 of title set 3.
std::optional<TitlesetFile> ParseTitlesetFileName(std::string_view name)
{
    // The length is checked first, since the other tests look at fixed places in the name.
    if (name.size() != 12 || !base::EqualIgnoringCase(name.substr(0, 4), "VTS_") || name[6] != '_' ||
        !base::EqualIgnoringCase(name.substr(8), ".VOB"))
        return std::nullopt;
    return TitlesetFile{base::ReadInt(name.substr(4, 2)), base::ReadInt(name.substr(7, 1))};
}

// The title sets must be numbered from 1 without a gap, and so must each one's parts.
std::optional<std::vector<CTitlesetRecord>> FindTitlesetFiles(const base::Path& folder)
{
    // Sorted by number, so the check below meets the title sets in order, whatever order the
    // folder lists its files in.
    std::map<int, CTitlesetRecord> found;
    for (auto& name : dvd::FileNames(folder)) {
        if (auto const file = ParseTitlesetFileName(name))
            found.try_emplace(file->titleset, folder, file->titleset).first->second.SetPartPresent(file->part);
    }
    std::vector<CTitlesetRecord> titlesets;
    for (auto& [number, titleset] : found) {
        // With title sets 1 and 3, the 3 comes when one is in the list, is not 2, and the folder
        // is refused. A title set 0 is refused likewise.
        if (size_t(number) != titlesets.size() + 1 || !titleset.PartsComplete())
            return std::nullopt;
        titlesets.push_back(std::move(titleset));
    }
    return titlesets;
}

// Fills the manager's list of titles, too.
std::optional<std::vector<CTitlesetRecord>> LoadTitlesets(const base::Path& folder, dvd::Manager& manager)
{
    auto titlesets = FindTitlesetFiles(folder);
    if (!titlesets || titlesets->empty())
        return std::nullopt;
    std::vector<dvd::TitleSet> sources;
    for (CTitlesetRecord& titleset : *titlesets) {
        if (!titleset.Load())
            return std::nullopt;
        sources.push_back(titleset.Source());
    }
    // Comes after all title sets have loaded, so a failure leaves the manager's list as it was.
    dvd::ListTitles(manager, sources);
    return titlesets;
}

// The copy counts as well: a folder is only new when it has neither of the two.
bool HasManager(const base::Path& folder)
{
    return exists(dvd::FileIn(folder, dvd::kManagerFileName)) ||
        exists(dvd::FileIn(folder, dvd::CopyName(dvd::kManagerFileName)));
}

base::Path BackupFolder(const base::Path& folder)
{
    return folder / "BackUp";
}

// The oldest backup of a file stays, for it is the one from before any rebuilding; that of the file's copy is renewed.
bool BackupIfoFile(const base::Path& folder, const std::string& name)
{
    base::Path const target = BackupFolder(folder);
    auto const back_up = [&](const std::string& file) {
        base::Path const source = dvd::FileIn(folder, file);
        // A file that does not exist needs no backup and is no failure.
        if (!exists(source))
            return true;
        auto const content = base::ReadFile(source);
        return content && base::ReplaceFile(target / file, *content);
    };
    return base::CreateFolders(target) && (exists(target / name) || back_up(name)) && back_up(dvd::CopyName(name));
}

bool BackupIfoFiles(const base::Path& folder, int titlesets)
{
    for (int number = 1; number <= titlesets; number++) {
        if (!BackupIfoFile(folder, dvd::TitleSetFileName(number, 0, "IFO")))
            return false;
    }
    return BackupIfoFile(folder, dvd::kManagerFileName);
}

bool HasTitleMenu(const dvd::MenuLanguage& language)
{
    // The top byte of the category holds the entry mark and the kind of menu together, so both
    // must fit.
    uint32_t const entry = dvd::Pgc::kEntry | static_cast<uint32_t>(dvd::MenuKind::kTitle);
    return std::ranges::any_of(language.pgcs, [&](const dvd::Pgc& pgc) { return pgc.category >> 24 == entry; });
}

// The chain that decides what plays after a title. The titles call it by its number, so that must be the same in every
// language. Gives how many pages of menus come before it.
std::optional<size_t> AddTitleChainPgc(dvd::Manager& manager)
{
    // Needs the list of titles that LoadTitlesets fills. 64 titles would give 130 commands and be
    // refused below.
    Commands const commands = TitleChainTable(manager.titles.size());
    size_t pages = 0;
    for (const dvd::MenuLanguage& language : manager.menus)
        pages = std::max(pages, language.pgcs.size());
    if (pages == 0 || pages > kMostMenuPages || commands.size() > kMostCommands)
        return std::nullopt;
    // A failure in a later language leaves the earlier ones changed, so the caller must pass a
    // copy it can throw away, as ReBuild does.
    for (dvd::MenuLanguage& language : manager.menus) {
        if (!HasTitleMenu(language))
            return std::nullopt;
        // Pages that only another language has lead to this one's title menu.
        while (language.pgcs.size() < pages)
            language.pgcs.emplace_back().before = RootMenuTable();
        // If one language has two pages and another three, the first has been filled up to three,
        // and the chain is number 4 in both.
        language.pgcs.emplace_back().before = commands;
    }
    return pages;
}

std::optional<std::vector<dvd::TitleSet>> RebuildTitlesets(
    const std::vector<CTitlesetRecord>& titlesets, size_t menu_pages)
{
    std::vector<dvd::TitleSet> rebuilt;
    for (const CTitlesetRecord& titleset : titlesets) {
        // The titles call the title chain by number, which follows from the number of pages, so
        // both must come from the same AddTitleChainPgc.
        auto set = titleset.Rebuild(menu_pages);
        if (!set)
            return std::nullopt;
        rebuilt.push_back(std::move(*set));
    }
    return rebuilt;
}

bool IsSameFolder(const base::Path& a, const base::Path& b)
{
    // With an error code a missing path just compares as different instead of throwing.
    // CorrectMainIFO relies on this, for the path it compares with is empty unless a rebuild went
    // without a backup.
    std::error_code missing;
    return equivalent(a, b, missing);
}

void PrepareMainIfo(dvd::Manager& manager, uint8_t title)
{
    // Cleared first, so that nothing of a longer earlier name is left behind the new one.
    manager.provider.fill(0);
    std::ranges::copy(kProvider, manager.provider.begin());
    manager.first_play.emplace().before = FirstPlayTable(title);
}

bool CorrectMain(const base::Path& folder, bool back_up)
{
    if (!is_directory(folder))
        return false;
    // Has to be asked before anything is saved, for saving creates the main file.
    bool const is_new = !HasManager(folder);
    auto manager = is_new ? dvd::Manager() : dvd::LoadManager(folder);
    if (!manager)
        return false;
    PrepareMainIfo(*manager, 1);
    auto const titlesets = LoadTitlesets(folder, *manager);
    if (!titlesets) {
        // A folder without any main file gets one, though there is nothing to play yet.
        if (is_new)
            dvd::SaveManager(folder, *manager, 0);
        return false;
    }
    // An existing backup is left alone as a whole. BackupIfoFile would renew that of the copy, and
    // after a rebuild this would put the rebuilt copy in place of the old one.
    bool const needs_backup = back_up && !is_new && !exists(BackupFolder(folder) / dvd::kManagerFileName);
    return (!needs_backup || BackupIfoFile(folder, dvd::kManagerFileName)) &&
        dvd::SaveManager(folder, *manager, titlesets->size());
}

}

HRESULT CVideoTitlesetFinalizer::Initialize(BSTR folder, int32_t new_chapters_used, VARIANT_BOOL* success)
{
    return ReportSuccess(success, [&] { return TakeSnapshot(com::ToUtf8(folder), new_chapters_used == 0); });
}

HRESULT CVideoTitlesetFinalizer::ReBuildIFOs(BSTR folder, VARIANT_BOOL back_up, VARIANT_BOOL* success)
{
    // Only VARIANT_TRUE, which is -1, asks for a backup; a caller that passes 1 gets none.
    return ReportSuccess(success, [&] { return ReBuild(com::ToUtf8(folder), back_up == VARIANT_TRUE); });
}

HRESULT CVideoTitlesetFinalizer::CorrectMainIFO(BSTR folder, VARIANT_BOOL* success)
{
    // The main file is about to change, so a later ReBuildIFOs needs a new Initialize. This holds
    // even if the call then fails.
    snapshot_.reset();
    return ReportSuccess(success, [&] {
        base::Path const path = com::ToUtf8(folder);
        return CorrectMain(path, !IsSameFolder(path, rebuilt_without_backup_));
    });
}

HRESULT CVideoTitlesetFinalizer::SetAdditionalParam(BSTR, VARIANT)
{
    return S_OK;
}

HRESULT CVideoTitlesetFinalizer::GetAdditionalParam(BSTR name, VARIANT* value)
{
    if (!value)
        return E_POINTER;
    bool const has_reason = com::ToUtf8(name) == "Last Reason" && !reason_.empty();
    // The value is taken out and an empty one left in its place, so that the text belongs to the
    // caller alone and is not freed here.
    com::Variant answer = has_reason ? com::Variant::Text(reason_) : com::Variant();
    *value = std::exchange(static_cast<VARIANT&>(answer), VARIANT());
    return S_OK;
}

HRESULT CVideoTitlesetFinalizer::Invoke(DISPID id, const GUID& reserved, uint32_t locale, uint16_t flags,
    DISPPARAMS* arguments, VARIANT* result, void* exception, uint32_t* bad_argument)
{
    if (!arguments)
        return DISP_E_BADVARTYPE;
    // An unknown id is not refused here unless it has too many arguments; it goes on to
    // Dual::Invoke.
    auto const method = MembersOf(static_cast<const IVideoTitlesetFinalizer*>(nullptr)).Find(id, DISPATCH_METHOD);
    if (arguments->cArgs > kMostArguments || (method && arguments->cArgs != method->inputs))
        return DISP_E_BADPARAMCOUNT;
    // One named argument is let through if it is the mark for a property's new value; other named
    // arguments are refused.
    bool const only_names_a_value = arguments->cNamedArgs == 1 && arguments->rgdispidNamedArgs &&
        arguments->rgdispidNamedArgs[0] == DISPID_PROPERTYPUT;
    if (arguments->cNamedArgs != 0 && !only_names_a_value)
        return DISP_E_NONAMEDARGS;
    return Dual::Invoke(id, reserved, locale, flags, arguments, result, exception, bad_argument);
}

// Apart from a null pointer the result is S_OK, even if the work failed: callers must look at
// success. It is set to false before the work, so an exception leaves it so. Work that returns
// false without throwing gives no reason, and the reason of an earlier call is gone by then.
HRESULT CVideoTitlesetFinalizer::ReportSuccess(VARIANT_BOOL* success, const std::function<bool()>& work)
{
    if (!success)
        return E_POINTER;
    *success = VARIANT_FALSE;
    reason_.clear();
    try {
        *success = ToVariantBool(work());
    } catch (const std::exception& error) {
        reason_ = base::ReasonOf(error);
    }
    return S_OK;
}

bool CVideoTitlesetFinalizer::TakeSnapshot(const base::Path& folder, bool record_chapters)
{
    // Dropped first, so that after a failed Initialize nothing can be rebuilt from an older
    // snapshot.
    snapshot_.reset();
    auto manager = dvd::LoadManager(folder);
    auto titlesets = manager ? LoadTitlesets(folder, *manager) : std::nullopt;
    if (!titlesets)
        return false;
    // A title set whose chapters cannot be told shows when it is rebuilt.
    for (size_t i = 0; record_chapters && i < titlesets->size(); i++)
        (*titlesets)[i].RecordChapters();
    snapshot_ = {folder, std::move(*manager), std::move(*titlesets)};
    return true;
}

bool CVideoTitlesetFinalizer::ReBuild(const base::Path& folder, bool back_up)
{
    // The snapshot only serves the folder it was taken from, though the path may be spelled
    // differently. If the comparison throws, ReportSuccess keeps the reason.
    if (!snapshot_ || !equivalent(snapshot_->folder, folder))
        return false;
    // Works on a copy, so a failed rebuild leaves the snapshot fit for another try.
    dvd::Manager manager = snapshot_->manager;
    auto const menu_pages = AddTitleChainPgc(manager);
    auto const titlesets = menu_pages ? RebuildTitlesets(snapshot_->titlesets, *menu_pages) : std::nullopt;
    if (!titlesets)
        return false;
    dvd::ListTitles(manager, *titlesets);
    // Runs when everything has been worked out but nothing is saved yet, so the old files are kept
    // before SaveDisc replaces them, and a failed backup stops the rebuild.
    if (back_up && !BackupIfoFiles(folder, titlesets->size()))
        return false;
    if (!dvd::SaveDisc(folder, manager, *titlesets))
        return false;
    // Tells CorrectMainIFO to keep no backup for this folder either. An empty path matches no
    // folder.
    rebuilt_without_backup_ = back_up ? base::Path() : folder;
    // The snapshot describes the files from before the rebuild, so another one has to start with
    // Initialize.
    snapshot_.reset();
    return true;
}

}
