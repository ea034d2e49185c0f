#include "plugins/lan/search/TSearcher.h"

#include "platform/text/LetterCase.h"

#include <algorithm>

using namespace VeskCore;
using Platform::ContainsInAnyCase;
using Platform::EqualInAnyCase;

namespace LumoLan {
namespace {

/// Nothing where the search asks for nothing.
struct Wanted {
    std::optional<std::wstring> title;
    std::optional<DWORD> building;
    std::optional<std::wstring> city;
    std::optional<std::wstring> street;
    std::optional<std::wstring> number;
    std::optional<std::wstring> address; ///< Of a site or for mail.
    std::optional<std::wstring> phone;
    ComPtr<ISpatialFilter> area;

    bool HasPlace() const { return building || city || street || number; }
    bool HasAny() const { return title || HasPlace() || address || phone || area; }
};

ComPtr<ISpatialFilter> AreaOf(const Variant& value) {
    const bool isObject = value.vt == VT_UNKNOWN || value.vt == VT_DISPATCH;
    return isObject ? QueryAs<ISpatialFilter>(value.punkVal) : nullptr;
}

void ReadCriterion(Wanted& wanted, std::wstring_view name, const Variant& value) {
    constexpr std::pair<std::wstring_view, std::optional<std::wstring> Wanted::*> kTexts[] = {
        {L"vesk_name", &Wanted::title},
        {L"vesk_addr:city_name", &Wanted::city},
        {L"vesk_addr:street:name", &Wanted::street},
        {L"vesk_addr:building_name", &Wanted::number},
        {L"vesk_eaddr", &Wanted::address},
        {L"vesk_phone", &Wanted::phone},
    };
    if (name == L"vesk_addr:mapidx")
        wanted.building = static_cast<DWORD>(value.As(VT_I4).lVal);
    if (name == L"vesk_spatial")
        wanted.area = AreaOf(value);
    for (const auto& [known, text] : kTexts) {
        if (name == known)
            wanted.*text = value.AsText();
    }
}

std::wstring StripPhoneSeparators(std::wstring number) {
    std::erase_if(number, [](wchar_t letter) { return letter == L'-' || letter == L' ' || letter == L'/'; });
    return number;
}

Wanted ReadCriteria(ICriteriaSet* criteria) {
    Wanted wanted;
    if (Ask(criteria, &ICriteriaSet::get_Exists, L"vesk_rub:name") ||
        Ask(criteria, &ICriteriaSet::get_Exists, L"vesk_rub:idx"))
        return wanted;
    const LONG count = Ask(criteria, &ICriteriaSet::get_Count);
    for (LONG i = 0; i < count; ++i) {
        const std::wstring name = Ask(criteria, &ICriteriaSet::get_CriterionName, i);
        ReadCriterion(wanted, name, Ask(criteria, &ICriteriaSet::get_Criterion, name));
    }
    if (wanted.phone)
        wanted.phone = StripPhoneSeparators(*std::move(wanted.phone));
    return wanted;
}

bool HasPhone(const TBranchRec& office, const std::wstring& sought) {
    return std::ranges::any_of(office.Phones, [&](const TPhoneRec& phone) {
        return ContainsInAnyCase(StripPhoneSeparators(phone.Number), sought);
    });
}

bool IsAt(const TNumberRec& house, const Wanted& wanted) {
    if (wanted.building)
        return house.FeaId == *wanted.building;
    const auto fits = [](const std::optional<std::wstring>& sought, const std::wstring& name) {
        return !sought || EqualInAnyCase(*sought, name);
    };
    const TStreetRec& street = *house.Owner;
    return fits(wanted.city, street.Owner->Name) && fits(wanted.street, street.Name) && fits(wanted.number, house.Name);
}

/// False for a building that the program can't give.
bool IsWithin(const TNumberRec& house, ISpatialFilter* area, const ComPtr<ITable>& buildings) try {
    const auto building = Ask(buildings, &ITable::GetRecord, static_cast<LONG>(house.FeaId)).As<IFeature>();
    return building && Ask(area, &ISpatialFilter::Check, Ask(building, &IFeature::get_CenterPoint));
} catch (const _com_error&) {
    return false;
}

bool Matches(const TCardRec& card, const TAddrTableRec& table, const Wanted& wanted, const ComPtr<ITable>& buildings) {
    const auto hasOffice = [&](auto&& fits) { return std::ranges::any_of(card.Branches, fits); };
    const auto hasOfficeAt = [&](auto&& fits) {
        return hasOffice([&](const TBranchRec& office) {
            const TNumberRec* house = table.Find(office.Address);
            return house && fits(*house);
        });
    };

    if (wanted.title && !ContainsInAnyCase(card.Title, *wanted.title) && *wanted.title != card.VeskOrgName)
        return false;
    if (wanted.HasPlace() && !hasOfficeAt([&](const TNumberRec& house) { return IsAt(house, wanted); }))
        return false;
    if (wanted.address && !hasOffice([&](const TBranchRec& office) {
            return ContainsInAnyCase(office.EMail, *wanted.address) ||
                   ContainsInAnyCase(office.Website, *wanted.address);
        }))
        return false;
    if (wanted.phone && !hasOffice([&](const TBranchRec& office) { return HasPhone(office, *wanted.phone); }))
        return false;
    return !wanted.area ||
           hasOfficeAt([&](const TNumberRec& house) { return IsWithin(house, wanted.area.Get(), buildings); });
}

} // namespace

std::size_t TSearcher::Search(ICriteriaSet* criteria) {
    m_cards.clear();
    const Wanted wanted = ReadCriteria(criteria);
    if (!wanted.HasAny())
        return 0;
    const ComPtr<ITable> buildings = wanted.area ? m_base.GetTable(EDBTable::dbtMapBuilding) : nullptr;
    for (TCardRec& card : m_lans.Cards) {
        if (Matches(card, m_lans.Addresses, wanted, buildings))
            m_cards.push_back(&card);
    }
    return m_cards.size();
}

} // namespace LumoLan
