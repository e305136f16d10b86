// How long a person waits for a folder of 1,000 photos of 12 megapixels, in a browser of 1600 x 900, and what memory it
// takes to have seen them all. With an ICC profile as its argument, they have that one's colours.

#include "pictoreel/storyboard/browser/thumbnail_browser.h"
#include "platform/base/clock.h"
#include "platform/com/server.h"
#include "platform/ui/host/headless/headless.h"
#include "tests/support/media/pictures.h"

#include <cstdio>
#include <fstream>
#include <random>

namespace {

using namespace pictoreel;

// Only the first 20 photos are encoded. The other 980 names are hard links to them, which the
// browser meets as files of their own.
constexpr int kPhotos = 1000;
constexpr int kDifferentPhotos = 20;

// With as much detail as makes files of some megabytes.
Frame MakePhoto(int number)
{
    // The seed depends on the number alone, so each run makes the same photos. One is added
    // because this generator treats a seed of 0 like 1, and photos 0 and 1 would have the same
    // grain.
    std::minstd_rand random(number + 1);
    return MakePicture(4000, 3000, [&](int32_t x, int32_t y) {
        // The same grain goes onto all three colours. Red and green reach 199 without it and 246
        // with it, and blue at most 237, so none spills over into its neighbour.
        uint32_t const grain = random() % 48;
        return 0xFF000000 | (x * 200 / 4000 + grain) << 16 | (y * 200 / 3000 + grain) << 8 | (number * 10 + grain);
    });
}

void PutInto(const base::Path& jpeg, const std::string& profile)
{
    using namespace std::string_literals;
    std::string photo = base::ReadFile(jpeg).value_or("");
    // The length of a JPEG segment includes its own two bytes, the name with its closing zero (12)
    // and the two bytes of numbering, 16 in all. A profile of 3000 bytes gives 3016, written as 0B
    // C8, high byte first. Two bytes hold 65,535 at most, so a profile may have up to 65,519
    // bytes.
    size_t const length = profile.size() + 16;
    // The segment goes right behind the two bytes that begin each JPEG file. The s suffix keeps
    // the zero inside the text, where a plain literal would end. The two ones say that this is
    // part 1 of 1.
    photo.insert(2, "\xFF\xE2"s + char(length >> 8) + char(length) + "ICC_PROFILE\0\1\1"s + profile);
    std::ofstream(jpeg, std::ios::binary) << photo;
}

double Megabytes()
{
    constexpr double kPage = 4096;
    int64_t all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return static_cast<double>(resident) * kPage / (1 << 20);
}

// Prints its time when it goes out of scope, so the block around it is what is measured. It keeps
// only the pointer to its text, which has to live as long.
class Measurement {
public:
    explicit Measurement(const char* what) : what_(what) { }
    ~Measurement() { std::printf("%-40s %8.1f ms\n", what_, watch_.Seconds() * 1000); }

private:
    const char* const what_;
    base::Stopwatch watch_;
};

void WaitForThumbnails(TKVZThumbnailBrowser& browser)
{
    // There is no time limit: this returns only once the browser has all the thumbnails in sight.
    while (!browser.HasThumbnailsInSight())
        Application().ProcessMessages(true);
}

// As fast as the browser follows, and at each stop until the thumbnails are there.
void SeeAll(TKVZThumbnailBrowser& browser)
{
    double longest = 0;
    TKVZListItem* last = nullptr;
    // The exchange stores what is last in view now and gives back what was last at the stop
    // before. When both are the same, fifty notches have moved nothing and the end is reached.
    // Starting from null lets the loop begin.
    while (std::exchange(last, browser.LastVisible()) != browser.LastVisible()) {
        for (int notch = 0; notch < 50; notch++) {
            base::Stopwatch const step;
            // 120 is one notch of the wheel, and the minus turns it towards the end of the list.
            browser.MouseWheel({}, -120, {});
            Application().ProcessMessages();
            longest = std::max(longest, step.Seconds());
        }
        WaitForThumbnails(browser);
    }
    std::printf("%-40s %8.1f ms\n", "longest step while scrolling", longest * 1000);
}

}

int main(int count, char** arguments)
{
    std::string const profile = count > 1 ? base::ReadFile(arguments[1]).value_or("") : "";
    HeadlessHost::Install();
    base::TempFolder const folder;
    for (int i = 0; i < kPhotos; i++) {
        auto const path = [&](int number) { return folder.Location() / (std::to_string(1000 + number) + ".jpg"); };
        if (i < kDifferentPhotos) {
            com::Create<ImageFile3>()->Save(MakePhoto(i).Get(), 2, path(i).string());
            if (!profile.empty())
                PutInto(path(i), profile);
        } else
            std::filesystem::create_hard_link(path(i % kDifferentPhotos), path(i));
    }

    auto* const form = new TForm(nullptr);
    form->SetBounds(0, 0, 1600, 900);
    auto* const browser = new TKVZThumbnailBrowser(form);
    browser->SetParent(form);
    browser->SetBounds(0, 0, 1600, 900);
    browser->ViewStyle = tbbPreviewTop;
    browser->ThumbnailWidth = 160;
    browser->ThumbnailHeight = 120;
    form->Show();
    Application().ProcessMessages();
    // Taken with the empty browser already on the screen, so the form itself does not count as
    // memory for photos.
    double const before = Megabytes();
    {
        Measurement const names("names");
        browser->SetDirectory(folder.Location());
        Application().ProcessMessages();
    }
    {
        Measurement const thumbnails("first screen of thumbnails");
        WaitForThumbnails(*browser);
    }
    {
        Measurement const all("all photos");
        SeeAll(*browser);
    }
    std::printf("%-40s %8.1f MB\n", "memory for all photos", Megabytes() - before);

    // Smaller ones have to be loaded anew.
    browser->ThumbnailWidth = 150;
    // One round of messages lets the browser take up the new size. Nothing waits for the
    // thumbnails here, so the change of folder below comes while they load.
    Application().ProcessMessages();
    {
        Measurement const leaving("to another folder while it loads");
        browser->SetDirectory("/");
        Application().ProcessMessages();
    }
    // Back to the photos, so that closing meets the browser at work too.
    browser->HistoryBack(1);
    Application().ProcessMessages();
    // Declared after the folder, so it is destroyed and prints before the folder goes, and
    // clearing up the files is not in its time.
    Measurement const closing("closing while it loads");
    delete form;
}
