#pragma once

#include "tools/samplecity/model/Places.h"

// Shapes for the far scales, where most of the city's corners are too small to see. Tolerances are in metres.

namespace SampleCity {

/// Keeps the ends and as few other points as leave the line within the tolerance of its course.
Line Simplified(const Line& line, double tolerance);

/// Joins neighbours of one cover, up to a few kilometres across, and simplifies the borders. Areas that met along a
/// border still do. A joined area has the id of its first member.
std::vector<Area> Generalised(const std::vector<Area>& areas, double tolerance);

} // namespace SampleCity
