#pragma once

#include "tools/samplecity/geometry/Path.h"

#include <array>
#include <string_view>

namespace SampleCity {

/// 0xRRGGBB.
using Colour = std::uint32_t;

/// A small picture in memory, transparent at first. It needs no fonts, so it comes out the same on every machine.
class Canvas {
public:
    Canvas(int width, int height);

    /// A rectangle with round corners.
    void FillBox(Vec low, Vec high, double radius, Colour colour);
    void FillDisc(Vec centre, double radius, Colour colour);

    /// One centred line in capitals, made smaller if it would be too wide. Knows Russian letters, digits and "-%№.".
    void Write(std::wstring_view text, Vec centre, double height, double widest, Colour colour);

    Picture Png() const;

private:
    /// Paints where `distance(point)`, to the shape's edge, is negative.
    void Paint(Vec low, Vec high, Colour colour, auto&& distance);
    void Stroke(Vec from, Vec to, double width, Colour colour);

    int m_width;
    int m_height;
    /// Red, green, blue and opacity.
    std::vector<std::array<std::uint8_t, 4>> m_pixels;
};

} // namespace SampleCity
