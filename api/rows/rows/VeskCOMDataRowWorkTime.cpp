#include "api/rows/rows/VeskCOMDataRowWorkTime.h"

#include "api/rows/RowTypes.h"
#include "app/view/BaseQueryCache.h"
#include "app/view/BaseViewThreadContext.h"
#include "data/tables/organisations/WorkTimeWeek.h"

namespace {

std::shared_ptr<const WorkTimeWeek> ReadWeek(BaseViewThreadContext& context, std::uint32_t index) try {
    auto* schedules = context.GetQueryCache().wrk_time_query();
    const wchar_t* text = schedules ? schedules->schedule(index) : nullptr;
    return text && *text ? WorkTimeWeek::Parse(text) : nullptr;
} catch (const std::exception&) {
    return nullptr;
}

} // namespace

VeskCOMDataRowWorkTime::VeskCOMDataRowWorkTime(BaseViewThreadContext& context, std::uint32_t index)
    : m_week(ReadWeek(context, index)) {
    Init(context, RowType::kWorkTime, index);
}
