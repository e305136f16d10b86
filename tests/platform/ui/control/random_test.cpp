/*
 * Lets random controls and a random person act on one form and checks after each step that
 * everything still agrees. The controls keep their own account of focus, hover, press and drag
 * from the events they receive, and compare it with what the form says. Their handlers may in turn
 * change, move or delete controls, down to a limited depth. Finally the form's picture, kept up to
 * date step by step, must equal one composed from nothing. All choices come from one generator
 * seeded by the test parameter.
 */
#include "desk.h"

#include "platform/ui/control/composer.h"

#include <random>

namespace ui {
namespace {

// What controls and a person do to each other when nobody plans it.
class Chaos : public testing::TestWithParam<int> {
protected:
    // Gives Check one way to reach both kinds of control, which have different bases.
    struct Checked {
        virtual void CheckState() = 0;
    };

    template <class Base>
    class Wild : public Base, public Checked {
    public:
        explicit Wild(Chaos& chaos) : Base(&chaos.form), chaos_(chaos)
        {
            this->ControlStyle.Put(csOpaque, chaos.Chance(3));
            this->DragMode = chaos.Chance(4) ? dmAutomatic : dmManual;
            this->Color = chaos.Number(0xFFFFFF);
        }
        void Scribble() { this->canvas_.FillRect(chaos_.Place(), chaos_.Number(0xFFFFFF)); }
        // Compares the events received so far with the present state, so a lost or doubled event
        // shows up at the next check.
        void CheckState() override
        {
            EXPECT_EQ(inside_, this->MouseInside());
            EXPECT_TRUE(!pressed_ || chaos_.held);
            if constexpr (std::derived_from<Base, TWinControl>) {
                // A control counts as focused while the active control is itself or lies within
                // it, so enter and exit must also reach the parents.
                EXPECT_EQ(focused_, this->Contains(chaos_.form.ActiveControl()));
            }
            EXPECT_TRUE(!dragged_over_ || chaos_.held);
        }

        void MouseDown(TMouseButton, TShiftState, int, int) override
        {
            // Two presses without a release or a cancel between them fail here.
            EXPECT_FALSE(std::exchange(pressed_, true));
            if constexpr (std::derived_from<Base, TWinControl>)
                this->SetFocus();
            chaos_.Disturb();
        }
        void MouseUp(TMouseButton, TShiftState, int, int) override
        {
            EXPECT_TRUE(std::exchange(pressed_, false));
            chaos_.Disturb();
        }
        void MouseCancel() override
        {
            EXPECT_TRUE(std::exchange(pressed_, false));
            chaos_.Disturb();
        }
        void MouseEnter() override { Change(inside_, true); }
        void MouseLeave() override { Change(inside_, false); }
        void Click() override { chaos_.Disturb(); }
        void DragOver(TComponent*, int, int, TDragState state, bool& accept) override
        {
            accept = true;
            if (state != dsDragMove)
                Change(dragged_over_, state == dsDragEnter);
        }
        // A drop ends the hovering by itself, and a leave after it would fail in Change.
        void DragDrop(TComponent*, int, int) override { Change(dragged_over_, false); }

    protected:
        void Paint() override
        {
            Scribble();
            if (chaos_.Chance(10))
                chaos_.Disturb();
        }
        // Demands that the event really changes something. The new state is stored before Disturb,
        // which may delete this control or call its handlers again.
        void Change(bool& state, bool to)
        {
            EXPECT_NE(std::exchange(state, to), to);
            chaos_.Disturb();
        }

        Chaos& chaos_;
        bool pressed_ = false;
        bool inside_ = false;
        bool focused_ = false;
        bool dragged_over_ = false;
    };

    class Windowed : public Wild<TWinControl> {
    public:
        explicit Windowed(Chaos& chaos) : Wild(chaos) { TabStop = chaos.Chance(2); }
        void DoEnter() override { Change(focused_, true); }
        void DoExit() override { Change(focused_, false); }
        void KeyDown(TKey&, TShiftState) override { chaos_.Disturb(); }
    };

    Chaos() : random(GetParam())
    {
        form.SetBounds(0, 0, 200, 150);
        form.Show();
    }

    // Gives 0 to below - 1, so below must be at least 1.
    int Number(int below) { return std::uniform_int_distribution(0, below - 1)(random); }
    bool Chance(int one_in) { return Number(one_in) == 0; }
    // Corners run from -20 and sizes from 0, so places may be empty or reach beyond the form of
    // 200 by 150.
    TRect Place() { return TRect::At({Number(150) - 20, Number(120) - 20}, {Number(120), Number(90)}); }
    TControl* Any()
    {
        // References to deleted controls have become null and are dropped here, which keeps the
        // size of the list honest for the callers.
        std::erase(controls, nullptr);
        return controls.empty() ? nullptr : static_cast<TControl*>(controls[Number(controls.size())]);
    }

