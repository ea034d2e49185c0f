#pragma once

#include "tools/samplecity/model/MapLayers.h"
#include "tools/samplecity/model/Places.h"
#include "tools/samplecity/model/Transit.h"

// The layers that only the map knows. An object's layer code is the id of the layer that styles it.

namespace SampleCity {

struct MapLayer {
    int id = 0;
    /// Also the name of its table; a nested layer has none.
    std::string_view code;
};

constexpr MapLayer Named(Layer layer) {
    return {static_cast<int>(LayerId(layer)), LayerCode(layer)};
}

constexpr MapLayer kGroundLayer{20, "GROUND"};
constexpr MapLayer kTreeLayer{21, "TREES"};
constexpr MapLayer kRiverNameLayer{22, "RIVERS"};
constexpr MapLayer kFootpathLayer{23, "FOOTPATH"};
constexpr MapLayer kBridgeLayer{24, "BRIDGES"};
constexpr MapLayer kRailwayLayer{25, "RAILWAY"};
constexpr MapLayer kSleeperLayer{26, "SLEEPERS"};
/// Whole streets as single lines, which stand in for the roads at far scales.
constexpr MapLayer kOverviewLayer{27, "OVERVIEW"};
/// Neighbouring blocks of one cover as single areas, which stand in for the ground at far scales.
constexpr MapLayer kFarGroundLayer{28, "FARGROUND"};
/// One rectangle under all else: the program's own ground is white.
constexpr MapLayer kLandLayer{29, "LAND"};

/// The raster marker layers, in the order of `SightKind`.
constexpr MapLayer kSightMarkerLayers[] = {
    {30, "ArchMemorial"}, {31, "Fountain"}, {32, "Memorial"}, {33, "NatureMemorial"}, {34, "Sight"}};

/// The layer inside `parent` for one value of the enumeration by which the parent is divided.
constexpr MapLayer Nested(MapLayer parent, auto kind) {
    constexpr int kFirstId = 100;
    constexpr int kMostKinds = 20;
    return {kFirstId + parent.id * kMostKinds + static_cast<int>(kind), {}};
}

/// The narrower halves of divided roads, and roundabouts; for main streets and the classes above them.
constexpr MapLayer CarriagewayLayer(RoadClass roadClass) {
    return Nested(Named(Layer::Roads), static_cast<int>(RoadClass::Driveway) + 1 + static_cast<int>(roadClass));
}

static_assert(Nested(kFarGroundLayer, Cover::Water).id < static_cast<int>(kFirstRubricLogoLayer));

/// What the layer of territories is divided by.
enum class TerritoryKind { Green, Water, Square, Industry };

// Fields that layers take their labels from.
constexpr char kNameField[] = "name";
constexpr char kLabelField[] = "label";

} // namespace SampleCity
