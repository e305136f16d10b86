/*
 * Registers the samples of panels, sliders and scroll bars. Each runs through the border styles in
 * kStyles and pairs them with a second setting, such as the bevel or the gradient. The two slider
 * classes take their skins in different ways, so ShowSliders is handed a function for that;
 * ShowScrollBars tells its two classes apart by type.
 */
#include "common/skin/suite_skin.h"
#include "disctorch/kvz/controls/kvzboundlessslider.h"
#include "disctorch/kvz/controls/kvzpanel.h"
#include "disctorch/kvz/controls/kvzscrollbar.h"
#include "skin.h"

namespace gallery {
namespace {

using namespace disctorch;

constexpr std::pair<TKVZBorderStyle, const char*> kStyles[] = {
    {sRect3D, "sRect3D"}, {sFlatRect, "sFlatRect"}, {sFlatRoundRect, "sFlatRoundRect"}};

Sample const panel("disctorch.TKVZPanel", [](Stage& stage) {
    // The form owns the picture, which the panels of the last column share after this function has
    // ended.
    auto* const picture = new TKVZShareImage(&stage.Form());
    TBitmap tile(16, 16);
    TCanvas(tile).Ellipse({3, 3, 13, 13}, clNone, Hex(0xDBE7FE));
    picture->Picture = tile;
    picture->ViewMode = pvmMosaic;
    int top = 10;
    for (auto [style, name] : kStyles) {
        int left = 10;
        for (TPanelBevel inner : {bvNone, bvLowered, bvRaised}) {
            auto* const panel = stage.Add<TKVZPanel>({left, top, left + 145, top + 60});
            panel->Caption = name;
            panel->BevelInner = inner;
            panel->BorderWidth = 4;
            panel->Style = style;
            if (inner == bvRaised)
                panel->ShareImage = picture;
            panel->SetSkinContainer(KvzSkin(stage));
            left += 155;
        }
        top += 70;
    }
});

// Callers name the Slider, as it cannot be deduced from a lambda. The lambdas must capture nothing
// to become plain function pointers, which is why the stage is passed to them.
template <class Slider>
void ShowSliders(Stage& stage, void (*dress)(Stage&, Slider&))
{
    int top = 10;
    for (auto [style, name] : kStyles)
        for (auto kind : {bsGradient, bsThumbs}) {
            auto* const slider = stage.Add<Slider>({10, top, 372, top + (kind == bsThumbs ? 12 : 24)});
            slider->Caption = name;
            slider->BorderStyle = style;
            slider->SliderStyle = kind;
            slider->ThumbLength = 120;
            slider->ThumbCount = 5;
            slider->ColorThumb = clHighlight;
            slider->SetRun(true);
            dress(stage, *slider);
            // Rows differ in height. With 24 for a gradient and 12 for thumbs, the tops are 10,
            // 44, 66, 100 and so on.
            top += slider->Height() + 10;
        }
    // The sliders already run, so this shows them in motion.
    Clock::Main().Advance(2000);
}

Sample const busy("disctorch.TKVZBoundlessSlider", [](Stage& stage) {
    ShowSliders<TKVZBoundlessSlider>(
        stage, [](Stage& stage, TKVZBoundlessSlider& slider) { slider.SetSkinContainer(KvzSkin(stage)); });
});

Sample const busy_in_pack("disctorch.TspKVZBoundlessSlider", [](Stage& stage) {
    ShowSliders<TspKVZBoundlessSlider>(stage, [](Stage& stage, TspKVZBoundlessSlider& slider) {
        // Without a skin on the stage the slider is left with its own look.
        if (stage.Skinned())
            slider.SetSkinData(&common::SuiteSkin());
    });
});

template <class Bar>
void ShowScrollBars(Stage& stage)
{
    int place = 10;
    for (auto [style, name] : kStyles)
        for (bool gradient : {false, true}) {
            // Vertical bars stand side by side, horizontal ones lie below each other; place is the
            // left edge or the top.
            bool const vertical = std::same_as<Bar, TKVZVScrollBar>;
            auto* const bar =
                stage.Add<Bar>(vertical ? TRect{place, 10, place + 17, 300} : TRect{10, place, 460, place + 17});
            bar->BorderStyle = style;
            bar->Gradient = gradient;
            bar->ThumbSize = 30;
            // The place also serves as a value: 10, 40 and so on up to 160, so that the thumbs
            // stand at different spots.
            bar->Value = place;
            bar->SetSkinContainer(KvzSkin(stage));
            // Attached after the value is set, so that the setup does not appear in the log.
            stage.Log("OnChange", bar->OnChange);
            place += 30;
        }
}

Sample const horizontal("disctorch.TKVZHScrollBar", ShowScrollBars<TKVZHScrollBar>);
Sample const vertical("disctorch.TKVZVScrollBar", ShowScrollBars<TKVZVScrollBar>);

}
}
