/*
 * Lets a random person loose on one gallery sample per seed and fails on unexpected exceptions and
 * on outdated pictures. The constructor opens the sample and puts Disturb into the events of its
 * controls. Each step of the test then calls Act for one action by mouse, key, clock or program,
 * and CheckPictures to compare what is shown with a fresh painting. All choices draw from one
 * generator seeded with the test parameter, so adding or moving a single draw changes what a seed
 * does from there on.
 */
#include "items.h"
#include "sample.h"

#include "platform/base/files.h"
#include "platform/ui/host/headless/headless.h"

#include <gmock/gmock.h>
#include <iostream>
#include <random>
#include <sstream>

namespace ui {
namespace {

// A person who does anything with any control of the gallery, while handlers do anything with the controls.
class RandomPerson : public testing::TestWithParam<int> {
protected:
    // A type of its own lets OnException tell the exceptions thrown on purpose from real faults.
    struct Thrown : std::runtime_error {
        Thrown() : std::runtime_error("thrown by a handler") { }
    };

    // The person may also look at the folders above, where nobody else shall change anything.
    static void SetUpTestSuite()
    {
        // Static, so the folder lasts until the program ends. It exists before the first
        // RandomPerson is made, so the own_folder of each test is created inside it.
        static base::TempFolder const apart;
        setenv("TMPDIR", apart.Location().c_str(), true);
    }

    RandomPerson() : random(GetParam())
    {
        setenv("XDG_CONFIG_HOME", own_folder.Location().c_str(), true);
        FillFolder();
        // A stream in a failed state drops what is written to it; the destructor clears it again.
        std::cout.setstate(std::ios::failbit); // samples print their events
        host.patience = std::chrono::milliseconds(200);
        // Has to be set before the sample opens, as its events may already throw through Disturb.
        Application().OnException = [](const std::exception& error) {
            EXPECT_TRUE(dynamic_cast<const Thrown*>(&error)) << error.what();
        };
        auto const& samples = gallery::Sample::All();
        sample = samples[Number(samples.size())];
        skinned = Chance(2);
        form = &gallery::Open(*sample, skinned).Form();
        Listen(*form);
        for (TComponent* component : form->Components())
            if (auto* const control = dynamic_cast<TControl*>(component))
                Listen(*control);
        close_dialogs.SetEnabled(true);
    }
    ~RandomPerson() override
    {
        // A button may still be down from a Press without a Release. The exception handler is
        // removed last, because deleting the form and the remaining messages can still run
        // handlers that throw.
        person.Release();
        if (form)
            delete static_cast<TForm*>(form);
        Application().ProcessMessages();
        Application().OnException = {};
        std::cout.clear();
    }

    // Samples show the current folder; the same seed finds the same files in it.
    void FillFolder()
    {
        for (int i = 0; i < 60; i++) {
            std::string const name = "Day " + std::to_string(i * 7);
            // Each fifth entry, beginning with "Day 0", becomes a folder and the others text
            // files: 12 folders and 48 files. Each file contains its own name.
            if (i % 5)
                ASSERT_TRUE(base::ReplaceFileQuickly(own_folder.Location() / (name + ".txt"), name));
            else
                std::filesystem::create_directory(own_folder.Location() / name);
        }
        std::filesystem::current_path(own_folder.Location());
    }

    // Gives 0 up to below - 1. The argument must be at least 1, since the distribution has no
    // valid range otherwise; callers check for empty lists first.
    int Number(size_t below) { return std::uniform_int_distribution(0, static_cast<int>(below) - 1)(random); }
    bool Chance(int one_in) { return Number(one_in) == 0; }
    TPoint Place()
    {
        TRect const window = form->WindowBounds();
        // Reaches up to 10 pixels beyond each edge: for a width of 100, x runs from -10 to 109.
        // The person thus also hits the outside of the window.
        return window.TopLeft() + TPoint{Number(window.Width() + 20) - 10, Number(window.Height() + 20) - 10};
    }
    TShiftState Shift()
    {
        TShiftState shift;
        for (TShiftKey key : {ssShift, ssCtrl, ssAlt})
            shift.Put(key, Chance(6));
        return shift;
    }
    // One that the program made, not a part of another.
    TControl* Any()
    {
        std::vector<TControl*> own;
        // Forms among the components are left out, so Change never deletes one or gives it another
        // parent. The result is null once no other control is left.
        for (TComponent* component : form->Components())
            if (auto* const control = dynamic_cast<TControl*>(component); control && !dynamic_cast<TForm*>(control))
                own.push_back(control);
        return own.empty() ? nullptr : own[Number(own.size())];
    }

