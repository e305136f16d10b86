#pragma once

#include "cell_look.h"
#include "file_filters.h"
#include "list_viewer.h"
#include "platform/ui/core/strings.h"
#include "platform/ui/shell/drives.h"
#include "platform/ui/shell/folder_watcher.h"
#include "thumbnail_loader.h"

namespace pictoreel {

enum TKVZSortFileType { stName, stSize, stCreateData, stType, stChangeData };

// What is listed beside the files that the filters let through.
enum TKVZThumbnailViewerStyle {
    fvsShowRemovable,
    fvsShowCD,
    fvsShowRAM,
    fvsAllowMultiSelect,
    fvsShowFileFromDesctop,
    fvsShowFolder,
};
using TKVZThumbnailViewerStyles = Set<TKVZThumbnailViewerStyle>;

struct TKVZTBItem : TKVZListItem {
    ShellItem Place;
    std::string Name;
    bool IsFolder = false;
    bool IsLevelUp = false; // the first entry, which leads to the folder above
    FileDetails Details;
    int OwnIcon = -1; // in the browser's ItemIcons
    int SystemIcon = 0; // in the large SystemIcons

    std::string Extension() const;
    Photo AsPhoto() const { return {Place.Path(), Details.size, Details.modified}; }
};

// Shows a folder with thumbnails of its photos, to walk through folders and to choose files. Its items can be dragged
// out: the control on which they are dropped reads what is selected.
class TKVZThumbnailBrowser : public TKVZListViewer {
public:
    explicit TKVZThumbnailBrowser(TComponent* owner);

    // A path; empty is the desktop. What is no folder changes nothing.
    std::string Directory() const { return folder_.ParsingName(); }
    void SetDirectory(const std::string& directory);
    const ShellItem& Folder() const { return folder_; }
    void OpenFolder(ShellItem folder);
    bool CanLevelUp() const { return !folder_.IsDesktop(); }
    void LevelUp();

    // The folders before this one, the oldest first, and after steps back also those behind it.
    void HistoryBack(int steps);
    void HistoryForward(int steps);
    void ClearHistory();
    int HistoryCount() const { return static_cast<int>(history_.size()); }
    std::string History(int index) const;
    int CurrItemInHistory() const { return place_in_history_; }
    Property<int> MaxHistoryCount{this, 10, &TKVZThumbnailBrowser::LimitHistory};

    // What is listed, and in which order. Filters are pairs of a name and endings: "All files|*.*|Photos|*.jpg;*.png".
    Property<std::string> Filters{this, "", &TKVZThumbnailBrowser::FiltersChanged};
    Property<int> FilterIndex{this, -1, &TKVZThumbnailBrowser::FilterChosen}; // from 1
    Property<TKVZThumbnailViewerStyles> Options{this,
        {fvsShowRemovable, fvsShowCD, fvsShowRAM, fvsAllowMultiSelect, fvsShowFileFromDesctop, fvsShowFolder},
        &TKVZThumbnailBrowser::OptionsChanged};
    Property<bool> ShowLevelUp{this, true, &TKVZThumbnailBrowser::RefreshFolder};
    Property<TKVZSortFileType> FileSortType{this, stName, &TKVZThumbnailBrowser::SortItems};
    void RefreshFolder() { ShowFolder(folder_); } // what is still there stays selected and in sight

    // Paths of what is listed, in its order; empty for an index out of range.
    std::string Folders(int index) const { return PathOf({true, false}, index); }
    std::string Files(int index) const { return PathOf({false, false}, index); }
    std::string SelectedFolders(int index) const { return PathOf({true, true}, index); }
    std::string SelectedFile(int index) const { return PathOf({false, true}, index); }
    int FolderCount() const { return CountOf({true, false}); }
    int FileCount() const { return CountOf({false, false}); }
    int SelectFolderCount() const { return CountOf({true, true}); }
    int SelectFileCount() const { return CountOf({false, true}); }

