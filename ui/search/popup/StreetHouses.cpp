#include "ui/search/popup/StreetHouses.h"

#include "city/search/UniSearchClientCustomized.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/places/tbl_address_elem.h"
#include "ui/search/items/NormalisePhone.h"
#include "ui/search/popup/TypedHouse.h"

#include <functional>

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

bool IsRubric(const UniSearchClientCustomized& client, const UniSearch::Interpreter::TranslatedSearchResult& hit) {
    return hit.GetTable() == client.GetContext()->GetTable(MakeResultKindKey("rub3"));
}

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

std::uint32_t FindStreetOfHouse(UniSearchContext& context, std::uint32_t houseRow) {
    const auto* addresses = context.GetDataFile().get_tables().get<VeskData::tbl_address_elem>();
    return addresses ? addresses->open_query_street()->get(houseRow) : 0;
}

UniSearch::Interpreter::TranslatedSearchResults ListStreet(UniSearchContext& context, std::uint32_t streetRow) {
    houses_storage storage(context);
    if (streetRow != 0)
        storage.AddStreet(streetRow);
    return storage.Translate();
}

UniSearch::Interpreter::TranslatedSearchResults FindStreetsBesideNumber(UniSearchClientCustomized& client,
                                                                        std::wstring_view text) {
    const std::wstring_view name = WithoutHouseNumber(text);
    if (name.empty() || IsPhoneLike(std::wstring(text)))
        return {};

    // With a space behind it, the last word is no beginning of another.
    auto hits = client.SearchWithTableLimit(std::wstring(name) + L' ');
    if (hits.empty() || IsRubric(client, hits.front()))
        return {};
    const auto* streets = client.GetContext()->GetTable(MakeResultKindKey("street"));
    std::erase_if(hits, [&](const auto& hit) { return hit.GetTable() != streets; });
    std::erase_if(hits, [best = hits.empty() ? 0 : hits.front().GetMatchScore()](const auto& hit) {
        return hit.GetMatchScore() < best;
    });
    return hits;
}

UniSearch::Interpreter::TranslatedSearchResults SearchOrFindStreet(UniSearchClientCustomized& client,
                                                                   std::wstring_view text) {
    auto hits = client.SearchWithTableLimit(text);
    if (!std::ranges::all_of(hits, std::bind_front(IsRubric, std::cref(client))))
        return hits;

    auto streets = FindStreetsBesideNumber(client, text);
    const auto isNamesake = [&](const auto& street) { return street.GetTitle().ends_with(streets.front().GetTitle()); };
    if (streets.empty() || !std::ranges::all_of(streets, isNamesake))
        return hits;
    streets.erase(streets.begin() + 1, streets.end());
    return streets;
}
