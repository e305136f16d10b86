/*
 * Checks two things of the skinned edit by clicking into it: the button at its right end, and
 * where a short text lies for each alignment. The place of the text is judged by where a click
 * puts the caret.
 */
#include "../control/desk.h"

#include "platform/ui/pack/controls/skin_edit.h"

namespace ui {
namespace {

using SkinEdits = Desk;

TEST_F(SkinEdits, HaveAButtonBesideTheText)
{
    auto* const edit = Add<TspSkinEdit>(&form, {10, 10, 110, 31});
    edit->SetText("a text that is much too long for the edit");
    int clicks = 0;
    edit->OnButtonClick = [&](TComponent*) { clicks++; };
    // Ten pixels from the right end of an edit 100 wide. Only with ButtonMode on and the edit
    // enabled does a click here reach the button.
    Person::Spot const end(edit, {90, 10});
    person.Click(end);
    edit->ButtonMode = true;
    person.Click(end);
    EXPECT_EQ(clicks, 1);
    edit->SetEnabled(false);
    person.Click(end);
    EXPECT_EQ(clicks, 1);
    edit->SetEnabled(true);
    edit->ButtonMode = false;
    person.Click(end);
    EXPECT_EQ(clicks, 1);
}

TEST_F(SkinEdits, AlignShortTexts)
{
    auto* const edit = Add<TspSkinEdit>(&form, {10, 10, 110, 31});
    edit->SetText("abc");
    struct {
        TAlignment alignment;
        int before, behind; // places where the text begins and ends
    } const cases[] = {{taLeftJustify, 2, 50}, {taCenter, 25, 75}, {taRightJustify, 50, 98}};
    for (auto& c : cases) {
        edit->Alignment = c.alignment;
        person.Click({edit, {c.before, 10}});
        EXPECT_EQ(edit->SelStart(), 0) << c.alignment;
        // Time passes so that the next click is one of its own and not the second half of a double
        // click, which could select text and move SelStart.
        Clock::Main().Advance(1000);
        person.Click({edit, {c.behind, 10}});
        EXPECT_EQ(edit->SelStart(), 3) << c.alignment;
        Clock::Main().Advance(1000);
    }
}

}
}
