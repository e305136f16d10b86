// DVDs as sources: several title sets and titles, menus, and a film in two files whose clock begins anew twice.

#include "tests/support/media/media_files.h"
#include "tests/support/media/tones.h"

#include "platform/dvd/film.h"
#include "platform/dvd/folder.h"

#include <fstream>

namespace media {
namespace {

namespace fs = std::filesystem;

// Milliseconds for which one picture stands at PAL's 25 a second.
constexpr double kFrame = 40;
constexpr int kClip = 50; // frames
constexpr int kFilm = 3 * kClip;

// The disc is made once and shared, so tests that change its files work on a copy. Title set 1
// holds the one-second clip 3 in 4:3. Title set 2, in 16:9, opens with the same clip and has the
// film as its second chain: clips 0, 1 and 2, whose pictures are numbered 0 to 149. A reader that
// took the first title or a menu would show picture 150 instead.
struct Film : testing::Test {
    static void SetUpTestSuite()
    {
        folder = std::make_unique<TemporaryFolder>();
        // The words stand from 1.0 to 1.6 s of clip 2. Four seconds of film go before it, so they
        // are due from 5.0 to 5.6 s of the whole.
        std::ofstream(*folder / "words.srt") << "1\n00:00:01,000 --> 00:00:01,600\nMMMMMM\nMMMMMM\n\n";
        std::ofstream(*folder / "words.xml")
            << "<subpictures format=\"PAL\"><stream><textsub filename=\"words.srt\" characterset=\"UTF-8\" "
               "fontsize=\"40\" font=\"/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf\" fill-color=\"#FF0000\" "
               "outline-color=\"#FF0000\" movie-width=\"352\" movie-height=\"288\"/></stream></subpictures>";
        // All clips must exist before spumux and dvdauthor run, since both read them from the
        // folder.
        for (int clip = 0; clip < 4; clip++)
            MakeClip(clip);
        // Adds the words to clip 2 as a subpicture stream. The result takes the clip's place in
        // the film, so its pictures still count from 100 to 149.
        OutputOf({"sh", "-c", "cd \"$1\" && VIDEO_FORMAT=PAL spumux -s0 words.xml <2.mpg >words.mpg 2>log", "sh",
            folder->Location()});
        std::ofstream(*folder / "disc.xml") << R"(<dvdauthor dest="disc"><vmgm><menus lang="en">
            <video format="pal"/><pgc entry="title"><vob file="3.mpg"/></pgc></menus></vmgm>
            <titleset><titles><video format="pal" aspect="4:3"/><pgc><vob file="3.mpg"/></pgc>
            </titles></titleset>
            <titleset><menus lang="en"><video format="pal"/><pgc entry="root"><vob file="3.mpg"/></pgc></menus>
            <titles><video format="pal" aspect="16:9"/><audio lang="de"/><audio lang="en"/><subpicture lang="de"/>
            <pgc><vob file="3.mpg"/></pgc>
            <pgc><vob file="0.mpg" chapters="0,1"/><vob file="1.mpg"/><vob file="words.mpg"/></pgc>
            </titles></titleset></dvdauthor>)";
        OutputOf({"env", "-C", folder->Location(), "VIDEO_FORMAT=PAL", "dvdauthor", "-x", "disc.xml"});
        // As if it were larger than a file may be.
        fs::path const vob = *folder / "disc/VIDEO_TS/VTS_02_1.VOB";
        std::string const whole = *base::ReadFile(vob);
        // Rounded down to whole sectors, so that no pack is torn between the two files: of five
        // sectors, 10,240 bytes, half would be 5120, and the cut falls at 4096.
        size_t const half = whole.size() / 2 / dvd::kSectorSize * dvd::kSectorSize;
        fs::resize_file(vob, half);
        std::ofstream(*folder / "disc/VIDEO_TS/VTS_02_2.VOB", std::ios::binary) << whole.substr(half);
    }
    static void TearDownTestSuite() { folder.reset(); }

