#include "tools/samplecity/tables/Tables.h"

#include "core/text/Escaping.h"
#include "core/text/Utf8.h"
#include "tools/samplecity/words/Grammar.h"
#include "tools/samplecity/words/KindNames.h"

#include <map>

namespace SampleCity {
namespace {

void FillNames(VeskData::table_content& table, const auto& names) {
    for (const std::wstring_view name : names)
        table.add_row({{"name", name}});
}

void FillRegions(Tables& tables, std::string_view table, const std::vector<Region>& regions) {
    VeskData::table_content& rows = tables.table(table);
    for (const Region& region : regions)
        rows.add_row({{"name", region.name}, {"map_oid", region.oid}});
}

void IndexByObject(Tables& tables, std::string_view index, const auto& items) {
    VeskData::index_content& lists = tables.index(index);
    for (Index i = 0; i < items.size(); ++i)
        lists.add(items[i].oid, RowOf(i));
}

void FillSettlements(Tables& tables, const City& city) {
    tables.table("city_type").add_row({{"name", L"город"}, {"name_abbr", L"г."}});
    tables.table("city_type").add_row({{"name", L"посёлок"}, {"name_abbr", L"пос."}});
    for (Index index = 0; index < city.settlements.size(); ++index) {
        const Region& settlement = city.settlements[index];
        tables.table("city").add_row({{"name", settlement.name},
                                      {"map_oid", settlement.oid},
                                      {"city_type", index == 0 ? 1 : 2},
                                      {"default_city", index == 0}});
    }
    IndexByObject(tables, "map_to_city", city.settlements);
}

void FillAreas(Tables& tables, const City& city) {
    FillRegions(tables, "district", city.districts);
    for (Index index = 0; index < city.districts.size(); ++index)
        tables.table("district").set(RowOf(index), {"city", RowOf(city.districts[index].settlement)});
    FillAliases(tables, "district_alias", "district", city.districts);
    IndexByObject(tables, "map_to_district", city.districts);

    FillRegions(tables, "larial", city.microdistricts);
    FillAliases(tables, "larial_alias", "larial", city.microdistricts);

    FillRegions(tables, "territory", city.territories);
    FillAliases(tables, "territory_alias", "territory", city.territories);
    IndexByObject(tables, "map_to_territory", city.territories);
}

std::uint32_t ImportanceOf(const Street& street) {
    return static_cast<std::uint32_t>(RoadClass::Driveway) - static_cast<std::uint32_t>(street.roadClass);
}

void FillStreets(Tables& tables, const City& city) {
    for (const Street& street : city.streets) {
        const std::uint32_t row = tables.table("street").add_row({{"city", RowOf(street.settlement)},
                                                                  {"name", street.name},
                                                                  {"is_map", !street.lines.empty()},
                                                                  {"is_dir", false},
                                                                  {"importance", ImportanceOf(street)},
                                                                  {"name_d", street.dative},
                                                                  {"name_v", street.accusative}});
        for (const StreetLine& line : street.lines) {
            tables.index("map_to_street").add(line.oid, row);
            tables.index("street_to_map").add(row, line.oid);
        }
    }
    FillAliases(tables, "street_alias", "street", city.streets);
}

void FillRoadNames(Tables& tables, const City& city) {
    for (const Bridge& bridge : city.bridges) {
        const std::uint32_t row =
            tables.table("road_name")
                .add_row({{"name", bridge.name}, {"name_v", bridge.name}, {"name_d", bridge.dative}});
        tables.index("map_to_road_name").add(bridge.span.oid, row);
        tables.index("road_name_to_map").add(row, bridge.span.oid);
    }
}

/// "is_dir" is left for the branches to set.
void FillAddresses(Tables& tables, const City& city) {
    VeskData::table_content& rows = tables.table("address_elem");
    VeskData::table_content& aliases = tables.table("address_alias");
    for (const Address& address : city.addresses) {
        const Building* building = address.building == kNone ? nullptr : &city.buildings[address.building];
        const Point centre = building ? building->centre : Point{};
        const bool isNamed = building && !building->name.empty();
        const std::uint32_t row = rows.add_row({{"street", RowOf(address.street)},
                                                {"building", address.number},
                                                {"priority", address.priority},
                                                {"map_oid", building ? building->oid : 0},
                                                {"is_map", building != nullptr},
                                                {"map_x", centre.x},
                                                {"map_y", centre.y},
                                                {"importance", isNamed ? 1 : 0}});
        if (isNamed && address.priority == 0)
            aliases.add_row({{"address", row}, {"alias", building->name}});
    }
}

void FillBuildings(Tables& tables, const City& city) {
    constexpr std::uint32_t kFirstPostIndex = 990'000;
    FillNames(tables.table("bld_purpose"), kPurposeNames);
    VeskData::table_content& names = tables.table("bld_name");
    std::map<std::wstring, std::uint32_t> nameRows{{L"", 0}};
    for (const Building& building : city.buildings) {
        if (!nameRows.contains(building.name))
            nameRows[building.name] = names.add_row({{"name", building.name}});
        const bool hasPost = !building.addresses.empty();
        tables.table("building")
            .add_row({{"post_index", hasPost ? std::to_wstring(kFirstPostIndex + RowOf(building.district)) : L""},
                      {"purpose", RowOf(static_cast<Index>(building.purpose))},
                      {"name", nameRows[building.name]}});
        tables.table("bld_info")
            .add_row({{"map_oid", building.oid},
                      {"elev_min", building.lowestFloors},
                      {"elev_add", building.floors - building.lowestFloors}});
        for (const Index address : building.addresses)
            tables.index("map_to_addrelem").add(building.oid, RowOf(address));
    }
    IndexByObject(tables, "map_to_building", city.buildings);
}

std::wstring InfoOf(const Sight& sight) {
    const auto element = [](std::wstring_view name, const std::wstring& text) {
        return text.empty() ? text : Concat({L"<", name, L">", XmlEscape(text), L"</", name, L">"});
    };
    return Concat({L"<sight_info>", element(L"author", sight.author), element(L"dates", sight.dates),
                   element(L"description", sight.description), L"</sight_info>"});
}

void FillSights(Tables& tables, const City& city) {
    FillNames(tables.table("sight_type"), kSightTypeNames);
    VeskData::index_content& ofBuilding = tables.index("map_bld_to_sight");
    for (const Sight& sight : city.sights) {
        const ObjectId building = sight.building == kNone ? 0 : city.buildings[sight.building].oid;
        const std::uint32_t row = tables.table("sight").add_row({{"name", sight.name},
                                                                 {"map_oid", sight.oid},
                                                                 {"type", RowOf(static_cast<Index>(sight.kind))},
                                                                 {"map_oid_bld", building},
                                                                 {"info", InfoOf(sight)}});
        if (building != 0)
            ofBuilding.add(building, row);
    }
    FillAliases(tables, "sight_alias", "sight", city.sights);
    IndexByObject(tables, "map_to_sight", city.sights);
}

void FillLayers(Tables& tables) {
    for (Index index = 0; index < kLayerCodes.size(); ++index)
        tables.table("map_layer")
            .add_row({{"code", Utf8ToWide(kLayerCodes[index])}, {"mul", kMapHashFactor}, {"add", RowOf(index)}});
}

} // namespace

void FillPlaceTables(Tables& tables, const City& city) {
    FillSettlements(tables, city);
    FillAreas(tables, city);
    FillStreets(tables, city);
    FillRoadNames(tables, city);
    FillAddresses(tables, city);
    FillBuildings(tables, city);
    FillSights(tables, city);
    FillLayers(tables);
}

} // namespace SampleCity
