/*
 * Checks the order in which controls hear of mouse, focus, key and wheel events. A simulated
 * person or the form's input sends them, and Listener controls write each call into one shared
 * list that the tests read and empty with Heard. Because the list is shared, it also shows the
 * order between controls. Reading it in the middle of a test throws away the events of the setup.
 */
#include "desk.h"

namespace ui {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Writes down what it hears.
class Listener : public TWinControl {
public:
    using TWinControl::TWinControl;

    void MouseDown(TMouseButton, TShiftState shift, int, int) override
    {
        Say(shift.Has(ssDouble) ? "second down" : "down");
    }
    void MouseUp(TMouseButton, TShiftState, int, int) override { Say("up"); }
    void MouseCancel() override { Say("cancel"); }
    void MouseEnter() override { Say("enter"); }
    void MouseLeave() override { Say("leave"); }
    void Click() override { Say("click"); }
    void DblClick() override { Say("double"); }
    // True counts as handled, so the menu request goes no further.
    bool ContextMenu(TPoint) override { return Say("menu"), true; }
    // The base method still has to run, since it calls the OnEnter handler that the last test
    // relies on.
    void DoEnter() override { Say("focus"), TWinControl::DoEnter(); }
    void DoExit() override { Say("blur"), TWinControl::DoExit(); }
    // Refusing the key lets it take the usual way on to KeyDown and KeyPress.
    bool WantKey(TKey, TShiftState) override { return Say("want"), false; }
    void KeyDown(TKey&, TShiftState) override { Say("key"); }
    void KeyPress(std::string& letter) override { Say(letter); }
    void KeyUp(TKey&, TShiftState) override { Say("key up"); }
    // False passes the wheel on to the parent, which is how the outer control gets to hear it too.
    bool MouseWheel(TShiftState, int delta, TPoint) override { return Say("wheel " + std::to_string(delta)), false; }

    void Say(const std::string& what) { heard.push_back(Name.empty() ? what : Name + " " + what); }
    // Takes the list and leaves it empty, so each check sees only what happened since the last
    // one.
    static std::vector<std::string> Heard() { return std::exchange(heard, {}); }
    void SetStyle(TControlStyle style) { ControlStyle = style; }

