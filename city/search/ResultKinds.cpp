#include "city/search/ResultKinds.h"

#include "city/search/UniSearchContext.h"
#include "data/tables/indexes.h"
#include "search/interpreter/TableTranslators.h"
#include "strings/EngineText.h"

namespace {

using namespace UniSearch::Interpreter;
using UniSearch::Dictionary::DictionaryTable;

constexpr int kStopWeight = 950;
constexpr int kStopWeightForRoute = 50;

template <class Translator>
std::shared_ptr<ITableTranslator> Create(VeskData::vesk_data_file& data, const MetadataShell& metadata,
                                         std::wstring title, int weight) {
    return std::make_shared<Translator>(data, metadata, std::move(title), weight);
}

bool HasRoadsOnMap(UniSearchContext& context) {
    VeskData::vesk_data_file& data = context.GetDataFile();
    return data.get_tables().get<VeskData::idx_road_name_to_map>() && !data.get_options().rnprj.empty();
}

void FindByAddress(UniSearchContext& context, const DictionaryTable& buildings) {
    const auto* addresses = context.GetDataFile().get_tables().get<VeskData::tbl_address_elem>();
    if (!buildings.GetParent() || !addresses)
        return;
    context.GetMainSearch().SetHouseNumbers(&buildings, ReadHouseNumbers(*addresses));
}

void PreferDefaultCity(UniSearchContext& context, const DictionaryTable& table) {
    const auto* cities = context.GetDataFile().get_tables().get<VeskData::tbl_city>();
    if (cities && cities->default_city_row() == VeskData::kFirstRow)
        context.GetMainSearch().SetTableValue(&table, VeskData::kFirstRow);
}

ResultKindTable MakeResultKinds(int stopWeight) {
    // clang-format off
    return {
        //                                   title                       weight
        {MakeResultKindKey("street"),       {EngineText::kStreet,       200,        Create<TableTranslatorStreet>}},
        {MakeResultKindKey("address_elem"), {EngineText::kBuilding,     300,        Create<TableTranslatorAddress>, {}, FindByAddress}},
        {MakeResultKindKey("district"),     {EngineText::kDistrict,     500,        Create<TableTranslatorDistrict>}},
        {MakeResultKindKey("larial"),       {EngineText::kMicrodistrict,350,        Create<TableTranslatorLarial>}},
        {MakeResultKindKey("ctr_station"),  {EngineText::kStop,         stopWeight, Create<TableTranslatorStation>}},
        {MakeResultKindKey("territory"),    {EngineText::kPlace,        400,        Create<TableTranslatorTerritory>}},
        {MakeResultKindKey("road_name"),    {EngineText::kRoad,         800,        Create<TableTranslatorRoadName>, HasRoadsOnMap}},
        {MakeResultKindKey("rub3"),         {EngineText::kRubric,       100,        Create<TableTranslatorRub3>}},
        {MakeResultKindKey("org"),          {EngineText::kFirm,         150,        Create<TableTranslatorOrg>}},
        {MakeResultKindKey("sight"),        {EngineText::kSight,        700,        Create<TableTranslatorSight>}},
        {MakeResultKindKey("city"),         {EngineText::kCity,         600,        Create<TableTranslatorCity>, {}, PreferDefaultCity}},
        {MakeResultKindKey("ctr_route"),    {EngineText::kRoute,        1000,       Create<TableTranslatorCtrRoute>}},
    };
    // clang-format on
}

} // namespace

const ResultKindTable& GetResultKinds(bool forRoute) {
    static const ResultKindTable usual = MakeResultKinds(kStopWeight);
    static const ResultKindTable ofRoute = MakeResultKinds(kStopWeightForRoute);
    return forRoute ? ofRoute : usual;
}
