/*
 * Checks where controls end up when parents, neighbours and handlers change their sizes, how Tab
 * moves between them, and how they inherit colour and font. The tests build small trees with Add,
 * change one control and compare the bounds of others, since a change has to spread without an
 * extra call. A rectangle in braces holds left, top, right and bottom, while SetBounds with four
 * numbers takes left, top, width and height.
 */
#include "desk.h"

namespace ui {

// GoogleTest finds this by its name and prints the four edges when a comparison fails.
void PrintTo(const TRect& rect, std::ostream* out)
{
    *out << rect.left << ',' << rect.top << ',' << rect.right << ',' << rect.bottom;
}

namespace {

using testing::ElementsAre;

class Layout : public Desk { };

TEST_F(Layout, AnchorsHoldTheirDistancesHoweverOftenTheParentChanges)
{
    struct {
        TAnchors anchors;
        // The parent grows by 100 and 50 in the end. Held only on the right, the child keeps its
        // 50 to that edge and moves from 10 to 110. Held on neither side, it moves by half the
        // growth, from 10 to 60.
        TRect expected;
    } const cases[] = {
        {{akLeft, akTop}, {10, 20, 50, 60}},
        {{akRight, akTop}, {110, 20, 150, 60}},
        {{akLeft, akRight, akBottom}, {10, 70, 150, 110}},
        {{akTop, akBottom}, {60, 20, 100, 110}},
    };
    for (auto& c : cases) {
        auto* parent = Add(&form, {0, 0, 100, 100});
        auto* child = Add(parent, {10, 20, 50, 60});
        child->Anchors = c.anchors;
        // At size zero the distances no longer fit, so they must be remembered and not measured
        // again from the squeezed child.
        parent->SetBounds({0, 0, 0, 0});
        parent->SetBounds({0, 0, 33, 7});
        parent->SetBounds({0, 0, 200, 150});
        EXPECT_EQ(child->Bounds(), c.expected);
    }
}

TEST_F(Layout, AlignedControlsShareTheirParent)
{
    auto* parent = Add(&form, {0, 0, 200, 100});
    auto add = [&](TAlign align) {
        auto* child = Add(parent, {0, 0, 30, 10});
        child->Align = align;
        return child;
    };
    // The client comes first here and still gets what the others leave. Top and bottom take the
    // full width, then left and right share the height between them.
    auto* client = add(alClient);
    auto* left = add(alLeft);
    auto* top = add(alTop);
    auto* right = add(alRight);
    auto* bottom = add(alBottom);
    EXPECT_EQ(top->Bounds(), (TRect{0, 0, 200, 10}));
    EXPECT_EQ(bottom->Bounds(), (TRect{0, 90, 200, 100}));
    EXPECT_EQ(left->Bounds(), (TRect{0, 10, 30, 90}));
    EXPECT_EQ(right->Bounds(), (TRect{170, 10, 200, 90}));
    EXPECT_EQ(client->Bounds(), (TRect{30, 10, 170, 90}));

    top->Hide();
    bottom->SetHeight(20);
    left->Constraints = {.min_width = 50};
    delete right;
    EXPECT_EQ(client->Bounds(), (TRect{50, 0, 200, 80}));
}

TEST_F(Layout, AControlThatKeepsItsOwnSizeStaysAtItsEdge)
{
    auto* bar = Add(&form, {0, 0, 100, 10});
    // The handler changes the height in the middle of the alignment, and the bar has to move up to
    // 275 to stay on the bottom edge.
    bar->OnResize = [&](TComponent*) { bar->SetHeight(25); };
    bar->Align = alBottom;
    auto* rest = Add(&form, {});
    rest->Align = alClient;
    EXPECT_EQ(bar->Bounds(), (TRect{0, 275, 400, 300}));
    EXPECT_EQ(rest->Bounds(), (TRect{0, 0, 400, 275}));
}

TEST_F(Layout, AListenerRefusesAndChangesSizes)
{
    auto* panel = Add(&form, {10, 10, 60, 60});
    panel->OnCanResize = [](TComponent*, TSize& size, bool& accept) {
        size.width = size.width / 10 * 10;
        accept = size.width <= 200;
    };
    panel->OnConstrainedResize = [](TComponent*, TControl::Limits& limits) { limits.max_height = 80; };
    // The handler rounds the width from 109 down to 100, and the limit cuts the height to 80.
    panel->SetBounds(0, 0, 109, 100);
    EXPECT_EQ(panel->Bounds(), (TRect{0, 0, 100, 80}));
    // A width of 250 is refused, and the move to -50 is refused with it.
    panel->SetBounds(-50, 0, 250, 40);
    EXPECT_EQ(panel->Bounds(), (TRect{0, 0, 100, 80}));
    panel->SetLeft(5);
    EXPECT_EQ(panel->Bounds(), (TRect{5, 0, 105, 80}));

    // It keeps clear of others although it refuses the width of the form.
    panel->Align = alTop;
    // Its top of -1 puts it before the panel, which moves down by its height of 30.
    auto* above = Add(&form, {0, -1, 10, 29});
    above->Align = alTop;
    EXPECT_EQ(panel->Bounds(), (TRect{0, 30, 100, 110}));
}

TEST_F(Layout, AWindowGoesBackToTheSizeThatItsFormKeeps)
{
    TRect const kept = form.Bounds();
    form.OnCanResize = [](TComponent*, TSize& size, bool& accept) { accept = size.width < 500; };
    HeadlessWindow& window = HeadlessHost::WindowOf(form);
    // The width grows from 400 to 500, which the handler just refuses, so the window has to be set
    // back as well.
    window.bounds = {0, 100, 500, 400}; // by its left edge
    form.Input().Moved(window.bounds);
    EXPECT_EQ(form.Bounds(), kept);
    EXPECT_EQ(window.bounds, kept);
}

TEST_F(Layout, TabGoesThroughTheOrderAndTreatsACompositeAsOneStop)
{
    auto* third = Add(&form, {0, 0, 10, 10});
    auto* panel = Add(&form, {0, 20, 100, 40});
    panel->TabStop = false;
    auto* fourth = Add(panel, {0, 0, 10, 10});
    auto* first = Add(&form, {0, 50, 10, 60});
    first->TabOrder = 0;
    auto* second = Add(&form, {0, 70, 10, 80});
    second->TabOrder = 1;
    auto* inner = Add(second, {0, 0, 5, 5});
    inner->TabStop = false;
    Add(&form, {0, 90, 10, 100})->SetEnabled(false);
    // Coming to the front changes what covers what, but not the order of the tab stops.
    third->BringToFront();

    std::vector<const TWinControl*> visited;
    auto press = [&](TShiftState shift) {
        person.Key(VK_TAB, shift);
        visited.push_back(form.ActiveControl());
    };
    first->SetFocus();
    press({});
    inner->SetFocus();
    press({});
    press({});
    press({});
    press(ssShift);
    press(ssShift);
    press(ssShift);
    // Shift and Tab from inside the composite lead to the control before it and not to the
    // composite itself.
    inner->SetFocus();
    press(ssShift);
    EXPECT_THAT(visited, ElementsAre(second, third, fourth, first, fourth, third, second, first));
}

TEST_F(Layout, FontsAndColoursFollowTheParentUntilOneIsSet)
{
    auto* panel = Add(&form, {});
    auto* follower = Add(panel, {});
    auto* own = Add(panel, {});
    own->Color = clRed;
    form.Color = clBlue;
    form.Font = form.Font->With(fsBold);
    EXPECT_EQ(follower->Color, clBlue);
    EXPECT_TRUE(follower->Font->style.Has(fsBold));
    EXPECT_EQ(own->Color, clRed);
    // Takes up the parent's colour at once, without waiting for its next change.
    own->ParentColor = true;
    EXPECT_EQ(own->Color, clBlue);
}

}
}