    // Numbered frames with two tracks of sound, each a tone. The fourth is a second long.
    static void MakeClip(int number)
    {
        std::string const length = number == 3 ? "1" : "2";
        // Column X shows bit X of the picture's number, white for a one. Clip 1 starts at 50,
        // which is 2 + 16 + 32, so its first picture has columns 1, 4 and 5 white. Enlarging by
        // the nearest neighbour keeps the bars' edges sharp enough to be read back.
        std::string const picture = "nullsrc=s=12x2:r=25,geq=lum='255*mod(floor((N+" + std::to_string(number * kClip) +
            ")/pow(2,X)),2)':cb=128:cr=128,scale=352:288:flags=neighbor";
        std::string const tone = "sine=r=48000:f=" + std::to_string(ToneOf(number));
        std::string const other = "sine=r=48000:f=" + std::to_string(ToneOf(number) * 3);
        OutputOf({"ffmpeg", "-v", "error", "-f", "lavfi", "-i", picture, "-f", "lavfi", "-i", tone, "-f", "lavfi", "-i",
            other, "-map", "0", "-map", "1", "-map", "2", "-target", "pal-dvd", "-s", "352x288", "-t", length,
            *folder / std::to_string(number) + ".mpg"});
    }
    // Clips 0 to 3 sound at 400, 600, 800 and 1000 Hz on the first track and at three times that
    // on the second. No two of these eight tones are equal, so a tone tells both the clip and the
    // track.
    static int ToneOf(int clip) { return 400 + 200 * clip; }
    // A disc with one title set, which dvdauthor makes of these titles.
    static std::string MakeDisc(const std::string& titles)
    {
        // The titles name clips by bare file names, which works because dvdauthor is started
        // inside the shared folder.
        std::ofstream(*folder / "odd.xml") << "<dvdauthor dest='odd'><vmgm/><titleset><titles><video format='pal'/>"
                                           << titles << "</titles></titleset></dvdauthor>";
        std::string const disc = *folder / "odd";
        // Each call replaces the disc of the call before, so a test can use only its latest one.
        // Without the removal dvdauthor would add a further title set to the folder, and the old
        // titles would still be there.
        fs::remove_all(disc);
        OutputOf({"env", "-C", folder->Location(), "VIDEO_FORMAT=PAL", "dvdauthor", "-x", "odd.xml"});
        return disc;
    }

