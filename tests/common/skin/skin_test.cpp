/*
 * Puts the suite's stored skin on windows and compares the composed pictures. Window holds
 * controls in several states and passes one skin to its frame and to each control it added with a
 * section name. The fixture's skin outlives the windows, which are local to the tests. They check
 * that the expected records exist, that the shadow keeps off its form, that no old pixel stays
 * after a change, and that windows survive damaged skins.
 */
#include "common/controls/form_shadow.h"
#include "common/controls/skin_records.h"
#include "common/skin/suite_skin.h"
#include "platform/ui/host/headless/headless.h"
#include "platform/ui/pack/controls/skin_check_box.h"
#include "platform/ui/pack/controls/skin_combo_box.h"
#include "platform/ui/pack/controls/skin_display.h"
#include "platform/ui/pack/controls/skin_edit.h"
#include "platform/ui/pack/controls/skin_form.h"
#include "platform/ui/pack/controls/skin_up_down.h"
#include "platform/ui/pack/skin_file.h"

#include <gmock/gmock.h>
#include <random>

namespace common {
namespace {

// A window with one of each control.
class Window : public TForm {
public:
    Window() : TForm(nullptr)
    {
        SetBounds(100, 100, 500, 300);
        Add<TspSkinPanel>("panel", {10, 10, 100, 40});
        Add<TspSkinButton>("button", {110, 10, 200, 35})->Caption = "Button";
        Add<TspSkinButton>("mainbutton", {210, 10, 300, 35})->SetEnabled(false);
        Add<TspSkinCheckBox>("checkbox", {310, 10, 400, 28})->SetChecked(true);
        Add<TspSkinScrollBar>("hscrollbar", {10, 50, 100, 67})->PageSize = 20;
        Add<TspSkinGauge>("gauge", {110, 50, 200, 62})->Value = 40;
        Add<TspSkinLabel>("stdlabel", {210, 50, 300, 65})->Caption = "Label";
        Add<TspSkinBevel>("bevel", {310, 50, 400, 65});
        Add<TspSkinEdit>("edit", {10, 80, 100, 101})->SetText("Text");
        Add<TspSkinMaskEdit>("KVZMaskSpin", {110, 80, 200, 101});
        Add<TspSkinUpDown>("vupdown", {210, 80, 227, 100});
        auto* const box = Add<TspSkinComboBox>("combobox", {310, 80, 400, 103});
        auto* const list = Add<TspSkinListView>("listview", {10, 120, 200, 200});
        list->ViewStyle = vsReport;
        for (const char* text : {"one", "two", "three", "four", "five", "six"}) {
            list->Items.Add()->Caption = text;
            box->Items.Add(text);
        }
        list->Items[1]->SetSelected(true);
        box->ItemIndex = 2;

        // A control that gets no skin. Its selection is drawn without the focus too, so the
        // picture does not depend on where the focus is.
        auto* const plain = new TEdit(this);
        plain->SetParent(this);
        plain->SetBounds({210, 120, 300, 142});
        plain->HideSelection = false;
        plain->SetText("Selected");
        plain->SelectAll();
    }
    void PutOn(TspSkinData* skin)
    {
        frame_->SetSkinData(skin);
        for (auto& put_on : put_on_)
            put_on(skin);
    }

private:
    template <class Control>
    Control* Add(const char* section, const TRect& place)
    {
        auto* const control = new Control(this);
        control->SetParent(this);
        control->SetBounds(place);
        control->SetSkinDataName(section);
        put_on_.push_back([=](TspSkinData* skin) { control->SetSkinData(skin); });
        return control;
    }

