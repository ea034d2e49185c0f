#pragma once

#include "map/engine/geometry/GeoPoint.h"

#include <cstdint>
#include <string>
#include <vector>

/// The records of the road network. An index counts from 0: it is the row of its table less one.
namespace VeskRouting {

using jqMap::tagGeoPoint;

constexpr int kNoEdge = -1;
constexpr int kNoNode = -1;
constexpr int kNoRoad = -1;
constexpr int kNoTransportType = -1;
/// In place of the index of a time table.
constexpr int kAlways = -1;
/// Rules name a transport type by its index plus one, or all of them by this.
constexpr std::uint32_t kEveryTransport = 0;
/// The last vertex of a line, in the unit of `start_geom` and `end_geom`.
constexpr std::uint32_t kEndOfLine = 32767;

enum Metric : int { kMetricLength = 0, kMetricTime = 1 };

/// Centimetres and seconds.
struct Costs {
    std::uint32_t length = 0;
    std::uint32_t time = 0;

    /// 0 for an unknown metric.
    std::uint32_t operator[](Metric metric) const {
        return metric == kMetricLength ? length : metric == kMetricTime ? time : 0;
    }
    Costs operator+(Costs other) const { return {length + other.length, time + other.time}; }
    Costs operator-(Costs other) const { return {length - other.length, time - other.time}; }
};

/// What a length costs at a speed in kilometres an hour. A closed road (speed 0) takes no time.
inline std::uint32_t DrivingCost(std::uint32_t length, int speed, Metric metric) {
    constexpr double kCentimetresPerSecond = 27.77777777777778;
    if (metric == kMetricTime && speed != 0)
        return static_cast<std::uint32_t>(length / (speed * kCentimetresPerSecond) + 0.5);
    return metric == kMetricLength ? length : 0;
}

/// How an edge runs relative to the line of its road.
enum EdgeDirection : int { kForward = 1, kBackward = 2, kNoDirection = 4 };

enum EdgeKind : int { kPlainEdge = 0, kRoundaboutEdge = 1, kLinkEdge = 3 };

/// A road in one direction. The default value is the invalid record.
struct NetworkEdge {
    int map_oid = kNoRoad;
    int from = 0;
    int to = 0;
    EdgeDirection direction = kNoDirection;
    int road_class = 0;
    std::uint32_t component_idx = 0;
    std::uint32_t start_geom = 0;
    std::uint32_t end_geom = kEndOfLine;
    /// The length only: the time depends on the working network.
    Costs measures;
    int street = 0;
    EdgeKind kind = kPlainEdge;
    /// The edge that runs the other way.
    int turn_to = kNoEdge;

    bool IsValid() const { return map_oid != kNoRoad; }
};

/// Gives an edge one of the speed restrictions.
struct EdgeRestriction {
    int edge = 0;
    std::uint32_t speed = 0;
};

struct SpeedRestriction {
    std::uint32_t transport = kEveryTransport;
    int timeTable = 0;
    int speed = 0;
};

struct TurnRestriction {
    int from = 0;
    int to = 0;
    std::uint32_t transport = kEveryTransport;
    int timeTable = kAlways;
};

/// The speed on those edges of a class to which no restriction applies.
struct DefSpeed {
    int road_class = 0;
    std::uint32_t transport = kEveryTransport;
    int speed = 0;
    int timeTable = kAlways;
};

struct TransportType {
    std::wstring code;
    std::wstring name;
};

/// Whether the `transport` of a rule includes the type with that index.
inline bool CoversTransport(std::uint32_t transport, int transportType) {
    return transport == kEveryTransport || transport == static_cast<std::uint32_t>(transportType) + 1;
}

} // namespace VeskRouting
