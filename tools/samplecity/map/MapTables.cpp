#include "tools/samplecity/map/MapTables.h"

#include "map/engine/data/stream/JQMemoryStream.h"
#include "map/engine/data/writer/JQDatabaseWriter.h"
#include "tools/samplecity/geometry/Path.h"
#include "tools/samplecity/map/Generalisation.h"
#include "tools/samplecity/map/LayerIds.h"
#include "tools/samplecity/map/MapShapes.h"
#include "tools/samplecity/words/Grammar.h"
#include "tools/samplecity/words/KindNames.h"

#include <map>

namespace SampleCity {
namespace {

using namespace jqMap::jqcmp;
using jqMap::GeoObject;

/// In metres: less than half a pixel at the nearest scale of the overview.
constexpr double kOverviewTolerance = 2;

const MapField kName{kNameField, L"Название"};
const MapField kLabel{kLabelField};
const MapField kType{"type", L"Тип"};

/// Collects the objects of one layer and numbers them from 1, so they must come in the order of the model's lists.
class Table {
public:
    Table(MapLayer layer, const std::wstring& title, std::vector<MapField> fields = {})
        : m_layer(layer), m_description{std::string(layer.code), std::move(fields)},
          m_writer(m_description.code, StoredFields(), title) {}

    void Add(GeoObject shape, std::vector<JQCell> cells = {}) { Add(m_layer, std::move(shape), std::move(cells)); }

    /// Adds an object that one of the nested layers styles.
    void Add(MapLayer style, GeoObject shape, std::vector<JQCell> cells = {}) {
        shape.SetLayerCode(style.id);
        m_bounds = Union(m_bounds, shape);
        cells.reserve(cells.size() + 2);
        cells.emplace_back(++m_lastNumber);
        cells.emplace_back(std::move(shape));
        m_writer.AddRow(std::move(cells));
    }

    MapLayer For(auto kind) const { return Nested(m_layer, kind); }
    const TableDescription& Description() const { return m_description; }
    const JQTableWriter& Writer() const { return m_writer; }
    const jqMap::GeoRect& Bounds() const { return m_bounds; }

private:
    std::vector<JQFieldDescription> StoredFields() const {
        std::vector<JQFieldDescription> stored;
        for (const MapField& field : m_description.fields)
            stored.push_back({field.name, field.isNumber ? kFieldInteger : kFieldString, field.title});
        stored.push_back({kOidFieldName, kFieldOid});
        stored.push_back({"shape", kFieldShape});
        return stored;
    }

