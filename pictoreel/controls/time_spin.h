#pragma once

#include "common/controls/skin_records.h"
#include "platform/ui/core/clock.h"
#include "platform/ui/pack/controls/skin_edit.h"
#include "platform/ui/pack/controls/skin_up_down.h"

namespace pictoreel {

using namespace common;

// The parts that are shown: two digits for each but the last, which has one for each "z".
enum timeFormat { hhmmsszzz, hhmmsszz, hhmmssz, hhmmss, hhmm, mmsszzz, mmss };
enum TKVZMaskSpinSelection { mssHour, mssMin, mssSec, mssMSec };

// A time in milliseconds to type, or to change part by part with arrows, keys and the wheel.
class TKVZMaskSpin : public TspSkinCustomControl {
public:
    explicit TKVZMaskSpin(TComponent* owner);

    // What was typed just now counts already. Negative values are ignored, others held between the bounds.
    int Value() const;
    void SetValue(int64_t time);
    int MinValue() const { return min_; }
    void SetMinValue(int time);
    int MaxValue() const { return max_; }
    void SetMaxValue(int time);

    timeFormat Format() const { return format_; }
    void SetFormat(timeFormat format); // drops the parts that it does not show

    // The value's parts. They are set as far as each goes; one that the format lacks is ignored.
    int Hour() const { return Part(mssHour); }
    void SetHour(int hour) { SetPart(mssHour, hour); }
    int Min() const { return Part(mssMin); }
    void SetMin(int minute) { SetPart(mssMin, minute); }
    int Sec() const { return Part(mssSec); }
    void SetSec(int second) { SetPart(mssSec, second); }
    int MSec() const { return Part(mssMSec); }
    void SetMSec(int millisecond) { SetPart(mssMSec, millisecond); }
    // False when that ends at a bound.
    bool IncrementHour(int count) { return IncrementMSec(count * int64_t{3'600'000}); }
    bool IncrementMin(int count) { return IncrementMSec(count * int64_t{60'000}); }
    bool IncrementSec(int count) { return IncrementMSec(count * int64_t{1000}); }
    bool IncrementMSec(int64_t count);

    void SetSelection(TKVZMaskSpinSelection part); // what arrows change
    void CorrectSelection(bool reselect); // takes the part at the caret
    void RefreshValue(); // ends typing

    // Times as they would be shown here, held between the bounds.
    std::string GetTimeString() const { return GetTimeString(Value()); }
    std::string GetTimeString(int64_t time) const;
    std::string ValueToTime(int time) const { return GetTimeString(time); }
    std::string GetNextTime(int later) const { return GetTimeString(int64_t{Value()} + later); }
    std::string GetDuration(int until) const { return GetTimeString(int64_t{until} - Value()); } // from the value on

    Property<bool> UseSkinFont{this, true, &TKVZMaskSpin::ChangeSkinData};
    Property<bool> UseSkinSize{this, true, &TKVZMaskSpin::ChangeSkinData}; // as high as the skin's picture

    TNotifyEvent OnChange; // of the value, and each time that typing has ended

    void SetFocus() override { edit_->SetFocus(); }
    bool MouseWheel(TShiftState shift, int delta, TPoint place) override;
    bool ContextMenu(TPoint) override { return true; }
    void SetSkinDataName(const std::string& name) override;
    void ChangeSkinData() override;

protected:
    const TKVZMaskSpinSkinData* GetSkinData() const override { return Record<TKVZMaskSpinSkinData>(); }
    void CalcSize(int& width, int& height) const override;
    void CreateControlSkinImage(TCanvas&) override { } // the field has the frame
    void Resize() override;
    void EnabledChanged() override;

private:
    struct Layout;
    static const Layout kLayouts[];
    const Layout& Shown() const;
    void TakeFormat(timeFormat format);
    int Part(TKVZMaskSpinSelection part) const;
    void SetPart(TKVZMaskSpinSelection part, int value);
    int PartStart(int part) const; // in the text
    int Unit(int part) const; // of its last digit

    int Typed() const;
    void TextChanged(TComponent*);
    void EndTyping(TComponent*);
    void ShowValue();
    void Step(int count);
    void KeyInField(TComponent*, TKey& key, TShiftState shift);
    void LetterInField(TComponent*, std::string& letter);

    TspSkinMaskEdit* const edit_;
    TspSkinUpDown* const arrows_;
    int value_ = 0;
    int min_ = 0;
    int max_ = 0;
    timeFormat format_ = hhmmsszzz;
    int part_ = mssMSec;
    TTimer typing_{200, {this, &TKVZMaskSpin::EndTyping}}; // runs until what was typed is taken over
};

}
