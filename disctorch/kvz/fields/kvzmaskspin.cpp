#include "kvzmaskspin.h"

#include "platform/base/numbers.h"

namespace disctorch {
namespace {

constexpr const char* kMasks[] = {"!99:99:99.999;1;0", "!99:99:99.99;1;0", "!99:99:99.9;1;0", "!99:99:99;1;0"};

// The parts of a time: how long one is, how many there are, and where they stand in the text.
struct PartOfTime {
    int milliseconds, count, place, length;
};
constexpr PartOfTime kParts[] = {{3600000, 100, 0, 2}, {60000, 60, 3, 2}, {1000, 60, 6, 2}, {1, 1000, 9, 3}};

}

TKVZMaskSpin::TKVZMaskSpin(TComponent* owner) : SpinField(owner)
{
    constexpr Milliseconds kStepTime = 100;
    AutoSelect = false;
    Cursor = crArrow;
    Button().StepTime = kStepTime;
    FormatChanged();
}

// The time and its text.

int TKVZMaskSpin::Unit(int part) const
{
    constexpr int kFractions[] = {1, 10, 100, 1000};
    return part == kFraction ? kFractions[Format] : kParts[part].milliseconds;
}

std::string TKVZMaskSpin::TimeText() const
{
    std::string text;
    for (int part = kHours; part <= kFraction; part++) {
        std::string const digits = base::ToText(int64_t(PartOf(value_, part)));
        text += std::string(kParts[part].length - digits.size(), '0') + digits + (part < kSeconds ? ":" : ".");
    }
    constexpr int kLengths[] = {12, 11, 10, 8};
    return text.substr(0, kLengths[Format]);
}

// Parts that can't be so large keep their amount.
int TKVZMaskSpin::TypedTime() const
{
    std::string text = Text();
    text.resize(kParts[kFraction].place + kParts[kFraction].length, '0');
    int time = 0;
    for (int part = kHours; part <= kFraction; part++) {
        int const typed = base::ReadInt(text.substr(kParts[part].place, kParts[part].length));
        time += (typed < kParts[part].count ? typed : PartOf(value_, part)) * kParts[part].milliseconds;
    }
    return time;
}

void TKVZMaskSpin::SetValue(int value)
{
    int const time = std::clamp<int>(value, MinValue, MaxValue);
    value_ = time - time % Unit(kFraction);
    SetText(TimeText());
}

void TKVZMaskSpin::TextChanged()
{
    std::string const typed = Text();
    if (typed != TimeText())
        SetValue(TypedTime());
    // SetValue may have changed the text again, and that change has been told already.
    if (typed == Text())
        SpinField::TextChanged();
}

void TKVZMaskSpin::MinChanged()
{
    MinValue = std::clamp<int>(MinValue, 0, MaxValue);
    SetValue(value_);
}

void TKVZMaskSpin::MaxChanged()
{
    MaxValue = std::clamp<int>(MaxValue, MinValue, kLongest);
    SetValue(value_);
}

void TKVZMaskSpin::FormatChanged()
{
    value_ = 0;
    EditMask = kMasks[Format];
    SetValue(0);
    SetSelection(Format == hhmmss ? kSeconds : kFraction);
}

int TKVZMaskSpin::PartOf(int time, int part)
{
    return time / kParts[part].milliseconds % kParts[part].count;
}

int TKVZMaskSpin::WithPart(int time, int part, int amount)
{
    return time + (std::clamp(amount, 0, kParts[part].count - 1) - PartOf(time, part)) * kParts[part].milliseconds;
}

// The part with the caret.

TKVZMaskSpinSelection TKVZMaskSpin::Selection() const
{
    int part = Format == hhmmss ? kSeconds : kFraction;
    while (SelStart() < kParts[part].place)
        part--;
    return static_cast<TKVZMaskSpinSelection>(part);
}

void TKVZMaskSpin::SetSelection(TKVZMaskSpinSelection part)
{
    if (part != kFraction || Format != hhmmss)
        Select(kParts[part].place, kParts[part].length);
}

void TKVZMaskSpin::MouseUp(TMouseButton button, TShiftState shift, int x, int y)
{
    SpinField::MouseUp(button, shift, x, y);
    SetSelection(Selection());
}

// Stepping.

// Whether the parts larger than this one stand at the limit, from the largest that has one on.
bool TKVZMaskSpin::AtLimits(int part, int time) const
{
    int larger = kHours;
    while (larger < part && PartOf(rest_, larger) == 0)
        larger++;
    while (larger < part && PartOf(time, larger) == PartOf(rest_, larger))
        larger++;
    return larger == part;
}

void TKVZMaskSpin::StepPart(int part, int count)
{
    TKVZMaskSpinSelection const selected = Selection();
    int const unit = part == kFraction && Format != hhmmss ? Unit(part) : 1;
    int64_t amount = PartOf(value_, part) + int64_t(count) * unit;
    // Of a limit in whole seconds the fraction 0 counts too.
    bool const limited = part == kFraction ? rest_ > 0 : PartOf(rest_, part) > 0;
    if (limited && AtLimits(part, value_))
        amount = std::min<int64_t>(amount, PartOf(rest_, part));
    int64_t const time = value_ + (amount - PartOf(value_, part)) * kParts[part].milliseconds;
    int const target = static_cast<int>(std::clamp<int64_t>(time, MinValue, MaxValue));
    // Nor may it carry a larger part beyond its limit.
    for (int larger = kHours; larger < part; larger++)
        if (PartOf(rest_, larger) > 0 && AtLimits(larger, target) && PartOf(target, larger) > PartOf(rest_, larger) &&
            target > value_)
            return;
    SetValue(target);
    SetSelection(selected);
}

void TKVZMaskSpin::Step(int direction)
{
    constexpr int kFast = 5;
    dragged_ = 0;
    bool const fast = Button().Repeated() && Selection() == kFraction && Format == hhmmsszzz;
    StepPart(Selection(), fast ? kFast * direction : direction);
}

void TKVZMaskSpin::Drag(int risen)
{
    StepPart(Selection(), risen - std::exchange(dragged_, risen));
}

void TKVZMaskSpin::Turn(int notches, bool fast)
{
    StepPart(Selection(), fast ? 3 * notches : notches);
}

}
