#pragma once

#include "platform/MulDiv.h"

// Lengths on paper are hundredths of a millimetre. These convert them at a resolution in dots per inch.

constexpr int HundredthsToDots(int hundredths, int dotsPerInch) {
    return MulDiv(hundredths, dotsPerInch, 2540);
}

constexpr int DotsToHundredths(int dots, int dotsPerInch) {
    return MulDiv(dots, 2540, dotsPerInch);
}

/// Of the lines around the map and its callouts.
constexpr int kFrameWidth = 30;
