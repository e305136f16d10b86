#pragma once

#include <string>

namespace slideshow {

// As minutes and seconds.
std::string TimeText(double seconds);

// Shows how far the work is: a bar that grows on a terminal, a line for every tenth elsewhere.
class Progress {
public:
    Progress();
    // Ends the bar's line.
    ~Progress();
    // The share done, from 0 to 1, and the seconds that are left, or 0 when not known.
    void Show(double share, double seconds_left);

private:
    bool const terminal_;
    int shown_tenths_ = 0;
};

}
