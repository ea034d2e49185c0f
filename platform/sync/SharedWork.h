#pragma once

#include <functional>

namespace Platform {

/// Calls `part` with each number from 0 to `count` - 1, in any order and on all cores at once, and returns when every
/// call has. Meant for short work between two messages. While another thread is at it, the caller's core does all of
/// its own. Once a part has thrown, no other begins, and the call throws the same.
void ShareWork(int count, const std::function<void(int)>& part);

} // namespace Platform
