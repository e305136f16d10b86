/*
 * Shows two memos: one wraps text in three scripts, has the focus and a selection, and logs its
 * changes; the other leaves long lines whole.
 */
#include "platform/ui/widgets/memo.h"
#include "sample.h"

namespace gallery {
namespace {

using namespace ui;

Sample const memo("ui.TMemo",
    [](Stage& stage) {
        auto* const memo = stage.Add<TMemo>({10, 10, 230, 130});
        memo->ScrollBars = ssVertical;
        memo->SetText("In summer the way up to the hut is easy: two hours through the wood, one over the meadows.\n\n"
                      "夏は小屋まで簡単に登れます。森の中を二時間、草原を一時間歩きます。\n\n"
                      "Летом подняться к хижине легко: два часа лесом, час лугами.");
        memo->SetFocus();
        memo->Select(3, 6);
        stage.Log("OnChange", memo->OnChange);

        auto* const poem = stage.Add<TMemo>({10, 140, 230, 220});
        poem->WordWrap = false;
        // Without wrapping, the first line runs past the right edge, so a horizontal bar is needed
        // too.
        poem->ScrollBars = ssBoth;
        poem->SetText("Lines that are too long for their place are not broken here\nbut move");
    },
    {240, 230});

}
}
