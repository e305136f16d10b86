/*
 * Runs whole programs in miniature: drags, hints, dialogs, popups, failing handlers, threads and
 * timers. A simulated person and a clock moved by hand supply the events, and handlers append
 * words to a list whose order the tests compare. Code that must run while a dialog is open is
 * posted beforehand, because showing the dialog returns only after it closes. Many tests let a
 * handler throw or delete something halfway, then check that the library finished its own work.
 */
#include "desk.h"

#include <thread>

namespace ui {
namespace {

using testing::ElementsAre;

class Program : public Desk {
protected:
    // The application outlives the test, and the handler set by a test refers to it, so it must be
    // taken off here.
    ~Program() override { Application().OnException = nullptr; }
    std::vector<std::string> heard;
    void Say(const std::string& what) { heard.push_back(what); }
};

// Drags.

class DragTarget : public TWinControl {
public:
    using TWinControl::TWinControl;
    void DragOver(TComponent*, int x, int, TDragState state, bool& accept) override
    {
        accept = accepts;
        // Indexed by the drag state, so the order of the words has to match the order of the
        // enumeration. Moves alone carry their position, as in "move 30".
        constexpr const char* kNames[] = {"enter", "leave", "move "};
        heard.push_back(kNames[state] + (state == dsDragMove ? std::to_string(x) : ""));
    }
    void DragDrop(TComponent*, int x, int) override { heard.push_back("drop " + std::to_string(x)); }

