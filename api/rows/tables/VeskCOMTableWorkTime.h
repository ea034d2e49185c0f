#pragma once

#include "api/rows/rows/VeskCOMDataRowWorkTime.h"
#include "api/rows/tables/LiveRows.h"

#include <limits>

class VeskCOMDatabase;
class VeskCOMTableWorkTime {
public:
    explicit VeskCOMTableWorkTime(VeskCOMDatabase& database) : m_database(database) {}

    /// From 1. The row of a number that the data lack has no week.
    ComPtr<VeskCOMDataRowWorkTime> GetWorkTime(std::uint32_t number) {
        return m_rows.Get(number, [&] { return MakeObject<VeskCOMDataRowWorkTime>(m_database, number); });
    }

private:
    VeskCOMDatabase& m_database;
    LiveRows<VeskCOMDataRowWorkTime> m_rows{std::numeric_limits<std::uint32_t>::max()};
};
