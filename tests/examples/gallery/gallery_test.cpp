#include "platform/base/files.h"
#include "platform/base/process.h"

#include <gmock/gmock.h>
#include <sstream>

namespace {

base::Finished RunGallery(std::vector<std::string> arguments)
{
    base::Path const tests = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    arguments.insert(arguments.begin(), tests.parent_path() / "bin/gallery");
    return base::RunProgram(arguments);
}

}

TEST(Gallery, DrawsEveryControl)
{
    base::TempFolder const folder;
    std::istringstream names(RunGallery({}).output);
    int drawn = 0;
    for (std::string name; std::getline(names, name); drawn++) {
        std::string const picture = folder.Location() / (name + ".png");
        base::Finished const finished = RunGallery({name, "--picture", picture});
        EXPECT_EQ(finished.exit_code, 0) << name << ": " << finished.output;
        EXPECT_TRUE(std::filesystem::exists(picture)) << name;
        base::Finished const skinned = RunGallery({name, "--skin", "--picture", picture});
        EXPECT_EQ(skinned.exit_code, 0) << name << " with its skin: " << skinned.output;
    }
    EXPECT_GT(drawn, 0);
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
