#include "ui/frame/search/VeskSearchControlProxy.h"

#include "api/idl/Criteria.h"
#include "api/util/ApiCall.h"

using namespace VeskCore;

namespace {

/// Failures are not logged: the states are asked for at every idle turn.
template <class Method, class... Arguments>
auto AskOrEmpty(const ComPtr<ISearchGroupControl>& control, Method method, const Arguments&... arguments) {
    using Answer = decltype(Ask(control, method, arguments...));
    try {
        return control ? Ask(control, method, arguments...) : Answer();
    } catch (...) {
        return Answer();
    }
}

} // namespace

bool VeskSearchControlProxy::ClearEnabled() const {
    return AskOrEmpty(m_control, &ISearchGroupControl::get_ClearEnabled);
}

void VeskSearchControlProxy::Clear() {
    if (m_control)
        ApiCall([&] { return m_control->Clear(); });
}

bool VeskSearchControlProxy::SearchEnabled() const {
    return AskOrEmpty(m_control, &ISearchGroupControl::get_SearchEnabled);
}

bool VeskSearchControlProxy::FillCriteriaSet(ICriteriaSet* criteria) {
    return AskOrEmpty(m_control, &ISearchGroupControl::FillCriteriaSet, criteria);
}

std::wstring VeskSearchControlProxy::SearchCaption() const {
    return AskOrEmpty(m_control, &ISearchGroupControl::get_SearchCaption);
}

std::wstring VeskSearchControlProxy::SearchDescription() const {
    return AskOrEmpty(m_control, &ISearchGroupControl::get_SearchDescription);
}
