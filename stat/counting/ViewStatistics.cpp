#include "app/view/BaseViewThreadContext.h"
#include "stat/counting/BaseStatCollector.h"
#include "stat/counting/StatCollectorFactory.h"
#include "stat/counting/UiElementsCounter.h"

BaseStatCollector& BaseViewThreadContext::GetStatCollector() {
    if (!m_statCollector)
        m_statCollector = std::make_shared<BaseStatCollector>(*m_city);
    return *m_statCollector;
}

ExtStat::StatCollectorFactory& BaseViewThreadContext::GetStatCollectorFactory() {
    if (!m_statCollectorFactory)
        m_statCollectorFactory = std::make_shared<ExtStat::StatCollectorFactory>(GetMessageLoopImitation());
    return *m_statCollectorFactory;
}

ExtStat::UiElementsCounterEx& BaseViewThreadContext::GetUiElementsCounter() {
    if (!m_uiElementsCounter)
        m_uiElementsCounter = std::make_shared<ExtStat::UiElementsCounterEx>(*this);
    return *m_uiElementsCounter;
}

void BaseViewThreadContext::CloseStatistics() {
    m_statCollector.reset();
    m_statCollectorFactory.reset();
}
