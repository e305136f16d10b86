/*
 * Checks how command line arguments become jobs, a list of missing files, a drive and the wish to
 * start at once. Real folders, files and links are laid out in a temporary folder, since the kind
 * of job depends on what lies on disk.
 */
#include "disctorch/app/jobs.h"

#include "platform/base/files.h"

#include <fstream>
#include <gmock/gmock.h>
#include <sys/fsuid.h>
#include <unistd.h>

namespace disctorch {

// Has to stand in the namespace of Job, outside the unnamed one, for GoogleTest to find it.
void PrintTo(const Job& job, std::ostream* out)
{
    *out << job.type << " " << job.path;
}

namespace {

TEST(CommandLine, BecomesJobs)
{
    base::TempFolder const folder;
    auto const at = [&](const std::string& name) { return folder.Location().string() + "/" + name; };
    for (auto name :
        {"Show/VIDEO_TS", "Show/AUDIO_TS", "Other show/video_ts", "Movie/BDMV", "Both/BDMV", "Both/VIDEO_TS", "Photos"})
        std::filesystem::create_directories(at(name));
    std::ofstream(at("clip.avi"));
    std::filesystem::create_symlink(at("clip.avi"), at("holiday.avi"));
    std::filesystem::create_symlink(at("Show"), at("Wedding"));
    std::filesystem::create_symlink(at("Movie/BDMV"), at("film"));

    // Naming VIDEO_TS or AUDIO_TS leads to the folder around it. Paths of folders end in a slash,
    // except for BDMV when it is named itself.
    Job const show{at("Show/"), kDvdVideoJob};
    // A word such as "dvd" or "Bd", in either case, holds for the files after it until the next
    // such word; Photos stays a data job even after "DVD". With both kinds of folder inside, DVD
    // wins. The link "film" is replaced by its target, while "Wedding" keeps its name.
    struct {
        std::vector<std::string> arguments;
        JobList jobs;
    } const cases[] = {
        {{}, {}},
        {{"dvd", at("Show")}, {show}},
        {{at("Show/VIDEO_TS")}, {show}},
        {{at("Show/AUDIO_TS/")}, {show}},
        {{at("Photos/../Show/.")}, {show}},
        {{at("Other show")}, {{at("Other show/"), kDvdVideoJob}}},
        {{at("Movie")}, {{at("Movie/"), kBluRayJob}}},
        {{at("Movie/BDMV/")}, {{at("Movie/BDMV"), kBluRayJob}}},
        {{at("Both")}, {{at("Both/"), kDvdVideoJob}}},
        {{at("holiday.avi"), at("Wedding"), at("Wedding/VIDEO_TS"), at("film"), at("Wedding/../Photos")},
            {{at("holiday.avi"), kDataJob}, {at("Wedding/"), kDvdVideoJob}, {at("Wedding/"), kDvdVideoJob},
                {at("Movie/BDMV"), kBluRayJob}, {at("Photos/"), kDataJob}}},
        {{"DVD", at("Photos"), at("clip.avi"), "Bd", at("clip.avi"), "svcd", at("clip.avi"), at("missing")},
            {{at("Photos/"), kDataJob}, {at("clip.avi"), kDvdVideoJob}, {at("clip.avi"), kBluRayJob},
                {at("clip.avi"), kDataJob}}},
    };
    for (auto& [arguments, jobs] : cases)
        EXPECT_EQ(ParseCommandLine(arguments).jobs, jobs);
    EXPECT_THAT(ParseCommandLine({"dvd", "shwo", at("Show"), "-x", "nowait", "nowait", "f:nowait", "g:nowait"}).missing,
        testing::ElementsAre("shwo", "-x"));
}

// Whoever loads it learns why it cannot be read.
TEST(CommandLine, AFolderThatMayNotBeReadIsNotMissing)
{
    base::TempFolder const folder;
    base::Path const closed = folder.Location() / "closed";
    create_directories(closed / "inner");
    // Opened for the other user below, so that just the inner folder is closed to it.
    permissions(folder.Location(), std::filesystem::perms::all);
    permissions(closed, std::filesystem::perms::none);
    setfsuid(65534); // root may read everything
    CommandLine const line = ParseCommandLine({closed, closed / "inner"});
    // Must come before the permissions are given back, which takes the owner's rights; without
    // them the temporary folder could not be cleared.
    setfsuid(geteuid());
    permissions(closed, std::filesystem::perms::owner_all);
    // The closed folder can still be recognised as one and gets its slash; what lies inside it
    // cannot.
    EXPECT_EQ(line.jobs, (JobList{{closed / "", kDataJob}, {closed / "inner", kDataJob}}));
}

TEST(CommandLine, StartsAtOnceOnTheNamedDrive)
{
    // A drive counts only together with "nowait", and the first one named wins: "f:NOWAIT" before
    // "g:nowait" gives "F".
    struct {
        std::vector<std::string> arguments;
        bool start;
        std::string drive;
    } const cases[] = {
        {{"dvd", "f:"}, false, ""},
        {{"NoWait"}, true, ""},
        {{"f:NOWAIT", "g:nowait"}, true, "F"},
        {{"nowait", "f:nowait"}, true, "F"},
    };
    for (auto& [arguments, start, drive] : cases) {
        CommandLine const line = ParseCommandLine(arguments);
        EXPECT_EQ(line.start_at_once, start);
        EXPECT_EQ(line.drive, drive);
    }
}

}
}
