/*
 * Checks that files are replaced completely or left as they were, singly and in groups, and that
 * temporary folders clean up after themselves. Failures are provoked for real: by a limit on file
 * size, a name that is too long, or a rename that fails on demand. After a failure the tests read
 * the old content again and list the folder, so that leftovers show.
 */
#include "platform/base/files.h"

#include <atomic>
#include <cerrno>
#include <climits>
#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <sys/stat.h>

namespace {

// Shared by the whole program and counted down by each rename. A test that lowers it has to set it
// back, or later replacements fail too.
std::atomic<int> renames_that_succeed = INT_MAX;

}

// Takes the place of the system's.
extern "C" int rename(const char* from, const char* to) noexcept
{
    // Calling rename here would end up in this function again, so renameat does the work. With a
    // count of 1 the first call goes through and the next ones fail.
    if (renames_that_succeed-- > 0)
        return renameat(AT_FDCWD, from, AT_FDCWD, to);
    errno = EIO;
    return -1;
}

namespace base {
namespace {

std::vector<std::string> Listing(const Path& folder)
{
    std::vector<std::string> names;
    for (auto& entry : std::filesystem::directory_iterator(folder))
        names.push_back(entry.path().filename());
    // A directory iterator promises no order, while the tests compare with a fixed one.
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
    // Only the soft limit is lowered, so that the old one can be restored. As SIGXFSZ is ignored,
    // a write beyond 1000 bytes fails instead of killing the program.
    rlimit const full{1000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_FALSE(ReplaceFile(file, content));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(ReadFile(file), "old");

    // Writing through a link must change the file behind it and keep both the link and the file's
    // mode of 0640, which is checked below.
    EXPECT_TRUE(ReplaceFile(link, content));
    EXPECT_EQ(ReadFile(file), content);
    // A chain of two links ends at a file that does not exist yet; the file is made there and the
    // links stay.
    std::filesystem::create_symlink("link to come", folder.Location() / "first");
    std::filesystem::create_symlink("come", folder.Location() / "link to come");
    EXPECT_TRUE(ReplaceFile(folder.Location() / "first", "new"));
    EXPECT_EQ(ReadFile(folder.Location() / "come"), "new");
    for (auto name : {"first", "link to come", "come"})
        std::filesystem::remove(folder.Location() / name);
    EXPECT_EQ(std::filesystem::status(file).permissions(), std::filesystem::perms(0640));
    EXPECT_FALSE(ReplaceFile(folder.Location(), "a folder"));
    // Something that is neither a file nor a link to one is refused. The pipe must still be there
    // afterwards, which its removal proves.
    Path const pipe = folder.Location() / "pipe";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    EXPECT_FALSE(ReplaceFile(pipe, "a pipe"));
    EXPECT_TRUE(std::filesystem::remove(pipe));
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
    std::vector<FileContent> const files{
        {old, "after"}, {added, "new"}, {folder.Location() / std::string(300, 'x'), ""}};
    // By now the first two files may be in place, so the old one has to get its content back and
    // the added one has to go.
    EXPECT_THROW(ReplaceFiles(files), std::filesystem::filesystem_error);
    EXPECT_EQ(ReadFile(old), "before");
    EXPECT_THAT(Listing(folder.Location()), testing::ElementsAre("old"));

    ReplaceFiles({{old, "after"}, {added, "new"}});
    EXPECT_EQ(ReadFile(old), "after");
    EXPECT_EQ(ReadFile(added), "new");
}

TEST(Files, OldContentIsKeptAndNamedWhenItCannotGetBack)
{
    TempFolder const folder;
    Path const first = folder.Location() / "first", second = folder.Location() / "second";
    ReplaceFile(first, "old");
    // One rename succeeds and the following ones fail, so the change breaks off halfway and
    // renaming cannot undo it.
    renames_that_succeed = 1;
    std::string complaint;
    try {
        ReplaceFiles({{first, "new"}, {second, "new"}});
    } catch (const std::runtime_error& error) {
        complaint = error.what();
    }
    renames_that_succeed = INT_MAX;
    auto names = Listing(folder.Location());
    // Whether "first" exists at this point does not matter; the one other file must hold the old
    // content.
    std::erase(names, "first");
    ASSERT_EQ(names.size(), 1u);
    EXPECT_EQ(ReadFile(folder.Location() / names[0]), "old");
    EXPECT_THAT(complaint, testing::AllOf(testing::HasSubstr(first), testing::HasSubstr(names[0])));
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
        // Free space is also told for a folder that has yet to be made.
        EXPECT_GT(FreeSpace(location / "not/there/yet").value_or(0), 0u);
    }
    EXPECT_FALSE(std::filesystem::exists(location));

    // A program that was killed leaves its folder; the next one clears it away, but no folder that is in use.
    TempFolder const parent, used(parent.Location());
    // The first folder bears the name of a real temporary folder that is gone, so it looks
    // abandoned. The second only has a similar purpose and must stay.
    Path const left = parent.Location() / location.filename(), own = parent.Location() / "pictoreel-photos";
    ASSERT_TRUE(CreateFolders(left / "a") && CreateFolders(own));
    TempFolder const next(parent.Location());
    EXPECT_THAT(Listing(parent.Location()),
        testing::UnorderedElementsAre(used.Location().filename(), next.Location().filename(), own.filename()));
    // When no folder can be made, the location is empty and nothing is thrown.
    EXPECT_TRUE(TempFolder("/nowhere").Location().empty());
}

}
