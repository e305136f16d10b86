#pragma once

#include "spin_field.h"

#include "platform/ui/widgets/mask_edit.h"

#include <array>

namespace disctorch {

enum timeFormat { hhmmsszzz, hhmmsszz, hhmmssz, hhmmss };
enum TKVZMaskSpinSelection { kHours, kMinutes, kSeconds, kFraction };

// A time up to 99:59:59.999, in milliseconds. Arrows and wheel change the part with the caret, and with it the larger
// ones.
class TKVZMaskSpin : public SpinField<TMaskEdit> {
public:
    explicit TKVZMaskSpin(TComponent* owner);

    int GetValue() const { return value_; }
    void SetValue(int value);
    Property<int> MinValue{this, 0, &TKVZMaskSpin::RangeChanged};
    Property<int> MaxValue{this, kLongest, &TKVZMaskSpin::RangeChanged};
    // Begins again at 0. What the format doesn't show, the time doesn't have.
    Property<timeFormat> Format{this, hhmmsszzz, &TKVZMaskSpin::FormatChanged};

    int Part(TKVZMaskSpinSelection part) const;
    void SetPart(TKVZMaskSpinSelection part, int amount); // as far as the part goes
    int Hour() const { return Part(kHours); }
    int Min() const { return Part(kMinutes); }
    int Sec() const { return Part(kSeconds); }
    int MSec() const { return Part(kFraction); }

    // How far arrows and wheel may take each part while the larger ones are at their limit; 0 is no limit.
    using Limits = std::array<int, 4>;
    const Limits& Rest() const { return rest_; }
    void SetRest(const Limits& rest);
    void SetRestMSecPar(int milliseconds); // the same as one time

    TKVZMaskSpinSelection Selection() const;
    void SetSelection(TKVZMaskSpinSelection part);
    void MouseUp(TMouseButton button, TShiftState shift, int x, int y) override;

protected:
    void TextChanged() override;
    void Step(int direction) override;
    void Drag(int risen) override;
    void Turn(int notches, bool fast) override;

private:
    static constexpr int kLongest = 359999999;

    void RangeChanged();
    void FormatChanged();
    std::string TimeText() const;
    int TypedTime() const;
    int Unit(int part) const;
    bool AtLimits(int part, int time) const;
    void StepPart(int count);

    int value_ = 0;
    int dragged_ = 0;
    Limits rest_{};
};

}
