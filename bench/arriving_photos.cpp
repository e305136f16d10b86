// How long a program's windows stand still while 400 photos are copied into a folder of 10,000 that one or three
// browsers show, and then while as many are renamed and removed.

#include "pictoreel/storyboard/browser/thumbnail_browser.h"
#include "platform/base/clock.h"
#include "platform/com/server.h"
#include "platform/ui/host/headless/headless.h"
#include "tests/support/media/pictures.h"

#include <cstdio>
#include <thread>

namespace {

using namespace pictoreel;

// Numbers run from 0 to kPhotos - 1. Arriving() takes each twentieth of them, so kArriving * 20
// has to stay within kPhotos for the new names to fall among the old: the last is 399 * 20 = 7980.
constexpr int kPhotos = 10'000;
constexpr int kArriving = 400;
constexpr std::chrono::milliseconds kPause(10);

class Folder {
public:
    Folder()
    {
        // Only photo 0 is encoded. The other 9,999 names are hard links to it, so the folder must
        // be on a file system that has them.
        com::Create<ImageFile3>()->Save(MakePicture(640, 480, kGreen).Get(), 2, Photo(0).string());
        for (int i = 1; i < kPhotos; i++)
            std::filesystem::create_hard_link(Photo(0), Photo(i));
    }

    const base::Path& Location() const { return folder_.Location(); }
    // They come all over the folder.
    base::Path Arriving(int number) const { return Photo(number * 20, "-new.jpg"); }
    base::Path Photo(int number, const char* end = ".jpg") const
    {
        // Adding 100,000 gives each number six digits, so that the order of the names is that of
        // the numbers: 7 becomes 100007.jpg.
        return Location() / (std::to_string(100'000 + number) + end);
    }

private:
    base::TempFolder const folder_;
};

// The changes are made on a thread of their own, as if by another program, while this one handles
// messages and times each round of them. It returns only when each browser counts expected files
// and a second has passed without a slow round.
void Measure(const char* what, const std::vector<TKVZThumbnailBrowser*>& browsers, int expected,
    const std::function<void(int)>& change)
{
    std::atomic<bool> done = false;
    std::thread person([&] {
        for (int i = 0; i < kArriving; i++) {
            change(i);
            std::this_thread::sleep_for(kPause);
        }
        done = true;
    });
    double longest = 0;
    base::Stopwatch behind;
    // Only the number of files is compared. Renaming leaves it as it was, so there the loop for a
    // quiet second does most of the waiting.
    auto const follows = [&] {
        return std::ranges::all_of(browsers, [&](auto* browser) { return browser->FileCount() == expected; });
    };
    for (bool changing = true; changing || !follows();) {
        // From here on the watch shows how far the browsers lag behind the last change.
        if (changing && done) {
            changing = false;
            behind = {};
        }
        base::Stopwatch const turn;
        Application().ProcessMessages();
        longest = std::max(longest, turn.Seconds());
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // What is still on its way keeps people waiting too.
    for (base::Stopwatch quiet; quiet.Seconds() < 1;) {
        base::Stopwatch const turn;
        Application().ProcessMessages();
        longest = std::max(longest, turn.Seconds());
        // A round of more than 50 ms starts the quiet second anew.
        if (turn.Seconds() > 0.05)
            quiet = {};
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    person.join();
    // The quiet second itself is taken off: 3.4 s on the watch are printed as 2.4 s.
    std::printf("%zu browsers, %-10s longest pause %8.1f ms, quiet after %5.1f s\n", browsers.size(), what,
        longest * 1000, behind.Seconds() - 1);
}

void Measure(size_t count)
{
    Folder const folder;
    auto* const form = new TForm(nullptr);
    form->SetBounds(0, 0, 1500, 900);
    form->Show();
    std::vector<TKVZThumbnailBrowser*> browsers;
    while (browsers.size() < count) {
        auto* const browser = browsers.emplace_back(new TKVZThumbnailBrowser(form));
        // The new browser is already in the list, hence the minus one: they start at 0, 500 and
        // 1000.
        int const left = 500 * static_cast<int>(browsers.size() - 1);
        browser->SetParent(form);
        browser->SetBounds(left, 0, left + 500, 900);
        browser->ViewStyle = tbbPreviewTop;
        browser->SetDirectory(folder.Location());
    }
    Application().ProcessMessages();

    // The order matters, as each run works on the files that the one before has left. The counts
    // to reach are 10,400, again 10,400, and 10,000.
    Measure("arriving", browsers, kPhotos + kArriving,
        [&](int i) { std::filesystem::copy_file(folder.Photo(0), folder.Arriving(i)); });
    Measure("renamed", browsers, kPhotos + kArriving,
        [&](int i) { std::filesystem::rename(folder.Arriving(i), folder.Photo(i, "-renamed.jpg")); });
    Measure("removed", browsers, kPhotos, [&](int i) { std::filesystem::remove(folder.Photo(i, "-renamed.jpg")); });
    delete form;
    FreeDeletedComponents();
}

}

int main()
{
    HeadlessHost::Install();
    Measure(1);
    Measure(3);
}
