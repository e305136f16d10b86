/*
 * Checks the file helpers on real files: questions about files and folders, copying, deleting,
 * free names, versions and the request to turn the computer off. The Shell fixture is built anew
 * for each test with its own temporary folder, and Path puts names into it, so the tests do not
 * see each other's files. The last two tests need no disk and compare paths and sizes with tables.
 */
#include "pictoreel/utils/kivshell.h"
#include "platform/base/files.h"

#include <fstream>
#include <gmock/gmock.h>

namespace KIVUTILS {
namespace {

namespace fs = std::filesystem;

class Shell : public testing::Test {
protected:
    // The default content is 4 bytes long, and the sizes expected below rely on that.
    void Write(const std::string& name, std::string_view content = "1234")
    {
        fs::create_directories(fs::path(Path(name)).parent_path());
        // The stream is a temporary, so the file is written and closed when the statement ends.
        std::ofstream(Path(name), std::ios::binary) << content;
    }
    std::string Path(const std::string& name) const { return folder_.Location() / name; }

private:
    base::TempFolder folder_;
};

}

TEST_F(Shell, TellsWhatIsThere)
{
    Write("Фото/a.jpg");
    Write("Фото/.hidden/b.jpg", "12345678");
    fs::create_directory(Path("empty"));
    // This link leads back to the folder above, so a walk that followed it would go round in
    // circles. It counts as one file and adds nothing to the size.
    fs::create_symlink(Path(""), Path("Фото/around"));

    // The answer is 1 for a file, 2 for a folder and 0 for nothing. A backslash separates folders
    // as a slash does, and patterns are matched.
    EXPECT_EQ(FileExists(Path("Фото/a.jpg")), 1);
    EXPECT_EQ(FileExists(Path("Фото\\")), 2);
    EXPECT_EQ(FileExists(Path("Фото/*.jpg")), 1);
    EXPECT_EQ(FileExists(Path("Фото/*.png")), 0);
    EXPECT_EQ(FileSize(Path("Фото/?.jpg")), 4);
    EXPECT_EQ(FileSize(Path("none")), 0);
    EXPECT_TRUE(DirectoryExists(Path("Фото/")));
    EXPECT_FALSE(DirectoryExists(Path("Фото/a.jpg")));

    // Folders that begin with a dot are folders like all others.
    EXPECT_EQ(DirectorySize(Path("Фото")), 12u);
    // These are a.jpg and the link; the search through subfolders adds b.jpg.
    EXPECT_EQ(FileCount(Path("Фото"), false), 2);
    EXPECT_EQ(FileCount(Path("Фото"), true), 3);
    EXPECT_TRUE(IsDirectoryEmpty(Path("empty")));
    // A folder that does not exist counts as empty.
    EXPECT_TRUE(IsDirectoryEmpty(Path("none")));
    EXPECT_FALSE(IsDirectoryEmpty(Path("")));

    EXPECT_GT(DiskFree(Path("")), 0);
    EXPECT_EQ(DiskFree(""), 0);
    // A network path gets a fixed answer of 200 * 1024 * 1024 bytes.
    EXPECT_EQ(DiskFree("\\\\server\\share"), 209'715'200);
}

TEST_F(Shell, CopiesAWholeFolder)
{
    Write("a/.b/c", std::string(3 << 20, 'x'));
    Write("a/d");
    fs::create_directory(Path("a/empty"));
    // The target is relative. The copy has to keep it as "d", so that the new link leads to the
    // new file.
    fs::create_symlink("d", Path("a/link"));

    uint64_t last = 0, total = 0;
    // The target's parent does not exist yet and has to be made too. The progress must not fall
    // and must end at the total.
    EXPECT_TRUE(CopyDirectory(Path("a"), Path("new/copy/"), [&](uint64_t all, uint64_t copied) {
        EXPECT_GE(copied, last);
        last = copied;
        total = all;
    }));
    EXPECT_EQ(last, total);
    // Only the contents of the two files count: 3'145'728 + 4 bytes.
    EXPECT_EQ(total, (3u << 20) + 4);
    EXPECT_EQ(base::ReadFile(Path("new/copy/.b/c")), base::ReadFile(Path("a/.b/c")));
    EXPECT_TRUE(DirectoryExists(Path("new/copy/empty")));
    EXPECT_EQ(fs::read_symlink(Path("new/copy/link")), "d");

    EXPECT_TRUE(CopyDirectory(Path("a"), Path("new/copy"))); // once more over the first
    EXPECT_FALSE(CopyDirectory(Path("a"), Path("new/copy"), {}, nullptr, COPY_FILE_FAIL_IF_EXISTS));

    // A folder copied into itself would keep finding its own copy, so this is refused.
    EXPECT_FALSE(CopyDirectory(Path("a"), Path("a/inside")));
    EXPECT_FALSE(CopyDirectory(Path("none"), Path("other")));
    EXPECT_FALSE(DirectoryExists(Path("other")));

    // What lies in a folder has its name, whatever that holds.
    Write("odd/b", "photo");
    // This is one file whose name holds a backslash, beside the file b. Read as a separator, the
    // backslash would make the copy look for b in a folder a.
    Write("odd/a\\b", "clip");
    Write("odd/x\\y/z");
    EXPECT_TRUE(CopyDirectory(Path("odd"), Path("odd copy")));
    EXPECT_EQ(base::ReadFile(Path("odd copy/a\\b")), "clip");
    EXPECT_EQ(base::ReadFile(Path("odd copy/b")), "photo");
    EXPECT_TRUE(DeleteDirectory(Path("odd copy"), false));
    EXPECT_FALSE(DirectoryExists(Path("odd copy")));
}

TEST_F(Shell, ACopyThatFailsLeavesTheOldFile)
{
    Write("new", std::string(3 << 20, 'x'));
    Write("old", "old");
    std::atomic<bool> cancel = false;
    // The first progress report cancels the copy, which must then fail with the old content still
    // in place.
    EXPECT_FALSE(CopyFileA(Path("new"), Path("old"), [&](uint64_t, uint64_t) { cancel = true; }, &cancel));
    EXPECT_FALSE(CopyFileA(Path("new"), Path("old"), {}, nullptr, COPY_FILE_FAIL_IF_EXISTS));
    EXPECT_FALSE(CopyFileA(Path("old"), Path("old")));
    EXPECT_FALSE(CopyFileA(Path("none"), Path("old")));
    EXPECT_EQ(base::ReadFile(Path("old")), "old");
    // Only the two files are there, so the cancelled copy left no partial file behind.
    EXPECT_EQ(FileCount(Path(""), true), 2);

    // Common Linux file systems allow 255 bytes for a name, so a temporary name made by
    // lengthening this one would not fit.
    std::string const longest(255, 'n');
    EXPECT_TRUE(CopyFileA(Path("old"), Path(longest)));
    EXPECT_TRUE(CopyFileA(Path("new"), Path("old")));
    EXPECT_EQ(FileSize(Path("old")), 3 << 20);
}

TEST_F(Shell, DeletesAFolderButNotWhatItsLinksLeadTo)
{
    Write("kept/file");
    Write("a/.b/c");
    fs::create_directory_symlink(Path("kept"), Path("a/link"));
    // With true the folder is emptied but stays; with false it goes as well.
    EXPECT_TRUE(DeleteDirectory(Path("a"), true));
    EXPECT_TRUE(IsDirectoryEmpty(Path("a")));
    EXPECT_TRUE(DeleteDirectory(Path("a/"), false));
    EXPECT_FALSE(DirectoryExists(Path("a")));
    // Deleting a folder that is already gone succeeds, but a file is not accepted as a folder.
    EXPECT_TRUE(DeleteDirectory(Path("a"), false));
    EXPECT_FALSE(DeleteDirectory(Path("kept/file"), false));
    EXPECT_EQ(FileExists(Path("kept/file")), 1);
}

TEST_F(Shell, FindsFreeNames)
{
    Write("clip_001.mpg");
    EXPECT_EQ(GenerateFileName(Path(""), "clip", ".mpg"), Path("clip_002.mpg"));
    // The dot belongs to the name and does not begin an extension.
    EXPECT_EQ(GenerateFileName(Path(""), "5. May", ".mpg"), Path("5. May_001.mpg"));
    EXPECT_TRUE(CheckFileName("Фото 1.jpg"));
    EXPECT_FALSE(CheckFileName("a:b"));

    std::string first, second;
    EXPECT_TRUE(GetTempFileNameA(first) && GetTempFileNameA(second));
    EXPECT_NE(first, second);
    EXPECT_THAT(fs::path(first).filename().native(), testing::StartsWith("KIV"));
    // Removing succeeds only for files that exist, so the call creates the file along with its
    // name.
    EXPECT_TRUE(fs::remove(first) && fs::remove(second));
}

TEST_F(Shell, ReadsVersions)
{
    // The version is read from a text file named after the program. The language loses its country
    // in brackets, a missing key gives zeros, and FileVersion returns as many parts as asked for.
    Write("program.version", "ProductName=Pictoreel\nFileVersion=3.1.0.25\nLanguage=Русский (Россия)\n");
    EXPECT_EQ(GetVersionInfo(Path("program"), "ProductName"), "Pictoreel");
    EXPECT_EQ(GetVersionInfo(Path("program"), "Language"), "Русский");
    EXPECT_EQ(GetVersionInfo(Path("program"), "Comments"), "0.0.0.0");
    EXPECT_EQ(FileVersion(Path("program"), 2), "3.1");
    EXPECT_EQ(FileVersion(Path("program"), 4), "3.1.0.25");
    EXPECT_EQ(FileVersion(Path("other"), 3), "0.0.0");
}

TEST_F(Shell, AsksTheSystemToTurnOff)
{
    // This stands in for the real command and writes its arguments to a file beside itself. It
    // uses only what the shell has built in, because nothing else can be found through PATH.
    Write("systemctl", "#!/bin/sh\necho \"$@\" > \"${0%/*}/asked\"\n");
    fs::permissions(Path("systemctl"), fs::perms::owner_all);
    // The value is copied, since the pointer from getenv may not outlive the change.
    std::string const path = getenv("PATH");
    setenv("PATH", Path("").c_str(), 1); // nothing but our own is found
    EXPECT_TRUE(ShutdownWindows(true, false));
    EXPECT_EQ(base::ReadFile(Path("asked")), "reboot\n");
    EXPECT_TRUE(ShutdownWindows(false, true));
    EXPECT_EQ(base::ReadFile(Path("asked")), "poweroff --ignore-inhibitors\n");
    setenv("PATH", path.c_str(), 1);
}

TEST(Drives, AreFoundInPaths)
{
    // The drive of a network path is a backslash, and the rest begins after the server and the
    // share.
    struct {
        const char *path, *drive, *rest;
    } const cases[] = {
        {"C:\\dir\\f", "C", "\\dir\\f"}, {"\\\\server\\share\\f", "\\", "\\f"}, {"/home/f", "", "/home/f"}};
    for (auto& c : cases) {
        EXPECT_EQ(ExtractDrive(c.path), c.drive);
        EXPECT_EQ(ExcludeDrive(c.path), c.rest);
    }
    // Bit 0 stands for A. 0x14 has bits 2 and 4 set, and the lower one gives C. With no bit set
    // the result is the character after Z.
    EXPECT_EQ(FirstDriveFromMask(0x14), 'C');
    EXPECT_EQ(FirstDriveFromMask(0), '[');
}

TEST(Sizes, AreShort)
{
    // Decimals are cut, not rounded: 1'101'004 / 1'048'576 is 1.04999 and gives 1.04. A negative
    // size stays in bytes.
    struct {
        int64_t size;
        const char* text;
    } const cases[] = {{1023, "1023 bytes"}, {1024, "1 kb"}, {1'101'004, "1.04 Mb"}, {1'572'864, "1.50 Mb"},
        {3'221'225'472, "3.00 Gb"}, {-5000, "-5000 bytes"}};
    for (auto& c : cases)
        EXPECT_EQ(MinimizeFileSize(c.size), c.text);
}

}
