#pragma once

#include <functional>

namespace UpdateServerLib {

/// Long work calls it, unless it is empty, for every few kilobytes that it writes and every megabyte that it hashes.
/// It ends the work by throwing.
using Checkpoint = std::function<void()>;

} // namespace UpdateServerLib
