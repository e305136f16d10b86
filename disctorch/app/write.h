#pragma once

#include "common.h"
#include "progress.h"

#include "platform/ui/control/application.h"
#include "platform/ui/pack/controls/skin_check_box.h"
#include "platform/ui/pack/controls/skin_combo_box.h"
#include "platform/ui/pack/controls/skin_edit.h"

#include <deque>
#include <map>

namespace disctorch {

// The program's window. It shows the job and the disc it goes to, and then what becomes of them.
class TfrmWrite : public TForm {
public:
    // Throws std::runtime_error when there is no disc writer.
    TfrmWrite(TComponent* owner, CommandLine line);

    // Ends the program as soon as the disc writer can be stopped.
    void End();

private:
    // What asks the disc writer takes its time, in which the window goes on living: a step that comes meanwhile waits
    // for its turn.
    using Step = void (TfrmWrite::*)();
    void Run(Step step);
    void EnableButtons(bool enabled);

    void Start();
    bool MayStartAtOnce() const;
    void StartAtOnce();
    int32_t ReadDisc();
    bool FindDisc();
    void Refresh();
    bool DiscChanged(const std::function<void()>& read);
    void ShowNewDisc();
    void RefreshAll(); // the files, too
    void LoadFirstJob();
    void SelectDrive();
    void Burn();

    void btnBurnClick(TComponent*);
    void btnRefreshClick(TComponent*);
    void cmbDriveClick(TComponent*);
    void writerMediaChange();
    void cmbDriveComboBoxDrawItem(TCanvas& canvas, int index, const TRect& rect, TItemStates state);
    void FormClose(TComponent*, TCloseAction& action);

    void ShowSettingsPanel();
    void ShowProgressPanel();
    void FillDriveList();
    void ShowDisc();
    void ShowStatus();
    std::string StatusText() const;

    bool PrepareNextJob();
    bool Load(const Job& job);
    bool LoadFiles(const Job& job);
    bool CheckDiscCapacity();

    std::string ReasonOf(int32_t error) const;
    std::string ForMessage(const std::string& path) const;
    std::string Obstacle() const;
    bool EraseDisc();
    void Write();
    void Cancel();
    void ShowWriterProgress();
    void ShowResult(int32_t error);

    CommandLine const line_;
    Recorder recorder_;
    std::deque<Step> steps_;
    int job_ = -1; // the one that is loaded; -1 when none could be
    std::map<int, std::string> burned_labels_; // of jobs, for their next copies

    bool burning_ = false; // and nobody has cancelled
    bool may_erase_ = false; // without a question, the next time

    TspSkinPanel* const pnlFileName;
    TspSkinLabel* const lblName;
    TspSkinPanel* const pnlSettings;
    TspSkinComboBox* const cmbDrive;
    TspSkinEdit* const edLabel;
    TspSkinComboBox* const cmbSpeed;
    TspSkinLabel* const lblSpeed;
    TspSkinCheckBox* const chVerify;
    TspSkinCheckBox* const chbFinalize;
    ProgressPanel progress_;
    TspSkinButton* const btnBurn;
    TspSkinButton* const btnRefresh;
    TspSkinButton* const btnClose;
    TTimer Timer1{nullptr};
    TTimer tmRest{nullptr}; // of the Burn button
};

}
