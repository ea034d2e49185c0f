#include "plugins/layers/coords/TAddressQuery.h"

#include "api/util/ApiCall.h"

#include <algorithm>

using namespace VeskCore;

namespace LumoLayer {
namespace {

using Row = ComPtr<IDataRow>;
using Criteria = std::vector<std::pair<const wchar_t*, Variant>>;

/// Hands over each row that the query finds.
template <class Action>
void ForEachRow(const ComPtr<IDatabase>& database, const wchar_t* kind, const Criteria& criteria, Action action) {
    ApiCall([&] {
        // A query can't forget a criterion, so each search has one of its own.
        const auto query = Ask(database, &IDatabase::CreateQuery, kind);
        Tell(query, &IQuery::AddCriterion, L"belong", L"map");
        for (const auto& [name, value] : criteria)
            Tell(query, &IQuery::AddCriterion, name, value);
        Tell(query, &IQuery::Execute);
        while (const Row row = Ask(query, &IQuery::Fetch))
            action(row);
    });
}

void Add(TAddressQuery::List& places, const Row& row, const wchar_t* column) {
    const std::wstring name = Ask(row, &IDataRow::get_Value, column).AsText();
    if (!name.empty())
        places.push_back({name, Ask(row, &IDataRow::get_Index)});
}

TAddressQuery::List FindPlaces(const ComPtr<IDatabase>& database, const wchar_t* kind, Criteria criteria,
                               const wchar_t* partName, const std::wstring& part, const wchar_t* column) {
    if (!part.empty())
        criteria.emplace_back(partName, part);
    TAddressQuery::List places;
    ForEachRow(database, kind, criteria, [&](const Row& row) { Add(places, row, column); });
    return places;
}

} // namespace

TAddressQuery::List TAddressQuery::Cities() const {
    List cities;
    ForEachRow(m_database, L"street", {}, [&](const Row& street) {
        const Variant value = Ask(street, &IDataRow::get_Value, L"city");
        const Row city = value.vt == VT_UNKNOWN ? QueryAs<IDataRow>(value.punkVal) : nullptr;
        List found;
        if (city)
            Add(found, city, L"name");
        const auto isNew = [&](const Place& place) {
            return std::ranges::find(cities, place.name, &Place::name) == cities.end();
        };
        std::ranges::copy_if(found, std::back_inserter(cities), isNew);
    });
    return cities;
}

TAddressQuery::List TAddressQuery::Streets(LONG cityIndex, const std::wstring& namePart) const {
    return FindPlaces(m_database, L"street", {{L"city_index", cityIndex}}, L"street_name_part", namePart, L"name");
}

TAddressQuery::List TAddressQuery::Houses(LONG streetIndex, const std::wstring& numberPart) const {
    return FindPlaces(m_database, L"address", {{L"street_index", streetIndex}}, L"number_part", numberPart, L"number");
}

} // namespace LumoLayer
