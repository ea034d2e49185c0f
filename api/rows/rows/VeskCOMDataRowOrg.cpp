#include "api/rows/rows/VeskCOMDataRowOrg.h"

#include "api/rows/RowTypes.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/cards/VeskRubricList.h"
#include "api/rows/discounts/ActiveOrgDiscounts.h"
#include "api/rows/rows/CardScans.h"
#include "api/rows/rows/VeskCOMDataRowOrgFil.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/Escaping.h"
#include "core/text/Markup.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"

#include <algorithm>

using namespace VeskData;

namespace {

constexpr std::wstring_view kBranchPrefix = L"fil_";

std::vector<std::uint32_t> AlwaysShownBranches(City& city, std::uint32_t org) {
    const auto* index = city.GetDataFile().get_tables().get<idx_org_to_alwaysshowfil>();
    const auto branches = index ? index->lookup(org) : nullptr;
    return branches ? *branches : std::vector<std::uint32_t>();
}

} // namespace

VeskCOMDataRowOrg::VeskCOMDataRowOrg(VeskCOMDatabase& database, std::uint32_t index) {
    Init(database, RowType::kOrg, index);
}

VeskCOMDataRowOrg::~VeskCOMDataRowOrg() = default;

void VeskCOMDataRowOrg::InitFromRecord(const org_list_item& record) {
    if (!m_summaryLoaded && record.name)
        SetSummary({record.id, record.name, record.ad_level != 0, record.has_discount});
    m_recordFlag = record.adv;
    // The organisation's own record tells only of a comment, which an article outranks.
    if (record.ad_kind != org_list_item::ad_kind_none)
        m_adKind = record.ad_kind;

    LoadBranches();
    for (const fil_list_item& hint : record.fils)
        if (VeskCOMDataRowOrgFil* branch = FindBranch(hint.fil))
            branch->ApplyHint(hint);
}

std::uint32_t VeskCOMDataRowOrg::GetStableId() {
    LoadSummary();
    return m_stableId;
}

const std::wstring& VeskCOMDataRowOrg::GetNameHtml() {
    LoadSummary();
    return m_nameHtml;
}

const VeskRubricList& VeskCOMDataRowOrg::GetRubricList() {
    if (!m_rubrics)
        m_rubrics = std::make_unique<VeskRubricList>(
            GetDatabase(), GetDatabase().GetCity().GetQueryCache().org_rub_query(), GetIndex());
    return *m_rubrics;
}

const std::wstring& VeskCOMDataRowOrg::GetAdComment() {
    LoadOrgRecord();
    return m_adComment;
}

const std::wstring& VeskCOMDataRowOrg::GetAdCommentWarning() {
    LoadOrgRecord();
    return m_adCommentWarning;
}

std::wstring VeskCOMDataRowOrg::GetAdCommentText() {
    return MarkupToPlain(HtmlToMarkup(GetAdComment()));
}

bool VeskCOMDataRowOrg::IsAdvertiser() {
    LoadSummary();
    return m_advertiser;
}

const std::wstring& VeskCOMDataRowOrg::GetBranchMicroComment(std::uint32_t rubric) {
    return EnsureBranchAdTexts(rubric).microComment;
}

const std::wstring& VeskCOMDataRowOrg::GetBranchMicroCommentWarning(std::uint32_t rubric) {
    return EnsureBranchAdTexts(rubric).microCommentWarning;
}

const std::wstring& VeskCOMDataRowOrg::GetBranchBannerWarning(std::uint32_t rubric) {
    return EnsureBranchAdTexts(rubric).bannerWarning;
}

std::size_t VeskCOMDataRowOrg::GetBranchCount() {
    LoadBranches();
    return m_branches.size();
}

VeskCOMDataRowOrg::Branch VeskCOMDataRowOrg::GetBranchAt(std::size_t position) {
    LoadBranches();
    return m_branches.at(position);
}

VeskCOMDataRowOrg::Branch VeskCOMDataRowOrg::GetBranchByIndex(std::uint32_t index) {
    LoadBranches();
    if (m_branches.empty())
        throw std::runtime_error("fils empty");

    VeskCOMDataRowOrgFil* branch = FindBranch(index);
    if (!branch)
        throw std::runtime_error("invalid fil index");
    return branch;
}

VeskCOMDataRowOrg::Branch VeskCOMDataRowOrg::FindDiscountBranchByBuilding(std::uint32_t building) {
    LoadBranches();
    for (const auto& branch : m_branches)
        if (building != 0 && branch->HasCurrentDiscount() && branch->GetBuildingId() == building)
            return branch;
    return nullptr;
}

bool VeskCOMDataRowOrg::HasDiscountArticle() {
    LoadSummary();
    return m_discountArticle;
}

bool VeskCOMDataRowOrg::HasCurrentDiscount() {
    LoadSummary();
    return m_currentDiscount;
}

