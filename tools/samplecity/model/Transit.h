#pragma once

#include "tools/samplecity/model/MapLayers.h"

#include <string>

namespace SampleCity {

/// The numbers are those of the data file.
enum class StationType : std::uint32_t { Stop = 1, Railway = 2, Metro = 3 };
enum class RouteType : std::uint32_t { Bus = 1, Trolleybus = 2, Tram = 3, Minibus = 4, Metro = 5, Train = 6 };
/// Everybody gets off a closed ring where it began. An endless one goes on from its last stop to its first.
enum class TripType : std::uint32_t { Ordinary = 0, ClosedRing = 1, EndlessRing = 2 };

struct Station {
    std::wstring name;
    std::vector<std::wstring> aliases;
    StationType type = StationType::Stop;
    Index settlement = 0;
    /// Shared by stations that are a short walk apart; counted from 1.
    std::uint32_t cluster = 0;
};

/// Where a station's vehicles of one direction stop: an object of the layer of stops or of railway stations.
struct Platform {
    Layer layer = Layer::Stops;
    Index station = 0;
    Point position;
    ObjectId oid = 0;
};

/// The way from one platform to the next: an object of the layer of rides, which is not drawn with the map.
struct Ride {
    Line line;
    ObjectId oid = 0;
};

struct TripStop {
    Index platform = 0;
    /// From the trip's previous stop.
    std::uint32_t seconds = 0;
    /// To the trip's next stop; kNone at its end.
    Index ride = kNone;
    bool setsDownOnly = false;
};

using Trip = std::vector<TripStop>;

struct Route {
    std::wstring name;
    RouteType type = RouteType::Bus;
    Index settlement = 0;
    std::uint32_t headwaySeconds = 0;
    /// There and back, or the one way round a ring.
    std::vector<Trip> trips;
    TripType tripType = TripType::Ordinary;
};

/// A walk between two platforms.
struct Crossing {
    Index from = 0;
    Index to = 0;
    std::uint32_t seconds = 0;
};

struct Transit {
    /// Ascending by cluster.
    std::vector<Station> stations;
    /// Ascending by station.
    std::vector<Platform> platforms;
    std::vector<Ride> rides;
    std::vector<Route> routes;
    /// Ascending by `from`.
    std::vector<Crossing> crossings;
};

} // namespace SampleCity
