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

/// The quickest lines, as many of them as it pays to wait for: a slow one that comes first would make the ride worse.
BoardingOptionList ChooseLines(std::span<const Option> options) {
    BoardingOptionList all;
    for (const Option& option : options)
        all.Add(option.boarding);
    std::vector<BoardingOption> lines = all.GetOptions();
    std::ranges::stable_sort(lines, {}, &BoardingOption::ride_time);

    BoardingOptionList taken, best;
    std::uint32_t leastTotal = UINT32_MAX;
    for (const BoardingOption& line : lines) {
        taken.Add(line);
        if (const std::uint32_t total = taken.GetCombinedWeight().total; total < leastTotal) {
            leastTotal = total;
            best = taken;
        }
    }
    return best;
}

std::uint32_t SecondsOfRide(std::span<const Option> options) {
    if (options.size() == 1) // as most are
        return options[0].boarding.interval + options[0].boarding.ride_time;
    return ChooseLines(options).GetCombinedWeight().total;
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
    std::uint64_t work = 0;
    for (std::uint32_t stop = 1; stop <= GetStopCount(); ++stop) {
        std::vector<Option> options = m_timetable.OptionsFrom(stop);
        std::ranges::sort(options, {}, &Option::stop);

        for (std::span<const Option> rest = options; !rest.empty();) {
            const std::uint32_t to = rest.front().stop;
            const std::size_t count = std::ranges::upper_bound(rest, to, {}, &Option::stop) - rest.begin();
            RequireSound(count <= kMostWork / count / count && (work += count * count * count) <= kMostWork);
            m_rides[stop].push_back({to, SecondsOfRide(rest.first(count))});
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
    return ChooseLines(options);
}

} // namespace CityTransport::Network::Jqdat
