/*
 * Runs the thumbnail browser against a real temporary folder: files are written, renamed and
 * removed on disk while a simulated person uses mouse and keyboard. A test fills the folder, calls
 * Show to enter it and handle pending messages, and then reads back names, selection, history or
 * composed pixels. Thumbnails and folder changes arrive later through the message loop, so tests
 * that depend on them pump messages until a condition holds. Item 0 is normally the way up, with
 * an empty name, which is why the first real entry is mostly asked for as item 1.
 */
#include "pictoreel/storyboard/browser/thumbnail_browser.h"
#include "platform/com/server.h"
#include "tests/support/media/pictures.h"
#include "tests/support/window_test.h"

#include <fstream>
#include <random>

namespace pictoreel {
namespace {

using testing::ElementsAre;

class ThumbnailBrowser : public WindowTest {
protected:
    ThumbnailBrowser()
    {
        form->SetBounds(0, 0, 600, 400);
        browser->ViewStyle = tbbPreviewTopWithoutInfo;
        browser->FileSortType = stName;
        form->Show();
    }

    // The stream is a temporary, so the file is complete and closed when the statement ends and
    // has exactly the wanted size before the browser looks at it.
    void Write(const std::string& name, size_t size = 1) { std::ofstream(folder / name) << std::string(size, 'x'); }
    void WritePhoto(const std::string& name, uint32_t color, int32_t width = 64, int32_t height = 48)
    {
        com::Create<ImageFile3>()->Save(MakePicture(width, height, color).Get(), 0, (folder / name).string());
    }
    void MakeFolder(const std::string& name) { std::filesystem::create_directories(folder / name); }
    // An empty name means the temporary folder itself. Messages are handled once, so the list is
    // there afterwards but thumbnails may still be on their way.
    void Show(const std::string& name = "")
    {
        browser->SetDirectory(name.empty() ? folder : folder / name);
        Application().ProcessMessages();
    }
    // There is no time limit: a condition that never comes true shows as a test that does not end,
    // not as a failed expectation.
    void WaitUntil(const std::function<bool()>& done)
    {
        while (!done())
            Application().ProcessMessages(true);
    }
    void WaitForThumbnails()
    {
        WaitUntil([this] { return browser->HasThumbnailsInSight(); });
    }
    // Cell coordinates are used directly as coordinates in the form, which holds because the
    // browser sits at its top left corner. Moving the browser in the fixture would need an offset
    // here.
    uint32_t ColorOf(int index, TPoint from_centre = {})
    {
        return form->Compose().Pixel(
            browser->CellRect(index).Centre().x + from_centre.x, browser->CellRect(index).Centre().y + from_centre.y);
    }
    std::vector<std::string> Names() const
    {
        std::vector<std::string> names;
        for (int i = 0; i < browser->Count(); i++)
            names.push_back(static_cast<TKVZTBItem*>(browser->Items(i))->Name);
        return names;
    }
    std::string Here() const { return base::Path(browser->Directory()).filename(); }