    void Listen(TControl& control)
    {
        // Events the sample already handles keep their handlers, so its own code runs as well.
        for (TNotifyEvent* event : {&control.OnClick, &control.OnDblClick, &control.OnMouseEnter, &control.OnMouseLeave,
                 &control.OnResize, &control.OnStartDrag})
            if (!*event)
                *event = [this](TComponent*) { Disturb(); };
        for (TMouseEvent* event : {&control.OnMouseDown, &control.OnMouseUp})
            if (!*event)
                *event = [this](auto...) { Disturb(); };
        if (!control.OnMouseMove)
            control.OnMouseMove = [this](auto...) { Disturb(); };
        if (auto* const windowed = dynamic_cast<TWinControl*>(&control)) {
            windowed->OnEnter = windowed->OnExit = [this](TComponent*) { Disturb(); };
            windowed->OnKeyDown = windowed->OnKeyUp = [this](auto...) { Disturb(); };
            windowed->OnKeyPress = [this](auto...) { Disturb(); };
        }
        if (auto* const window = dynamic_cast<TForm*>(&control))
            for (TNotifyEvent* event : {&window->OnActivate, &window->OnDeactivate, &window->OnDestroy})
                if (!*event)
                    *event = [this](TComponent*) { Disturb(); };
    }
    void Disturb()
    {
        // While calm is set, the test stops before Chance, so no random number is used up by
        // events that must not disturb. About one in twelve of the other events goes on.
        if (calm || !form || !Chance(12))
            return;
        // The change raises events of its own, which would call Disturb again and nest without
        // end. The flag is lowered before the throw below, or the first exception would silence
        // all later handlers.
        calm = true;
        Change();
        calm = false;
        if (Chance(4))
            throw Thrown();
    }

    void Change()
    {
        HandlerScope const running;
        TControl* const control = Any();
        if (!control)
            return;
        switch (Number(10)) {
        case 0:
            if (Chance(3))
                delete control;
            return;
        case 1:
            // One time in three the parent is a random control, or none if that one cannot hold
            // others; it may be the control itself or one of its children, which SetParent has to
            // withstand. Otherwise one in four gets no parent, and the rest, half of all, go to
            // the form.
            return control->SetParent(Chance(3) ? dynamic_cast<TWinControl*>(Any()) : Chance(4) ? nullptr : form);
        case 2:
            return control->SetVisible(!Chance(3));
        case 3:
            return control->SetEnabled(!Chance(3));
        case 4:
            // One time in three the width is at most 11, and both sizes can be 0, so layouts have
            // to cope with no room at all.
            return control->SetBounds(control->Left(), control->Top(), Number(Chance(3) ? 12 : 400), Number(300));
        case 5:
            control->Font = TFont(*control->Font).With(Number(0xFFFFFF));
            return;
        case 6:
            if (auto* const windowed = dynamic_cast<TWinControl*>(control))
                windowed->SetFocus();
            return;
        case 7:
            return form->SetBounds(form->Left(), form->Top(), Number(900), Number(600));
        case 8:
            // Without an active child window this case changes items like the default.
            if (TForm* const page = form->ActiveMDIChild())
                return page->SetWindowState(static_cast<TWindowState>(Number(3)));
            return ChangeItems(*control);
        default:
            return ChangeItems(*control);
        }
    }
    void ChangeItems(TControl& control)
    {
        ItemsOfControl const items = ItemsOf(control);
        // Without items there is nothing to remove, so the choice falls to insert. It takes one
        // index more than there are items, since inserting behind the last is allowed.
        if (items.count > 0 && Chance(2))
            items.remove(Number(items.count));
        else if (items.insert)
            items.insert(Number(items.count + 1));
    }

