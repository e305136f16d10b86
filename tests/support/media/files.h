#pragma once

#include "platform/base/files.h"
#include "platform/base/process.h"

#include <gtest/gtest.h>

// A new folder, removed at the end, that gives the paths of files in it as text.
class TemporaryFolder : public base::TempFolder {
public:
    std::string operator/(std::string_view name) const { return Location() / name; }
};

// What a program writes; the test fails when the program does.
inline std::string OutputOf(const std::vector<std::string>& arguments)
{
    auto const finished = base::RunProgram(arguments);
    EXPECT_EQ(finished.exit_code, 0) << finished.output;
    return finished.output;
}
