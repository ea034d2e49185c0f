#include "api/util/CommandIdPool.h"

#include "core/Exceptions.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr WORD kInUse = 0;
constexpr WORD kEndOfList = 0xFFFF;

} // namespace

CommandIdPool::CommandIdPool(WORD first, WORD last) : m_first(first), m_head(first) {
    if (first == kInUse || first >= last || last == kEndOfList)
        throw Tesvil::exception("invalid command id range");

    m_links.resize(last - first + 1);
    std::iota(m_links.begin(), m_links.end(), first + 1);
    m_links.back() = kEndOfList;
}

WORD CommandIdPool::Allocate() {
    const std::lock_guard lock(m_mutex);
    if (m_head == kEndOfList)
        throw Tesvil::exception("no more command ids");

    const WORD id = m_head;
    m_head = std::exchange(m_links[id - m_first], kInUse);
    return id;
}

void CommandIdPool::Release(WORD id) {
    const std::lock_guard lock(m_mutex);
    const int index = id - m_first;
    if (index < 0 || index >= std::ssize(m_links) || m_links[index] != kInUse)
        return;

    m_links[index] = std::exchange(m_head, id);
}

std::size_t CommandIdPool::CountInUse() const {
    const std::lock_guard lock(m_mutex);
    return std::ranges::count(m_links, kInUse);
}

// Neither pool is ever destroyed: objects with static lifetime give their ids back while the process ends.

CommandIdPool& GetActionIdPool() {
    static auto* const pool = new CommandIdPool(kFirstActionId, kLastActionId);
    return *pool;
}

CommandIdPool& GetRibbonCommandIdPool() {
    static auto* const pool = new CommandIdPool(kFirstRibbonCommandId, kLastRibbonCommandId);
    return *pool;
}

WORD AllocateCommandId() {
    return GetRibbonCommandIdPool().Allocate();
}

void ReleaseCommandId(WORD id) {
    GetRibbonCommandIdPool().Release(id);
}
