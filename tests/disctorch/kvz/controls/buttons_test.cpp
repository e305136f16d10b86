/*
 * Works buttons, check boxes, radio buttons, sliders and labels by pointer, wheel and key, then
 * compares click counts, states and single pixels with expected ones. KvzButtons counts the clicks
 * of all controls made with AddCounted in one number, so the totals in a test run on across its
 * controls. Sliders makes a slider on which one pixel is one value. Several tests walk through a
 * table in which each step starts from the state the step before has left, so the order of its
 * rows matters. The last test cancels a press on five kinds of control and expects no trace of it.
 */
#include "disctorch/kvz/containers/kvzgroupbox.h"
#include "disctorch/kvz/controls/kvzbutton.h"
#include "disctorch/kvz/controls/kvzcheckbox.h"
#include "disctorch/kvz/controls/kvzlabel.h"
#include "disctorch/kvz/controls/kvzradiobutton.h"
#include "disctorch/kvz/controls/kvzscrollbar.h"
#include "disctorch/kvz/controls/kvzslider.h"
#include "disctorch/kvz/fields/kvzcombobox.h"
#include "disctorch/kvz/fields/kvzedit.h"
#include "skinned_desk.h"

namespace disctorch {
namespace {

using testing::ElementsAre;

class KvzButtons : public SkinnedDesk {
protected:
    // Adds to the one counter of the fixture, whichever control is clicked.
    template <class Control>
    Control* AddCounted(TRect place)
    {
        auto* const control = Add<Control>(&form, place);
        control->OnClick = [this](TComponent*) { clicks++; };
        return control;
    }
    int clicks = 0;
};

TEST_F(KvzButtons, AreClickedByPointerAndKey)
{
    auto* const button = AddCounted<TKVZButton>({0, 0, 80, 24});
    auto* const check = AddCounted<TKVZCheckBox>({0, 30, 80, 54});
    // The totals are for both controls together, and the rows build on each other: the first click
    // leaves the focus on the button, which Enter needs, and Tab then takes it to the box. The
    // right button clicks the box but not the button, and a double click counts twice, which
    // leaves the box as it was.
    struct {
        const char* what;
        std::function<void()> act;
        int clicks;
        bool down, checked;
    } const steps[] = {
        {"button", [&] { person.Click(button); }, 1, true, false},
        {"left the button", [&] { person.Drag(button, {button, {90, 10}}); }, 1, true, false},
        {"right on the button", [&] { person.Click(button, mbRight); }, 1, true, false},
        {"Enter", [&] { person.Key(VK_RETURN); }, 2, false, false},
        {"its letter", [&] { person.Key('B', ssAlt); }, 3, false, false},
        {"Space on the button", [&] { person.Key(VK_SPACE); }, 3, false, false},
        {"Tab and Space", [&] { person.Key(VK_TAB), person.Key(VK_SPACE); }, 4, false, true},
        {"Enter on the box", [&] { person.Key(VK_RETURN); }, 4, false, true},
        {"right on the box", [&] { person.Click(check, mbRight); }, 5, false, false},
        {"twice, fast", [&] { person.DoubleClick(check); }, 7, false, false},
        {"left the box", [&] { person.Drag(check, {check, {90, 10}}); }, 7, false, false},
    };
    button->ButtonStyle = bsChecks;
    button->Caption = "&Burn";
    for (const auto& step : steps) {
        step.act();
        EXPECT_EQ(clicks, step.clicks) << step.what;
        EXPECT_EQ(button->Down(), step.down) << step.what;
        EXPECT_EQ(check->Checked(), step.checked) << step.what;
    }
    // A button can stay down only in a style that allows it: changing to bsButton lets it up.
    button->SetDown(true);
    button->ButtonStyle = bsButton;
    EXPECT_FALSE(button->Down());
}

TEST_F(KvzButtons, TellAKeyAsTheyTellAPress)
{
    // Each control is paired with the key that clicks it: Enter for the button and the group box,
    // Space for the check box and the radio button.
    std::pair<TWinControl*, TKey> const buttons[] = {{Add<TKVZButton>(&form, {0, 0, 80, 24}), VK_RETURN},
        {Add<TKVZCheckBox>(&form, {0, 30, 80, 54}), VK_SPACE}, {Add<TKVZRadioButton>(&form, {0, 60, 80, 84}), VK_SPACE},
        {Add<TKVZGroupBox>(&form, {0, 90, 80, 140}), VK_RETURN}};
    for (auto [button, key] : buttons) {
        std::string told;
        button->OnMouseDown = [&](auto...) { told += "down "; };
        button->OnClick = [&](TComponent*) { told += "click "; };
        button->OnMouseUp = [&](TComponent*, TMouseButton, TShiftState, int x, int y) {
            // A key has no position of its own, so the centre of the control is reported in its
            // place.
            told += TPoint{x, y} == button->ClientRect().Centre() ? "up" : "up elsewhere";
        };
        button->SetFocus();
        person.Key(key);
        EXPECT_EQ(told, "down click up") << button->ClassName();
    }
}

TEST_F(KvzButtons, LeaveTheFocusWhereTheyAreNoTabStop)
{
    auto* const field = Add<TKVZEdit>(&form, {0, 0, 80, 24});
    auto* const combo = Add<TKVZComboBox>(&form, {0, 120, 80, 140});
    combo->Style = sDrobDownList;
    TWinControl* const buttons[] = {AddCounted<TKVZButton>({0, 30, 80, 50}), AddCounted<TKVZCheckBox>({0, 60, 80, 80}),
        AddCounted<TKVZRadioButton>({0, 90, 80, 110}), combo};
    for (TWinControl* button : buttons) {
        field->SetFocus();
        // TabStop also decides whether a click takes the focus. The field gets the focus first, so
        // that it shows whether the click has taken it away.
        button->TabStop = false;
        person.Click(button);
        EXPECT_TRUE(field->Focused()) << button->Top();
        button->TabStop = true;
        person.Click(button);
        EXPECT_FALSE(field->Focused()) << button->Top();
    }
    // Two clicks each for the button and the check box and one for the radio button, whose second
    // click finds it checked already. The combo box is not counted.
    EXPECT_EQ(clicks, 5); // a radio button stays checked
}

TEST_F(KvzButtons, EndAtTheirRoundCorners)
{
    auto* const button = Add<TKVZButton>(&form, {0, 0, 80, 24});
    auto* const group = Add<TKVZGroupBox>(&form, {0, 30, 80, 80});
    auto* const edit = Add<TKVZEdit>(&form, {0, 90, 80, 114});
    auto* const bar = Add<TKVZHScrollBar>(&form, {0, 120, 80, 137});
    for (auto* style : {&button->Style, &group->Style, &edit->Style, &bar->BorderStyle})
        *style = sFlatRoundRect;
    int behind = 0;
    form.OnMouseDown = [&](auto...) { behind++; };
    for (TControl* control : std::initializer_list<TControl*>{button, group, edit, bar}) {
        // The corner pixel does not belong to the control, so the first click goes through to the
        // form. Two pixels further on the control takes the click itself, and the count stays at
        // 1.
        behind = 0;
        person.Click({control, {0, 0}});
        EXPECT_EQ(behind, 1) << control->Top();
        person.Click({control, {2, 0}});
        EXPECT_EQ(behind, 1) << control->Top();
    }
}

TEST_F(KvzButtons, OfRadioButtonsOneIsChecked)
{
    auto* const group = Add(&form, {0, 100, 100, 200});
    TKVZRadioButton* buttons[4];
    for (int i = 0; i < 4; i++) {
        // The last button is moved to the group before it is checked. Checked while still on the
        // form, it would join the set of the other three there and uncheck the first.
        buttons[i] = AddCounted<TKVZRadioButton>({0, i * 20, 80, i * 20 + 20});
        if (i == 3)
            buttons[i]->SetParent(group);
        buttons[i]->Checked = i == 0 || i == 3;
    }
    auto const checked = [&] {
        return std::vector<bool>{buttons[0]->Checked, buttons[1]->Checked, buttons[3]->Checked};
    };
    // Checking the second button unchecks the first, which has the same parent, but not the one in
    // the group. Clicking it again neither unchecks it nor counts as a click.
    person.Click(buttons[1]);
    person.Click(buttons[1]);
    EXPECT_EQ(clicks, 1);
    EXPECT_THAT(checked(), ElementsAre(false, true, true));
    // Code may uncheck a button without another one taking its place, so a set can be left with
    // none checked.
    buttons[1]->Checked = false;
    EXPECT_THAT(checked(), ElementsAre(false, false, true));
}

TEST_F(KvzButtons, WearTheFaceOfTheirState)
{
    KvzSkinRecord record = Record("TKVZButton");
    std::vector<TBitmap> pictures;
    // In the order of the skin's states: normal, under the pointer, pressed, disabled. Each state
    // has eight black pictures of one pixel for its frame and a face colour of its own, so the
    // pixel at 1, 1 tells the state.
    constexpr TColor kFaces[] = {clWhite, clRed, clBlue, clGray};
    for (TColor face : kFaces) {
        pictures.insert(pictures.end(), 8, Filled({1, 1}, clBlack));
        record.colors.insert(record.colors.end(), {face, clBlack});
    }
    record.SetPictures(pictures, false);
    PutOn({record});

    auto* const other = Add<TKVZButton>(&form, {100, 0, 120, 20});
    auto* const button = Add<TKVZButton>(&form, {0, 0, 40, 20});
    button->SetSkinContainer(&container);
    TPoint const face{1, 1};
    EXPECT_EQ(PixelOf(button, face), clWhite);
    person.MoveTo(button);
    EXPECT_EQ(PixelOf(button, face), clRed);
    person.Press();
    EXPECT_EQ(PixelOf(button, face), clBlue);
    // Held but left by the pointer, the button shows its normal face, and the other button does
    // not react in its stead.
    person.MoveTo(other);
    EXPECT_EQ(PixelOf(button, face), clWhite);
    person.MoveTo(button);
    button->SetEnabled(false);
    EXPECT_EQ(PixelOf(button, face), clGray);
    // Disabling has ended the press, so after the release the button shows only that the pointer
    // is over it.
    button->SetEnabled(true);
    person.Release();
    EXPECT_EQ(PixelOf(button, face), clRed);

    // A hot light lets the form show through until the pointer comes.
    button->ButtonStyle = bsHotlight;
    EXPECT_EQ(PixelOf(button, face), clRed);
    person.MoveTo(other);
    EXPECT_EQ(PixelOf(button, face), ColorToRGB(clBtnFace));
}

TEST_F(KvzButtons, MayHaveTheShapeOfTheirSkin)
{
    TBitmap corner(4, 4);
    // Only the lower right quarter of the corner is painted; its first two rows and columns stay
    // clear.
    TCanvas(corner).FillRect({2, 2, 4, 4}, clBlack);
    std::vector<TBitmap> pictures(32, Filled({4, 4}, clBlack));
    pictures[0] = corner;
    KvzSkinRecord record = Record("TKVZButton", {clRed});
    record.SetPictures(pictures, false);
    PutOn({record});
    auto* const button = AddCounted<TKVZButton>({0, 0, 40, 20});
    button->SetSkinContainer(&container);
    person.Click({button, {1, 1}});
    EXPECT_EQ(clicks, 1);
    // Only now do the clear pixels of the corner cut the shape: 1, 1 is outside and 2, 2 inside.
    // The three clicks inside bring the count from 1 to 4.
    button->SkinRegion = true;
    person.Click({button, {1, 1}});
    EXPECT_EQ(clicks, 1);
    for (TPoint inside : {TPoint{2, 2}, {20, 10}, {39, 19}})
        person.Click({button, inside});
    EXPECT_EQ(clicks, 4);
}

// Content of 10 by 10 pixels beside a caption; rows of the picture's and the caption's first pixels.
TEST_F(KvzButtons, PlaceTheirPicture)
{
    TImageList pictures(nullptr, 10, 10);
    pictures.Add(Filled({10, 10}, clRed));
    auto* const button = Add<TKVZButton>(&form, {0, 0, 90, 60});
    button->ImageList = &pictures;
    button->ImageIndex = 0;
    // A margin of -1 centres the content: (90 - 10) / 2 = 40 and (60 - 10) / 2 = 25. Other margins
    // count from an edge of 2 pixels: 7 + 2 = 9 from the left, 90 - 2 - 7 - 10 = 71 for the right.
    // With the separator at -1 too, the free space is shared roughly in thirds, and the picture
    // leaves the middle.
    struct {
        TKVZPositionImage position;
        int margin, separator;
        TPoint expected;
    } const cases[] = {
        {sLeft, -1, 0, {40, 25}},
        {sLeft, 7, 0, {9, 25}},
        {sRight, 7, 0, {71, 25}},
        {sLeft, -1, -1, {25, 25}},
        {sBottom, -1, -1, {40, 35}},
        {sTop, 0, -1, {40, 2}},
    };
    for (const auto& c : cases) {
        button->PositionImage = c.position;
        button->Margin = c.margin;
        button->SizeSeparator = c.separator;
        EXPECT_EQ(PixelOf(button, c.expected), clRed) << c.position << c.margin;
        // With no red to the left or above, the expected point is exactly the top left pixel of
        // the picture.
        EXPECT_NE(PixelOf(button, c.expected - TPoint{1, 0}), clRed) << c.position << c.margin;
        EXPECT_NE(PixelOf(button, c.expected - TPoint{0, 1}), clRed) << c.position << c.margin;
    }
}

TEST_F(KvzButtons, BreakACaptionOnceBetweenWords)
{
    auto* const button = Add<TKVZButton>(&form, {0, 0, 60, 60});
    // Composes the whole form, so two captions are compared by how they are drawn and not by their
    // text.
    auto const picture = [&](TKVZPositionImage position, const char* caption) {
        button->PositionImage = position;
        button->Caption = caption;
        return form.Compose();
    };
    // With the picture at the left a caption breaks only where it has a line break, so that
    // drawing serves as the model. Above or below, it breaks at a space by itself, but once at
    // most, even if the second line is still too wide. Where already the first word is too wide,
    // it does not break.
    struct {
        const char *caption, *lines;
    } const cases[] = {
        {"Burn it", "Burn it"},
        {"Burn the &disc", "Burn the\n&disc"},
        {"Burn the disc right now", "Burn the\ndisc right now"},
        {"Incomprehensible", "Incomprehensible"},
        {"Incomprehensible disc", "Incomprehensible disc"},
    };
    for (auto [caption, lines] : cases) {
        TBitmap const expected = picture(sLeft, lines);
        EXPECT_EQ(picture(sTop, caption), expected) << caption;
        EXPECT_EQ(picture(sBottom, caption), expected) << caption;
    }
}

// Soft where its mask is grey; the list for the pointer counts only with masks of its own.
TEST_F(KvzButtons, ShowTheirPictureThroughAMask)
{
    TImageList red(nullptr, 10, 10), blue(nullptr, 10, 10), none(nullptr, 10, 10), all(nullptr, 10, 10);
    red.Add(Filled({10, 10}, clRed));
    blue.Add(Filled({10, 10}, clBlue));
    none.Add(Filled({10, 10}, clBlack));
    all.Add(Filled({10, 10}, clWhite));
    auto* const button = Add<TKVZButton>(&form, {0, 0, 90, 60});
    button->ImageList = &red;
    button->HotImageList = &blue;
    button->ImageIndex = 0;
    // A black mask hides the whole picture and a white one shows it. The middle of the button lies
    // within the picture, which covers 40 to 50 and 25 to 35.
    button->MaskImageList = &none;
    TPoint const middle{45, 30};
    EXPECT_EQ(PixelOf(button, middle), ColorToRGB(clBtnFace));
    person.MoveTo(button);
    // The pointer is on the button by now, but the blue list has no mask of its own yet, so the
    // red one stays in use.
    button->MaskImageList = &all;
    EXPECT_EQ(PixelOf(button, middle), clRed);
    button->MaskImageListHot = &all;
    EXPECT_EQ(PixelOf(button, middle), clBlue);
}

class Sliders : public SkinnedDesk {
protected:
    // With a thumb of 10 pixels there are 100 to go.
    TKVZSlider* AddSlider(bool upright)
    {
        // Both shapes are 110 long, which less the thumb of 10 leaves 100 pixels for the values 0
        // to 100.
        auto* const slider = Add<TKVZSlider>(&form, upright ? TRect{0, 0, 20, 110} : TRect{0, 0, 110, 20});
        slider->Orientation = upright ? Vertical : Horizontal;
        slider->ThumbLength = 10;
        slider->SetMaxValue(100);
        slider->OnChange = [this](TComponent*) { changes++; };
        return slider;
    }
    int changes = 0;
};

TEST_F(Sliders, FollowThePointer)
{
    auto* const slider = AddSlider(false);
    // A click beside the thumb puts its middle under the pointer: 55 - 5 = 50.
    person.Click({slider, {55, 10}});
    EXPECT_EQ(slider->Value(), 50);
    person.Click({slider, {58, 10}}); // within the thumb
    EXPECT_EQ(slider->Value(), 50);
    // The drag starts off the thumb's middle, and what counts is the way gone: 10 pixels to the
    // right make 50 into 60, with no jump at the start.
    person.Drag({slider, {58, 10}}, {slider, {68, 10}});
    EXPECT_EQ(slider->Value(), 60);
    // One notch of the wheel is 5 values, so two of them lead back from 60 to 50.
    person.TurnWheel(slider, -2);
    EXPECT_EQ(slider->Value(), 50);
    person.Drag({slider, {55, 10}}, {slider, {900, 10}});
    EXPECT_EQ(slider->Value(), 100);

    // An upright slider has its lowest value at the bottom. At 25 the thumb starts at 20, which
    // leaves 100 - 20 = 80.
    auto* const upright = AddSlider(true);
    person.Click({upright, {10, 105}});
    EXPECT_EQ(upright->Value(), 0);
    person.Click({upright, {10, 25}});
    EXPECT_EQ(upright->Value(), 80);
}

TEST_F(Sliders, KeepTheirValueInARange)
{
    auto* const slider = AddSlider(false);
    slider->SetFocus();
    // Right, right and left add up to 1; the up key does nothing to a horizontal slider.
    for (TKey key : {VK_RIGHT, VK_RIGHT, VK_LEFT, VK_UP})
        person.Key(key);
    EXPECT_EQ(slider->Value(), 1);
    person.Key(VK_END);
    EXPECT_EQ(slider->Value(), 100);
    // A minimum that is not below the maximum is refused, and the old one stays.
    slider->SetMinValue(100);
    EXPECT_EQ(slider->MinValue(), 0);
    changes = 0;
    // The lower maximum pulls the value from 100 to 50, which is the one change. Setting 80 is
    // then held at 50 and changes nothing.
    slider->SetMaxValue(50);
    slider->SetValue(80);
    EXPECT_EQ(slider->Value(), 50);
    EXPECT_EQ(changes, 1);
    // The distance between these limits does not fit into 32 bits, so placing the thumb and
    // drawing it must reckon with a wider type.
    slider->SetMinValue(INT32_MIN);
    slider->SetMaxValue(INT32_MAX);
    person.Click({slider, {109, 10}});
    EXPECT_EQ(slider->Value(), INT32_MAX);
    form.Compose();
}

TEST_F(Sliders, LeaveOtherKeysToTheFormUnlessTheyAreTold)
{
    auto* const slider = AddSlider(false);
    slider->SetFocus();
    std::string keys;
    // Any key but the up key is written as "escape", so a right key that got through to the form
    // would show as one word too many.
    form.OnShortCut = [&](TKey key, auto...) { keys += key == VK_UP ? "up " : "escape "; };
    auto const press = [&] {
        for (TKey key : {VK_RIGHT, VK_UP, VK_ESCAPE})
            person.Key(key);
        return std::exchange(keys, "");
    };
    EXPECT_EQ(press(), "up escape ");
    // With a handler on the slider, pass_on decides which keys go on to the form: here escape
    // does, and the up key no longer arrives.
    slider->OnShortCut = [](TComponent*, TKey key, TShiftState, bool& pass_on) { pass_on = key == VK_ESCAPE; };
    EXPECT_EQ(press(), "escape ");
}

// Shows something else than its colour.
class Painted : public TWinControl {
public:
    using TWinControl::TWinControl;

protected:
    // Blue on top of a red Color lets a test tell the parent's colour from what the parent has
    // really drawn.
    void Paint() override { canvas_.FillRect(ClientRect(), clBlue); }
};

TEST_F(SkinnedDesk, OnlyTransparentControlsShowWhatLiesBehindThem)
{
    auto* const parent = Add<Painted>(&form, {0, 0, 400, 300});
    parent->Color = clRed;
    // The upper right pixel is ground, not text or mark. An opaque control fills it with its
    // parent's Color, a transparent one lets the parent's drawing show.
    auto const expect_ground = [&](auto* control) {
        TPoint const corner{control->Width() - 1, 0};
        EXPECT_EQ(PixelOf(control, corner), clRed) << control->ClassName();
        control->Transparent = true;
        EXPECT_EQ(PixelOf(control, corner), clBlue) << control->ClassName();
    };
    auto* const label = Add<TKVZLabel>(parent, {0, 0, 100, 20});
    label->AutoSize = false;
    expect_ground(label);
    expect_ground(Add<TKVZCheckBox>(parent, {0, 30, 100, 50}));
    expect_ground(Add<TKVZRadioButton>(parent, {0, 60, 100, 80}));
    expect_ground(Add<TKVZSlider>(parent, {0, 90, 100, 110}));
}

TEST_F(SkinnedDesk, ALabelAsWideAsItsTextKeepsItsLeftEdge)
{
    auto* const label = Add<TKVZLabel>(&form, {50, 0, 60, 20});
    for (auto alignment : {taRightJustify, taCenter, taLeftJustify}) {
        label->Alignment = alignment;
        // The caption grows by a word in each round, so the label has to change its width under
        // each of the three alignments.
        label->Caption = *label->Caption + "Sun";
        EXPECT_EQ(label->Left(), 50);
    }
}

// What happens when a dialog opens, or a handler disables the control, while a button is held.
TEST_F(KvzButtons, ACancelledPressLeavesNothingBehind)
{
    auto* const button = AddCounted<TKVZButton>({0, 0, 80, 24});
    auto* const check = AddCounted<TKVZCheckBox>({0, 30, 80, 54});
    auto* const radio = AddCounted<TKVZRadioButton>({0, 60, 80, 84});
    auto* const bar = Add<TKVZHScrollBar>(&form, {0, 90, 200, 107});
    auto* const slider = Add<TKVZSlider>(&form, {0, 120, 200, 140});
    for (TWinControl* control : std::initializer_list<TWinControl*>{button, check, radio, bar, slider}) {
        person.MoveTo({control, {5, 5}});
        // Taken with the pointer already on the control, so that its look under the pointer is
        // part of the comparison.
        TBitmap const before = form.Compose();
        person.Press();
        control->SetEnabled(false);
        control->SetEnabled(true);
        // Read only after the press, which may itself have moved the slider. What must not happen
        // is a change afterwards: a repeat while time passes, a drag as the pointer moves or a
        // click at the release.
        int const value = bar->Value, position = slider->Value();
        Clock::Main().Advance(2000);
        person.MoveTo({control, {70, 5}});
        person.Release();
        Clock::Main().Advance(2000);
        EXPECT_EQ(clicks, 0) << control->ClassName();
        EXPECT_FALSE(check->Checked() || radio->Checked) << control->ClassName();
        EXPECT_EQ(*bar->Value, value);
        EXPECT_EQ(slider->Value(), position);
        bar->Value = 0;
        slider->SetValue(0);
        // The press may have given the control the focus, which could show in the picture. Focus,
        // values and pointer all go back to where they were before the two pictures are compared.
        form.SetActiveControl(nullptr);
        person.MoveTo({control, {5, 5}});
        EXPECT_EQ(form.Compose(), before) << control->ClassName();
    }
}

}
}
