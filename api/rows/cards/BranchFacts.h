#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

class BaseQueryCache;
class WorkTimeWeek;

// What a branch's row and the user's filters both read from the tables, so that they always agree.

/// None when the city lacks the tables.
std::vector<std::wstring> ReadPaymentCodes(BaseQueryCache& queries, std::uint32_t branch);

/// Of a row of tbl_wrk_time; null when it is missing, empty or damaged.
std::shared_ptr<const WorkTimeWeek> ReadWeek(BaseQueryCache& queries, std::uint32_t schedule);
