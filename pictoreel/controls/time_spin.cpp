#include "time_spin.h"

#include "pictoreel/utils/kivstrings.h"
#include "platform/base/numbers.h"
#include "platform/ui/control/application.h"

namespace pictoreel {
namespace {

constexpr int kMilliseconds[] = {3'600'000, 60'000, 1000, 1};
constexpr int kMost[] = {99, 59, 59, 999};

}

struct TKVZMaskSpin::Layout {
    const char* mask;
    int digits[4]; // of each part; 0 when it is not there
};

const TKVZMaskSpin::Layout TKVZMaskSpin::kLayouts[] = {
    {"!99:99:99.999;1;0", {2, 2, 2, 3}},
    {"!99:99:99.99;1;0", {2, 2, 2, 2}},
    {"!99:99:99.9;1;0", {2, 2, 2, 1}},
    {"!99:99:99;1;0", {2, 2, 2, 0}},
    {"!99:99;1;0", {2, 2, 0, 0}},
    {"!99:99.999;1;0", {0, 2, 2, 3}},
    {"!99:99;1;0", {0, 2, 2, 0}},
};

TKVZMaskSpin::TKVZMaskSpin(TComponent* owner)
    : TspSkinCustomControl(owner)
    , edit_(new TspSkinMaskEdit(this))
    , arrows_(new TspSkinUpDown(this))
{
    edit_->SetParent(this);
    edit_->AutoSelect = false;
    TabStop = true;
    edit_->TabStop = false;
    edit_->Cursor = crArrow;
    edit_->OnChange = {this, &TKVZMaskSpin::TextChanged};
    edit_->OnKeyDown = {this, &TKVZMaskSpin::KeyInField};
    edit_->OnKeyPress = {this, &TKVZMaskSpin::LetterInField};
    edit_->OnKeyUp = [this](TComponent*, TKey& key, TShiftState shift) {
        CorrectSelection(false);
        // Behind the text there is nothing to type over.
        if (int const last = static_cast<int>(edit_->Text().size()) - 1; edit_->SelStart() > last)
            edit_->Select(last, 1);
        OnKeyUp(this, key, shift);
    };
    edit_->OnMouseUp = [this](auto...) { CorrectSelection(true); };
    // They have no position of their own, and tell only which way to go.
    arrows_->Max = 0;
    arrows_->SetParent(this);
    arrows_->OnUpButtonClick = [this](TComponent*) { Step(1); };
    arrows_->OnDownButtonClick = [this](TComponent*) { Step(-1); };
    TakeFormat(hhmmsszzz);
    SetSkinDataName("KVZMaskSpin");
    SetBounds(0, 0, 110, 21);
}

// The value.

int TKVZMaskSpin::Value() const
{
    return typing_.Enabled() ? Typed() : value_;
}

void TKVZMaskSpin::SetValue(int64_t time)
{
    if (time < 0)
        return;
    typing_.SetEnabled(false);
    int const value = static_cast<int>(std::clamp<int64_t>(time, min_, max_));
    bool const changed = std::exchange(value_, value) != value;
    ShowValue();
    if (changed)
        OnChange(this);
}

void TKVZMaskSpin::SetMinValue(int time)
{
    if (time < 0)
        return;
    min_ = std::min(time, max_);
    SetValue(Value());
}

void TKVZMaskSpin::SetMaxValue(int time)
{
    if (time < 0)
        return;
    max_ = std::max(time, min_);
    SetValue(Value());
}

void TKVZMaskSpin::SetFormat(timeFormat format)
{
    if (format != format_)
        TakeFormat(format);
}

void TKVZMaskSpin::TakeFormat(timeFormat format)
{
    int const before = Value();
    format_ = format;
    max_ = Shown().digits[mssHour] > 0 ? 359'999'999 : 3'599'999;
    min_ = std::min(min_, max_);
    int kept = 0;
    for (int part = mssHour; part <= mssMSec; part++)
        if (Shown().digits[part] > 0) {
            kept += before / kMilliseconds[part] % (kMost[part] + 1) * kMilliseconds[part];
            part_ = part;
        }
    edit_->EditMask = Shown().mask;
    SetValue(kept);
    SetSelection(static_cast<TKVZMaskSpinSelection>(part_));
}

int TKVZMaskSpin::Part(TKVZMaskSpinSelection part) const
{
    return Value() / kMilliseconds[part] % (kMost[part] + 1);
}

void TKVZMaskSpin::SetPart(TKVZMaskSpinSelection part, int value)
{
    if (value >= 0 && Shown().digits[part] > 0)
        SetValue(Value() + int64_t(std::min(value, kMost[part]) - Part(part)) * kMilliseconds[part]);
}

bool TKVZMaskSpin::IncrementMSec(int64_t count)
{
    int64_t const wanted = Value() + count;
    SetValue(std::max<int64_t>(wanted, min_));
    return value_ == wanted;
}

// The text.

const TKVZMaskSpin::Layout& TKVZMaskSpin::Shown() const
{
    return kLayouts[format_];
}

int TKVZMaskSpin::PartStart(int part) const
{
    int start = 0;
    for (int i = 0; i < part; i++)
        if (Shown().digits[i] > 0)
            start += Shown().digits[i] + 1;
    return start;
}

int TKVZMaskSpin::Unit(int part) const
{
    int unit = kMilliseconds[part];
    for (int digits = Shown().digits[part]; part == mssMSec && digits < 3; digits++)
        unit *= 10;
    return unit;
}

std::string TKVZMaskSpin::GetTimeString(int64_t time) const
{
    time = std::clamp<int64_t>(time, min_, max_);
    std::string text;
    for (int part = mssHour; part <= mssMSec; part++) {
        int const digits = Shown().digits[part];
        if (digits == 0)
            continue;
        if (!text.empty())
            text += part == mssMSec ? "." : ":";
        text += KIVUTILS::LongToStr(time % (kMilliseconds[part] * (kMost[part] + 1)) / Unit(part), digits);
    }
    return text;
}

int TKVZMaskSpin::Typed() const
{
    std::string const text = edit_->Text();
    int64_t time = 0;
    for (int part = mssHour; part <= mssMSec; part++)
        if (int const digits = Shown().digits[part]) {
            int const value = base::ReadInt(text.substr(PartStart(part), digits));
            time += part == mssMSec ? value * Unit(part) : int64_t(std::min(value, kMost[part])) * kMilliseconds[part];
        }
    return static_cast<int>(std::clamp<int64_t>(time, min_, max_));
}

void TKVZMaskSpin::TextChanged(TComponent*)
{
    if (edit_->Text() == GetTimeString(value_))
        return;
    typing_.SetEnabled(true);
    typing_.Restart();
}

void TKVZMaskSpin::RefreshValue()
{
    if (typing_.Enabled())
        EndTyping(nullptr);
}

void TKVZMaskSpin::EndTyping(TComponent*)
{
    value_ = Typed();
    typing_.SetEnabled(false);
    ShowValue();
    OnChange(this);
}

void TKVZMaskSpin::ShowValue()
{
    int const start = edit_->SelStart(), length = edit_->SelLength();
    edit_->SetText(GetTimeString(value_));
    edit_->Select(start, length);
}

// Parts.

void TKVZMaskSpin::SetSelection(TKVZMaskSpinSelection part)
{
    if (Shown().digits[part] == 0)
        return;
    part_ = part;
    edit_->Select(PartStart(part), Shown().digits[part]);
}

void TKVZMaskSpin::CorrectSelection(bool reselect)
{
    // A selection that begins with a sign belongs to the part behind that.
    std::string const selected = edit_->SelText();
    int const caret = edit_->SelStart() + (selected.size() > 1 && (selected[0] == ':' || selected[0] == '.'));
    for (int part = mssMSec; part >= mssHour; part--)
        if (Shown().digits[part] > 0 && caret >= PartStart(part) && caret <= PartStart(part) + Shown().digits[part])
            part_ = part;
    if (reselect)
        SetSelection(static_cast<TKVZMaskSpinSelection>(part_));
}

void TKVZMaskSpin::Step(int count)
{
    if (!edit_->Focused())
        edit_->SetFocus();
    IncrementMSec(int64_t(count) * Unit(part_));
    SetSelection(static_cast<TKVZMaskSpinSelection>(part_));
}

bool TKVZMaskSpin::MouseWheel(TShiftState shift, int delta, TPoint place)
{
    if (TspSkinCustomControl::MouseWheel(shift, delta, place))
        return true;
    if (!edit_->Focused())
        return false;
    if (!typing_.Enabled())
        Step(delta / kWheelNotch);
    return true;
}

void TKVZMaskSpin::KeyInField(TComponent*, TKey& key, TShiftState shift)
{
    int const start = edit_->SelStart(), length = edit_->SelLength();
    int const last = static_cast<int>(edit_->Text().size()) - 1;
    bool const right = key == VK_RIGHT;
    if (key == VK_UP || key == VK_DOWN) {
        Step(key == VK_UP ? 1 : -1);
    } else if (key != VK_LEFT && !right) {
        return;
    } else if (shift.Has(ssCtrl)) {
        edit_->Select(right ? last : 0, 1);
    } else if (!shift.Has(ssShift)) {
        if (length <= 1 && !(right && length == 1 && start == last))
            return;
        // Over the sign behind or before the part.
        if (length > 1)
            edit_->Select(right ? std::min(start + length + 1, last) : std::max(start - 2, 0), 1);
    }
    key = 0;
}

void TKVZMaskSpin::LetterInField(TComponent*, std::string& letter)
{
    bool const digit = letter >= "0" && letter <= "9";
    if (digit || letter == "." || letter.empty())
        return;
    letter.clear();
    Application().GetHost().Beep();
}

// The field and the arrows.

void TKVZMaskSpin::SetSkinDataName(const std::string& name)
{
    edit_->SetSkinDataName(name);
    TspSkinCustomControl::SetSkinDataName(name);
}

void TKVZMaskSpin::ChangeSkinData()
{
    edit_->UseSkinFont = UseSkinFont;
    edit_->UseSkinSize = UseSkinSize;
    edit_->SetSkinData(SkinData());
    arrows_->SetSkinData(SkinData());
    if (auto* const record = GetSkinData()) {
        arrows_->SetSkinDataName(record->SkinUpDownName);
        arrows_->ButtonSkinDataName = record->SkinButtonName;
    }
    TspSkinCustomControl::ChangeSkinData();
    Resize();
}

void TKVZMaskSpin::CalcSize(int& width, int& height) const
{
    if (UseSkinSize)
        TspSkinCustomControl::CalcSize(width, height);
}

void TKVZMaskSpin::Resize()
{
    edit_->SetBounds(ClientRect());
    TRect inside = ClientRect().Inset(1);
    if (auto* const record = GetSkinData())
        inside = record->Piece().ClientIn(ClientRect());
    arrows_->SetBounds({inside.right - kScrollBarSize, inside.top, inside.right, inside.bottom});
    TspSkinCustomControl::Resize();
}

void TKVZMaskSpin::EnabledChanged()
{
    edit_->SetEnabled(Enabled());
    arrows_->SetEnabled(Enabled());
}

}
