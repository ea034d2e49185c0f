#include "tools/probe/check/IndexCheck.h"

#include "data/format/descriptions.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <span>
#include <vector>

namespace Probe {
namespace {

using Links = CityTables::Links;

struct FollowingIndex {
    std::string_view index;
    Links (*expected)(CityTables& city, const FollowingIndex& self);
    std::string_view source = {}; ///< The table of the column, or the index that leads the other way.
    std::string_view column = {};
};

Links FromColumn(CityTables& city, const FollowingIndex& self) {
    Links links;
    const auto& values = city.Column(self.source, self.column);
    for (std::uint32_t row = 1; row < values.size(); ++row)
        if (values[row] != 0)
            links.emplace_back(values[row], row);
    return links;
}

Links Reversed(CityTables& city, const FollowingIndex& self) {
    Links links;
    for (const auto& [key, value] : city.Index(self.source))
        links.emplace_back(value, key);
    return links;
}

Links OrganisationsOfRubrics(CityTables& city, const FollowingIndex&) {
    Links links;
    const auto &orgs = city.Column("org_rub", "org"), &rubrics = city.Column("org_rub", "rub");
    for (std::uint32_t row = 1; row < orgs.size(); ++row)
        links.emplace_back(At(rubrics, row), orgs[row]);
    const auto &branches = city.Column("fil_rub", "fil"), &more = city.Column("fil_rub", "rub");
    for (std::uint32_t row = 1; row < branches.size(); ++row)
        links.emplace_back(At(more, row), At(city.Column("fil", "org"), branches[row]));
    return links;
}

Links OrganisationsOfHouses(CityTables& city, const FollowingIndex&) {
    Links links;
    const auto &houses = city.Column("address_elem", "map_oid"), &orgs = city.Column("fil", "org");
    for (const auto& [branch, address] : city.Index("fil_to_addrelem"))
        if (const std::uint32_t house = At(houses, address))
            links.emplace_back(house, At(orgs, branch));
    return links;
}

std::uint32_t HashOfStop(CityTables& city, std::uint32_t stop) {
    const std::uint32_t layer = At(city.Column("ctr_st_stop", "layer"), stop);
    return At(city.Column("map_layer", "mul"), layer) * At(city.Column("ctr_st_stop", "oid"), stop) +
           At(city.Column("map_layer", "add"), layer);
}

Links StopsOfHashes(CityTables& city, const FollowingIndex&) {
    Links links;
    for (std::uint32_t stop = 1; stop < city.Column("ctr_st_stop", "oid").size(); ++stop)
        links.emplace_back(HashOfStop(city, stop), stop);
    return links;
}

Links RoutesOfHashes(CityTables& city, const FollowingIndex&) {
    Links links;
    const auto &trips = city.Column("ctr_rt_stop", "rt_trip"), &stops = city.Column("ctr_rt_stop", "st_stop");
    for (std::uint32_t row = 1; row < trips.size(); ++row)
        links.emplace_back(HashOfStop(city, At(stops, row)), At(city.Column("ctr_route_trip", "route"), trips[row]));
    return links;
}

constexpr FollowingIndex kIndexes[] = {
    {"id_to_org", FromColumn, "org", "id"},
    {"st_stop_to_rt_stop", FromColumn, "ctr_rt_stop", "st_stop"},
    {"street_to_map", Reversed, "map_to_street"},
    {"map_to_street", Reversed, "street_to_map"},
    {"road_name_to_map", Reversed, "map_to_road_name"},
    {"map_to_road_name", Reversed, "road_name_to_map"},
    {"addrelem_to_fil", Reversed, "fil_to_addrelem"},
    {"fil_to_addrelem", Reversed, "addrelem_to_fil"},
    {"rub_to_org", OrganisationsOfRubrics},
    {"map_to_org", OrganisationsOfHouses},
    {"maphash_to_st_stop", StopsOfHashes},
    {"maphash_to_route", RoutesOfHashes},
};

/// The column of the index's rows that has its keys; empty when these are no objects of the map, or no column has them.
std::string_view FindColumnOfObjects(const VeskData::index_description& index) {
    const auto tables = VeskData::table_descriptions();
    const auto rows = std::ranges::find(tables, index.value.table, &VeskData::table_description::name);
    if (index.key.map_layer.empty() || rows == tables.end())
        return {};
    const auto column = std::ranges::find(rows->columns, index.key.map_layer, &VeskData::column_description::map_layer);
    return column == rows->columns.end() ? std::string_view() : column->schema.name;
}

const VeskData::index_description& DescriptionOf(std::string_view index) {
    return *std::ranges::find(VeskData::index_descriptions(), index, &VeskData::index_description::name);
}

/// The first link that only one of the two has.
std::string Difference(const Links& links, const Links& others, std::string_view verdict) {
    Links own;
    std::ranges::set_difference(links, others, std::back_inserter(own));
    if (own.empty())
        return {};
    const auto& [key, value] = own.front();
    return "key " + std::to_string(key) + ' ' + std::string(verdict) + ' ' + std::to_string(value) +
           (own.size() == 1 ? "" : " (and " + std::to_string(own.size() - 1) + " more)");
}

void Check(CityTables& city, Findings& findings, const FollowingIndex& rule) {
    Links expected = rule.expected(city, rule);
    std::erase_if(expected, [](const auto& link) { return link.first == 0 || link.second == 0; });
    SortLinks(expected);
    const VeskData::index_description& description = DescriptionOf(rule.index);

    if (!city.Tables().is_available(rule.index)) {
        if (!expected.empty())
            findings.Add(rule.index, "the index is missing: without it " + std::string(description.without) +
                                         ". Make it from " + std::string(description.source));
        return;
    }
    const Links& stored = city.Index(rule.index);
    for (const std::string& difference : {Difference(expected, stored, "should have the value"),
                                          Difference(stored, expected, "should not have the value")})
        if (!difference.empty())
            findings.Add(rule.index, difference + ": it is made from " + std::string(description.source));
}

struct OwedIndex {
    std::string_view index, keys, values; ///< It is owed as soon as both tables have rows.
};

/// These don't follow from tables, since the map decides on them.
constexpr OwedIndex kOwedIndexes[] = {{"district_to_fil", "district", "fil"},
                                      {"map_to_building", "building", "building"}};

void CheckOwed(CityTables& city, Findings& findings) {
    for (const auto& [index, keys, values] : kOwedIndexes)
        if (city.RowCount(keys) != 0 && city.RowCount(values) != 0 && city.Index(index).empty())
            findings.Add(index,
                         "the index is missing or empty: without it " + std::string(DescriptionOf(index).without));
}

/// Each row of "building" is known only by the house that leads to it.
void CheckBuildings(CityTables& city, Findings& findings) {
    std::vector<bool> isKnown(city.RowCount("building") + 1);
    for (const auto& [house, building] : city.Index("map_to_building"))
        if (building < isKnown.size())
            isKnown[building] = true;
    findings.TryRows(
        "building", city.Index("map_to_building").empty() ? 0 : isKnown.size() - 1,
        [&](std::uint32_t row) { return isKnown[row] ? std::string() : "map_to_building leads no house to it"; });
}

/// Two objects of one hash are taken for each other.
void CheckHashes(CityTables& city, Findings& findings) {
    using Object = std::pair<std::uint32_t, std::uint32_t>;
    const auto &layers = city.Column("ctr_st_stop", "layer"), &objects = city.Column("ctr_st_stop", "oid");
    std::map<std::uint32_t, Object> known;
    findings.TryRows("map_layer", objects.size() - 1, [&](std::uint32_t row) {
        const Object object{At(layers, row), objects[row]};
        const auto [first, isNew] = known.try_emplace(HashOfStop(city, row), object);
        return isNew || first->second == object ? std::string()
                                                : "of ctr_st_stop has the map hash of another object: choose `mul` and "
                                                  "`add` so that no two have the same";
    });
}

/// An organisation's list must hold its own branches.
void CheckAlwaysShown(CityTables& city, Findings& findings) {
    for (const auto& [org, branch] : city.Index("org_to_alwaysshowfil"))
        if (At(city.Column("fil", "org"), branch) != org)
            return findings.Add("org_to_alwaysshowfil", "key " + std::to_string(org) + ": fil " +
                                                            std::to_string(branch) + " is of another organisation");
}

} // namespace

void CheckIndexes(CityTables& city, Findings& findings) {
    for (const VeskData::index_description& index : VeskData::index_descriptions())
        if (const std::string_view column = FindColumnOfObjects(index); !column.empty())
            findings.Try(index.name, [&] {
                Check(city, findings, {index.name, FromColumn, index.value.table, column});
            });
    for (const FollowingIndex& rule : kIndexes)
        findings.Try(rule.index, [&] { Check(city, findings, rule); });
    for (const auto check : {CheckOwed, CheckBuildings, CheckHashes, CheckAlwaysShown})
        findings.Try("indexes", [&] { check(city, findings); });
}

} // namespace Probe
