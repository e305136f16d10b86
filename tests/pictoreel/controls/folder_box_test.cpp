/*
 * Tests a combo box that offers folders: remembered ones, the user's special ones and an item that
 * opens a dialog to browse. Folders and settings live in a temporary directory, and the headless
 * host answers the dialog with folder_to_choose. Choosing an item by its index acts as a person's
 * choice, so setting ItemIndex to the browse item opens that dialog. What the box remembers is
 * checked by deleting it and giving a new one the same registry key.
 */
#include "pictoreel/controls/folder_box.h"
#include "platform/base/files.h"
#include "platform/base/kivregistry.h"
#include "platform/ui/host/headless/headless.h"

#include <gmock/gmock.h>

#include <cstdlib>

namespace pictoreel {
namespace {

using testing::ElementsAre;

class FolderBox : public testing::Test {
protected:
    FolderBox()
    {
        // Settings and the list of user folders are looked up below this directory, so it must be
        // set before a box is made; otherwise a run would depend on the settings of whoever starts
        // it.
        setenv("XDG_CONFIG_HOME", (folder.Location() / "config").c_str(), 1);
        for (auto* name : {"a", "b", "c", "d", "e"})
            std::filesystem::create_directory(folder.Location() / name);
        box = Make();
    }
    ~FolderBox() override
    {
        delete box;
        FreeDeletedComponents();
        unsetenv("XDG_CONFIG_HOME");
    }

    TKVZDirectoryComboBox* Make()
    {
        // No owner is given, so the tests delete the box themselves. The special folders are off
        // to keep them out of the expected lists.
        auto* const made = new TKVZDirectoryComboBox(nullptr);
        made->SpecialFolders = {false, false, false, false};
        made->OnItemClick = [this](TComponent*) { clicks++; };
        return made;
    }
    std::string Path(const char* name) { return folder.Location() / name; }
    std::vector<std::string> Items()
    {
        std::vector<std::string> items;
        for (int i = 0; i < box->Items.Count(); i++)
            items.push_back(box->Items[i]);
        return items;
    }

