#pragma once

#include "routing/car/directions/IDrivingDirection.h"
#include "routing/car/network/INetwork.h"
#include "routing/car/route/IRoute.h"

namespace VeskRouting {

class NetworkManager;

struct CodeGenerationContext {
    /// Whether the map's y axis points north.
    bool north_up;
    const NetworkManager* manager;
    /// The one on which the route was found.
    NetworkPtr network;
};

/// An item for each stop, and between them one for each instruction. Null for null.
/// Throws Tesvil::exception for a segment that the network or the map lacks.
DirectionsPtr BuildDrivingDirections(const CodeGenerationContext& context, const RoutePtr& route);

/// Directions that only list the points.
DirectionsPtr BuildStopDirections(const LinkedPoints& points, const INetworkSolveData& solveData);

} // namespace VeskRouting
