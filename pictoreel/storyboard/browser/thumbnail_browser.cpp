/*
 * Fills the list viewer with the entries of a folder and keeps them up to date. OpenFolder records
 * the folder that is left and hands over to ShowFolder, which reads everything; steps through the
 * history call ShowFolder directly, so that the recorded way is not cut off. Changes told by the
 * watcher go to UpdateEntries, which reads only the named entries again. Both ways use ReadEntries
 * to reuse items and leave out unlisted ones, and ComesBefore for the order, which must hold
 * before single entries are inserted.
 */
#include "thumbnail_browser.h"

#include "platform/base/collation.h"
#include "platform/ui/control/application.h"
#include "platform/ui/shell/icons.h"

#include <unordered_map>
#include <unordered_set>

namespace pictoreel {

std::string TKVZTBItem::Extension() const
{
    // The dot belongs to the extension, and the last one counts: "a.tar.gz" gives ".gz", and a
    // name without a dot gives an empty string.
    size_t const dot = Name.rfind('.');
    return dot == std::string::npos ? "" : Name.substr(dot);
}

TKVZThumbnailBrowser::TKVZThumbnailBrowser(TComponent* owner) : TKVZListViewer(owner), loader_([this] { Invalidate(); })
{
    SetSkinDataName("KVZThumbnailItems");
    BigScrollButton = false;
    watcher_.OnChange = {this, &TKVZThumbnailBrowser::FolderChanged};
    watcher_.OnDrivesChange = {this, &TKVZThumbnailBrowser::DrivesChanged};
}

void TKVZThumbnailBrowser::CreateWnd()
{
    TKVZListViewer::CreateWnd();
    RefreshFolder();
}

// Folders.

void TKVZThumbnailBrowser::SetDirectory(const std::string& directory)
{
    // Anything that is not a folder leaves both the list and the history as they are.
    if (auto const folder = ShellItem::Parse(directory); folder && folder->IsFolder())
        OpenFolder(*folder);
}

void TKVZThumbnailBrowser::OpenFolder(ShellItem folder)
{
    std::string const previous = Directory();
    // The exchange stands first so that it runs on each call. On the first one, the folder shown
    // until then is remembered only if the control is in sight.
    bool const has_previous = std::exchange(has_folder_, true) || IsInSight();
    if (has_previous && folder.ParsingName() != previous)
        Remember(previous);
    ShowFolder(std::move(folder));
}

void TKVZThumbnailBrowser::LevelUp()
{
    if (CanLevelUp())
        OpenFolder(folder_.Parent());
}

void TKVZThumbnailBrowser::ShowFolder(ShellItem folder)
{
    // First the watcher, so that no change is missed.
    watcher_.SetFolder(folder.Path());
    auto places = folder.Children();
    if (!places) {
        // Without children to list, a default ShellItem is shown instead, and the watcher moves
        // there with it.
        ShowFolder(ShellItem());
        return;
    }
    // Compared before folder_ is replaced. ReadEntries and IsListed, on the other hand, need the
    // new folder_, so it is set before the entries are read.
    bool const is_another = folder.ParsingName() != Directory();
    folder_ = std::move(folder);
    if (ShowLevelUp && CanLevelUp())
        places->push_back(folder_.Parent());
    ChangeItems([&](ItemList& entries) {
        // On a refresh the old items are handed over and keep their selection. Another folder
        // starts with none, so all its items are new.
        entries = ReadEntries(*places, is_another ? ItemList() : std::move(entries));
        std::ranges::stable_sort(entries, [this](auto& first, auto& second) { return ComesBefore(*first, *second); });
    });
    if (is_another)
        ScrollIntoView(Items(0));
    OnChangeDir(this);
}

// What has come, gone or changed in the folder that is shown.
void TKVZThumbnailBrowser::UpdateEntries(const std::set<std::string>& names)
{
    // Holds every reported name, while places gets only those that can still be found. If "a" was
    // deleted and "b" written, both are taken out of the list and only "b" comes back.
    std::unordered_set<std::string> changed;
    std::vector<ShellItem> places;
    for (const std::string& name : names) {
        changed.insert(base::Path(folder_.Path()) / name);
        if (auto place = folder_.Child(name))
            places.push_back(std::move(*place));
    }
    ChangeItems([&](ItemList& entries) {
        auto const stays = [&](auto& item) {
            return !changed.contains(static_cast<const TKVZTBItem&>(*item).Place.Path());
        };
        // The order of those that stay must survive, because the search for each insertion below
        // relies on a sorted list.
        auto const known = std::stable_partition(entries.begin(), entries.end(), stays);
        ItemList anew = ReadEntries(places, {std::move_iterator(known), std::move_iterator(entries.end())});
        // The items behind known have been moved from and are null; they must go before anything
        // compares entries.
        entries.erase(known, entries.end());
        for (auto& entry : anew) {
            auto const next = std::ranges::upper_bound(
                entries, entry, [this](auto& first, auto& second) { return ComesBefore(*first, *second); });
            entries.insert(next, std::move(entry));
        }
    });
    OnChangeDir(this);
}

// Those that are known stay the same items.
TKVZListViewer::ItemList TKVZThumbnailBrowser::ReadEntries(const std::vector<ShellItem>& places, ItemList known) const
{
    std::unordered_map<std::string, std::unique_ptr<TKVZListItem>> by_path;
    for (auto& item : known)
        by_path[static_cast<const TKVZTBItem&>(*item).Place.ParsingName()] = std::move(item);

    ItemList entries;
    std::string const above = folder_.Parent().ParsingName();
    DriveTable const drives;
    for (const ShellItem& place : places) {
        // An unknown name adds a null pointer here, which leads to a new item. What no place
        // claims is destroyed together with by_path.
        auto* const same = static_cast<TKVZTBItem*>(by_path[place.ParsingName()].release());
        std::unique_ptr<TKVZTBItem> entry(same ? same : new TKVZTBItem);
        entry->Place = place;
        entry->IsFolder = place.IsFolder();
        entry->IsLevelUp = place.ParsingName() == above;
        entry->ShowHint = !entry->IsLevelUp;
        if (!entry->IsLevelUp)
            entry->Name = entry->Hint = place.DisplayName();
        // Needs the fields set above. Details and icons are fetched only for entries that pass; a
        // reused item that does not pass is destroyed here.
        if (!IsListed(*entry, drives))
            continue;
        entry->Details = place.Details();
        entry->OwnIcon = OwnIconOf(*entry);
        entry->SystemIcon = entry->IsFolder ? ImageIndex(place, true, entry->IsLevelUp) : ImageIndex(entry->Name, true);
        entries.push_back(std::move(entry));
    }
    return entries;
}

bool TKVZThumbnailBrowser::IsListed(const TKVZTBItem& entry, const DriveTable& drives) const
{
    if (entry.IsLevelUp)
        return true;
    // An option that is off hides entries on its kind of drive, before folders and filters are
    // looked at. Kinds not in this table pass.
    constexpr std::pair<TKVZThumbnailViewerStyle, TDriveKind> kDrives[] = {
        {fvsShowRemovable, dkRemovable}, {fvsShowCD, dkCDROM}, {fvsShowRAM, dkRAMDisk}};
    for (auto [option, kind] : kDrives)
        if (!Options->Has(option) && drives.Of(entry.Place.Path()).kind == kind)
            return false;
    if (entry.IsFolder)
        return Options->Has(fvsShowFolder);
    if (folder_.IsDesktop() && !Options->Has(fvsShowFileFromDesctop))
        return false;
    if (filters_.empty())
        return true;
    // FilterIndex counts from 1. The return above for empty filters_ matters, since an index of 1
    // is valid then too and would reach past the end. ".*" also lets files without an extension
    // through.
    const TKVZFileFilter& filter = filters_[FilterIndex - 1];
    return filter.Has(".*") || filter.Has(entry.Extension());
}

int TKVZThumbnailBrowser::OwnIconOf(const TKVZTBItem& entry) const
{
    if (entry.IsLevelUp)
        return icons_.OfLevelUp();
    return entry.IsFolder ? icons_.OfFolder(entry.Place) : icons_.OfFile(entry.Extension());
}

void TKVZThumbnailBrowser::Open(const TKVZTBItem& entry)
{
    // OpenFolder takes its own copy of the place, because showing another folder destroys the
    // entry. Callers must not use the entry afterwards.
    if (entry.IsFolder)
        OpenFolder(entry.Place);
    else
        OnRunFile(this);
}

void TKVZThumbnailBrowser::FolderChanged(TComponent*, const FolderChanges& changes)
{
    // Not every disk tells of the folder's own end.
    if (changes.all || !folder_.IsFolder())
        RefreshFolder();
    else
        UpdateEntries(changes.names);
    OnFolderWatcher(this);
}

void TKVZThumbnailBrowser::SortItems()
{
    Sort([this](auto& first, auto& second) { return ComesBefore(first, second); });
}

bool TKVZThumbnailBrowser::ComesBefore(const TKVZListItem& first_item, const TKVZListItem& second_item) const
{
    auto const& first = static_cast<const TKVZTBItem&>(first_item);
    auto const& second = static_cast<const TKVZTBItem&>(second_item);
    if (first.IsLevelUp != second.IsLevelUp)
        return first.IsLevelUp;
    if (first.IsFolder != second.IsFolder)
        return first.IsFolder;
    // Equal values fall back to the name, so by(0, 0) orders by name alone. Sizes 10 and 20 decide
    // by themselves; 10 and 10 leave it to the names.
    auto const by = [&](const auto& one, const auto& other) {
        return one != other ? one < other : base::ComesBefore(first.Name, second.Name);
    };
    switch (FileSortType) {
    case stSize:
        return first.IsFolder ? by(0, 0) : by(first.Details.size, second.Details.size);
    case stType:
        // CompareNames gives a number below, at or above 0, hence the comparison with 0. Folders
        // go by name here and under stSize, but by date under the date orders.
        return first.IsFolder ? by(0, 0) : by(base::CompareNames(first.Extension(), second.Extension()), 0);
    case stCreateData:
        return by(first.Details.created, second.Details.created);
    case stChangeData:
        return by(first.Details.modified, second.Details.modified);
    case stName:
        break;
    }
    return by(0, 0);
}

// History.

void TKVZThumbnailBrowser::Remember(const std::string& directory)
{
    // Drops the way forward. With A, B, C recorded and B shown at place 1, opening another folder
    // cuts the list to A and adds B. The place is then 2, equal to the count, which means that the
    // folder shown is not recorded itself.
    history_.resize(place_in_history_);
    history_.push_back(directory);
    place_in_history_ = HistoryCount();
    if (HistoryCount() > MaxHistoryCount) {
        history_.erase(history_.begin());
        // The remaining entries have moved down by one, and the place with them.
        place_in_history_--;
    }
}

void TKVZThumbnailBrowser::LimitHistory()
{
    history_.resize(std::clamp<int>(MaxHistoryCount, 0, HistoryCount()));
    // The place must not exceed the count, or the resize in Remember would add empty entries.
    place_in_history_ = std::min(place_in_history_, HistoryCount());
}

std::string TKVZThumbnailBrowser::History(int index) const
{
    // The folder shown counts as one more entry at the end while it is not recorded.
    if (index == HistoryCount() && index == place_in_history_)
        return Directory();
    return index >= 0 && index < HistoryCount() ? history_[index] : "";
}

void TKVZThumbnailBrowser::HistoryBack(int steps)
{
    if (steps < 1 || place_in_history_ == 0)
        return;
    // So that there is a way forward again.
    if (place_in_history_ == HistoryCount()) {
        Remember(Directory());
        // Back onto the folder just recorded: with A and B behind C, C is added at 2, the place
        // goes from 3 to 2, and one step back leads to B.
        place_in_history_--;
    }
    GoTo(std::max(place_in_history_ - steps, 0));
}

void TKVZThumbnailBrowser::HistoryForward(int steps)
{
    if (steps > 0 && place_in_history_ < HistoryCount())
        GoTo(std::min(place_in_history_ + steps, HistoryCount() - 1));
}

void TKVZThumbnailBrowser::GoTo(int place_in_history)
{
    place_in_history_ = place_in_history;
    if (auto const folder = ShellItem::Parse(history_[place_in_history]))
        ShowFolder(*folder);
}

void TKVZThumbnailBrowser::ClearHistory()
{
    history_.clear();
    place_in_history_ = 0;
}

// What is listed.

void TKVZThumbnailBrowser::FiltersChanged()
{
    filters_ = ParseFilters(Filters);
    // If the index is already 1, setting it would change nothing, so the folder is read again
    // here.
    if (FilterIndex == 1)
        RefreshFolder();
    else
        FilterIndex = 1;
}

void TKVZThumbnailBrowser::FilterChosen()
{
    // 1 is accepted even without filters; otherwise the reset to 1 below could never settle.
    if (FilterIndex == 1 || (FilterIndex > 1 && FilterIndex <= static_cast<int>(filters_.size())))
        RefreshFolder();
    else
        FilterIndex = 1;
}

void TKVZThumbnailBrowser::OptionsChanged()
{
    MultySelect = Options->Has(fvsAllowMultiSelect);
    RefreshFolder();
}

void TKVZThumbnailBrowser::AssociationChanged()
{
    icons_ = FileIcons(Association);
    // The folder is not read again; the items stay and only their own icons are looked up anew.
    for (int i = 0; i < Count(); i++) {
        auto& entry = static_cast<TKVZTBItem&>(*Items(i));
        entry.OwnIcon = OwnIconOf(entry);
    }
    Invalidate();
}

void TKVZThumbnailBrowser::ItemIconsChanged()
{
    if (*ItemIcons)
        (*ItemIcons)->OnChange.Add({this, &TKVZThumbnailBrowser::Invalidate});
    Invalidate();
}

std::vector<const TKVZTBItem*> TKVZThumbnailBrowser::Entries(Kind kind) const
{
    std::vector<const TKVZTBItem*> entries;
    for (int i = 0; i < Count(); i++) {
        const TKVZTBItem& entry = *Entry(i);
        // The entry that leads up is never counted, even when it is selected. Without
        // kind.selected, all entries of the kind are taken.
        if (!entry.IsLevelUp && entry.IsFolder == kind.folders && (entry.Selected() || !kind.selected))
            entries.push_back(&entry);
    }
    return entries;
}

std::string TKVZThumbnailBrowser::PathOf(Kind kind, int index) const
{
    auto const entries = Entries(kind);
    return index >= 0 && index < std::ssize(entries) ? entries[index]->Place.ParsingName() : "";
}

// Input.

void TKVZThumbnailBrowser::DblClick()
{
    // The entry under the pointer counts, not the selected one. Files are not opened here; the
    // base class gets the double click in either case.
    auto const* const entry = static_cast<const TKVZTBItem*>(ItemAt(ScreenToClient(Screen().CursorPos())));
    if (entry && entry->IsFolder)
        Open(*entry);
    TKVZListViewer::DblClick();
}

void TKVZThumbnailBrowser::DragOver(TComponent* source, int x, int y, TDragState state, bool& accept)
{
    if (source != this)
        TKVZListViewer::DragOver(source, x, y, state, accept);
}

bool TKVZThumbnailBrowser::WantKey(TKey key, TShiftState shift)
{
    // The list has the first say, so Backspace and Return act here only if it left them unhandled.
    if (TKVZListViewer::WantKey(key, shift))
        return true;
    if (key == VK_BACK)
        LevelUp();
    else if (key == VK_RETURN && FirstSelected())
        Open(static_cast<const TKVZTBItem&>(*FirstSelected()));
    else
        return false;
    return true;
}

void TKVZThumbnailBrowser::SelectionChanged()
{
    // The entry that leads up sorts before all others, so looking at the first selected item is
    // enough to find it. It is dropped from a selection with other entries before the base class
    // tells of the change.
    TKVZListItem* const first = FirstSelected();
    if (first && static_cast<const TKVZTBItem*>(first)->IsLevelUp && (SelectFileCount() || SelectFolderCount()))
        first->SetSelected(false);
    TKVZListViewer::SelectionChanged();
}

}
