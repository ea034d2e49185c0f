#include "api/rows/rows/CardScans.h"

#include "api/rows/discounts/ActiveOrgDiscounts.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/Exceptions.h"
#include "core/text/Escaping.h"
#include "data/tables/places/address_lookup.h"

using namespace VeskData;

tbl_org::i_query_cardscan& SeekOrgCardScan(City& city, std::uint32_t org) {
    auto& scan = *city.GetQueryCache().org_query_cardscan();
    if (!scan.go_to(org))
        throw Tesvil::exception("can't execute org query");
    return scan;
}

tbl_fil::i_query_cardscan& SeekFilCardScan(City& city, std::uint32_t branch) {
    auto& scan = *city.GetQueryCache().fil_query_cardscan();
    if (!scan.go_to(branch))
        throw Tesvil::exception("can't execute fil query");
    return scan;
}

std::wstring FormatAddressList(std::span<const address_record> addresses) {
    return join_address_texts(addresses, L"&nbsp;/ ");
}

std::wstring WarningHtml(City& city, std::uint32_t warning) {
    return HtmlEscape(Discounts::GetWarningText(city, warning));
}

std::wstring OptionalTextHtml(const wchar_t* text) {
    return text ? HtmlEscape(text) : L"";
}
