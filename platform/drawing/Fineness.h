#pragma once

#include "platform/Types.h"

#include <algorithm>
#include <cmath>

// Windows, messages, settings and plug-ins count in units: a unit is a pixel of an ordinary screen. On a finer screen
// several pixels lie along each, and only what draws knows of them.

namespace Platform {

/// How many pixels lie along a unit; at least one. Neighbours always share their border, also where a unit is no whole
/// number of pixels.
class Fineness {
public:
    constexpr Fineness() = default;

    /// Takes the nearest eighth, up to 6.
    explicit Fineness(double pixelsInUnit)
        : m_eighths(static_cast<int>(std::lround(std::clamp(pixelsInUnit, 1.0, kMost) * kParts))) {}

    constexpr bool operator==(const Fineness&) const = default;

    /// Whether a unit is a pixel.
    constexpr bool IsPlain() const { return m_eighths == kParts; }
    constexpr double PixelsInUnit() const { return static_cast<double>(m_eighths) / kParts; }

    /// Where a unit begins.
    constexpr std::int64_t ToPixels(std::int64_t units) const { return (units * m_eighths + kParts / 2) >> 3; }

    /// The unit that begins nearest to the pixel.
    constexpr std::int64_t ToUnits(std::int64_t pixels) const {
        const std::int64_t doubled = 2 * kParts * pixels + m_eighths;
        return doubled / (2 * m_eighths) - (doubled % (2 * m_eighths) < 0);
    }

    /// How wide a line of so many units is drawn, wherever it lies.
    constexpr int LineWidth(int units) const {
        return units > 1 ? static_cast<int>(ToPixels(units)) : m_eighths / kParts;
    }

private:
    static constexpr int kParts = 8;
    static constexpr double kMost = 6;

    int m_eighths = kParts;
};

/// Of what the context draws on; the screen's for one that has nothing to draw on.
Fineness FinenessOf(HDC dc);

/// From now on so many of the bitmap's pixels lie along a unit, and its size counts in units. A context in which it is
/// selected has to select it anew.
void SetFineness(HBITMAP bitmap, Fineness fineness);

} // namespace Platform
