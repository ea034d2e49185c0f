#include "directory/org/OrgLinks.h"

#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/cards/CardContent.h"
#include "api/rows/tables/VeskCOMTableRub.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/links/ContactLinks.h"
#include "core/links/OpenUrl.h"
#include "core/text/Escaping.h"
#include "core/text/FilledText.h"
#include "core/text/ParseUnsigned.h"
#include "directory/DirectorySearches.h"
#include "directory/org/DirectoryOrg.h"
#include "directory/org/OrgArticles.h"
#include "directory/org/cells/BranchCallouts.h"
#include "directory/org/discounts/DiscountsDialog.h"
#include "feedback/FeedbackRepository.h"
#include "map/ui/MapView.h"
#include "strings/OrganisationText.h"

std::wstring OrgLink::Make(std::wstring_view prefix, std::uint32_t number) {
    return std::wstring(prefix) + std::to_wstring(number);
}

namespace {

void OpenRubric(DirectoryOrg& directory, std::uint32_t rubric, bool fromStartTheme) {
    const auto row = directory.GetContext().GetCOMDatabase().GetRubTable().GetRub3(rubric);
    const std::wstring description =
        StringResourceWithName(OrganisationText::kShowRubric, XmlEscape(row->GetTrimmedName()));
    directory.GetContext().GetMapView().GetView().CloseCallouts();
    DirectorySearches(directory.GetContext()).ShowRubricInDirectory(rubric, description, fromStartTheme);
}

void ShowHouse(DirectoryOrg& directory, std::uint32_t mapObject) {
    directory.GetContext().GetMapView().SelectObjects(MapView::m_cstrLayNameHouse, mapObject, true);
}

void ShowBranchDiscounts(DirectoryOrg& directory, std::uint32_t branch) {
    City& city = directory.GetCity();
    ShowDiscountsDialog(city, city.GetQueryCache().fil_org_query()->key_of(branch), branch);
}

void OpenArticle(DirectoryOrg& directory, std::uint32_t org) {
    ShowOrgAdArticle(directory.GetCity(), *directory.GetContext().GetHelp(), org);
}

void OpenDiscountArticle(DirectoryOrg& directory, std::uint32_t org) {
    ShowOrgDiscountArticle(directory.GetCity(), *directory.GetContext().GetHelp(), org);
}

void CorrectCard(DirectoryOrg& directory, std::uint32_t org) {
    if (Feedback::FeedbackRepository* feedback = directory.GetContext().GetFeedbackRepository())
        feedback->OpenCardFeedback(org);
}

template <class Argument>
struct LinkRule {
    std::wstring_view prefix;
    void (*follow)(DirectoryOrg& directory, Argument argument);
};

using Row = std::uint32_t;
using Text = const std::wstring&;

constexpr LinkRule<Row> kLinksWithNumber[] = {
    {CardLink::kRubric, [](DirectoryOrg& directory, Row rubric) { OpenRubric(directory, rubric, false); }},
    {OrgLink::kThemeRubric, [](DirectoryOrg& directory, Row rubric) { OpenRubric(directory, rubric, true); }},
    {OrgLink::kFoundRubric, [](DirectoryOrg& directory, Row rubric) { OpenRubric(directory, rubric, false); }},
    {OrgLink::kHouse, ShowHouse},
    {OrgLink::kBranchCallout, [](DirectoryOrg& directory, Row branch) { directory.GetBranchCallouts().Show(branch); }},
    {OrgLink::kArticle, OpenArticle},
    {OrgLink::kDiscountArticle, OpenDiscountArticle},
    {OrgLink::kDiscounts, [](DirectoryOrg& directory, Row org) { ShowDiscountsDialog(directory.GetCity(), org, 0); }},
    {OrgLink::kBranchDiscounts, ShowBranchDiscounts},
    {OrgLink::kFeedback, CorrectCard},
};

constexpr LinkRule<Text> kLinksWithText[] = {
    {CardLink::kWeb, [](DirectoryOrg&, Text address) { OpenUrl(address); }},
    {CardLink::kMail, [](DirectoryOrg&, Text address) { OpenMailAddress(address); }},
    {CardLink::kSkype, [](DirectoryOrg&, Text name) { OpenSkype(name); }},
    {CardLink::kIcq, [](DirectoryOrg&, Text number) { OpenIcqContact(number); }},
    {CardLink::kJabber, [](DirectoryOrg&, Text address) { OpenJabber(address); }},
    {OrgLink::kCall, [](DirectoryOrg&, Text number) { OpenCallTo(number); }},
};

} // namespace

bool DirectoryOrg::HandleLink(std::wstring_view link) {
    // A dialog that the link opens may close the view.
    const ComPtr<DirectoryOrg> self(this);

    for (const auto& [prefix, follow] : kLinksWithNumber) {
        if (const Row number = NumberOfLink(link, prefix)) {
            follow(*this, number);
            return true;
        }
    }
    for (const auto& [prefix, follow] : kLinksWithText) {
        if (link.starts_with(prefix)) {
            follow(*this, std::wstring(link.substr(prefix.size())));
            return true;
        }
    }
    return false;
}
