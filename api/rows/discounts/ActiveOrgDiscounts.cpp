#include "api/rows/discounts/ActiveOrgDiscounts.h"

#include "api/rows/rows/CardScans.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/Dates.h"
#include "core/text/Escaping.h"
#include "core/text/Utf8.h"
#include "data/file/vesk_data_file.h"
#include "platform/sync/WallClock.h"

#include <boost/date_time/gregorian/gregorian_types.hpp>

#include <algorithm>

using namespace VeskData;

namespace Discounts {

namespace {

using Row = tbl_ad_discounts::discountdata;

constexpr std::int64_t kSecondsPerDay = 24 * 60 * 60;

std::wstring DateText(std::int64_t unixSeconds) {
    using namespace boost::gregorian;
    return unixSeconds > 0 ? FormatDateRu(date(1970, 1, 1) + days(unixSeconds / kSecondsPerDay), false) + L" г." : L"";
}

/// The rows that an index, which may be missing, lists under the key, without those that have ended by that time.
std::vector<std::uint32_t> FindCurrent(BaseQueryCache& queries, srv_idx_impl::cursor* index, std::uint32_t key,
                                       std::int64_t now) {
    std::vector<std::uint32_t> current;
    auto* discounts = index && index->seek(key) ? queries.ad_discounts_query() : nullptr;
    for (bool listed = discounts != nullptr; listed; listed = index->next()) {
        if (!discounts->go_to(index->value))
            continue;
        const std::int64_t end = discounts->end_time();
        if (end == 0 || now < end)
            current.push_back(index->value);
    }
    return current;
}

std::vector<std::uint32_t> FindCurrentOfOrg(BaseQueryCache& queries, std::uint32_t org, std::int64_t now) {
    return FindCurrent(queries, queries.org_to_discounts_cursor(), org, now);
}

std::vector<std::uint32_t> FindCurrentOfBranch(BaseQueryCache& queries, std::uint32_t branch, std::int64_t now) {
    return FindCurrent(queries, queries.fil_to_discounts_cursor(), branch, now);
}

DiscountInfo MakeDiscountInfo(City& city, const Row& row, const std::wstring& orgName, std::uint32_t branch) {
    return {.id = row.row,
            .Header = row.header,
            .Address = QueryFilCardScan(city, branch),
            .OrgName = orgName,
            .Description = row.description,
            .BeginTime = DateText(row.begin_time),
            .EndTime = DateText(row.end_time),
            .Warning = GetWarningText(city, row.warning),
            .picture = row.pict};
}

ActiveOrgDiscounts::List MakeList(City& city, const std::vector<std::uint32_t>& ids, const std::wstring& orgName,
                                  std::uint32_t branch) {
    auto* discounts = city.GetQueryCache().ad_discounts_query();
    ActiveOrgDiscounts::List list;
    for (const std::uint32_t id : ids)
        if (discounts->go_to(id))
            list.push_back(MakeDiscountInfo(city, discounts->record(), orgName, branch));
    return list;
}

std::optional<std::uint32_t> OnlyOneOf(const ActiveOrgDiscounts::List& list) {
    return list.size() == 1 ? std::optional(list.front().id) : std::nullopt;
}

} // namespace

ActiveOrgDiscounts::ActiveOrgDiscounts(City& city, std::uint32_t org) {
    BaseQueryCache& queries = city.GetQueryCache();
    const std::int64_t now = GetWallClockSeconds();
    const std::wstring orgName = QueryOrgCardScan(city, org);
    m_orgDiscounts = MakeList(city, FindCurrentOfOrg(queries, org, now), orgName, 0);

    const row_range branches = queries.fil_org_query()->rows_of(org);
    for (std::uint32_t branch = branches.first; branch != branches.first + branches.count; ++branch)
        if (const auto ids = FindCurrentOfBranch(queries, branch, now); !ids.empty())
            m_filDiscounts[branch] = MakeList(city, ids, orgName, branch);
}

std::size_t ActiveOrgDiscounts::Count() const {
    std::size_t count = m_orgDiscounts.size();
    for (const auto& [branch, list] : m_filDiscounts)
        count += list.size();
    return count;
}

std::optional<std::uint32_t> ActiveOrgDiscounts::GetSingleDiscount() const {
    if (Count() != 1)
        return std::nullopt;
    return OnlyOneOf(m_filDiscounts.empty() ? m_orgDiscounts : m_filDiscounts.begin()->second);
}

std::optional<std::uint32_t> ActiveOrgDiscounts::GetSingleFilDiscount(std::uint32_t branch) const {
    const auto found = m_filDiscounts.find(branch);
    return found == m_filDiscounts.end() ? std::nullopt : OnlyOneOf(found->second);
}

std::uint32_t ActiveOrgDiscounts::FindFilialOfDiscount(std::uint32_t id) const {
    for (const auto& [branch, list] : m_filDiscounts)
        if (std::ranges::find(list, id, &DiscountInfo::id) != list.end())
            return branch;
    return 0;
}

bool LoadFullDiscountData(City& city, std::uint32_t id, std::uint32_t org, std::uint32_t branch,
                          FullDiscountData& data) {
    auto* discounts = city.GetQueryCache().ad_discounts_query();
    if (!discounts || !discounts->go_to(id))
        return false;

    static_cast<DiscountInfo&>(data) = MakeDiscountInfo(city, discounts->record(), QueryOrgCardScan(city, org), branch);
    data.Conditions = discounts->conditions();
    data.Promocode = discounts->promocode();
    data.Link = discounts->web_coupon_href();
    data.LinkAlias = discounts->web_coupon_alias().empty() ? data.Link : discounts->web_coupon_alias();
    data.CommentVelm = Utf8ToWide(city.GetDataFile().get_options().ddgc);
    return true;
}

bool OrgHasCurrentDiscount(City& city, std::uint32_t org) {
    return !FindCurrentOfOrg(city.GetQueryCache(), org, GetWallClockSeconds()).empty();
}

bool FilHasCurrentDiscount(City& city, std::uint32_t branch) {
    return !FindCurrentOfBranch(city.GetQueryCache(), branch, GetWallClockSeconds()).empty();
}

std::wstring GetWarningText(City& city, std::uint32_t warning) {
    auto* warnings = warning ? city.GetQueryCache().ad_warnings_query() : nullptr;
    return warnings && warnings->go_to(warning) ? warnings->warning() : L"";
}

} // namespace Discounts

std::wstring QueryOrgCardScan(City& city, std::uint32_t org) {
    return org ? HtmlEscape(SeekOrgCardScan(city, org).name()) : L"";
}

std::wstring QueryFilCardScan(City& city, std::uint32_t branch) {
    return branch ? FormatAddressList(SeekFilCardScan(city, branch).addresses()) : L"";
}
