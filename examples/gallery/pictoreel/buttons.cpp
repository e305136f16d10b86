/*
 * Sets up two bars of animated buttons side by side, one for each animation type, and plays a
 * little mouse input on them. Each bar gets its own three lists of discs, which differ in size and
 * opacity. The clock is moved on only once both bars have had their input, so both animations have
 * run for the same time.
 */
#include "../ui/skinned.h"
#include "pictoreel/controls/animate_buttons.h"
#include "platform/ui/draw/smooth.h"

namespace gallery {
namespace {

using namespace pictoreel;

// Discs in some colours.
TImageList* Discs(TComponent* owner, int size, int opacity)
{
    auto* const list = new TImageList(owner, size, size);
    for (uint32_t color : {0x2563EBu, 0x16A34Au, 0xD97706u}) {
        TBitmap picture(size, size);
        TCanvas canvas(picture);
        // Leaves a margin of one pixel on each side: with a size of 32 the disc reaches from 1 to
        // 31.
        TSmoothCanvas(canvas).Ellipse({1, 1, size - 1.0, size - 1.0}).Fill(Hex(color), opacity);
        list->Add(picture);
    }
    return list;
}

Sample const sample("pictoreel.TKVZAnimateButtons",
    [](Stage& stage) {
        int left = 10;
        for (auto type : {abTransparent, abStretch}) {
            auto* const buttons = AddSkinned<TKVZAnimateButtons>(stage, {left, 10, left + 100, 250});
            buttons->SmallImage = Discs(buttons, 32, 120);
            buttons->SelectImage = Discs(buttons, 48, 255);
            buttons->DownImage = Discs(buttons, 40, 255);
            buttons->BtnInterval = 40;
            buttons->TextOffset = 22;
            buttons->AnimationType = type;
            buttons->ShowHint = true;
            buttons->SetButton(0, {"Photos", "Choose the photos"});
            buttons->SetButton(1, {"Music", "Choose the music"});
            buttons->SetButton(2, {"Disc", "", false});
            buttons->OnClick = [](TComponent*, int index) { Stage::Print("OnClick " + std::to_string(index)); };
            // The first is down, and the second on its way to the pointer.
            buttons->MouseDown(mbLeft, {}, 50, 36);
            buttons->MouseMove({}, 50, 108);
            // A width of 100 and a gap of 10: the bars start at 10 and 120, and the second ends at
            // 220.
            left += 110;
        }
        Clock::Main().Advance(250);
    },
    {230, 260});

}
}
