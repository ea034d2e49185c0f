#pragma once

#include "tools/samplecity/model/City.h"

namespace SampleCity {

/// The city's map data container: project description, graphic library, tables of shapes and logo pictures.
std::vector<std::uint8_t> MakeMapPart(const City& city);

} // namespace SampleCity