    HeadlessHost& host = HeadlessHost::Install();
    base::TempFolder folder;
    TKVZDirectoryComboBox* box;
    int clicks = 0;
    int changes = 0;
};

TEST_F(FolderBox, RemembersFoldersAndTheChoice)
{
    box->RegistryKey = "Software/Test";
    // New folders go to the top, which reverses the order of adding. The missing one is added but
    // not offered.
    for (auto* name : {"a", "b", "c"})
        box->Add(name, Path(name));
    box->Add("missing", Path("missing"));
    EXPECT_THAT(Items(), ElementsAre("c", "b", "a", "<Browse...>"));
    box->ItemIndex = 1;
    EXPECT_EQ(box->DirectoryName(), Path("b"));
    delete box;
    // The old box must be completely gone before the next one reads the same key.
    FreeDeletedComponents();

    std::filesystem::remove(Path("c"));
    box = Make();
    box->RegistryKey = "Software/Test";
    EXPECT_THAT(Items(), ElementsAre("b", "a", "<Browse...>")) << "what is gone is not offered";
    EXPECT_EQ(box->ItemIndex, 1);
    box->SetMaxFoldersCount(1);
    EXPECT_THAT(Items(), ElementsAre("b", "<Browse...>"));
    delete box;
    FreeDeletedComponents();

    // Index 1 is now the browse item, since only one folder is left before it. Restoring it must
    // not open the dialog, though the host has an answer ready.
    KIVRegistry(base::RegistryRoot::CurrentUser, "Software/Test").WriteInteger("LastIndex", 1);
    host.folder_to_choose = Path("e");
    box = Make();
    box->RegistryKey = "Software/Test";
    EXPECT_EQ(box->DirectoryName(), Path("b")) << "nobody asked to browse";
}

TEST_F(FolderBox, ThePersonMayChooseAnyFolder)
{
    box->Add("a", Path("a"));
    // Starts the count over, so that it covers just what choosing the browse item sets off.
    clicks = 0;
    host.folder_to_choose = Path("b");
    box->ItemIndex = 1;
    // The chosen folder joins at the top under its full path, as the dialog gives no other name.
    EXPECT_THAT(Items(), ElementsAre(Path("b"), "a", "<Browse...>"));
    EXPECT_EQ(box->DirectoryName(), Path("b"));
    EXPECT_EQ(clicks, 2);
    host.folder_to_choose = Path("a");
    box->ItemIndex = 2;
    EXPECT_EQ(box->Items.Count(), 3) << "a known one is not added";
    EXPECT_EQ(box->DirectoryName(), Path("a"));
    host.folder_to_choose = "";
    box->ItemIndex = 2;
    EXPECT_EQ(box->DirectoryName(), Path("a")) << "a cancelled dialog changes nothing";
    EXPECT_EQ(box->ItemIndex, 1);
    EXPECT_EQ(box->LastOf(etUserFolder), 1);
    EXPECT_EQ(box->FirstOf(etSpecialFolder), -1);
    EXPECT_EQ(box->FirstOf(etBrowseItem), 2);
    box->BrowseDialog = TBrowseDialog{.Enabled = false, .Options = {}};
    EXPECT_EQ(box->Items.Count(), 2);
    box->Clear();
    box->Rebuild();
    EXPECT_EQ(box->Items.Count(), 0);
}

TEST_F(FolderBox, TheChoiceStaysUntilAnotherIsMade)
{
    box->Add("a", Path("a"));
    box->OnChange = [this](TComponent*) { changes++; };
    // The new folder takes index 0 and pushes the chosen one to 1. The choice follows the folder
    // and not the index, so nothing has changed for listeners.
    box->Add("b", Path("b"));
    EXPECT_EQ(box->DirectoryName(), Path("a"));
    EXPECT_EQ(box->ItemIndex, 1);
    EXPECT_EQ(changes, 0);
    // The limit keeps the newest folder. The chosen one drops out, which is a real change and is
    // reported.
    box->SetMaxFoldersCount(1);
    EXPECT_EQ(box->DirectoryName(), Path("b")) << "the other one is no longer offered";
    EXPECT_EQ(changes, 1);
    for (int nowhere : {99, -1}) {
        box->ItemIndex = nowhere;
        EXPECT_EQ(box->ItemIndex, 0);
    }
    // An item put straight into the list has no folder behind it, so its name is empty.
    box->Items.Add("not a folder");
    box->ItemIndex = 2;
    EXPECT_EQ(box->DirectoryName(), "");
    EXPECT_EQ(box->LastOf(etBrowseItem), 1);
}

TEST_F(FolderBox, OffersTheUsersOwnFolders)
{
    std::string own;
    for (auto [kind, name] : {std::pair("DOCUMENTS", "a"), {"VIDEOS", "b"}, {"MUSIC", "c"}, {"PICTURES", "d"}})
        own += std::string("XDG_") + kind + "_DIR=\"" + Path(name) + "\"\n";
    std::filesystem::create_directory(Path("config"));
    base::ReplaceFile(Path("config/user-dirs.dirs"), own);
    // A default TSpecialFolders switches on all four, which Make had turned off.
    box->SpecialFolders = TSpecialFolders();
    EXPECT_THAT(Items(), ElementsAre("d", "c", "b", "a", "<Browse...>"));
    box->Add("e", Path("e"));
    EXPECT_THAT(Items(), ElementsAre("e", "a", "b", "c", "d", "<Browse...>"));
}

TEST_F(FolderBox, KeysOpenNoDialog)
{
    host.folder_to_choose = Path("e");
    box->Add("a", Path("a"));
    box->Add("b", Path("b"));
    // The chosen folder is the last before the browse item, so Down and End would land on that
    // item; they must stop short of it, as must typing its first letter.
    for (TKey key : {VK_DOWN, VK_DOWN, VK_END}) {
        box->KeyDown(key, {});
        EXPECT_EQ(box->DirectoryName(), Path("a"));
    }
    std::string letter = "<";
    box->KeyPress(letter);
    EXPECT_EQ(box->DirectoryName(), Path("a"));
}

}
}
