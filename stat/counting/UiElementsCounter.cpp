#include "stat/counting/UiElementsCounter.h"

#include "api/idl/Commands.h"
#include "api/util/ApiCall.h"
#include "stat/counting/RecordAdders.h"
#include "stat/files/Quietly.h"
#include "stat/files/collectors/StatCollectorFactoryBase.h"

namespace ExtStat {

UiElementsCounterEx::UiElementsCounterEx(BaseViewThreadContext& context)
    : m_table(GetCityTable(context, FormatType::UICounters)) {}

void UiElementsCounterEx::Count(const std::wstring& id) {
    if (!m_table || (id == L"Vesk.SearchTab" && !std::exchange(m_searchTabSkipped, true)))
        return;
    Stat::Quietly([&] { m_table->AddRecord({{L"ui_elem_id", id}, {L"use_count", 1}}); });
}

void UiElementsCounterEx::CountCommand(IUnknown* command) {
    // A wrapper leads to the command that it passes for.
    const auto action = QueryAs<VeskCore::ICommandAction>(command);
    const auto* countable = dynamic_cast<const IUiStatisticsCountable*>(action.Get());
    if (countable && !countable->GetStatisticsId().empty())
        Count(*countable);
}

} // namespace ExtStat
