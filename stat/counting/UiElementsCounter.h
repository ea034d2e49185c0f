#pragma once

#include "stat/files/IUiStatisticsCountable.h"

#include <memory>

class BaseViewThreadContext;
struct IUnknown;

namespace ExtStat {

class StatTable;

/// Counts the uses of a view's commands, tabs and windows. It never throws. An id never holds what the user has typed.
class UiElementsCounterEx {
public:
    explicit UiElementsCounterEx(BaseViewThreadContext& context);

    /// The search tab's first use is left out: every view starts with it.
    void Count(const std::wstring& id);
    void Count(const IUiStatisticsCountable& element) { Count(element.GetStatisticsId()); }

    /// Only the program's own commands count, and of those only the ones with a tag.
    void CountCommand(IUnknown* command);

private:
    /// Null when nothing is counted.
    std::shared_ptr<StatTable> m_table;
    bool m_searchTabSkipped = false;
};

} // namespace ExtStat
