#include "directory/org/cards/CardFilling.h"

#include "api/idl/Database.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/cards/ContactLines.h"
#include "api/rows/cards/VeskRubricList.h"
#include "api/rows/cards/WorkTimeBlock.h"
#include "api/rows/discounts/ActiveOrgDiscounts.h"
#include "api/rows/tables/VeskCOMTableRub.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/Escaping.h"
#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"
#include "directory/org/FoundOrg.h"
#include "directory/org/OrgLinks.h"
#include "directory/org/cards/OrgCardHtmlGenerator.h"
#include "directory/org/cards/OrgImages.h"

#include <sstream>

using namespace VeskCore;

namespace {

using Record = VeskData::org_list_item;

constexpr CardContent kScreen = CellAdditionalContentTypeViewHTML;
constexpr std::wstring_view kWorkTimeTablePrefix = L"vesk_wtb:";

std::string Flag(bool on) {
    return on ? "1" : "0";
}

std::string MakeLink(std::wstring_view prefix, std::uint32_t number) {
    return WideToUtf8(OrgLink::Make(prefix, number));
}

std::string MakeDiscountLink(IVeskCOMDataRowOrgInternal& org) {
    if (org.HasAnyCurrentDiscount())
        return MakeLink(OrgLink::kDiscounts, org.GetIndex());
    return org.HasDiscountArticle() ? MakeLink(OrgLink::kDiscountArticle, org.GetIndex()) : std::string();
}

std::vector<CardRubricData> MakeRubricItems(const VeskRubricList& rubrics) {
    std::vector<CardRubricData> items;
    for (const VeskRubricList::LinkEntry& entry : rubrics.GetLinkEntries())
        items.push_back({entry.nameHtml, entry.link});
    return items;
}

CardContactGroupData MakeContactGroup(const VeskContactGroup& group) {
    CardContactGroupData data{HtmlEscape(group.title), {}};
    for (std::size_t position = 0; position < group.entries.size(); ++position) {
        std::wostringstream line;
        FormatFilialContactsHtml(group, position, line, kScreen);
        data.Contacts.emplace_back().Text = line.str();
    }
    return data;
}

CardPaymentData MakePayment(const DirectoryOrg::PaymentType& types, const std::wstring& code) {
    using PaymentType = DirectoryOrg::PaymentType;
    return {.Image = std::wstring(PaymentType::kImagePrefix) + HtmlEscape(code),
            .Name = HtmlEscape(types.GetDataManager()->GetName(code)),
            .TooltipImage = std::wstring(PaymentType::kTooltipImagePrefix) + HtmlEscape(code)};
}

std::wstring MakeWorkTime(IVeskCOMDataRowOrgFilInternal& branch, bool showWeek) {
    std::wostringstream block;
    const std::wstring tableId = OrgLink::Make(kWorkTimeTablePrefix, branch.GetIndex());
    WriteWorkTimeBlockForFilial(block, kScreen, branch, showWeek, {}, tableId);
    return block.str();
}

void AddPlace(CardFilData& card, IVeskCOMDataRowOrgFilInternal& branch) {
    card.Title = branch.GetTitle();
    card.Address = branch.GetAddressText();
    card.Office = branch.GetOffice();
    if (const auto building = branch.GetAddrFeature()) {
        card.MapRef = OrgLink::Make(OrgLink::kHouse, Ask(building.As<IDataRow>(), &IDataRow::get_Index));
        card.InfocardRef = OrgLink::Make(OrgLink::kBranchCallout, branch.GetIndex());
    }
}

void AddReviews(CardFilData& card, IVeskCOMDataRowOrgFilInternal& branch) {
    card.ShowDreskLink = branch.GetShowReviewLink();
    if (!card.ShowDreskLink)
        return;
    card.DreskReviewCount = static_cast<std::int32_t>(branch.GetReviewCount());
    card.DreskLink = WideToUtf8(std::wstring(CardLink::kWeb) + HtmlEscape(Utf8ToWide(branch.GetReviewLink())));
}

} // namespace

