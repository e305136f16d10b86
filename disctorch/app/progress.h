#pragma once

#include "common.h"
#include "recorder.h"

#include "disctorch/kvz/controls/kvzboundlessslider.h"
#include "platform/ui/pack/controls/skin_display.h"
#include "platform/ui/pack/controls/skin_list_view.h"

namespace disctorch {

// The panel that tells what becomes of a disc: the steps and files in a list, how far it is, and how long it takes. The
// form's caption names the step as well.
class ProgressPanel {
public:
    explicit ProgressPanel(TForm* form);

    bool Visible() const { return pnlBurning->Visible(); }
    void Hide() { pnlBurning->Hide(); }
    // As if nothing had happened yet.
    void ShowEmpty();

    void StartClock();
    void StopClock() { tmElapsed.SetEnabled(false); }
    Milliseconds Elapsed() const { return Clock::Main().Now() - start_; }

    void ShowProgress(const Recorder::Progress& progress);
    void ShowPhase(int32_t phase);
    // Nobody knows how long it will be.
    void ShowBusy(bool busy);
    // What is done now; the step before it has succeeded.
    void AddStep(const std::string& text);
    void EndStep(bool done);

private:
    void AddPath(const std::string& path);
    void AddLine(const std::string& text, int image);
    TListItem* LastLine();

    TForm* const form_;
    int32_t phase_ = 0;
    std::string path_;
    Milliseconds start_ = 0;

    TspSkinPanel* const pnlBurning;
    TspSkinListView* const lvProcess;
    TspSkinLabel* const lblElapsed;
    TspSkinGauge* const sldProgress;
    TspKVZBoundlessSlider* const bsErasing;
    TTimer tmElapsed{nullptr};
};

}
