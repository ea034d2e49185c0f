#pragma once

#include "platform/system/Handles.h"

#include <memory>

namespace Tesvil {

struct handle_closer {
    void operator()(HANDLE handle) const {
        if (handle != INVALID_HANDLE_VALUE)
            CloseHandle(handle);
    }
};

/// Owns a handle of the platform: a file, a mapping, an event.
using unique_handle = std::unique_ptr<void, handle_closer>;

} // namespace Tesvil
