#pragma once
// What the program is asked to write.

#include <string>
#include <vector>

namespace disctorch {

enum JobType { kDvdVideoJob = 0, kDataJob = 1, kBluRayJob = 4 };

struct Job {
    std::string path; // one that ends with "/" means what the folder holds
    JobType type;

    bool operator==(const Job&) const = default;
};
using JobList = std::vector<Job>;

// What a disc with it is called; empty for the root folder.
std::string NameOf(const Job& job);

struct CommandLine {
    JobList jobs;
    std::vector<std::string> missing; // what was named and is not there
    bool start_at_once = false; // and erase a used disc without a question
    std::string drive; // the letter of the drive to start on; empty for the first one
};

// Takes files and folders in any number. "dvd", "bd", "vcd" and "svcd" say what the files behind them are; folders are
// known by what they hold. "nowait" starts at once, "f:nowait" does so on drive F.
CommandLine ParseCommandLine(const std::vector<std::string>& arguments);

}
