#pragma once

#include "map/engine/project/IJQMapProject.h"

#include <utility>

namespace jqMap {

/// Raises a flag for a while.
class ScopedFlag {
public:
    explicit ScopedFlag(bool& flag) : m_flag(flag), m_previous(std::exchange(flag, true)) {}
    ScopedFlag(const ScopedFlag&) = delete;
    ScopedFlag& operator=(const ScopedFlag&) = delete;
    ~ScopedFlag() { m_flag = m_previous; }

private:
    bool& m_flag;
    bool m_previous;
};

/// Sets a project's fast drawing for a while.
class ScopedFastDrawing {
public:
    explicit ScopedFastDrawing(IJQMapProject& project, bool fast = true)
        : m_project(project), m_previous(project.SetFastDrawing(fast)) {}
    ScopedFastDrawing(const ScopedFastDrawing&) = delete;
    ScopedFastDrawing& operator=(const ScopedFastDrawing&) = delete;
    ~ScopedFastDrawing() { m_project.SetFastDrawing(m_previous); }

private:
    IJQMapProject& m_project;
    bool m_previous;
};

} // namespace jqMap
