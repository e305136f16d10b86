/*
 * Writes the share done and the time left to standard output, in a form chosen once, when a
 * Progress is made.
 */
#include "progress.h"

#include <cmath>
#include <iostream>
#include <unistd.h>

namespace slideshow {
namespace {

constexpr int kBarWidth = 40;

}

std::string TimeText(double seconds)
{
    // Rounded up before it is split, so 59.2 gives "1:00", not "0:60".
    int const whole = int(std::ceil(seconds));
    return std::to_string(whole / 60) + (whole % 60 < 10 ? ":0" : ":") + std::to_string(whole % 60);
}

Progress::Progress() : terminal_(isatty(STDOUT_FILENO)) { }

Progress::~Progress()
{
    if (terminal_)
        std::cout << std::endl;
}

void Progress::Show(double share, double seconds_left)
{
    std::string const left = seconds_left > 0 ? ", " + TimeText(seconds_left) + " left" : "";
    std::string const percent = std::to_string(int(share * 100)) + " %" + left;
    if (terminal_) {
        int const filled = int(share * kBarWidth);
        // Overwrites the same line and clears what a longer text has left.
        std::cout << "\r[" << std::string(filled, '#') << std::string(kBarWidth - filled, '.') << "] " << percent
                  << "\x1b[K" << std::flush;
    } else if (int(share * 10) > shown_tenths_) {
        // At 0.37 this notes 3; the next line waits for 0.4.
        shown_tenths_ = int(share * 10);
        std::cout << percent << std::endl;
    }
}

}
