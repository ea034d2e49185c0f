#pragma once

#include "platform/drawing/DeviceContexts.h"

/// Puts a context's objects, colours, modes and clipping back as they were when the guard was made, whatever foreign
/// drawing code has done meanwhile. Nothing happens for a null context.
class DcStateGuard {
public:
    explicit DcStateGuard(HDC dc) : m_dc(dc), m_savedState(dc ? SaveDC(dc) : 0) {}
    DcStateGuard(const DcStateGuard&) = delete;
    DcStateGuard& operator=(const DcStateGuard&) = delete;
    ~DcStateGuard() { Restore(); }

private:
    void Restore() const {
        if (m_savedState)
            RestoreDC(m_dc, m_savedState);
    }

    HDC m_dc;
    int m_savedState;
};
