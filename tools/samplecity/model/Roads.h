#pragma once

#include "tools/samplecity/model/Places.h"

namespace SampleCity {

/// A link joins the two carriageways of a divided road.
enum class RoadKind { Plain, Roundabout, Link };

/// A stretch between two neighbouring junctions: an object of the layer of roads. Roads meet nowhere else.
struct Road {
    /// The junctions at the line's first and last point.
    Index from = 0;
    Index to = 0;
    Line line;
    RoadClass roadClass = RoadClass::Street;
    RoadKind kind = RoadKind::Plain;
    Index street = kNone;
    /// Driven only in the direction of the line.
    bool oneWay = false;
    bool bridge = false;
    /// The other carriageway of a divided road.
    Index opposite = kNone;
    ObjectId oid = 0;
};

enum class Vehicle { Any, Car, Lorry };
enum class Period { Always, RushHours, Night, Weekend, Summer, OddDays };

/// A road in one permitted direction.
struct Edge {
    Index road = 0;
    /// Whether it follows the road's line.
    bool direct = true;
    Index from = 0;
    Index to = 0;
    /// Centimetres, rounded up.
    std::uint32_t length = 0;
    /// The same road the other way.
    Index reverse = kNone;
};

struct SpeedLimit {
    Index edge = 0;
    /// Kilometres an hour; 0 closes the edge.
    std::uint32_t speed = 0;
    Vehicle vehicle = Vehicle::Any;
    Period period = Period::Always;
};

struct TurnBan {
    Index from = 0;
    Index to = 0;
    Vehicle vehicle = Vehicle::Any;
    Period period = Period::Always;
};

/// Words for going from one edge (kNone: from any) to another, in place of the usual direction.
struct Maneuver {
    Index from = kNone;
    Index to = 0;
    std::wstring description;
};

struct Traffic {
    /// Ascending by `from`.
    std::vector<Edge> edges;
    /// Ascending by edge, an edge's timed limits first.
    std::vector<SpeedLimit> limits;
    /// Ascending by `from`.
    std::vector<TurnBan> bans;
    /// Ascending by `to`.
    std::vector<Maneuver> maneuvers;
};

} // namespace SampleCity
