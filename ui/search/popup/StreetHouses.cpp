#include "ui/search/popup/StreetHouses.h"

#include "app/view/search/UniSearchContext.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/places/tbl_address_elem.h"

namespace {

constexpr int kStreetScore = 100;
constexpr int kHouseScore = 90;

} // namespace

UniSearch::Interpreter::TranslatedSearchResults ListStreetWithHouses(UniSearchContext& context,
                                                                     std::uint32_t streetRow) {
    const UniSearchContext::Table streets = context.GetTable(MakeResultKindKey("street"));
    const UniSearchContext::Table houses = context.GetTable(MakeResultKindKey("address_elem"));
    std::vector<UniSearch::SearchHit> hits{{.score = {.matchScore = kStreetScore}, .table = streets, .row = streetRow}};

    const auto addHouse = [&](std::uint32_t row, const wchar_t*) {
        hits.push_back({.score = {.matchScore = kHouseScore}, .table = houses, .row = row});
        return true;
    };
    if (const auto* addresses = context.GetDataFile().get_tables().get<VeskData::tbl_address_elem>())
        addresses->enumerate_addresses(addHouse, streetRow);

    return context.GetResultTranslator().Translate(hits);
}
