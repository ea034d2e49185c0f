#include "tools/probe/check/MapCheck.h"

#include "core/text/Conversion.h"
#include "data/format/descriptions.h"
#include "map/engine/data/JQDatabase.h"
#include "map/engine/data/JqException.h"
#include "map/engine/project/JQBaseObjLayerImpl.h"
#include "tools/probe/check/CityTables.h"
#include "tools/probe/check/Findings.h"

#include <algorithm>
#include <map>
#include <stdexcept>

namespace Probe {
namespace {

using namespace jqMap;
using Numbers = CityTables::Numbers;

/// Looks objects of one layer up.
class ObjectFinder {
public:
    ObjectFinder(const jqcmp::JQDatabase& map, std::string_view layer)
        : m_layer(layer), m_table(map.FindTable(layer)) {}

    /// Empty when it is there; 0 stands for no object.
    std::string Judge(std::uint32_t object) const {
        if (object == 0)
            return {};
        try {
            if (m_table && m_table->Locate(object))
                return {};
        } catch (const jqcmp::JqException& error) {
            return error.what() + (" (the map's table " + m_layer) + " has no object " + std::to_string(object) + ')';
        }
        return "the map's table " + m_layer + (m_table ? " has no object " + std::to_string(object) : " is missing");
    }

    bool HasObjects() const { return m_table && m_table->GetRecordCount() != 0; }

private:
    std::string m_layer;
    jqcmp::JQDBTable* m_table;
};

void CheckColumns(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    for (const VeskData::table_description& table : VeskData::table_descriptions())
        for (const VeskData::column_description& column : table.columns) {
            if (column.map_layer.empty())
                continue;
            const ObjectFinder finder(map, column.map_layer);
            const Numbers& objects = city.Column(table.name, column.schema.name);
            const bool isOwn = column.schema.name == "map_oid"; // Any other object may be none in every row.
            if (isOwn && finder.HasObjects() && objects.size() > 1 &&
                std::ranges::count(objects, 0u) == std::ssize(objects))
                findings.Add(table.name, "no row names its object of " + std::string(column.map_layer) + " in " +
                                             Quoted(column.schema.name));
            findings.TryRows(table.name, objects.size() - 1, [&](std::uint32_t row) {
                const std::string fault = finder.Judge(objects[row]);
                return fault.empty() ? fault : Quoted(column.schema.name) + ": " + fault;
            });
        }
}

/// These name the layer in each row.
void CheckColumnsWithLayer(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    std::vector<ObjectFinder> finders;
    city.ForEachText("map_layer", "code",
                     [&](std::uint32_t, const std::wstring& code) { finders.emplace_back(map, WideToAnsi(code)); });
    for (const std::string_view table : {"ctr_st_stop", "ctr_segment"}) {
        const Numbers &objects = city.Column(table, "oid"), &layers = city.Column(table, "layer");
        findings.TryRows(table, objects.size() - 1, [&](std::uint32_t row) -> std::string {
            if (At(layers, row) == 0 || objects[row] == 0)
                return "it needs both `layer` and `oid`";
            return layers[row] <= finders.size() ? finders[layers[row] - 1].Judge(objects[row]) : "";
        });
    }
}

void CheckIndexEnds(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    for (const VeskData::index_description& index : VeskData::index_descriptions()) {
        const bool isInKeys = !index.key.map_layer.empty();
        const std::string_view layer = isInKeys ? index.key.map_layer : index.value.map_layer;
        if (layer.empty())
            continue;
        const ObjectFinder finder(map, layer);
        const bool isOwed =
            layer.starts_with("LOGO") || (index.name == "map_to_street" && city.RowCount("street") != 0);
        if (isOwed && finder.HasObjects() && city.Index(index.name).empty())
            findings.Add(index.name, "the index is missing or empty: without it " + std::string(index.without));
        for (const auto& [key, value] : city.Index(index.name))
            if (const std::string fault = finder.Judge(isInKeys ? key : value); !fault.empty()) {
                findings.Add(index.name, "key " + std::to_string(key) + ": " + fault);
                break;
            }
    }
}

/// Marks stand at these points.
void CheckAddressPoints(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    constexpr int kSlack = 10'000; // centimetres
    jqcmp::JQDBTable* houses = map.FindTable("UMLRHOUS");
    const Numbers &objects = city.Column("address_elem", "map_oid"), &xs = city.Column("address_elem", "map_x"),
                  &ys = city.Column("address_elem", "map_y");
    if (std::ranges::count(objects, 0u) != std::ssize(objects) && (xs.size() == 1 || ys.size() == 1))
        findings.Add("address_elem", "the column `map_x` or `map_y` is missing: cards don't lead to the map");
    findings.TryRows("address_elem", houses ? xs.size() - 1 : 0, [&](std::uint32_t row) -> std::string {
        const GeoObject* house = FindShape(houses, At(objects, row));
        const tagGeoPoint point{static_cast<std::int32_t>(xs[row]), static_cast<std::int32_t>(At(ys, row))};
        if (!house || Inflated(*house, kSlack).ContainsPoint(point))
            return {};
        return "`map_x` and `map_y` lie far from its house: they are centimetres, as on the map, and y grows to the "
               "south";
    });
}

/// Some may lie elsewhere, as a district's borders are disputed, but not most.
void CheckBranchPlaces(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    struct Rule {
        std::string_view index, layer;
        int slack; ///< centimetres
    };
    constexpr Rule kRules[] = {
        {"district_to_fil", "UMLRADM0", 0}, {"logo_to_fil", "LOGO", 20'000}, {"logoar_to_fil", "LOGOALLR", 20'000}};
    const Numbers &xs = city.Column("address_elem", "map_x"), &ys = city.Column("address_elem", "map_y"),
                  &districts = city.Column("district", "map_oid");
    std::map<std::uint32_t, tagGeoPoint> places;
    for (const auto& [branch, address] : city.Index("fil_to_addrelem"))
        if (At(xs, address) != 0)
            places[branch] = {static_cast<std::int32_t>(xs[address]), static_cast<std::int32_t>(At(ys, address))};

    for (const auto& [index, layer, slack] : kRules) {
        jqcmp::JQDBTable* table = map.FindTable(layer);
        int inside = 0, outside = 0;
        for (const auto& [key, branch] : city.Index(index)) {
            const GeoObject* shape = FindShape(table, layer == "UMLRADM0" ? At(districts, key) : key);
            if (const auto place = places.find(branch); shape && place != places.end())
                ++(Inflated(*shape, slack).ContainsPoint(place->second) ? inside : outside);
        }
        if (outside > inside)
            findings.Add(index, "most of its branches lie elsewhere on the map");
    }
}

/// Other checks would tell of such a fault without the table's name.
void ReadShapes(jqcmp::JQDBTable& table) {
    for (std::uint32_t number = 1; number <= table.GetRecordCount(); ++number)
        try {
            table.GetShape(number);
        } catch (const std::exception& error) {
            throw std::runtime_error("the shape of object " + std::to_string(number) + " can't be read (" +
                                     error.what() + "): map/engine/data/FORMAT.md tells how it is stored");
        }
}

} // namespace

std::uint32_t CheckObjectNumbers(jqcmp::JQDBTable& table) {
    table.Open();
    for (std::uint32_t number = 1; number <= table.GetRecordCount(); ++number)
        if (!table.Locate(number))
            throw std::runtime_error("no object has the number " + std::to_string(number) +
                                     ": number them from 1 without gaps");
    ReadShapes(table);
    return table.GetRecordCount();
}

const GeoObject* FindShape(jqcmp::JQDBTable* table, std::uint32_t object) try {
    return table && object != 0 ? table->GetShape(object) : nullptr;
} catch (const jqcmp::JqException&) {
    return nullptr;
}

void CheckMapReferences(CityTables& city, const jqcmp::JQDatabase& map, Findings& findings) {
    for (const auto check :
         {CheckColumns, CheckColumnsWithLayer, CheckIndexEnds, CheckAddressPoints, CheckBranchPlaces})
        findings.Try("map", [&] { check(city, map, findings); });
}

} // namespace Probe
