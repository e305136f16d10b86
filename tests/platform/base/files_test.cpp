#include "platform/base/files.h"

#include <csignal>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <sys/stat.h>

namespace base {
namespace {

std::vector<std::string> Listing(const Path& folder)
{
    std::vector<std::string> names;
    for (auto& entry : std::filesystem::directory_iterator(folder))
        names.push_back(entry.path().filename());
    std::ranges::sort(names);
    return names;
}

}

TEST(Files, AFileIsReplacedWholeOrNotAtAll)
{
    TempFolder const folder;
    Path const file = folder.Location() / "album", link = folder.Location() / "link";
    std::string const content(100000, 'x');
    ASSERT_TRUE(ReplaceFile(file, "old"));
    chmod(file.c_str(), 0640);
    std::filesystem::create_symlink("album", link);

    // The disk is full after 1000 bytes.
    signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    rlimit const full{1000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_FALSE(ReplaceFile(file, content));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(ReadFile(file), "old");

    EXPECT_TRUE(ReplaceFile(link, content));
    EXPECT_EQ(ReadFile(file), content);
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0640));
    EXPECT_FALSE(ReplaceFile(folder.Location(), "a folder"));
    EXPECT_FALSE(ReplaceFile(folder.Location() / "missing" / "file", ""));
    EXPECT_THAT(Listing(folder.Location()), testing::ElementsAre("album", "link"));
    EXPECT_EQ(ReadFile(folder.Location()), std::nullopt);
}

TEST(Files, FilesThatBelongTogetherAreAllReplacedOrNone)
{
    TempFolder const folder;
    Path const old = folder.Location() / "old";
    Path const added = folder.Location() / "added";
    ReplaceFile(old, "before");

    // The last name is too long for any file system, which shows only when the others are in place.
    EXPECT_FALSE(ReplaceFiles({{old, "after"}, {added, "new"}, {folder.Location() / std::string(300, 'x'), ""}}));
    EXPECT_EQ(ReadFile(old), "before");
    EXPECT_THAT(Listing(folder.Location()), testing::ElementsAre("old"));

    EXPECT_TRUE(ReplaceFiles({{old, "after"}, {added, "new"}}));
    EXPECT_EQ(ReadFile(old), "after");
    EXPECT_EQ(ReadFile(added), "new");
}

TEST(Files, FoldersAreMadeAndRemoved)
{
    Path location;
    {
        TempFolder const folder;
        location = folder.Location();
        EXPECT_EQ(std::filesystem::status(location).permissions(), std::filesystem::perms::owner_all);
        EXPECT_TRUE(CreateFolders(location / "a/b/c/"));
        EXPECT_TRUE(CreateFolders(location / "a"));
        std::ofstream(location / "file");
        EXPECT_FALSE(CreateFolders(location / "file"));
        EXPECT_FALSE(CreateFolders(location / "file/below"));
        EXPECT_GT(FreeSpace(location / "not/there/yet").value_or(0), 0u);
    }
    EXPECT_FALSE(std::filesystem::exists(location));

    // A program that was killed leaves its folder; the next one clears it away, but no folder that is in use.
    TempFolder const parent, used(parent.Location());
    Path const left = parent.Location() / location.filename(), own = parent.Location() / "pictoreel-photos";
    ASSERT_TRUE(CreateFolders(left / "a") && CreateFolders(own));
    TempFolder const next(parent.Location());
    EXPECT_THAT(Listing(parent.Location()),
        testing::UnorderedElementsAre(used.Location().filename(), next.Location().filename(), own.filename()));
    EXPECT_TRUE(TempFolder("/nowhere").Location().empty());
}

}
