#include "folder_box.h"

#include "platform/base/kivregistry.h"
#include "platform/ui/shell/icons.h"

namespace pictoreel {
namespace {

constexpr char kPath[] = "ItemPath";
constexpr char kName[] = "ItemDisplayName";
constexpr char kLastIndex[] = "LastIndex";

KIVRegistry Settings(const std::string& key)
{
    return {base::RegistryRoot::CurrentUser, key};
}

}

TKVZDirectoryComboBox::TKVZDirectoryComboBox(TComponent* owner) : TspSkinCustomComboBox(owner)
{
    ParentShowHint = false;
    OnListBoxDrawItem = OnComboBoxDrawItem = {this, &TKVZDirectoryComboBox::DrawFolder};
    Rebuild();
}

std::string TKVZDirectoryComboBox::DirectoryName() const
{
    return Items.Has(ItemIndex) ? folders_[ItemIndex].path : "";
}

// What is remembered.

void TKVZDirectoryComboBox::Load()
{
    recent_.clear();
    KIVRegistry const settings = Settings(RegistryKey);
    for (int i = 0; !RegistryKey->empty() && AutoSave && i < max_count_; i++) {
        std::string const number = std::to_string(i);
        if (!settings.ValueExists(kPath + number))
            break;
        std::string const path = settings.ReadString(kPath + number, "");
        if (auto const item = ShellItem::Parse(path); item && item->IsFolder())
            recent_.push_back({settings.ReadString(kName + number, path), path, ImageIndex(*item, false)});
    }
    Rebuild();
    if (!RegistryKey->empty())
        Choose(settings.ReadInteger(kLastIndex, ItemIndex));
}

void TKVZDirectoryComboBox::DoSave() const
{
    if (RegistryKey->empty())
        return;
    KIVRegistry settings = Settings(RegistryKey);
    settings.WriteInteger(kLastIndex, ItemIndex);
    if (!AutoSave)
        return;
    for (size_t i = 0; i < recent_.size(); i++) {
        settings.WriteString(kPath + std::to_string(i), recent_[i].path);
        settings.WriteString(kName + std::to_string(i), recent_[i].name);
    }
    for (size_t i = recent_.size(); settings.DeleteValue(kPath + std::to_string(i)); i++)
        settings.DeleteValue(kName + std::to_string(i));
}

// The list.

void TKVZDirectoryComboBox::Rebuild()
{
    folders_ = recent_;
    const TSpecialFolders& wanted = SpecialFolders;
    for (auto [folder, shown] : {std::pair(kfDocuments, wanted.MyDocuments), std::pair(kfVideos, wanted.MyVideo),
             std::pair(kfMusic, wanted.MyMusic), std::pair(kfPictures, wanted.MyPictures)})
        if (auto const item = ShellItem::Parse(KnownFolder(folder)); shown && item && !item->IsDesktop())
            folders_.push_back({item->DisplayName(), item->Path(), ImageIndex(*item, false)});
    if (BrowseDialog->Enabled)
        folders_.push_back({BrowseDialog->BrowseItem, ""});

    Items.BeginUpdate();
    Items.Clear();
    for (const Folder& folder : folders_)
        Items.Add(folder.name);
    Items.EndUpdate();
    Choose(ItemIndex);
}

void TKVZDirectoryComboBox::Clear()
{
    Items.Clear();
    folders_.clear();
    recent_.clear();
}

TElementType TKVZDirectoryComboBox::TypeOf(int index) const
{
    if (index < static_cast<int>(recent_.size()))
        return etUserFolder;
    return folders_[index].path.empty() ? etBrowseItem : etSpecialFolder;
}

int TKVZDirectoryComboBox::FirstOf(TElementType type) const
{
    for (int i = 0; i < Items.Count(); i++)
        if (TypeOf(i) == type)
            return i;
    return -1;
}

int TKVZDirectoryComboBox::LastOf(TElementType type) const
{
    int last = Items.Count() - 1;
    while (last >= 0 && TypeOf(last) != type)
        last--;
    return last;
}

// The first folder stands for what is none.
void TKVZDirectoryComboBox::Choose(int index)
{
    auto const is_folder = [this](int i) { return Items.Has(i) && !folders_[i].path.empty(); };
    ItemIndex = is_folder(index) ? index : is_folder(0) ? 0 : -1;
}

void TKVZDirectoryComboBox::Add(const std::string& display_name, const std::string& path)
{
    auto const item = ShellItem::Parse(path);
    if (path.empty() || !item || !item->IsFolder())
        return;
    recent_.insert(recent_.begin(), {display_name, path, ImageIndex(*item, false)});
    Trim();
}

void TKVZDirectoryComboBox::SetMaxFoldersCount(int count)
{
    if (count < 0)
        return;
    max_count_ = count;
    Trim();
}

// One at a time.
void TKVZDirectoryComboBox::Trim()
{
    if (static_cast<int>(recent_.size()) > max_count_)
        recent_.erase(recent_.begin() + max_count_);
    Rebuild();
}

// Choosing.

void TKVZDirectoryComboBox::Click()
{
    if (ItemIndex == -1)
        return;
    if (folders_[ItemIndex].path.empty())
        Browse();
    else if (!DroppedDown()) {
        Hint = DirectoryName();
        ShowHint = true;
    }
    OnItemClick(this);
    TspSkinCustomComboBox::Click();
}

void TKVZDirectoryComboBox::Browse()
{
    std::string path = folders_.size() > 1 ? folders_[0].path : "";
    if (!SelectDirectory(BrowseDialog->Title, path, BrowseDialog->Options))
        return SetDefaultItemIndex();
    auto const known = std::ranges::find(folders_, path, &Folder::path);
    if (known != folders_.end())
        return Choose(static_cast<int>(known - folders_.begin()));
    Add(path, path);
    SetDefaultItemIndex();
}

void TKVZDirectoryComboBox::DrawFolder(TCanvas& canvas, int index, const TRect& rect, TItemStates)
{
    if (!Items.Has(index))
        return;
    TRect text = rect;
    text.left += 2;
    const TImageList& icons = SystemIcons(false);
    if (int const icon = folders_[index].icon; icon >= 0) {
        icons.Draw(canvas, text.left, rect.Centre().y - icons.Height() / 2, icon);
        text.left += icons.Width() + 3;
    }
    canvas.TextRect(text, Items[index], {.vertical = taVerticalCenter, .ellipsis = true});
}

}
