/*
 * Checks that help opens in a viewer found through PATH. A script with the viewer's name writes
 * down its arguments, and the test reads them back to see which file and page were asked for.
 */
#include "pictoreel/utils/kivhelp.h"

#include "platform/base/files.h"

#include <chrono>
#include <cstdlib>
#include <gtest/gtest.h>
#include <thread>

namespace KIVHelp {

// Writes down what it is asked to show, and stays open.
constexpr char kViewer[] = R"(#!/bin/sh
printf '%s|' "$@" > "$(dirname "$0")/shown.part"
mv "$(dirname "$0")/shown.part" "$(dirname "$0")/shown"
exec sleep 60
)";

TEST(Help, OpensInAViewer)
{
    base::TempFolder const folder;
    base::Path const viewer = folder.Location() / "kchmviewer";
    // The space and the dash must not split the name into several arguments.
    base::Path const file = folder.Location() / "help -x.chm";
    base::Path const shown = folder.Location() / "shown";
    ASSERT_TRUE(base::ReplaceFile(viewer, kViewer) && base::ReplaceFile(file, "pages"));
    std::filesystem::permissions(viewer, std::filesystem::perms::owner_all);
    std::string const path = std::getenv("PATH");
    // Our folder comes first, so the script wins over an installed viewer, while the rest of PATH
    // still gives it mv and sleep.
    setenv("PATH", (folder.Location().string() + ":" + path).c_str(), 1);

    auto const show = [&](const std::string& topic) {
        std::filesystem::remove(shown);
        EXPECT_TRUE(Show(topic));
        // The script renames its finished notes to this name, so they are never read half written.
        // The wait lasts about 5 seconds at least before giving up.
        for (int i = 0; i < 1000 && !std::filesystem::exists(shown); i++)
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
        return base::ReadFile(shown).value_or("nothing");
    };
    Initialize(file, 0);
    EXPECT_EQ(show("/burn.html"), file.string() + "|");
    // With 1 the topic is passed on as a page; with 0 it is left out.
    Initialize(file, 1);
    EXPECT_EQ(show("/burn.html"), "-showPage|/burn.html|" + file.string() + "|");
    EXPECT_EQ(show(""), file.string() + "|");

    Initialize(folder.Location() / "none.chm", 0);
    EXPECT_FALSE(Show(""));
    Initialize(file, 0);
    std::filesystem::remove(viewer);
    // Only the folder without the script is searched now, so an installed viewer cannot answer.
    setenv("PATH", folder.Location().c_str(), 1);
    EXPECT_FALSE(Show(""));
    setenv("PATH", path.c_str(), 1);
    Deinitialize();
}

}
