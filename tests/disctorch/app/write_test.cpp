/*
 * Drives the disc writing window from its command line to the finished burn, on a headless
 * desktop. The fixture keeps a callback queued in the program's loop, which moves the clock on and
 * either answers an open dialog or runs the hook of a test. A test sets up drives through
 * DISC_IMAGES or an emulated burner, opens the window, burns, and then compares the last process
 * line, the messages gathered and the bytes written. An enabled btnClose is the sign of an idle
 * window on which both Open and Burn wait.
 */
#include "disctorch/app/write.h"

#include "platform/base/process.h"
#include "platform/ui/host/headless/headless.h"
#include "tests/burner/burner.h"
#include "tests/discs/disc.h"

#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <gmock/gmock.h>
#include <sys/resource.h>
#include <thread>

namespace disctorch {
namespace {

using testing::HasSubstr;

// The window on a headless desktop, with drives whose discs are files, and a person who answers each message with one
// of its buttons.
class WritingWindow : public testing::Test {
protected:
    WritingWindow()
    {
        // Settings go to the temporary folder, so this has to be set before a window is made.
        setenv("XDG_CONFIG_HOME", folder_.Location().c_str(), 1);
        HeadlessHost::Install();
        LiveOn();
    }

    // A disc as its settings say, with some content when it is a used one.
    base::Path PutIn(const std::string& name, const std::string& settings)
    {
        // The drive is described beside its image: for "disc.iso" the settings lie in
        // "disc.iso.drive". The image itself is written for a used disc alone.
        base::Path const image = folder_.Location() / name;
        std::ofstream(image.string() + ".drive") << settings;
        if (settings.find("State=2") != settings.npos)
            std::ofstream(image) << "precious";
        // Further calls add drives behind the earlier ones, with a colon between the paths. A test
        // that wants to start over has to clear images_ first.
        images_ += (images_.empty() ? "" : ":") + image.string();
        setenv("DISC_IMAGES", images_.c_str(), 1);
        return image;
    }
    std::string Make(const std::string& name, size_t size = 1'000'000)
    {
        base::Path const file = folder_.Location() / name;
        // One byte is written and the rest comes from resizing, which fills up with zeros. Even
        // the 4 GB files of the cancelling tests are thus made at once, and take little room where
        // the file system knows sparse files.
        std::ofstream(file).put('x');
        resize_file(file, size);
        return file;
    }

    // Takes what would stand on the command line. With "nowait" among the arguments the burning
    // belongs to the opening, so this returns after it.
    void Open(const std::vector<std::string>& arguments)
    {
        // The new window is built before the assignment destroys the one before it. The messages
        // gathered so far stay, and tests that open twice count on that.
        window_ = std::make_unique<TfrmWrite>(nullptr, ParseCommandLine(arguments));
        window_->Show();
        WaitUntil([&] { return Find("btnClose").Enabled(); });
    }
    void TearDown() override
    {
        // The callback still queued holds a pointer to this fixture. It has to run once more while
        // the fixture exists, and with ended_ set it returns without queueing another.
        ended_ = true;
        Application().ProcessMessages();
    }

