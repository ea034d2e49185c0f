#pragma once

#include "api/rows/OrgRows.h"
#include "api/rows/rows/VeskCOMDataRow.h"

class VeskCOMDatabase;

/// One schedule, which all the branches that keep it share. It has no values.
class VeskCOMDataRowWorkTime final : public Object<VeskCOMDataRowWithContext, IVeskCOMDataRowWorkTimeInternal> {
public:
    /// Never fails for a schedule that cannot be read.
    VeskCOMDataRowWorkTime(VeskCOMDatabase& database, std::uint32_t index);

    const std::shared_ptr<const WorkTimeWeek>& GetWeek() const override { return m_week; }

private:
    bool LoadValue(const std::wstring&) override { return false; }

    const std::shared_ptr<const WorkTimeWeek> m_week;
};
