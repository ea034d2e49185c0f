#pragma once

#include "tools/samplecity/model/Shapes.h"

#include <array>
#include <string_view>

namespace SampleCity {

/// The map layers that the directory's tables refer to. The number is the layer's id in the map project and its row in
/// the table "map_layer".
enum class Layer : std::uint32_t {
    Settlements = 1,
    Districts,
    Microdistricts,
    Territories,
    Streets,
    Buildings,
    Sights,
    Stops,
    RailwayStations,
    Roads,
    RubricLogos,
    CommonLogos,
    Rides,
};

/// The layers' codes, in the order of `Layer`.
constexpr std::array<std::string_view, 13> kLayerCodes = {
    "UMLRCITY", "UMLRADM0", "UMLRLREG", "UMLRPLCS", "UMLRULIC", "UMLRHOUS", "UMLRPOIS",
    "UMLROSTP", "UMLRJDST", "UMLRROAD", "LOGO",     "LOGOALLR", "UMLRRIDE",
};

/// Ids from here on belong to the rubrics' own logo layers (`Rubric::logoLayer`), which lie inside "LOGO". The ids
/// between `Layer` and this one are free for the layers that only the map knows.
constexpr std::uint32_t kFirstRubricLogoLayer = 1000;

constexpr std::uint32_t kMapHashFactor = 16;
static_assert(kLayerCodes.size() < kMapHashFactor);

constexpr std::uint32_t LayerId(Layer layer) {
    return static_cast<std::uint32_t>(layer);
}

constexpr std::string_view LayerCode(Layer layer) {
    return kLayerCodes[LayerId(layer) - 1];
}

/// The number by which the transport indexes know a map object.
constexpr std::uint32_t MapHash(Layer layer, ObjectId oid) {
    return kMapHashFactor * oid + LayerId(layer);
}

} // namespace SampleCity
