#include "api/rows/rows/VeskCOMDataRowWorkTime.h"

#include "api/rows/cards/BranchFacts.h"
#include "app/view/BaseViewThreadContext.h"
#include "city/City.h"

VeskCOMDataRowWorkTime::VeskCOMDataRowWorkTime(BaseViewThreadContext& context, std::uint32_t index)
    : m_week(ReadWeek(context.GetCity().GetQueryCache(), index)) {
    Init(context, L"vesk_wrk_time", index);
}
