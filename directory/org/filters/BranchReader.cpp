#include "directory/org/filters/BranchReader.h"

#include "api/rows/cards/BranchFacts.h"
#include "api/rows/discounts/ActiveOrgDiscounts.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "directory/org/FoundOrg.h"

namespace UserFilters {

BranchReader::BranchReader(City& city) : m_city(city), m_queries(city.GetQueryCache()) {}

std::vector<Branch> BranchReader::Read(const FoundOrg& card) {
    const bool orgHasDiscount = card.record.has_discount || Discounts::OrgHasCurrentDiscount(m_city, card.record.org);

    std::vector<Branch> branches;
    for (const VeskData::fil_list_item& item : card.record.fils) {
        branches.push_back({.paymentCodes = ReadPaymentCodes(m_queries, item.fil),
                            .workTime = ReadWorkTime(item.fil),
                            .hasWebSite = HasWebSite(item.fil),
                            .hasDiscount = orgHasDiscount || Discounts::FilHasCurrentDiscount(m_city, item.fil)});
    }
    return branches;
}

std::vector<Branch> BranchReader::ListSchedules() const {
    std::vector<Branch> branches;
    for (const auto& [schedule, week] : m_weeks)
        branches.push_back({.workTime = week});
    return branches;
}

std::shared_ptr<const WorkTimeWeek> BranchReader::ReadWorkTime(std::uint32_t branch) {
    auto* branches = m_queries.fil_query_cardscan();
    const std::uint32_t schedule = branches->go_to(branch) ? branches->wrk_time() : 0;

    const auto [week, isNew] = m_weeks.try_emplace(schedule);
    if (isNew)
        week->second = ReadWeek(m_queries, schedule);
    return week->second;
}

bool BranchReader::HasWebSite(std::uint32_t branch) {
    auto* contacts = m_queries.contact_query();
    for (bool found = contacts->find(branch); found; found = contacts->next()) {
        if (contacts->type() == VeskData::tbl_fil_contact::contact_web && *contacts->eaddr() != L'\0')
            return true;
    }
    return false;
}

} // namespace UserFilters
