#include "ui/search/popup/StreetHouses.h"

#include "city/search/UniSearchClientCustomized.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/places/tbl_address_elem.h"

namespace {

constexpr int kStreetScore = 100;
constexpr int kHouseScore = 90;

/// Hits that no search has made, in the order in which they are added.
class houses_storage {
public:
    explicit houses_storage(UniSearchContext& context) : m_context(context) {}

    void AddStreet(std::uint32_t row) { Add(m_streets, row, kStreetScore); }
    void AddHouse(std::uint32_t row) { Add(m_houses, row, kHouseScore); }

    UniSearch::Interpreter::TranslatedSearchResults Translate() const {
        return m_context.GetResultTranslator().Translate(m_hits);
    }

private:
    void Add(UniSearchContext::Table table, std::uint32_t row, int score) {
        m_hits.push_back({.score = {.matchScore = score}, .table = table, .row = row});
    }

    UniSearchContext& m_context;
    UniSearchContext::Table m_streets = m_context.GetTable(MakeResultKindKey("street"));
    UniSearchContext::Table m_houses = m_context.GetTable(MakeResultKindKey("address_elem"));
    std::vector<UniSearch::SearchHit> m_hits;
};

} // namespace

UniSearch::Interpreter::TranslatedSearchResults ListStreetWithHouses(UniSearchContext& context,
                                                                     std::uint32_t streetRow) {
    houses_storage storage(context);
    storage.AddStreet(streetRow);

    const auto addHouse = [&](std::uint32_t row, const wchar_t*) {
        storage.AddHouse(row);
        return true;
    };
    if (const auto* addresses = context.GetDataFile().get_tables().get<VeskData::tbl_address_elem>())
        addresses->enumerate_addresses(addHouse, streetRow);
    return storage.Translate();
}
