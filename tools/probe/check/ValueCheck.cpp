#include "tools/probe/check/ValueCheck.h"

#include "core/text/RussianCase.h"
#include "data/format/schema.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"

#include <algorithm>
#include <map>
#include <set>
#include <tuple>

namespace Probe {
namespace {

using namespace VeskData;
using Numbers = CityTables::Numbers;

struct Range {
    std::string_view table, column;
    std::uint32_t least, most;
    std::string_view meaning;
};

constexpr Range kRanges[] = {
    {"street", "city", 1, 0xFFFFFFFF, "the row must name a city, or every address begins with its city's name"},
    {"ctr_route", "type", 1, 11, "1 is a bus; TABLES.md has the others"},
    {"ctr_route_trip", "type", 0, 2, "0 leads from end to end, 1 and 2 are rings"},
    {"ctr_rt_stop", "weight", 0, 4 * 3600, "it is in seconds"},
    {"ctr_rt_stop", "brd_weight", 30, 24 * 3600, "it is half the time between two vehicles, in seconds"},
    {"ctr_crossing", "weight", 0, 4 * 3600, "it is in seconds"},
    {"ad_tr_blocks", "tr_type", 1, 2, "1 is by car, 2 by public transport"},
    {"route_speed", "speed", 0, 200, "it is in km/h"},
    {"route_def_speed", "speed", 1, 200, "it is in km/h"},
    {"bld_info", "elev_min", 0, 200, "it counts floors"},
    {"bld_info", "elev_add", 0, 200, "it counts floors"},
    {"org", "id", 1, 0xFFFFFFFF, "each organisation needs one of its own"},
    {"org_rub", "rub", 1, 0xFFFFFFFF, "the row must name a rubric"},
    {"fil_rub", "rub", 1, 0xFFFFFFFF, "the row must name a rubric"},
    {"rub3_keyword", "rub3", 1, 0xFFFFFFFF, "the row must name a rubric"},
    {"fil_payment", "payment", 1, 0xFFFFFFFF, "the row must name a way to pay"},
    {"ctr_keystop", "station", 1, 0xFFFFFFFF, "the row must name a stop"},
    {"route_def_speed", "class", 1, 0xFFFFFFFF, "the row must name a class of road"},
    {"route_def_speed", "tr_type", 1, 0xFFFFFFFF, "the row must name a vehicle"},
    {"ctr_rt_stop", "st_stop", 1, 0xFFFFFFFF, "the row must name a platform"},
    {"ctr_crossing", "to", 1, 0xFFFFFFFF, "the row must name a platform"},
    {"route_edge", "map_oid", 1, 0xFFFFFFFF, "the row must name a line of the map"},
    {"route_edge", "class", 1, 0xFFFFFFFF, "the row must name a class of road"},
};

void CheckRanges(CityTables& city, Findings& findings) {
    for (const Range& range : kRanges) {
        const Numbers& values = city.Column(range.table, range.column);
        findings.TryRows(range.table, values.size() - 1, [&](std::uint32_t row) {
            return values[row] >= range.least && values[row] <= range.most
                       ? std::string()
                       : WithValue(range.column, values[row]) + ", but " + std::string(range.meaning);
        });
    }
}

struct Code {
    std::string_view table, column, codes, codeColumn;
};

/// Columns whose values are not rows, but stand in a column of another table.
constexpr Code kCodes[] = {{"ctr_station", "type", "station_type", "type"},
                           {"ctr_route", "type", "tr_type_info", "type"}};

void CheckCodes(CityTables& city, Findings& findings) {
    for (const Code& code : kCodes) {
        const Numbers& known = city.Column(code.codes, code.codeColumn);
        const std::set<std::uint32_t> codes(known.begin() + 1, known.end());
        const Numbers& values = city.Column(code.table, code.column);
        findings.TryRows(code.table, codes.empty() ? 0 : values.size() - 1, [&](std::uint32_t row) {
            return codes.contains(values[row]) ? std::string()
                                               : WithValue(code.column, values[row]) + ", which no row of " +
                                                     std::string(code.codes) + " explains";
        });
    }
}

constexpr std::pair<std::string_view, std::string_view> kOwnNumbers[] = {
    {"org", "id"}, {"rub3", "id"}, {"tr_type_info", "type"}};
constexpr std::pair<std::string_view, std::string_view> kOwnTexts[] = {
    {"payment_type", "code"}, {"route_tr_type", "code"}, {"map_layer", "code"}};

/// Values with their rows. What is 0 or empty may repeat.
template <class Value>
using ValuesOfRows = std::vector<std::pair<Value, std::uint32_t>>;

template <class Value>
void ReportRepeated(ValuesOfRows<Value> values, std::string_view table, const std::string& what, Findings& findings) {
    std::ranges::sort(values);
    RowFaults faults;
    for (std::size_t i = 1; i < values.size(); ++i)
        if (values[i].first == values[i - 1].first && values[i].first != Value())
            faults.Add(values[i].second,
                       what + " is that of row " + std::to_string(values[i - 1].second) + ", but each needs its own");
    faults.Report(table, findings);
}

void CheckOwnValues(CityTables& city, Findings& findings) {
    for (const auto& [table, column] : kOwnNumbers) {
        const Numbers& numbers = city.Column(table, column);
        ValuesOfRows<std::uint32_t> values;
        for (std::uint32_t row = 1; row < numbers.size(); ++row)
            values.emplace_back(numbers[row], row);
        ReportRepeated(std::move(values), table, Quoted(column), findings);
    }
    for (const auto& [table, column] : kOwnTexts) {
        ValuesOfRows<std::wstring> values;
        RowFaults missing;
        city.ForEachText(table, column, [&](std::uint32_t row, const std::wstring& text) {
            values.emplace_back(text, row);
            if (text.empty())
                missing.Add(row, "it has no " + Quoted(column));
        });
        missing.Report(table, findings);
        ReportRepeated(std::move(values), table, Quoted(column), findings);
    }
}

struct Sibling {
    std::string_view table, name, parent;
};

/// People tell these by their names, among those of the same parent.
constexpr Sibling kSiblings[] = {{"street", "name", "city"},
                                 {"address_elem", "building", "street"},
                                 {"rub2", "name", "rub1"},
                                 {"rub3", "name", "rub2"}};

void CheckSiblings(CityTables& city, Findings& findings) {
    for (const auto& [table, name, parent] : kSiblings) {
        const Numbers& parents = city.Column(table, parent);
        ValuesOfRows<std::pair<std::uint32_t, std::wstring>> values;
        city.ForEachText(table, name, [&](std::uint32_t row, const std::wstring& text) {
            if (!text.empty())
                values.push_back({{At(parents, row), ToLowerRu(text)}, row});
        });
        ReportRepeated(std::move(values), table, Quoted(name) + ", with the same " + Quoted(parent) + ',', findings);
    }
}

struct Pair {
    std::string_view table, owner, member;
};

/// Lists that hold nothing twice.
constexpr Pair kPairs[] = {{"org_rub", "org", "rub"}, {"fil_rub", "fil", "rub"}, {"fil_payment", "fil", "payment"}};

void CheckPairs(CityTables& city, Findings& findings) {
    for (const auto& [table, owner, member] : kPairs) {
        const Numbers &owners = city.Column(table, owner), &members = city.Column(table, member);
        ValuesOfRows<std::pair<std::uint32_t, std::uint32_t>> values;
        for (std::uint32_t row = 1; row < owners.size(); ++row)
            values.push_back({{owners[row], At(members, row)}, row});
        ReportRepeated(std::move(values), table, Quoted(member) + ", with the same " + Quoted(owner) + ',', findings);
    }
}

/// People know a route by its kind and name. Its ways there and back are trips of one row.
void CheckRoutes(CityTables& city, Findings& findings) {
    const Numbers &cities = city.Column("ctr_route", "city"), &types = city.Column("ctr_route", "type");
    ValuesOfRows<std::tuple<std::uint32_t, std::uint32_t, std::wstring>> values;
    city.ForEachText("ctr_route", "name", [&](std::uint32_t row, const std::wstring& name) {
        values.push_back({{At(cities, row), At(types, row), name}, row});
    });
    ReportRepeated(std::move(values), "ctr_route", "its ways there and back are trips of one route: `name`", findings);

    constexpr int kFewest = 2;
    const Numbers &routes = city.Column("ctr_route_trip", "route"), &kinds = city.Column("ctr_route_trip", "type");
    std::map<std::uint32_t, int> trips;
    for (std::uint32_t row = 1; row < routes.size(); ++row)
        if (At(kinds, row) == 0)
            ++trips[routes[row]];
    const auto single = std::ranges::count_if(trips, [](const auto& route) { return route.second == 1; });
    if (single >= kFewest && single * 2 > std::ssize(trips))
        findings.Add("ctr_route_trip", "most routes have one trip: a route needs another for the way back");
}

/// A house's addresses are shown by priority.
void CheckPriorities(CityTables& city, Findings& findings) {
    const Numbers &houses = city.Column("address_elem", "map_oid"),
                  &priorities = city.Column("address_elem", "priority");
    ValuesOfRows<std::pair<std::uint32_t, std::uint32_t>> values;
    for (std::uint32_t row = 1; row < houses.size(); ++row)
        if (houses[row] != 0)
            values.push_back({{houses[row], At(priorities, row)}, row});
    ReportRepeated(std::move(values), "address_elem", "`priority`, with the same `map_oid`,", findings);
}

void CheckUids(CityTables& city, Findings& findings) {
    for (const table_schema& table : table_schemas()) {
        if (std::ranges::count(table.columns, "uid_pk", &column_schema::name) == 0)
            continue;
        const Numbers &kinds = city.Column(table.name, "uid_gtk"), &keys = city.Column(table.name, "uid_pk");
        ValuesOfRows<std::uint64_t> values;
        for (std::uint32_t row = 1; row < keys.size(); ++row)
            values.emplace_back(std::uint64_t{At(kinds, row)} << 32 | keys[row], row);
        ReportRepeated(std::move(values), table.name, "`uid_pk`", findings);
    }
}

struct Order {
    std::string_view table;
    std::string_view first, second; ///< The second is ordered where the first is equal; empty for none.
};

/// Those that aren't indexed, whose order the check of the table tells.
constexpr Order kOrders[] = {{"route_edge", "from", {}},
                             {"route_turn_restriction", "from", {}},
                             {"route_def_speed", "class", "tr_type"},
                             {"org_adprop", "rub", "org"}};

void CheckOrders(CityTables& city, Findings& findings) {
    for (const Order& order : kOrders) {
        const Numbers& first = city.Column(order.table, order.first);
        const Numbers none;
        const Numbers& second = order.second.empty() ? none : city.Column(order.table, order.second);
        findings.TryRows(order.table, first.size() - 1, [&](std::uint32_t row) {
            const bool isSorted =
                row == 1 || std::pair(first[row - 1], At(second, row - 1)) <= std::pair(first[row], At(second, row));
            return isSorted ? std::string()
                            : "the rows are not sorted by `" + std::string(order.first) +
                                  (order.second.empty() ? "`" : "`, then by `" + std::string(order.second) + '`');
        });
    }
}

} // namespace

void CheckValues(CityTables& city, Findings& findings) {
    for (const auto check : {CheckRanges, CheckCodes, CheckOwnValues, CheckSiblings, CheckPairs, CheckRoutes,
                             CheckPriorities, CheckUids, CheckOrders})
        findings.Try("values", [&] { check(city, findings); });
}

} // namespace Probe
