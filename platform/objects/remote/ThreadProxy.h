#pragma once

#include "platform/objects/ComPtr.h"

namespace Platform {

/// For an object of the calling thread: what any thread may hold and call in its place. The same for the same object.
ComPtr<IUnknown> ForAnyThread(IUnknown& object);

/// For such a stand-in: the object itself when it belongs to the calling thread, else the stand-in.
ComPtr<IUnknown> ForThisThread(IUnknown& standIn);

} // namespace Platform
