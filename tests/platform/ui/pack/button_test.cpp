/*
 * Checks a skinned button by clicks, keys and looks. Clicks are counted through OnClick, and the
 * looks are told apart by the colour of a single pixel of its picture.
 */
#include "../control/desk.h"

#include "platform/ui/pack/controls/skin_button.h"

namespace ui {
namespace {

class Buttons : public Desk {
protected:
    Buttons()
    {
        button->OnClick = [this](TComponent*) { clicks++; };
    }
    // Composing the form comes first, so that the picture shows the present state when the pixel
    // is read.
    TColor Face() { return form.Compose(), TCanvas(button->Picture()).Pixel(5, 5); }

    TspSkinButton* const button = Add<TspSkinButton>(&form, {10, 10, 110, 35});
    int clicks = 0;
};

TEST_F(Buttons, AreClickedWithPointerAndKeys)
{
    person.Click(button);
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(button->Focused());
    person.Key(VK_SPACE);
    EXPECT_EQ(clicks, 2);
    person.Key(VK_RETURN);
    EXPECT_EQ(clicks, 3);
    // A press that is released outside the button is no click.
    person.Drag(button, TPoint{300, 300});
    EXPECT_EQ(clicks, 3);
}

TEST_F(Buttons, ShowWhatTheyAre)
{
    TColor const normal = Face();
    person.MoveTo(button);
    TColor const active = Face();
    person.Press();
    TColor const down = Face();
    EXPECT_EQ((std::set{normal, active, down}.size()), 3u);
    // Still pressed, but with the pointer elsewhere, the button looks as if nobody touched it.
    person.MoveTo(TPoint{300, 300});
    EXPECT_EQ(Face(), normal);
    person.Release();
    person.MoveTo(button);
    EXPECT_EQ(Face(), active);
}

TEST_F(Buttons, MayDieInTheirClick)
{
    // The button is deleted in the middle of its own click and must not be used afterwards.
    button->OnClick = [&](TComponent* sender) { delete sender; };
    person.Click(button);
    EXPECT_TRUE(form.Controls().empty());
}

}
}
