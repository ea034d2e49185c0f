#pragma once

#include "platform/Types.h"

#include <memory>

inline const HANDLE INVALID_HANDLE_VALUE = reinterpret_cast<HANDLE>(-1);

/// The object lives on while other handles or running calls refer to it.
BOOL CloseHandle(HANDLE handle);

/// For the platform layer itself.
namespace Platform {

/// What a HANDLE stands for: a file, a mapping, an event, a mutex, a thread.
class KernelObject {
public:
    virtual ~KernelObject() = default;
};

/// A new handle; its value is never given out again.
HANDLE OpenHandle(std::shared_ptr<KernelObject> object);

/// Null for a handle that is not open.
std::shared_ptr<KernelObject> FindKernelObject(HANDLE handle);

void ReportInvalidHandle();

/// Null, with ERROR_INVALID_HANDLE, unless the handle is open and stands for a T.
template <class T>
std::shared_ptr<T> FromHandle(HANDLE handle) {
    auto object = std::dynamic_pointer_cast<T>(FindKernelObject(handle));
    if (!object)
        ReportInvalidHandle();
    return object;
}

} // namespace Platform
