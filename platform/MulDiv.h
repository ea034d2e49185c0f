#pragma once

#include <cstdint>

/// number * numerator / denominator, rounded to the nearest; -1 when the denominator is 0 or the result does not fit.
constexpr int MulDiv(int number, int numerator, int denominator) {
    if (denominator == 0)
        return -1;
    const std::int64_t product = std::int64_t{number} * numerator;
    const std::int64_t half = std::int64_t{denominator} / 2;
    const std::int64_t result = (product + ((product < 0) == (denominator < 0) ? half : -half)) / denominator;
    return result == static_cast<int>(result) ? static_cast<int>(result) : -1;
}
