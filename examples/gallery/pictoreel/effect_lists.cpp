/*
 * Fills a list of text presets and two lists of audio effects, the latter in icon and in report
 * style. The pictures are drawn here: one photo behind the texts, a wave for each effect and a
 * small note. What is selected in the lists goes to the stage's log.
 */
#include "photos.h"
#include "pictoreel/storyboard/lists/audio_effects_list.h"
#include "pictoreel/storyboard/lists/text_list.h"
#include "platform/ui/draw/smooth.h"
#include "ui/skinned.h"

#include <cmath>

namespace gallery {
namespace {

using namespace pictoreel;

Sample const texts("pictoreel.TTextListView",
    [](Stage& stage) {
        auto* const list = AddSkinned<TTextListView>(stage, {12, 12, 468, 308});
        auto* const backs = new TImageList(&stage.Form(), 120, 90);
        backs->Add(Photo(2, {120, 90}));
        list->LargeImages = backs;
        // One preset is changed and added three times, so settings carry over unless they are set
        // again: the third is still bold and still has the start effect of the second.
        TextListView::TextPreset preset{"Plain white", {}};
        preset.Settings.brush.first_color = Hex(0xFFFFFF);
        list->AddPreset(-1, preset);
        preset.Name = "Golden title";
        preset.Settings.font.bold = true;
        preset.Settings.brush.first_color = Hex(0xFFD45E);
        preset.Settings.animation.start_effect = 2;
        list->AddPreset(-1, preset);
        preset.Name = "Blue, slanted";
        preset.Settings.font.italic = true;
        preset.Settings.brush.first_color = Hex(0x2563EB);
        preset.Settings.edge.color = Hex(0xFFFFFF);
        list->AddPreset(-1, preset);
        stage.Log("OnSelect", list->OnSelect);
    },
    {480, 320});

// A wave for each effect.
TImageList* Waves(Stage& stage)
{
    auto* const waves = new TImageList(&stage.Form(), 48, 36);
    for (int i = 0; i < 17; i++) {
        TBitmap picture(48, 36);
        TCanvas canvas(picture);
        TSmoothCanvas smooth(canvas);
        smooth.MoveTo({4, 18});
        // The sine is 0 at x = 4, so the curve begins at the point of MoveTo. It swings by at most
        // 13 around 18, from 5 to 31 in a picture 36 high. The remainder of i by 4 sets how fast
        // it swings, and the cosine, which is 1 throughout for i = 0, shapes it more with each i,
        // so waves of equal speed still differ.
        for (int x = 4; x <= 44; x++)
            smooth.LineTo(
                {double(x), 18 + 13 * std::sin((x - 4) * 0.16 * (1 + i % 4)) * std::cos((x - 24) * 0.02 * i)});
        smooth.Stroke(Hex(0x2563EB), 1.6);
        waves->Add(picture);
    }
    return waves;
}

Sample const sounds("pictoreel.TAudioEffectListView",
    [](Stage& stage) {
        // Drawn once and shared by both lists, as are the notes.
        TImageList* const waves = Waves(stage);
        auto* const notes = new TImageList(&stage.Form());
        TBitmap note(16, 16);
        TCanvas canvas(note);
        TSmoothCanvas(canvas)
            .Ellipse({3, 10, 8, 14})
            .Fill(Hex(0x6B7280))
            .MoveTo({7.5, 12})
            .LineTo({7.5, 2})
            .LineTo({12, 4})
            .Stroke(Hex(0x6B7280), 1.4);
        notes->Add(note);
        for (TViewStyle style : {vsIcon, vsReport}) {
            TRect const place = style == vsIcon ? TRect{12, 12, 380, 308} : TRect{392, 12, 588, 308};
            auto* const list = AddSkinned<TAudioEffectListView>(stage, place);
            list->ViewStyle = style;
            list->LargeImages = waves;
            list->SmallImages = notes;
            list->HideSelection = false;
            list->Fill(-1);
            stage.Log("OnSelect", list->OnSelect);
        }
    },
    {600, 320});

}
}