    void AddControl()
    {
        if (controls.size() > 30)
            return;
        TControl* const control =
            Chance(3) ? static_cast<TControl*>(new Wild<TGraphicControl>(*this)) : new Windowed(*this);
        // The parent is picked before the new control joins the list, so it cannot be its own. A
        // graphic control or none at all means the form.
        auto* const parent = dynamic_cast<TWinControl*>(Any());
        controls.push_back(control);
        control->SetParent(parent ? parent : &form);
        control->SetBounds(Place());
    }

    // Something happens inside a handler.
    void Disturb()
    {
        // Two of three calls do nothing, and from the depth of kCalm on nothing happens at all,
        // which keeps handlers from calling each other without end.
        if (depth >= kCalm || !Chance(3))
            return;
        depth++;
        HandlerScope const running;
        Change();
        depth--;
    }

    void Change()
    {
        // This also clears the list, so the size checked next counts living controls. Below twelve
        // one is added, so the control used in the switch is never null.
        TControl* const control = Any();
        if (controls.size() < 12)
            return AddControl();
        switch (Number(13)) {
        case 0:
            return delete control;
        case 1:
            // Three of four calls show the control, so hidden ones come back and the form does not
            // run empty. Enabling works the same way.
            return control->SetVisible(!Chance(4));
        case 2:
            return control->SetEnabled(!Chance(4));
        case 3:
            return control->SetBounds(Place());
        case 4:
            return control->BringToFront();
        case 5:
            // If the one picked is a graphic control, the cast gives null and the control is left
            // without a parent.
            return control->SetParent(Chance(2) ? &form : dynamic_cast<TWinControl*>(Any()));
        case 6:
            if (auto* windowed = dynamic_cast<TWinControl*>(control))
                windowed->SetFocus();
            return;
        case 7:
            return control->Repaint();
        case 8:
            control->Align = static_cast<TAlign>(Number(6));
            return;
        case 9:
            // One in three takes the region away. The others cut one rectangle out of another,
            // which may leave several pieces or nothing.
            return control->SetRegion(Chance(3) ? std::nullopt : std::optional(TRegion(Place()) - TRegion(Place())));
        case 10:
            TCanvas(control->Picture()).FillRect(Place(), Number(0xFFFFFF));
            return;
        case 11:
            if (Chance(5))
                OpenDialog();
            return;
        default:
            return AddControl();
        }
    }

    void OpenDialog()
    {
        TForm dialog(nullptr, fkDialog);
        // Posted first, as ShowModal returns only after its loop has run this.
        Application().Post([&] { dialog.ModalResult = mrOk; });
        EXPECT_EQ(dialog.ShowModal(), mrOk);
    }

    void Act()
    {
        switch (Number(8)) {
        case 0:
        case 1:
            // Points go up to 219 by 169, past the edge of the form, so the pointer also leaves
            // it.
            return person.MoveTo(TPoint{Number(220), Number(170)});
        case 2:
            held = true;
            return person.Press();
        case 3:
            held = false;
            return person.Release();
        case 4:
            return person.Key(VK_TAB, Chance(2) ? TShiftState(ssShift) : TShiftState());
        case 5:
            return person.Key(Chance(2) ? VK_ESCAPE : 'A');
        case 6:
            return person.TurnWheel(TPoint{Number(220), Number(170)}, 1);
        default:
            return Change();
        }
    }

    void Check()
    {
        const TWinControl* const focus = form.ActiveControl();
        EXPECT_TRUE(!focus || focus->CanFocus());
        if (!held) {
            EXPECT_EQ(Screen().CaptureControl(), nullptr);
        }
        // Controls deleted since the last pick are still in the list as null, and those without a
        // form have no state there to compare.
        for (TControl* control : controls)
            if (control && control->Form())
                dynamic_cast<Checked&>(*control).CheckState();
        ComparePictures();
    }

    // The form's picture is the one that would be put together anew.
    void ComparePictures()
    {
        // Composing calls Paint, which may disturb things. Raising the depth forbids that, so both
        // pictures are made from the same controls.
        int const before = std::exchange(depth, kCalm);
        TBitmap const shown = form.Compose();
        Composer anew;
        // Compose has just done all due painting. Were a control painted again here, it would
        // scribble something else and the pictures would differ.
        anew.Update(form);
        EXPECT_TRUE(shown == anew.Picture());
        depth = before;
    }

    static constexpr int kCalm = 3; // so deep in handlers nothing more happens
    std::mt19937 random;
    int depth = 0;
    bool held = false;
    std::vector<Ref<TControl>> controls;
    HeadlessHost& host = HeadlessHost::Install();
    // Members go in reverse order, so the form is destroyed while the generator, the depth and the
    // list still exist. The controls it owns may call handlers that use them.
    TForm form{nullptr};
    Person person;
};

TEST_P(Chaos, LeavesTheFormSound)
{
    // Stops at the first failure, since all later steps would build on a broken state. The trace
    // names the step, and the seed repeats it.
    for (int step = 0; step < 400 && !HasFailure(); step++) {
        SCOPED_TRACE(step);
        Act();
        Check();
    }
}

INSTANTIATE_TEST_SUITE_P(Seeds, Chaos, testing::Range(0, 40));

}
}
