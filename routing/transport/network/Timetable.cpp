#include "routing/transport/network/Timetable.h"

#include "core/Exceptions.h"
#include "data/storage/table_set.h"
#include "data/tables/transport/network_tables.h"
#include "data/tables/transport/tbl_ctr_route.h"
#include "data/tables/transport/tbl_ctr_station.h"

namespace CityTransport::Network {

using namespace VeskData;

namespace {

constexpr std::uint32_t kTripGoesRound = 2;
constexpr std::int32_t kForbidden = 1;

/// Far beyond any city. A damaged count must not take the memory, nor a damaged trip the time.
constexpr std::uint32_t kMostRows = 1'000'000;
constexpr std::uint64_t kMostPairsOfStops = 30'000'000;

template <class Table>
const Table& Require(const table_set& tables) {
    const Table* table = tables.get<Table>();
    RequireSound(table && table->table_row_count() <= kMostRows);
    return *table;
}

std::uint32_t CheckedRow(std::uint32_t row, std::size_t rows) {
    RequireSound(row >= 1 && row <= rows);
    return row;
}

} // namespace

void RequireSound(bool condition) {
    if (!condition)
        throw Tesvil::exception("the tables of public transport are damaged");
}

Timetable::Timetable(const table_set& tables) : m_stationOfStop(1), m_trips(1), m_routeStops(1) {
    ReadStops(tables);
    ReadTrips(tables);
    ReadRouteStops(tables);

    std::uint64_t pairs = 0;
    for (const Trip& trip : m_trips)
        pairs += std::uint64_t{trip.count} * trip.count;
    RequireSound(pairs <= kMostPairsOfStops);
}

void Timetable::ReadStops(const table_set& tables) {
    const std::uint32_t stations = Require<tbl_ctr_station>(tables).table_row_count();
    const auto& table = Require<tbl_ctr_st_stop>(tables);
    const auto stops = table.open_query_info();
    for (std::uint32_t row = 1; row <= table.table_row_count(); ++row)
        m_stationOfStop.push_back(CheckedRow(stops->key_of(row), stations));
    m_boardingsAtStop.resize(m_stationOfStop.size());
}

void Timetable::ReadTrips(const table_set& tables) {
    const std::uint32_t routes = Require<tbl_ctr_route>(tables).table_row_count();
    const auto& table = Require<tbl_ctr_route_trip>(tables);
    const auto trips = table.open_query_info();
    for (std::uint32_t row = 1; row <= table.table_row_count(); ++row)
        m_trips.push_back({CheckedRow(trips->key_of(row), routes), trips->type(row) == kTripGoesRound});
}

void Timetable::ReadRouteStops(const table_set& tables) {
    const auto& table = Require<tbl_ctr_rt_stop>(tables);
    const auto rows = table.open_query_info();
    std::uint64_t duration = 0;
    for (std::uint32_t row = 1; row <= table.table_row_count(); ++row) {
        const RouteStop visit{.trip = CheckedRow(rows->key_of(row), m_trips.size() - 1),
                              .stop = CheckedRow(rows->st_stop(row), GetStopCount()),
                              .fromPrevious = rows->weight(row),
                              .meanWait = std::max(rows->brd_weight(row), 1u),
                              .mayBoard = !(rows->brd_flags(row) & kForbidden),
                              .mayAlight = !(rows->lnd_flags(row) & kForbidden)};
        Trip& trip = m_trips[visit.trip];
        if (trip.count == 0) {
            trip.first = row;
            duration = 0;
        }
        duration += visit.fromPrevious;
        RequireSound(row == trip.first + trip.count++ && duration <= kLongestTime && visit.meanWait <= kLongestTime);

        m_routeStops.push_back(visit);
        if (visit.mayBoard)
            m_boardingsAtStop[visit.stop].push_back(row);
    }
}

std::vector<Timetable::Option> Timetable::OptionsFrom(std::uint32_t stop) const {
    std::vector<Option> options;
    for (const std::uint32_t boarding : m_boardingsAtStop[stop])
        AddOptions(boarding, options);
    return options;
}

void Timetable::AddOptions(std::uint32_t boarding, std::vector<Option>& options) const {
    const RouteStop& start = m_routeStops[boarding];
    const Trip& trip = m_trips[start.trip];
    const std::uint32_t position = boarding - trip.first;
    const std::uint32_t end = trip.goesRound ? position + trip.count : trip.count;

    std::uint32_t rideTime = 0;
    for (std::uint32_t next = position + 1; next < end; ++next) {
        const std::uint32_t alighting = trip.first + next % trip.count;
        const RouteStop& visit = m_routeStops[alighting];
        rideTime += visit.fromPrevious;
        if (visit.stop == start.stop && visit.mayBoard && visit.meanWait <= start.meanWait)
            break;
        if (visit.mayAlight && GetStation(visit.stop) != GetStation(start.stop))
            options.push_back({visit.stop, {trip.route, boarding, alighting, start.meanWait, rideTime}});
    }
}

} // namespace CityTransport::Network
