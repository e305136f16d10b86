/*
 * Walks a small home folder through shell items, asks for their names, types and icons, and sorts
 * folders by the drive they lie on. The item tests point HOME at a temporary folder, so names and
 * places don't depend on who runs them. A default ShellItem is the desktop, from which the others
 * are reached by Children, while Parse finds them by path. The drive test needs no real disks: it
 * hands DriveTable a mount list and a device folder of its own.
 */
#include "platform/ui/shell/icons.h"
#include "platform/ui/shell/select_directory.h"

#include <gmock/gmock.h>
#include <set>

namespace ui {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::Not;

// A user with a home of their own, for as long as the test runs.
class ShellItems : public testing::Test {
protected:
    void SetUp() override
    {
        for (auto name : {"Desktop/holiday", "My pictures/2024/May", ".config"})
            base::CreateFolders(home_ / name);
        // Music is set to the home folder itself, which counts as having no such folder:
        // KnownFolder gives an empty path for it and the desktop doesn't list it.
        base::ReplaceFile(home_ / ".config/user-dirs.dirs",
            "XDG_DESKTOP_DIR=\"$HOME/Desktop\"\nXDG_PICTURES_DIR=\"$HOME/My pictures\"\nXDG_MUSIC_DIR=\"$HOME/\"\n");
        setenv("HOME", home_.c_str(), 1);
        // With this variable set, the configuration would be looked for there and not in .config
        // below HOME.
        unsetenv("XDG_CONFIG_HOME");
        // The expected names, such as "Computer" and "JPEG image", are the English ones.
        setenv("LC_ALL", "C", 1);
    }

    static std::vector<std::string> Names(const ShellItem& folder)
    {
        std::vector<std::string> names;
        auto const items = folder.Children().value();
        for (const ShellItem& item : items)
            names.push_back(item.DisplayName());
        return names;
    }
    static ShellItem Child(const ShellItem& folder, const std::string& name)
    {
        auto const items = folder.Children().value();
        for (const ShellItem& item : items) {
            if (item.DisplayName() == name)
                return item;
        }
        // Throwing ends the test at the missing name, where an empty item would pass for the
        // desktop.
        throw std::runtime_error("no " + name);
    }

    base::TempFolder const folder_;
    base::Path const home_ = folder_.Location();
};

}

TEST_F(ShellItems, TheDesktopHoldsTheComputerTheUsersFoldersAndItsOwnFiles)
{
    EXPECT_THAT(Names({}), ElementsAre("Computer", home_.filename(), "My pictures", "holiday"));
    EXPECT_EQ(KnownFolder(kfMusic), "");
    EXPECT_EQ(Names(ShellItem::Computer())[0], "File system");
}

TEST_F(ShellItems, TheWayUpIsTheWayDown)
{
    ShellItem const pictures = Child({}, "My pictures");
    ShellItem const year = Child(pictures, "2024");
    EXPECT_EQ(year.Parent(), pictures);
    EXPECT_TRUE(year.Parent().Parent().IsDesktop());

    // Both items are equal, yet their ways up differ. Reached from the desktop, the grandparent of
    // "2024" is the desktop; parsed from a path, it is the home folder. The slash at the end makes
    // no difference.
    ShellItem const by_path = ShellItem::Parse(year.ParsingName() + "/").value();
    EXPECT_EQ(by_path, year);
    EXPECT_EQ(by_path.Parent().Parent().Path(), home_);
    EXPECT_EQ(ShellItem::Parse("/")->Parent(), ShellItem::Computer());
    EXPECT_TRUE(ShellItem::Computer().Parent().IsDesktop());
}

TEST_F(ShellItems, OnlyWhatExistsIsParsed)
{
    for (std::string name : {"", "computer:", "/", "/usr"})
        EXPECT_EQ(ShellItem::Parse(name).value().ParsingName(), name);
    // A relative path, a missing folder and a drive letter all give nothing.
    for (std::string name : {"usr", "/no such folder", "C:\\"})
        EXPECT_FALSE(ShellItem::Parse(name)) << name;
}

TEST_F(ShellItems, FilesAreDescribed)
{
    // The byte 0xFF is not valid UTF-8. It is shown as U+FFFD, so the display name can't serve as
    // the path of this file.
    base::ReplaceFile(home_ / "b\xFF.jpg", "123");
    ShellItem const file = Child(ShellItem::Parse(home_).value(), "b\uFFFD.jpg");
    EXPECT_EQ(file.TypeName(), "JPEG image");
    EXPECT_EQ(file.Details().size, 3);
    EXPECT_LT(std::chrono::system_clock::now() - file.Details().modified.value(), std::chrono::minutes(1));
    EXPECT_FALSE(file.IsFolder());
    EXPECT_FALSE(file.Children());

    EXPECT_TRUE(file.Parent().HasChildrenFolders());
    EXPECT_FALSE(ShellItem::Parse(home_ / "Desktop/holiday")->HasChildrenFolders());
}

