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
    if (IsCommand(ItemIndex))
        return chosen_;
    return Items.Has(ItemIndex) && ItemIndex < std::ssize(folders_) ? folders_[ItemIndex].path : "";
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
        auto const read = [&](const char* name, const std::string& otherwise) {
            return ReadOr(otherwise, [&] { return settings.ReadString(name + number, otherwise); });
        };
        std::string const path = read(kPath, "");
        if (auto const item = ShellItem::Parse(path); item && item->IsFolder())
            recent_.push_back({etUserFolder, read(kName, path), path, ImageIndex(*item, false)});
    }
    Rebuild();
    if (!RegistryKey->empty())
        Choose(ReadOr(int(ItemIndex), [&] { return settings.ReadInteger(kLastIndex, ItemIndex); }));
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
    int const index = ItemIndex;
    std::string const chosen = DirectoryName();
    folders_ = recent_;
    const TSpecialFolders& wanted = SpecialFolders;
    for (auto [folder, shown] : {std::pair(kfDocuments, wanted.MyDocuments), std::pair(kfVideos, wanted.MyVideo),
             std::pair(kfMusic, wanted.MyMusic), std::pair(kfPictures, wanted.MyPictures)})
        if (auto const item = ShellItem::Parse(KnownFolder(folder)); shown && item && !item->IsDesktop())
            folders_.push_back({etSpecialFolder, item->DisplayName(), item->Path(), ImageIndex(*item, false)});
    // Pictures come first until there are recent folders.
    if (recent_.empty())
        std::ranges::reverse(folders_);
    if (BrowseDialog->Enabled)
        folders_.push_back({etBrowseItem, BrowseDialog->BrowseItem, ""});

    Items.BeginUpdate();
    Items.Clear();
    for (const Folder& folder : folders_)
        Items.Add(folder.name);
    Items.EndUpdate();
    FollowItem(IndexOf(chosen));
    if (ItemIndex == -1)
        Choose(index);
}

void TKVZDirectoryComboBox::Clear()
{
    Items.Clear();
    folders_.clear();
    recent_.clear();
}

bool TKVZDirectoryComboBox::IsItem(int index, TElementType type) const
{
    return Items.Has(index) && index < std::ssize(folders_) && folders_[index].type == type;
}

int TKVZDirectoryComboBox::FirstOf(TElementType type) const
{
    int index = 0;
    while (Items.Has(index) && !IsItem(index, type))
        index++;
    return Items.Has(index) ? index : -1;
}

int TKVZDirectoryComboBox::LastOf(TElementType type) const
{
    int last = Items.Count() - 1;
    while (last >= 0 && !IsItem(last, type))
        last--;
    return last;
}

// -1 when it is not offered.
int TKVZDirectoryComboBox::IndexOf(const std::string& path) const
{
    auto const found = std::ranges::find(folders_, path, &Folder::path);
    return path.empty() || found == folders_.end() ? -1 : static_cast<int>(found - folders_.begin());
}

// The first folder stands for what is none.
void TKVZDirectoryComboBox::Choose(int index)
{
    auto const is_folder = [this](int i) { return IsItem(i, etUserFolder) || IsItem(i, etSpecialFolder); };
    ItemIndex = is_folder(index) ? index : is_folder(0) ? 0 : -1;
}

void TKVZDirectoryComboBox::Add(const std::string& display_name, const std::string& path)
{
    auto const item = ShellItem::Parse(path);
    if (path.empty() || !item || !item->IsFolder())
        return;
    recent_.insert(recent_.begin(), {etUserFolder, display_name, path, ImageIndex(*item, false)});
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
        return SetDefaultItemIndex();
    if (IsCommand(ItemIndex))
        Browse();
    else {
        chosen_ = DirectoryName();
        if (!DroppedDown()) {
            Hint = chosen_;
            ShowHint = true;
        }
    }
    OnItemClick(this);
    TspSkinCustomComboBox::Click();
}

void TKVZDirectoryComboBox::Browse()
{
    std::string path = folders_.size() > 1 ? folders_[0].path : "";
    if (!SelectDirectory(BrowseDialog->Title, path, BrowseDialog->Options))
        return Choose(IndexOf(chosen_));
    if (IndexOf(path) >= 0)
        return Choose(IndexOf(path));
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
    if (int const icon = index < std::ssize(folders_) ? folders_[index].icon : -1; icon >= 0) {
        icons.Draw(canvas, text.left, rect.Centre().y - icons.Height() / 2, icon);
        text.left += icons.Width() + 3;
    }
    canvas.TextRect(text, Items[index], {.vertical = taVerticalCenter, .ellipsis = true});
}

}