    // In each turn of the program's loop some time passes, and the person looks at the screen.
    void LiveOn()
    {
        Application().Post([this] {
            if (ended_)
                return;
            // Queued again before anything is done, since an action below may run a loop of its
            // own and time has to go on in there as well.
            LiveOn();
            Clock::Main().Advance(50);
            // True while an earlier turn is still inside its action. Such inner turns only let
            // time pass, so a hook must not itself open a dialog that waits for its answer.
            if (std::exchange(acting_, true))
                return;
            TForm* const form = Screen().ActiveForm();
            // A dialog that has its result but is not closed yet is left alone, or its message
            // would be counted twice. An open dialog also goes before the hook of the test.
            if (form && form != window_.get() && form->ModalResult == mrNone)
                Answer(*form);
            else if (each_turn_)
                each_turn_();
            acting_ = false;
        });
    }
    void Answer(TForm& dialog)
    {
        messages_.push_back(static_cast<TControl*>(dialog.FindComponent("Label1"))->Caption);
        // Runs after the message is noted and before answer_ is read. A hook can therefore tell
        // the first question by messages_.size() == 1, and can still change the answer to this
        // very question.
        if (before_answer_)
            before_answer_();
        person_.Click(static_cast<TControl*>(dialog.FindComponent(answer_)));
    }
    void WaitUntil(const std::function<bool()>& condition)
    {
        // Real time, unlike the clock that LiveOn moves, so that a window that hangs ends the test
        // after a minute.
        auto const end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
        while (!condition()) {
            // A failed ASSERT leaves this method alone. The test that called it goes on, and its
            // later checks may fail as a consequence.
            ASSERT_LT(std::chrono::steady_clock::now(), end) << *window_->Caption;
            Application().ProcessMessages();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    // Returns when the window is idle again.
    void Burn()
    {
        person_.Click(&Find("btnBurn"));
        // A click that starts nothing leaves btnClose enabled, and then this returns at once.
        WaitUntil([&] { return Find("btnClose").Enabled(); });
    }

    // Throws std::bad_cast when the component is not a control.
    TControl& Find(const char* name) { return dynamic_cast<TControl&>(*window_->FindComponent(name)); }
    std::string LastLine()
    {
        auto& items = dynamic_cast<TspSkinListView&>(Find("lvProcess")).Items;
        return items.Count() ? *items[items.Count() - 1]->Caption : "";
    }
    void Tick(const char* name) { dynamic_cast<TspSkinCheckBox&>(Find(name)).SetChecked(true); }

    // Declared first and so destroyed last, after the window that may still have files open in it.
    base::TempFolder folder_;
    std::string images_;
    std::unique_ptr<TfrmWrite> window_;
    Person person_;
    std::function<void()> each_turn_;
    std::function<void()> before_answer_;
    // The button pressed in every dialog until a test changes it. In the question about erasing,
    // MyButton1 agrees and MyButton2 declines.
    const char* answer_ = "MyButton1";
    bool acting_ = false;
    bool ended_ = false;
    std::vector<std::string> messages_;
};

TEST_F(WritingWindow, BurnsAFolderThatPlays)
{
    ::Disc const show({.title_sets = {{2}}});
    base::Path const image = PutIn("disc.iso", "Type=256");
    Open({"dvd", show.VideoFolder().parent_path()});
    EXPECT_EQ(*window_->Caption, "DVD-R - Everything is ready");
    EXPECT_FALSE(window_->Icon->Empty()) << "else desktops show one of their own";
    EXPECT_EQ(dynamic_cast<TspSkinEdit&>(Find("edLabel")).Text(), "disc (DVD-Video)");
    Tick("chVerify");
    Burn();
    EXPECT_EQ(LastLine(), "Result verify: the burning is successfully complete.");
    // A separate program reads the image, so the check does not rest on the code that wrote it.
    EXPECT_THAT(base::RunProgram({"lsdvd", image}).output, HasSubstr("Title: 01, Length: 00:00:01.000 Chapters: 02"));
    // The drive writes its new state back into its settings: the disc is out and is a used one
    // now.
    EXPECT_THAT(base::ReadFile(image.string() + ".drive").value(), HasSubstr("Inserted=0\nState=2"));
    EXPECT_THAT(messages_, testing::IsEmpty());
}

TEST_F(WritingWindow, BurnsASingleFilmToo)
{
    base::Path const image = PutIn("disc.iso", "Type=256");
    Open({"dvd", Make("trip.avi")});
    Burn();
    EXPECT_EQ(LastLine(), "Burning complete.");
    // The whole listing is compared, so any further file on the disc would fail the test as well.
    EXPECT_EQ(base::RunProgram({"isoinfo", "-J", "-f", "-i", image}).output, "/trip.avi\n");
}

TEST_F(WritingWindow, OpensWhateverTheSettingsHold)
{
    KIVRegistry settings(base::RegistryRoot::CurrentUser, "Software\\OVINDO\\Disctorch");
    // Stored before the window is made, so that it meets these words when it opens.
    for (const char* name : {"CurLang", "Verify", "Finalize"})
        settings.WriteString(name, "yes");
    PutIn("disc.iso", "Type=256");
    Open({Make("file")});
    EXPECT_EQ(*window_->Caption, "DVD-R - Everything is ready");
}

TEST_F(WritingWindow, NeverTellsOfSuccessAfterAFailure)
{
    std::string const too_large = "The size of the files to be recorded exceeds the capacity of the inserted disc. "
                                  "Please, use a larger capacity disc.";
    // A file of 1,000,000 bytes fills 489 sectors of 2048, so errors at sectors 250 and 300 strike
    // in the middle of it. Capacity counts sectors too: 100 of them hold 204,800 bytes, which is
    // too little.
    struct {
        const char* settings;
        // What the person is told from opening to the end of the burn, in order. The spoiled
        // sector brings no message and shows up in the verification alone, which is why chVerify
        // is ticked below.
        std::vector<std::string> messages;
        // Empty where no line reached the process list. After a failed erasing the list stops at
        // the line that announced it.
        const char* last_line;
    } const cases[] = {
        {"Type=256\nWriteError=59\nWriteErrorSector=300", {"Error write buffer sectors."},
            "Error write buffer sectors."},
        {"Type=256\nWriteError=1234\nWriteErrorSector=300", {"Operation execution error."},
            "Operation execution error."},
        {"Type=256\nSpoiledSector=250", {}, "Result verify: the disc was recorded with error."},
        {"Type=512\nState=2\nEraseError=2", {"Disc is not empty. ERASE the disc?", "Operation execution error."},
            "Erasing disc ..."},
        {"Type=256\nState=2", {"Disc is not writable. Insert another disc."}, ""},
        {"Type=256\nInserted=0", {"No disc. Insert disc."}, ""},
        {"Type=256\nCapacity=100", {too_large, too_large}, ""},
    };
    std::string const file = Make("file");
    for (auto& [settings, messages, last_line] : cases) {
        // Otherwise the drives of the earlier cases would be listed too, and their messages
        // counted again.
        images_.clear();
        messages_.clear();
        PutIn("disc.iso", settings);
        Open({file});
        Tick("chVerify");
        Burn();
        EXPECT_EQ(LastLine(), last_line) << settings;
        // What the disc library has to say follows below.
        for (std::string& message : messages_)
            message = message.substr(0, message.find('\n'));
        EXPECT_EQ(messages_, messages) << settings;
        window_->Close();
        EXPECT_FALSE(window_->Visible()) << settings;
        // PutIn does not touch the image of a disc that is not a used one, so a file left here
        // would pass into the next case.
        remove(folder_.Location() / "disc.iso");
    }
}

TEST_F(WritingWindow, FullDiskIsAFailure)
{
    PutIn("disc.iso", "Type=256");
    // Made before the limit is set, because the limit would stop this file as well.
    Open({Make("file", 5'000'000)});
    // By default a write beyond the limit kills the process with this signal. Ignored, it lets the
    // write fail with an error, much as on a full disk.
    signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // The image may grow to 1,000,000 bytes while the content needs 5,000,000. The hard limit
    // stays as it was, so that the soft one can be raised again.
    rlimit const full{1'000'000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    Burn();
    // The limit holds for the whole process, so it goes back before anything else is written.
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(LastLine(), "Error write buffer sectors.");
}

TEST_F(WritingWindow, LivesOnMeanwhileAndCancels)
{
    // 12,219,392 sectors of 2048 bytes are about 25 GB. The file of 4 GB fits, and takes long
    // enough to be cancelled on the way.
    base::Path const image = PutIn("disc.iso", "Type=4096\nCapacity=12219392");
    std::string const file = Make("file", 4'000'000'000);
    each_turn_ = [&] {
        // The same button starts and cancels, so its caption tells whether a burn is running.
        if (*Find("btnBurn").Caption == "Cancel" && Find("btnBurn").Enabled())
            person_.Click(&Find("btnBurn"));
    };
    Open({file});
    Burn();
    EXPECT_TRUE(Find("pnlSettings").Visible());
    EXPECT_EQ(LastLine(), "Cancel...");
    // A cancelled burn leaves no half-written image behind.
    EXPECT_FALSE(exists(image));
    EXPECT_THAT(messages_, testing::IsEmpty());
}

TEST_F(WritingWindow, ErasesOnlyWhenToldTo)
{
    // Drive letters begin at D in the order of DISC_IMAGES, so this one is "d" and the next is
    // "e".
    base::Path const other = PutIn("other.iso", "Type=512\nState=2");
    base::Path const image = PutIn("disc.iso", "Type=512\nState=2");
    std::string const file = Make("file");
    Open({file});
    EXPECT_EQ(*window_->Caption, "DVD-RW - Erase needed");
    answer_ = "MyButton2";
    Burn();
    EXPECT_THAT(messages_, testing::ElementsAre("Disc is not empty. ERASE the disc?"));
    EXPECT_EQ(base::ReadFile(other), "precious");

    // Naming the drive together with "nowait" counts as the permission to erase. The count below
    // stays at 1, from the question declined above.
    Open({file, "e:nowait"});
    EXPECT_EQ(messages_.size(), 1u);
    EXPECT_EQ(LastLine(), "Burning complete.");
    EXPECT_GT(file_size(image), 1'000'000u);
    EXPECT_EQ(base::ReadFile(other), "precious");

    // There is no drive "x", and then no other may be taken in its place: the window stays at its
    // settings.
    Open({file, "x:nowait"});
    EXPECT_TRUE(Find("pnlSettings").Visible());
    EXPECT_EQ(base::ReadFile(other), "precious");
}

TEST_F(WritingWindow, ADiscThatIsErasedKeepsItsSpeed)
{
    PutIn("disc.iso", "Type=512\nState=2");
    Open({Make("file")});
    auto& speed = dynamic_cast<TspSkinComboBox&>(Find("cmbSpeed"));
    speed.ItemIndex = 2;
    // Stays at -1 if no turn ever saw the burn running. Later turns overwrite it, so the last
    // value seen is compared.
    int while_burning = -1;
    each_turn_ = [&] {
        if (*Find("btnBurn").Caption == "Cancel")
            while_burning = speed.ItemIndex;
    };
    Burn();
    EXPECT_EQ(while_burning, 2);
}

TEST_F(WritingWindow, ErasesOnlyTheDiscThatTheQuestionWasAbout)
{
    base::Path const image = PutIn("disc.iso", "Type=512\nState=2");
    std::string const question = "Disc is not empty. ERASE the disc?";
    Open({Make("file")});
    before_answer_ = [&] {
        // While the first question is open the disc is exchanged, and the answer is still yes.
        // That yes was for the old disc, so the program has to ask again, and this time it is
        // declined.
        if (messages_.size() == 1) {
            remove(image);
            std::ofstream(image) << "another one";
        } else {
            answer_ = "MyButton2";
        }
    };
    Burn();
    EXPECT_THAT(messages_, testing::ElementsAre(question, question));
    EXPECT_EQ(base::ReadFile(image), "another one");

    answer_ = "MyButton1";
    messages_.clear();
    // Now the file to burn vanishes while the question is open. Erasing is agreed to, yet the disc
    // has to keep its content because there is nothing left to write on it.
    before_answer_ = [&] { remove(folder_.Location() / "file"); };
    Burn();
    EXPECT_THAT(messages_,
        testing::ElementsAre(question,
            "No HDD Path for current item.\n" + (folder_.Location() / "file").string() +
                ": No such file or directory"));
    EXPECT_EQ(base::ReadFile(image), "another one");
}

TEST_F(WritingWindow, AClickTooManyBurnsNothing)
{
    setenv("DISC_IMAGES", (folder_.Location() / "disc.iso").c_str(), 1);
    Open({Make("file", 1)});
    // A second click on the button, which meant "Cancel" a moment ago.
    std::optional<Milliseconds> end;
    // Set after opening, or the caption of the waiting window would already count as the end of
    // the burn.
    each_turn_ = [&] {
        if (*Find("btnBurn").Caption != "Burn")
            return;
        // Keeps the time of the first turn that saw "Burn" again. At 50 ms a turn, the 900 ms hold
        // some 18 clicks, none of which may start anything.
        end = end.value_or(Clock::Main().Now());
        if (Clock::Main().Now() < *end + 900)
            person_.Click(&Find("btnBurn"));
    };
    Burn();
    WaitUntil([&] { return Find("btnBurn").Enabled(); });
    EXPECT_GE(Clock::Main().Now(), *end + 900);
    // The first burn has made disc.iso, so a second one would have gone to this name.
    EXPECT_FALSE(exists(folder_.Location() / "disc 2.iso"));
}

TEST_F(WritingWindow, TellsWhatCannotBeLoadedAndGoesOn)
{
    PutIn("disc.iso", "Type=256");
    std::string const empty = folder_.Location() / "empty";
    std::filesystem::create_directory(empty);
    // Two of the three cannot be loaded. Each is told of by its path, in the order of the
    // arguments, and the third still makes a job that can be burned.
    Open({"/no/such/file", empty, Make("good.txt")});
    EXPECT_THAT(messages_,
        testing::ElementsAre("/no/such/file\nThere is no such file or folder.", empty + "/\nNo data added to tree."));
    EXPECT_EQ(*window_->Caption, "DVD-R - Everything is ready");
    EXPECT_EQ(dynamic_cast<TspSkinEdit&>(Find("edLabel")).Text(), "good");
}

TEST_F(WritingWindow, TellsWhyAndWhatToDo)
{
    // The folder does not exist, so no image can be created. The first click still tells of the
    // missing files, which comes before any trouble with the disc.
    setenv("DISC_IMAGES", "/no/such/disc.iso", 1);
    Open({});
    Burn();
    Open({Make("file")});
    Burn();
    EXPECT_THAT(messages_,
        testing::ElementsAre("No files for burning disc. Add files.\nStart the program with them:\ndisctorch FOLDER",
            "Error write buffer sectors.\n/no/such cannot be written to: No such file or directory"));
}

TEST_F(WritingWindow, RefreshReadsTheFilesAgain)
{
    base::Path const image = PutIn("disc.iso", "Type=256");
    base::Path const album = folder_.Location() / "album";
    create_directory(album);
    auto const refresh = [&] {
        person_.Click(&Find("btnRefresh"));
        WaitUntil([&] { return Find("btnClose").Enabled(); });
    };
    // The album is empty at first, which brings the one message counted here and again at the end.
    Open({album});
    EXPECT_EQ(messages_.size(), 1u);
    Make("album/one.jpg");
    Make("album/two.jpg");
    refresh();
    EXPECT_EQ(*window_->Caption, "DVD-R - Everything is ready");
    // A label typed by hand has to outlive the next refresh, though a label is otherwise taken
    // from the files.
    dynamic_cast<TspSkinEdit&>(Find("edLabel")).SetText("Summer");

    Make("album/three.jpg");
    remove(album / "two.jpg");
    refresh();
    EXPECT_EQ(dynamic_cast<TspSkinEdit&>(Find("edLabel")).Text(), "Summer");
    Burn();
    EXPECT_EQ(messages_.size(), 1u);
    EXPECT_EQ(base::RunProgram({"isoinfo", "-J", "-f", "-i", image}).output, "/one.jpg\n/three.jpg\n");
}

TEST_F(WritingWindow, ADriveCanBeHadLater)
{
    // Without this variable there is no image drive, and the window opens with none at all.
    unsetenv("DISC_IMAGES");
    auto const refresh = [&] {
        person_.Click(&Find("btnRefresh"));
        WaitUntil([&] { return Find("btnClose").Enabled(); });
    };
    Open({Make("file")});
    EmulatedBurner burner;
    burner.PutIn(EmulatedBurner::DvdR);
    {
        // On Linux an exclusive open of a block device shuts out other exclusive opens. The
        // descriptor closes at the end of this block, so the drive is free for the burn below.
        base::Descriptor const other(open("/dev/sr0", O_RDWR | O_EXCL));
        refresh();
    }
    EXPECT_THAT(messages_,
        testing::ElementsAre("No CD\\DVD-drives found.",
            "Drive busy.\nAnother program uses the disc. Try again when it is done or closed."));
    Burn();
    EXPECT_EQ(LastLine(), "Burning complete.");
    EXPECT_EQ(messages_.size(), 2u);
}

TEST_F(WritingWindow, StartsOnTheNamedDriveWhateverOthersDo)
{
    unsetenv("DISC_IMAGES");
    EmulatedBurner first(0), second(1);
    first.PutIn(EmulatedBurner::DvdR);
    second.PutIn(EmulatedBurner::DvdR);
    // The first drive, "d", is kept busy. The argument names "e", so the busy one must neither
    // stop the burn nor cause a message.
    base::Descriptor const other(open("/dev/sr0", O_RDWR | O_EXCL));
    Open({Make("file"), "e:nowait"});
    EXPECT_EQ(LastLine(), "Burning complete.");
    EXPECT_THAT(messages_, testing::IsEmpty());
    EXPECT_FALSE(second.Content().empty());
}

TEST_F(WritingWindow, TellsOnceWhyItCannotStartAtOnce)
{
    PutIn("disc.iso", "Type=256\nCapacity=100");
    // Both openings meet their obstacle while starting by themselves, and each may add a single
    // message.
    Open({Make("file"), "nowait"});
    unsetenv("DISC_IMAGES");
    EmulatedBurner burner;
    burner.PutIn(EmulatedBurner::DvdR);
    base::Descriptor const other(open("/dev/sr0", O_RDWR | O_EXCL));
    Open({Make("file"), "nowait"});
    EXPECT_THAT(messages_, testing::ElementsAre(HasSubstr("exceeds the capacity"), HasSubstr("Another program")));
}

TEST_F(WritingWindow, ALargerDiscThatWasPutInWhenAskedForIsBurnedAtOnce)
{
    PutIn("disc.iso", "Type=256\nCapacity=100");
    // The new settings have no Capacity line. The larger disc is in place before the dialog is
    // answered, and the burn then goes on without another click.
    before_answer_ = [&] { std::ofstream(folder_.Location() / "disc.iso.drive") << "Type=256"; };
    Open({Make("file"), "nowait"});
    EXPECT_EQ(messages_.size(), 1u);
    EXPECT_EQ(LastLine(), "Burning complete.");
}

TEST_F(WritingWindow, TellsWhenADiscThatWasPutInLateIsTooSmall)
{
    PutIn("disc.iso", "Type=256");
    // The disc changes during the message about the missing file. The capacity that counts is thus
    // the one found after loading, not the one from before.
    before_answer_ = [&] { std::ofstream(folder_.Location() / "disc.iso.drive") << "Type=256\nCapacity=100"; };
    Open({"missing", Make("file"), "nowait"});
    EXPECT_THAT(messages_, testing::ElementsAre(HasSubstr("missing"), HasSubstr("exceeds the capacity")));
}

TEST_F(WritingWindow, NamesTheFileThatIsWritten)
{
    // A file without drive settings beside it is somebody's own and is not written over. The next
    // free name is used, and shown in the list of drives.
    std::ofstream(folder_.Location() / "disc.iso") << "somebody's";
    setenv("DISC_IMAGES", (folder_.Location() / "disc.iso").c_str(), 1);
    Open({Make("file")});
    // A reference to the living list, so the second comparison sees the name that comes after the
    // burn.
    auto const& drives = dynamic_cast<TspSkinComboBox&>(Find("cmbDrive")).Items;
    EXPECT_EQ(drives[0], "D : Image disc 2.iso");
    Burn();
    EXPECT_TRUE(exists(folder_.Location() / "disc 2.iso"));
    EXPECT_EQ(drives[0], "D : Image disc 3.iso");
}

TEST_F(WritingWindow, EndsWithNothingUnfinished)
{
    PutIn("disc.iso", "Type=4096\nCapacity=12219392");
    Open({Make("file", 4'000'000'000)});
    each_turn_ = [&] {
        if (*Find("btnBurn").Caption == "Cancel" && Find("btnBurn").Enabled())
            window_->End();
    };
    Burn();
    EXPECT_TRUE(Application().Terminated());
    // The destructor has to run before the folder is searched, as the window may clean up in it.
    window_.reset();
    for (auto& entry : std::filesystem::directory_iterator(folder_.Location()))
        EXPECT_FALSE(entry.is_directory() && entry.path().filename() != "pictoreel") << entry.path();
}

TEST_F(WritingWindow, WritesOneJobAfterTheOther)
{
    PutIn("disc.iso", "Type=256");
    // Two files make two jobs, each for a disc of its own.
    Open({Make("one.txt"), Make("two.txt")});
    auto& label = dynamic_cast<TspSkinEdit&>(Find("edLabel"));
    label.SetText("Mine");
    Burn();
    EXPECT_EQ(LastLine(), "INSERT NEXT DISC...");
    EXPECT_EQ(*window_->Caption, "INSERT NEXT DISC...");
    EXPECT_EQ(label.Text(), "two");
    // Stands for a new blank disc. The old settings said Inserted=0 after the burn; without that
    // line and without the image the drive has an empty disc again.
    std::ofstream(folder_.Location() / "disc.iso.drive") << "Type=256\nState=0\n";
    remove(folder_.Location() / "disc.iso");
    // Nothing is clicked here: the window has to notice the new disc by itself.
    WaitUntil([&] { return *window_->Caption == "DVD-R - Everything is ready"; });
    EXPECT_EQ(LastLine(), "INSERT NEXT DISC...");

    // Another copy of the first one.
    person_.Click(&Find("btnRefresh"));
    // The refresh leads back to the first job, with the label that was typed for it.
    WaitUntil([&] { return Find("pnlSettings").Visible() && Find("btnClose").Enabled(); });
    EXPECT_EQ(label.Text(), "Mine");
}

}
}