    static inline std::unique_ptr<TemporaryFolder> folder;
};

// The same film has to come out whether the disc's folder, its VIDEO_TS, the disc's table or the
// title set's table is opened. The clips' own clocks start again at pictures 50 and 100, yet the
// times given must run on evenly to 6000 ms.
TEST_F(Film, PlaysOnWhereTheClockBeginsAnew)
{
    for (auto* path : {"disc", "disc/VIDEO_TS", "disc/VIDEO_TS/VIDEO_TS.IFO", "disc/VIDEO_TS/VTS_02_0.IFO"}) {
        SCOPED_TRACE(path);
        auto const file = com::Create<CVideoFile3>();
        ASSERT_EQ(file->Open(*folder / path), S_OK);
        EXPECT_EQ(file->FileType(), 11);
        EXPECT_EQ(file->VideoTracksCount(), 1);
        EXPECT_NEAR(file->VideoDuration(), kFilm * kFrame, 1);
        ComPtr<IVODUzuruData> frame;
        for (int i = 0; i < kFilm; i++) {
            ASSERT_EQ(file->ReadVideo(frame), S_OK);
            ASSERT_EQ(NumberOf(frame), i);
            ASSERT_NEAR(frame->TimeStamp(), i * kFrame, 1);
        }
        // Both sides of each join are sought, forwards and backwards. Three tenths into a picture
        // the seek must still find that picture: 50.3 times 40 is 2012 ms, and picture 50 stands
        // from 2000 to 2040.
        for (int wanted : {120, 3, 49, 50, 99, 100, 149, 0}) {
            EXPECT_EQ(file->Seek((wanted + 0.3) * kFrame), S_OK);
            ASSERT_EQ(file->ReadVideo(frame), S_OK);
            EXPECT_EQ(NumberOf(frame), wanted);
        }
    }
}

TEST_F(Film, HasTheSoundOfItsPicturesInEachLanguage)
{
    auto const file = com::Create<CVideoFile3>();
    ASSERT_EQ(file->Open(*folder / "disc"), S_OK);
    ASSERT_EQ(file->AudioTracksCount(), 2);
    // A language is two letters in one number, the first in the higher byte: "de" is 0x6465.
    EXPECT_EQ(file->AudioLanguage(0), 'd' << 8 | 'e');
    EXPECT_EQ(file->AudioLanguage(1), 'e' << 8 | 'n');
    for (int track : {0, 1}) {
        file->SetAudioTrackNumber(track);
        // Reading the first track leaves the file at its end, so the second has to start over.
        file->Seek(0);
        std::vector<int16_t> const sound = ReadSound(*file, 100);
        // At 48 samples a millisecond the film's 6000 ms are 288,000 samples.
        EXPECT_NEAR(sound.size() / 48.0, kFilm * kFrame, 50);
        std::vector<double> const samples(sound.begin(), sound.end());
        for (int clip = 0; clip < 3; clip++) {
            // All but a twentieth of a second at both ends.
            size_t const begin = clip * 96'000 + 2400, length = 96'000 - 4800;
            // Two seconds are 96,000 samples, so clip 1 is heard from sample 98,400 to 189,600. On
            // the second track its tone is 1800 Hz in place of 600, which shows whether the chosen
            // track was the one read.
            double const hertz = ToneOf(clip) * (track ? 3 : 1);
            EXPECT_GT(tones::AmplitudeAt(std::span(samples).subspan(begin, length), 48'000, hertz), 3500)
                << track << " " << clip;
        }
    }
}

// Each recording lasts a little longer than its pictures.
TEST_F(Film, KeepsTheSoundOfManyRecordingsInTime)
{
    // By the pictures, three clips of one second put the change to clip 0 at exactly 3000 ms. Were
    // the surplus sound of each recording kept, the delays would add up and the last tone would
    // come late.
    auto const file = com::Create<CVideoFile3>();
    ASSERT_EQ(
        file->Open(MakeDisc("<pgc><vob file='3.mpg'/><vob file='3.mpg'/><vob file='3.mpg'/><vob file='0.mpg'/></pgc>")),
        S_OK);
    std::vector<int16_t> const sound = ReadSound(*file, 100);
    std::vector<double> const samples(sound.begin(), sound.end());
    auto const is_last = [&](size_t ms) {
        // Ten milliseconds hold 4 whole waves of 400 Hz and 10 of 1000 Hz, so that even in so
        // short a piece neither tone passes for the other.
        auto const part = std::span(samples).subspan(ms * 48, 480);
        return tones::AmplitudeAt(part, 48'000, ToneOf(0)) > tones::AmplitudeAt(part, 48'000, ToneOf(3));
    };
    // Checked before the lambda is used, since a span must not reach beyond the samples.
    ASSERT_GT(samples.size(), 4 * 48'000u);
    EXPECT_FALSE(is_last(2980));
    EXPECT_TRUE(is_last(3010));
}

// As on discs of photos.
TEST_F(Film, HoldsPicturesThatStandStill)
{
    // The first title plays for 4 seconds. The second has only 3 seconds of pictures but 3 more of
    // pauses, so it is the longer one, and the one to be shown, only if pauses count.
    auto const file = com::Create<CVideoFile3>();
    ASSERT_EQ(file->Open(MakeDisc("<pgc><vob file='1.mpg'/><vob file='2.mpg'/></pgc>"
                                  "<pgc><vob file='3.mpg' pause='2'/><vob file='0.mpg' pause='1'/></pgc>")),
        S_OK);
    EXPECT_GE(file->VideoDuration(), 6000);
    constexpr int kFirst = 3 * kClip;
    // Clip 3 runs to 1000 ms and its last picture, 24, stands until 3000. Clip 0 follows up to
    // 5000 and its picture 49 stands until 6000. So 500 ms is picture 12 of clip 3, and 4980 ms is
    // 1980 into clip 0, which is picture 49.
    for (auto [ms, number] :
        {std::pair{500, kFirst + 12}, {1500, kFirst + 24}, {2900, kFirst + 24}, {3020, 0}, {4980, 49}, {5900, 49}}) {
        ComPtr<IVODUzuruData> frame;
        file->Seek(ms);
        ASSERT_EQ(file->ReadVideo(frame), S_OK);
        EXPECT_EQ(NumberOf(frame), number) << ms;
    }
    // 1900 ms into clip 0 stands picture 47, so 47, 48 and 49 are left to read. The loop ends with
    // an empty frame; the last real one is kept aside, and its duration has to cover the pause up
    // to the film's end.
    file->Seek(4900);
    ComPtr<IVODUzuruData> last, frame;
    for (int number = 47; file->ReadVideo(frame) == S_OK && frame; last = frame)
        EXPECT_EQ(NumberOf(frame), number++) << "no picture plays again";
    ASSERT_TRUE(last);
    EXPECT_NEAR(last->TimeStamp() + last->Duration(), file->VideoDuration(), 1);

    file->Seek(0);
    std::vector<int16_t> const sound = ReadSound(*file, 100);
    std::vector<double> const samples(sound.begin(), sound.end());
    ASSERT_GT(samples.size(), 4 * 48'000u);
    // A pause is silent: -1 matches neither clip, so in seconds 1 and 2 both tones must be
    // missing. Elsewhere the tone of the clip that plays must be there and the other must not.
    for (auto [second, loudest] : {std::pair{0, 3}, {1, -1}, {2, -1}, {3, 0}, {4, 0}}) {
        for (int clip : {0, 3}) {
            // Leaves out 50 ms at both ends of the second, where one tone may run into the next.
            auto const part = std::span(samples).subspan(second * 48'000 + 2400, 48'000 - 4800);
            EXPECT_EQ(tones::AmplitudeAt(part, 48'000, ToneOf(clip)) > 3500, clip == loudest) << second << " " << clip;
        }
    }
}

// Makes two chains two angles of one scene, whose units lie by turns in the file.
void Interleave(dvd::TitleSet& set, const fs::path& vob)
{
    // Needs two chains of one cell each with equally many units, the second chain's lying behind
    // the first's. Takes the file apart unit by unit, writes the units back by turns and makes the
    // tables fit the new order.
    std::string const whole = *base::ReadFile(vob);
    std::vector<uint32_t>& units = set.title_map.units;
    // The file's end serves as the start of one more unit, so that the length of the last real
    // unit can be worked out like that of the others.
    units.push_back(static_cast<uint32_t>(whole.size() / dvd::kSectorSize));
    dvd::Cell* const angles[] = {&set.pgcs[0].cells[0], &set.pgcs[1].cells[0]};
    // The place of the second chain's first unit in the list is also the number of units in the
    // first chain.
    size_t const count = std::ranges::find(units, angles[1]->first_sector) - units.begin();
    std::string mixed;
    for (size_t i = 0; i < 2 * count; i++) {
        auto const sectors = [&](size_t unit) { return units[unit + 1] - units[unit]; };
        // With three units to a chain the new order is 0, 3, 1, 4, 2, 5: even steps take from the
        // first chain, odd ones from the second.
        size_t const own = i / 2 + i % 2 * count;
        // The unit that follows in the new order and so lies between this one and the next of the
        // same angle. After the very last there is none, and the last of the first chain is taken
        // so that the index stays within the list.
        size_t const other = i % 2 ? std::min(i / 2 + 1, count - 1) : own + count;
        uint32_t const begin = static_cast<uint32_t>(mixed.size() / dvd::kSectorSize);
        std::string unit = whole.substr(units[own] * size_t(dvd::kSectorSize), sectors(own) * size_t(dvd::kSectorSize));
        unit[0x427] = 0x70;
        // Written into the unit's own first sectors, highest byte first: its last sector and the
        // distance to the next unit of the same angle. A unit of 10 sectors with one of 12 behind
        // it gets 9 and 22.
        for (auto [place, number] : {std::pair{0x429, sectors(own) - 1}, {0x42D, sectors(own) + sectors(other)}}) {
            for (int byte = 0; byte < 4; byte++)
                unit[place + byte] = static_cast<char>(number >> 8 * (3 - byte));
        }
        dvd::Cell& cell = *angles[i % 2];
        // Only the first two steps, one for each angle, set where a cell starts. The last unit and
        // sector are overwritten at every step and so end with the right values.
        cell.first_sector = i < 2 ? begin : cell.first_sector;
        cell.last_unit = begin;
        cell.last_sector = begin + sectors(own) - 1;
        mixed += unit;
    }
    angles[0]->linking = 0x40 | 0x10 | dvd::Cell::kInterleaved;
    angles[1]->linking = 0xC0 | 0x10 | dvd::Cell::kInterleaved;
    // Both cells are copied before the list is replaced, so one of them may come from that very
    // list. From here on the pointers in angles no longer hold.
    set.pgcs[0].cells = {*angles[0], *angles[1]};
    set.pgcs.resize(1);
    set.titles.resize(1);
    // These places belong to the old order of the file.
    units.clear();
    std::ofstream(vob, std::ios::binary) << mixed;
}

// What a player shows from the first title on when nobody presses a key.
TEST_F(Film, IsWhatPlaysInOneGo)
{
    // A single picture without sound, the first of clip 3 and so number 150.
    OutputOf({"ffmpeg", "-v", "error", "-i", *folder / "3.mpg", "-target", "pal-dvd", "-s", "352x288", "-frames:v", "1",
        "-an", *folder / "photo.mpg"});
    constexpr int kPhoto = 3 * kClip;
    // Each group of its pictures but the first opens with two that lean on the one before.
    OutputOf({"ffmpeg", "-v", "error", "-i", *folder / "0.mpg", "-target", "pal-dvd", "-s", "352x288", "-bf", "2",
        *folder / "open.mpg"});
    // Drops the middle one of three cells. Programs and chapters count cells from 1, so they have
    // to be numbered anew for the two that are left. Pictures 0 to 12 and 30 to 49 remain, 33 of
    // 40 ms each, which makes 1320 ms.
    auto const leave_out_second_cell = [](dvd::TitleSet& set, const fs::path&) {
        set.pgcs[0].cells.erase(set.pgcs[0].cells.begin() + 1);
        set.pgcs[0].programs = {1, 2};
        set.titles[0] = {{1, 1}, {1, 2}};
    };
    // Takes away the commands behind the first chain and its title's successor, so that nothing
    // but the chain's own link leads to the second.
    auto const follow = [](dvd::TitleSet& set, const fs::path&) {
        set.pgcs[0].next = 2;
        set.pgcs[0].after.clear();
        set.titles.resize(1);
    };
    // One title whose chapters are three chains. What leads from the first to the second is up to the case.
    std::string const three =
        "<pgc><vob file='3.mpg'/></pgc><pgc><vob file='0.mpg'/></pgc><pgc><vob file='1.mpg'/></pgc>";
    // Builds a change that puts a single command either behind the first chain or among its cell
    // commands, whichever member is passed.
    auto const linked_by = [](std::vector<dvd::Command> dvd::Pgc::* place, dvd::Command link) {
        return [=](dvd::TitleSet& set, const fs::path&) {
            set.titles = {{{1, 1}, {2, 1}, {3, 1}}};
            set.pgcs[0].*place = {link};
            // A cell names its command by number, from 1 on. The comparison gives 1 when the link
            // was put among the cell commands and 0, no command, otherwise.
            set.pgcs[0].cells[0].command = place == &dvd::Pgc::cell_commands;
        };
    };
    // Clip 3 for one second, then clips 0 and 1 for two seconds each: 3020 ms is the first picture
    // of clip 1, number 50, and 4980 ms its last, number 99.
    std::map<double, int> const in_order = {{980, kPhoto + 24}, {1020, 0}, {3020, 50}, {4980, 99}};
    // Some titles lead back to the first, and the film must still end once all have been played. A
    // photo of 40 ms with a pause of 3 seconds lasts 3040 ms. A cell that pauses without end
    // counts 5 seconds in all, so two of them make 10,000.
    struct {
        std::string titles;
        // Empty where the disc is to stay as dvdauthor made it.
        std::function<void(dvd::TitleSet& set, const fs::path& vob)> change;
        double length;
        std::map<double, int> pictures; // at their middle
    } const cases[] = {
        {"<pgc><vob file='0.mpg'/></pgc><pgc><vob file='1.mpg'/></pgc>", follow, 4000, {{1980, 49}, {2020, 50}}},
        {"<pgc><vob file='0.mpg'/><post>g1=1; if (g2 eq 3) jump title 1; jump title 2;</post></pgc>"
         "<pgc><vob file='1.mpg'/><post>jump title 1;</post></pgc>",
            {}, 4000, {{1980, 49}, {2020, 50}, {3980, 99}}},
        {"<pgc><vob file='0.mpg'/><post>jump pgc 2;</post></pgc><pgc entry='notitle'><vob file='1.mpg'/></pgc>", {},
            4000, {{1980, 49}, {2020, 50}}},
        {"<pgc><vob file='0.mpg'/><post>exit;</post></pgc><pgc><vob file='3.mpg'/></pgc>", {}, 2000, {{1980, 49}}},
        {three, linked_by(&dvd::Pgc::after, {0x20, 0x05, 0, 0, 0, 0, 0, 2}), 5000, in_order}, // LinkPTTN
        {three, linked_by(&dvd::Pgc::after, {0x30, 0x05, 0, 2, 0, 1, 0, 0}), 5000, in_order}, // JumpVTS_PTT
        {three, linked_by(&dvd::Pgc::after, {0x71, 0x04, 0, 1, 0, 7, 0, 2}), 5000, in_order}, // set and LinkPGCN
        {three, linked_by(&dvd::Pgc::cell_commands, {0x20, 0x04, 0, 0, 0, 0, 0, 2}), 5000, in_order},
        // The commands before a chain count like those behind it.
        {"<pgc><pre>g1=2; if (g2 eq 1) g1=3;</pre><vob file='0.mpg'/><post>if (g1 eq 2) jump title 2;</post></pgc>"
         "<pgc><vob file='1.mpg'/></pgc>",
            {}, 4000, {{1980, 49}, {2020, 50}}},
        {"<pgc><pre>if (g1 eq 0) jump title 2;</pre><vob file='0.mpg'/><post>jump title 3;</post></pgc>"
         "<pgc><vob file='3.mpg'/><post>g1=1; jump title 1;</post></pgc><pgc><vob file='1.mpg'/></pgc>",
            {}, 5000, in_order},
        {"<pgc><pre>jump pgc 2;</pre><vob file='3.mpg'/></pgc><pgc entry='notitle'><vob file='0.mpg'/></pgc>", {}, 3000,
            {{980, kPhoto + 24}, {1020, 0}}},
        {"<pgc><pre>if (g1 eq 0) break; jump title 2;</pre><vob file='0.mpg'/></pgc><pgc><vob file='3.mpg'/></pgc>", {},
            2000, {{1980, 49}}},
        {"<pgc><pre>if (s20 eq 0) jump title 2;</pre><vob file='0.mpg'/></pgc><pgc><vob file='3.mpg'/></pgc>", {}, 2000,
            {{1980, 49}}},
        // What nothing there has set is up to a menu.
        {"<pgc><pre>if ((g7 &amp; 1) eq 0) jump title 2;</pre><vob file='0.mpg'/></pgc><pgc><vob file='3.mpg'/></pgc>",
            {}, 2000, {{1980, 49}}},
        {"<pgc><pre>if (g1 eq 0) jump title 2; if (g2 eq 1) jump title 2;</pre><vob file='0.mpg'/></pgc>"
         "<pgc><vob file='3.mpg'/></pgc>",
            {}, 2000, {{1980, 49}}},
        {"<pgc><pre>if (g2 eq 1) {g1=1; g3=1;} g7=0; if (g7 eq 0) jump title 2;</pre><vob file='0.mpg'/></pgc>"
         "<pgc><vob file='3.mpg'/></pgc>",
            {}, 3000, {{1980, 49}, {2020, kPhoto}}},
        // Whatever was chosen there, these titles only lead to others.
        {"<pgc><pre>audio=0; g0=1; if (g1 eq 2) jump title 3; jump title 2;</pre><vob file='3.mpg'/></pgc>"
         "<pgc><vob file='0.mpg'/><post>if (g0 eq 1) jump title 3;</post></pgc><pgc><vob file='1.mpg'/></pgc>",
            {}, 5000, in_order},
        {"<pgc><vob file='0.mpg'/><post>if (g0 eq 1) jump title 2;</post></pgc><pgc><vob file='1.mpg'/></pgc>"
         "<pgc><pre>g0=1; jump title 1;</pre><vob file='3.mpg'/></pgc>",
            {}, 5000, in_order},
        {"<pgc pause='3'><vob file='photo.mpg'/></pgc>", {}, 3040, {{20, kPhoto}, {3020, kPhoto}}},
        {"<pgc><vob file='photo.mpg' pause='inf'/><vob file='0.mpg' pause='inf'/></pgc>", {}, 10'000,
            {{4980, kPhoto}, {5020, 0}, {9980, 49}}},
        {"<pgc><vob file='0.mpg'/></pgc><pgc><vob file='1.mpg'/></pgc>", Interleave, 2000,
            {{20, 0}, {980, 24}, {1980, 49}}},
        {"<pgc><vob file='open.mpg' chapters='0,0.5,1.1'/></pgc>", leave_out_second_cell, 1320,
            {{460, 11}, {500, 12}, {540, 30}, {580, 31}, {1300, 49}}},
    };
    for (auto& [titles, change, length, pictures] : cases) {
        SCOPED_TRACE(titles);
        std::string const disc = MakeDisc(titles), videos = disc + "/VIDEO_TS";
        // Loads the one title set, lets the case change its tables or its VOB file, and writes the
        // disc's tables anew before the film is opened.
        if (change) {
            std::vector sets{dvd::LoadTitleSet(videos, 1).value()};
            change(sets[0], videos + "/VTS_01_1.VOB");
            ASSERT_TRUE(dvd::SaveDisc(videos, dvd::Manager(), sets));
        }
        auto const file = com::Create<CVideoFile3>();
        ASSERT_EQ(file->Open(disc), S_OK);
        EXPECT_NEAR(file->VideoDuration(), length, 1);
        for (auto [ms, number] : pictures) {
            ComPtr<IVODUzuruData> frame;
            file->Seek(ms);
            ASSERT_EQ(file->ReadVideo(frame), S_OK);
            EXPECT_EQ(NumberOf(frame), number) << ms;
        }
    }
}

// The sound that lies beside its first pictures belongs to those before.
TEST_F(Film, MayBeginAmidAVobFile)
{
    base::TempFolder const copy;
    fs::copy(*folder / "disc/VIDEO_TS", copy.Location(), fs::copy_options::recursive);
    auto set = *dvd::LoadTitleSet(copy.Location(), 2);
    dvd::Pgc& film = set.pgcs[1];
    // Both cells must come from one recording. Otherwise the clock would start again at the cut,
    // and nothing would begin amid a recording.
    ASSERT_EQ(film.cells[0].vob, film.cells[1].vob);
    int const skipped = int(film.cells[0].time.Frames());
    film.cells.erase(film.cells.begin());
    // One cell is left, so there is one program, which starts with cell 1, and one chapter in the
    // title.
    film.programs = {1};
    set.titles[1].resize(1);
    std::string const table = copy.Location() / "VTS_02_0.IFO";
    ASSERT_TRUE(base::ReplaceFile(table, *dvd::WriteTitleSet(set, 0, 100)));

    auto const file = com::Create<CVideoFile3>();
    ASSERT_EQ(file->Open(table), S_OK);
    // Sixty pictures reach from the rest of clip 0 well into clip 1. Their times start at zero
    // although the recording's clock is already running at the first of them.
    for (int i = 0; i < 60; i++) {
        ComPtr<IVODUzuruData> frame;
        ASSERT_EQ(file->ReadVideo(frame), S_OK);
        ASSERT_EQ(NumberOf(frame), skipped + i);
        ASSERT_NEAR(frame->TimeStamp(), i * kFrame, 1);
    }
    std::vector<int16_t> const sound = ReadSound(*file, 100);
    std::vector<double> const samples(sound.begin(), sound.end());
    // A picture of 40 ms goes with 1920 samples. If 25 pictures were cut off, the tone of clip 1
    // has to start at sample 48,000; sound that was not cut along with the pictures would push it
    // back.
    size_t const next = (kClip - skipped) * 1920;
    ASSERT_GT(samples.size(), next + 48'000);
    EXPECT_GT(tones::AmplitudeAt(std::span(samples).subspan(2400, next - 4800), 48'000, ToneOf(0)), 3500);
    EXPECT_GT(tones::AmplitudeAt(std::span(samples).subspan(next + 2400, 43'200), 48'000, ToneOf(1)), 3500);
}

TEST_F(Film, ShowsSubPicturesInTheirColours)
{
    auto const file = com::Create<CVideoFile3>();
    ASSERT_EQ(file->Open(*folder / "disc"), S_OK);
    ASSERT_EQ(file->DataTracksCount(), 1);
    EXPECT_EQ(file->DataLanguage(0), 'd' << 8 | 'e');
    file->SetDataTrackNumber(0);
    EXPECT_EQ(file->DataDuration(), file->VideoDuration());
    // Moments before, during and after the words. 1300 ms lies within the 1.0 to 1.6 s that the
    // words have in their own clip, so it would show them if the two clips before were not
    // counted.
    for (auto [ms, shown] : {std::pair{1300, false}, {4900, false}, {5300, true}, {5800, false}}) {
        ComPtr<IVODUzuruData> data;
        EXPECT_EQ(file->ReadData(ms, data), S_OK);
        // Reading succeeds where there is nothing to show, and then gives null.
        ASSERT_EQ(data != nullptr, shown) << ms;
        if (!data)
            continue;
        auto const frame = data.As<IKIVUncompressedVideoFrame>();
        int red = 0;
        for (int32_t y = 0; y < frame->Height(); y++) {
            for (int32_t x = 0; x < frame->Width(); x++) {
                // Four bytes to a pixel: blue, green, red and opacity. Those counted are nearly
                // opaque and nearly pure red, like the words' fill and outline.
                const uint8_t* const pixel = Row(*frame, y) + x * 4;
                red += pixel[3] > 200 && pixel[2] > 200 && pixel[1] < 60 && pixel[0] < 60;
            }
        }
        EXPECT_GT(red, 500);
    }

    // One of which the film's beginning shows nothing.
    base::TempFolder const copy;
    // The tables of title set 1 now promise a subpicture stream, though clip 3 was never given
    // one. The track has to be counted all the same.
    fs::copy(*folder / "disc/VIDEO_TS", copy.Location(), fs::copy_options::recursive);
    auto set = *dvd::LoadTitleSet(copy.Location(), 1);
    set.attributes.title_streams.subpictures.resize(1);
    set.pgcs[0].subpicture_streams[0] = 0x80000000;
    std::string const table = copy.Location() / "VTS_01_0.IFO";
    ASSERT_TRUE(base::ReplaceFile(table, *dvd::WriteTitleSet(set, 0, 100)));
    ASSERT_EQ(file->Open(table), S_OK);
    EXPECT_EQ(file->DataTracksCount(), 1);
}

TEST_F(Film, IsThatOfTheChosenTitleSetAndChain)
{
    auto const file = com::Create<CVideoFile3>();
    // Another interface of the same object, so a chain chosen here changes what file reads.
    auto const dvd = file.As<IDVDFile3>();
    EXPECT_EQ(dvd->SelectProgramChain(1), S_FALSE) << "no DVD is open";
    ComPtr<IVODUzuruData> frame;
    // Reads one picture from wherever the file stands. It therefore also shows that opening a file
    // or choosing a chain goes back to the beginning.
    auto const expect_film = [&](int first, int frames, int shape) {
        EXPECT_NEAR(file->VideoDuration(), frames * kFrame, 1);
        // Tells the title sets apart although both contain clip 3: the first is 4:3, the second
        // 16:9.
        EXPECT_EQ(file->VideoFormat()->AspectRatioX(), shape);
        EXPECT_EQ(file->ReadVideo(frame), S_OK);
        EXPECT_EQ(NumberOf(frame), first);
    };
    ASSERT_EQ(file->Open(*folder / "disc/VIDEO_TS/VTS_01_0.IFO"), S_OK);
    expect_film(3 * kClip, 25, 4);
    ASSERT_EQ(file->Open(*folder / "disc/VIDEO_TS/VTS_02_0.IFO"), S_OK);
    expect_film(0, kFilm, 16);
    EXPECT_EQ(dvd->SelectProgramChain(1), S_OK);
    expect_film(3 * kClip, 25, 16);
    // The set has chains 1 and 2, and -1 goes back to the film chosen by itself. Other numbers
    // fail and leave the chain that was chosen before, as the next check shows.
    for (int missing : {0, 3, -2})
        EXPECT_TRUE(Failed(dvd->SelectProgramChain(missing)));
    file->Seek(0);
    expect_film(3 * kClip, 25, 16);
    EXPECT_EQ(dvd->SelectProgramChain(-1), S_OK);
    expect_film(0, kFilm, 16);
}

TEST_F(Film, IsRefusedWhenItIsScrambledOrIncomplete)
{
    base::TempFolder const copy;
    fs::copy(*folder / "disc/VIDEO_TS", copy.Location(), fs::copy_options::recursive);
    fs::path const vob = copy.Location() / "VTS_02_1.VOB", ifo = copy.Location() / "VTS_02_0.IFO";
    // A new object for each try, so that nothing from an earlier one can help.
    auto const result = [&] { return com::Create<CVideoFile3>()->Open(ifo.native()); };

    // Its copy stands in for a damaged file.
    std::string const table = *base::ReadFile(ifo);
    std::ofstream(ifo) << "damaged";
    EXPECT_EQ(result(), S_OK);
    // Put back, so that the failures below come from the pictures' file alone.
    std::ofstream(ifo, std::ios::binary) << table;

    std::string const whole = *base::ReadFile(vob);
    std::string scrambled = whole;
    // A pack's own header takes 14 bytes. The number of the stream that follows is at byte 17 and
    // the bits that say whether it is scrambled are at byte 20. Packs that go on with a system
    // header, 0xBB, have no such bits there.
    for (size_t pack = 0; pack < scrambled.size(); pack += dvd::kSectorSize) {
        if (uint8_t(scrambled[pack + 17]) != 0xBB)
            scrambled[pack + 20] |= 0x10;
    }
    std::ofstream(vob, std::ios::binary) << scrambled;
    EXPECT_EQ(result(), kFileScrambled);
    // The table still speaks of sectors that the halved file no longer has.
    std::ofstream(vob, std::ios::binary) << whole.substr(0, whole.size() / 2);
    EXPECT_EQ(result(), kFileNotReadable);
    fs::remove(vob);
    EXPECT_EQ(result(), kFileNotReadable);
}

// A title set that cannot be read may hold the longest film.
TEST_F(Film, IsThatOfTheWholeDiscOrNone)
{
    base::TempFolder const copy;
    fs::copy(*folder / "disc/VIDEO_TS", copy.Location(), fs::copy_options::recursive);
    std::string const location = copy.Location();
    // Gives the length in pictures, or the error's code where opening fails, so that one
    // comparison serves for both.
    auto const length = [](const std::string& path) {
        auto const file = com::Create<CVideoFile3>();
        HRESULT const result = file->Open(path);
        return result == S_OK ? std::lround(file->VideoDuration() / kFrame) : long(result);
    };
    fs::remove(copy.Location() / "VTS_02_0.IFO");
    EXPECT_EQ(length(location), kFilm) << "as its copy tells";
    // Now all three tables are gone and the copies alone have to tell about the disc.
    for (auto* table : {"VIDEO_TS.IFO", "VTS_01_0.IFO"})
        fs::remove(copy.Location() / table);
    for (std::string const path : {"", "/VIDEO_TS.BUP", "/VTS_02_0.BUP"})
        EXPECT_EQ(length(location + path), kFilm) << path;
    EXPECT_THAT(dvd::UnreadableTables(location), testing::IsEmpty());

    // Takes away the last table of title set 2 and then its pictures. At each step the disc as a
    // whole must be refused rather than pass off the one-second clip of title set 1 as its film.
    for (auto* file : {"VTS_02_0.BUP", "VTS_02_1.VOB", "VTS_02_2.VOB"}) {
        fs::remove(copy.Location() / file);
        EXPECT_EQ(length(location), kFileNotReadable) << file;
        EXPECT_THAT(dvd::UnreadableTables(location), testing::ElementsAre("VTS_02_0.IFO"));
    }
    // Asked for by its own table, title set 1 still plays its 25 pictures.
    EXPECT_EQ(length(location + "/VTS_01_0.BUP"), 25);
}

TEST_F(Film, IsNotSoughtInTheImageOfADisc)
{
    std::string const image = *folder / "disc.iso";
    // Once laid out as a DVD and once as a plain disc of files; both must be recognised as images.
    for (std::string const format : {"-dvd-video", "-r"}) {
        OutputOf({"genisoimage", "-quiet", format, "-o", image, *folder / "disc"});
        EXPECT_EQ(com::Create<CVideoFile3>()->Open(image), kFileIsDiscImage);
    }
}

// Whatever the tables and packs say, nothing crashes or hangs.
TEST_F(Film, BearsDamagedDiscs)
{
    base::TempFolder const copy;
    fs::copy(*folder / "disc/VIDEO_TS", copy.Location(), fs::copy_options::recursive);
    // Otherwise the copy would stand in for the damaged table, which would then not be read at
    // all.
    fs::remove(copy.Location() / "VTS_02_0.BUP");
    // A fixed start gives the same damage in every run, so that a failure can be repeated.
    uint32_t seed = 7;
    for (auto* name : {"VTS_02_0.IFO", "VTS_02_1.VOB"}) {
        std::string const whole = *base::ReadFile(copy.Location() / name);
        for (int attempt = 0; attempt < 30; attempt++) {
            std::string damaged = whole;
            // The damage doubles with every third attempt, from 1 byte in the first three to 512
            // in the last three.
            for (int i = 0; i < 1 << attempt / 3; i++) {
                seed = seed * 1664525 + 1013904223;
                // The upper 24 bits choose the place and the top 8 the new value.
                damaged[(seed >> 8) % damaged.size()] = static_cast<char>(seed >> 24);
            }
            std::ofstream(copy.Location() / name, std::ios::binary) << damaged;
            auto const file = com::Create<CVideoFile3>();
            if (Failed(file->Open((copy.Location() / "VTS_02_0.IFO").native())))
                continue;
            ComPtr<IVODUzuruData> frame;
            ComPtr<IKIVAudioData> block;
            // 3900 ms is shortly before the join at 4000, which ten pictures of 40 ms pass.
            for (double place : {0.0, 3900.0}) {
                file->Seek(place);
                // The limit keeps a file that never tells its end from holding up the test.
                for (int i = 0; i < 10 && file->ReadVideo(frame) == S_OK && frame; i++) { }
                for (int i = 0; i < 10 && file->ReadAudio(40, block) == S_OK && block; i++) { }
            }
        }
        // Mended before the next file is damaged, so that only one is broken at a time.
        std::ofstream(copy.Location() / name, std::ios::binary) << whole;
    }
}

}
}
