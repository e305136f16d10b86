/*
 * Drops files on controls of a headless form and checks who receives them. The component puts
 * itself in the place of its target's drop handler and hands the paths to OnDragFinish. Moving it
 * to another target, or to none, must release the one before.
 */
#include "pictoreel/controls/drag_files.h"
#include "platform/ui/host/headless/headless.h"

#include <gmock/gmock.h>

namespace pictoreel {
namespace {

TEST(DragFiles, OneControlTakesThem)
{
    HeadlessHost::Install();
    TForm form(nullptr);
    form.SetBounds(0, 0, 300, 100);
    TWinControl storyboard(&form), clip(&form), other(&form);
    storyboard.SetParent(&form);
    storyboard.SetBounds(0, 0, 200, 100);
    clip.SetParent(&storyboard);
    clip.SetBounds(0, 0, 50, 50);
    other.SetParent(&form);
    other.SetBounds(200, 0, 100, 100);
    form.Show();

    std::vector<std::string> taken;
    auto* const files = new TKVZDragFiles(&form);
    files->OnDragFinish = [&](TComponent*, const std::vector<std::string>& paths) { taken = paths; };
    files->SetDragDropComponent(&storyboard);
    files->SetDragDropComponent(&storyboard);
    Person person;
    // The drop lands on a child of the target that takes no files itself, so it goes up to the
    // storyboard, with the paths in the order given.
    person.DropFiles(&clip, {"/b.jpg", "/a.jpg"});
    EXPECT_THAT(taken, testing::ElementsAre("/b.jpg", "/a.jpg"));
    person.DropFiles(&other, {"/c.jpg"});
    EXPECT_EQ(taken.size(), 2u);
    EXPECT_FALSE(form.Input().TakesFiles({250, 50}));
    files->SetDragDropComponent(nullptr);
    EXPECT_FALSE(form.Input().TakesFiles({100, 50}));

    std::vector<std::string> own;
    other.OnDropFiles = [&](const std::vector<std::string>& paths, TPoint) { own = paths; };
    // This target has a handler of its own, which is set aside now and must be back after the
    // deletion.
    files->SetDragDropComponent(&other);
    person.DropFiles(&other, {"/d.jpg"});
    EXPECT_THAT(taken, testing::ElementsAre("/d.jpg"));
    delete files;
    person.DropFiles(&other, {"/e.jpg"});
    EXPECT_THAT(own, testing::ElementsAre("/e.jpg")) << "who took them before takes them again";
}

}
}