    // The order of these members matters: folder is initialised from temporary, and the
    // constructor body above already uses browser.
    base::TempFolder const temporary;
    base::Path const folder = temporary.Location();
    TKVZThumbnailBrowser* const browser = Add<TKVZThumbnailBrowser>({0, 0, 600, 300});
};

}

TEST_F(ThumbnailBrowser, ListsWhatIsWantedInOrder)
{
    MakeFolder("z");
    // Sizes run against the alphabet, 10 for c.txt up to 30 for b.JPG, so that sorting by name and
    // by size cannot give the same list. The folder and the way up stay in front in both.
    Write("b.JPG", 30);
    Write("a.png", 20);
    Write("c.txt", 10);
    Show();
    EXPECT_THAT(Names(), ElementsAre("", "z", "a.png", "b.JPG", "c.txt"));
    browser->FileSortType = stSize;
    EXPECT_THAT(Names(), ElementsAre("", "z", "c.txt", "a.png", "b.JPG"));
    browser->Filters = "All|*.*|Photos|*.jpg;*.jpeg|";
    EXPECT_EQ(browser->Count(), 5);
    // Filters count from 1, so 2 is the photos. b.JPG passes *.jpg whatever its case, and the
    // folder stays because filters apply to files only. An index beyond the two filters, such as
    // 7, falls back to 1.
    browser->FilterIndex = 2;
    EXPECT_THAT(Names(), ElementsAre("", "z", "b.JPG"));
    browser->FilterIndex = 7;
    EXPECT_EQ(browser->FilterIndex, 1);
    EXPECT_EQ(browser->Count(), 5);
    browser->Options = *browser->Options - fvsShowFolder;
    browser->ShowLevelUp = false;
    EXPECT_THAT(Names(), ElementsAre("c.txt", "a.png", "b.JPG"));
}

TEST_F(ThumbnailBrowser, TellsWhatIsSelected)
{
    MakeFolder("z");
    Write("a");
    Write("b");
    Show();
    browser->SelectAll();
    EXPECT_FALSE(browser->Items(0)->Selected()); // not the way up
    EXPECT_EQ(browser->SelectFolderCount(), 1);
    EXPECT_EQ(browser->SelectFileCount(), 2);
    // The index counts selected files alone: a is 0 and b is 1, although the folder z stands
    // before them in the list. Past the end the answer is an empty name.
    EXPECT_EQ(browser->SelectedFile(1), folder / "b");
    EXPECT_EQ(browser->SelectedFile(2), "");
    EXPECT_EQ(browser->SelectedFolders(0), folder / "z");
}

TEST_F(ThumbnailBrowser, WalksThroughFolders)
{
    MakeFolder("a/b");
    Write("a/b/file");
    Show("a");
    person.DoubleClick({browser, browser->CellRect(1).Centre()});
    EXPECT_EQ(Here(), "b");
    person.DoubleClick({browser, browser->CellRect(0).Centre()});
    EXPECT_EQ(Here(), "a");
    // The last item in a is the folder b, so End and Return enter it. Inside b the last item is a
    // file, and the same two keys raise OnRunFile instead.
    person.Key(VK_END);
    person.Key(VK_RETURN);
    EXPECT_EQ(Here(), "b");
    int files = 0;
    browser->OnRunFile = [&](TComponent*) { files++; };
    person.Key(VK_END);
    person.Key(VK_RETURN);
    EXPECT_EQ(files, 1);
    person.Key(VK_BACK);
    EXPECT_EQ(Here(), "a");
    // A folder that does not exist is refused and the browser stays where it was.
    browser->SetDirectory(folder / "nowhere");
    EXPECT_EQ(Here(), "a");
}

TEST_F(ThumbnailBrowser, RemembersTheWay)
{
    for (auto* name : {"A", "B", "C", "D", "E", "X", "Y"})
        MakeFolder(name);
    auto* const later = new TKVZThumbnailBrowser(form);
    later->SetDirectory(folder / "A");
    later->SetParent(form);
    EXPECT_EQ(later->HistoryCount(), 0) << "it begins with the folder that it shows first";
    later->SetDirectory(folder / "B");
    EXPECT_EQ(later->History(0), folder / "A");
    delete later;

    // The desktop is on the way back only when somebody could see it.
    for (bool const is_shown : {false, true}) {
        TForm other(nullptr);
        auto* const placed = new TKVZThumbnailBrowser(&other);
        placed->SetParent(&other);
        if (is_shown) {
            // The form is hidden again before the directory changes: what counts is that the first
            // folder has been painted once, not that it can be seen at the moment of leaving.
            other.Show();
            placed->Repaint();
            other.Hide();
        }
        placed->SetDirectory(folder / "A");
        EXPECT_EQ(placed->HistoryCount(), is_shown ? 1 : 0);
    }

    browser->MaxHistoryCount = 3;
    for (auto* name : {"A", "B", "C", "D", "E"})
        Show(name);
    // Five moves with room for three leave B, C and D behind the current E. Position 3 is
    // therefore E itself, one past the stored entries, and two steps back from there lead to C.
    EXPECT_EQ(browser->HistoryCount(), 3);
    EXPECT_EQ(browser->History(0), folder / "B");
    EXPECT_EQ(browser->CurrItemInHistory(), 3);
    browser->HistoryBack(2);
    EXPECT_EQ(Here(), "C");
    // Going further than the way reaches stops at its end, so 9 steps lead to E.
    browser->HistoryForward(9);
    EXPECT_EQ(Here(), "E");
    browser->HistoryBack(1);
    // From D a new folder replaces what lay ahead, so E is forgotten: the way is now D, X, Y, and
    // two steps back from Y give X and then D.
    Show("X");
    Show("Y");
    browser->HistoryBack(1);
    EXPECT_EQ(Here(), "X");
    browser->HistoryBack(1);
    EXPECT_EQ(Here(), "D");
    // With no room for history there is nothing to go back to, and the browser stays in A.
    browser->MaxHistoryCount = 0;
    Show("A");
    browser->HistoryBack(1);
    EXPECT_EQ(Here(), "A");
}

TEST_F(ThumbnailBrowser, ThumbnailsFillTheRows)
{
    for (int i = 0; i < 50; i++)
        Write(std::to_string(i));
    Show();
    browser->AutoSizeThumbnail = true;
    browser->MinThWidth = 50;
    browser->MaxThWidth = 500;
    for (TBBView style : {tbbPreviewTop, tbbPreviewLeft, tbbPreviewTopWithoutInfo}) {
        browser->ViewStyle = style;
        for (int width = 200; width < 600; width += 7) {
            browser->SetWidth(width);
            // Becomes the index of the last cell in the first row, which makes it one less than
            // the number of columns.
            int last = 0;
            while (browser->CellRect(last + 1).top == browser->CellRect(0).top)
                last++;
            int const left_over = width - kScrollBarSize - browser->HorizontalInterval - browser->CellRect(last).right;
            EXPECT_GE(left_over, 0) << style << " " << width;
            // Whole pixels can only be shared out evenly, so what remains must be smaller than the
            // number of columns. With four columns last is 3: 3 pixels may stay free, but a fourth
            // would have made each thumbnail one pixel wider.
            EXPECT_LE(left_over, last) << style << " " << width;
        }
    }
}

TEST_F(ThumbnailBrowser, ShowsPhotosUpright)
{
    com::Create<ImageFile3>()->Save(
        MakePicture(800, 400, [](int32_t x, int32_t) { return x < 400 ? kRed : kBlue; }).Get(), 2,
        (folder / "plain").string());
    constexpr char kTurnRight = 6;
    // The pixels stay as saved and only the orientation is added, so the browser itself has to
    // turn the picture. The unturned file is removed before Show, which leaves a.jpg as item 1.
    std::string const turned = WithOrientation(*base::ReadFile(folder / "plain"), kTurnRight);
    base::ReplaceFile(folder / "a.jpg", turned);
    std::filesystem::remove(folder / "plain");
    Show();
    WaitForThumbnails();
    // Turned to the right, the red left half lies on top and the blue one below. JPEG alters
    // colours slightly, hence a difference instead of equality. The picture is now 400 by 800, so
    // narrow that 15 pixels beside the centre the background shows.
    EXPECT_LT(Difference(ColorOf(1, {0, -10}), kRed), 9);
    EXPECT_LT(Difference(ColorOf(1, {0, 10}), kBlue), 9);
    EXPECT_EQ(ColorOf(1, {-15, 0}), kWhite);
}

TEST_F(ThumbnailBrowser, ShowsWhatChangesInTheFolder)
{
    WritePhoto("a.png", kRed);
    Show();
    WaitForThumbnails();
    EXPECT_EQ(ColorOf(1), kRed);

    WritePhoto("a.png", kGreen);
    WaitUntil([this] { return ColorOf(1) == kGreen; });
    WritePhoto("b.png", kBlue);
    // The count is asked first, so that item 2 exists before its cell and colour are looked up.
    WaitUntil([this] { return browser->FileCount() == 2 && ColorOf(2) == kBlue; });

    browser->Hide();
    WritePhoto("c.png", kBlue);
    WaitUntil([this] { return browser->FileCount() == 3; });
    browser->Show();
    browser->SuspendFolderWatcher();
    std::filesystem::remove(folder / "a.png");
    // Gives a notice that should not come the time to arrive; without the pause the unchanged
    // count would prove little.
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    Application().ProcessMessages();
    EXPECT_EQ(browser->FileCount(), 3);
    browser->ResumeFolderWatcher();
    // No further change is made after resuming, so the browser has to find the removal that it
    // missed.
    WaitUntil([this] { return browser->FileCount() == 2; });
    std::filesystem::remove_all(folder);
    WaitUntil([this] { return !browser->CanLevelUp(); });
}

TEST_F(ThumbnailBrowser, EndsUpWithWhatIsInTheFolder)
{
    // A fixed seed repeats the same changes in each run. Thirty numbers and two endings make only
    // 60 names, so that changes often meet the same file.
    std::minstd_rand random(1);
    auto const name = [&] { return "f" + std::to_string(random() % 30) + (random() % 2 ? ".jpg" : ".txt"); };
    auto* const other = Add<TKVZThumbnailBrowser>({0, 300, 600, 400});
    for (auto* each : {browser, other})
        each->Filters = "Photos|*.jpg";
    // One browser follows the changes by watching, while the other does not watch and is sent to
    // the folder anew after each round. The second serves as the measure for the first.
    other->SuspendFolderWatcher();
    for (auto sort_type : {stName, stSize, stType, stChangeData}) {
        for (auto* each : {browser, other})
            each->FileSortType = sort_type;
        Show();
        for (int round = 0; round < 5; round++) {
            for (int i = 0; i < 20; i++) {
                // Many changes cannot succeed, such as removing a name that is not there. The
                // error code keeps them from throwing, and the round simply goes on.
                std::error_code refused;
                switch (random() % 4) {
                case 0:
                    std::filesystem::create_directory(folder / name(), refused);
                    break;
                case 1:
                    std::filesystem::remove(folder / name(), refused);
                    break;
                case 2:
                    std::filesystem::rename(folder / name(), folder / name(), refused);
                    break;
                case 3:
                    Write(name(), random() % 100);
                }
            }
            other->SetDirectory(folder);
            // Order is compared along with the contents, so an entry that was added in the wrong
            // place counts as a difference.
            auto const details = [](const TKVZThumbnailBrowser& browser) {
                std::vector<std::tuple<std::string, bool, int64_t>> all;
                for (int i = 0; i < browser.Count(); i++) {
                    auto const& entry = static_cast<const TKVZTBItem&>(*browser.Items(i));
                    all.emplace_back(entry.Name, entry.IsFolder, entry.Details.size);
                }
                return all;
            };
            WaitUntil([&] { return details(*browser) == details(*other); });
        }
    }
}

TEST_F(ThumbnailBrowser, AFrameStaysWithItsPhotosWhileFilesArrive)
{
    for (int i = 100; i < 400; i++)
        Write(std::to_string(i));
    browser->ShowLevelUp = false;
    Show();
    // Counts the columns: the first cell that is not level with cell 0 begins the second row.
    int row = 1;
    while (browser->CellRect(row).top == browser->CellRect(0).top)
        row++;
    browser->ScrollIntoView(browser->Items(20 * row));
    TRect const first = browser->CellRect(19 * row);
    // Three pixels above the cell lies the gap between rows. A press there starts a frame, while a
    // press on an item could start dragging it.
    person.MoveTo({browser, {3, first.top - 3}});
    person.Press();
    TPoint const end = first.Centre();
    person.MoveTo({browser, end});
    std::string const selected = browser->SelectedFile(0);
    ASSERT_EQ(browser->SelectFileCount(), 1);
    for (int round = 0; round < 10; round++) {
        // Compared by character, 01000 comes before 100, so the new files go in front. Exactly one
        // full row is added per round, which moves the framed photo down but keeps its column.
        for (int i = 0; i < row; i++)
            Write("0" + std::to_string(round * row + i + 1000));
        browser->RefreshFolder();
        Application().ProcessMessages();
        // The pointer swings by one pixel so that the frame is worked out again over the moved
        // items.
        person.MoveTo({browser, end + TPoint{round % 2, 0}});
        ASSERT_EQ(browser->SelectedFile(0), selected) << round;
        ASSERT_EQ(browser->SelectFileCount(), 1) << round;
    }
    person.Release();
}

TEST_F(ThumbnailBrowser, PaintingAsksNothingOfTheDisk)
{
    MakeFolder("a");
    Show();
    TBitmap const before = form->Compose();
    // Without the watcher the removal stays unnoticed, so an equal picture shows that painting
    // uses what was read when the folder was listed.
    browser->SuspendFolderWatcher();
    std::filesystem::remove(folder / "a");
    browser->Invalidate();
    EXPECT_EQ(form->Compose(), before);
}

TEST_F(ThumbnailBrowser, FilesThatArriveDisturbNobody)
{
    auto const arrive = [this](const std::string& name) {
        Write(name);
        // Refreshing by hand makes each file arrive at a known moment instead of whenever the
        // watcher reports it.
        browser->RefreshFolder();
        Application().ProcessMessages();
    };
    // Positions shift with each arrival, so items are looked up by name again before each use.
    auto const index_of = [this](const char* name) {
        auto const names = Names();
        return static_cast<int>(std::ranges::find(names, name) - names.begin());
    };
    for (int i = 100; i < 300; i++)
        Write(std::to_string(i));
    Show();
    int told = 0;
    browser->OnChangeSelection = [&](TComponent*) { told++; };
    browser->ScrollIntoView(browser->Items(index_of("200")));
    person.Click({browser, browser->CellRect(index_of("199")).Centre()});
    person.holding = ssCtrl;
    person.Click({browser, browser->CellRect(index_of("200")).Centre()});
    person.holding = {};
    told = 0;
    TRect const place = browser->CellRect(index_of("200"));
    for (int i = 0; i < 20; i++) {
        arrive("0" + std::to_string(i));
        // A file added in front pushes 200 one column on and sometimes into the next row, hence
        // the allowance of one cell and its gap. Twenty arrivals together need more, so the view
        // has to scroll along.
        ASSERT_LE(std::abs(browser->CellRect(index_of("200")).top - place.top), place.Height() + 10) << i;
    }
    EXPECT_EQ(browser->SelectedFile(0), folder / "199");
    EXPECT_EQ(browser->SelectedFile(1), folder / "200");
    EXPECT_EQ(told, 0);
    std::filesystem::remove(folder / "199");
    arrive("300");
    EXPECT_EQ(browser->SelectFileCount(), 1);
    EXPECT_EQ(told, 1);
    browser->ScrollIntoView(browser->Items(index_of("202")));
    person.holding = ssShift;
    person.Click({browser, browser->CellRect(index_of("202")).Centre()});
    // The arrivals have not moved the starting point: from 200 to 202 makes three files.
    EXPECT_EQ(browser->SelectFileCount(), 3) << "from the last that was clicked";

    MakeFolder("other");
    Show("other");
    // The removed file was the first notice, the click with Shift the second, and losing the
    // selection by leaving the folder the third.
    EXPECT_EQ(told, 3);
    Show();
    EXPECT_EQ(browser->CellRect(0).top, browser->YBetweenItem) << "another folder is seen from its start";
}

TEST_F(ThumbnailBrowser, LeavesFoldersWhileItLoads)
{
    MakeFolder("other");
    // Large photos keep the loading busy while the folder changes back and forth.
    WritePhoto("0.jpg", kRed, 3000, 2000);
    for (int i = 1; i < 30; i++)
        std::filesystem::copy_file(folder / "0.jpg", folder / (std::to_string(i) + ".jpg"));
    for (int i = 0; i < 20; i++) {
        Show();
        Show("other");
    }
    Show();
    delete browser;
    FreeDeletedComponents();
    // Results that were still being loaded get time to arrive after the browser is gone. Nothing
    // is expected here in words: the test passes when handling them does no harm.
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    Application().ProcessMessages();
}

TEST_F(ThumbnailBrowser, PhotosCanBeDraggedOut)
{
    struct Target : TWinControl {
        using TWinControl::TWinControl;
        void DragOver(TComponent* source, int, int, TDragState, bool& accept) override { accept = source; }
        void DragDrop(TComponent* source, int, int) override
        {
            auto const* const from = dynamic_cast<TKVZThumbnailBrowser*>(source);
            dropped = from->SelectedFile(0) + from->SelectedFile(1);
        }
        std::string dropped;
    };
    auto* const target = Add<Target>({0, 300, 600, 400});
    Write("a");
    Write("b");
    Show();
    browser->DragMode = dmAutomatic;
    browser->SelectRange(1, 2);
    person.Drag({browser, browser->CellRect(2).Centre()}, {browser, browser->CellRect(1).Centre()});
    EXPECT_EQ(target->dropped, "");
    // Without this step in time the next press, at the same spot as the last, would count as a
    // double click.
    Clock::Main().Advance(kDoubleClickTime + 1);
    person.Drag({browser, browser->CellRect(2).Centre()}, target);
    EXPECT_EQ(target->dropped, (folder / "a").string() + (folder / "b").string());

    target->dropped = "";
    Clock::Main().Advance(kDoubleClickTime + 1);
    person.MoveTo({browser, browser->CellRect(2).Centre()});
    person.Press();
    person.MoveTo(target);
    // The new file sorts before a and moves both dragged items on by one place, yet the drop must
    // still deliver a and b.
    Write("0");
    browser->RefreshFolder();
    person.Release();
    EXPECT_EQ(target->dropped, (folder / "a").string() + (folder / "b").string()) << "while a file arrives";
}

TEST(FileIcons, CountsPlacesAsTheTextDoes)
{
    FileIcons const icons("Level Up||Recend||.bmp;.jpg|*.bmp;*.jpg|My Friends||Folder||Sound|*.wav;*.JPG");
    EXPECT_EQ(icons.OfLevelUp(), 0);
    EXPECT_EQ(icons.OfFile(".bmp"), 3);
    EXPECT_EQ(icons.OfFile(".jpg"), 4);
    // An ending that no entry lists gives -1. Places need not be unique: .jpg and the folder both
    // answer 4.
    EXPECT_EQ(icons.OfFile(".txt"), -1);
    EXPECT_EQ(icons.OfFolder(*ShellItem::Parse("/tmp")), 4);
}

}