    // Look. Thumbnails of automatic size fill the rows; their sides keep their ratio.
    Property<TBBView> ViewStyle{this, tbbIconLeft, &TKVZThumbnailBrowser::Arrange};
    Property<int> ThumbnailWidth{this, 40, &TKVZThumbnailBrowser::Arrange};
    Property<int> ThumbnailHeight{this, 40, &TKVZThumbnailBrowser::Arrange};
    Property<int> CaptionWidth{this, 40, &TKVZThumbnailBrowser::Arrange};
    Property<int>& VerticalInterval = YBetweenItem;
    Property<int>& HorizontalInterval = XBetweenItem;
    // All at once; the size of the thumbnails stays while it is automatic.
    void SetThumbnailLayout(int width, int height, int caption_width, int vertical_interval, int horizontal_interval);
    Property<bool> AutoSizeThumbnail{this, false, &TKVZThumbnailBrowser::Arrange};
    Property<int> MaxThWidth{this, 80, &TKVZThumbnailBrowser::Arrange};
    Property<int> MinThWidth{this, 20, &TKVZThumbnailBrowser::Arrange};
    // Before the name, size, size of the picture, and times; and the whole name of the entry that leads up.
    Property<TStringList> ItemCaptions{this, {"", "", "", "Create ", "Modify ", "Level Up"}};
    // Icons for some folders and kinds of files: see FileIcons.
    Property<std::string> Association{this, "", &TKVZThumbnailBrowser::AssociationChanged};
    Property<Ref<TImageList>> ItemIcons{this, nullptr, &TKVZThumbnailBrowser::ItemIconsChanged};
    bool HasThumbnailsInSight(); // or knows that there are none

    // While a project is built. Each Suspend needs its Resume.
    void SuspendFolderWatcher() { watcher_.Suspend(); }
    void ResumeFolderWatcher() { watcher_.Resume(); }

    TNotifyEvent OnChangeDir;
    TNotifyEvent OnRunFile; // Enter on a file
    TNotifyEvent OnFolderWatcher; // the folder has changed and is shown anew

    void DblClick() override;
    void DragOver(TComponent* source, int x, int y, TDragState state, bool& accept) override;
    bool WantKey(TKey key, TShiftState shift) override;

protected:
    std::unique_ptr<TKVZListItem> CreateItem() override { return std::make_unique<TKVZTBItem>(); }
    TSize CellSize(TSize view) const override;
    void DrawItem(TCanvas& canvas, TKVZListItem& item, const TRect& rect) override;
    void SelectionChanged() override;
    void CreateWnd() override;
    void Paint() override;
    void FontChanged() override;

private:
    const TKVZTBItem* Entry(int index) const { return static_cast<const TKVZTBItem*>(Items(index)); }
    void ShowFolder(ShellItem folder);
    void UpdateEntries(const std::set<std::string>& names);
    ItemList ReadEntries(const std::vector<ShellItem>& places, ItemList known) const;
    bool IsListed(const TKVZTBItem& entry, const DriveTable& drives) const;
    int OwnIconOf(const TKVZTBItem& entry) const;
    bool ComesBefore(const TKVZListItem& first, const TKVZListItem& second) const;
    void SortItems();
    void Open(const TKVZTBItem& entry);
    void FolderChanged(TComponent*, const FolderChanges& changes);
    void DrivesChanged(TComponent*) { RefreshFolder(); }

    void Remember(const std::string& directory);
    bool IsInSight() const { return Form() && Showing(); }
    void LimitHistory();
    void GoTo(int place_in_history);

    void FiltersChanged();
    void FilterChosen();
    void OptionsChanged();
    void AssociationChanged();
    void ItemIconsChanged();
    struct Kind {
        bool folders;
        bool selected;
    };
    std::vector<const TKVZTBItem*> Entries(Kind kind) const;
    std::string PathOf(Kind kind, int index) const;
    int CountOf(Kind kind) const { return static_cast<int>(Entries(kind).size()); }

    bool ShowsThumbnails() const { return ViewStyle >= tbbPreviewTop; }
    CellLook Look(CellState state) const;
    TSize AroundThumbnail() const;
    TSize ThumbnailBox() const;
    void LoadThumbnails();
    void AddMissing(std::vector<Photo>& photos, int from, int end);
    std::string NameOf(const TKVZTBItem& entry) const;
    void DrawPicture(TCanvas& canvas, const TKVZTBItem& entry, const TRect& box);
    void DrawName(TCanvas& canvas, const TKVZTBItem& entry, const TRect& rect, const CellLook& look) const;
    void DrawDetails(TCanvas& canvas, const TKVZTBItem& entry, const TRect& rect, const CellLook& look);

    ShellItem folder_;
    bool has_folder_ = false; // to go back to: the desktop, with which it starts, counts only once it was seen
    std::vector<std::string> history_;
    int place_in_history_ = 0;
    std::vector<TKVZFileFilter> filters_;
    FileIcons icons_;
    TFolderWatcher watcher_{nullptr};
    ThumbnailLoader loader_;
};

}
