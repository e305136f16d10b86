#include "kivtime.h"

#include "kivstrings.h"
#include "platform/base/numbers.h"

#include <algorithm>
#include <ctime>

namespace KIVUTILS {
namespace {

constexpr int32_t kSecond = 1000;
constexpr int32_t kMinute = 60 * kSecond;
constexpr int32_t kHour = 60 * kMinute;

// How wide hours, minutes, seconds and milliseconds are written, as LongToString takes it.
constexpr int32_t kLayouts[][4] = {
    {0, 2, 2, 3},
    {-1, 2, 2, 3},
    {-1, -1, 2, 3},
    {-1, -1, -1, 0},
    {0, 0, 0, 0},
    {-1, 0, 0, 0},
    {-1, -1, 0, 0},
    {-1, -1, -1, 0},
};
constexpr int32_t kWithoutFraction = 8;

}

std::string GetDateTime()
{
    time_t const now = time(nullptr);
    tm local;
    localtime_r(&now, &local);
    return LongToStr(local.tm_year + 1900, 0) + "-" + LongToStr(local.tm_mon + 1, 2) + "-" +
        LongToStr(local.tm_mday, 2) + "_" + LongToStr(local.tm_hour, 2) + "." + LongToStr(local.tm_min, 2) + "." +
        LongToStr(local.tm_sec, 2);
}

std::string FormatTime(int32_t time, int32_t layout)
{
    if (layout == kWithoutFraction)
        return TimeToStr(time, 0);
    auto const& widths = kLayouts[layout >= 0 && layout < kWithoutFraction ? layout : 0];
    return LongToString(time / kHour, widths[0], ":") + LongToString(time % kHour / kMinute, widths[1], ":") +
        LongToString(time % kMinute / kSecond, widths[2], ".") + LongToString(time % kSecond, widths[3], "");
}

std::string TimeToStr(int32_t time, int32_t digits)
{
    time = std::max(time, 0);
    std::string const text = LongToStr(time / kHour, 2) + ":" + LongToStr(time % kHour / kMinute, 2) + ":" +
        LongToStr(time % kMinute / kSecond, 2);
    if (digits == 0)
        return text;
    return text + "." + LongToStr(time % kSecond, 3).substr(0, digits == 1 || digits == 2 ? digits : 3);
}

int32_t StrToTime(std::string_view text)
{
    struct {
        int32_t unit;
        char after;
    } constexpr kParts[] = {{kHour, ':'}, {kMinute, ':'}, {kSecond, '.'}, {1, 0}};
    double time = 0;
    for (auto& part : kParts) {
        auto const number = base::TakeNumber<int32_t>(text);
        if (!number)
            break;
        time += double(*number) * part.unit;
        if (!text.starts_with(part.after))
            break;
        text.remove_prefix(1);
    }
    return static_cast<int32_t>(std::clamp<double>(time, INT32_MIN, INT32_MAX));
}

}
