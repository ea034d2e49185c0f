#pragma once

#include "tools/samplecity/map/LayerStyle.h"

namespace SampleCity {

/// The bytes of the graphic library with the symbols of the layers and of those nested in them.
std::vector<std::uint8_t> MakeGraphicLibrary(const std::vector<LayerStyle>& layers);

} // namespace SampleCity
