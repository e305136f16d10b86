/*
 * Runs the finalizer on small discs made for each test and judges it by the files it leaves and by
 * the chapters and menus that a player then meets. The local Finalizer class turns the COM calls
 * into plain truth values, and Finalize makes the three calls in the order they depend on:
 * Initialize, ReBuild, CorrectMain. Several tests first read the disc's tables, change them and
 * save them again, so that the finalizer meets a disc with one special trait. Others expect a
 * refusal and compare the files from before and after.
 */
#include "tests/discs/disc.h"

#include "platform/base/files.h"
#include "platform/com/server.h"
#include "platform/dvd/folder.h"
#include "titleseal/api/titleseal.h"

#include <csignal>
#include <dvdnav/dvdnav.h>
#include <gmock/gmock.h>
#include <sys/resource.h>

namespace {

using namespace std::string_literals;
using testing::ElementsAre;

// The calls of the finalizer, with plain truth values.
class Finalizer {
public:
    bool Initialize(const std::filesystem::path& folder, int new_chapters = 0)
    {
        return Call(
            folder, [&](BSTR text, VARIANT_BOOL* done) { return object_->Initialize(text, new_chapters, done); });
    }
    bool ReBuild(const std::filesystem::path& folder, VARIANT_BOOL back_up = VARIANT_FALSE)
    {
        return Call(folder, [&](BSTR text, VARIANT_BOOL* done) { return object_->ReBuildIFOs(text, back_up, done); });
    }
    bool CorrectMain(const std::filesystem::path& folder)
    {
        return Call(folder, [&](BSTR text, VARIANT_BOOL* done) { return object_->CorrectMainIFO(text, done); });
    }

private:
    static bool Call(const std::filesystem::path& folder, auto call)
    {
        // 17 is neither of the two truth values, so the check below fails if the call returns S_OK
        // without setting its outcome.
        VARIANT_BOOL done = 17;
        EXPECT_EQ(call(com::Bstr(folder.string()).Get(), &done), S_OK);
        EXPECT_TRUE(done == VARIANT_TRUE || done == VARIANT_FALSE);
        return done == VARIANT_TRUE;
    }
    ComPtr<IVideoTitlesetFinalizer> object_ = com::Create<CVideoTitlesetFinalizer>();
};

// The assertions leave only this function when they fail. The calling test goes on, with the
// failure recorded.
void Finalize(const Disc& disc)
{
    Finalizer finalizer;
    ASSERT_TRUE(finalizer.Initialize(disc.VideoFolder()));
    ASSERT_TRUE(finalizer.ReBuild(disc.VideoFolder()));
    ASSERT_TRUE(finalizer.CorrectMain(disc.VideoFolder()));
}

// Takes the map by value, so the erasing works on a copy and the caller's files stay complete.
std::map<std::string, std::string> VobsOf(std::map<std::string, std::string> files)
{
    std::erase_if(files, [](auto& file) { return !file.first.ends_with(".VOB"); });
    return files;
}

class Finalized : public testing::TestWithParam<DiscPlan> { };

TEST_P(Finalized, DiscPlaysEveryChapterAndEndsInTheMenu)
{
    Disc const disc(GetParam());
    // Taken before the finalizer runs, to show at the end that it left the bytes of the video
    // files alone.
    auto const vobs = VobsOf(disc.Files());

    Finalize(disc);

    std::vector<std::string> expected;
    int title = 0;
    // Titles are numbered through the whole disc, not anew in each set. For {{2}, {1, 3}, {2}}
    // this expects 1.1 1.2, then 2.1, then 3.1 3.2 3.3, then 4.1 4.2, and the menu last.
    for (auto& titles : GetParam().title_sets) {
        for (int chapters : titles)
            std::ranges::copy(Chapters(++title, 1, chapters), std::back_inserter(expected));
    }
    expected.push_back("menu");
    EXPECT_EQ(disc.Play(), expected);
    EXPECT_TRUE(VobsOf(disc.Files()) == vobs);
}

INSTANTIATE_TEST_SUITE_P(Discs, Finalized,
    testing::Values(DiscPlan{.format = "pal", .title_sets = {{3}}, .audio_tracks = 2},
        DiscPlan{.format = "ntsc", .title_sets = {{2}, {1, 3}, {2}}},
        DiscPlan{.format = "pal", .title_sets = {{70}, {1}}}),
    [](auto& plan) { return testing::PrintToString(plan.param); });

// Reads the file afresh at each call, so a test has to call it again after finalizing to see the
// new tables. The file must exist and be readable as a manager, since neither result is checked
// here.
dvd::Manager ManagerOf(const Disc& disc)
{
    return dvd::ReadManager(*base::ReadFile(disc.VideoFolder() / "VIDEO_TS.IFO")).value();
}

TEST(Finalizer, MenuPageStartsATitleAtAChapterAndIsShownAgain)
{
    Disc const disc({.title_sets = {{70}, {1}}, .menu = R"(<pgc entry="title"/><pgc><pre>exit;</pre></pgc>)"});
    // The first page starts title 1 at chapter 50 and asks for page 2 after it.
    auto set = [](uint8_t place, uint8_t value) { return dvd::Command{0x71, 0, 0, place, 0, value, 0, 0}; };
    dvd::Manager manager = ManagerOf(disc);
    manager.menus[0].pgcs[0].before = {set(1, 50), set(12, 2), set(14, 2), {0x30, 2, 0, 0, 0, 1, 0, 0}};
    ASSERT_TRUE(dvd::SaveManager(disc.VideoFolder(), manager, 2));
    Finalize(disc);

    // Title 1 runs through its 70 chapters and title 2 follows. Then the menu's first page starts
    // title 1 again at chapter 50, which adds 21 chapters, and its second page ends the play. That
    // makes 92 entries, without one for the menu.
    auto expected = Chapters(1, 1, 70);
    expected.push_back("2.1");
    std::ranges::copy(Chapters(1, 50, 70), std::back_inserter(expected));
    EXPECT_EQ(disc.Play(), expected);
}

TEST(Finalizer, MenuButtonsNeverStopTheDisc)
{
    Disc const disc({.title_sets = {{3}}});
    Finalize(disc);

    // The root menu breaks off the title after its first chapter. The choices in the loop must
    // leave the normal order untouched, down to the menu at the end.
    EXPECT_THAT(disc.Play(DVD_MENU_Root), ElementsAre("1.1", "menu"));
    for (int choice : {DVD_MENU_Audio, DVD_MENU_Subpicture})
        EXPECT_THAT(disc.Play(choice), ElementsAre("1.1", "1.2", "1.3", "menu"));
}

TEST(Finalizer, AlbumsWithoutPicturesInTheMenuPlayOn)
{
    std::string const menu = R"(<pgc entry="title"><post>if (g15 eq 100) exit; resume;</post></pgc>)";
    Disc const disc({.title_sets = {{2}, {1}}, .menu = menu});
    // Shows the state before: play ends with the first title set and never reaches 2.1. Without
    // this check the test would not prove that finalizing makes the difference.
    EXPECT_THAT(disc.Play(), ElementsAre("1.1", "1.2"));

    Finalize(disc);
    EXPECT_THAT(disc.Play(), ElementsAre("1.1", "1.2", "2.1"));
    // A second run over an already finalized disc must not change what is played.
    Finalize(disc);
    EXPECT_THAT(disc.Play(), ElementsAre("1.1", "1.2", "2.1"));
    EXPECT_THAT(disc.Play(DVD_MENU_Root), ElementsAre("1.1", "1.2", "2.1"));
    // The menu of the title set has to carry the same video attributes as the titles once the
    // finalizer has been through.
    auto const streams = dvd::ReadTitleSet(disc.Files()["VTS_01_0.IFO"]).value().attributes;
    EXPECT_EQ(streams.menu_streams.video, streams.title_streams.video);
}

TEST(Finalizer, EveryMenuLanguageHasTheTitleChainAtTheSameNumber)
{
    Disc const disc({});
    dvd::Manager manager = ManagerOf(disc);
    manager.menus.push_back(manager.menus[0]);
    // Gives the second language more chains than the finalizer would otherwise have to deal with,
    // so the two languages start out with different lengths.
    manager.menus[1].pgcs.resize(70);
    ASSERT_TRUE(dvd::SaveManager(disc.VideoFolder(), manager, 1));
    Finalize(disc);

    manager = ManagerOf(disc);
    // The longer language decides: after its 70 chains the new one takes index 70 in both, which
    // makes 71 each. The shorter language has to be filled up to get there.
    ASSERT_EQ(manager.menus[0].pgcs.size(), 71u);
    ASSERT_EQ(manager.menus[1].pgcs.size(), 71u);
    EXPECT_EQ(manager.menus[0].pgcs[70], manager.menus[1].pgcs[70]);
    EXPECT_EQ(disc.Play(), (std::vector<std::string>{"1.1", "1.2", "menu"}));
}

TEST(Finalizer, StillPicturesAreShownAsLongAsBefore)
{
    Disc const disc({.title_sets = {{3}}});
    std::vector sets = {dvd::ReadTitleSet(disc.Files()["VTS_01_0.IFO"]).value()};
    // A reference into sets, good for preparing the disc only. The tables are read again after
    // finalizing, and the results are taken from sets[0] directly.
    dvd::Pgc& title = sets[0].pgcs[0];
    title.still_seconds = 20;
    title.cells[0].still_seconds = 5;
    title.cells[1].still_seconds = dvd::Cell::kStillForever;
    title.cells[2].still_seconds = 7;
    ASSERT_TRUE(dvd::SaveDisc(disc.VideoFolder(), ManagerOf(disc), sets));
    Finalize(disc);

    sets[0] = dvd::ReadTitleSet(disc.Files()["VTS_01_0.IFO"]).value();
    std::vector<int> stills;
    for (const dvd::Cell& cell : sets[0].pgcs[0].cells)
        stills.push_back(cell.still_seconds);
    // The title's own 20 seconds move to its last cell, 7 + 20 = 27. The cell that stood still
    // forever gets 0, and the first keeps its 5.
    EXPECT_THAT(stills, ElementsAre(5, 0, 27));
}

TEST(Finalizer, IsFoundAfterItOnceCouldNotBe)
{
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizers need files of their own";
#endif
    rlimit files;
    getrlimit(RLIMIT_NOFILE, &files);
    // Only the soft limit drops to 0, so no further file can be opened. The hard limit stays,
    // because a process without privileges could not raise it again afterwards.
    rlimit const none{0, files.rlim_max};
    setrlimit(RLIMIT_NOFILE, &none);
    // This attempt runs while no file can be opened, and its result does not matter. The one after
    // the limit is restored must succeed, so a failed search may not be remembered.
    com::Create<CVideoTitlesetFinalizer>();
    setrlimit(RLIMIT_NOFILE, &files);
    EXPECT_TRUE(com::Create<CVideoTitlesetFinalizer>());
}

TEST(Finalizer, CanBeCalledByName)
{
    auto const object = com::Create<CVideoTitlesetFinalizer>();
    const char16_t* const name = u"initialize";
    DISPID id = 0;
    ASSERT_EQ(object->GetIDsOfNames({}, &name, 1, 0, &id), S_OK);
    EXPECT_EQ(id, 100);
    // Names of parameters are not looked up, only those of methods.
    const char16_t* const parameter = u"Folder";
    EXPECT_EQ(object->GetIDsOfNames({}, &parameter, 1, 0, &id), DISP_E_UNKNOWNNAME);
    // The failed lookup may have written to id, so the number for the calls below is set again.
    id = 100;

    Disc const disc({});
    // Automation passes arguments last to first: the folder, Initialize's first parameter, stands
    // at the end. The chapter count comes as text and has to be converted to a number.
    com::Variant packed[] = {com::Variant::Text("0"), com::Variant::Text(disc.VideoFolder().string())};
    DISPID named = 5;
    // The id of a named argument is supplied but the count of them is 0, so it must be ignored.
    // Further down the same structure is refused once that count becomes 1.
    DISPPARAMS arguments{packed, &named, 2, 0};
    com::Variant result;
    EXPECT_EQ(object->Invoke(id, {}, 0, DISPATCH_METHOD, &arguments, &result, nullptr, nullptr), S_OK);
    EXPECT_EQ(result.vt, VT_BOOL);
    EXPECT_EQ(result.AsBool(), true);

    // The outcome has no place among the arguments.
    VARIANT_BOOL success = VARIANT_FALSE;
    com::Variant with_outcome[] = {com::Variant::BoolByRef(&success), packed[0], packed[1]};
    DISPPARAMS too_many{with_outcome, nullptr, 3, 0};
    EXPECT_EQ(object->Invoke(id, {}, 0, DISPATCH_METHOD, &too_many, nullptr, nullptr, nullptr), DISP_E_BADPARAMCOUNT);

    arguments.cNamedArgs = 1;
    EXPECT_EQ(object->Invoke(id, {}, 0, DISPATCH_METHOD, &arguments, nullptr, nullptr, nullptr), DISP_E_NONAMEDARGS);
    // Missing arguments must give an error code rather than a crash.
    EXPECT_EQ(object->Invoke(id, {}, 0, DISPATCH_METHOD, nullptr, nullptr, nullptr, nullptr), DISP_E_BADVARTYPE);
}

TEST(Finalizer, CallsWorkInTheirOrderOnOneFolder)
{
    Disc const disc({});
    Disc const other({});
    auto const original = disc.Files();
    Finalizer finalizer;

    // Nothing has been initialized yet, so there is no folder that could be rebuilt.
    EXPECT_FALSE(finalizer.ReBuild(disc.VideoFolder()));
    EXPECT_TRUE(finalizer.Initialize(disc.VideoFolder(), 1));
    EXPECT_FALSE(finalizer.ReBuild(disc.VideoFolder())) << "no chapters were recorded";
    EXPECT_TRUE(finalizer.Initialize(disc.VideoFolder()));
    // The folder must be the one that Initialize was given. The refusal does not use up the
    // initialization, as the rebuilding below succeeds without a new one.
    EXPECT_FALSE(finalizer.ReBuild(other.VideoFolder()));
    EXPECT_TRUE(disc.Files() == original && other.Files() == original);

    // The 1 is not VARIANT_TRUE, which is -1, and must not be taken as a wish for a backup.
    EXPECT_TRUE(finalizer.ReBuild(disc.VideoFolder(), 1));
    EXPECT_TRUE(finalizer.CorrectMain(disc.VideoFolder()));
    EXPECT_FALSE(exists(disc.VideoFolder() / "BackUp")) << "none was asked for";
    EXPECT_FALSE(finalizer.ReBuild(disc.VideoFolder())) << "it was rebuilt already";
}

TEST(Finalizer, BackupHoldsTheFilesFromBeforeAnyRebuilding)
{
    Disc const disc({});
    auto const original = disc.Files();
    Finalizer finalizer;
    auto expect_in_backup = [&](std::string name) {
        // The live file must have changed, otherwise finding the original content in the backup
        // would prove nothing.
        EXPECT_NE(disc.Files()[name], original.at(name));
        EXPECT_EQ(base::ReadFile(disc.VideoFolder() / "BackUp" / name), original.at(name));
    };
    // In the second round the files on the disc are already rebuilt ones. The backup of the IFO
    // files must still hold the originals and not the result of the first round.
    for (int round = 0; round < 2; round++) {
        ASSERT_TRUE(finalizer.Initialize(disc.VideoFolder()));
        ASSERT_TRUE(finalizer.ReBuild(disc.VideoFolder(), VARIANT_TRUE));
        ASSERT_TRUE(finalizer.CorrectMain(disc.VideoFolder()));
        expect_in_backup("VIDEO_TS.IFO");
        expect_in_backup("VTS_01_0.IFO");
        if (round == 0) {
            expect_in_backup("VIDEO_TS.BUP");
            expect_in_backup("VTS_01_0.BUP");
        }
    }
}

TEST(Finalizer, FolderThatCannotBeWrittenStaysAsItIs)
{
    Disc const disc({});
    // A plain file of that name keeps the backup folder from being created, so rebuilding with a
    // backup has to fail before it changes the disc.
    base::ReplaceFile(disc.VideoFolder() / "BackUp", "a file in the place of the folder");
    auto const original = disc.Files();
    Finalizer finalizer;
    EXPECT_TRUE(finalizer.Initialize(disc.VideoFolder()));
    EXPECT_FALSE(finalizer.ReBuild(disc.VideoFolder(), VARIANT_TRUE));

    // The main file still fits on the disk, those of the title sets do not.
    signal(SIGXFSZ, SIG_IGN);
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // The limit is exactly the size of the main file. Whatever was already written when a larger
    // file fails has to be put back, as the comparison below demands.
    rlimit const full{original.at("VIDEO_TS.IFO").size(), before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_FALSE(finalizer.ReBuild(disc.VideoFolder()));
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_TRUE(disc.Files() == original);

    // The failures did not use up the initialization, so no new call of Initialize is needed once
    // the limit is lifted.
    EXPECT_TRUE(finalizer.ReBuild(disc.VideoFolder())) << "it can be tried again";
}

TEST(Finalizer, FolderWithoutFilesGetsAMainFileButIsNoDisc)
{
    Disc const disc({});
    auto const empty = disc.VideoFolder() / "empty";
    create_directory(empty);
    Finalizer finalizer;
    EXPECT_FALSE(finalizer.Initialize(empty));
    // The outcome is false although the call does write a main file, as the next check shows.
    EXPECT_FALSE(finalizer.CorrectMain(empty));
    EXPECT_TRUE(exists(empty / "VIDEO_TS.IFO"));
    EXPECT_FALSE(finalizer.CorrectMain(empty / "missing"));
    EXPECT_FALSE(finalizer.CorrectMain(""));
    EXPECT_FALSE(exists(base::Path("VIDEO_TS.IFO"))) << "no folder is not the current one";
}

TEST(Finalizer, RefusesDiscsThatWouldLoseSomething)
{
    using Sets = std::vector<dvd::TitleSet>;
    struct {
        const char* what;
        void (*change)(dvd::Manager&, Sets&);
    } const cases[] = {
        {"no title menu", [](auto& manager, auto&) { manager.menus.clear(); }},
        {"several angles", [](auto&, Sets& sets) { sets[0].pgcs[0].cells[1].linking |= 0x50; }},
        {"chapters out of order", [](auto&, Sets& sets) { std::swap(sets[0].titles[0][0], sets[0].titles[0][1]); }},
        {"a title without chapters", [](auto&, Sets& sets) { sets[0].titles[0].clear(); }},
        {"cells that no chapter reaches",
            [](auto&, Sets& sets) {
                // A copy of the first chain that no entry in titles points to.
                dvd::Pgc hidden = sets[0].pgcs[0];
                hidden.category = 1 << 24;
                sets[0].pgcs.push_back(hidden);
            }},
        {"chapters in another title's chain",
            [](auto&, Sets& sets) {
                sets[0].pgcs.push_back(sets[0].pgcs[0]);
                sets[0].pgcs.back().category = 0x82 << 24;
                // Chains count from 1, so both titles now lie in chain 2. The category above gives
                // that chain to title 2, which leaves title 1 without one of its own.
                sets[0].titles = {{{2, 1}, {2, 2}}, {{2, 1}, {2, 2}}};
            }},
        {"cells that lie nowhere", [](auto&, Sets& sets) { sets[0].title_map.cells.pop_back(); }},
        {"more titles than a chain can tell apart",
            [](auto&, Sets& sets) {
                // Adds titles 2 to 64, each with a copy of the first chain. Title 2 gets the chain
                // at index 1, which is chain number 2, and its number goes into the top byte of
                // the category as 0x82.
                for (uint16_t title = 2; title <= 64; title++) {
                    sets[0].pgcs.push_back(sets[0].pgcs[0]);
                    sets[0].pgcs.back().category = (0x80 | title) << 24;
                    sets[0].titles.push_back({{title, 1}});
                }
            }},
    };

    Disc const disc({});
    auto const manager = ManagerOf(disc);
    Sets const sets = {dvd::ReadTitleSet(disc.Files()["VTS_01_0.IFO"]).value()};
    for (auto& [what, change] : cases) {
        SCOPED_TRACE(what);
        // Each case changes fresh copies, so the changes of one do not carry over to the next.
        auto changed_manager = manager;
        auto changed_sets = sets;
        change(changed_manager, changed_sets);
        ASSERT_TRUE(dvd::SaveDisc(disc.VideoFolder(), changed_manager, changed_sets));
        auto const before = disc.Files();

        Finalizer finalizer;
        // Initialize accepts these discs; it is the rebuilding that has to refuse them, before it
        // touches a file.
        EXPECT_TRUE(finalizer.Initialize(disc.VideoFolder()));
        EXPECT_FALSE(finalizer.ReBuild(disc.VideoFolder(), VARIANT_TRUE));
        EXPECT_TRUE(disc.Files() == before);
    }
}

TEST(Finalizer, DamagedFilesAreRefusedAndStayAsTheyAre)
{
    Disc const disc({});
    std::string const copy = disc.Files()["VIDEO_TS.BUP"];
    // CorrectMain can work from this copy, as the end of the test shows. It has to go first so
    // that a damaged main file is really refused.
    remove(disc.VideoFolder() / "VIDEO_TS.BUP");
    for (std::string name : {"VIDEO_TS.IFO", "VTS_01_0.IFO"}) {
        std::string const whole = disc.Files()[name];
        // An empty file, two that break off early, and one of full length and more whose content
        // is shifted by 12 bytes behind a correct beginning.
        for (std::string damaged : {""s, whole.substr(0, 100), whole.substr(0, 2048), whole.substr(0, 12) + whole}) {
            base::ReplaceFile(disc.VideoFolder() / name, damaged);
            auto const before = disc.Files();
            Finalizer finalizer;
            EXPECT_FALSE(finalizer.Initialize(disc.VideoFolder()));
            EXPECT_FALSE(finalizer.CorrectMain(disc.VideoFolder()));
            EXPECT_TRUE(disc.Files() == before);
        }
        // Makes the file whole again, so that the next round has a single damaged file.
        base::ReplaceFile(disc.VideoFolder() / name, whole);
    }

    base::ReplaceFile(disc.VideoFolder() / "VIDEO_TS.BUP", copy);
    base::ReplaceFile(disc.VideoFolder() / "VIDEO_TS.IFO", "");
    EXPECT_TRUE(Finalizer().CorrectMain(disc.VideoFolder())) << "the copy is whole";
    EXPECT_THAT(disc.Play(), ElementsAre("1.1", "1.2"));

    // The set's video now begins with part 2, and the gap must be noticed by Initialize already.
    rename(disc.VideoFolder() / "VTS_01_1.VOB", disc.VideoFolder() / "VTS_01_2.VOB");
    EXPECT_FALSE(Finalizer().Initialize(disc.VideoFolder())) << "a part is missing";
}

}
