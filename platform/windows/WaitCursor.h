#pragma once

#include "platform/windows/Cursors.h"

/// Shows the wait cursor over the calling thread's windows while it lives.
class WaitCursor {
public:
    WaitCursor() : m_before(SetCursor(LoadCursorW(nullptr, IDC_WAIT))) {}
    WaitCursor(const WaitCursor&) = delete;
    WaitCursor& operator=(const WaitCursor&) = delete;
    ~WaitCursor() { SetCursor(m_before); }

private:
    HCURSOR m_before;
};
