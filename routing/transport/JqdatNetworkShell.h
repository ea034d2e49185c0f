#pragma once

#include "routing/transport/network/Timetable.h"

#include <span>

namespace VeskData {
class vesk_data_file;
}

namespace CityTransport::Network::Jqdat {

/// A city's public transport as a graph of stop points, which are rows of "ctr_st_stop". README.md has the rules. It
/// is read once and never changes or touches the file again, so any thread may use it.
class JqdatNetworkShell {
public:
    /// A ride with its waiting, or a crossing.
    struct Link {
        std::uint32_t to;
        std::uint32_t seconds;
    };

    /// Throws Tesvil::exception when a table is missing or damaged. The crossings may be missing.
    explicit JqdatNetworkShell(VeskData::vesk_data_file& file);

    std::uint32_t GetStopCount() const { return m_timetable.GetStopCount(); }
    Handle GetStation(std::uint32_t stop) const {
        return HandleTranslatorShell::StationHandle(m_timetable.GetStation(stop));
    }
    /// Those of a station, or the one of a stop's handle; none for what the network lacks.
    std::vector<std::uint32_t> GetStops(Handle handle) const;

    /// Both have the quickest first.
    std::span<const Link> GetRides(std::uint32_t stop) const { return m_rides[stop]; }
    std::span<const Link> GetCrossings(std::uint32_t stop) const { return m_crossings[stop]; }

    /// The lines that one of GetRides takes.
    Routing::BoardingOptionList GetRideOptions(std::uint32_t from, std::uint32_t to) const;

private:
    void ReadCrossings(const VeskData::table_set& tables);
    void FindRides();

    Timetable m_timetable;
    std::vector<std::vector<Link>> m_rides;
    std::vector<std::vector<Link>> m_crossings;
};

} // namespace CityTransport::Network::Jqdat
