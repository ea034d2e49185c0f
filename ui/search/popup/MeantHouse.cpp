#include "ui/search/popup/MeantHouse.h"

#include "city/search/UniSearchClientCustomized.h"
#include "ui/search/items/UniSearchItems.h"
#include "ui/search/popup/StreetHouses.h"
#include "ui/search/popup/TypedHouse.h"

namespace {

std::wstring NumberIn(const std::wstring& title) {
    constexpr std::wstring_view kBeforeNumber = L", ";
    const std::size_t comma = title.rfind(kBeforeNumber);
    return comma == std::wstring::npos ? title : title.substr(comma + kBeforeNumber.size());
}

std::uint32_t RowIdOf(const PopupCtrlItemPtr& row) {
    const auto* item = dynamic_cast<const UniSearchItemBase*>(row.get());
    return item ? item->GetRowId() : 0;
}

} // namespace

MeantHouse::MeantHouse(std::shared_ptr<UniSearchClientCustomized> client, RowMaker makeRows, std::wstring text,
                       PopupCtrlItems rows)
    : m_client(std::move(client)), m_makeRows(std::move(makeRows)), m_text(std::move(text)), m_rows(std::move(rows)) {}

int MeantHouse::FindRow() {
    if (m_rows.empty() || !AsHouse(m_rows.front()))
        return 0;

    int meant = -1;
    for (int index = 0, best = 0; index < std::ssize(m_rows); ++index) {
        const UniSearchItemBase* house = AsHouse(m_rows[index]);
        const int rating = house ? Rate(*house) : 0;
        if (rating > best)
            meant = index;
        best = std::max(best, rating);
    }
    return meant;
}

PopupCtrlItemPtr MeantHouse::FindStreet() {
    const UniSearchItemBase* house = m_rows.empty() ? nullptr : AsHouse(m_rows.front());
    PopupCtrlItems streets = GetNamedStreets();
    if (house && house->GetAliasText().empty() && IsOnNamedStreet(*house)) {
        UniSearchContext& context = *m_client->GetContext();
        streets = m_makeRows([&] { return ListStreet(context, FindStreetOfHouse(context, house->GetRowId())); });
    }
    return streets.empty() ? nullptr : streets.front();
}

const UniSearchItemBase* MeantHouse::AsHouse(const PopupCtrlItemPtr& row) const {
    const auto* item = dynamic_cast<const UniSearchItemBase*>(row.get());
    return item && item->GetTable() == m_client->GetContext()->GetTable(MakeResultKindKey("address_elem")) ? item
                                                                                                           : nullptr;
}

/// How well the text names the house. One that was found by a name of its own needs no number.
int MeantHouse::Rate(const UniSearchItemBase& house) {
    const std::wstring title = house.GetText();
    if (const std::wstring alias = house.GetAliasText(); !alias.empty())
        return HasNumberBeyond(m_text, alias + L' ' + title) ? 0 : 2;

    const int rating = RateHouseNumber(m_text, NumberIn(title));
    return rating > 0 && IsOnNamedStreet(house) ? rating : 0;
}

/// "Садовая 5" is not on "2-я Садовая", if there is a "Садовая".
bool MeantHouse::IsOnNamedStreet(const UniSearchItemBase& house) {
    const PopupCtrlItems& streets = GetNamedStreets();
    const std::uint32_t street = FindStreetOfHouse(*m_client->GetContext(), house.GetRowId());
    return streets.empty() || std::ranges::find(streets, street, RowIdOf) != streets.end();
}

const PopupCtrlItems& MeantHouse::GetNamedStreets() {
    if (!m_namedStreets)
        m_namedStreets = m_makeRows([this] { return FindStreetsBesideNumber(*m_client, m_text); });
    return *m_namedStreets;
}
