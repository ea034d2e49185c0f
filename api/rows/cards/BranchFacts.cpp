#include "api/rows/cards/BranchFacts.h"

#include "city/BaseQueryCache.h"
#include "data/tables/organisations/WorkTimeWeek.h"

std::vector<std::wstring> ReadPaymentCodes(BaseQueryCache& queries, std::uint32_t branch) {
    auto* types = queries.payment_type_query();
    auto* payments = queries.fil_payment_query_cardscan();

    std::vector<std::wstring> codes;
    for (bool found = types && payments && payments->find(branch); found; found = payments->next()) {
        if (types->go_to(payments->payment()))
            codes.emplace_back(types->code());
    }
    return codes;
}

std::shared_ptr<const WorkTimeWeek> ReadWeek(BaseQueryCache& queries, std::uint32_t schedule) try {
    auto* schedules = queries.wrk_time_query();
    const wchar_t* text = schedules ? schedules->schedule(schedule) : nullptr;
    return text && *text ? WorkTimeWeek::Parse(text) : nullptr;
} catch (const std::exception&) {
    return nullptr;
}
