/*
 * Tests the animated lists of transitions, texts and sounds on a form whose clock is advanced by
 * hand. One fixture template serves each kind of list and gives it a red and a blue picture, so
 * that icon pixels tell what is drawn and whether it moves. Tests fill a list, point at an item,
 * let time pass and compare pixels, or change the list and compare captions with the data behind
 * them. The closing test does without the fixture, because it destroys its list in the middle of
 * events.
 */
#include "pictoreel/storyboard/lists/audio_effects_list.h"
#include "pictoreel/storyboard/lists/text_list.h"
#include "pictoreel/storyboard/lists/transitions_list.h"
#include "tests/support/window_test.h"

namespace pictoreel {
namespace {

constexpr int kSide = 40;

template <class List>
class Desk : public WindowTest {
protected:
    Desk()
    {
        form->SetBounds(0, 0, 400, 300);
        // Red becomes picture 0 and blue picture 1; the tests look for them as 0xFFFF0000 and
        // 0xFF0000FF.
        for (TColor color : {clRed, clBlue}) {
            TBitmap picture(kSide, kSide);
            TCanvas(picture).FillRect(picture.Area(), color);
            images->Add(picture);
        }
        list->LargeImages = images;
        form->Show();
    }

    TPoint Middle(int index) { return list->Items[index]->DisplayRect(drIcon).Centre(); }
    // Copies the icon's pixels row by row into a list of its own, so that states from different
    // moments can be compared. Item coordinates serve for the form as well, since the list starts
    // at its corner.
    std::vector<uint32_t> Shown(int index)
    {
        TRect const icon = list->Items[index]->DisplayRect(drIcon);
        const TBitmap& picture = form->Compose();
        std::vector<uint32_t> pixels;
        for (int y = icon.top; y < icon.bottom; y++)
            pixels.insert(pixels.end(), picture.Row(y) + icon.left, picture.Row(y) + icon.right);
        return pixels;
    }

    // The item under the pointer plays and no other; it is at rest again when the pointer has gone.
    void CheckPlaying(int first, int second)
    {
        auto const still_first = Shown(first), still_second = Shown(second);
        person.MoveTo({list, Middle(first)});
        Clock::Main().Advance(180);
        EXPECT_NE(Shown(first), still_first);
        EXPECT_EQ(Shown(second), still_second);
        person.MoveTo({list, Middle(second)});
        Clock::Main().Advance(180);
        EXPECT_EQ(Shown(first), still_first);
        EXPECT_NE(Shown(second), still_second);
        list->Items.Delete(second);
        // Time goes on after the item under the pointer was deleted, so an animation that still
        // held on to it would be caught here.
        Clock::Main().Advance(180);
        person.MoveTo(TPoint{390, 290});
        Clock::Main().Advance(180);
        EXPECT_EQ(Shown(first), still_first);
    }