    static inline std::vector<std::string> heard;
};

class Events : public Desk {
protected:
    // The list is static and outlives the fixture, so what a test left unread is dropped here.
    ~Events() override { Listener::Heard(); }
    Listener* const control = Add<Listener>(&form, {10, 10, 110, 60});
};

TEST_F(Events, PressesAndReleases)
{
    person.MoveTo(control);
    EXPECT_THAT(Listener::Heard(), ElementsAre("enter"));
    person.DoubleClick(control);
    EXPECT_THAT(Listener::Heard(), ElementsAre("down", "click", "up", "double", "second down", "up"));
    // Two right clicks in a row stay single ones: the second brings neither a double click nor a
    // second down.
    for (int i = 0; i < 2; i++) {
        person.Click(control, mbRight);
        EXPECT_THAT(Listener::Heard(), ElementsAre("down", "menu", "up"));
    }

    // Released elsewhere it is no click.
    person.Drag(control, TPoint{300, 300});
    // The pressed control keeps the mouse, so it hears the release although the pointer has left
    // it.
    EXPECT_THAT(Listener::Heard(), ElementsAre("down", "leave", "up"));

    // This replaces the whole style set. Without the styles for clicks and double clicks only the
    // bare presses and releases remain.
    control->SetStyle(csCaptureMouse);
    person.DoubleClick(control);
    EXPECT_THAT(Listener::Heard(), ElementsAre("enter", "down", "up", "down", "up"));
}

TEST_F(Events, APressEndsWithoutReleaseWhenItsControlCannotGoOn)
{
    std::function<void()> const ends[] = {
        [&] { control->SetEnabled(false); },
        [&] { control->Hide(); },
        [&] { control->SetParent(nullptr); },
        [&] { form.Input().Activated(false); },
        [&] { form.Hide(); },
    };
    for (auto& end : ends) {
        person.MoveTo(control);
        person.Press();
        Listener::Heard();
        // Every one of these takes the control or its form out of use while the button is down,
        // and the press must end with a cancel and free the capture at once.
        end();
        EXPECT_THAT(Listener::Heard(), testing::Contains("cancel"));
        EXPECT_EQ(Screen().CaptureControl(), nullptr);
        // The real release comes too late and must not reach the control as the end of a press
        // that was already cancelled.
        person.Release();
        EXPECT_THAT(Listener::Heard(), testing::Not(testing::Contains("up")));
        // Undoes all five ends whichever was used, and moves the pointer away, so the next round
        // starts from the same state.
        control->SetParent(&form);
        control->SetEnabled(true);
        control->Show();
        form.Show();
        form.Activate();
        person.MoveTo(TPoint{});
    }
}

TEST_F(Events, ThePointerEntersFromOutsideInAndLeavesFromInsideOut)
{
    control->Name = "outer";
    auto* inner = Add<Listener>(control, {20, 20, 40, 40});
    inner->Name = "inner";
    // A disabled control still takes part in entering and leaving.
    inner->SetEnabled(false);
    person.MoveTo(inner);
    EXPECT_THAT(Listener::Heard(), ElementsAre("outer enter", "inner enter"));
    EXPECT_TRUE(control->MouseInside());
    // The point lies in the outer control but beside the inner one, so the outer one hears
    // nothing: it counted as entered all the time.
    person.MoveTo({control, {5, 5}});
    EXPECT_THAT(Listener::Heard(), ElementsAre("inner leave"));
    person.MoveTo(inner);
    person.MoveTo(TPoint{0, 0});
    EXPECT_THAT(Listener::Heard(), ElementsAre("inner enter", "inner leave", "outer leave"));
}

TEST_F(Events, KeysGoFromTheWishToTheLetter)
{
    control->SetFocus();
    EXPECT_THAT(Listener::Heard(), ElementsAre("focus"));
    // Only the a arrives as a key with wish, press and release. The other two come as letters
    // alone, and é stays one string although it has two bytes.
    person.Type("aé!");
    EXPECT_THAT(Listener::Heard(), ElementsAre("want", "key", "a", "key up", "é", "!"));
}

// As other alphabets and punctuation keys report them.
TEST_F(Events, CommandKeysTypeNothing)
{
    struct Marked : TWinControl {
        using TWinControl::TWinControl;
        // Notes each letter offered and accepts only f, so the search goes on after the Cyrillic
        // letter.
        bool DialogChar(std::string_view letter) override { return heard += letter, letter == "f"; }
        std::string heard;
    };
    auto* const marked = Add<Marked>(&form, {200, 0, 300, 100});
    control->SetFocus();
    Listener::Heard();
    form.Input().KeyPressed(0, ssCtrl, ",");
    form.Input().KeyPressed(0, ssAlt, ";");
    // The key's own letter is Cyrillic and nobody takes it, so the Latin F of the key code is
    // offered next. The comma with Ctrl is not offered at all.
    form.Input().KeyPressed('F', ssAlt, "а");
    EXPECT_EQ(marked->heard, ";аf");
    EXPECT_THAT(Listener::Heard(), ElementsAre("want", "want", "want"));
}

TEST_F(Events, TabGoesOnFromAControlThatIsNoStop)
{
    auto* const no_stop = Add(&form, {0, 100, 10, 110});
    no_stop->TabStop = false;
    auto* const next = Add(&form, {0, 200, 10, 210});
    // The control that is no stop still has its place in the order, between the fixture's control
    // and the next one, and the search starts from there.
    for (bool forward : {true, false}) {
        no_stop->SetFocus();
        form.SelectNext(forward);
        EXPECT_EQ(form.ActiveControl(), forward ? next : control);
    }
}

TEST_F(Events, TouchpadsTurnInNotches)
{
    person.MoveTo(control);
    Listener::Heard();
    // Small turns add up to notches of 120, and a change of direction drops the rest: 150 gives
    // 120 and leaves 30, then -30 and -100 make -130, which gives -120. With the old rest kept,
    // the last two steps would come out differently.
    for (int delta : {50, 50, 50, -30, -100, 290})
        form.Input().Wheel(delta, {50, 40}, {});
    EXPECT_THAT(Listener::Heard(), ElementsAre("wheel 120", "wheel -120", "wheel 240"));
}

TEST_F(Events, TheWheelGoesFromTheControlUnderThePointerToItsParents)
{
    control->Name = "outer";
    auto* inner = Add<Listener>(control, {20, 20, 40, 40});
    inner->Name = "inner";
    auto* focused = Add<Listener>(&form, {200, 0, 300, 100});
    focused->SetFocus();
    person.MoveTo(inner);
    Listener::Heard();
    // The focused control hears nothing, as the pointer alone decides where the wheel starts.
    person.TurnWheel(inner, 1);
    EXPECT_THAT(Listener::Heard(), ElementsAre("inner wheel 120", "outer wheel 120"));
}

TEST_F(Events, NotchesOfTheWheelComeOneByOneWhereNobodyTookThemTogether)
{
    auto* const inner = Add(&form, {200, 100, 300, 200});
    std::string heard;
    bool takes_all = false, takes_down = false;
    inner->OnMouseWheel = [&](auto, auto, int, auto, bool& handled) { heard += "all ", handled = takes_all; };
    inner->OnMouseWheelUp = [&](auto...) { heard += "up "; };
    inner->OnMouseWheelDown = [&](auto, auto, auto, bool& handled) { heard += "down ", handled = takes_down; };
    form.OnMouseWheel = [&](auto...) { heard += "form "; };
    auto const turn = [&](int notches) {
        person.TurnWheel(inner, notches);
        return std::exchange(heard, "");
    };
    // The handler for the whole turn comes first. When it declines, each notch is reported singly,
    // and the form hears of the turn only if those were declined too.
    EXPECT_EQ(turn(2), "all up up form ");
    EXPECT_EQ(turn(-1), "all down form ");
    takes_down = true;
    EXPECT_EQ(turn(-2), "all down down ");
    takes_all = true;
    EXPECT_EQ(turn(-1), "all ");
}

TEST_F(Events, AFormGoesWithAFocusedFieldThatItsPanelOwns)
{
    auto* const window = new TForm(nullptr);
    window->SetBounds(0, 0, 100, 100);
    auto* const panel = new TWinControl(window);
    panel->SetParent(window);
    // Owner and parent differ here: the panel frees both fields, though they sit in the window
    // beside it. The focused field therefore goes while its window is being destroyed, and the
    // focus must not end up on something that is going too.
    auto* const field = new TWinControl(panel);
    field->SetParent(window);
    auto* const other = new TWinControl(panel);
    other->SetParent(window);
    window->Show();
    field->SetFocus();
    delete window;
    EXPECT_EQ(Screen().ActiveForm(), &form);
}

TEST_F(Events, TheFocusLeavesFromInsideOutAndTheLastWishCounts)
{
    control->Name = "a";
    auto* in_a = Add<Listener>(control, {0, 0, 10, 10});
    in_a->Name = "in a";
    auto* b = Add<Listener>(&form, {200, 0, 300, 100});
    b->Name = "b";
    auto* in_b = Add<Listener>(b, {0, 0, 10, 10});
    in_b->Name = "in b";
    in_a->SetFocus();
    Listener::Heard();

    in_b->SetFocus();
    EXPECT_THAT(Listener::Heard(), ElementsAre("in a blur", "a blur", "b focus", "in b focus"));
    // The handler moves the focus while it is still on its way in. The inner control is then never
    // told of a focus, and b gets it after a is left again.
    control->OnEnter = [&](TComponent*) { b->SetFocus(); };
    in_a->SetFocus();
    EXPECT_THAT(Listener::Heard(), ElementsAre("in b blur", "b blur", "a focus", "a blur", "b focus"));
    EXPECT_TRUE(b->Focused());
}

}
}