TEST_F(ShellItems, HavePicturesWithoutADesktop)
{
    ShellItem const home = ShellItem::Parse(home_).value();
    ShellItem const holiday = ShellItem::Parse(home_ / "Desktop/holiday").value();
    int const folder = ImageIndex(holiday, true);
    EXPECT_EQ(SystemIcons(true)[folder].Size(), (TSize{32, 32}));
    // A new bitmap of the same size is blank, so this shows that something was drawn.
    EXPECT_NE(SystemIcons(true)[folder], TBitmap(32, 32));
    EXPECT_EQ(ImageIndex(ShellItem::Parse(home_ / "My pictures/2024").value(), true), folder);
    EXPECT_EQ(ImageIndex("a.JPG", false), ImageIndex("b.jpeg", false));

    // A set drops duplicates, so its size is 6 only if all six indexes differ. The first two
    // belong to the same folder and differ by the last argument alone.
    std::set<int> const different = {folder, ImageIndex(holiday, true, true), ImageIndex(home, true),
        ImageIndex(ShellItem(), true), ImageIndex("a.jpg", true), ImageIndex("a.ogg", true)};
    EXPECT_EQ(different.size(), 6);
}

TEST(Drives, AreKnownByWhatIsMounted)
{
    base::TempFolder const folder;
    base::Path const devices = folder.Location();
    for (auto [disk, removable] : {std::pair("disk", "0\n"), {"stick", "1\n"}}) {
        base::CreateFolders(devices / disk / "partition");
        base::ReplaceFile(devices / disk / "removable", removable);
    }
    // A mount names its device by number, such as 8:17. The link of that name leads to the
    // partition, and "removable" lies one folder above it, with the disk.
    std::filesystem::create_symlink("disk/partition", devices / "8:1");
    std::filesystem::create_symlink("stick/partition", devices / "8:17");
    // The fields before the lone dash vary in number: none, "shared:1", or "shared:2 master:1". A
    // space in a path is written as octal 040. Device 11:0 has no entry among the devices and must
    // still be known as a CD-ROM.
    base::ReplaceFile(devices / "mounts",
        "1 0 8:1 / / rw shared:1 - ext4 /dev/sda1 rw\n"
        "2 1 0:5 / /tmp rw - tmpfs tmpfs rw\n"
        "3 1 8:17 / /media/ann/My\\040stick rw shared:2 master:1 - vfat /dev/sdb1 rw\n"
        "4 1 11:0 / /cdrom rw - udf /dev/sr0 ro\n"
        "5 1 0:9 / /mnt/nas rw - nfs4 nas:/photos rw\n");

    DriveTable const table(devices / "mounts", devices);
    EXPECT_THAT(table.Listed(),
        ElementsAre(Drive{"/", dkFixed}, Drive{"/media/ann/My stick", dkRemovable}, Drive{"/cdrom", dkCDROM},
            Drive{"/mnt/nas", dkRemote}));
    // The tmpfs is left out of the list above, but folders in it are still assigned to it.
    EXPECT_EQ(table.Of("/tmp/album").kind, dkRAMDisk);
    // "/tmp" is only the beginning of this name, not a folder above it, so the file belongs to
    // "/".
    EXPECT_EQ(table.Of("/tmpfiles"), (Drive{"/", dkFixed}));
    EXPECT_EQ(table.Of("/media/ann/My stick/a/b").kind, dkRemovable);

    // sdpExcludeDrive refuses only the top folder of a drive, "/" but not "/usr", while the
    // exclusions by kind reach everything below, such as "/cdrom/VIDEO_TS". The last case is a
    // link of the running system, not of the table.
    struct {
        const char* folder;
        KIVSelDirParams excluded;
        bool may_select;
    } const cases[] = {{"/", sdpExcludeDrive, false}, {"/usr", sdpExcludeDrive, true}, {"/cdrom", {}, true},
        {"/cdrom/VIDEO_TS", sdpExcludeCDROM, false}, {"/mnt/nas", {sdpExcludeCDROM, sdpExcludeRemovable}, true},
        {"/mnt/nas", sdpExcludeRemote, false}, {"/proc/self/cwd", sdpExcludeLink, false}};
    for (auto& c : cases)
        EXPECT_EQ(MaySelect(c.folder, c.excluded, table), c.may_select) << c.folder;
}

}
