#pragma once

#include "platform/ui/pack/controls/skin_combo_box.h"
#include "platform/ui/shell/select_directory.h"

namespace pictoreel {

using namespace ui;

// Which of the user's own folders are offered.
struct TSpecialFolders {
    bool MyDocuments = true;
    bool MyVideo = true;
    bool MyMusic = true;
    bool MyPictures = true;
    bool operator==(const TSpecialFolders&) const = default;
};

struct TBrowseDialog {
    bool Enabled = true;
    std::string Title = "Select Directory";
    KIVSelDirParams Options;
    std::string BrowseItem = "<Browse...>"; // the last item, which opens the dialog
    bool operator==(const TBrowseDialog&) const = default;
};

// In this order in the list.
enum TElementType { etUserFolder, etSpecialFolder, etBrowseItem };

// Offers the folders that were chosen lately, the newest first, then the user's own folders and a dialog for all
// others.
class TKVZDirectoryComboBox : public TspSkinCustomComboBox {
public:
    explicit TKVZDirectoryComboBox(TComponent* owner);
    ~TKVZDirectoryComboBox() override { DoSave(); }

    // The chosen one; it stays while the list changes around it, and while the dialog is open.
    std::string DirectoryName() const;

    // Where folders and the choice are remembered, in the user's settings; nowhere when it is empty.
    Property<std::string> RegistryKey{this, "", &TKVZDirectoryComboBox::Load};
    bool AutoSave = true; // the folders too
    int MaxFoldersCount() const { return max_count_; }
    void SetMaxFoldersCount(int count);
    Property<TSpecialFolders> SpecialFolders{this, {}, &TKVZDirectoryComboBox::Rebuild};
    Property<TBrowseDialog> BrowseDialog{this, {}, &TKVZDirectoryComboBox::Rebuild};

    void Add(const std::string& display_name, const std::string& path); // as the newest; ignored unless it exists
    void DoSave() const;
    void Clear(); // until the list is built again
    void Rebuild(); // as the user's own folders are now
    void SetDefaultItemIndex() { Choose(0); } // the first folder, or none
    // The place of such an item, -1 when there is none.
    int FirstOf(TElementType type) const;
    int LastOf(TElementType type) const;

    TNotifyEvent OnItemClick; // a folder is chosen; comes once more after the dialog

    void Click() override;

protected:
    bool IsCommand(int index) const override { return IsItem(index, etBrowseItem); }

private:
    struct Folder {
        TElementType type;
        std::string name;
        std::string path; // empty for the item that opens the dialog
        int icon = -1;
    };
    // Also false for what others have put into the list.
    bool IsItem(int index, TElementType type) const;
    int IndexOf(const std::string& path) const;
    void Load();
    void Trim();
    void Choose(int index);
    void Browse();
    void DrawFolder(TCanvas& canvas, int index, const TRect& rect, TItemStates state);

    std::vector<Folder> recent_;
    std::vector<Folder> folders_; // all items
    std::string chosen_; // the last folder that was
    int max_count_ = 8;
};

}
