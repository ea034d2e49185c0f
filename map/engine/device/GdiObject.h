#pragma once

#include "platform/drawing/DeviceContexts.h"
#include "platform/drawing/Objects.h"

#include <memory>

namespace jqMap {

struct GdiObjectDeleter {
    void operator()(HGDIOBJ object) const { DeleteObject(object); }
};

/// Owns a pen, brush, font, bitmap or region.
using GdiObject = std::unique_ptr<void, GdiObjectDeleter>;

/// Selects an object for a while, and afterwards puts back the one that it replaced.
class ScopedSelection {
public:
    ScopedSelection(HDC dc, HGDIOBJ object) : m_dc(dc), m_previous(SelectObject(dc, object)) {}
    ScopedSelection(const ScopedSelection&) = delete;
    ScopedSelection& operator=(const ScopedSelection&) = delete;
    ~ScopedSelection() { SelectObject(m_dc, m_previous); }

private:
    HDC m_dc;
    HGDIOBJ m_previous;
};

/// The same for a mode or colour of a context, such as ScopedSetting(dc, SetBkMode, TRANSPARENT).
template <class Value>
class ScopedSetting {
public:
    using Setter = Value (*)(HDC, Value);

    ScopedSetting(HDC dc, Setter set, Value value) : m_dc(dc), m_set(set), m_previous(set(dc, value)) {}
    ScopedSetting(const ScopedSetting&) = delete;
    ScopedSetting& operator=(const ScopedSetting&) = delete;
    ~ScopedSetting() { m_set(m_dc, m_previous); }

private:
    HDC m_dc;
    Setter m_set;
    Value m_previous;
};

} // namespace jqMap
