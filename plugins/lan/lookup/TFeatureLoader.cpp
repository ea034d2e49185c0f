#include "plugins/lan/lookup/TFeatureLoader.h"

#include "platform/text/LetterCase.h"
#include "plugins/shared/api/MapRecords.h"

using namespace VeskCore;

namespace LumoLan {
namespace {

/// The first row that has this text; null when there is none.
ComPtr<IDataRow> FindRow(const ComPtr<IQuery>& query, std::wstring_view column, std::wstring_view text) {
    Tell(query, &IQuery::Execute);
    while (auto row = Ask(query, &IQuery::Fetch))
        if (Platform::EqualInAnyCase(Ask(row, &IDataRow::get_Value, column).AsText(), text))
            return row;
    return {};
}

class Lookup {
public:
    explicit Lookup(const TJQDataBase& base)
        : m_cities(base.CreateQuery(EDBQuery::dbqCity)), m_streets(base.CreateQuery(EDBQuery::dbqStreet)),
          m_addresses(base.CreateQuery(EDBQuery::dbqAddress)) {
        Tell(m_streets, &IQuery::AddCriterion, L"belong", L"map");
        Tell(m_addresses, &IQuery::AddCriterion, L"belong", L"map");
    }

    void Resolve(TCityRec& city) const {
        Tell(m_cities, &IQuery::AddCriterion, L"city_name_part", city.Name);
        const auto row = FindRow(m_cities, L"name", city.Name);
        if (!row)
            return;
        Tell(m_streets, &IQuery::AddCriterion, L"city_index", Ask(row, &IDataRow::get_Index));
        for (TStreetRec& street : city.Streets)
            Resolve(street);
    }

private:
    void Resolve(TStreetRec& street) const {
        Tell(m_streets, &IQuery::AddCriterion, L"street_name_part", street.Name);
        const auto row = FindRow(m_streets, L"name", street.Name);
        if (row)
            Tell(m_addresses, &IQuery::AddCriterion, L"street_index", Ask(row, &IDataRow::get_Index));
        for (TNumberRec& number : street.Numbers) {
            number.AddrId = kUnresolved;
            if (row)
                Resolve(number);
        }
    }

    void Resolve(TNumberRec& number) const {
        Tell(m_addresses, &IQuery::AddCriterion, L"number_part", number.Name);
        const auto row = FindRow(m_addresses, L"number", number.Name);
        if (!row)
            return;
        number.AddrId = Ask(row, &IDataRow::get_Index);
        const Variant feature = Ask(row, &IDataRow::get_Value, L"feature");
        if (const auto building = feature.vt == VT_UNKNOWN ? QueryAs<IDataRow>(feature.punkVal) : nullptr)
            number.FeaId = Ask(building, &IDataRow::get_Index);
    }

    const ComPtr<IQuery> m_cities;
    const ComPtr<IQuery> m_streets;
    const ComPtr<IQuery> m_addresses;
};

/// The program also answers with a building whose address only contains the sought one: 10 for 1.
bool StandsAt(const ComPtr<IDataRow>& building, const TNumberRec& number) {
    return std::ranges::any_of(AddressesOf(building), [&](const BuildingAddress& address) {
        return Platform::EqualInAnyCase(address.street, number.Owner->Name) &&
               Platform::EqualInAnyCase(address.number, number.Name);
    });
}

} // namespace

void TFeatureLoader::CreateFeatures(TJQBaseView& view, TAddrTableRec& table) {
    const Lookup lookup(view.DataBase());
    for (TCityRec& city : table.Cities)
        lookup.Resolve(city);
}

void TFeatureLoader::LoadFeatures(TJQBaseView& view, TAddrTableRec& table, bool renew) {
    const auto buildings = view.DataBase().CreateQuery(EDBQuery::dbqMapBuilding);
    for (TNumberRec* number : table.Addresses) {
        if (number->FeaId != kUnresolved && !renew)
            continue;
        Tell(buildings, &IQuery::AddCriterion, L"city", number->Owner->Owner->Name);
        Tell(buildings, &IQuery::AddCriterion, L"street", number->Owner->Name);
        Tell(buildings, &IQuery::AddCriterion, L"number", number->Name);
        Tell(buildings, &IQuery::Execute);
        if (const auto row = Ask(buildings, &IQuery::Fetch); row && StandsAt(row, *number))
            number->FeaId = Ask(row, &IDataRow::get_Index);
    }
}

} // namespace LumoLan
