/*
 * Drives MDI children inside one parent form and checks which child is active, where the focus
 * goes and where each child lies. The fixture builds three overlapping children with two fields
 * each, and the last one shown starts out active. Tests then act through a simulated person or
 * through direct calls, and read the result from the parent's active child, from the fields' focus
 * and from the composed picture. Activations are also written to a shared log, which shows their
 * order.
 */
#include "desk.h"

#include <functional>

namespace ui {
namespace {

class ChildForms : public Desk {
protected:
    ChildForms()
    {
        form.FormStyle = fsMDIForm;
        form.OnActivate = form.OnDeactivate = {};
        for (int i = 0; i < 3; i++)
            AddChild(i);
        // Showing the children has already activated them one after another, so the log is emptied
        // to leave a test with just the events it causes.
        log.clear();
    }
    // Fills slot i with a new child and two fields. The old pointer in the slot is overwritten and
    // not deleted, so whoever refills a slot must have seen the former child go first.
    void AddChild(int i)
    {
        TForm* const child = children[i] = new TForm(&form);
        child->FormStyle = fsMDIChild;
        // The corners lie at 20, 70 and 120, and each child is 150 by 100, so neighbours overlap
        // by 100 by 50 and the later one hides the corner of the earlier.
        child->SetBounds(20 + 50 * i, 20 + 50 * i, 150, 100);
        child->OnActivate = [=, this](TComponent*) { log += "+" + std::to_string(i); };
        child->OnDeactivate = [=, this](TComponent*) { log += "-" + std::to_string(i); };
        for (auto& field : fields[i]) {
            field = new TWinControl(child);
            field->SetParent(child);
            // The pointer difference is the index of the field, which gives tops of 10 and 40.
            field->SetBounds(10, 10 + 30 * (&field - fields[i]), 100, 20);
            field->TabStop = true;
        }
        child->Show();
    }