    bool accepts = true;
    std::vector<std::string> heard;
};

TEST_F(Program, AFormMayGoAsItIsShown)
{
    auto const before = Screen().Forms();
    auto* const brief = new TForm(nullptr);
    // The form deletes itself in the middle of its own Show, which must cope with its object being
    // gone when the handler returns.
    brief->OnShow = [=](TComponent*) { delete brief; };
    brief->Show();
    EXPECT_EQ(Screen().Forms(), before);
}

TEST_F(Program, ADragEndsInADropOrComesToNothing)
{
    auto* source = Add(&form, {0, 0, 50, 50});
    auto* target = Add<DragTarget>(&form, {100, 0, 200, 100});
    source->DragMode = dmAutomatic;
    source->OnClick = [&](TComponent*) { Say("click"); };
    source->OnStartDrag = [&](TComponent*) { Say("start"); };
    source->OnEndDrag = [&](TComponent*, TComponent* on, int, int) { Say(on == target ? "dropped" : "refused"); };

    // The pointer hardly moves and stays within the source, so this is still a click and no drag
    // starts.
    person.Drag(source, {source, {27, 27}});
    EXPECT_THAT(heard, ElementsAre("click"));
    heard.clear();

    // The point is given in the target's coordinates, and the target hears the same 30 although it
    // stands at 100 in the form. A drop takes the place of the leave.
    person.Drag(source, {target, {30, 10}});
    EXPECT_THAT(heard, ElementsAre("start", "dropped"));
    EXPECT_THAT(target->heard, ElementsAre("enter", "move 30", "drop 30"));

    target->heard.clear();
    target->accepts = false;
    // A target that does not accept hears a leave and no drop, and the source is told of an end
    // that is not on the target.
    person.Drag(source, {target, {30, 10}});
    EXPECT_EQ(heard.back(), "refused");
    EXPECT_THAT(target->heard, ElementsAre("enter", "move 30", "leave"));

    target->heard.clear();
    person.MoveTo(source);
    person.Press();
    person.MoveTo(target);
    person.MoveTo(target);
    EXPECT_TRUE(source->Dragging());
    // Escape ends the drag with the button still down, so the later release must not turn into a
    // drop.
    person.Key(VK_ESCAPE);
    EXPECT_FALSE(source->Dragging());
    person.Release();
    EXPECT_EQ(target->heard.back(), "leave");
}

TEST_F(Program, APointerThatRestsEntersWhatComesUnderIt)
{
    auto* target = Add(&form, {100, 0, 200, 100});
    auto* moves = Add(&form, {100, 200, 200, 300});
    moves->OnMouseEnter = [&](TComponent*) { Say("enter"); };
    // Puts the control under a pointer that does not move. It was added after the target and so
    // covers it.
    auto const arrive = [&] { moves->SetBounds({100, 0, 200, 100}); };

    auto* source = Add(&form, {0, 0, 50, 50});
    source->DragMode = dmAutomatic;
    target->OnDragOver = [](auto, auto, int, int, auto, bool& accept) { accept = true; };
    target->OnDragDrop = [&](auto, auto, int, int) { arrive(); };
    person.Drag(source, target);
    EXPECT_THAT(heard, ElementsAre("enter"));

    // Takes the control away and brings the pointer back to the target, so the next enter can come
    // only from the wheel handler.
    moves->SetBounds({100, 200, 200, 300});
    person.MoveTo(target);
    heard.clear();
    target->OnMouseWheel = [&](auto, auto, int, auto, bool& handled) { arrive(), handled = true; };
    person.TurnWheel(target, -1);
    EXPECT_THAT(heard, ElementsAre("enter"));
}

// Hints.

TEST_F(Program, AHintShowsWhereThePointerRestsAndGoesWhenItLeaves)
{
    auto* button = Add(&form, {0, 0, 50, 50});
    // The tip shows the part before the bar.
    button->Hint = "Burn|Writes the disc";
    form.ShowHint = true;
    // Finds the visible tip among the forms of the screen and gives its caption, or an empty text
    // when there is none.
    auto tip = [] {
        auto const& forms = Screen().Forms();
        auto found = std::ranges::find_if(forms, [](TForm* form) { return form->Kind() == fkTip && form->Visible(); });
        return found == forms.end() ? "" : *(*found)->Caption;
    };
    person.MoveTo(button);
    // One tick short of the pause there must be nothing, and the next tick brings the tip.
    Clock::Main().Advance(Application().HintPause - 1);
    EXPECT_EQ(tip(), "");
    Clock::Main().Advance(1);
    EXPECT_EQ(tip(), "Burn");
    // The tip is a form too, but it must not take activation from the one below it.
    EXPECT_TRUE(form.Active());
    person.MoveTo({button, {1, 1}});
    EXPECT_EQ(tip(), "Burn");
    person.MoveTo({&form, {200, 200}});
    EXPECT_EQ(tip(), "");

    person.MoveTo(button);
    // The clock runs through both pauses in one go, so the tip has come and gone by the end.
    Clock::Main().Advance(Application().HintPause + Application().HintHidePause);
    EXPECT_EQ(tip(), "");

    button->DragMode = dmAutomatic;
    person.Press();
    person.MoveTo({button, {10, 10}});
    person.MoveTo({button, {12, 10}});
    ASSERT_TRUE(button->Dragging());
    // The pointer rests long enough on a control with a hint, but a running drag keeps the tip
    // away.
    Clock::Main().Advance(Application().HintPause);
    EXPECT_EQ(tip(), "");
}

TEST_F(Program, AHintLiesOverTheTextThatItCompletes)
{
    class Cut : public TWinControl {
    public:
        using TWinControl::TWinControl;
        void Paint() override { canvas_.TextOut(7, 5, "A long text"); }
        bool HintShow(HintRequest& request) override
        {
            request.text = "A long text";
            // The place is where Paint puts its text, turned into screen coordinates, so the tip
            // can lay its letters over those of the control.
            request.place = ClientToScreen({7, 5});
            request.over_text = true;
            request.font = Font;
            request.time = 10'000;
            return true;
        }
    };
    auto* const control = Add<Cut>(&form, {20, 20, 100, 50});
    control->ShowHint = true;
    control->Color = clInfoBk;
    person.MoveTo(control);
    // The request asks for 10'000, so after 9'000 the tip is still there, and the last 1'000 below
    // take it away.
    Clock::Main().Advance(Application().HintPause + 9'000);
    TForm& tip = *Screen().Forms().back();
    ASSERT_TRUE(tip.Kind() == fkTip && tip.Visible());
    // Its letters are the same pixels in the same places.
    TRect const inside = tip.ClientRect().Inset(1);
    TBitmap shown(inside.Width(), inside.Height());
    TBitmap expected = shown;
    TCanvas(shown).Copy(0, 0, tip.Compose(), inside);
    TCanvas canvas(expected);
    canvas.FillRect(expected.Area(), clInfoBk);
    // The tip's corner in the control's coordinates tells which part of the control lies beneath
    // it. The same part, without the one pixel of border, is cut from both pictures.
    canvas.Draw(0, 0, control->Picture(), inside.Moved(control->ScreenToClient(tip.Bounds().TopLeft())));
    EXPECT_EQ(shown, expected);
    Clock::Main().Advance(1'000);
    EXPECT_FALSE(tip.Visible());
}

// Dialogs.

TEST_F(Program, ADialogKeepsInputFromTheOtherFormsUntilItCloses)
{
    auto* button = Add(&form, {0, 0, 50, 50});
    button->OnClick = [&](TComponent*) {
        TForm dialog(nullptr, fkDialog);
        dialog.SetBounds(600, 100, 100, 100);
        auto* ok = Add(&dialog, {0, 0, 50, 50});
        bool refused = false;
        // The exchange yields false the first time and true from then on, so the first attempt to
        // close is refused and the second succeeds.
        dialog.OnCloseQuery = [&](TComponent*, bool& can_close) { can_close = std::exchange(refused, true); };
        ok->OnClick = [&](TComponent*) { dialog.ModalResult = mrYes; };
        // This has to be posted before ShowModal, which runs it from its own loop. The handler it
        // sits in goes on only when the dialog is closed.
        Application().Post([&] {
            EXPECT_TRUE(dialog.Active());
            // The button belongs to the blocked form. If the click got through, its handler would
            // open a second dialog inside the first.
            person.Click(button);
            Say("blocked");
            // The desktop lets a person activate any window.
            dialog.Input().Activated(false);
            // Activating the blocked form from outside must hand the activation back to the
            // dialog.
            form.Input().Activated(true);
            EXPECT_TRUE(dialog.Active());
            person.Click(ok);
            // Posted apart, so that the dialog can refuse the first close before the second click
            // sets the result again.
            Application().Post([&] { person.Click(ok); });
        });
        EXPECT_EQ(dialog.ShowModal(), mrYes);
        Say("closed");
    };
    person.Click(button);
    EXPECT_THAT(heard, ElementsAre("blocked", "closed"));
    EXPECT_TRUE(form.Active());
}

TEST_F(Program, ADialogDeletedWhileOpenEndsCancelled)
{
    auto* dialog = new TForm(&form, fkDialog);
    // The dialog is deleted from within its own modal loop, and ShowModal still has to return a
    // result.
    Application().Post([=] { delete dialog; });
    EXPECT_EQ(dialog->ShowModal(), mrCancel);
    EXPECT_TRUE(form.Active());
    FreeDeletedComponents();
}

TEST_F(Program, KeysNobodyWantsReachTheDefaultButtonAndMarkedLetters)
{
    struct Button : TWinControl {
        using TWinControl::TWinControl;
        // The comma expression clicks only if the key matches, and then reports the key as used.
        bool DialogKey(TKey key, TShiftState) override { return key == VK_RETURN && (Click(), true); }
        bool DialogChar(std::string_view letter) override { return letter == "b" && (Click(), true); }
    };
    auto* edit = Add(&form, {0, 0, 50, 50});
    // The button sits inside another control and never has the focus, so both keys must be passed
    // down through the form to find it.
    auto* button = Add<Button>(Add(&form, {0, 50, 50, 100}), {0, 0, 10, 10});
    int clicks = 0;
    button->OnClick = [&](TComponent*) { clicks++; };
    edit->SetFocus();
    person.Key(VK_RETURN);
    person.Key('B', ssAlt);
    EXPECT_EQ(clicks, 2);
    // A disabled button is passed over, and the count stays at 2.
    button->SetEnabled(false);
    person.Key(VK_RETURN);
    EXPECT_EQ(clicks, 2);
}

TEST_F(Program, AnOpenPopupTakesTheKeysWhileItsFormStaysActive)
{
    TForm popup(&form, fkPopup);
    popup.SetBounds(0, 0, 50, 50);
    auto* list = Add(&popup, {0, 0, 50, 50});
    list->OnKeyDown = [&](TComponent*, TKey&, TShiftState) { Say("list"); };
    popup.Show();
    person.Key(VK_DOWN);
    // Showing the popup alone does not redirect the keys. They follow once a control in it has the
    // focus, and return when it hides.
    EXPECT_THAT(heard, ElementsAre());
    list->SetFocus();
    EXPECT_TRUE(form.Active());
    EXPECT_TRUE(list->Focused());
    person.Key(VK_DOWN);
    popup.Hide();
    person.Key(VK_DOWN);
    EXPECT_THAT(heard, ElementsAre("list"));
}

// Application.

TEST_F(Program, WhatAHandlerThrowsIsReportedAndTheProgramGoesOn)
{
    Application().OnException = [&](const std::exception& error) { Say(error.what()); };
    auto* button = Add(&form, {0, 0, 50, 50});
    button->OnClick = [](TComponent*) { throw std::runtime_error("click"); };
    person.Click(button);
    Application().Post([] { throw std::runtime_error("task"); });
    Application().ProcessMessages();
    TTimer timer(nullptr);
    // The timer gets the same throwing handler, which accounts for the second "click" at the end.
    timer.OnTimer = button->OnClick;
    Clock::Main().Advance(timer.Interval());
    EXPECT_THAT(heard, ElementsAre("click", "task", "click"));
}

TEST_F(Program, AHandlerThatThrowsLeavesNothingHalfDone)
{
    struct Painter : TWinControl {
        using TWinControl::TWinControl;
        void Paint() override { throw std::runtime_error("paint"); }
    };
    struct Button : TWinControl {
        using TWinControl::TWinControl;
        void Paint() override { canvas_.FillRect(ClientRect(), clRed); }
    };
    Application().OnException = [&](const std::exception& error) { Say(error.what()); };
    TForm dialog(&form, fkDialog);
    dialog.SetBounds(600, 100, 100, 100);
    Add<Painter>(&dialog, {50, 50, 100, 100});
    auto* const ok = Add<Button>(&dialog, {0, 0, 50, 50});
    ok->OnClick = [&](TComponent*) {
        // The result is set before the throw and must still count, so the dialog goes on to ask
        // whether it may close.
        dialog.ModalResult = mrOk;
        throw std::runtime_error("click");
    };
    ok->OnMouseUp = [&](auto...) { Say("up"); };
    dialog.OnShow = [](TComponent*) { throw std::runtime_error("show"); };
    bool refused = false;
    // Throws on the first query, which keeps the dialog open, and leaves can_close as it came on
    // the second, which lets it close.
    dialog.OnCloseQuery = [&](TComponent*, bool&) {
        if (!std::exchange(refused, true))
            throw std::runtime_error("close");
    };
    Application().Post([&] {
        EXPECT_TRUE(dialog.Active());
        person.Click(ok);
        Application().Post([&] { person.Click(ok); });
    });
    EXPECT_EQ(dialog.ShowModal(), mrOk);
    EXPECT_FALSE(dialog.Visible());
    EXPECT_TRUE(form.Active());
    // The first click throws, but the mouse up still arrives. The failed query then leaves the
    // dialog open for the second click, after which it closes without another error.
    EXPECT_THAT(heard, ElementsAre("show", "paint", "click", "up", "close", "click", "up"));
    // The painter beside it threw, yet the button was painted and reached the window.
    EXPECT_EQ(TCanvas(HeadlessHost::WindowOf(dialog).picture).Pixel(10, 10), clRed);
}

// Each of these handlers is called on the way of a deletion, which nothing may stop.
TEST_F(Program, WhatAHandlerThrowsKeepsNothingFromBeingDeleted)
{
    Application().OnException = [&](const std::exception& error) { Say(error.what()); };
    // Makes a handler that fits any event and throws the given text. The text is copied into it,
    // so the handler may outlive this call.
    auto const fail = [](std::string what) { return [=](auto...) { throw std::runtime_error(what); }; };
    auto* const top = Add(&form, {0, 0, 400, 50});
    auto* const rest = Add(&form, {0, 50, 400, 300});
    top->Align = alTop;
    rest->Align = alClient;
    rest->OnResize = fail("sibling resized");
    // Both branches have to give a bool, and a throw may stand for either. All messages but the
    // destruction pass through unhandled.
    top->AddHook(
        [&](TMessage& message) { return message.Msg == WM_DESTROY ? throw std::runtime_error("hook") : false; });
    {
        TForm second(nullptr);
        second.OnDestroy = fail("destroyed");
        second.OnDeactivate = fail("deactivated");
        second.Show();
        // Set after the second form is shown, so it first fires when that form goes at the end of
        // the block and activation returns here.
        form.OnActivate = fail("activated");
    }
    EXPECT_TRUE(form.Active());
    // Deleting the aligned control first meets the throwing hook and then makes its sibling fill
    // the form, whose resize handler throws as well.
    delete top;
    EXPECT_EQ(rest->Bounds(), form.ClientRect());
    EXPECT_EQ(form.Controls().size(), 1u);

    // What a handler catches itself is nobody else's business.
    auto* const last = new TForm(nullptr);
    last->OnDestroy = [&](TComponent*) { EXPECT_THROW(rest->OnResize(rest), std::runtime_error); };
    delete last;
    // The deactivation handler of the dying form is not heard, nor is the exception caught inside
    // the last handler.
    EXPECT_THAT(heard, ElementsAre("destroyed", "activated", "hook", "sibling resized"));
}

TEST_F(Program, WhatAHandlerThrowsKeepsNoPressOrDragFromEnding)
{
    struct Sender : TWinControl {
        using TWinControl::TWinControl;
        // Beginning a drag ends the press, which is how this is reached in both halves of the
        // test.
        void MouseCancel() override { throw std::runtime_error("press ended"); }
        void DoExit() override { throw std::runtime_error("left"); }
    };
    Application().OnException = [&](const std::exception& error) { Say(error.what()); };
    auto const fail = [](std::string what) { return [=](auto...) { throw std::runtime_error(what); }; };
    auto* const card = Add<Sender>(&form, {0, 0, 50, 50});
    auto* const target = Add(&form, {50, 0, 100, 50});
    auto* const other = Add(&form, {100, 0, 150, 50});
    card->OnEndDrag = fail("drag ended");
    target->OnDragOver = [](TComponent*, TComponent*, int, int, TDragState state, bool& accept) {
        accept = true;
        if (state == dsDragLeave)
            throw std::runtime_error("drag left");
    };
    target->OnDragDrop = fail("dropped");
    auto const drag = [&] {
        person.MoveTo(card->ClientToScreen({5, 5}));
        person.Press();
        // The drag is started at once, without waiting for the pointer to travel.
        card->BeginDrag(true);
        person.MoveTo(target->ClientToScreen({5, 5}));
    };
    drag();
    person.Release();
    // The exchange hands over what was heard and empties the list for the second half.
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("press ended", "dropped", "drag ended"));

    card->SetFocus();
    drag();
    // The card is moved to another parent while it has the focus and is being dragged. It must
    // lose both and still arrive, though the handlers on the way throw.
    card->SetParent(other);
    EXPECT_EQ(card->Parent(), other);
    EXPECT_TRUE(card->CanFocus());
    EXPECT_FALSE(card->Dragging());
    EXPECT_THAT(heard, ElementsAre("press ended", "left", "drag left"));
}

TEST_F(Program, WhatAHandlerThrowsKeepsNobodyElseFromTheirPlace)
{
    Application().OnException = [&](const std::exception& error) { Say(error.what()); };
    auto* const left = Add(&form, {0, 0, 100, 50});
    auto* const rest = Add(&form, {0, 50, 400, 300});
    left->OnResize = [](TComponent*) { throw std::runtime_error("resized"); };
    left->Align = alLeft;
    rest->Align = alClient;
    left->SetWidth(150);
    EXPECT_EQ(rest->Bounds(), (TRect{150, 0, 400, 300}));
    form.SetBounds(0, 0, 500, 200);
    EXPECT_EQ(rest->Bounds(), (TRect{150, 0, 500, 200}));
    // One for each change of size: the alignment stretches the height from 50 to 300, the width
    // becomes 150, and the smaller form cuts the height to 200.
    EXPECT_THAT(heard, ElementsAre("resized", "resized", "resized"));
}

TEST_F(Program, ACentredFormStaysInReach)
{
    TForm large(nullptr);
    large.SetBounds(0, 0, 2000, 2000);
    large.Position = poScreenCenter;
    large.Show();
    // Centring a form larger than the screen would push its corner outside. It is held at the left
    // edge and one caption height down, so the caption can be grasped.
    EXPECT_EQ(large.Bounds().TopLeft(), (TPoint{0, kCaptionHeight}));
}

TEST_F(Program, AThreadRunsWorkOnTheMainOneEvenWhileThatWaitsForIt)
{
    std::atomic<bool> finished = false;
    std::thread::id worked_on;
    std::thread thread([&] {
        Application().Synchronize([&] { worked_on = std::this_thread::get_id(); });
        // An exception from synchronized work returns to the thread that asked, and is not
        // reported on the main one.
        EXPECT_THROW(Application().Synchronize([] { throw std::runtime_error("for the thread"); }), std::runtime_error);
        finished = true;
    });
    // Joining straight away would block the main thread while the other waits for it to do the
    // work. WaitFor keeps serving such requests until the flag is set.
    Application().WaitFor([&] { return finished.load(); });
    thread.join();
    EXPECT_EQ(worked_on, std::this_thread::get_id());
}

TEST_F(Program, WhatAnotherThreadThrowsIsToldOnTheMainOne)
{
    Application().OnException = [&](const std::exception& error) { Say(error.what()); };
    // The thread has ended before anything is compared, yet nothing is heard until the main thread
    // processes its messages. Thus the list is touched by one thread alone.
    std::jthread([] { Application().Guard([] { throw std::runtime_error("too large"); }); }).join();
    EXPECT_THAT(heard, ElementsAre());
    Application().ProcessMessages();
    EXPECT_THAT(heard, ElementsAre("too large"));
}

TEST_F(Program, WaitingMovesTheClockToTheNextTimerAndNeverHangs)
{
    {
        TTimer timer(nullptr);
        timer.OnTimer = [&](TComponent*) { Say("tick"); };
        // With nothing else to do, waiting moves the clock to the timer, so the test takes no real
        // time.
        Application().ProcessMessages(true);
    }
    EXPECT_THAT(heard, ElementsAre("tick"));
    // The timer is gone with its block and nothing can end the wait any more, so after a short
    // patience it throws instead of hanging.
    host.patience = std::chrono::milliseconds(1);
    EXPECT_THROW(Application().ProcessMessages(true), std::logic_error);
}

TEST_F(Program, TheWindowKnowsCursorAndPlaceOfText)
{
    struct Edit : TWinControl {
        using TWinControl::TWinControl;
        TRect TextCursor() const override { return {3, 2, 4, 12}; }
    };
    auto* edit = Add<Edit>(&form, {10, 10, 100, 30});
    edit->Cursor = crIBeam;
    edit->SetFocus();
    person.MoveTo(edit);
    auto& window = HeadlessHost::WindowOf(form);
    EXPECT_EQ(window.cursor, crIBeam);
    // The control's own rectangle moved by its place: 3 + 10 = 13 and 2 + 10 = 12.
    EXPECT_EQ(window.text_cursor, (TRect{13, 12, 14, 22}));
    // The screen's cursor overrides that of the control, and the default gives it back, both
    // without the pointer moving.
    Screen().SetCursor(crHourGlass);
    EXPECT_EQ(window.cursor, crHourGlass);
    Screen().SetCursor(crDefault);
    EXPECT_EQ(window.cursor, crIBeam);
}

}
}
