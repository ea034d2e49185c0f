#pragma once

#include "routing/transport/network/BoardingOptionList.h"

namespace VeskData {
class table_set;
}

namespace CityTransport::Network {

/// No time in the tables, and no whole trip, may take longer; so sums of a few of them fit 32 bits.
constexpr std::uint32_t kLongestTime = 1 << 24;

/// Raises the error of damaged transport tables unless the condition holds.
void RequireSound(bool condition);

/// The trips of all routes as the tables have them, with every reference checked. Stops are rows of "ctr_st_stop".
class Timetable {
public:
    /// A way from some stop point to this one.
    struct Option {
        std::uint32_t stop;
        Routing::BoardingOption boarding;
    };

    /// Throws Tesvil::exception when a table is missing or damaged.
    explicit Timetable(const VeskData::table_set& tables);

    std::uint32_t GetStopCount() const { return static_cast<std::uint32_t>(m_stationOfStop.size() - 1); }
    std::uint32_t GetStation(std::uint32_t stop) const { return m_stationOfStop[stop]; }

    /// Every way to board at the stop point and to get off the same trip at another station, before it comes back to
    /// where one may as well board.
    std::vector<Option> OptionsFrom(std::uint32_t stop) const;

private:
    struct Trip {
        std::uint32_t route = 0;
        bool goesRound = false;
        std::uint32_t first = 0; ///< Of its route stops.
        std::uint32_t count = 0;
    };

    struct RouteStop {
        std::uint32_t trip = 0;
        std::uint32_t stop = 0;
        std::uint32_t fromPrevious = 0;
        std::uint32_t meanWait = 0;
        bool mayBoard = false;
        bool mayAlight = false;
    };

    void ReadStops(const VeskData::table_set& tables);
    void ReadTrips(const VeskData::table_set& tables);
    void ReadRouteStops(const VeskData::table_set& tables);
    void AddOptions(std::uint32_t boarding, std::vector<Option>& options) const;

    // All are by row, and so have an element 0 that means nothing.
    std::vector<std::uint32_t> m_stationOfStop;
    std::vector<Trip> m_trips;
    std::vector<RouteStop> m_routeStops;
    std::vector<std::vector<std::uint32_t>> m_boardingsAtStop;
};

} // namespace CityTransport::Network
