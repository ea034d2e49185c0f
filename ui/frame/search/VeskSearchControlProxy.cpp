#include "ui/frame/search/VeskSearchControlProxy.h"

#include "api/idl/Criteria.h"
#include "api/util/AskOrNothing.h"

using namespace VeskCore;

bool VeskSearchControlProxy::ClearEnabled() const {
    return AskOrNothing(m_control, &ISearchGroupControl::get_ClearEnabled);
}

void VeskSearchControlProxy::Clear() {
    if (m_control)
        m_control->Clear();
}

bool VeskSearchControlProxy::SearchEnabled() const {
    return AskOrNothing(m_control, &ISearchGroupControl::get_SearchEnabled);
}

bool VeskSearchControlProxy::FillCriteriaSet(ICriteriaSet* criteria) {
    return AskOrNothing(m_control, &ISearchGroupControl::FillCriteriaSet, criteria);
}

std::wstring VeskSearchControlProxy::SearchCaption() const {
    return AskOrNothing(m_control, &ISearchGroupControl::get_SearchCaption);
}

std::wstring VeskSearchControlProxy::SearchDescription() const {
    return AskOrNothing(m_control, &ISearchGroupControl::get_SearchDescription);
}