CardOrgData MakeCardHead(City& city, const FoundOrg& found, IVeskCOMDataRowOrgInternal& org, bool takesCorrections) {
    const Record& record = found.record;
    CardOrgData card;
    card.OrgId = static_cast<std::int32_t>(record.org);
    card.OrgName = WideToUtf8(org.GetNameHtml());
    card.Highlight = Flag(record.adv);
    card.HasComment = Flag(record.ad_kind == Record::ad_kind_comment);
    if (record.ad_kind == Record::ad_kind_article)
        card.ArticleRef = MakeLink(OrgLink::kArticle, record.org);
    card.ImgDiscountRef = card.TxtDiscountRef = MakeDiscountLink(org);
    if (takesCorrections)
        card.FeedbackRef = MakeLink(OrgLink::kFeedback, record.org);

    if (record.microcomment && *record.microcomment) {
        card.Microcomment = WideToUtf8(HtmlEscape(record.microcomment));
        card.MicrocommentWarning = MakeWarningHtml(city, record.microcomment_warning);
    }
    if (ReadBanner(city, record.banner)) {
        card.Banner = kBannerImageName;
        card.BannerWarning = MakeWarningHtml(city, record.banner_warning);
    }
    return card;
}

void AddCardDetails(CardOrgData& card, IVeskCOMDataRowOrgInternal& org) {
    card.AdComment = WideToUtf8(org.GetAdComment());
    card.AdCommentWarning = WideToUtf8(org.GetAdCommentWarning());

    std::wostringstream rubrics;
    org.GetRubricList().FormatRubricListInline(rubrics);
    card.Rubrics = WideToUtf8(rubrics.view());
    card.RubricItems = MakeRubricItems(org.GetRubricList());
    card.RubricsCount = std::to_string(card.RubricItems.size());
}

CardFilData MakeFilialCard(DirectoryOrg& directory, IVeskCOMDataRowOrgFilInternal& branch, bool showWeek) {
    CardFilData card;
    AddPlace(card, branch);
    card.AddrComment = branch.GetAdComment();
    card.WarningComment = branch.GetAdCommentWarning();
    card.Rubrics = MakeRubricItems(branch.GetRubricList());
    card.RubricsCount = std::to_wstring(card.Rubrics.size());
    if (branch.HasCurrentDiscount())
        card.DiscountRef = OrgLink::Make(OrgLink::kBranchDiscounts, branch.GetIndex());

    for (const VeskContactGroup& group : branch.GetContactList().GetGroups())
        card.ContactGroups.push_back(MakeContactGroup(group));
    card.WorkTime = MakeWorkTime(branch, showWeek);
    for (const std::wstring& code : branch.GetPaymentTypes())
        card.Payments.push_back(MakePayment(directory.GetPaymentType(), code));
    AddReviews(card, branch);
    return card;
}

std::wstring MakeRubricNameHtml(VeskCOMDatabase& database, std::uint32_t rubric) {
    if (database.GetCity().GetQueryCache().rub3_query_name()->get(rubric).empty())
        return {};
    return database.GetRubTable().GetRub3(rubric)->GetHtmlName();
}

std::uint32_t CountOrgsOfRubric(City& city, std::uint32_t rubric) {
    const auto* index = city.GetDataFile().get_tables().get<VeskData::idx_rub_to_org>();
    return index ? index->count(rubric) : 0;
}

std::string MakeWarningHtml(City& city, std::uint32_t warning) {
    return WideToUtf8(HtmlEscape(Discounts::GetWarningText(city, warning)));
}

std::wstring WithCardStyles(DirectoryOrg& directory, const std::wstring& html) {
    std::wstring page = L"<style>";
    page += Utf8ToWide(directory.GetCardGenerator().GetTemplateText(OrgTemplates::kStyles));
    page += L"</style>";
    return page + html;
}
