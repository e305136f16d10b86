/*
 * Scales whole numbers with rounding, working on sizes without sign and putting the sign back
 * last.
 */
#include "geometry.h"

#include <cstdint>
#include <cstdlib>

namespace ui {

int MulDiv(int value, int numerator, int denominator)
{
    if (denominator == 0)
        return -1;
    int64_t const product = int64_t(value) * numerator;
    // Half the divisor rounds: 7 * 3 / 2 is (21 + 1) / 2 = 11.
    int64_t const size = (std::abs(product) + std::abs(int64_t(denominator)) / 2) / std::abs(int64_t(denominator));
    return static_cast<int>((product < 0) == (denominator < 0) ? size : -size);
}

}
