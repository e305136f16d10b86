#pragma once
// Times as people read them. All are milliseconds.

#include "platform/base/clock.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace KIVUTILS {

// Now, for file names: 2008-03-07_09.05.30
std::string GetDateTime();

// Layouts 1 to 8 are shorter or longer forms; any other number is 1:02:03.045.
std::string FormatTime(int32_t time, int32_t layout);
// 01:02:03 with 0, 1, 2 or 3 digits of the second's fraction.
std::string TimeToStr(int32_t time, int32_t digits);
// From hours:minutes:seconds.milliseconds; what is missing at the end is 0.
int32_t StrToTime(std::string_view text);

}

// Measures without what measuring itself costs.
class KIVStopWatch {
public:
    KIVStopWatch() : overhead_(watch_.Seconds()) { Start(); }
    void Start() { watch_.Restart(); }
    // The seconds since Start; the watch runs on.
    double Stop() const { return watch_.Seconds() - overhead_; }

private:
    base::Stopwatch watch_;
    double overhead_;
};
