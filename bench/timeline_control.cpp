// How long the timeline takes to show one step of a drag or of scrolling, at 1600 x 400 with ten tracks. The numbers
// are the slides, and how many of them are in view.

#include "pictoreel/controls/timeline/timeline.h"
#include "pictoreel/controls/timeline/track_area.h"
#include "platform/ui/host/headless/headless.h"

#include <benchmark/benchmark.h>

namespace {

using namespace pictoreel;

constexpr int kTracks = 10;
constexpr double kSlide = 5000;

class Window {
public:
    // The slides are shared out evenly among the tracks. Both numbers should be multiples of
    // kTracks, because the divisions are whole: 3000 slides give 300 on each track and a ruler up
    // to 1,500,000.
    Window(int slides, int in_view)
    {
        HeadlessHost::Install();
        form_->SetBounds(0, 0, 1600, 400);
        timeline_->SetParent(form_);
        timeline_->SetBounds(0, 0, 1600, 400);
        timeline_->SetLineHeight(40);
        timeline_->Superposition = spInsertIn;
        ruler_->SetMaxPos(slides / kTracks * kSlide);
        timeline_->SetScale(ruler_);
        for (int i = 0; i < kTracks; i++) {
            TKIVLine3* const track = timeline_->AddLine();
            for (int slide = 0; slide < slides / kTracks; slide++) {
                TKIVSelection3* const clip = track->AddSelection();
                clip->SetCaption("IMG_" + std::to_string(slide));
                // Each clip reaches 1000 into the next: the first goes from 0 to 6000, the second
                // starts at 5000.
                clip->SetPos(slide * kSlide, slide * kSlide + kSlide + 1000);
                clip->AddEnvelope(etPolyline, 0.2, 0.8);
            }
        }
        // 30 slides in view are 3 on each track, so the view is 15,000 wide.
        ruler_->SetViewRange(0, in_view / kTracks * kSlide);
        form_->Show();
        // The first picture is finished here, so the benchmarks time only what changes afterwards.
        Application().ProcessMessages();
    }
    ~Window() { delete form_; }

    void Drag(benchmark::State& state)
    {
        FormInput& input = form_->Input();
        // Half of the first slide is 2500. The second clip starts at 5000, so only one clip is
        // there to be taken hold of.
        TPoint const clip{timeline_->PixelOf(kSlide / 2), 50};
        input.PointerMoved(clip, {});
        input.Pressed(mbLeft, clip, {});
        int step = 0;
        for (auto _ : state) {
            // The pointer goes from 1 to 299 pixels to the right of where it was pressed and then
            // back to 0. It is somewhere else in each round, so there is always a new step to
            // show.
            input.PointerMoved(clip + TPoint{++step % 300, 20}, {ssLeft});
            Show();
        }
        input.Released(mbLeft, clip, {});
    }

    void Scroll(benchmark::State& state)
    {
        double step = kSlide / 10;
        for (auto _ : state) {
            // Turns round at either end. With all the slides in view both ends are reached at
            // once, and the step changes its sign in each round.
            if (ruler_->EndView() == ruler_->MaxPos() || ruler_->StartView() == 0)
                step = -step;
            ruler_->Scrolling(step);
            timeline_->ScrollRows(step > 0 ? 1 : -1);
            Show();
        }
    }

private:
    void Show() { benchmark::DoNotOptimize(form_->ComposeChanges()); }

    // The form comes first, because the ruler and the timeline are given it as their owner when
    // they are made, in this order.
    TForm* const form_ = new TForm(nullptr);
    TKIVScaleSlider3* const ruler_ = new TKIVScaleSlider3(form_);
    TKIVTimeLine3* const timeline_ = new TKIVTimeLine3(form_);
};

void Drag(benchmark::State& state)
{
    // The window lives until the end of this statement. It is built before the timed loop starts
    // and deleted after it has ended.
    Window(static_cast<int>(state.range(0)), static_cast<int>(state.range(1))).Drag(state);
}

void Scroll(benchmark::State& state)
{
    Window(static_cast<int>(state.range(0)), static_cast<int>(state.range(1))).Scroll(state);
}

void Cases(benchmark::internal::Benchmark* benchmark)
{
    // The pairs are slides and slides in view. The last two show the same number, so a difference
    // between them is the cost of slides that nobody sees.
    benchmark->Unit(benchmark::kMillisecond)->Args({300, 300})->Args({300, 30})->Args({3000, 30});
}

BENCHMARK(Drag)->Apply(Cases);
BENCHMARK(Scroll)->Apply(Cases);

}