bool VeskCOMDataRowOrg::HasBranchWithCurrentDiscount() {
    LoadBranches();
    return std::ranges::any_of(m_branches, [](const auto& branch) { return branch->HasCurrentDiscount(); });
}

bool VeskCOMDataRowOrg::HasAnyCurrentDiscount() {
    return HasCurrentDiscount() || HasBranchWithCurrentDiscount();
}

bool VeskCOMDataRowOrg::LoadValue(const std::wstring& name) {
    if (name == L"name" || name == L"stable_id") {
        LoadSummary();
    } else if (name.starts_with(kRubricPrefix)) {
        SetRowList(kRubricPrefix, GetRubricList().GetRubrics());
    } else if (name.starts_with(kBranchPrefix)) {
        LoadBranches();
        SetRowList(kBranchPrefix, m_branches);
    } else {
        return false;
    }
    return true;
}

void VeskCOMDataRowOrg::SetSummary(const Summary& summary) {
    m_stableId = summary.stableId;
    m_nameHtml = HtmlEscape(summary.name);
    m_advertiser = summary.advertiser;
    m_discountArticle = summary.discountArticle;
    SetValue(L"stable_id", IntValue(summary.stableId));
    SetValue(L"name", summary.name);

    m_currentDiscount = Discounts::OrgHasCurrentDiscount(GetDatabase().GetCity(), GetIndex());
    m_summaryLoaded = true;
}

void VeskCOMDataRowOrg::LoadSummary() {
    if (!m_summaryLoaded)
        LoadOrgRecord();
}

void VeskCOMDataRowOrg::LoadOrgRecord() {
    if (m_recordLoaded)
        return;

    auto& scan = SeekOrgCardScan(GetDatabase().GetCity(), GetIndex());
    if (!m_summaryLoaded)
        SetSummary({scan.id(), scan.name(), scan.ad_level() != 0, scan.has_discount()});

    if (*scan.ad_comment()) {
        m_adComment = MarkupToHtml(scan.ad_comment());
        m_adCommentWarning = WarningHtml(GetDatabase().GetCity(), scan.ad_comment_warning());
        if (m_adKind == org_list_item::ad_kind_none)
            m_adKind = org_list_item::ad_kind_comment;
    }
    m_recordLoaded = true;
}

void VeskCOMDataRowOrg::LoadBranches() {
    if (m_branchesLoaded)
        return;

    LoadSummary();
    VeskCOMDatabase& database = GetDatabase();
    const row_range rows = database.GetCity().GetQueryCache().fil_org_query()->rows_of(GetIndex());
    const std::vector<std::uint32_t> alwaysShown = AlwaysShownBranches(database.GetCity(), GetIndex());

    std::vector<ComPtr<VeskCOMDataRowOrgFil>> branches;
    for (std::uint32_t row = rows.first; row != rows.first + rows.count; ++row) {
        const bool isAlwaysShown = std::ranges::find(alwaysShown, row) != alwaysShown.end();
        const auto branch = MakeObject<VeskCOMDataRowOrgFil>(database, row, isAlwaysShown, this);
        branch->SetOrgDiscountArticle(m_discountArticle);
        branch->SetOrgCurrentDiscount(m_currentDiscount);
        branches.push_back(branch);
    }
    m_branches = std::move(branches);
    m_branchesLoaded = true;
}

VeskCOMDataRowOrgFil* VeskCOMDataRowOrg::FindBranch(std::uint32_t index) const {
    if (m_branches.empty() || index < m_branches.front()->GetIndex() || index > m_branches.back()->GetIndex())
        return nullptr;
    return m_branches[index - m_branches.front()->GetIndex()].Get();
}

const VeskCOMDataRowOrg::AdTexts& VeskCOMDataRowOrg::EnsureBranchAdTexts(std::uint32_t rubric) {
    if (const auto known = m_adTexts.find(rubric); known != m_adTexts.end())
        return known->second;
    return m_adTexts.emplace(rubric, ReadAdTexts(rubric)).first->second;
}

VeskCOMDataRowOrg::AdTexts VeskCOMDataRowOrg::ReadAdTexts(std::uint32_t rubric) const {
    VeskCOMDatabase& database = GetDatabase();
    const auto textsOf = [&](auto& query) {
        return AdTexts{OptionalTextHtml(query.ad_microcomment()),
                       WarningHtml(database.GetCity(), query.ad_microcomment_warning()),
                       WarningHtml(database.GetCity(), query.ad_banner_warning())};
    };

    if (rubric == 0)
        return textsOf(SeekOrgCardScan(database.GetCity(), GetIndex()));
    auto* inRubric = database.GetCity().GetQueryCache().adprop_query();
    return inRubric && inRubric->find(rubric) && inRubric->find_org(GetIndex()) ? textsOf(*inRubric) : AdTexts();
}
