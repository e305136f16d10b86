/*
 * Checks skins from the file to the control. KvzSkinFile turns records into bytes and back,
 * TKVZSkinContainer loads them from a path and hands out elements by name, and a Skinned control
 * looks up its element in the container and is told when that changes. The tests share the skin
 * made by FullSkin, and Bar counts the notices and paints that reach it. The later tests change
 * the container while controls hang on it, and let handlers delete controls or throw.
 */
#include "disctorch/kvz/skin/skinned.h"
#include "platform/base/files.h"
#include "platform/ui/control/application.h"
#include "tests/support/drawn.h"

#include <gmock/gmock.h>

namespace disctorch {
namespace {

KvzSkinRecord Colored(const std::string& name, TColor color)
{
    KvzSkinRecord record;
    record.name = name;
    record.colors = {color, clBtnFace};
    return record;
}

// Holds a case for each kind of lookup: links whose first name, second name or neither exists,
// pictures of different sizes, two records with one name, and a name with a postfix. The 7 is the
// product that SetProductID is compared with.
KvzSkinFile FullSkin()
{
    KvzSkinRecord box = Colored("TBox", clRed);
    box.links = {{"TBar", ""}, {"none", "TBox"}, {"none", "none"}};
    box.data = {3, -1};
    box.fonts = {TFont{.name = "Arial", .height = -20, .style = {fsBold, fsUnderline}, .color = clBlue}};
    box.SetPictures(std::vector{Filled({3, 2}, clBlue), Filled({1, 4}, clWhite), TBitmap(2, 2)}, false);
    return {1, 7, {box, Colored("TBar", clWhite), Colored("TBar", clBlack), Colored("TBar_Top", clBlue)}};
}

// What it has changes its colour; it counts how often that happened, and how often it was painted.
class Bar : public Skinned<TCustomControl> {
public:
    using Skinned::Skinned;
    int changes = 0;
    int paints = 0;
    // Gives clNone while no element is found, so the tests can tell a missing skin from a colour.
    TColor Shown() const { return Element() ? Element()->GetColor(0) : clNone; }

protected:
    std::string ElementName() const override { return "TBar"; }
    void SkinChanged() override { changes++; }
    void Paint() override { paints++; }
};

class Skin : public testing::Test {
protected:
    std::string Store(const std::string& name, const std::string& content) const
    {
        std::string const path = folder.Location() / name;
        EXPECT_TRUE(base::ReplaceFile(path, content));
        return path;
    }

