#include "tools/samplecity/map/LayerStyle.h"

#include "core/text/Characters.h"
#include "tools/samplecity/words/KindNames.h"

namespace SampleCity {
namespace {

constexpr Colour kWhite = 0xFFFFFF;
constexpr Colour kPaper = 0xF8F6F1;
constexpr Colour kWaterInk = 0x3F7CAC;
constexpr Colour kStreetInk = 0x45433F;
constexpr Colour kTransitInk = 0x2F6FB8;

/// One pixel, and half of one on an antialiased map.
constexpr int kHairline = 1;
/// One pixel on any map.
constexpr int kThin = 3;

/// Roads and buildings are drawn one by one up to this scale; beyond it the overview takes over.
constexpr int kLastDetailedScale = 17'000;
constexpr int kLastRaisedScale = 3'500;
/// Here a tenth of a millimetre is a metre.
constexpr int kMetreScale = 10'000;

/// Of two names that want one place, the later in this list has it.
enum Rank {
    kRankHouse = -1,
    kRankPublicBuilding = 1,
    kRankLane,
    kRankStop,
    kRankMicrodistrict,
    kRankStreet,
    kRankMainStreet,
    kRankTerritory,
    kRankAvenue,
    kRankSight,
    kRankRiver,
    kRankStation,
    kRankDistrict,
    kRankSettlement,
};

struct CoverLook {
    Cover cover;
    const wchar_t* name;
    AreaLook area;
};

const CoverLook kCoverLooks[] = {
    {Cover::Wood, L"Леса", {0xCFE3BC}},
    {Cover::Lawn, L"Газоны", {0xDDEBCA}},
    {Cover::Centre, L"Кварталы центра", {0xF1E9DE}},
    {Cover::Estate, L"Жилые кварталы", {0xF1ECE3}},
    {Cover::Cottages, L"Частный сектор", {0xEFECDF}},
    {Cover::Industry, L"Промышленные зоны", {0xE8E5E8, {}, Fill::Hatched, 0xE1DDE2}},
    {Cover::Park, L"Парки", {0xC9E5B0}},
    {Cover::Square, L"Площади", {0xEBE6E0}},
    {Cover::Pitch, L"Спортивные площадки", {0xBFE0C3, LineLook{0xA5CFAB, kThin}}},
    {Cover::Water, L"Водоёмы", {0xABD5F0, LineLook{0x97C6E6, kThin}}},
};

LayerStyle WithCovers(LayerStyle ground) {
    for (const CoverLook& look : kCoverLooks)
        ground.nested.push_back({.layer = Nested(ground.layer, look.cover), .name = look.name, .area = look.area});
    return ground;
}

LayerStyle Land() {
    return {.layer = kLandLayer, .name = L"Суша", .area = AreaLook{kBackgroundColour}};
}

LayerStyle Ground() {
    return WithCovers({.layer = kGroundLayer, .name = L"Местность", .scales = {0, kLastDetailedScale}});
}

LayerStyle FarGround() {
    return WithCovers({.layer = kFarGroundLayer, .name = L"Обзорная местность", .scales = {kLastDetailedScale + 1, 0}});
}

LayerStyle Trees() {
    return {.layer = kTreeLayer,
            .name = L"Деревья",
            .scales = {0, kLastDetailedScale},
            .area = AreaLook{0xB9D5A3, {}, Fill::Trees}};
}

LayerStyle RiverNames() {
    return {.layer = kRiverNameLayer,
            .name = L"Реки",
            .label = LabelLook{kNameField, {}, kRankRiver, 13, kWaterInk, Face::Italic, 0xCBE5F6}};
}

LayerStyle Footpaths() {
    return {.layer = kFootpathLayer,
            .name = L"Дорожки",
            .scales = {0, kLastDetailedScale},
            .line = LineLook{0x7E9868, kHairline, {}, Stroke::Dashed}};
}

LayerStyle Bridges() {
    return {.layer = kBridgeLayer,
            .name = L"Мосты",
            .scales = {0, kLastDetailedScale},
            .area = AreaLook{0xDDD9D1, LineLook{0x8F8B84, kThin}}};
}

/// The track is a grey band; its white marks are a layer of their own, which goes at far scales.
LayerStyle Railway() {
    return {.layer = kRailwayLayer,
            .name = L"Железные дороги",
            .growth = {25'000, {12'000, 30'000}},
            .line = LineLook{0x94949C, 7}};
}

LayerStyle Sleepers() {
    return {.layer = kSleeperLayer,
            .name = L"Разметка железных дорог",
            .scales = {0, 13'000},
            .line = LineLook{kWhite, 8, {}, Stroke::Sleepers}};
}

struct RoadLook {
    RoadClass roadClass;
    Colour colour;
    Colour casing;
    /// In metres: the pavement and its verges.
    int width;
    int farthest;
    LabelLook label;
};

/// The lesser roads first, so that the greater run through.
const RoadLook kRoadLooks[] = {
    {RoadClass::Driveway, kWhite, 0xE0DBD1, 5, 7'500, {kLabelField, {0, 4'000}, kRankLane, 11, kStreetInk}},
    {RoadClass::Lane, kWhite, 0xD9D3C7, 8, 0, {kLabelField, {0, 8'000}, kRankLane, 11, kStreetInk}},
    {RoadClass::Street, kWhite, 0xD2CBBE, 12, 0, {kLabelField, {0, 13'000}, kRankStreet, 11, kStreetInk}},
    {RoadClass::MainStreet, 0xFFF6CC, 0xDCCB96, 17, 0, {kLabelField, {}, kRankMainStreet, 12, kStreetInk}},
    {RoadClass::Avenue, 0xFFE39A, 0xDDB968, 22, 0, {kLabelField, {}, kRankAvenue, 13, 0x3A362E}},
    {RoadClass::Highway, 0xFFCD85, 0xDBA356, 21, 0, {kLabelField, {}, kRankAvenue, 13, 0x3A362E}},
};

LayerStyle ByRoadClass(MapLayer parent, RoadClass roadClass) {
    return {.layer = Nested(parent, roadClass), .name = std::wstring(NameOf(roadClass))};
}

LayerStyle Roads() {
    LayerStyle roads{.layer = Named(Layer::Roads), .name = L"Дороги", .scales = {0, kLastDetailedScale}};
    for (const RoadLook& look : kRoadLooks) {
        LayerStyle& style = roads.nested.emplace_back(ByRoadClass(roads.layer, look.roadClass));
        style.scales.farthest = look.farthest;
        style.growth = {kMetreScale, {0, 11'000}};
        style.line = {look.colour, look.width, look.casing};
        if (look.roadClass > RoadClass::MainStreet)
            continue;
        LayerStyle carriageways = style;
        carriageways.layer = CarriagewayLayer(look.roadClass);
        carriageways.name += L", проезжая часть одного направления";
        carriageways.line->width = look.width * 3 / 5;
        roads.nested.push_back(std::move(carriageways));
    }
    return roads;
}

/// The roads' names, and what a click on a road finds.
LayerStyle Streets() {
    LayerStyle streets{.layer = Named(Layer::Streets), .name = L"Улицы", .selectable = true, .selectionOnly = true};
    for (const RoadLook& look : kRoadLooks) {
        LayerStyle& style = streets.nested.emplace_back(ByRoadClass(streets.layer, look.roadClass));
        style.selectable = true;
        style.growth = {kMetreScale, {0, 11'000}};
        style.line = {look.colour, look.width};
        style.label = look.label;
        style.label->halo = kWhite;
        if (style.label->scales.farthest == 0)
            style.label->scales.farthest = kLastDetailedScale;
    }
    return streets;
}

LayerStyle Overview() {
    constexpr Growth kGrowth{25'000, {22'000, 80'000}};
    const auto road = [&](RoadClass roadClass, int farthest, LineLook line, std::optional<LabelLook> label = {}) {
        LayerStyle style = ByRoadClass(kOverviewLayer, roadClass);
        style.scales.farthest = farthest;
        style.growth = kGrowth;
        style.line = line;
        style.label = label;
        return style;
    };
    const auto label = [](int farthest, Rank rank, int size) {
        return LabelLook{kLabelField, {0, farthest}, rank, size, kStreetInk, Face::Plain, kWhite};
    };
    return {.layer = kOverviewLayer,
            .name = L"Обзорная сеть улиц",
            .scales = {kLastDetailedScale + 1, 0},
            .nested = {
                road(RoadClass::Lane, 35'000, {kWhite, 4}),
                road(RoadClass::Street, 80'000, {kWhite, 7}),
                road(RoadClass::MainStreet, 100'000, {0xFFFAE0, 9, 0xE2D6B0}, label(32'000, kRankMainStreet, 11)),
                road(RoadClass::Avenue, 0, {0xFFE39A, 14, 0xE0BE72}, label(70'000, kRankAvenue, 11)),
                road(RoadClass::Highway, 0, {0xFFCD85, 15, 0xDBA356}, label(70'000, kRankAvenue, 11)),
            }};
}

/// Named on the map, and outlined while selected.
LayerStyle Regions(MapLayer layer, const wchar_t* name, const LabelLook& label) {
    return {.layer = layer,
            .name = name,
            .scales = label.scales,
            .selectable = true,
            .selectionOnly = true,
            .area = AreaLook{0, LineLook{label.colour, 8}, Fill::Hollow},
            .label = label};
}

LayerStyle Settlements() {
    return Regions(Named(Layer::Settlements), L"Населённые пункты",
                   {kNameField, {36'000, 0}, kRankSettlement, 18, 0x33312D, Face::Bold, kWhite});
}

LayerStyle Districts() {
    return Regions(Named(Layer::Districts), L"Районы",
                   {kLabelField, {kLastDetailedScale + 1, 250'000}, kRankDistrict, 13, 0x7A6A8C, Face::Bold, kWhite});
}

LayerStyle Microdistricts() {
    LayerStyle style = Regions(Named(Layer::Microdistricts), L"Микрорайоны",
                               {kLabelField, {7'600, 32'000}, kRankMicrodistrict, 11, 0x8A7B6A, Face::Italic, kPaper});
    style.selectable = false;
    return style;
}

LayerStyle Territories() {
    constexpr MapLayer kParent = Named(Layer::Territories);
    const auto kind = [&](TerritoryKind kind, const wchar_t* name, int farthest, Colour ink, Colour halo) {
        return Regions(Nested(kParent, kind), name,
                       {kNameField, {0, farthest}, kRankTerritory, 12, ink, Face::Italic, halo});
    };
    return {.layer = kParent,
            .name = L"Территории",
            .selectable = true,
            .nested = {
                kind(TerritoryKind::Industry, L"Промзоны", kLastDetailedScale, 0x7C7385, 0xF1EFF2),
                kind(TerritoryKind::Square, L"Площади", 12'000, 0x6E655A, kPaper),
                kind(TerritoryKind::Green, L"Парки и скверы", 40'000, 0x3F7A35, 0xE6F3DA),
                kind(TerritoryKind::Water, L"Озёра и пруды", 70'000, kWaterInk, 0xD9ECF8),
            }};
}

LayerStyle Rides() {
    return {.layer = Named(Layer::Rides),
            .name = L"Линии маршрутов",
            .selectionOnly = true,
            .line = LineLook{kTransitInk, 11}};
}

LayerStyle Buildings() {
    constexpr MapLayer kParent = Named(Layer::Buildings);
    const auto purpose = [&](Purpose kind, int farthest, Colour roof, Colour outline, const LabelLook& label) {
        return LayerStyle{.layer = Nested(kParent, kind),
                          .name = std::wstring(NameOf(kind)),
                          .scales = {0, farthest},
                          .selectable = true,
                          .area = AreaLook{roof, LineLook{outline, kThin}},
                          .label = label};
    };
    const auto number = [](int farthest) { return LabelLook{kLabelField, {0, farthest}, kRankHouse, 10, 0x6B6154}; };
    const auto title = [](Colour ink) {
        return LabelLook{kLabelField, {0, 5'500}, kRankPublicBuilding, 11, ink, Face::Plain, kPaper};
    };
    constexpr int kAll = kLastDetailedScale;
    constexpr int kSmall = 12'000;
    return {.layer = kParent,
            .name = L"Здания",
            .selectable = true,
            .raisedUpTo = kLastRaisedScale,
            .nested = {
                purpose(Purpose::Shed, 7'500, 0xE2DFDA, 0xCBC7C0, number(2'200)),
                purpose(Purpose::Cottage, kSmall, 0xE6DCCB, 0xD7CCB9, number(2'600)),
                purpose(Purpose::Works, kAll, 0xDAD7DD, 0xC8C4CC, number(5'500)),
                purpose(Purpose::Flats, kAll, 0xE5DAC9, 0xD3C6B3, number(5'500)),
                purpose(Purpose::Offices, kAll, 0xE1DAD4, 0xCEC5BD, number(5'500)),
                purpose(Purpose::Shop, kAll, 0xDDE0E8, 0xC6CBD8, number(4'000)),
                purpose(Purpose::Mall, kAll, 0xD0D8EA, 0xB0BBD4, title(0x4E608C)),
                purpose(Purpose::Kindergarten, kAll, 0xF2DFB4, 0xD9C28D, title(0x86682A)),
                purpose(Purpose::School, kAll, 0xF0D9A6, 0xD6BB7F, title(0x86682A)),
                purpose(Purpose::Hospital, kAll, 0xF2D3D0, 0xDBB2AE, title(0xA2504A)),
                purpose(Purpose::Culture, kAll, 0xE3D2E6, 0xC8B1CC, title(0x7C5486)),
            }};
}

LayerStyle Stops() {
    return {.layer = Named(Layer::Stops),
            .name = L"Остановки",
            .scales = {0, 7'500},
            .selectable = true,
            .point = PointLook{Sign::Stop, 0x4A8AD0},
            .label = LabelLook{kLabelField, {0, 4'000}, kRankStop, 11, kTransitInk, Face::Plain, kWhite}};
}

LayerStyle RailwayStations() {
    return {.layer = Named(Layer::RailwayStations),
            .name = L"Железнодорожные станции",
            .scales = {0, 70'000},
            .selectable = true,
            .point = PointLook{Sign::Train, 0x3B5A8C},
            .label = LabelLook{kLabelField, {0, 36'000}, kRankStation, 11, 0x3B5A8C, Face::Bold, kWhite}};
}

constexpr int kLastSightScale = 7'500;

LayerStyle Sights() {
    return {.layer = Named(Layer::Sights),
            .name = L"Достопримечательности",
            .scales = {0, kLastSightScale},
            .selectable = true,
            .selectionOnly = true,
            .point = PointLook{Sign::Star, 0xB8703C},
            .label = LabelLook{kNameField, {0, 5'500}, kRankSight, 11, 0x92522A, Face::Plain, kWhite}};
}

/// A click goes through a marker to the sight under it, which the directory knows.
void AddSightMarkers(std::vector<LayerStyle>& layers) {
    constexpr std::string_view kIcons[] = {"arch_memorial", "fountain", "memorial", "nature_memorial", "dostoprim"};
    for (std::size_t kind = 0; kind < std::size(kSightMarkerLayers); ++kind) {
        const std::string icon(kIcons[kind]);
        layers.push_back({.layer = kSightMarkerLayers[kind],
                          .name = std::wstring(NameOf(static_cast<SightKind>(kind))),
                          .kind = LayerKind::Markers,
                          .scales = {0, kLastSightScale},
                          .legendIcon = "RasterMarkers/sights/" + icon + "/16x16_" + icon + ".png"});
    }
}

LayerStyle Logos(MapLayer layer, std::wstring name, bool visible) {
    return {.layer = layer,
            .name = std::move(name),
            .kind = LayerKind::Logos,
            .scales = {0, 20'000},
            .visible = visible,
            .selectable = true};
}

/// The program shows a rubric's layer together with the rubric.
LayerStyle RubricLogos(const Directory& directory) {
    LayerStyle logos = Logos(Named(Layer::RubricLogos), L"Логотипы рубрик", true);
    for (const Rubric& rubric : directory.rubrics)
        if (rubric.logoLayer != 0)
            logos.nested.push_back(
                Logos({static_cast<int>(rubric.logoLayer)}, std::wstring(Trimmed(rubric.name)), false));
    return logos;
}

} // namespace

std::vector<LayerStyle> StyleLayers(const City& city) {
    std::vector layers{
        Land(),        Ground(),   FarGround(), Trees(),     RiverNames(),      Footpaths(), Bridges(),
        Railway(),     Sleepers(), Overview(),  Roads(),     Settlements(),     Districts(), Microdistricts(),
        Territories(), Streets(),  Rides(),     Buildings(), RailwayStations(), Stops(),     Sights()};
    AddSightMarkers(layers);
    layers.push_back(RubricLogos(city.directory));
    layers.push_back(Logos(Named(Layer::CommonLogos), L"Логотипы", true));
    return layers;
}

} // namespace SampleCity
