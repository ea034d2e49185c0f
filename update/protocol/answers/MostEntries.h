#pragma once

#include <cstdint>

namespace UpdateServerLib {

/// A longer list is refused unread: millions of tiny entries fit into one answer, and reading it cannot be stopped.
constexpr std::uint32_t kMostEntries = 10'000;

} // namespace UpdateServerLib