    base::TempFolder folder;
    // Store needs the folder, so this must stay declared after it.
    std::string const full = Store("full", FullSkin().Write());
    TKVZSkinContainer container{nullptr};
};

TEST_F(Skin, ComesBackAsItWasStored)
{
    std::string const file = FullSkin().Write();
    EXPECT_EQ(KvzSkinFile::Read(file)->Write(), file);

    container.SetPath(full);
    const TKVZSkinElement& box = *container.FindSkinElement("TBox");
    EXPECT_EQ(box.GetColor(1), clBtnFace);
    // The record has two colours, and an index past them gives fuchsia. Other lookups out of range
    // answer with kNoData or null.
    EXPECT_EQ(box.GetColor(2), clFuchsia);
    EXPECT_EQ(box.GetData(1), -1);
    EXPECT_EQ(box.GetData(-1), TKVZSkinElement::kNoData);
    EXPECT_EQ(*box.GetFont(0), FullSkin().records[0].fonts[0]);
    EXPECT_EQ(box.GetFont(1), nullptr);
    ASSERT_EQ(box.GetPictures().Count(), 3);
    EXPECT_EQ(box.GetPictures()[0], Filled({3, 2}, clBlue));
    EXPECT_EQ(box.GetPictures()[2], TBitmap(2, 2));
    // Of two with one name the first counts; an element may link to itself.
    EXPECT_EQ(box.GetLink(0)->GetColor(0), clWhite);
    // The first name of this link is not in the skin, so the second one is taken.
    EXPECT_EQ(box.GetLink(1), &box);
    EXPECT_EQ(box.GetLink(2), nullptr);
}

TEST_F(Skin, SoftPicturesComeBackThroughTheirMasks)
{
    TBitmap soft(2, 1);
    soft.Row(0)[0] = 0x80402000;
    KvzSkinRecord record;
    record.SetPictures(std::vector{soft, KvzSkinRecord::MaskOf(soft)}, true);
    uint32_t const pixel = SkinPictures(record.bitmap, record.places, true).Pieces(0, 1, 1)[0].Pixel(0, 0);
    // The alpha must come back exactly through the mask, while the colour channels may be off by
    // one from rounding.
    EXPECT_EQ(pixel >> 24, 0x80u);
    EXPECT_NEAR(pixel >> 16 & 255, 0x40, 1);
    EXPECT_NEAR(pixel >> 8 & 255, 0x20, 1);
}

TEST_F(Skin, ARecordThatIsTooLargeKeepsNoOtherOut)
{
    auto const pictures = [](const std::string& name, int count) {
        KvzSkinRecord record;
        record.name = name;
        record.bitmap = TBitmap(500, 500);
        // Each place covers the whole bitmap of 250,000 pixels, so 1000 of them would cut out 250
        // million and 100 only 25 million. The bitmaps are equal, so it is the number of places
        // that gets the first record dropped, and the two after it must still be read.
        record.places.assign(count, record.bitmap.Area());
        return record;
    };
    KvzSkinFile const skin{.records = {pictures("monstrous", 1000), pictures("large", 100), Colored("TBar", clRed)}};
    auto const records = KvzSkinFile::Read(skin.Write())->records;
    ASSERT_EQ(records.size(), 2u);
    EXPECT_EQ(records[0].name, "large");
}

TEST_F(Skin, FilesThatAreNoneAreRefused)
{
    std::string const file = FullSkin().Write();
    std::string lower = file;
    lower[1] = 'k';
    for (const auto& content : {std::string(), file.substr(0, 263), lower}) {
        // A good skin goes in first each time, so that the refused file has to clear the old
        // elements as well.
        container.SetPath(full);
        EXPECT_TRUE(container.GetValid());
        container.SetPath(Store("other", content));
        EXPECT_FALSE(container.GetValid());
        EXPECT_EQ(container.FindSkinElement("TBox"), nullptr);
    }
    container.SetPath(full);
    // The new product is checked against the skin already loaded; the path is not set again.
    container.SetProductID(6);
    EXPECT_FALSE(container.GetValid());
    container.SetProductID(7);
    EXPECT_TRUE(container.GetValid());
}

TEST_F(Skin, ControlsFollowTheirContainer)
{
    Bar bar(nullptr);
    bar.SetSkinPostfix("_Top");
    bar.SetSkinContainer(&container);
    EXPECT_EQ(bar.Shown(), clNone);
    int const before = bar.changes;
    container.SetPath(full);
    // The same path again is no change, so the bar is told once for both calls.
    container.SetPath(full);
    EXPECT_EQ(bar.changes, before + 1);
    EXPECT_EQ(bar.Shown(), clBlue);
    // There is no TBar_Bottom, so the bar falls back to the plain TBar, the white one that comes
    // first.
    bar.SetSkinPostfix("_Bottom");
    EXPECT_EQ(bar.Shown(), clWhite);

    {
        TKVZSkinContainer other(nullptr);
        other.SetPath(full);
        bar.SetSkinContainer(&other);
        // The bar has moved to the other container, so emptying its former one must not reach it.
        container.SetPath("");
        EXPECT_EQ(bar.Shown(), clWhite);
    }
    // The four are the first skin, the new postfix, the move to the other container and the end of
    // that container.
    EXPECT_EQ(bar.changes, before + 4); // told when its container went
    EXPECT_EQ(bar.Shown(), clNone);
}

// A handler may delete controls that are still to be told.
TEST_F(Skin, ARefreshTellsItsProgress)
{
    std::unique_ptr<Bar> bars[] = {std::make_unique<Bar>(nullptr), std::make_unique<Bar>(nullptr)};
    for (auto& bar : bars)
        bar->SetSkinContainer(&container);
    std::vector<std::pair<int, int>> progress;
    container.OnRefreshItem = [&](TComponent*, int done, int all) {
        progress.emplace_back(done, all);
        // The first call deletes a bar in the middle of the round. The total of that round stays 2
        // and its second step is still reported; the next Refresh counts one bar only.
        bars[1].reset();
    };
    container.SetPath(full);
    container.Refresh();
    EXPECT_THAT(progress, testing::ElementsAre(std::pair(1, 2), std::pair(2, 2), std::pair(1, 1)));
}

TEST_F(Skin, AnotherThemeIsNoRefresh)
{
    ZERIVozezAdaruri theme(nullptr);
    Bar bar(nullptr);
    bar.SetSkinContainer(&container);
    container.SetPath(full);
    bar.Update();
    int const changes = bar.changes;
    container.SetUseTheme(true);
    bar.Update();
    container.SetThemeManager(&theme);
    bar.Update();
    // A theme only asks for new painting: there is one paint for each of the three Update calls,
    // but SkinChanged must not run again.
    EXPECT_EQ(bar.changes, changes);
    EXPECT_EQ(bar.paints, 3);
}

TEST_F(Skin, ReachesEveryControlWhateverHandlersThrow)
{
    Bar first(nullptr), second(nullptr);
    first.SetSkinContainer(&container);
    second.SetSkinContainer(&container);
    int errors = 0;
    Application().OnException = [&](const std::exception&) { errors++; };
    container.OnStartRefreshSkin = [](TComponent*) { throw std::runtime_error("start"); };
    container.OnRefreshItem = [](TComponent*, int, int) { throw std::runtime_error("item"); };
    container.SetPath(full);
    // The application outlives this test, and the handler refers to the local errors.
    Application().OnException = nullptr;
    EXPECT_EQ(second.Shown(), clWhite);
    // One from the start and one for each of the two bars: a throwing handler is reported and the
    // round goes on.
    EXPECT_EQ(errors, 3);
}

}
}
