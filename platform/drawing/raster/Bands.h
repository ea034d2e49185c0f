#pragma once

#include "platform/Types.h"

#include <functional>

namespace Platform {

/// Calls `work` with bands of rows that make up the area: on all cores at once, where it is so large that they are done
/// sooner. Not for a thread that holds the scheduler's lock.
void ForEachBand(const RECT& area, const std::function<void(const RECT& band)>& work);

} // namespace Platform
