#pragma once

#include "spin_field.h"

#include "platform/ui/widgets/mask_edit.h"

namespace disctorch {

enum timeFormat { hhmmsszzz, hhmmsszz, hhmmssz, hhmmss };
enum TKVZMaskSpinSelection { kHours, kMinutes, kSeconds, kFraction };

// A time up to 99:59:59.999, in milliseconds. Arrows and wheel change the part with the caret, and with it the larger
// ones. While somebody types, only the value keeps to its range, and the text does again once it is left, clicked or
// stepped.
class TKVZMaskSpin : public SpinField<TMaskEdit> {
public:
    explicit TKVZMaskSpin(TComponent* owner);

    int GetValue() const { return value_; }
    void SetValue(int value);
    // A bound goes no further than the other one.
    Property<int> MinValue{this, 0, &TKVZMaskSpin::MinChanged};
    Property<int> MaxValue{this, kLongest, &TKVZMaskSpin::MaxChanged};
    // Begins again at 0. What the format doesn't show, the time doesn't have.
    Property<timeFormat> Format{this, hhmmsszzz, &TKVZMaskSpin::FormatChanged};

    // Each part is set as far as it goes.
    int Hour() const { return PartOf(value_, kHours); }
    void SetHour(int hours) { SetValue(WithPart(value_, kHours, hours)); }
    int Min() const { return PartOf(value_, kMinutes); }
    void SetMin(int minutes) { SetValue(WithPart(value_, kMinutes, minutes)); }
    int Sec() const { return PartOf(value_, kSeconds); }
    void SetSec(int seconds) { SetValue(WithPart(value_, kSeconds, seconds)); }
    int MSec() const { return PartOf(value_, kFraction); }
    void SetMSec(int milliseconds) { SetValue(WithPart(value_, kFraction, milliseconds)); }

    // How far arrows and wheel may take each part while the larger ones are at their limit; 0 is no limit.
    int RestHour() const { return PartOf(rest_, kHours); }
    void SetRestHour(int hours) { rest_ = WithPart(rest_, kHours, hours); }
    int RestMin() const { return PartOf(rest_, kMinutes); }
    void SetRestMin(int minutes) { rest_ = WithPart(rest_, kMinutes, minutes); }
    int RestSec() const { return PartOf(rest_, kSeconds); }
    void SetRestSec(int seconds) { rest_ = WithPart(rest_, kSeconds, seconds); }
    int RestMSec() const { return PartOf(rest_, kFraction); }
    void SetRestMSec(int milliseconds) { rest_ = WithPart(rest_, kFraction, milliseconds); }
    int RestMSecPar() const { return rest_; } // all of them as one time
    void SetRestMSecPar(int milliseconds)
    {
        if (milliseconds >= 0)
            rest_ = std::min(milliseconds, kLongest);
    }

    // As an arrow does with that part, so many times: carried into the larger ones, and held by all limits. The
    // fraction goes in steps of its last digit that is shown.
    void IncrementHour(int count) { StepPart(kHours, count); }
    void IncrementMin(int count) { StepPart(kMinutes, count); }
    void IncrementSec(int count) { StepPart(kSeconds, count); }
    void IncrementMSec(int count) { StepPart(kFraction, count); }

    TKVZMaskSpinSelection Selection() const;
    void SetSelection(TKVZMaskSpinSelection part);
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;
    void DoExit() override;

protected:
    void TextChanged() override;
    void Step(int direction) override;
    void Drag(int risen) override;
    void Turn(int notches, bool fast) override;

private:
    static constexpr int kLongest = 359999999;

    static int PartOf(int time, int part);
    static int WithPart(int time, int part, int amount);
    void MinChanged();
    void MaxChanged();
    void FormatChanged();
    int Limited(int time) const;
    std::string TextOf(int time) const;
    int TypedTime() const;
    int Unit(int part) const;
    bool IsLimited(int part, int time) const;
    void StepPart(int part, int count);

    int value_ = 0;
    int typed_ = 0; // what the text says
    int dragged_ = 0;
    int rest_ = 0;
};

}
