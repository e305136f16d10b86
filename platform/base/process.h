#pragma once

#include "descriptor.h"

#include <mutex>
#include <optional>
#include <string>
#include <system_error>
#include <vector>

namespace base {

// A program that runs beside ours, started with an argument list and never through a shell. One thread may read or wait
// while another ends it.
class Process {
public:
    enum class Output { Inherited, Read, ReadWithErrors };

    // The first argument is the program, looked for in the PATH when it has no slash. It reads from `input`, or finds
    // nothing to read; its error messages go to `errors`, or where ours go.
    explicit Process(std::vector<std::string> arguments, Output output = Output::Inherited, Descriptor input = {},
        Descriptor errors = {});
    // Ends a program that still runs.
    ~Process();
    Process(const Process&) = delete;

    bool Started() const { return process_ > 0; }
    // Why it could not be started.
    std::error_code StartError() const { return start_error_; }
    bool Running() const;
    // The system's number of it.
    int Id() const { return process_; }

    // The next piece of its output; empty at the end.
    std::string Read();
    // Lets it write what it likes until its end.
    void DropOutput();
    // For those who read from a descriptor themselves.
    const Descriptor& OutputEnd() const { return output_; }

    // Waits for the end and gives the exit code, 128 and more when a signal ended it; -1 when it never started.
    int Wait();
    // Asks it to end and, when it does not listen, forces it to.
    void End();

private:
    bool HasEnded(int timeout) const;
    void Signal(int number);

    std::error_code Start(
        std::vector<std::string>& arguments, Output output, const Descriptor& input, const Descriptor& errors);

    int process_ = 0;
    std::error_code start_error_;
    Descriptor handle_; // readable once the process has ended
    Descriptor output_;
    std::mutex mutex_; // the process number is ours only until its exit code is fetched
    std::optional<int> exit_code_;
};

struct Finished {
    int exit_code; // -1 when it could not be started
    std::string output; // with error messages
    std::error_code start_error = {};
};
// Runs a program to its end.
Finished RunProgram(std::vector<std::string> arguments);

}