    TForm* children[3];
    TWinControl* fields[3][2];
    std::string log;
};

TEST_F(ChildForms, ComeToTheFrontWithTheirFocus)
{
    EXPECT_EQ(form.ActiveMDIChild(), children[2]);
    EXPECT_TRUE(fields[2][0]->Focused());
    // The point is (31, 61) in the form, left of and above child 1, which begins at 70, so it
    // meets child 0 uncovered.
    person.Click(fields[0][1]->ClientToScreen({1, 1}));
    EXPECT_EQ(form.ActiveMDIChild(), children[0]);
    // The old child hears of its loss before the new one hears of its gain, and each hears it
    // once.
    EXPECT_EQ(log, "-2+0");
    // The second field is chosen because a child that merely focused its first field on return
    // would otherwise pass too.
    fields[0][1]->SetFocus();
    children[1]->Activate();
    EXPECT_TRUE(fields[1][0]->Focused());
    children[0]->Activate();
    EXPECT_TRUE(fields[0][1]->Focused());
    // Focusing a field in a child that lies behind activates that child as well.
    fields[2][1]->SetFocus();
    EXPECT_EQ(form.ActiveMDIChild(), children[2]);
    EXPECT_EQ(children[2]->ActiveControl(), fields[2][1]);
    // A child in the background reports no active control, even though it finds its field again
    // once it is activated.
    EXPECT_EQ(children[0]->ActiveControl(), nullptr);
    EXPECT_TRUE(children[2]->Active());
    // When the parent's window loses activation, its front child no longer counts as active
    // either.
    form.Input().Activated(false);
    EXPECT_FALSE(children[2]->Active());
}

TEST_F(ChildForms, KeepTheKeysToThemselves)
{
    // The focus starts on the first field, so Tab goes to the second, wraps to the first and goes
    // on to the second, without entering a sibling.
    for (TWinControl* expected : {fields[2][1], fields[2][0], fields[2][1]}) {
        person.Key(VK_TAB);
        EXPECT_TRUE(expected->Focused());
    }
}

TEST_F(ChildForms, GiveWayToTheNextWhenTheyGo)
{
    children[2]->Close();
    EXPECT_EQ(form.ActiveMDIChild(), children[1]);
    EXPECT_TRUE(fields[1][0]->Focused());
    delete children[1];
    EXPECT_EQ(form.ActiveMDIChild(), children[0]);
    EXPECT_TRUE(fields[0][0]->Focused());
    // A closed child is only hidden, so its pointer is still good and it can be shown again, in
    // front.
    children[2]->Show();
    EXPECT_EQ(form.ActiveMDIChild(), children[2]);
    children[0]->SetWindowState(wsMinimized);
    children[2]->SetWindowState(wsMinimized);
    EXPECT_EQ(form.ActiveMDIChild(), nullptr);
}

// Each of six events is given a handler that deletes one of the children, possibly the sender
// itself, while activation, hiding and showing are still under way.
TEST_F(ChildForms, MayBeDeletedByTheirHandlers)
{
    std::function<void(int, TNotifyEvent)> const events[] = {
        [&](int i, auto act) { children[i]->OnActivate = act; },
        [&](int i, auto act) { children[i]->OnDeactivate = act; },
        [&](int i, auto act) { children[i]->OnShow = act; },
        [&](int i, auto act) { children[i]->OnHide = act; },
        [&](int i, auto act) { fields[i][0]->OnEnter = act; },
        [&](int i, auto act) { fields[i][0]->OnExit = act; },
    };
    for (auto& bind : events)
        for (int victim : {0, 1, 2}) {
            // These references become null when their form is deleted, which lets the loop below
            // see who is left. The plain pointers in children do not.
            std::vector<Ref<TForm>> all;
            for (int i : {0, 1, 2}) {
                delete children[i];
                AddChild(i);
                all.emplace_back(children[i]);
            }
            for (int i : {0, 1, 2})
                bind(i, [&](TComponent*) { delete static_cast<TForm*>(all[victim]); });
            for (int i : {0, 1, 2, 0}) {
                // The check is repeated before every call, since the call before it may have
                // deleted this child.
                if (all[i])
                    all[i]->Activate();
                if (all[i])
                    all[i]->Hide();
                if (all[i])
                    all[i]->Show();
                Application().ProcessMessages();
                EXPECT_TRUE(!form.ActiveMDIChild() || form.ActiveMDIChild()->Visible());
            }
            // Children inside an MDI parent are not listed among the forms of the screen, whether
            // they survived or not.
            EXPECT_EQ(Screen().Forms(), std::vector<TForm*>{&form});
            // Refills the empty slots, so that the next round can delete all three again. The
            // handlers must also come off, because they refer to all and victim, which end with
            // this round.
            for (int i : {0, 1, 2}) {
                if (!all[i])
                    AddChild(i);
                bind(i, {});
            }
        }
}

TEST_F(ChildForms, FollowTheSizeOfTheirForm)
{
    // Frames as any might draw them.
    for (TForm* child : children)
        child->SetFrame(new TWinControl(child), {4, 23, 4, 4});
    TRect const restored = children[1]->Bounds();
    children[0]->SetWindowState(wsMinimized);
    children[2]->SetWindowState(wsMinimized);
    children[1]->SetWindowState(wsMaximized);
    // A minimized child is just its frame, 23 + 4 = 27 high, and the second stands 160 further
    // right. In a width of 400 both fit, but 300 is less than 320, so the second moves up a row to
    // height - 54.
    for (TSize size : {TSize{400, 300}, {300, 200}}) {
        form.SetBounds(100, 100, size.width, size.height);
        EXPECT_EQ(children[1]->WindowBounds(), (TRect{0, 0, size.width, size.height}));
        EXPECT_EQ(children[0]->WindowBounds().TopLeft(), (TPoint{0, size.height - 27}));
        // The second finds no room beside it in the small form.
        EXPECT_EQ(children[2]->WindowBounds().TopLeft(),
            size.width == 400 ? (TPoint{160, size.height - 27}) : (TPoint{0, size.height - 54}));
    }
    // The way leads from maximized through minimized to normal, and the bounds from before the
    // maximizing must survive it.
    children[1]->SetWindowState(wsMinimized);
    children[1]->SetWindowState(wsNormal);
    EXPECT_EQ(children[1]->Bounds(), restored);
}

TEST_F(ChildForms, CanBeReachedBehindAMaximizedOne)
{
    // Lists the indices of all maximized children, so comparing with a single digit also proves
    // that no other child is maximized.
    auto const maximized = [&] {
        std::string numbers;
        for (int i = 0; i < 3; i++)
            if (children[i]->WindowState() == wsMaximized)
                numbers += std::to_string(i);
        return numbers;
    };
    TRect const restored = children[2]->Bounds();
    children[2]->SetWindowState(wsMaximized);
    // Ctrl+F6 goes on from child 2 to 0, and the maximized state moves along while the child left
    // behind gets its old bounds back.
    for (const char* expected : {"0", "1", "2", "0"}) {
        person.Key(VK_F1 + 5, ssCtrl);
        EXPECT_EQ(maximized(), expected);
        EXPECT_TRUE(fields[expected[0] - '0'][0]->Focused());
        EXPECT_EQ(form.ActiveMDIChild()->Bounds(), form.ClientRect());
    }
    EXPECT_EQ(children[2]->Bounds(), restored);
    // Child 0 is in front, so the next key would lead to child 1. Being minimized, that one is
    // passed over.
    children[1]->SetWindowState(wsMinimized);
    person.Key(VK_F1 + 5, ssCtrl);
    EXPECT_EQ(maximized(), "2");
    children[2]->SetWindowState(wsNormal);
    children[0]->Activate();
    EXPECT_EQ(maximized(), "");
    EXPECT_EQ(children[2]->Bounds(), restored);
}

TEST_F(ChildForms, AreSeenAndPressedAsTheyLie)
{
    for (int i = 0; i < 3; i++) {
        children[i]->Color = std::array{clRed, clBlue, clWhite}[i];
        auto* const frame = new TWinControl(children[i]);
        frame->Cursor = crSizeNS + i;
        children[i]->SetFrame(frame, {4, 23, 4, 4});
    }
    EXPECT_EQ(form.Compose().Pixel(100, 22), 0xFFFF0000);
    // The frame lies around the bounds: child 2 begins at 120, its frame at 97. Row 110 is
    // therefore in that frame, and child 1 shows through it.
    EXPECT_EQ(form.Compose().Pixel(140, 110), 0xFF0000FF); // below the frame of the last, whose picture is empty
    EXPECT_EQ(form.Compose().Pixel(140, 125), 0xFFFFFFFF);
    // The same point shows child 1 but belongs to the frame of child 2, whose cursor appears.
    person.MoveTo({&form, {140, 110}});
    EXPECT_EQ(HeadlessHost::WindowOf(form).cursor, crSizeNS + 2);
    // Child 1 begins at 70 and its frame at 47, so row 60 is a press on the frame alone, which is
    // enough to bring the child forward.
    person.Click({&form, {140, 60}});
    EXPECT_EQ(form.ActiveMDIChild(), children[1]);
    EXPECT_EQ(form.Compose().Pixel(140, 125), 0xFF0000FF);
    // A form without such children takes them for windows of their own.
    TForm plain(nullptr);
    auto* const other = new TForm(&plain);
    other->FormStyle = fsMDIChild;
    other->Show();
    EXPECT_TRUE(other->Window());
}

TEST_F(ChildForms, TakeTheirFocusAlong)
{
    auto* const child = new TForm(&form);
    auto* const field = new TWinControl(child);
    field->SetParent(child);
    // The focus is chosen while the form is neither an MDI child nor visible, and must still hold
    // once it is shown inside the parent.
    child->SetActiveControl(field);
    child->FormStyle = fsMDIChild;
    child->Show();
    EXPECT_TRUE(field->Focused());
    // The remembered field is gone before the child comes back, so the child must have forgotten
    // it and not focus a dead control.
    delete field;
    FreeDeletedComponents();
    children[0]->Activate();
    child->Activate();
    EXPECT_EQ(child->ActiveControl(), nullptr);
}

TEST_F(ChildForms, AreNoDialogs)
{
    auto* const another = new TForm(&form);
    another->FormStyle = fsMDIChild;
    // One child is already shown and the other never was. Both are refused, and the parent must
    // not be left locked by the attempt.
    for (TForm* child : {children[0], another}) {
        EXPECT_THROW(child->ShowModal(), std::logic_error);
        EXPECT_TRUE(form.TakesInput());
    }
}

}
}
