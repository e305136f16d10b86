#pragma once

#include "pictoreel/controls/timeline/ruler.h"
#include "pictoreel/controls/timeline/timeline.h"
#include "pictoreel/controls/timeline/track_area.h"
#include "tests/support/window_test.h"

namespace pictoreel {

// A timeline whose headers are 100 pixels wide and where a pixel is 10 units of time, and a person in front of it.
class TimelineDesk : public WindowTest {
protected:
    TimelineDesk()
    {
        form->SetBounds(0, 0, 1000, 325);
        ruler->SetMaxPos(9000);
        ruler->SetBounds(0, 0, 10, 25);
        timeline->HeadWidth = 100;
        timeline->SetLineHeight(50);
        timeline->MoveOnlySelectedObject = false;
        timeline->SetScale(ruler);
        form->Show();
        Application().ProcessMessages();
    }

    static TKIVSelection3* AddClip(TKIVLine3* line, double start, double end)
    {
        TKIVSelection3* const clip = line->AddSelection();
        clip->SetPos(start, end);
        return clip;
    }

    // Where a time lies on the screen, on a track or, without one, on the ruler.
    TPoint At(double time, const TKIVBaseLine3* row = nullptr) const
    {
        int const y = row ? timeline->Area().Top() + row->DrawRect().Centre().y : 12;
        return {timeline->PixelOf(time), y};
    }

    // So that the next press is not the second of a double click.
    static void Pause() { Clock::Main().Advance(kDoubleClickTime + 1); }
    static std::vector<double> Times(const TKIVSelection3* clip) { return {clip->StartPos(), clip->EndPos()}; }

    TKIVScaleSlider3* const ruler = new TKIVScaleSlider3(form);
    TKIVTimeLine3* const timeline = Add<TKIVTimeLine3>({0, 0, 1000, 325});
};

using testing::ElementsAre;

}