    MapLayer m_layer;
    TableDescription m_description;
    JQTableWriter m_writer;
    std::int32_t m_lastNumber = 0;
    jqMap::GeoRect m_bounds;
};

GeoObject ShapeOf(const Polygon& polygon, std::int32_t height = 0) {
    return AreaShape({&polygon, 1}, height);
}

GeoObject ShapeOf(const Region& region) {
    return WithLabelPoint(AreaShape(region.shape), region.centre);
}

Table Land(const jqMap::GeoRect& map) {
    Table table(kLandLayer, L"Суша");
    table.Add(ShapeOf(Polygon{{{map.x1, map.y1}, {map.x2, map.y1}, {map.x2, map.y2}, {map.x1, map.y2}}}));
    return table;
}

Table Ground(const City& city) {
    Table table(kGroundLayer, L"Местность");
    for (const Area& area : city.areas)
        table.Add(table.For(area.cover), ShapeOf(area.shape));
    return table;
}

Table FarGround(const City& city) {
    Table table(kFarGroundLayer, L"Обзорная местность");
    for (const Area& area : Generalised(city.areas, kOverviewTolerance))
        if (area.cover != Cover::Pitch)
            table.Add(table.For(area.cover), ShapeOf(area.shape));
    return table;
}

Table Trees(const City& city) {
    Table table(kTreeLayer, L"Деревья");
    for (const Area& area : city.areas)
        if (area.cover == Cover::Wood)
            table.Add(ShapeOf(area.shape));
    return table;
}

Table Tracks(const City& city, MapLayer layer, const std::wstring& title, TrackKind kind) {
    Table table(layer, title, {kName});
    for (const Track& track : city.tracks)
        if (track.kind == kind)
            table.Add(LineShape(track.line), {track.name});
    return table;
}

/// The deck under a road, from bank to bank; nothing for a road that meets no water.
std::optional<Polygon> DeckOf(const Road& road, const std::vector<Path>& waters) {
    constexpr double kStep = 4;
    constexpr double kAbutment = 14;
    constexpr double kFootway = 6;
    const Ruler ruler(ToPath(road.line));
    std::vector<double> wet;
    for (double distance = 0; distance < ruler.Length(); distance += kStep)
        if (std::ranges::any_of(waters, [&](const Path& shore) { return Contains(shore, ruler.At(distance)); }))
            wet.push_back(distance);
    if (wet.empty())
        return std::nullopt;
    const Path span =
        ruler.Between(std::max(wet.front() - kAbutment, 0.0), std::min(wet.back() + kAbutment, ruler.Length()));
    const double reach = RoadWidth(road.roadClass) / kCentimetresPerMetre / 2 + kFootway;
    Path ring = Offset(span, reach);
    std::ranges::reverse_copy(Offset(span, -reach), std::back_inserter(ring));
    return ToPolygon(ring);
}

Table Bridges(const City& city) {
    std::vector<Path> waters;
    for (const Area& area : city.areas)
        if (area.cover == Cover::Water)
            waters.push_back(ToPath(area.shape.outer));
    Table table(kBridgeLayer, L"Мосты");
    for (const Road& road : city.roads)
        if (const auto deck = road.bridge ? DeckOf(road, waters) : std::nullopt)
            table.Add(ShapeOf(*deck));
    return table;
}

Table Roads(const City& city) {
    Table table(Named(Layer::Roads), L"Дороги", {kName, kType});
    for (const Road& road : city.roads) {
        const bool isCarriageway =
            (road.opposite != kNone || road.kind != RoadKind::Plain) && road.roadClass <= RoadClass::MainStreet;
        table.Add(isCarriageway ? CarriagewayLayer(road.roadClass) : table.For(road.roadClass), LineShape(road.line),
                  {road.street == kNone ? L"" : city.streets[road.street].name, std::wstring(NameOf(road.roadClass))});
    }
    return table;
}

Table Streets(const City& city) {
    Table table(Named(Layer::Streets), L"Улицы", {kName, {"city", L"Населённый пункт"}, kLabel});
    for (const Street& street : city.streets)
        for (const StreetLine& run : street.lines)
            table.Add(table.For(street.roadClass), LineShape(run.line),
                      {street.name, city.settlements[street.settlement].name, street.label});
    for (const Bridge& bridge : city.bridges)
        table.Add(table.For(city.streets[bridge.street].roadClass), LineShape(bridge.span.line),
                  {bridge.name, city.settlements.front().name, L""});
    return table;
}

Table Overview(const City& city) {
    constexpr double kShortestMainRoad = 300;
    Table table(kOverviewLayer, L"Обзорная сеть улиц", {kLabel});
    for (const Street& street : city.streets) {
        Line whole;
        for (const StreetLine& run : street.lines)
            whole.insert(whole.end(), run.line.begin() + !whole.empty(), run.line.end());
        const bool isStub = Length(ToPath(whole)) < kShortestMainRoad;
        const RoadClass roadClass = isStub ? std::max(street.roadClass, RoadClass::Street) : street.roadClass;
        if (roadClass != RoadClass::Driveway)
            table.Add(table.For(roadClass), LineShape(Simplified(whole, kOverviewTolerance)), {street.label});
    }
    return table;
}

Table Settlements(const City& city) {
    Table table(Named(Layer::Settlements), L"Населённые пункты", {kName});
    for (const Region& settlement : city.settlements)
        table.Add(ShapeOf(settlement), {settlement.name});
    return table;
}

Table Districts(const City& city) {
    Table table(Named(Layer::Districts), L"Районы", {kName, kLabel});
    for (const Region& district : city.districts)
        table.Add(ShapeOf(district), {district.name, district.name});
    return table;
}

Table Microdistricts(const City& city) {
    Table table(Named(Layer::Microdistricts), L"Микрорайоны", {kName, kLabel});
    for (const Region& region : city.microdistricts)
        table.Add(ShapeOf(region), {region.name, region.aliases.empty() ? region.name : region.aliases.front()});
    return table;
}

/// The model keeps no kind of a territory but the noun in its name.
TerritoryKind KindOf(const Region& territory) {
    const auto isA = [&](std::wstring_view noun) { return territory.name.find(noun) != std::wstring::npos; };
    if (isA(L"озеро") || isA(L"пруд"))
        return TerritoryKind::Water;
    if (isA(L"промзона"))
        return TerritoryKind::Industry;
    return isA(L"площадь") ? TerritoryKind::Square : TerritoryKind::Green;
}

/// A park's name makes way for the pond in its middle.
Point NamePointOf(const City& city, const Region& territory) {
    constexpr double kNear = 60;
    const Vec centre = ToVec(territory.centre);
    const bool isTaken = std::ranges::any_of(city.territories, [&](const Region& other) {
        return &other != &territory && Distance(ToVec(other.centre), centre) < kNear;
    });
    if (!isTaken || KindOf(territory) != TerritoryKind::Green)
        return territory.centre;
    const Vec corner = std::ranges::max(ToPath(territory.shape.front().outer), {},
                                        [&](Vec point) { return std::abs(point.y - centre.y); });
    return ToPoint(Mix(centre, corner, 0.5));
}

Table Territories(const City& city) {
    Table table(Named(Layer::Territories), L"Территории", {kName});
    for (const Region& territory : city.territories)
        table.Add(table.For(KindOf(territory)),
                  WithLabelPoint(AreaShape(territory.shape), NamePointOf(city, territory)), {territory.name});
    return table;
}

std::wstring AddressOf(const City& city, const Building& building) {
    std::wstring text;
    for (const Index index : building.addresses) {
        const Address& address = city.addresses[index];
        text += Concat({text.empty() ? L"" : L" / ", city.streets[address.street].name, L", ", address.number});
    }
    return text;
}

/// A public building is known by its name, any other by its number.
std::wstring LabelOf(const City& city, const Building& building) {
    const bool isPublic = building.purpose >= Purpose::Mall && building.purpose <= Purpose::Culture;
    if (isPublic && !building.name.empty())
        return building.name;
    return building.addresses.empty() ? L"" : city.addresses[building.addresses.front()].number;
}

std::int32_t HeightOf(const Building& building) {
    constexpr std::int32_t kFloorHeight = 300;
    return static_cast<std::int32_t>(building.floors) * kFloorHeight;
}

Table Buildings(const City& city) {
    Table table(Named(Layer::Buildings), L"Здания",
                {kName, {"address", L"Адрес"}, {"purpose", L"Назначение"}, {"floors", L"Этажей", true}, kLabel});
    for (const Building& building : city.buildings) {
        const auto floors = static_cast<std::int32_t>(building.floors);
        table.Add(table.For(building.purpose),
                  WithLabelPoint(ShapeOf(building.shape, HeightOf(building)), building.centre),
                  {building.name, AddressOf(city, building), std::wstring(NameOf(building.purpose)), floors,
                   LabelOf(city, building)});
    }
    return table;
}

/// Only the first of a station's platforms bears its name on the map.
Table Platforms(const City& city, Layer layer, const std::wstring& title) {
    Table table(Named(layer), title, {kName, kLabel});
    Index named = kNone;
    for (const Platform& platform : city.transit.platforms) {
        if (platform.layer != layer)
            continue;
        const std::wstring& name = city.transit.stations[platform.station].name;
        const bool isFirst = std::exchange(named, platform.station) != platform.station;
        table.Add(PointShape(platform.position), {name, isFirst ? name : L""});
    }
    return table;
}

Table Rides(const City& city) {
    Table table(Named(Layer::Rides), L"Линии маршрутов");
    for (const Ride& ride : city.transit.rides)
        table.Add(LineShape(ride.line));
    return table;
}

/// All sights, or those of one kind.
Table Sights(const City& city, MapLayer layer, std::optional<SightKind> kind = {}) {
    Table table(layer, L"Достопримечательности", {kName, kType});
    for (const Sight& sight : city.sights) {
        const std::int32_t roof = sight.building == kNone ? 0 : HeightOf(city.buildings[sight.building]);
        if (sight.kind == kind.value_or(sight.kind))
            table.Add(PointShape(sight.position, roof), {sight.name, std::wstring(NameOf(sight.kind))});
    }
    return table;
}

/// A count, then each picture's length, a spare word and its bytes.
std::vector<std::uint8_t> LogoPictures(const Directory& directory, const std::vector<Index>& pictures) {
    JQMemoryOutputStream out;
    out.WriteNumber<std::uint32_t>(pictures.size());
    for (const Index picture : pictures) {
        out.WriteNumber<std::uint32_t>(directory.logoPictures[picture].size());
        out.WriteNumber<std::uint32_t>(0);
        out.WriteBytes(directory.logoPictures[picture]);
    }
    return out.GetBytes();
}

/// Also writes the pictures that the layer uses.
Table Logos(JQDatabaseWriter& map, const Directory& directory, Layer layer) {
    Table table(Named(layer), L"Логотипы", {kName});
    std::vector<Index> pictures;
    std::map<Index, std::int32_t> codes;
    for (const Logo& logo : directory.logos) {
        if (logo.layer != layer)
            continue;
        const auto [code, isNew] = codes.emplace(logo.picture, pictures.size());
        if (isNew)
            pictures.push_back(logo.picture);
        const int style = logo.rubric == kNone ? LayerId(layer) : directory.rubrics[logo.rubric].logoLayer;
        table.Add({style}, LogoShape(logo.position, code->second),
                  {directory.organisations[directory.branches[logo.branch].organisation].name});
    }
    map.AddEntry(table.Description().code + "_LOGO", LogoPictures(directory, pictures));
    return table;
}

} // namespace

std::vector<TableDescription> WriteMapTables(JQDatabaseWriter& map, const City& city) {
    std::vector<TableDescription> descriptions;
    jqMap::GeoRect bounds;
    const auto write = [&](const Table& table) {
        bounds = Union(bounds, table.Bounds());
        map.AddTable(table.Writer());
        descriptions.push_back(table.Description());
    };
    for (const auto make : {Ground, FarGround, Trees, Bridges, Roads, Streets, Overview, Settlements, Districts,
                            Microdistricts, Territories, Buildings, Rides})
        write(make(city));
    write(Tracks(city, kRiverNameLayer, L"Реки", TrackKind::RiverAxis));
    write(Tracks(city, kFootpathLayer, L"Дорожки", TrackKind::Footpath));
    write(Tracks(city, kRailwayLayer, L"Железные дороги", TrackKind::Railway));
    write(Tracks(city, kSleeperLayer, L"Разметка железных дорог", TrackKind::Railway));
    write(Platforms(city, Layer::Stops, L"Остановки"));
    write(Platforms(city, Layer::RailwayStations, L"Железнодорожные станции"));
    write(Sights(city, Named(Layer::Sights)));
    for (std::size_t kind = 0; kind < std::size(kSightMarkerLayers); ++kind)
        write(Sights(city, kSightMarkerLayers[kind], static_cast<SightKind>(kind)));
    write(Logos(map, city.directory, Layer::RubricLogos));
    write(Logos(map, city.directory, Layer::CommonLogos));
    write(Land(bounds));
    return descriptions;
}

} // namespace SampleCity
