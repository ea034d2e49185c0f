#include "app/view/actions/TimedDelayActionContainer.h"

#include "platform/sync/Clock.h"
#include "platform/windows/Messages.h"

#include <algorithm>
#include <stdexcept>

namespace {

constexpr UINT_PTR kTimer = 1001;
constexpr UINT kRunMessage = WM_USER + 1;

} // namespace

TimedDelayActionContainer::TimedDelayActionContainer() {
    if (!Create({.parent = HWND_MESSAGE}))
        throw std::runtime_error("can't create the window of timed actions");
}

void TimedDelayActionContainer::Schedule(std::shared_ptr<TimedDelayActionInfo> info, UINT milliseconds) {
    if (!Handle())
        return;
    auto entry = Find(info->target);
    if (entry == m_entries.end())
        entry = m_entries.emplace(entry);
    *entry = {std::move(info), GetTickCount() + milliseconds};
    OnTimer();
}

void TimedDelayActionContainer::Cancel(const std::shared_ptr<TimedDelayActionInfo>& info) {
    std::erase_if(m_entries, [&](const Entry& entry) { return entry.info == info; });
}

LRESULT TimedDelayActionContainer::OnMessage(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_TIMER: OnTimer(); return 0;
    case kRunMessage: OnRunAction(reinterpret_cast<DelayedAction*>(wParam)); return 0;
    default: return WindowObject::OnMessage(message, wParam, lParam);
    }
}

void TimedDelayActionContainer::OnTimer() {
    KillTimer(Handle(), kTimer);
    const DWORD now = GetTickCount();
    FireDueEntries(now);
    if (const auto delay = NextTimerDelay(now))
        SetTimer(Handle(), kTimer, *delay, nullptr);
}

void TimedDelayActionContainer::OnRunAction(const DelayedAction* target) {
    const auto entry = Find(target);
    if (entry == m_entries.end() || entry->due)
        return;
    const auto info = std::move(entry->info);
    m_entries.erase(entry);
    if (info.use_count() > 1 && info->target)
        info->target->Run(info->parameter);
}

void TimedDelayActionContainer::FireDueEntries(DWORD now) {
    for (Entry& entry : m_entries) {
        // The signed difference holds across the wrap of the tick count.
        if (!entry.due || static_cast<LONG>(*entry.due - now) > 0)
            continue;
        entry.due.reset();
        PostMessageW(Handle(), kRunMessage, reinterpret_cast<WPARAM>(entry.info->target), 0);
    }
}

std::optional<DWORD> TimedDelayActionContainer::NextTimerDelay(DWORD now) const {
    std::optional<DWORD> least;
    for (const Entry& entry : m_entries)
        if (entry.due && (!least || *entry.due - now < *least))
            least = *entry.due - now;
    return least;
}

auto TimedDelayActionContainer::Find(const DelayedAction* target) -> std::vector<Entry>::iterator {
    return std::ranges::find(m_entries, target, [](const Entry& entry) { return entry.info->target; });
}
