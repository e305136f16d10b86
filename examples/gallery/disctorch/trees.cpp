#include "disctorch/kvz/lists/kvztreeview.h"
#include "icons.h"
#include "platform/ui/shell/items.h"
#include "skin.h"

#include <filesystem>

namespace gallery {
namespace {

using namespace disctorch;

// A folder and all below it, read where the tree is opened.
class FolderTree : public TComponent {
public:
    explicit FolderTree(TKVZTreeView* tree) : TComponent(tree), tree_(tree)
    {
        auto* const images = new TImageList(tree);
        for (Kind kind : {kFolder, kPicture, kFile})
            images->Add(Icon(16, kind));
        tree->SetImages(images);
        tree->SetSortType(sText);
        tree->OnExpanding = {this, &FolderTree::Expanding};
    }

    TKVZTreeNode* Add(TKVZTreeNode* parent, const ShellItem& item)
    {
        TKVZTreeNode* const node = tree_->Items.AddChild(parent, item.DisplayName(), items_.size());
        node->SetImageIndex(item.IsFolder() ? kFolder : kFile);
        node->SetChildren(item.IsFolder());
        items_.push_back(item);
        return node;
    }

private:
    void Expanding(TComponent*, TKVZTreeNode* node, bool&)
    {
        if (node->Count() > 0)
            return;
        auto const children = items_[node->Data()].Children();
        node->SetChildren(false);
        for (const ShellItem& child : children.value_or(std::vector<ShellItem>()))
            Add(node, child);
    }

    TKVZTreeView* const tree_;
    std::vector<ShellItem> items_;
};

Sample const tree_view("disctorch.TKVZTreeView",
    [](Stage& stage) {
        auto const add = [&](const TRect& place) {
            auto* const tree = stage.Add<TKVZTreeView>(place);
            tree->SetSkinContainer(KvzSkin(stage));
            auto* const folders = new FolderTree(tree);
            TKVZTreeNode* const root = folders->Add(nullptr, *ShellItem::Parse(std::filesystem::current_path()));
            root->Expand(false);
            tree->SortNodes();
            root->GetFirstChild()->Expand(false);
            tree->SetFocusedItem(root->GetFirstChild());
            tree->OnChange = [](TComponent*, TKVZTreeNode* node) { Stage::Print("OnChange " + node->Text()); };
            tree->OnEdited = [](TComponent*, TKVZTreeNode*, std::string& text) { Stage::Print("OnEdited " + text); };
            return tree;
        };
        TKVZTreeView* const tree = add({10, 10, 300, 340});
        tree->MultiSelect = true;
        tree->HideSelection = false;
        tree->ShowLines = !stage.Skinned();
        TKVZTreeView* const rows = add({310, 10, 600, 340});
        rows->ShowLines = false;
        rows->RowSelect = true;
        rows->HotTrack = true;
        rows->HotFont = rows->HotFont->With(fsUnderline);
        rows->HideSelection = false;
        stage.GrowWithWindow();
        rows->BorderStyle = sFlatRoundRect;
    },
    {610, 350});

}
}
