/*
 * Keeps a number within two bounds and in step with the text of its edit field. Setters, keys,
 * arrows, wheel and drags end in SetValue, which limits the number and then writes it out. Typing
 * goes the other way: TextChanged reads the number from the text, and DoExit writes the limited
 * one back. Step notes the value from which Drag counts, so it has to come first.
 */
#include "kvzspin.h"

#include "platform/base/numbers.h"

#include <charconv>
#include <cmath>

namespace disctorch {
namespace {

std::string Shown(int64_t value)
{
    return base::ToText(value);
}

// The library would write 0.00005 with an exponent, and -0 with its sign.
std::string Shown(double value)
{
    constexpr int kDigits = 15;
    double const size = std::abs(value);
    std::string text = "0";
    if (size >= 0.00001 && size < 0.0001) {
        // The first digit that counts is the fifth decimal here, so four more decimals give the
        // same 15 digits: 0.00005 becomes 0.0000500000000000000 and, without its last zeros,
        // 0.00005.
        text = base::ToFixed(value, kDigits + 4);
        text.erase(text.find_last_not_of('0') + 1);
    } else if (size > 0) {
        char digits[32];
        auto const end = std::to_chars(digits, std::end(digits), value, std::chars_format::general, kDigits).ptr;
        text.assign(digits, end);
    }
    if (size_t const point = text.find('.'); point != std::string::npos)
        text.replace(point, 1, base::DecimalSeparator());
    return text;
}

// With a full stop, which people may type too.
std::string Plain(std::string text)
{
    std::string const separator = base::DecimalSeparator();
    for (size_t place = text.find(separator); place != std::string::npos; place = text.find(separator, place + 1))
        text.replace(place, separator.size(), ".");
    return text;
}

// A number that is only begun counts as none.
bool IsBegun(const std::string& plain)
{
    return plain.empty() || plain == "-" || plain == "+" || plain == "." || plain == "-." || plain == "+.";
}

}

template <class Number>
Number NumberSpin<Number>::Limited(long double value) const
{
    // Limited before the cast, which has no defined result for a number too large for an integer
    // type. For whole numbers the cast cuts fractions off: 2.7 becomes 2.
    return static_cast<Number>(std::max<long double>(std::min<long double>(value, max_), min_));
}

template <class Number>
void NumberSpin<Number>::SetValue(Number value)
{
    value_ = Limited(value);
    SetText(Shown(value_));
}

template <class Number>
void NumberSpin<Number>::SetMin(Number min)
{
    if (min >= max_)
        return;
    min_ = min;
    SetValue(value_);
}

template <class Number>
void NumberSpin<Number>::SetMax(Number max)
{
    if (max <= min_)
        return;
    max_ = max;
    SetValue(value_);
}

template <class Number>
void NumberSpin<Number>::SetValue2(int min, int max, int value)
{
    // Needs the old value_, so it comes before SetValue. A drag from 50 that has risen by 10
    // stands at 60; setting 0 moves its start to -10, and the same 10 then gives 0.
    drag_start_ += value - value_;
    min_ = min;
    max_ = max;
    SetValue(value);
}

template <class Number>
void NumberSpin<Number>::SetChangeInterval(Number interval)
{
    interval_ = std::max<Number>(interval, std::integral<Number> ? 1 : 0);
}

// Typing.

template <class Number>
bool NumberSpin<Number>::AcceptsText(const std::string& text)
{
    std::string const plain = Plain(text);
    return std::integral<Number> || IsBegun(plain) || base::ParseDouble(plain);
}

template <class Number>
void NumberSpin<Number>::TextChanged()
{
    std::string const text = Plain(Text());
    if (!IsBegun(text) && Text() != Shown(value_)) {
        if constexpr (std::integral<Number>) {
            value_ = Limited(base::ReadInt64(text));
        } else {
            double const typed = base::ReadDouble(text);
            // Within 10 to 100, a typed 5 gives the value 10 but stays in the text, as it may
            // become 50, while 150 is replaced by 100. Zero joins the comparison because with a
            // maximum of -5 a typed -1 can still become -10.
            value_ = Limited(typed);
            // Further letters would only lead further away.
            if (typed > std::max(max_, 0.0) || typed < std::min(min_, 0.0))
                return SetText(Shown(value_));
        }
    }
    SpinField::TextChanged();
}

template <class Number>
void NumberSpin<Number>::DoExit()
{
    SetValue(value_);
    SpinField::DoExit();
}

template <class Number>
void NumberSpin<Number>::KeyDown(TKey& key, TShiftState shift)
{
    constexpr int kPage = 10;
    switch (ReadOnly || !shift.Empty() ? 0 : key) {
    case VK_UP:
        Add(1);
        break;
    case VK_DOWN:
        Add(-1);
        break;
    case VK_PRIOR:
        Add(kPage);
        break;
    case VK_NEXT:
        Add(-kPage);
        break;
    case VK_HOME:
        SetValue(min_);
        break;
    case VK_END:
        SetValue(max_);
        break;
    }
    SpinField::KeyDown(key, shift);
}

// Pointer.

template <class Number>
void NumberSpin<Number>::Step(int direction)
{
    drag_start_ = value_;
    // With a range of 1000000 and the pointer 50 above the press, a repeat adds 50 * 100 = 5000
    // intervals; a range of 100 gives 0.5, which ends as 1.
    long double times = 1;
    // A whole number runs the faster the higher the pointer is.
    if (std::integral<Number> && Button().Repeated())
        times = std::max(std::trunc(std::max(Button().Risen(), 0) * Range() / 10000), 1.0L);
    Add(direction * times * interval_);
}

template <class Number>
void NumberSpin<Number>::Drag(int risen)
{
    // A range of 25000 gives 2.5 for a pixel, cut to 2 for whole numbers. Counting from
    // drag_start_ brings the old value back when the pointer returns.
    long double const pixel = std::clamp(Range() / 10000, 1.0L, 1000.0L);
    SetValue(Limited(drag_start_ + risen * interval_ * (std::integral<Number> ? std::trunc(pixel) : pixel)));
}

template <class Number>
void NumberSpin<Number>::Turn(int notches, bool fast)
{
    Add(notches * (fast ? std::max(std::trunc(Range() / 400), 1.0L) : 1));
}

template class NumberSpin<int64_t>;
template class NumberSpin<double>;

}
