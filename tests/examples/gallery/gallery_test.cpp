/*
 * Runs the gallery program as a child process for each control, plain and skinned, and expects
 * exit code 0 and a picture file. The names come from the program itself: started without
 * arguments it prints them, and they become the test parameters. That run takes place while the
 * tests are being registered, before any test body.
 */
#include "platform/base/files.h"
#include "platform/base/process.h"

#include <algorithm>
#include <gmock/gmock.h>
#include <iterator>
#include <sstream>

namespace {

base::Finished RunGallery(std::vector<std::string> arguments)
{
    // Found from the test binary, not from the working directory: tests in x/tests start
    // x/bin/gallery.
    base::Path const tests = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    arguments.insert(arguments.begin(), tests.parent_path() / "bin/gallery");
    return base::RunProgram(arguments);
}

std::vector<std::string> Controls()
{
    std::istringstream names(RunGallery({}).output);
    std::vector<std::string> controls{std::istream_iterator<std::string>(names), {}};
    // With an empty list there would be no IsDrawn test left that could fail.
    if (controls.empty())
        throw std::runtime_error("The gallery lists no controls");
    return controls;
}

std::string TestName(const testing::TestParamInfo<std::string>& control)
{
    std::string name = control.param;
    // GoogleTest allows no dots in test names, so "A.B" becomes "A_B".
    std::ranges::replace(name, '.', '_');
    return name;
}

class GalleryControl : public testing::TestWithParam<std::string> { };

TEST_P(GalleryControl, IsDrawn)
{
    base::TempFolder const folder;
    for (bool skinned : {false, true}) {
        std::string const picture = folder.Location() / (skinned ? "skinned.png" : "plain.png");
        std::vector<std::string> arguments{GetParam(), "--picture", picture};
        if (skinned)
            arguments.emplace_back("--skin");
        base::Finished const finished = RunGallery(arguments);
        EXPECT_EQ(finished.exit_code, 0) << finished.output;
        EXPECT_TRUE(std::filesystem::exists(picture)) << picture;
    }
}

INSTANTIATE_TEST_SUITE_P(Gallery, GalleryControl, testing::ValuesIn(Controls()), TestName);

}

TEST(Gallery, SaysWhatIsWrong)
{
    for (auto& [arguments, expected] : std::vector<std::pair<std::vector<std::string>, std::string>>{
             {{"TNothing"}, "There is no control 'TNothing'"}, {{"TForm", "--picture"}, "--picture needs the name"},
             {{"TForm", "--picture", "/no such folder/a.png"}, "cannot be written"}}) {
        base::Finished const finished = RunGallery(arguments);
        EXPECT_NE(finished.exit_code, 0);
        EXPECT_THAT(finished.output, testing::HasSubstr(expected));
    }
}
