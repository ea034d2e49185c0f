#include "routing/transport/JqdatNetworkShell.h"

#include "data/file/vesk_data_file.h"
#include "data/tables/transport/network_tables.h"

#include <algorithm>

namespace CityTransport::Network::Jqdat {

using Routing::BoardingOption;
using Routing::BoardingOptionList;

namespace {

using Option = Timetable::Option;

/// Far beyond any city: damaged tables must not take the memory or the time.
constexpr std::uint32_t kMostCrossings = 10'000'000;
constexpr std::uint64_t kMostWork = 2'000'000'000;

BoardingOptionList ChooseLines(std::span<const Option> options, std::uint64_t& budget) {
    BoardingOptionList lines;
    for (const Option& option : options)
        lines.Add(option.boarding);
    lines.KeepWorthwhile(budget);
    return lines;
}

std::uint32_t SecondsOfRide(std::span<const Option> options, std::uint64_t& budget) {
    if (options.size() == 1) // as most are
        return options[0].boarding.interval + options[0].boarding.ride_time;
    return ChooseLines(options, budget).GetCombinedWeight().total;
}

void SortQuickestFirst(std::vector<JqdatNetworkShell::Link>& links) {
    std::ranges::sort(links, {}, [](const auto& link) { return std::pair(link.seconds, link.to); });
    links.shrink_to_fit();
}

} // namespace

JqdatNetworkShell::JqdatNetworkShell(VeskData::vesk_data_file& file)
    : m_timetable(file.get_tables()), m_rides(GetStopCount() + 1), m_crossings(GetStopCount() + 1) {
    ReadCrossings(file.get_tables());
    FindRides();
}

void JqdatNetworkShell::ReadCrossings(const VeskData::table_set& tables) {
    const auto* table = tables.get<VeskData::tbl_ctr_crossing>();
    if (!table)
        return;

    RequireSound(table->table_row_count() <= kMostCrossings);
    const auto isStop = [&](std::uint32_t row) { return row >= 1 && row <= GetStopCount(); };
    const auto rows = table->open_query_info();
    for (std::uint32_t row = 1; row <= table->table_row_count(); ++row) {
        const std::uint32_t from = rows->key_of(row);
        const Link crossing{rows->to(row), rows->weight(row)};
        RequireSound(isStop(from) && isStop(crossing.to) && crossing.seconds <= kLongestTime);
        m_crossings[from].push_back(crossing);
    }
    std::ranges::for_each(m_crossings, SortQuickestFirst);
}

void JqdatNetworkShell::FindRides() {
    std::uint64_t budget = kMostWork;
    for (std::uint32_t stop = 1; stop <= GetStopCount(); ++stop) {
        std::vector<Option> options = m_timetable.OptionsFrom(stop);
        std::ranges::sort(options, {}, &Option::stop);

        for (std::span<const Option> rest = options; !rest.empty();) {
            const std::uint32_t to = rest.front().stop;
            const std::size_t count = std::ranges::upper_bound(rest, to, {}, &Option::stop) - rest.begin();
            m_rides[stop].push_back({to, SecondsOfRide(rest.first(count), budget)});
            rest = rest.subspan(count);
        }
        SortQuickestFirst(m_rides[stop]);
    }
}

std::vector<std::uint32_t> JqdatNetworkShell::GetStops(Handle handle) const {
    if (const std::uint32_t stop = HandleTranslatorShell::StopOf(handle))
        return stop <= GetStopCount() ? std::vector{stop} : std::vector<std::uint32_t>();

    std::vector<std::uint32_t> stops;
    for (std::uint32_t stop = 1; stop <= GetStopCount(); ++stop) {
        if (GetStation(stop) == handle)
            stops.push_back(stop);
    }
    return stops;
}

BoardingOptionList JqdatNetworkShell::GetRideOptions(std::uint32_t from, std::uint32_t to) const {
    std::vector<Option> options = m_timetable.OptionsFrom(from);
    std::erase_if(options, [&](const Option& option) { return option.stop != to; });
    std::uint64_t budget = kMostWork;
    return ChooseLines(options, budget);
}

} // namespace CityTransport::Network::Jqdat
