#include "write.h"

#include "mymessagedlg.h"
#include "writer_errors.h"

#include "platform/ui/draw/smooth.h"
#include "platform/ui/shell/icons.h"

#include <cstdio>

namespace disctorch {
namespace {

// So that the second click of a double click on "Burn" does not cancel at once, which costs a disc.
constexpr Milliseconds kNoCancelTime = 1000;

constexpr int kListMargins = 64; // with the picture of a file and the scroll bar

std::string FailureText(int32_t error)
{
    std::string const text = WriterErrorText(error);
    return text.empty() ? WriterErrorText(disc::kOperationFailed) : text;
}

void ShowError(const std::string& text)
{
    ShowMessageBox(Application().Title, text, kErrorIcon, kOk);
}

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
    static Dots const dots{add(Hex(0x2563EB)), add(Hex(0x16A34A)), add(Hex(0xDC2626))};
    return dots;
}

std::string LabelFor(const Job& job)
{
    std::string const name = NameOf(job);
    std::string const label = name.empty() ? Text("msgNewDisc") : name;
    const char* const kind = job.type == kDvdVideoJob ? " (DVD-Video)"
        : job.type == kBluRayJob                      ? " (Blu-Ray Video)"
                                                      : "";
    return label.ends_with(kind) ? label : label + kind;
}

std::string TimeText(Milliseconds time)
{
    int const seconds = static_cast<int>(time / 1000);
    char text[32];
    std::snprintf(text, sizeof text, "%d:%02d:%02d", seconds / 3600, seconds / 60 % 60, seconds % 60);
    return text;
}

}

