/*
 * Changes files in a temporary folder and counts what a watcher tells about it. News reaches
 * OnChange only while the application processes its messages, so the tests decide when to listen
 * by calling ProcessMessages or holding it back. The fixture adds up the calls in changes and the
 * names in names.
 */
#include "platform/ui/shell/folder_watcher.h"

#include "platform/base/files.h"
#include "platform/ui/host/headless/headless.h"

#include <fstream>
#include <gmock/gmock.h>

namespace ui {
namespace {

class FolderWatcher : public testing::Test {
protected:
    FolderWatcher()
    {
        HeadlessHost::Install();
        watcher.OnChange = [this](TComponent*, const FolderChanges& told) {
            changes++;
            names.insert(told.names.begin(), told.names.end());
        };
        watcher.SetFolder(folder.Location());
    }

    void WriteFile(const std::string& name) { std::ofstream(folder.Location() / name) << "news"; }
    // Blocks in the message loop until one more call has come. It has no time limit, so a change
    // that is never told hangs the test.
    void WaitForChange()
    {
        for (int const before = changes; changes == before;)
            Application().ProcessMessages(true);
    }
    // Nothing is told within the time in which something would be.
    int ChangesAfterAWhile()
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(250));
        Application().ProcessMessages();
        return changes;
    }

    base::TempFolder const folder;
    int changes = 0;
    std::set<std::string> names;
    // Declared last and so destroyed first: its handler writes to changes and names, and it
    // watches folder.
    TFolderWatcher watcher{nullptr};
};

}

TEST_F(FolderWatcher, TellsOfWhatChangesInTheFolderAlone)
{
    WriteFile("new");
    WaitForChange();
    // Creating and writing a file may be told in more than one go. The rest is collected here, so
    // that the next wait is ended by the next change.
    ChangesAfterAWhile();
    std::ofstream(folder.Location() / "new", std::ios::app) << "more";
    WaitForChange();
    std::filesystem::remove(folder.Location() / "new");
    WaitForChange();
    std::filesystem::create_directory(folder.Location() / "below");
    WaitForChange();

    int const own = ChangesAfterAWhile();
    WriteFile("below/new");
    EXPECT_EQ(ChangesAfterAWhile(), own);
    watcher.SetFolder("");
    WriteFile("new");
    EXPECT_EQ(ChangesAfterAWhile(), own);
}

TEST_F(FolderWatcher, TellsOnceHoweverLongNobodyListens)
{
    std::set<std::string> written;
    for (char name = 'a'; name < 'f'; name++) {
        WriteFile(*written.insert({name}).first);
        std::this_thread::sleep_for(std::chrono::milliseconds(120));
    }
    // Five files took about 600 ms without any messages being processed, yet one call is waiting.
    // It carries only part of the names; the loop below gets the others in exactly one more.
    Application().ProcessMessages();
    EXPECT_EQ(changes, 1);
    while (names != written)
        Application().ProcessMessages(true);
    EXPECT_EQ(changes, 2);
}

TEST_F(FolderWatcher, KeepsNewsWhileItIsSuspended)
{
    // A Resume without a Suspend gives no credit: the two Suspends after it still need two
    // Resumes.
    watcher.Resume();
    watcher.Suspend();
    watcher.Suspend();
    WriteFile("new");
    EXPECT_EQ(ChangesAfterAWhile(), 0);
    watcher.Resume();
    EXPECT_EQ(changes, 0);
    watcher.Resume();
    // The news may come within Resume itself or by a message, and either will do.
    if (changes == 0)
        WaitForChange();
}

TEST_F(FolderWatcher, MayGoWithNewsOnTheirWay)
{
    auto* const doomed = new TFolderWatcher(nullptr);
    doomed->SetFolder(folder.Location());
    doomed->OnChange = [](TComponent*, const FolderChanges&) { ADD_FAILURE() << "It is gone"; };
    WriteFile("new");
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    delete doomed;
    // The fixture's own watcher sees the same file. Waiting for it runs the message loop in which
    // news for the deleted watcher would turn up.
    WaitForChange();
}

}
