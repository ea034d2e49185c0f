#pragma once

#include "platform/Types.h"

#include <mutex>
#include <vector>

/// Hands out the command ids of a range: in ascending order at first, and the one given back last before any other.
/// Any thread may use it.
class CommandIdPool {
public:
    /// Both ends belong to the range. Throws Tesvil::exception unless 0 < first < last < 0xFFFF.
    CommandIdPool(WORD first, WORD last);

    /// Throws Tesvil::exception when all are in use.
    WORD Allocate();

    /// Ignores an id that this pool has not handed out.
    void Release(WORD id);

    std::size_t CountInUse() const;

private:
    mutable std::mutex m_mutex;
    WORD m_first;
    /// For each id of the range: the next free one, or a mark for the end of the list or for an id in use.
    std::vector<WORD> m_links;
    WORD m_head;
};

constexpr WORD kFirstActionId = 0x8900;
constexpr WORD kLastActionId = 0xD7FF;
constexpr WORD kFirstRibbonCommandId = 0xD800;
constexpr WORD kLastRibbonCommandId = 0xDFFF;

/// The two pools of the process: for the action containers of all views, and for ribbon commands and controls.
CommandIdPool& GetActionIdPool();
CommandIdPool& GetRibbonCommandIdPool();

/// An id for a ribbon command or control. Throws Tesvil::exception when all are in use.
WORD AllocateCommandId();
void ReleaseCommandId(WORD id);

/// Holds an id from AllocateCommandId for its own life.
class ScopedCommandId {
public:
    ScopedCommandId() = default;
    ScopedCommandId(const ScopedCommandId&) = delete;
    ScopedCommandId& operator=(const ScopedCommandId&) = delete;
    ~ScopedCommandId() { ReleaseCommandId(m_id); }

    operator WORD() const { return m_id; }

private:
    WORD m_id = AllocateCommandId();
};
