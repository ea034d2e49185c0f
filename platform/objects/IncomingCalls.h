#pragma once

namespace Platform {

/// Whether another thread or process has called an object of the calling thread, and its turn has not come.
bool AreCallsWaiting();

} // namespace Platform
