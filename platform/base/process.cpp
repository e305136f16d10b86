/*
 * Starts a program with posix_spawnp and keeps two handles to it: a pipe for its output and a
 * pidfd that polls as readable once it has ended. Start fills them in, Read or DropOutput empties
 * the pipe, and Wait fetches the exit code. Signal and Wait share the mutex, so that no signal
 * goes to a process number already given back to the system.
 */
#include "process.h"

#include "reason.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/syscall.h>
#include <sys/wait.h>

namespace base {
namespace {

constexpr int kPatience = 3000; // ms that a program has to end by itself

// Only standard input, output and errors reach the program, and no signal setting of ours.
int Spawn(
    std::vector<std::string>& arguments, const Descriptor& input, const Descriptor& output, const Descriptor& errors)
{
    std::vector<char*> list;
    for (auto& argument : arguments)
        list.push_back(argument.data());
    // The list borrows the argument strings, which must live until posix_spawnp returns, and ends
    // with the null that exec expects.
    list.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    if (input)
        posix_spawn_file_actions_adddup2(&files, input.Number(), STDIN_FILENO);
    else
        posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    if (output)
        posix_spawn_file_actions_adddup2(&files, output.Number(), STDOUT_FILENO);
    if (errors)
        posix_spawn_file_actions_adddup2(&files, errors.Number(), STDERR_FILENO);
    // File actions run in the order they were added: closing from 3 upwards any earlier would
    // close the descriptors that are still to be duplicated.
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t signals;
    sigemptyset(&signals);
    // The set is copied while still empty, so the program starts with no signal blocked; the two
    // added below are reset to their default action.
    posix_spawnattr_setsigmask(&attributes, &signals);
    sigaddset(&signals, SIGPIPE);
    sigaddset(&signals, SIGXFSZ);
    posix_spawnattr_setsigdefault(&attributes, &signals);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);

    pid_t process = 0;
    int const error = posix_spawnp(&process, list[0], &files, &attributes, list.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    // posix_spawnp returns its error instead of setting errno, where LastError looks for it.
    errno = error;
    return error ? 0 : process;
}

}

Process::Process(std::vector<std::string> arguments, Output output, Descriptor input, Descriptor errors)
{
    if (!arguments.empty())
        start_error_ = Start(arguments, output, input, errors);
}

std::error_code Process::Start(
    std::vector<std::string>& arguments, Output output, const Descriptor& input, const Descriptor& errors)
{
    Descriptor write_end;
    if (output != Output::Inherited) {
        // Close-on-exec keeps the ends out of other programs started meanwhile; a stray write end
        // would hold back the end of the output.
        int ends[2];
        if (pipe2(ends, O_CLOEXEC) != 0)
            return LastError();
        output_ = Descriptor(ends[0]);
        write_end = Descriptor(ends[1]);
    }
    process_ = Spawn(arguments, input, write_end, output == Output::ReadWithErrors ? write_end : errors);
    if (!process_)
        return LastError();
    handle_ = Descriptor(syscall(SYS_pidfd_open, process_, 0));
    if (handle_)
        return {};
    // Saved first, since kill and waitpid may change errno. Without a handle the program could not
    // be waited for, so it is killed and reaped, and Started() turns false.
    std::error_code const error = LastError();
    kill(process_, SIGKILL);
    waitpid(std::exchange(process_, 0), nullptr, 0);
    return error;
}

Process::~Process()
{
    End();
    Wait();
}

bool Process::HasEnded(int timeout) const
{
    // Timeout in milliseconds: 0 just looks, -1 waits without limit. Polling does not reap the
    // process, so its number stays valid.
    pollfd handle{handle_.Number(), POLLIN, 0};
    int ready;
    do
        ready = poll(&handle, 1, timeout);
    while (ready < 0 && errno == EINTR);
    return ready > 0;
}

bool Process::Running() const
{
    return Started() && !HasEnded(0);
}

std::string Process::Read()
{
    std::string piece(1 << 16, '\0');
    ssize_t got;
    do
        got = read(output_.Number(), piece.data(), piece.size());
    while (got < 0 && errno == EINTR);
    piece.resize(got > 0 ? got : 0);
    return piece;
}

void Process::DropOutput()
{
    char piece[4096];
    ssize_t got;
    do
        got = read(output_.Number(), piece, sizeof piece);
    while (got > 0 || (got < 0 && errno == EINTR));
}

int Process::Wait()
{
    if (!Started())
        return -1;
    // Waits before taking the mutex, so that End on another thread can still send its signals.
    HasEnded(-1);
    std::lock_guard lock(mutex_);
    if (!exit_code_) {
        int status = 0;
        while (waitpid(process_, &status, 0) < 0 && errno == EINTR) { }
        // SIGKILL, number 9, gives 137. The code is stored because a process can be reaped just
        // once.
        exit_code_ = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
    }
    return *exit_code_;
}

void Process::Signal(int number)
{
    std::lock_guard lock(mutex_);
    if (!exit_code_)
        kill(process_, number);
}

void Process::End()
{
    if (!Running())
        return;
    Signal(SIGTERM);
    if (!HasEnded(kPatience))
        Signal(SIGKILL);
}

Finished RunProgram(std::vector<std::string> arguments)
{
    Process process(std::move(arguments), Process::Output::ReadWithErrors);
    std::string output;
    // Reads to the end before waiting: a program blocked on a full pipe would never exit.
    for (std::string piece; !(piece = process.Read()).empty();)
        output += piece;
    return {process.Wait(), std::move(output), process.StartError()};
}

}