    TspDynamicSkinForm* const frame_ = new TspDynamicSkinForm(this);
    // Add() fills it while the window is constructed, and PutOn() runs it, with null to take the
    // skin off.
    std::vector<std::function<void(TspSkinData*)>> put_on_;
};

class SuiteSkin : public testing::Test {
protected:
    HeadlessHost& host = HeadlessHost::Install();
    TspSkinData skin{nullptr};
};

template <class Record>
void Expect(const TspSkinData& skin, std::initializer_list<const char*> names)
{
    for (const char* name : names) {
        auto* const record = skin.Find<Record>(name);
        // A failed ASSERT leaves only this helper: the rest of its names is skipped, but the test
        // goes on with the next call.
        ASSERT_TRUE(record) << name;
        // Records of other classes need only exist. One of this class that has a client area must
        // also have a valid piece.
        auto* const custom = dynamic_cast<const TspDataSkinCustomControl*>(record);
        EXPECT_TRUE(!custom || custom->ClRect->Empty() || custom->Piece().Valid()) << name;
    }
}

TEST_F(SuiteSkin, HasASectionForEachControl)
{
    ASSERT_TRUE(skin.Load(StoredSuiteSkin()));
    // Loading and saving must lose nothing, down to the byte.
    EXPECT_EQ(skin.Save(), StoredSuiteSkin());
    Expect<TspDataSkinButtonControl>(skin, {"button", "mainbutton", "timeline_button", "resizebutton", "hint"});
    Expect<TspDataSkinScrollBarControl>(skin, {"vscrollbar", "hscrollbar"});
    Expect<TKIVTimelineSkinData>(skin, {"KIVTimeline"});
    Expect<TKIVScaleSliderSkinData3>(skin, {"KIVScaleSlider3"});
    Expect<TKIVSelectionSkinData>(skin, {"KIVSelection", "KIVAudioSelection"});
    Expect<TKIVLineSkinData>(skin, {"KIVLine"});
    Expect<TKIVGroupLineSkinData>(skin, {"KIVGroupLine"});
    Expect<TKVZMultyTrimSkinData>(skin, {"KVZMultyTrim"});
    Expect<TKVZStoryBoardSkinData>(skin, {"StoryBoard"});
    Expect<TKVZThumbnailBrowserData>(skin, {"KVZThumbnailItems"});
    Expect<TKVZDiskInfoSkinData>(skin, {"KVZDiscInfo"});
    Expect<TKVZDiskInfoViewSkinData>(skin, {"KVZDiskInfoView"});
    Expect<TKVZBoundlessSliderSkinData>(skin, {"KVZBoundlessSlider", "KVZProgressBar"});
    Expect<TKVZFormShadowSkinData>(skin, {"FormShadow", "FormNoShadow"});
    Expect<TKVZMaskSpinSkinData>(skin, {"KVZMaskSpin", "rb_maskSpin"});
}

// It may be drawn in front.
TEST_F(SuiteSkin, AShadowCoversNothingOfItsForm)
{
    ASSERT_TRUE(skin.Load(StoredSuiteSkin()));
    for (int size : {30, 31, 200}) {
        TForm form(nullptr);
        form.SetBounds(100, 100, size, size);
        TspDynamicSkinForm frame(&form);
        frame.SetSkinData(&skin);
        TKVZFormShadow shadow(&form);
        shadow.SetSkinData(&skin);
        form.Show();
        const TBitmap& window = form.Compose();
        const TBitmap& around = shadow.Compose();
        // Where the form's corner lies in the shadow's window; added to a pixel of the form, it
        // gives the one of the shadow at the same spot.
        TPoint const place = form.WindowBounds().TopLeft() - shadow.Bounds().TopLeft();
        // Counts the pixels where the form is opaque and the shadow is not fully clear. Under
        // pixels that the form leaves see-through, a shadow is allowed.
        int covered = 0;
        for (int y = 0; y < window.Height(); y++)
            for (int x = 0; x < window.Width(); x++)
                covered += window.Pixel(x, y) >> 24 == 255 && around.Pixel(x + place.x, y + place.y) >> 24 != 0;
        EXPECT_EQ(covered, 0) << size;
        // There must be some shadow just above the middle of the top edge, or an empty one would
        // pass.
        EXPECT_GT(around.Pixel(place.x + size / 2, place.y - 1) >> 24, 0u);
    }
}

TEST_F(SuiteSkin, LeavesNoOldPixelWhenItIsPutOnChangedAndTakenOff)
{
    Window living;
    living.Show();
    TBitmap const plain = living.Compose();
    auto const expect_like_new = [&](const char* step) {
        TBitmap const seen = living.Compose();
        Window fresh;
        fresh.PutOn(&skin);
        fresh.Show();
        EXPECT_TRUE(seen == fresh.Compose()) << step;
        fresh.Hide();
        // The new window was shown last and may have taken the activation, so the old one gets it
        // back before the next comparison.
        living.Activate();
    };
    // The skin is still empty here, so the window has to follow when Load() fills it.
    living.PutOn(&skin);
    skin.Load(StoredSuiteSkin());
    EXPECT_FALSE(living.Compose() == plain);
    expect_like_new("put on");

    TCanvas(skin.Pictures[0]).Invert(skin.Pictures[0].Area());
    // The picture was painted over directly, so the windows are told of it by hand.
    skin.OnChange();
    expect_like_new("changed");

    skin.Clear();
    EXPECT_TRUE(living.Compose() == plain);
    skin.Load(StoredSuiteSkin());
    living.PutOn(nullptr);
    EXPECT_TRUE(living.Compose() == plain);
}

// Damages numbers, words and bytes of the suite's skin, and sees whether windows survive it. For a longer search:
// test_common_skin --gtest_filter=*Hostile* --gtest_shuffle --gtest_repeat=1000
TEST_F(SuiteSkin, HostileOnesDoNoHarm)
{
    // With shuffling on, Google Test picks a new seed for each repetition, and --gtest_random_seed
    // brings a failed one back.
    std::mt19937 random(testing::UnitTest::GetInstance()->random_seed());
    auto const below = [&](size_t end) { return std::uniform_int_distribution<size_t>(0, end - 1)(random); };
    // Among them are the limits of int, an empty field and a comma that shifts the fields behind
    // it.
    constexpr std::string_view kNumbers[] = {"0", "-1", "1", "7", "255", "4000", "2147483647", "-2147483648", "", ","};
    std::string_view const stored = StoredSuiteSkin();
    size_t const text_end = stored.find('\0');

    Window window;
    window.PutOn(&skin);
    window.Show();
    for (int round = 0; round < 30; round++) {
        // The old sum is cut off and Sealed() makes a new one, so that the damage gets to the
        // reader instead of being refused for a wrong sum.
        std::string content(stored.substr(0, stored.size() - SkinFile::kSumLength));
        for (size_t changes = 1 + below(60); changes > 0; changes--) {
            size_t const place = below(text_end);
            // Finds the next digit from the place on. When the text has none left, the result is
            // npos or lies behind the text, and no number is replaced. One change in 20 flips a
            // bit anywhere instead, also behind the text. A replacement takes 1 to 3 characters,
            // so it can swallow a comma or a line end as well.
            size_t const number = content.find_first_of("0123456789", place);
            if (below(20) == 0)
                content[below(content.size())] ^= 1 << below(8);
            else if (number < text_end)
                content.replace(number, 1 + below(3), kNumbers[below(std::size(kNumbers))]);
        }
        // A skin may be refused. One that is accepted must be stable: what it saves can be loaded
        // and saves the same again.
        if (skin.Load(SkinFile::Sealed(content))) {
            std::string const kept = skin.Save();
            TspSkinData again(nullptr);
            EXPECT_TRUE(again.Load(kept));
            EXPECT_EQ(again.Save(), kept);
        }
        // A width from 300 to 599 makes the window arrange and draw itself anew, whether the skin
        // was accepted or not.
        window.SetWidth(300 + static_cast<int>(below(300)));
        EXPECT_LT(window.Compose().Width(), 1000);
    }
}

}
}
