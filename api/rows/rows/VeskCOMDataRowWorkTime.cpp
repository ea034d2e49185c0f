#include "api/rows/rows/VeskCOMDataRowWorkTime.h"

#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/cards/BranchFacts.h"
#include "city/City.h"

VeskCOMDataRowWorkTime::VeskCOMDataRowWorkTime(VeskCOMDatabase& database, std::uint32_t index)
    : m_week(ReadWeek(database.GetCity().GetQueryCache(), index)) {
    Init(database, L"vesk_wrk_time", index);
}
