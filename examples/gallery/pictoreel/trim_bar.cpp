/*
 * Registers a sample that shows the trim bar four times: plain, with selections and markers, with
 * fades and a narrowed view, and disabled. AddBar makes each bar and hooks up its events.
 * AddSelections then gives three of them the same contents, and what is set afterwards tells them
 * apart.
 */
#include "pictoreel/controls/trim_bar/trim_bar.h"
#include "../ui/skinned.h"

namespace gallery {
namespace {

using namespace pictoreel;

TKVZMultyTrim* AddBar(Stage& stage, const TRect& place)
{
    auto* const bar = AddSkinned<TKVZMultyTrim>(stage, place);
    // Comes before the handlers are attached, so the first value is not printed.
    bar->SetValue(2000);
    stage.Log("OnChange", bar->OnChange);
    stage.Log("OnEndChangingValue", bar->OnEndChangingValue);
    return bar;
}

void AddSelections(TKVZMultyTrim& bar)
{
    bar.Selections.Insert(0)->SetPositions(500, 2800, 2300, 1200);
    bar.Selections.Insert(1)->SetPositions(4000, 6500, 6500, 4000);
    bar.Markers.Insert(0)->SetValue(3400);
    bar.Markers.Insert(1)->SetValue(7500);
    bar.Markers.Insert(2)->SetValue(8500);
    bar.Markers[2]->SetFixed(true);
}

Sample const sample("pictoreel.TKVZMultyTrim",
    [](Stage& stage) {
        stage.Label({10, 8}, "A player's position");
        AddBar(stage, {10, 26, 490, 52});
        stage.Label({10, 66}, "Selections to cut, and markers");
        TKVZMultyTrim* const trim = AddBar(stage, {10, 84, 490, 110});
        AddSelections(*trim);
        trim->ShowBoundaryThumb = true;
        stage.Label({10, 124}, "Selections with fades; a part of the range is shown larger");
        TKVZMultyTrim* const zoomed = AddBar(stage, {10, 142, 490, 202});
        zoomed->UseFade = true;
        zoomed->ShowZoom = true;
        AddSelections(*zoomed);
        // Takes in 2800 and 4000, where one selection ends and the other begins, and the marker at
        // 3400, but leaves out the markers at 7500 and 8500.
        zoomed->SetViewRange(1800, 5000);
        stage.Label({10, 216}, "Disabled");
        TKVZMultyTrim* const disabled = AddBar(stage, {10, 234, 490, 260});
        AddSelections(*disabled);
        disabled->SetEnabled(false);
    },
    {500, 270});

}
}
