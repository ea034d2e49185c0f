#include "search/PlaceKinds.h"

#include "search/SearchKeywords.h"
#include "search/interpreter/TableTranslators.h"
#include "strings/EngineText.h"
#include "strings/SearchFieldText.h"

#include <algorithm>
#include <stdexcept>

using namespace UniSearch::Interpreter;

namespace {

template <class Translator>
PlaceKind::Translator Create(VeskData::vesk_data_file& data, const MetadataShell& metadata, const PlaceKind& kind,
                             int weight) {
    return std::make_shared<Translator>(data, metadata, kind, weight);
}

constexpr PlaceKind kPlaceKinds[] = {
    {.table = "city",
     .title = EngineText::kCity,
     .weight = 600,
     .createTranslator = Create<TableTranslatorCity>,
     .offeredIn = kInAllLists,
     .criterion = SearchKeywords::searchkwd_city_id_,
     .caption = SearchFieldText::kCityCaption,
     .criterionText = SearchFieldText::kCityCriterion,
     .isOnlyOnMap = true,
     .layer = "UMLRCITY",
     .extent = PlaceExtent::Area,
     .size = 9,
     .isZoomedTo = false,
     .icon = L"city.png"},
    {.table = "street",
     .title = EngineText::kStreet,
     .aliases = "street_alias",
     .parent = "city",
     .titleForm = TitleForm::Place,
     .weight = 200,
     .createTranslator = Create<TableTranslatorStreet>,
     .offeredIn = kInAllLists,
     .criterion = SearchKeywords::searchkwd_addr_street_id_,
     .caption = SearchFieldText::kStreetCaption,
     .criterionText = SearchFieldText::kStreetCriterion,
     .ownWords = SearchFieldText::kStreetWords,
     .isOnlyOnMap = true,
     .isToldApart = true,
     .layer = "UMLRULIC",
     .extent = PlaceExtent::Line,
     .size = 4,
     .icon = L"street.png"},
    {.table = "address_elem",
     .title = EngineText::kBuilding,
     .nameColumn = "building",
     .aliases = "address_alias",
     .parent = "street",
     .titleForm = TitleForm::Address,
     .weight = 300,
     .createTranslator = Create<TableTranslatorAddress>,
     .offeredIn = kInAllLists,
     .criterion = SearchKeywords::searchkwd_addr_id_,
     .caption = SearchFieldText::kAddressCaption,
     .criterionText = SearchFieldText::kBareCriterion,
     .isOnlyOnMap = true,
     .layer = "UMLRHOUS",
     .extent = PlaceExtent::Point,
     .size = 2,
     .icon = L"addr.png"},
    {.table = "district",
     .title = EngineText::kDistrict,
     .aliases = "district_alias",
     .parent = "city",
     .titleForm = TitleForm::Place,
     .weight = 500,
     .createTranslator = Create<TableTranslatorDistrict>,
     .offeredIn = kInAllLists,
     .criterion = SearchKeywords::searchkwd_district_id_,
     .caption = SearchFieldText::kDistrictCaption,
     .criterionText = SearchFieldText::kDistrictCriterion,
     .ownWords = SearchFieldText::kDistrictWords,
     .layer = "UMLRADM0",
     .extent = PlaceExtent::Area,
     .size = 7,
     .isZoomedTo = false,
     .icon = L"district.png"},
    {.table = "larial",
     .title = EngineText::kMicrodistrict,
     .aliases = "larial_alias",
     .weight = 350,
     .createTranslator = Create<TableTranslatorDictionary<>>,
     .offeredIn = kInAllLists,
     .criterion = SearchKeywords::searchkwd_microdistrict_id_,
     .caption = SearchFieldText::kMicrodistrictCaption,
     .criterionText = SearchFieldText::kMicrodistrictCriterion,
     .ownWords = SearchFieldText::kMicrodistrictWords,
     .layer = "UMLRLREG",
     .extent = PlaceExtent::Area,
     .size = 6,
     .isZoomedTo = false,
     .icon = L"larial.png"},
    {.table = "territory",
     .title = EngineText::kPlace,
     .aliases = "territory_alias",
     .weight = 400,
     .createTranslator = Create<TableTranslatorDictionary<>>,
     .offeredIn = kInAllLists,
     .criterion = SearchKeywords::searchkwd_territory_id_,
     .caption = SearchFieldText::kTerritoryCaption,
     .criterionText = SearchFieldText::kTerritoryCriterion,
     .layer = "UMLRPLCS",
     .extent = PlaceExtent::Area,
     .size = 5,
     .icon = L"territory.png"},
    {.table = "ctr_station",
     .title = EngineText::kStop,
     .aliases = "ctr_station_alias",
     .parent = "city",
     .types = "station_type",
     .titleForm = TitleForm::Station,
     .weight = 950,
     .createTranslator = Create<TableTranslatorStation>,
     .offeredIn = kInAllButAdvanced,
     .criterion = SearchKeywords::searchkwd_station_id_,
     .caption = SearchFieldText::kStopCaption,
     .criterionText = SearchFieldText::kStopCriterion,
     .isToldApart = true,
     .layer = "UMLROSTP",
     .extent = PlaceExtent::Point,
     .size = 3,
     .icon = L"station.png"},
    {.table = "ctr_route",
     .title = EngineText::kRoute,
     .parent = "city",
     .types = "tr_type_info",
     .titleForm = TitleForm::Route,
     .weight = 1000,
     .createTranslator = Create<TableTranslatorCtrRoute>,
     .offeredIn = kInWhat,
     .criterion = SearchKeywords::searchkwd_route_id_,
     .caption = SearchFieldText::kRouteCaption,
     .criterionText = SearchFieldText::kRouteCriterion},
    {.table = "road_name",
     .title = EngineText::kRoad,
     .weight = 800,
     .createTranslator = Create<TableTranslatorRoadName>,
     .offeredIn = kInAllButAdvanced,
     .criterion = SearchKeywords::searchkwd_road_name_id_,
     .caption = SearchFieldText::kRoadCaption,
     .criterionText = SearchFieldText::kRoadCriterion,
     .extent = PlaceExtent::Line,
     .size = 9,
     .icon = L"street.png"},
    {.table = "rub3",
     .title = EngineText::kRubric,
     .aliases = "rub3_alias",
     .weight = 100,
     .createTranslator = Create<TableTranslatorRub3>,
     .offeredIn = kInWhat,
     .criterion = SearchKeywords::searchkwd_rub_id_,
     .caption = SearchFieldText::kRubricCaption,
     .criterionText = SearchFieldText::kRubricCriterion},
    {.table = "org",
     .title = EngineText::kFirm,
     .aliases = "org_alias",
     .weight = 150,
     .createTranslator = Create<TableTranslatorOrg>,
     .offeredIn = kInWhat,
     .criterion = SearchKeywords::searchkwd_org_id_,
     .caption = SearchFieldText::kOrganisationCaption,
     .criterionText = SearchFieldText::kOrganisationCriterion},
    {.table = "sight",
     .title = EngineText::kSight,
     .aliases = "sight_alias",
     .weight = 700,
     .createTranslator = Create<TableTranslatorSight>,
     .offeredIn = kInAllButAdvanced,
     .criterion = SearchKeywords::searchkwd_sight_id_,
     .caption = SearchFieldText::kSightCaption,
     .criterionText = SearchFieldText::kSightCriterion,
     .isToldApart = true,
     .layer = "UMLRPOIS",
     .extent = PlaceExtent::Point,
     .size = 1,
     .icon = L"sight.png"},
};

const PlaceKind* Find(std::string_view table) {
    const auto* found = std::ranges::find(kPlaceKinds, table, &PlaceKind::table);
    return found == std::end(kPlaceKinds) ? nullptr : found;
}

} // namespace

std::span<const PlaceKind> PlaceKinds() {
    return kPlaceKinds;
}

const PlaceKind& GetPlaceKind(std::string_view table) {
    if (const PlaceKind* kind = Find(table))
        return *kind;
    throw std::out_of_range("no kind of place: " + std::string(table));
}

const PlaceKind* FindPlaceKind(std::string_view key) {
    return key.starts_with(kResultKindPrefix) ? Find(key.substr(kResultKindPrefix.size())) : nullptr;
}

std::vector<std::string_view> TablesOfferedIn(unsigned lists) {
    std::vector<std::string_view> tables;
    for (const PlaceKind& kind : kPlaceKinds)
        if ((kind.offeredIn & lists) == lists)
            tables.push_back(kind.table);
    return tables;
}
