/*
 * Shows disk gauges, disk information, sliders and gradient panels, each in several settings next
 * to one another. The four samples share nothing but the way they are laid out: a loop goes
 * through the settings and moves the place on by a fixed step.
 */
#include "../ui/skinned.h"
#include "pictoreel/controls/boundless_slider.h"
#include "pictoreel/controls/disk_info.h"
#include "pictoreel/controls/gradient_panel.h"

namespace gallery {
namespace {

using namespace pictoreel;

Sample const gauge("pictoreel.TKVZDiskInfoView",
    [](Stage& stage) {
        int left = 10;
        // The gauges are 40 wide and 10 apart, so the fifth ends at 250.
        for (double value : {0.0, 10.0, 45.0, 80.0, 100.0}) {
            AddSkinned<TKVZDiskInfoView>(stage, {left, 10, left + 40, 50})->SetValue(value);
            left += 50;
        }
    },
    {260, 60});

Sample const drive("pictoreel.TKVZDiskInfo",
    [](Stage& stage) {
        AddSkinned<TKVZDiskInfo>(stage, {10, 10, 310, 100});
        auto* const planned = AddSkinned<TKVZDiskInfo>(stage, {10, 110, 310, 200});
        planned->EnableRemaining = true;
        planned->SetRemainingSpace(4.7e9);
    },
    {320, 210});

Sample const busy("pictoreel.TKVZBoundlessSlider",
    [](Stage& stage) {
        int top = 10;
        // Gives four sliders, each style first running and then with progress, at 10, 40, 70 and
        // 100 from the top.
        for (auto style : {bsGradient, bsThumbs})
            for (bool progress : {false, true}) {
                auto* const slider = AddSkinned<TKVZBoundlessSlider>(stage, {10, top, 310, top + 20});
                slider->SliderStyle = style;
                slider->ThumbLength = 90;
                slider->ColorThumb = clHighlight;
                slider->Caption = style == bsGradient ? "Building the disc" : "";
                // Each slider has just one of the two switched on.
                slider->SetRun(!progress);
                slider->SetProgress(progress);
                slider->SetPosition(60);
                top += 30;
            }
        // Comes after the loops, so that all four sliders exist when the time passes.
        Clock::Main().Advance(4000);
    },
    {320, 130});

Sample const gradient("pictoreel.TKVZGradientPanel",
    [](Stage& stage) {
        int top = 10;
        // The panels come in the order plain, transparent, vertical, vertical and transparent.
        for (bool vertical : {false, true})
            for (bool transparent : {false, true}) {
                auto* const panel = AddSkinned<TKVZGradientPanel>(stage, {10, top, 328, top + 20});
                panel->StartColor = clSilver;
                panel->EndColor = clWindow;
                panel->Vertical = vertical;
                panel->Transporent = transparent;
                top += 30;
            }
    },
    {338, 130});

}
}
