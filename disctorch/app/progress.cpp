/*
 * Keeps a list in which the last line is the step or file at hand, with a gauge or a busy bar
 * below it. ShowProgress is meant to be called over and over with what the writer reports; it adds
 * a line only when the phase or the path differs from the one remembered in phase_ and path_. A
 * step starts with the blue dot, and the next line, or EndStep, turns that dot green or red.
 * ShowEmpty has to come before a new run, since it forgets the phase and path of the last one.
 */
#include "progress.h"

#include "common/skin/palette/palette.h"
#include "platform/ui/draw/smooth.h"
#include "platform/ui/shell/icons.h"

#include <cstdio>

namespace disctorch {
namespace {

constexpr int kListMargins = 64; // with the picture of a file and the scroll bar

// Dots before the steps in the list, among the pictures of files.
struct Dots {
    int under_way, done, failed;
};
const Dots& StepDots()
{
    auto const add = [](TColor color) {
        TBitmap dot(16, 16);
        TCanvas canvas(dot);
        TSmoothCanvas(canvas).Ellipse({4, 4, 12, 12}).Fill(color);
        return SystemIcons(false).Add(dot);
    };
    // Made at the first call only, so that the shared icon list gets the three dots once. The list
    // view uses that same list, which is why these numbers work beside those of file pictures.
    static Dots const dots{add(Hex(0x2563EB)), add(Hex(0x16A34A)), add(Hex(0xDC2626))};
    return dots;
}

std::string TimeText(Milliseconds time)
{
    int const seconds = static_cast<int>(time / 1000);
    char text[32];
    // 3,725,900 ms are 3725 whole seconds: 3725 / 3600 = 1, 62 % 60 = 2 and 3725 % 60 = 5, which
    // gives "1:02:05".
    std::snprintf(text, sizeof text, "%d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
    return text;
}

}

ProgressPanel::ProgressPanel(TForm* form)
    : form_(form)
    , pnlBurning(Put<TspSkinPanel>(form, "pnlBurning", {7, 8, 384, 161}, "panel"))
    , lvProcess(Put<TspSkinListView>(pnlBurning, "lvProcess", {11, 10, 361, 104}, "listview"))
    , lblElapsed(Put<TspSkinLabel>(pnlBurning, "lblElapsed", {272, 119, 100, 13}, "captionlabel"))
    , sldProgress(Put<TspSkinGauge>(pnlBurning, "sldProgress", {11, 138, 362, 12}, "gauge"))
    , bsErasing(Put<TspKVZBoundlessSlider>(pnlBurning, "bsErasing", {11, 138, 362, 12}))
{
    lvProcess->ViewStyle = vsReport;
    lvProcess->SmallImages = Ref(&SystemIcons(false));
    lvProcess->TabStop = false;
    lblElapsed->Alignment = taRightJustify;
    bsErasing->BorderStyle = sFlatRect;
    bsErasing->SliderStyle = bsThumbs;
    bsErasing->AutoThumbLength = false;
    bsErasing->ThumbLength = 8;
    bsErasing->ThumbCount = 5;
    bsErasing->Interval = 3;
    // It looks like the gauge whose place it takes, and not like other busy bars of the skin.
    bsErasing->SetSkinData(nullptr);
    bsErasing->ColorBorder = skin::kTrack;
    bsErasing->ColorBack = skin::kTrack;
    bsErasing->ColorThumb = skin::kAccent;
    bsErasing->ColorThumbEnd = skin::kAccent;
    tmElapsed.SetEnabled(false);
    // The time is worked out from the start at each tick, so late or lost ticks add no error.
    tmElapsed.OnTimer = [this](TComponent*) { lblElapsed->Caption = TimeText(Elapsed()); };
}

void ProgressPanel::ShowEmpty()
{
    phase_ = disc::kNoPhase;
    path_.clear();
    lvProcess->Items.Clear();
    lblElapsed->Caption = "";
    ShowBusy(false);
    pnlBurning->Show();
}

void ProgressPanel::StartClock()
{
    start_ = Clock::Main().Now();
    lblElapsed->Caption = TimeText(0);
    tmElapsed.SetEnabled(true);
}

void ProgressPanel::ShowProgress(const Recorder::Progress& progress)
{
    ShowPhase(progress.phase);
    if (std::exchange(path_, progress.path) != progress.path && !progress.path.empty())
        AddPath(progress.path);
    sldProgress->Value = progress.percent;
}

void ProgressPanel::ShowPhase(int32_t phase)
{
    struct Step {
        int32_t phase;
        MessageKey text;
    };
    constexpr Step kSteps[] = {
        {disc::kPreparing, "msgMethodDetecting"},
        {disc::kOpeningSession, "msgOpeningSession"},
        {disc::kClosingSession, "msgClosingSession"},
        {disc::kVerifying, "msgVerificationProcess"},
    };
    // The same phase comes with each report; without this check the gauge would go back to 0 each
    // time. A phase that is not in the table adds no line, but does start the gauge again.
    if (std::exchange(phase_, phase) == phase)
        return;
    if (auto const step = std::ranges::find(kSteps, phase, &Step::phase); step != std::end(kSteps))
        AddStep(Text(step->text) + "...");
    ShowBusy(phase == disc::kClosingSession);
}

void ProgressPanel::ShowBusy(bool busy)
{
    sldProgress->Value = 0;
    sldProgress->SetVisible(!busy);
    bsErasing->SetVisible(busy);
    // Cleared only when it starts or stops, not when it is asked for the state that it has.
    if (busy != bsErasing->Run())
        bsErasing->Clear();
    bsErasing->SetRun(busy);
}

void ProgressPanel::AddStep(const std::string& text)
{
    if (LastLine() && *LastLine()->Caption == text)
        return;
    // This has to come before the new line is added, as EndStep looks only at the last one.
    EndStep(true);
    AddLine(text, StepDots().under_way);
    form_->Caption = text;
}

void ProgressPanel::EndStep(bool done)
{
    TListItem* const line = LastLine();
    // Lines of files have another picture and stay as they are, and so do steps that have ended.
    if (line && line->ImageIndex == StepDots().under_way)
        line->ImageIndex = done ? StepDots().done : StepDots().failed;
}

void ProgressPanel::AddPath(const std::string& path)
{
    EndStep(true);
    AddLine(ShortPath(path, *lblElapsed, lvProcess->Width() - kListMargins), ImageIndex(path, false));
    form_->Caption = Text("msgBurningFiles");
}

void ProgressPanel::AddLine(const std::string& text, int image)
{
    TListItem* const line = lvProcess->Items.Add();
    line->Caption = text;
    line->ImageIndex = image;
    line->MakeVisible();
}

TListItem* ProgressPanel::LastLine()
{
    int const count = lvProcess->Items.Count();
    return count ? lvProcess->Items[count - 1] : nullptr;
}

}