    List* const list = Add<List>({0, 0, 400, 300});
    TImageList* const images = new TImageList(form, kSide, kSide);
};

using Plain = Desk<TDynamicListView>;

TEST_F(Plain, TakesThePointer)
{
    list->Items.Add();
    person.MoveTo({list, Middle(0)});
    Clock::Main().Advance(180);
    // The plain list has no effect to play, and the place under the pointer is expected to be
    // opaque white throughout.
    EXPECT_THAT(Shown(0), testing::Each(0xFFFFFFFF));
}

using Transitions = Desk<TVideoComposeListView>;

TEST_F(Transitions, AreThoseOfTheServer)
{
    int total = 0;
    for (int category = 0; category < list->GetCategoriesCount(); category++) {
        list->Fill(category);
        ASSERT_EQ(list->Items.Count(), list->GetEffectsCount(category));
        EXPECT_FALSE(list->GetCategoryName(category).empty());
        EXPECT_EQ(*list->Items[0]->Caption, list->GetEffectName(category, 0));
        total += list->Items.Count();
    }
    // A negative category means all of them in a row, so the count must equal the sum gathered
    // above. The first item comes selected and focused.
    list->Fill(-5);
    EXPECT_EQ(list->Items.Count(), total);
    EXPECT_TRUE(list->Items[0]->Selected() && list->Items[0]->Focused());
    EXPECT_EQ(list->GetEffectID(-1, 0), 1) << "the crossfade of new slides";
    // The last valid index is total - 1; one further gives 0, the same number that stands for no
    // effect in the test below.
    EXPECT_EQ(list->GetEffectID(-1, total), 0);
}

TEST_F(Transitions, PlayUnderThePointer)
{
    list->Fill(-1);
    CheckPlaying(0, 1);
}

TEST_F(Transitions, WithoutAnEffectTheFirstPictureShows)
{
    static_cast<TVideoComposeListItem*>(list->Items.Add())->EffectID = 0;
    EXPECT_THAT(Shown(0), testing::Each(0xFFFF0000));
}

using Texts = Desk<TTextListView>;

TEST_F(Texts, PlayUnderThePointer)
{
    TextListView::TextPreset preset{"Title", {}};
    preset.Settings.brush.texture_path = "a\" & <b>"; // no harm to the others
    for (int i = 0; i < 3; i++)
        list->AddPreset(-1, preset);
    // The icon is based on the red picture, so one pixel of another colour is enough to show that
    // something was drawn on it.
    EXPECT_THAT(Shown(0), testing::Contains(testing::Ne(0xFFFF0000))) << "letters";
    CheckPlaying(0, 1);
}

TEST_F(Texts, ListAndPresetsChangeTogether)
{
    EXPECT_FALSE(list->Load());
    // With no category there yet, the first preset creates one, called Untitled and open to
    // changes. Category 1 does not exist, so adding to it is refused.
    for (auto* name : {"a", "b", "c"})
        EXPECT_TRUE(list->AddPreset(-1, {name, {}}));
    EXPECT_FALSE(list->AddPreset(1, {"x", {}}));
    EXPECT_EQ(list->GetCategoryName(0), "Untitled");
    EXPECT_TRUE(list->IsCustomCategory(0));

    auto const names = [&] {
        std::string names;
        for (int i = 0; i < list->Items.Count(); i++)
            names += *list->Items[i]->Caption;
        return names;
    };
    // Runs once with all categories shown and once with the single one, and the changes must reach
    // the visible list both times. Each round goes from abc over ac and ab back to abc, so the
    // second starts like the first.
    for (int shown : {-5, 0}) {
        list->Fill(shown);
        EXPECT_EQ(names(), "abc");
        EXPECT_TRUE(list->DeletePreset(-1, 1));
        EXPECT_FALSE(list->DeletePreset(-1, 2));
        EXPECT_EQ(names(), "ac");
        EXPECT_TRUE(list->RenamePreset(0, 1, "b"));
        EXPECT_FALSE(list->RenamePreset(0, 0, ""));
        EXPECT_TRUE(list->AddPreset(0, {"c", {}}));
        EXPECT_EQ(names(), "abc");
        EXPECT_TRUE(list->Items[2]->Selected());
    }
    // This item belongs to the list alone and not to the presets. A new preset is put behind the
    // other presets and before it, which gives abcxd, and the count of effects stays 3 once x is
    // gone.
    list->AddItem({"d", {}});
    list->AddPreset(0, {"x", {}});
    EXPECT_EQ(names(), "abcxd");
    list->DeletePreset(0, 3);
    EXPECT_EQ(names(), "abcd");
    EXPECT_EQ(list->GetEffectsCount(-1), 3);
    EXPECT_EQ(list->GetEffectsCount(1), -1);
}

TEST_F(Texts, AreRenamedWhereTheyStand)
{
    for (auto* name : {"a", "b"})
        list->AddPreset(-1, {name, {}});
    TPoint const name = list->Items[1]->DisplayRect(drLabel).Centre();
    Person::Spot const caption{list, name}, picture{list, Middle(1)};
    person.Click(picture);
    person.Click(picture);
    // Editing starts only when the double click time has passed after a click, so each try
    // advances the clock before it looks.
    Clock::Main().Advance(kDoubleClickTime);
    EXPECT_FALSE(list->IsEditing());
    // Clicks on the picture do not start editing, nor does a double click on the caption, because
    // the second click calls off what the first began.
    person.DoubleClick(caption);
    Clock::Main().Advance(kDoubleClickTime);
    EXPECT_FALSE(list->IsEditing());
    person.Click(caption);
    person.Key(VK_LEFT);
    Clock::Main().Advance(kDoubleClickTime);
    EXPECT_FALSE(list->IsEditing()) << "a key has moved on";
    person.Click(caption);
    person.Click(caption);
    form->SetActiveControl(nullptr);
    Clock::Main().Advance(kDoubleClickTime);
    EXPECT_FALSE(list->IsEditing()) << "the focus has";
    list->SetFocus();
    person.Click(caption);
    Clock::Main().Advance(kDoubleClickTime);
    EXPECT_TRUE(list->IsEditing());
    person.Type("Title");
    person.Key(VK_RETURN);
    EXPECT_EQ(*list->Items[1]->Caption, "Title");
    // The new name must reach the preset as well as the caption, or it would be lost when the list
    // is filled again.
    EXPECT_EQ(list->GetEffectName(0, 1), "Title");

    EXPECT_TRUE(list->Focused());
    auto const type = [&](const char* typed, TKey last) {
        // This key is F2, which starts editing without the mouse or any wait.
        person.Key(VK_F1 + 1);
        EXPECT_TRUE(list->IsEditing());
        person.Type(typed);
        // Typing nothing would leave the old name standing, so Delete clears it first.
        if (!*typed)
            person.Key(VK_DELETE);
        person.Key(last);
        EXPECT_FALSE(list->IsEditing());
        // Both names are joined, so that TitleTitle or yy also proves that preset and caption
        // agree.
        return list->GetEffectName(0, 1) + *list->Items[1]->Caption;
    };
    EXPECT_EQ(type("x", VK_ESCAPE), "TitleTitle");
    EXPECT_EQ(type("", VK_RETURN), "TitleTitle") << "it needs a name";
    EXPECT_EQ(type("y", VK_RETURN), "yy");
    person.Key(VK_F1 + 1);
    list->OnEditEnd = [&](auto...) { list->Items.Clear(); };
    // Deleting the preset ends the editing of its item, and that event empties the list in the
    // middle of the deletion. Only preset a remains, and no item.
    list->DeletePreset(0, 1);
    EXPECT_FALSE(list->IsEditing());
    EXPECT_EQ(list->Items.Count(), 0);
    EXPECT_EQ(list->GetEffectName(0, 0), "a");
}

using Sounds = Desk<TAudioEffectListView>;

TEST_F(Sounds, AreCountedByCategoryOrInARow)
{
    struct {
        // With category -1 the index runs through all 17 sounds, so 17 is the first one outside.
        // Whatever lies outside gives -1 and an empty name.
        int category, index, id;
        const char* name;
    } const cases[] = {{-1, 7, 902, "Flanger"}, {-1, 17, -1, ""}, {4, 1, 910, "Noise remover"}, {4, 2, -1, ""},
        {5, 0, -1, ""}, {0, -1, -1, ""}};
    for (auto const& c : cases) {
        EXPECT_EQ(list->GetEffectID(c.category, c.index), c.id);
        EXPECT_EQ(list->GetEffectName(c.category, c.index), c.name);
    }
    EXPECT_EQ(list->GetEffectsCount(-1), 17);
    list->EffectsTypes = {aetInvert, aetFilters};
    EXPECT_EQ(list->GetCategoriesCount(), 2);
    // Categories are numbered among the chosen types only: 901, which was the first of category 4,
    // is now the first of category 1.
    EXPECT_EQ(list->GetEffectID(1, 0), 901);
}

TEST_F(Sounds, HaveThePictureOfTheirId)
{
    list->Fill(4);
    // The picture follows the id and not the place: this is item 0, yet it shows the blue picture
    // 1.
    EXPECT_THAT(Shown(0), testing::Each(0xFF0000FF)) << "901 has the second one";
}

TEST(ListDeletion, IsSafeInEveryEvent)
{
    // There is no window fixture here, so the test has to set up the host itself.
    HeadlessHost::Install();
    enum Victim { Items, List, Victims };
    // Plays one fixed scene with a new form and returns how many events it raised. The event with
    // the given number, counted from 0, strikes the victim; -1 matches none.
    auto const use = [](int victim, int fatal_event) {
        auto* const form = new TForm(nullptr);
        form->SetBounds(0, 0, 300, 200);
        // The reference becomes empty when the list is destroyed, which strike relies on before it
        // touches the list.
        Ref<TVideoComposeListView> const list = new TVideoComposeListView(form);
        list->SetParent(form);
        list->SetBounds(0, 0, 300, 200);
        int events = 0;
        auto const strike = [&](auto&&...) {
            if (events++ != fatal_event || !list)
                return;
            if (victim == Items)
                list->Items.Clear();
            else
                delete static_cast<TVideoComposeListView*>(list);
        };
        list->OnSelect = strike;
        list->OnCustomDrawItem = strike;
        list->OnMouseDown = strike;
        list->OnMouseMove = strike;
        list->Fill(-1);
        form->Show();
        Application().ProcessMessages();
        Person person;
        person.Click(TPoint{130, 30});
        Clock::Main().Advance(30);
        person.Key(VK_DOWN);
        // Takes the list along if it is still there, so each scene ends without leftovers for the
        // next.
        delete form;
        FreeDeletedComponents();
        return events;
    };
    // An undisturbed scene counts the events first. The loops then repeat it for each of them,
    // once emptying the list and once deleting it. There are no expectations: getting through is
    // the result.
    int const events = use(Victims, -1);
    for (int victim = 0; victim < Victims; victim++)
        for (int event = 0; event < events; event++)
            use(victim, event);
}

}
}
