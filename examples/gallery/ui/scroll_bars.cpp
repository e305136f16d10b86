/*
 * Shows skinned scroll bars: upright, lying, frozen in two states, disabled, and with a small
 * range. One local function makes them all with the same page and position, and returns the bar
 * for further changes.
 */
#include "platform/ui/pack/controls/skin_scroll_bar.h"
#include "skinned.h"

namespace gallery {
namespace {

Sample const scroll_bar("ui.TspSkinScrollBar",
    [](Stage& stage) {
        auto const add = [&]<class Bar = TspSkinScrollBar>(const TRect& place, TScrollBarKind kind) {
            // The skin has a section for each direction, so the kind decides on the section as
            // well as on the bar itself.
            auto* const bar = AddSkinned<Bar>(stage, place, kind == sbVertical ? "vscrollbar" : "hscrollbar");
            bar->Kind = kind;
            bar->PageSize = 30;
            bar->Position = 40;
            stage.Log("OnChange", bar->OnChange);
            return bar;
        };
        add({10, 10, 27, 190}, sbVertical);
        add({40, 10, 240, 27}, sbHorizontal);
        add.operator()<Frozen<TspSkinScrollBar, skActive>>({40, 40, 240, 57}, sbHorizontal);
        add.operator()<Frozen<TspSkinScrollBar, skDown>>({40, 70, 240, 87}, sbHorizontal);
        add({40, 100, 240, 117}, sbHorizontal)->SetEnabled(false);
        // Max drops below the page of 30 and the position of 40 that are already set.
        add({40, 130, 240, 147}, sbHorizontal)->Max = 20;
    },
    {250, 200});

}
}
