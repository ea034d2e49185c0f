#include "api/util/VeskMessageLoopImitation.h"

#include <algorithm>

namespace {

template <class T>
bool RemoveFirst(std::map<std::uint64_t, T*>& entries, T* wanted) {
    const auto found = std::ranges::find_if(entries, [&](const auto& entry) { return entry.second == wanted; });
    if (found == entries.end())
        return false;
    entries.erase(found);
    return true;
}

} // namespace

void VeskMessageLoopImitation::AddMessageFilter(CMessageFilter* filter) {
    m_messageFilters.emplace(m_nextNumber++, filter);
}

void VeskMessageLoopImitation::AddIdleHandler(CIdleHandler* handler) {
    m_idleHandlers.emplace(m_nextNumber++, handler);
}

bool VeskMessageLoopImitation::RemoveMessageFilter(CMessageFilter* filter) {
    return RemoveFirst(m_messageFilters, filter);
}

bool VeskMessageLoopImitation::RemoveIdleHandler(CIdleHandler* handler) {
    return RemoveFirst(m_idleHandlers, handler);
}

BOOL VeskMessageLoopImitation::PreTranslateMessage(MSG* message) {
    const auto self = GetWeak();
    for (std::uint64_t asked = m_nextNumber; !self.expired();) {
        const auto later = m_messageFilters.lower_bound(asked);
        if (later == m_messageFilters.begin())
            break;

        const auto [number, filter] = *std::prev(later);
        asked = number;
        if (filter && filter->PreTranslateMessage(message))
            return TRUE;
    }
    return FALSE;
}

BOOL VeskMessageLoopImitation::OnIdle(int) {
    const auto self = GetWeak();
    const std::uint64_t end = m_nextNumber;
    for (std::uint64_t next = 0; !self.expired();) {
        const auto found = m_idleHandlers.lower_bound(next);
        if (found == m_idleHandlers.end() || found->first >= end)
            break;

        next = found->first + 1;
        if (found->second)
            found->second->OnIdle();
    }
    return FALSE;
}
