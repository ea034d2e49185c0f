#include "routing/car/network/NetworkTableLoader.h"

#include "core/Exceptions.h"
#include "core/log/Log.h"
#include "core/text/RussianCase.h"
#include "data/storage/table_set.h"
#include "data/tables/indexes.h"
#include "data/tables/roads/road_graph_tables.h"
#include "data/tables/roads/road_rule_tables.h"
#include "platform/sync/SharedWork.h"

#include <algorithm>
#include <limits>
#include <ranges>
#include <utility>

namespace VeskRouting {
namespace {

using namespace VeskData;

/// Far beyond any city. A damaged table can claim billions of rows, since repeated values take no room.
constexpr std::uint32_t kMostRows = 1 << 24;

/// Enough to be worth another core's while.
constexpr std::uint32_t kRowsInPart = 4096;

[[noreturn]] void ThrowDamaged(const std::string& what) {
    throw Tesvil::exception("damaged road tables: " + what);
}

int Amount(std::uint32_t value, const char* what) {
    if (value > std::numeric_limits<int>::max())
        ThrowDamaged(std::string("impossible ") + what);
    return static_cast<int>(value);
}

int IndexOfRow(std::uint32_t row) {
    return static_cast<int>(row - 1);
}

std::uint32_t RowCount(const table_base& table) {
    if (table.table_row_count() > kMostRows)
        ThrowDamaged("impossible number of rows");
    return table.table_row_count();
}

/// The records that `read` makes of the rows of a table, if the file has it.
template <class Table, class Query, class Reader>
auto ReadRows(const table_set& tables, Reader read) {
    std::vector<std::invoke_result_t<Reader, Query&>> records;
    const Table* table = tables.get<Table>();
    if (!table)
        return records;
    records.reserve(RowCount(*table));
    Query query(*table);
    for (bool found = query.first(); found; found = query.next())
        records.push_back(read(query));
    return records;
}

int PartCount(std::uint32_t rows) {
    return static_cast<int>((rows + kRowsInPart - 1) / kRowsInPart);
}

/// Those that every column has: a damaged table may claim more.
template <class Query, class Table>
std::uint32_t CountReadableRows(const Table& table) {
    Query query(table);
    const std::uint32_t claimed = RowCount(table);
    if (!query.first() || query.seek(claimed))
        return query.row();
    const auto rows = std::views::iota(1u, std::max(claimed, 1u));
    const auto end = std::ranges::partition_point(rows, [&](std::uint32_t row) { return query.seek(row); });
    return static_cast<std::uint32_t>(end - rows.begin());
}

/// The same by all cores, for the large tables.
template <class Table, class Query, class Reader>
auto ReadManyRows(const table_set& tables, Reader read) {
    std::vector<std::invoke_result_t<Reader, Query&>> records;
    const Table* table = tables.get<Table>();
    if (!table)
        return records;

    const std::uint32_t count = CountReadableRows<Query>(*table);
    records.resize(count);
    Platform::ShareWork(PartCount(count), [&](int part) {
        Query query(*table);
        const std::uint32_t end = std::min((part + 1) * kRowsInPart, count);
        for (std::uint32_t index = part * kRowsInPart; index < end && query.seek(index + 1); ++index)
            records[index] = read(query);
    });
    return records;
}

std::vector<EdgeKind> ReadEdgeKinds(const table_set& tables) {
    return ReadRows<tbl_route_edge_type, tbl_route_edge_type::query_route_edge_type>(tables, [](auto& row) {
        if (CompareNoCase(row.code().c_str(), L"circle") == 0)
            return kRoundaboutEdge;
        return CompareNoCase(row.code().c_str(), L"link") == 0 ? kLinkEdge : kPlainEdge;
    });
}

NetworkEdge ReadEdge(tbl_route_edge::query_scan_edges& row, const std::vector<EdgeKind>& kinds) {
    const std::uint32_t type = row.type() - 1;
    return {.map_oid = Amount(row.map_oid(), "object id"),
            .from = static_cast<int>(row.from()),
            .to = static_cast<int>(row.to()),
            .direction = row.direct() ? kForward : kBackward,
            .road_class = static_cast<int>(row.edge_class()),
            .component_idx = row.component_idx(),
            .start_geom = row.start_geom(),
            .end_geom = row.end_geom(),
            .measures = {.length = static_cast<std::uint32_t>(Amount(row.length(), "length"))},
            .street = static_cast<int>(row.street()),
            .kind = type < kinds.size() ? kinds[type] : kPlainEdge,
            .turn_to = IndexOfRow(row.turn_to())};
}

} // namespace

template <class Record>
const std::vector<Record>& NetworkTableLoader::Once(Lazy<Record>& records,
                                                    std::vector<Record> (NetworkTableLoader::*load)()) {
    if (!records)
        records = (this->*load)();
    return *records;
}

const std::vector<NetworkEdge>& NetworkTableLoader::GetEdges() {
    return Once(m_edges, &NetworkTableLoader::BuildNetworkEdges);
}

const std::vector<EdgeRestriction>& NetworkTableLoader::GetEdgeSpeedLinks() {
    return Once(m_edgeSpeedLinks, &NetworkTableLoader::LoadEdgeSpeedLinks);
}

const std::vector<SpeedRestriction>& NetworkTableLoader::GetSpeedRestrictions() {
    return Once(m_speedRestrictions, &NetworkTableLoader::LoadEdgeSpeeds);
}

const std::vector<TurnRestriction>& NetworkTableLoader::GetTurnRestrictions() {
    return Once(m_turnRestrictions, &NetworkTableLoader::LoadTurnRestrictions);
}

const std::vector<DefSpeed>& NetworkTableLoader::GetDefaultSpeeds() {
    return Once(m_defaultSpeeds, &NetworkTableLoader::LoadDefaultSpeeds);
}

const std::vector<TransportType>& NetworkTableLoader::GetTransportTypes() {
    return Once(m_transportTypes, &NetworkTableLoader::LoadTransportTypes);
}

const std::vector<int>& NetworkTableLoader::GetMaxSpeeds() {
    return Once(m_maxSpeeds, &NetworkTableLoader::FindMaxSpeeds);
}

const std::vector<SpaceTime>& NetworkTableLoader::GetTimeTables() {
    return Once(m_timeTables, &NetworkTableLoader::LoadTimeRestrictions);
}

const std::vector<int>& NetworkTableLoader::GetRoadClassPriorities() {
    return Once(m_roadClassPriorities, &NetworkTableLoader::LoadRoadClassPriorities);
}

std::vector<std::string> NetworkTableLoader::TakeTimeTableErrors() {
    return std::exchange(m_timeTableErrors, {});
}

std::vector<NetworkEdge> NetworkTableLoader::BuildNetworkEdges() {
    const std::vector<EdgeKind> kinds = ReadEdgeKinds(m_tables);
    return ReadManyRows<tbl_route_edge, tbl_route_edge::query_scan_edges>(
        m_tables, [&](auto& row) { return ReadEdge(row, kinds); });
}

std::vector<std::uint32_t> NetworkTableLoader::ReadRoadNames(int edge) const {
    std::vector<std::uint32_t> names;
    if (const auto* index = m_tables.get<idx_edge_to_road_name>()) {
        auto name = index->make_cursor();
        for (bool found = name.seek(edge + 1); found; found = name.next())
            names.push_back(name.value);
    }
    return names;
}

std::vector<EdgeRestriction> NetworkTableLoader::LoadEdgeSpeedLinks() {
    const std::size_t speedCount = GetSpeedRestrictions().size();
    if (speedCount == 0 || !make_edge_speed_query(m_tables))
        return {};

    const auto edgeCount = static_cast<std::uint32_t>(GetEdges().size());
    std::vector<std::vector<EdgeRestriction>> parts(PartCount(edgeCount));
    Platform::ShareWork(static_cast<int>(parts.size()), [&](int part) {
        const auto query = make_edge_speed_query(m_tables);
        const std::uint32_t end = std::min((part + 1) * kRowsInPart, edgeCount);
        for (std::uint32_t edge = part * kRowsInPart; edge < end; ++edge) {
            for (bool found = query->find(edge + 1); found; found = query->next()) {
                if (query->speed() >= speedCount || parts[part].size() == kMostRows / parts.size())
                    ThrowDamaged("an edge refers to a speed that does not exist");
                parts[part].push_back({static_cast<int>(edge), query->speed()});
            }
        }
    });
    std::vector<EdgeRestriction> links;
    for (const std::vector<EdgeRestriction>& part : parts)
        links.insert(links.end(), part.begin(), part.end());
    return links;
}

std::vector<SpeedRestriction> NetworkTableLoader::LoadEdgeSpeeds() {
    if (!m_tables.get<tbl_route_speed>())
        return {};
    auto speeds = ReadRows<tbl_route_speed, tbl_route_speed::query_scan_speeds>(m_tables, [this](auto& row) {
        return SpeedRestriction{row.tr_type(), TimeTableIndex(row.time()), Amount(row.speed(), "speed")};
    });
    speeds.insert(speeds.begin(), SpeedRestriction());
    return speeds;
}

std::vector<TurnRestriction> NetworkTableLoader::LoadTurnRestrictions() {
    using Table = tbl_route_turn_restriction;
    return ReadManyRows<Table, Table::query_scan_turn_restrictions>(m_tables, [this](auto& row) {
        return TurnRestriction{IndexOfRow(row.from()), IndexOfRow(row.to()), row.tr_type(), TimeTableIndex(row.time())};
    });
}

std::vector<DefSpeed> NetworkTableLoader::LoadDefaultSpeeds() {
    return ReadRows<tbl_route_def_speed, tbl_route_def_speed::query_scan_def_speeds>(m_tables, [this](auto& row) {
        return DefSpeed{static_cast<int>(row.edge_class()), row.tr_type(), Amount(row.speed(), "speed"),
                        TimeTableIndex(row.time())};
    });
}

std::vector<TransportType> NetworkTableLoader::LoadTransportTypes() {
    int withoutCode = 0;
    return ReadRows<tbl_route_tr_type, tbl_route_tr_type::query_scan_tr_types>(m_tables, [&](auto& row) {
        const std::wstring code = row.code();
        return TransportType{code.empty() ? L"car" + std::to_wstring(++withoutCode) : code, row.name()};
    });
}

std::vector<int> NetworkTableLoader::FindMaxSpeeds() {
    std::vector<int> speeds(GetTransportTypes().size());
    int ofEveryType = 0;
    const auto raise = [&](std::uint32_t transport, int speed) {
        if (transport - 1 < speeds.size())
            speeds[transport - 1] = std::max(speeds[transport - 1], speed);
    };
    for (const SpeedRestriction& restriction : GetSpeedRestrictions()) {
        raise(restriction.transport, restriction.speed);
        if (restriction.transport == kEveryTransport)
            ofEveryType = std::max(ofEveryType, restriction.speed);
    }
    for (const DefSpeed& usual : GetDefaultSpeeds())
        raise(usual.transport, usual.speed);
    for (int& speed : speeds)
        speed = std::max(speed, ofEveryType);
    return speeds;
}

std::vector<SpaceTime> NetworkTableLoader::LoadTimeRestrictions() {
    return ReadRows<tbl_route_time_table, tbl_route_time_table::query_scan_time_tables>(m_tables, [this](auto& row) {
        const std::wstring_view text = row.data();
        try {
            return SpaceTime(ParseTimeTable(text));
        } catch (const std::runtime_error& error) {
            VeskLog::Log<VeskLog::lvl::ERROR>(L"VeskRouting") << "time table " << row.row() << ": " << error.what();
            if (std::ranges::count(m_timeTableErrors, std::string_view(error.what())) == 0)
                m_timeTableErrors.emplace_back(error.what());
            return SpaceTime();
        }
    });
}

std::vector<int> NetworkTableLoader::LoadRoadClassPriorities() {
    const auto* table = m_tables.get<tbl_route_road_class>();
    if (!table || RowCount(*table) == 0)
        return {};
    std::vector<int> priorities(RowCount(*table) + 1);
    const auto query = table->make_query();
    for (std::uint32_t row = 1; row < priorities.size(); ++row)
        priorities[row] = static_cast<int>(query->priority(row));
    return priorities;
}

// In a file without time tables the timed rules stay, and never hold.
int NetworkTableLoader::TimeTableIndex(std::uint32_t row) {
    const auto* table = row == 0 ? nullptr : m_tables.get<tbl_route_time_table>();
    if (row > (table ? RowCount(*table) : kMostRows))
        ThrowDamaged("a rule refers to a time table that does not exist");
    return IndexOfRow(row);
}

} // namespace VeskRouting