    void Act()
    {
        constexpr TKey kKeys[] = {VK_TAB, VK_RETURN, VK_ESCAPE, VK_SPACE, VK_PRIOR, VK_NEXT, VK_END, VK_HOME, VK_LEFT,
            VK_UP, VK_RIGHT, VK_DOWN, VK_INSERT, VK_DELETE, VK_BACK, VK_APPS, VK_MULTIPLY, VK_F1 + 1, VK_F1 + 5,
            VK_F1 + 9};
        // Drawn in each step, even if the action uses no button.
        auto const button = Chance(4) ? mbRight : mbLeft;
        person.holding = Shift();
        switch (Number(12)) {
        case 0:
            return person.MoveTo(Place());
        case 1:
            // Press and Release are separate actions, so a button can stay down over several steps
            // while the pointer moves, time passes or controls disappear.
            return person.Press(button);
        case 2:
            return person.Release(button);
        case 3:
        case 4:
            return person.Click(Place(), button);
        case 5:
            return person.DoubleClick(Place());
        case 6:
            return person.Drag(Place(), Place());
        case 7:
            return person.TurnWheel(Place(), Chance(2) ? 1 : -1);
        case 8:
            return Clock::Main().Advance(Number(800));
        case 9:
            // Here the program makes a change outside any event. calm is not set, so events raised
            // by this change may disturb it in turn.
            return Application().Guard([this] { Change(); });
        default:
            // Keys need an active form to go to; without one the step activates the sample's form
            // instead.
            if (!Screen().ActiveForm())
                return form->Activate();
            return Chance(3) ? person.Type("a1") : person.Key(kKeys[Number(std::size(kKeys))], Shift());
        }
    }

    static void InvalidateAll(TControl& control)
    {
        control.Invalidate();
        // The frame is visited on its own, besides the children, so that it is painted anew too.
        if (auto* const form = dynamic_cast<TForm*>(&control); form && form->Frame())
            InvalidateAll(*form->Frame());
        if (auto* const parent = dynamic_cast<TWinControl*>(&control))
            for (TControl* child : parent->Controls())
                InvalidateAll(*child);
    }
    // The picture that is seen is the one that would be painted anew.
    void CheckPictures()
    {
        // Handlers that run during the painting must not change anything between the two pictures,
        // or the comparison would blame the wrong thing.
        calm = true;
        auto const forms = Screen().Forms();
        for (TForm* shown : forms) {
            if (!shown->Visible())
                continue;
            // A copy, because the second Compose may paint into the same bitmap.
            TBitmap const before = shown->Compose();
            InvalidateAll(*shown);
            const TBitmap& after = shown->Compose();
            // OldControl reads both pictures at the same places, so pictures of different sizes
            // are passed over.
            if (before == after || before.Size() != after.Size())
                continue;
            ADD_FAILURE() << "An old picture of " << OldControl(*shown, before, after);
        }
        calm = false;
    }
    static std::string OldControl(TForm& form, const TBitmap& before, const TBitmap& after)
    {
        for (int y = 0; y < after.Height(); y++)
            for (int x = 0; x < after.Width(); x++)
                if (before.Row(y)[x] != after.Row(y)[x]) {
                    // The pixel counts from the corner of the whole window, but Innermost expects
                    // a place counted from Bounds(). With the window at 100 and the bounds at 104,
                    // pixel 10 becomes 10 + 100 - 104 = 6.
                    TPoint const place = TPoint{x, y} + form.WindowBounds().TopLeft() - form.Bounds().TopLeft();
                    return form.Innermost(place, true)->ClassName() + " at " + std::to_string(x) + ", " +
                        std::to_string(y);
                }
        return "nothing";
    }

    std::mt19937 random;
    base::TempFolder const own_folder;
    HeadlessHost& host = HeadlessHost::Install();
    const gallery::Sample* sample;
    bool skinned;
    // Becomes empty when the form is deleted, whoever does it, so the loop and the destructor can
    // ask whether it still exists.
    Ref<TForm> form;
    Person person;
    bool calm = false;
    // Nobody else would answer them.
    TTimer close_dialogs{3000, [this](TComponent*) {
                             // The sample's own form is spared; any other active form, such as a
                             // dialog the person opened, is closed so that the run can go on.
                             if (TForm* const active = Screen().ActiveForm(); active && active != form)
                                 active->Close();
                         }};
};

TEST_P(RandomPerson, FindsNoFault)
{
    SCOPED_TRACE(sample->name + (skinned ? " with the skin" : ""));
    // Ends early when the form is gone or hidden, and after the first failure, so that the traced
    // step is the one that caused it.
    for (int step = 0; step < 100 && form && form->Visible() && !HasFailure(); step++) {
        SCOPED_TRACE(step);
        Act();
        CheckPictures();
    }
}

// SEEDS="1000 2000" runs all from 1000 to 1999 in place of the few.
auto Seeds()
{
    int first = 0;
    int end = 40;
    if (const char* const wanted = getenv("SEEDS"))
        std::istringstream(wanted) >> first >> end;
    // Range leaves out its end, so without SEEDS the seeds 0 to 39 run.
    return testing::Range(first, end);
}

INSTANTIATE_TEST_SUITE_P(Seeds, RandomPerson, Seeds());

}
}
