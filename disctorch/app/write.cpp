/*
 * Leads one window through its jobs: it finds the drives, reads the disc, loads a job, burns it
 * and prepares the next. Clicks, timers and disc events hand their work to Run, which does one
 * step after another, because the recorder lets messages through while it waits and new clicks
 * arrive in the middle of a step. That same wait feeds the progress panel. The steps share job_,
 * the index of the job tried last or -1, and burning_, which turns the "Burn" button into
 * "Cancel". Closing is refused while btnClose is disabled.
 */
#include "write.h"

#include "mymessagedlg.h"
#include "writer_errors.h"

namespace disctorch {
namespace {

// So that the second click of a double click on "Burn" does not cancel at once, which costs a disc.
constexpr Milliseconds kNoCancelTime = 1000;
// So that neither that click nor one that was meant for "Cancel" burns another disc.
constexpr Milliseconds kRestTime = 1000;
// What fits into two lines of a message, with words that go to the next line.
constexpr int kPathWidth = 400;

std::string FailureText(int32_t error)
{
    std::string const text = WriterErrorText(error);
    // A code without a text of its own gets the general one, so that no message is empty.
    return text.empty() ? WriterErrorText(disc::kOperationFailed) : text;
}

bool IsSet(const char* setting)
{
    return ReadOr(false, [&] { return Settings().ReadBool(setting, false); });
}

bool AskToErase()
{
    return ShowMessageBox(Application().Title, Text("msgDiscIsNotEmpty"), kQuestionIcon, kYesNo) == mrYes;
}

void ShowError(const std::string& text)
{
    ShowMessageBox(Application().Title, text, kErrorIcon, kOk);
}

void ShowError(const std::string& path, const std::string& text)
{
    ShowError(path + "\n" + text);
}

std::string DriveText(const Recorder::Drive& drive)
{
    return drive.letter + " : " + drive.name;
}

std::string LabelFor(const Job& job)
{
    std::string const name = NameOf(job);
    std::string const label = name.empty() ? Text("msgNewDisc") : name;
    const char* const kind = job.type == kDvdVideoJob ? " (DVD-Video)"
        : job.type == kBluRayJob                      ? " (Blu-Ray Video)"
                                                      : "";
    // A DVD job named "Trip" becomes "Trip (DVD-Video)", and one that has that ending already
    // keeps its name. For data the ending is empty, which every string ends with, so nothing is
    // added.
    return label.ends_with(kind) ? label : label + kind;
}

}

TfrmWrite::TfrmWrite(TComponent* owner, CommandLine line)
    : TForm(owner)
    , line_(std::move(line))
    , recorder_([disc_changed = Closure<void()>(this, &TfrmWrite::writerMediaChange)] {
        // The event comes on a thread of the writer, and controls belong to the main thread, so
        // the work is posted there.
        Application().Post([disc_changed] { disc_changed(); });
    })
    , pnlFileName(Put<TspSkinPanel>(this, "pnlFileName", {7, 8, 384, 29}, "pressedpanel"))
    , lblName(Put<TspSkinLabel>(pnlFileName, "lblName", {7, 8, 366, 13}, "stdlabel"))
    , pnlSettings(Put<TspSkinPanel>(this, "pnlSettings", {7, 45, 384, 124}, "panel"))
    , cmbDrive(Put<TspSkinComboBox>(pnlSettings, "cmbDrive", {11, 11, 362, 23}, "combobox"))
    , edLabel(Put<TspSkinEdit>(pnlSettings, "edLabel", {69, 41, 304, 21}, "edit"))
    , cmbSpeed(Put<TspSkinComboBox>(pnlSettings, "cmbSpeed", {69, 70, 89, 23}, "combobox"))
    , lblSpeed(Put<TspSkinLabel>(pnlSettings, "lblSpeed", {173, 74, 200, 13}, "stdlabel"))
    , chVerify(Put<TspSkinCheckBox>(pnlSettings, "chVerify", {11, 98, 158, 18}, "checkbox", "Verify disc"))
    , chbFinalize(Put<TspSkinCheckBox>(pnlSettings, "chbFinalize", {173, 98, 158, 18}, "checkbox", "Finalize disc"))
    , progress_(this)
    , btnBurn(Put<TspSkinButton>(this, "btnBurn", {7, 177, 122, 25}, "mainbutton", "Start burning !"))
    , btnRefresh(Put<TspSkinButton>(this, "btnRefresh", {138, 177, 122, 25}, "button", "Refresh"))
    , btnClose(Put<TspSkinButton>(this, "btnClose", {269, 177, 122, 25}, "button", "Close"))
{
    Name = "frmWrite";
    Caption = Application().Title;
    BorderStyle = bsSingle;
    Position = poScreenCenter;
    SetBounds(0, 0, 398, 210);
    OnClose = {this, &TfrmWrite::FormClose};

    Put<TspSkinLabel>(pnlSettings, "lblLabelCaption", {9, 46, 53, 13}, "captionlabel", "Disc label:")->Alignment =
        taRightJustify;
    Put<TspSkinLabel>(pnlSettings, "lblSpeedCaption", {9, 75, 53, 13}, "captionlabel", "Speed:")->Alignment =
        taRightJustify;
    cmbDrive->OnComboBoxDrawItem = {this, &TfrmWrite::cmbDriveComboBoxDrawItem};
    // The list has the order of Speeds(), so its index can be passed on as it is.
    cmbSpeed->OnChange = [this](TComponent*) { recorder_.SelectSpeed(cmbSpeed->ItemIndex); };
    chVerify->SetChecked(IsSet("Verify"));
    // Nobody can tick this box by hand; Load sets it for each job.
    chbFinalize->SetEnabled(false);

    btnBurn->OnClick = {this, &TfrmWrite::btnBurnClick};
    btnRefresh->OnClick = {this, &TfrmWrite::btnRefreshClick};
    btnClose->OnClick = [this](TComponent*) { Close(); };

    // Runs again and again inside each wait of the recorder. Without ProcessMessages the window
    // would freeze and a click on "Cancel" would go unnoticed until the end. It also means that
    // handlers run in the middle of a step, so those that use the recorder have to go through Run.
    recorder_.OnWait = [this] {
        ShowWriterProgress();
        Application().ProcessMessages();
    };
    Finish(this, {biSystemMenu, biMinimize});
    ShowSettingsPanel();
    EnableButtons(false);
    // First the window shows, then the drives are looked for.
    OnShow = [this](TComponent*) { Timer1.SetEnabled(true); };
    Timer1.SetEnabled(false);
    Timer1.SetInterval(50);
    Timer1.OnTimer = [this](TComponent*) {
        // Stopped first, because Start lets messages through while it waits, and the next tick
        // would ask for a second Start.
        Timer1.SetEnabled(false);
        Run(&TfrmWrite::Start);
    };
    tmRest.SetEnabled(false);
    tmRest.SetInterval(kRestTime);
    tmRest.OnTimer = [this](TComponent*) {
        tmRest.SetEnabled(false);
        // While a step still runs, btnClose is disabled and "Burn" stays so too; Run enables it at
        // the end of the step.
        btnBurn->SetEnabled(btnClose->Enabled());
    };
}

void TfrmWrite::End()
{
    // The writer is only asked to stop here. The step under way goes on until the writer is idle,
    // and Burn looks at Terminated() before it begins anything more.
    if (burning_)
        Cancel();
    Application().Terminate();
}

// Steps.

void TfrmWrite::Run(Step step)
{
    // A step stays in the queue while it runs, so a size above 1 means that this call came from
    // within another step. It returns at once, and the loop of the outer call gets to the new step
    // later.
    steps_.push_back(step);
    if (steps_.size() > 1)
        return;
    for (; !steps_.empty(); steps_.pop_front())
        Application().Guard([&] { (this->*steps_.front())(); });
    EnableButtons(true);
}

void TfrmWrite::EnableButtons(bool enabled)
{
    // After a burning the rest timer still runs when Run enables the buttons, so "Burn" has to
    // wait for it.
    btnBurn->SetEnabled(enabled && !tmRest.Enabled());
    btnRefresh->SetEnabled(enabled);
    btnClose->SetEnabled(enabled);
}

void TfrmWrite::FormClose(TComponent*, TCloseAction& action)
{
    // This also holds for the system menu: a step that waits for the writer still uses this
    // window.
    if (!btnClose->Enabled())
        action = caNone;
}

void TfrmWrite::btnBurnClick(TComponent*)
{
    // Disabled before anything else, so that a second click finds nothing to press. Cancel must
    // not go through Run, as the Burn step is still in the queue and the cancelling would wait for
    // its end.
    EnableButtons(false);
    if (burning_)
        Cancel();
    else
        Run(&TfrmWrite::Burn);
}

void TfrmWrite::btnRefreshClick(TComponent*)
{
    // The button is "Back" over the progress panel, which starts again with the first job, and
    // "Refresh" over the settings.
    Run(progress_.Visible() ? &TfrmWrite::LoadFirstJob : &TfrmWrite::RefreshAll);
}

// Views.

void TfrmWrite::ShowSettingsPanel()
{
    progress_.Hide();
    pnlSettings->Show();
    pnlFileName->Show();
    btnRefresh->Caption = Text("msgRefresh");
}

void TfrmWrite::ShowProgressPanel()
{
    // Needed here too, since a burning that starts by itself has had no click that disabled them.
    EnableButtons(false);
    progress_.ShowEmpty();
    pnlSettings->Hide();
    pnlFileName->Hide();
    btnRefresh->Caption = Text("msgBack");
}

// Drives and their discs.

void TfrmWrite::Start()
{
    cmbDrive->Items.Add(Text("msgAccessingDrive"));
    cmbDrive->ItemIndex = 0;
    lblName->Caption = Text("msgPleaseWait") + "... ";
    int32_t const error = ReadDisc();
    // Only after ReadDisc, for until then there are no drives to compare with.
    bool const at_once = MayStartAtOnce();
    if (error != disc::kWriterDone && !at_once) // else it is read once more
        ShowError(ReasonOf(error));
    for (auto& path : line_.missing)
        ShowError(ForMessage(path), Text("msgNotFound"));
    LoadFirstJob();
    if (at_once)
        StartAtOnce();
}

bool TfrmWrite::MayStartAtOnce() const
{
    auto const& drives = recorder_.Drives();
    // DetectDrives falls back to the first drive when the letter is not found. With e:nowait and
    // only a drive D, the letters differ and nothing starts, so the disc in D is not erased
    // unasked.
    return line_.start_at_once && !drives.empty() &&
        (line_.drive.empty() || line_.drive == drives[recorder_.SelectedDrive()].letter);
}

void TfrmWrite::StartAtOnce()
{
    // Loading has already told that the disc is too small. If it still is, this ends without the
    // same message again; if only the new disc is too small, Burn tells.
    bool const told_size = !recorder_.Fits(); // when the files were loaded
    // Meanwhile somebody may have put in another disc.
    bool const found = FindDisc();
    ShowDisc();
    if (!found || (told_size && !recorder_.Fits()))
        return;
    // Good for one Burn, which takes it back as it begins.
    may_erase_ = true;
    Burn();
}

// Looks for drives first when none was found before.
int32_t TfrmWrite::ReadDisc()
{
    int32_t error = disc::kWriterDone;
    if (recorder_.Drives().empty()) {
        error = recorder_.DetectDrives(line_.drive);
        FillDriveList();
    }
    return error == disc::kWriterDone ? recorder_.ReadDisc() : error;
}

// Tells when there is still no drive, or one that cannot be used.
bool TfrmWrite::FindDisc()
{
    int32_t const error = ReadDisc();
    if (error != disc::kWriterDone)
        ShowError(ReasonOf(error));
    return error == disc::kWriterDone;
}

void TfrmWrite::FillDriveList()
{
    // Taken off while the list is filled, so that no change made here counts as a choice of the
    // person.
    cmbDrive->OnClick = {};
    cmbDrive->Items.Clear();
    for (auto& drive : recorder_.Drives())
        cmbDrive->Items.Add(DriveText(drive));
    if (recorder_.Drives().empty())
        cmbDrive->Items.Add(Text("msgNonDrive"));
    cmbDrive->ItemIndex = recorder_.SelectedDrive();
    cmbDrive->OnClick = {this, &TfrmWrite::cmbDriveClick};
}

void TfrmWrite::cmbDriveClick(TComponent*)
{
    Run(cmbDrive->ItemIndex == recorder_.SelectedDrive() ? &TfrmWrite::Refresh : &TfrmWrite::SelectDrive);
}

void TfrmWrite::SelectDrive()
{
    recorder_.SelectDrive(cmbDrive->ItemIndex);
    // The recorder may have refused the change, so the box shows the drive that is really
    // selected.
    cmbDrive->ItemIndex = recorder_.SelectedDrive();
    ShowDisc();
}

void TfrmWrite::writerMediaChange()
{
    Run(&TfrmWrite::ShowNewDisc);
}

void TfrmWrite::Refresh()
{
    recorder_.ReadDisc();
    ShowDisc();
}

// The same disc keeps its speed.
bool TfrmWrite::DiscChanged(const std::function<void()>& read)
{
    // A copy, because InDrive returns a reference to what read is about to overwrite.
    Disc const before = recorder_.InDrive();
    int const speed = cmbSpeed->ItemIndex;
    read();
    ShowDisc();
    if (recorder_.InDrive() != before)
        return true;
    cmbSpeed->ItemIndex = speed;
    return false;
}

// ShowDisc sets the caption only while the settings are visible, so over the progress panel a new
// disc is announced from here. A disc type of 0 does not count as one.
void TfrmWrite::ShowNewDisc()
{
    // How the last burning ended stays said until there is another disc.
    if (DiscChanged([this] { recorder_.TakeDisc(); }) && recorder_.InDrive().type)
        ShowStatus();
}

void TfrmWrite::RefreshAll()
{
    // Files are loaded again even when no disc was found. LoadFiles is used and not Load, so that
    // a label typed by hand survives.
    FindDisc();
    if (job_ < 0)
        LoadFirstJob();
    else if (LoadFiles(line_.jobs[job_]))
        CheckDiscCapacity();
    ShowDisc();
}

void TfrmWrite::ShowDisc()
{
    const Disc& disc = recorder_.InDrive();
    cmbSpeed->Items.Clear();
    for (int32_t const speed : recorder_.Speeds())
        cmbSpeed->Items.Add(SpeedText(disc, speed));
    cmbSpeed->ItemIndex = 0;
    if (std::string const unit = SpeedUnitText(disc); !unit.empty())
        lblSpeed->Caption = unit;
    // Reading a disc may have changed the name of the drive, so its line is written anew.
    if (!recorder_.Drives().empty())
        cmbDrive->Items.Put(recorder_.SelectedDrive(), DriveText(recorder_.Drives()[recorder_.SelectedDrive()]));
    cmbDrive->Invalidate();
    if (pnlSettings->Visible())
        ShowStatus();
}

void TfrmWrite::ShowStatus()
{
    Caption = TypeText(recorder_.InDrive()) + " - " + StatusText();
}

std::string TfrmWrite::StatusText() const
{
    DiscUse const use = UseOf(recorder_.InDrive());
    if (use == kNoDiscInside)
        return Text("msgInsertDisc");
    if (use == kNotWritable)
        return Text("msgDiscNotWritable");
    if (!recorder_.IsLoaded())
        return Text("msgAddForBurning");
    return use == kWritableOnceErased ? Text("msgEraseNeeded") : Text("msgEverythingIsReady");
}

void TfrmWrite::cmbDriveComboBoxDrawItem(TCanvas& canvas, int index, const TRect& rect, TItemStates)
{
    const Disc& disc = recorder_.InDrive();
    std::string const drive = cmbDrive->Items[index];
    std::string const inside =
        recorder_.Drives().empty() ? "" : "    [" + TypeText(disc) + (disc.type ? " : " + StateText(disc) : "") + "]";
    // A long name makes room for what one has to know.
    TRect name = rect;
    TRect rest = rect;
    // In a width of 350 with 120 for the state, a name of 150 is followed by the state at 150. A
    // name of 300 is cut at 350 - 120 = 230, and the state stays whole.
    name.right = rest.left = std::min(rect.left + canvas.TextWidth(drive), rect.right - canvas.TextWidth(inside));
    canvas.TextRect(name, drive, {.vertical = taVerticalCenter, .ellipsis = true});
    canvas.TextRect(rest, inside, {.vertical = taVerticalCenter});
}

// Jobs.

void TfrmWrite::LoadFirstJob()
{
    ShowSettingsPanel();
    // PrepareNextJob adds one before it loads, so -1 makes it begin with job 0.
    job_ = -1;
    bool const loaded = PrepareNextJob();
    // Before the captions below, as ShowDisc sets the caption too and would replace "no files".
    ShowDisc();
    if (!loaded) {
        job_ = -1;
        lblName->Caption = "";
        Caption = Text("msgNoFiles");
    }
}

// Passes over those that cannot be loaded.
bool TfrmWrite::PrepareNextJob()
{
    // The index moves on before the loading, so a job that fails is not tried twice. When none is
    // left, it stays at the last one.
    while (job_ + 1 < static_cast<int>(line_.jobs.size())) {
        if (Load(line_.jobs[++job_]))
            return true;
    }
    return false;
}

bool TfrmWrite::LoadFiles(const Job& job)
{
    Screen().SetCursor(crHourGlass);
    int32_t const error = recorder_.Load(job);
    Screen().SetCursor(crDefault);
    if (error != disc::kWriterDone)
        ShowError(ForMessage(job.path), ReasonOf(error));
    // Not the same as success: when single files were left out, the message has named the trouble
    // and the rest can still be burned.
    return recorder_.IsLoaded();
}

bool TfrmWrite::Load(const Job& job)
{
    if (!LoadFiles(job))
        return false;

    // A job that was burned before, or tried, comes back with the label that it had then, even if
    // that was typed by hand.
    auto const burned = burned_labels_.find(job_);
    edLabel->SetText(burned == burned_labels_.end() ? LabelFor(job) : burned->second);
    chbFinalize->SetChecked(job.type != kDataJob || IsSet("Finalize"));
    lblName->Caption = ShortPath(job.path, *lblName, lblName->Width());
    // The answer is not used: the job stays loaded, as a larger disc can still be put in. Burn
    // checks once more.
    CheckDiscCapacity();
    return true;
}

bool TfrmWrite::CheckDiscCapacity()
{
    bool const fits = recorder_.Fits();
    if (!fits)
        ShowMessageBox(Application().Title, Text("msgLargerDisc"), kAlarmIcon, kOk);
    return fits;
}

// Writing.

// To be asked before the disc writer does something else.
std::string TfrmWrite::ReasonOf(int32_t error) const
{
    std::string const reason = recorder_.Reason();
    return FailureText(error) + (reason.empty() ? "" : "\n" + ForMessage(reason));
}

// Shortens what begins with a path.
std::string TfrmWrite::ForMessage(const std::string& path) const
{
    return path.starts_with('/') ? ShortPath(path, *lblName, kPathWidth) : path;
}

std::string TfrmWrite::Obstacle() const
{
    switch (UseOf(recorder_.InDrive())) {
    case kNoDiscInside:
        return Text("msgDlgNoDisc");
    case kNotWritable:
        return Text("msgDlgNotWritable");
    default:
        return recorder_.IsLoaded() ? ""
                                    : Text("msgDlgAddFilesBurn") + "\n" + Text("msgHowToAdd") + "\ndisctorch FOLDER";
    }
}

void TfrmWrite::Burn()
{
    // Cleared at once, so that each early return below also ends the permission to erase.
    bool const may_erase = std::exchange(may_erase_, false);
    // Another program may have had the drive when the disc was to be read.
    if (recorder_.InDrive().type == disc::kUnknownDisc) {
        bool const found = FindDisc();
        ShowDisc();
        if (!found)
            return;
    }
    // The window may have been told to end while FindDisc waited.
    if (Application().Terminated() || !CheckDiscCapacity())
        return;
    if (std::string const obstacle = Obstacle(); !obstacle.empty())
        return ShowError(obstacle);
    if (UseOf(recorder_.InDrive()) != kWritableOnceErased)
        return Write();
    // The question lets time pass, so the disc is read again after a yes. If it is another one,
    // Burn starts over without permission and asks about that disc.
    if (!may_erase && !AskToErase())
        return;
    // The answer was for the disc that was in the drive then.
    if (!may_erase && DiscChanged([this] { recorder_.ReadDisc(); }))
        return Burn();
    // End does not cancel an erasing, as burning_ is not set yet; this check keeps a writing from
    // following it.
    if (EraseDisc() && !Application().Terminated())
        Write();
}

bool TfrmWrite::EraseDisc()
{
    ShowProgressPanel();
    progress_.AddStep(Text("msgErasingDisc") + " ...");
    progress_.ShowBusy(true);
    int32_t const error = recorder_.Erase();
    if (error == disc::kWriterDone)
        return true;
    // Fetched before Refresh, which makes the writer work again and may replace the reason.
    std::string const reason = ReasonOf(error);
    ShowSettingsPanel();
    Refresh();
    ShowError(reason);
    return false;
}

void TfrmWrite::Write()
{
    ShowProgressPanel();
    progress_.AddStep(Text("msgStartBurning"));
    progress_.StartClock();
    btnBurn->Caption = Text("msgCancel");
    burning_ = true;
    // Kept before the writing, so a cancelled or failed try remembers its label as well.
    burned_labels_[job_] = edLabel->Text();
    int32_t const error = recorder_.Write({edLabel->Text(), chVerify->Checked(), chbFinalize->Checked()});
    // Asked for now, since Eject and Refresh follow before the message is shown.
    std::string const reason = ReasonOf(error);
    burning_ = false;
    // Has to run before this step ends, because EnableButtons would otherwise enable "Burn" at
    // once.
    tmRest.SetEnabled(true);
    btnBurn->SetEnabled(false);
    btnBurn->Caption = Text("msgBurn");
    progress_.StopClock();
    if (error != disc::kCancelled)
        ShowResult(error);

    recorder_.Eject();
    if (error == disc::kCancelled)
        ShowSettingsPanel();
    Refresh();
    // Only a success moves on to the next job; after a failure or a cancel job_ stays, and "Burn"
    // tries the same one again. A failed verification gets no message, as ShowResult has put it in
    // the list.
    if (error == disc::kWriterDone) {
        if (PrepareNextJob())
            progress_.AddStep(Text("msgInsertNextDisc") + "...");
    } else if (error != disc::kCancelled && error != disc::kVerifyFailed) {
        ShowError(reason);
    }
}

void TfrmWrite::ShowResult(int32_t error)
{
    bool const done = error == disc::kWriterDone;
    // After a success the box tells whether there was a verification; a failed one proves that
    // there was.
    bool const verified = done ? chVerify->Checked() : error == disc::kVerifyFailed;
    if (verified)
        progress_.ShowPhase(disc::kVerifying); // which may have been too short to be seen
    // Closing the session leaves the busy bar running, which has to stop whatever the result was.
    progress_.ShowBusy(false);
    progress_.EndStep(done);
    if (verified)
        progress_.AddStep(Text("msgResultVerify") + ": " + (done ? Text("msgSuccedVerify") : Text("msgErrorVerify")));
    else
        progress_.AddStep(done ? Text("msgBurningComplete") : FailureText(error));
    progress_.EndStep(done);
}

void TfrmWrite::ShowWriterProgress()
{
    Recorder::Progress const progress = recorder_.ReadProgress();
    bool const closing = progress.phase == disc::kClosingSession;
    // After a cancel burning_ is false, and reports are left out so that they add no lines below
    // "Cancel".
    if (burning_ || closing) // somebody may have cancelled too late
        progress_.ShowProgress(progress);
    // At 999 ms the button is still off, at 1000 ms it is on, and while the session is closed it
    // is off again.
    if (burning_)
        btnBurn->SetEnabled(!closing && progress_.Elapsed() >= kNoCancelTime);
}

void TfrmWrite::Cancel()
{
    recorder_.Cancel();
    // Cleared before the writer has stopped, so that ShowWriterProgress does not enable the button
    // for a second cancel.
    burning_ = false;
    // Before AddStep, which would mark the broken step as done.
    progress_.EndStep(false);
    progress_.AddStep(Text("msgCancel") + "...");
}

}