TfrmWrite::TfrmWrite(TComponent* owner, CommandLine line)
    : TForm(owner)
    , line_(std::move(line))
    , recorder_([disc_changed = Closure<void()>(this, &TfrmWrite::writerMediaChange)] {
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
    , pnlBurning(Put<TspSkinPanel>(this, "pnlBurning", {7, 8, 384, 161}, "panel"))
    , lvProcess(Put<TspSkinListView>(pnlBurning, "lvProcess", {11, 10, 361, 104}, "listview"))
    , lblElapsed(Put<TspSkinLabel>(pnlBurning, "lblElapsed", {272, 119, 100, 13}, "captionlabel"))
    , sldProgress(Put<TspSkinGauge>(pnlBurning, "sldProgress", {11, 138, 362, 12}, "gauge"))
    , bsErasing(Put<TspKVZBoundlessSlider>(pnlBurning, "bsErasing", {11, 138, 362, 12}, ""))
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
    cmbDrive->OnChange = {this, &TfrmWrite::cmbDriveClick};
    cmbSpeed->OnChange = [this](TComponent*) { recorder_.SelectSpeed(cmbSpeed->ItemIndex); };
    chVerify->SetChecked(Settings().ReadBool("Verify", false));
    chbFinalize->SetEnabled(false);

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

    btnBurn->OnClick = {this, &TfrmWrite::btnBurnClick};
    btnRefresh->OnClick = {this, &TfrmWrite::btnRefreshClick};
    btnClose->OnClick = [this](TComponent*) { Close(); };
    tmElapsed.SetEnabled(false);
    tmElapsed.OnTimer = [this](TComponent*) { lblElapsed->Caption = TimeText(Elapsed()); };

    recorder_.OnWait = [this] {
        if (burning_)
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
        Timer1.SetEnabled(false);
        Run(&TfrmWrite::Start);
    };
}

// Steps.

void TfrmWrite::Run(Step step)
{
    steps_.push_back(step);
    if (steps_.size() > 1)
        return;
    for (; !steps_.empty(); steps_.pop_front())
        Application().Guard([&] { (this->*steps_.front())(); });
    EnableButtons(true);
}

void TfrmWrite::EnableButtons(bool enabled)
{
    for (TspSkinButton* button : {btnBurn, btnRefresh, btnClose})
        button->SetEnabled(enabled);
}

void TfrmWrite::FormClose(TComponent*, TCloseAction& action)
{
    if (!btnClose->Enabled())
        action = caNone;
}

void TfrmWrite::btnBurnClick(TComponent*)
{
    btnBurn->SetEnabled(false);
    if (burning_)
        Cancel();
    else
        Run(&TfrmWrite::Burn);
}

void TfrmWrite::btnRefreshClick(TComponent*)
{
    Run(pnlBurning->Visible() ? &TfrmWrite::LoadFirstJob : &TfrmWrite::Refresh);
}

// Views.

void TfrmWrite::ShowSettingsPanel()
{
    pnlBurning->Hide();
    pnlSettings->Show();
    pnlFileName->Show();
    btnRefresh->Caption = Text("msgRefresh");
}

void TfrmWrite::ShowProgressPanel()
{
    EnableButtons(false);
    lvProcess->Items.Clear();
    lblElapsed->Caption = "";
    ShowBusy(false);
    pnlBurning->Show();
    pnlSettings->Hide();
    pnlFileName->Hide();
    btnRefresh->Caption = Text("msgBack");
}

void TfrmWrite::ShowBusy(bool busy)
{
    sldProgress->Value = 0;
    sldProgress->SetVisible(!busy);
    bsErasing->SetVisible(busy);
    if (busy != bsErasing->Run())
        bsErasing->Clear();
    bsErasing->SetRun(busy);
}

// Drives and their discs.

void TfrmWrite::Start()
{
    cmbDrive->Items.Add(Text("msgAccessingDrive"));
    cmbDrive->ItemIndex = 0;
    lblName->Caption = Text("msgPleaseWait") + "... ";
    int32_t const error = recorder_.DetectDrives();
    FillDriveList();
    if (error != disc::kWriterDone)
        ShowError(FailureText(error));
    else
        recorder_.ReadDisc();
    LoadFirstJob();
    if (line_.start_at_once)
        StartAtOnce();
}

void TfrmWrite::FillDriveList()
{
    cmbDrive->Items.Clear();
    for (auto& [letter, name] : recorder_.Drives())
        cmbDrive->Items.Add(letter + " : " + name);
    if (recorder_.Drives().empty())
        cmbDrive->Items.Add(Text("msgNonDrive"));
    cmbDrive->ItemIndex = 0;
}

void TfrmWrite::StartAtOnce()
{
    auto const& drives = recorder_.Drives();
    auto const drive =
        line_.drive.empty() ? drives.begin() : std::ranges::find(drives, line_.drive, &Recorder::Drive::letter);
    if (drive == drives.end())
        return;
    cmbDrive->ItemIndex = static_cast<int>(drive - drives.begin());
    SelectDrive();
    may_erase_ = true;
    Burn();
    may_erase_ = false;
}

void TfrmWrite::cmbDriveClick(TComponent*)
{
    if (cmbDrive->ItemIndex != recorder_.SelectedDrive())
        Run(&TfrmWrite::SelectDrive);
}

void TfrmWrite::SelectDrive()
{
    recorder_.SelectDrive(cmbDrive->ItemIndex);
    cmbDrive->ItemIndex = recorder_.SelectedDrive();
    ShowDisc();
}

void TfrmWrite::writerMediaChange()
{
    Run(&TfrmWrite::Refresh);
}

void TfrmWrite::Refresh()
{
    recorder_.ReadDisc();
    ShowDisc();
}

void TfrmWrite::ShowDisc()
{
    const Disc& disc = recorder_.InDrive();
    cmbSpeed->Items.Clear();
    for (int32_t const speed : recorder_.Speeds())
        cmbSpeed->Items.Add(SpeedText(disc, speed));
    cmbSpeed->ItemIndex = 0;
    lblSpeed->Caption = SpeedUnitText(disc);
    cmbDrive->Invalidate();
    if (pnlSettings->Visible())
        Caption = TypeText(disc) + " - " + StatusText();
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
    std::string text = cmbDrive->Items[index];
    if (!recorder_.Drives().empty())
        text += "    [" + TypeText(disc) + (disc.type ? " : " + StateText(disc) : "") + "]";
    canvas.TextRect(rect, text, {.vertical = taVerticalCenter, .ellipsis = true});
}

// Jobs.

void TfrmWrite::LoadFirstJob()
{
    ShowSettingsPanel();
    lblName->Caption = "";
    job_ = -1;
    bool const loaded = PrepareNextJob();
    ShowDisc();
    if (!loaded)
        Caption = Text("msgNoFiles");
}

bool TfrmWrite::PrepareNextJob()
{
    if (job_ + 1 >= static_cast<int>(line_.jobs.size()))
        return false;
    const Job& job = line_.jobs[++job_];
    Screen().SetCursor(crHourGlass);
    int32_t const error = recorder_.Load(job);
    Screen().SetCursor(crDefault);
    if (error != disc::kWriterDone)
        ShowError(FailureText(error));
    if (!recorder_.IsLoaded())
        return false;

    edLabel->SetText(LabelFor(job));
    chbFinalize->SetChecked(job.type != kDataJob || Settings().ReadBool("Finalize", false));
    lblName->Caption = ShortPath(job.path, lblName->Width());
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

std::string TfrmWrite::Obstacle() const
{
    switch (UseOf(recorder_.InDrive())) {
    case kNoDiscInside:
        return Text("msgDlgNoDisc");
    case kNotWritable:
        return Text("msgDlgNotWritable");
    default:
        return recorder_.IsLoaded() ? "" : Text("msgDlgAddFilesBurn");
    }
}

void TfrmWrite::Burn()
{
    EnableButtons(false);
    if (!CheckDiscCapacity())
        return;
    if (std::string const obstacle = Obstacle(); !obstacle.empty())
        return ShowError(obstacle);
    if (UseOf(recorder_.InDrive()) != kWritableOnceErased || EraseDisc())
        Write();
}

bool TfrmWrite::EraseDisc()
{
    if (!may_erase_ && ShowMessageBox(Application().Title, Text("msgDiscIsNotEmpty"), kQuestionIcon, kYesNo) != mrYes)
        return false;
    ShowProgressPanel();
    ShowBusy(true);
    Caption = Text("msgErasingDisc");
    AddLine(*Caption + " ...", StepDots().under_way);
    int32_t const error = recorder_.Erase();
    if (error == disc::kWriterDone)
        return true;
    ShowSettingsPanel();
    Refresh();
    ShowError(FailureText(error));
    return false;
}

void TfrmWrite::Write()
{
    ShowProgressPanel();
    AddStepLine(Text("msgStartBurning"));
    btnBurn->Caption = Text("msgCancel");
    phase_ = disc::kNoPhase;
    shown_path_.clear();
    start_ = Clock::Main().Now();
    lblElapsed->Caption = TimeText(0);
    tmElapsed.SetEnabled(true);

    burning_ = true;
    int32_t const error = recorder_.Write({edLabel->Text(), chVerify->Checked(), chbFinalize->Checked()});
    burning_ = false;
    tmElapsed.SetEnabled(false);
    FinishWrite(error);
}

void TfrmWrite::ShowWriterProgress()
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
    if (phase_ == disc::kCancelling)
        return;
    auto const [phase, path, percent] = recorder_.ReadProgress();
    if (std::exchange(phase_, phase) != phase) {
        if (auto const step = std::ranges::find(kSteps, phase, &Step::phase); step != std::end(kSteps))
            AddStepLine(Text(step->text) + "...");
        ShowBusy(phase == disc::kClosingSession);
    }
    if (std::exchange(shown_path_, path) != path && !path.empty())
        AddPathLine(path);
    sldProgress->Value = percent;
    btnBurn->SetEnabled(phase != disc::kClosingSession && Elapsed() >= kNoCancelTime);
}

void TfrmWrite::Cancel()
{
    recorder_.Cancel();
    phase_ = disc::kCancelling;
    EndStep(false);
    AddStepLine(Text("msgCancel") + "...");
}

void TfrmWrite::FinishWrite(int32_t error)
{
    btnBurn->Caption = Text("msgBurn");
    ShowBusy(false);
    recorder_.Eject();
    if (error == disc::kCancelled)
        ShowSettingsPanel();
    Refresh();
    if (error == disc::kCancelled)
        return;

    bool const done = error == disc::kWriterDone;
    bool const verified = chVerify->Checked() && (done || error == disc::kVerifyFailed);
    EndStep(done);
    if (verified)
        AddStepLine(Text("msgResultVerify") + ": " + (done ? Text("msgSuccedVerify") : Text("msgErrorVerify")));
    else
        AddStepLine(done ? Text("msgBurningComplete") : FailureText(error));
    EndStep(done);
    if (!done && !verified)
        ShowError(FailureText(error));
    if (done && PrepareNextJob())
        AddStepLine(Text("msgInsertNextDisc") + "...");
}

// The end of a path that has room, "..." standing for the folders left out.
std::string TfrmWrite::ShortPath(const std::string& path, int width) const
{
    std::string shown = path;
    // A folder's path may end with a delimiter of its own.
    for (size_t cut = path.find('/', 1); lblName->TextWidth(shown) > width && cut < path.size() - 1;
         cut = path.find('/', cut + 1))
        shown = "..." + path.substr(cut);
    return shown;
}

void TfrmWrite::AddLine(const std::string& text, int image)
{
    TListItem* const line = lvProcess->Items.Add();
    line->Caption = text;
    line->ImageIndex = image;
    line->MakeVisible();
}

// What the window does now.
void TfrmWrite::AddStepLine(const std::string& text)
{
    EndStep(true);
    AddLine(text, StepDots().under_way);
    Caption = text;
}

void TfrmWrite::EndStep(bool done)
{
    for (int line = 0; line < lvProcess->Items.Count(); line++) {
        if (lvProcess->Items[line]->ImageIndex == StepDots().under_way)
            lvProcess->Items[line]->ImageIndex = done ? StepDots().done : StepDots().failed;
    }
}

void TfrmWrite::AddPathLine(const std::string& path)
{
    EndStep(true);
    AddLine(ShortPath(path, lvProcess->Width() - kListMargins), ImageIndex(path, false));
    Caption = Text("msgBurningFiles");
}

}
