#pragma once

#include "spin_field.h"

namespace disctorch {

// A number between two others. It changes with each letter that is typed; what lies outside the range is put right in
// the text when the focus leaves, and a fraction at once where no more letters could help.
template <class Number>
class NumberSpin : public SpinField<TEdit> {
public:
    explicit NumberSpin(TComponent* owner) : SpinField(owner)
    {
        SetValue(0);
        // Each release counts as a change, also when the value has stayed.
        Button().OnMouseUp = [this](auto...) { OnChange(this); };
    }

    Number Value() const { return value_; }
    void SetValue(Number value);
    // A bound that isn't below or above the other one is refused.
    Number Min() const { return min_; }
    void SetMin(Number min);
    Number Max() const { return max_; }
    void SetMax(Number max);
    // Both bounds and the value, whatever they were. A drag goes on from the new value.
    void SetValue2(int min, int max, int value);
    Number ChangeInterval() const { return interval_; } // what the arrows add
    void SetChangeInterval(Number interval);

    void KeyDown(TKey& key, TShiftState shift) override;
    void DoExit() override;

protected:
    bool AcceptsText(const std::string& text) override;
    void TextChanged() override;
    void Step(int direction) override;
    void Drag(int risen) override;
    void Turn(int notches, bool fast) override;

private:
    // In a type that holds every sum.
    Number Limited(long double value) const;
    void Add(long double difference) { SetValue(Limited(value_ + difference)); }
    long double Range() const { return static_cast<long double>(max_) - min_; }

    Number min_ = 0;
    Number max_ = 100;
    Number value_ = 0;
    Number interval_ = 1;
    Number drag_start_ = 0;
};

extern template class NumberSpin<int64_t>;
extern template class NumberSpin<double>;

class TKVZSpin : public NumberSpin<int64_t> {
public:
    using NumberSpin::NumberSpin;
};
class TKVZFloatSpin : public NumberSpin<double> {
public:
    using NumberSpin::NumberSpin;
};

}
