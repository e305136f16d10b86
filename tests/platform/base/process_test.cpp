/*
 * Runs small system programs and checks their output, their exit codes and how they can be ended
 * or fed from outside.
 */
#include "platform/base/process.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <thread>

namespace base {

TEST(Process, TellsWhatAProgramSaidAndHowItEnded)
{
    // Arguments reach the program without a shell, so "$(id)" stays text. A program killed by a
    // signal gives 128 plus its number, here 128 + 9 = 137, and one that cannot start gives -1.
    struct {
        std::vector<std::string> arguments;
        int exit_code;
        std::string output;
    } const cases[] = {{{"printf", "%s|", "a b", "$(id)", "", "*;'\""}, 0, "a b|$(id)||*;'\"|"},
        {{"sh", "-c", "echo out; echo err >&2; exit 7"}, 7, "out\nerr\n"}, {{"sh", "-c", "kill -9 $$"}, 137, ""},
        {{"no-such-program"}, -1, ""}, {{}, -1, ""}, {{"cat"}, 0, ""}};
    for (auto& c : cases) {
        Finished const finished = RunProgram(c.arguments);
        EXPECT_EQ(finished.exit_code, c.exit_code);
        EXPECT_EQ(finished.output, c.output);
    }
    // This is more than a pipe holds, so the output must be read while the program runs.
    EXPECT_EQ(RunProgram({"head", "-c", "1000000", "/dev/zero"}).output.size(), 1000000u);
}

TEST(Process, AnotherThreadMayEndIt)
{
    Process program({"sleep", "1000"}, Process::Output::Read);
    EXPECT_TRUE(program.Running());
    std::jthread ender([&] { program.End(); });
    EXPECT_EQ(program.Read(), "");
    EXPECT_EQ(program.Wait(), 128 + SIGTERM);
    EXPECT_FALSE(program.Running());
    EXPECT_EQ(program.Wait(), 128 + SIGTERM);
}

TEST(Process, ReadsWhatItIsSent)
{
    int ends[2];
    // Without SOCK_CLOEXEC the child would inherit our end as well and never see its input finish.
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends), 0);
    Descriptor ours(ends[0]);
    Process program({"tr", "a-z", "A-Z"}, Process::Output::Read, Descriptor(ends[1]));
    ASSERT_EQ(write(ours.Number(), "hello", 5), 5);
    // Closing our end finishes the input; only then does tr end, and Read with it.
    ours.Close();
    EXPECT_EQ(program.Read(), "HELLO");
    EXPECT_EQ(program.Wait(), 0);
}

}
