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

std::string TKVZMaskSpin::TextOf(int time) const
{
    std::string text;
    for (int part = kHours; part <= kFraction; part++) {
        std::string const digits = base::ToText(int64_t(PartOf(time, part)));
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
        time += (typed < kParts[part].count ? typed : PartOf(typed_, part)) * kParts[part].milliseconds;
    }
    return time;
}

int TKVZMaskSpin::Limited(int time) const
{
    time = std::clamp<int>(time, MinValue, MaxValue);
    return time - time % Unit(kFraction);
}

void TKVZMaskSpin::SetValue(int value)
{
    value_ = Limited(value);
    SetText(TextOf(value_));
}

void TKVZMaskSpin::TextChanged()
{
    typed_ = TypedTime();
    value_ = Limited(typed_);
    if (std::string const text = TextOf(typed_); text != Text())
        return SetText(text); // comes here again
    SpinField::TextChanged();
}

void TKVZMaskSpin::DoExit()
{
    Ref<TControl> const self = this;
    SetValue(value_);
    if (self)
        SpinField::DoExit();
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
    Ref<TControl> const self = this;
    SpinField::MouseUp(button, shift, x, y);
    if (self)
        SetValue(value_);
    if (self)
        SetSelection(Selection());
}

// Stepping.

// Whether the limit of a part counts now: the largest part with a limit stands at it, and so do those between, unless
// they are at their end.
bool TKVZMaskSpin::IsLimited(int part, int time) const
{
    // Of a limit in whole seconds the fraction 0 counts, too.
    if (PartOf(rest_, part) == 0 && (part != kFraction || rest_ == 0))
        return false;
    auto const at_limit = [&](int larger) { return PartOf(time, larger) == PartOf(rest_, larger); };
    int larger = kHours;
    while (larger < part && PartOf(rest_, larger) == 0)
        larger++;
    if (larger < part && !at_limit(larger))
        return false;
    while (++larger < part)
        if (!at_limit(larger) && PartOf(time, larger) != kParts[larger].count - 1)
            return false;
    return true;
}

// What a part can't hold is carried into the next larger one, which has its own limit.
void TKVZMaskSpin::StepPart(int part, int count)
{
    TKVZMaskSpinSelection const selected = Selection();
    int64_t time = value_;
    int64_t change = int64_t(count) * (part == kFraction && Format != hhmmss ? Unit(part) : 1);
    while (change != 0) {
        const PartOfTime& unit = kParts[part];
        int const now = static_cast<int>(time);
        int64_t amount = PartOf(now, part) + change;
        if (IsLimited(part, now))
            amount = std::min<int64_t>(amount, PartOf(rest_, part));
        time += (amount - PartOf(now, part)) * unit.milliseconds;
        if (time < MinValue || time > MaxValue)
            break;
        change = amount < 0 ? (amount + 1) / unit.count - 1 : amount / unit.count;
        time -= change * unit.count * unit.milliseconds;
        part--;
    }
    SetValue(static_cast<int>(std::clamp<int64_t>(time, MinValue, MaxValue)));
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
