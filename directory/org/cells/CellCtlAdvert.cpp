#include "directory/org/cells/CellCtlAdvert.h"

#include "api/rows/discounts/ActiveOrgDiscounts.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/Utf8.h"
#include "directory/DirectorySearches.h"
#include "directory/org/OrgLinks.h"
#include "directory/org/cards/CardFilling.h"
#include "directory/org/cards/OrgCardHtmlGenerator.h"
#include "strings/OrganisationText.h"
#include "strings/SearchFieldText.h"

using CellCtlAdvert = DirectoryOrg::CellCtlAdvert;

namespace {

constexpr std::uint32_t kMostAdverts = 3;

VeskData::tbl_rub3_advertisement::i_query_by_rub* GetAdverts(const DirectoryOrg& directory) {
    return directory.GetCity().GetQueryCache().rub3_advertisement_query_by_rub();
}

} // namespace

CellControllers CellCtlAdvert::MakeForRubric(DirectoryOrg& directory, std::uint32_t rubric) {
    auto* adverts = GetAdverts(directory);
    if (!adverts)
        return {};

    CellControllers cells;
    const auto [first, count] = adverts->rows_of(rubric);
    for (std::uint32_t i = 0; i < std::min(count, kMostAdverts); ++i)
        cells.push_back(MakeObject<CellCtlAdvert>(directory, first + i));
    return cells;
}

CellCtlAdvert::CellCtlAdvert(DirectoryOrg& directory, std::uint32_t advert)
    : m_directory(&directory), m_advert(advert) {
    SetImages(directory.GetImages());
}

void CellCtlAdvert::BuildContent() {
    DirectoryOrg& directory = *m_directory.Get();
    auto& adverts = *GetAdverts(directory);
    const CardAdvertData advert{WideToUtf8(HtmlEscape(adverts.caption(m_advert))),
                                WideToUtf8(HtmlEscape(adverts.text(m_advert))),
                                MakeWarningHtml(directory.GetCity(), adverts.warning(m_advert))};
    SetContent(WithCardStyles(directory, directory.GetCardGenerator().RenderAdvert(advert, OrgTemplates::kAdvert)));
}

HRESULT CellCtlAdvert::OnLink(BSTR link) {
    if (BstrView(link) != OrgLink::kAdvertiser)
        return S_FALSE;
    return ApiCall([&] { ShowAdvertiser(); });
}

void CellCtlAdvert::ShowAdvertiser() {
    const std::uint32_t org = GetAdverts(*m_directory.Get())->org(m_advert);
    const std::wstring nameHtml = QueryOrgCardScan(m_directory->GetCity(), org);
    DirectorySearches(m_directory->GetContext())
        .ShowOrgInDirectory(org, StringResourceWithName(SearchFieldText::kOrganisationCaption, HtmlUnescape(nameHtml)),
                            StringResourceWithName(OrganisationText::kShowAdvertiser, nameHtml));
}
