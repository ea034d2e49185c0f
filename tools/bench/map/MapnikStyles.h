#pragma once

#include "tools/bench/map/MapnikScene.h"

namespace jqMap {
class IJQDevice;
class IJQMapProject;
} // namespace jqMap

namespace Bench {

/// What the project draws on the device, with the same colours, widths and fonts. Where mapnik has no counterpart it
/// gets the lighter task: plain fills for hatches, dots for point pictures, dashes for patterns, no area pictures.
std::unique_ptr<MapnikScene> TranslateForMapnik(jqMap::IJQMapProject& project, jqMap::IJQDevice& device, int width,
                                                int height, bool withLabels);

} // namespace Bench
