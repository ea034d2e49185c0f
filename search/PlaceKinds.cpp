#include "search/PlaceKinds.h"

#include "search/interpreter/TableTranslators.h"
#include "strings/EngineText.h"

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
     .criterionText = EngineText::kCityCriterion},
    {.table = "street",
     .title = EngineText::kStreet,
     .aliases = "street_alias",
     .parent = "city",
     .titleForm = TitleForm::Place,
     .weight = 200,
     .createTranslator = Create<TableTranslatorStreet>,
     .criterionText = EngineText::kStreetCriterion},
    {.table = "address_elem",
     .title = EngineText::kBuilding,
     .nameColumn = "building",
     .aliases = "address_alias",
     .parent = "street",
     .titleForm = TitleForm::Address,
     .weight = 300,
     .createTranslator = Create<TableTranslatorAddress>,
     .criterionText = EngineText::kBareCriterion},
    {.table = "district",
     .title = EngineText::kDistrict,
     .aliases = "district_alias",
     .parent = "city",
     .titleForm = TitleForm::Place,
     .weight = 500,
     .createTranslator = Create<TableTranslatorDistrict>,
     .criterionText = EngineText::kDistrictCriterion},
    {.table = "larial",
     .title = EngineText::kMicrodistrict,
     .aliases = "larial_alias",
     .weight = 350,
     .createTranslator = Create<TableTranslatorDictionary<>>,
     .criterionText = EngineText::kMicrodistrictCriterion},
    {.table = "territory",
     .title = EngineText::kPlace,
     .aliases = "territory_alias",
     .weight = 400,
     .createTranslator = Create<TableTranslatorDictionary<>>,
     .criterionText = EngineText::kTerritoryCriterion},
    {.table = "ctr_station",
     .title = EngineText::kStop,
     .aliases = "ctr_station_alias",
     .parent = "city",
     .types = "station_type",
     .titleForm = TitleForm::Station,
     .weight = 950,
     .createTranslator = Create<TableTranslatorStation>,
     .criterionText = EngineText::kStopCriterion},
    {.table = "ctr_route",
     .title = EngineText::kRoute,
     .parent = "city",
     .types = "tr_type_info",
     .titleForm = TitleForm::Route,
     .weight = 1000,
     .createTranslator = Create<TableTranslatorCtrRoute>,
     .criterionText = EngineText::kRouteCriterion,
     .isPlace = false},
    {.table = "road_name",
     .title = EngineText::kRoad,
     .weight = 800,
     .createTranslator = Create<TableTranslatorRoadName>,
     .criterionText = EngineText::kRoadCriterion},
    {.table = "rub3",
     .title = EngineText::kRubric,
     .aliases = "rub3_alias",
     .weight = 100,
     .createTranslator = Create<TableTranslatorRub3>,
     .criterionText = EngineText::kRubricCriterion,
     .isPlace = false},
    {.table = "org",
     .title = EngineText::kFirm,
     .aliases = "org_alias",
     .weight = 150,
     .createTranslator = Create<TableTranslatorOrg>,
     .criterionText = EngineText::kOrganisationCriterion,
     .isPlace = false},
    {.table = "sight",
     .title = EngineText::kSight,
     .aliases = "sight_alias",
     .weight = 700,
     .createTranslator = Create<TableTranslatorSight>,
     .criterionText = EngineText::kSightCriterion},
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

std::vector<std::string_view> TablesOfKinds() {
    std::vector<std::string_view> tables;
    std::ranges::transform(kPlaceKinds, std::back_inserter(tables), &PlaceKind::table);
    return tables;
}

std::vector<std::string_view> TablesOfPlaces() {
    std::vector<std::string_view> tables;
    for (const PlaceKind& kind : kPlaceKinds)
        if (kind.isPlace)
            tables.push_back(kind.table);
    return tables;
}
