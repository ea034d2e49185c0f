#pragma once

#include <atomic>
#include <cstdint>

namespace Platform {

/// Marks a wait for another process that ends by itself within seconds. Whoever waits for the program to be idle
/// counts it as work. Not for use outside `platform`.
class BriefWait {
public:
    BriefWait() { ++s_begun; }
    ~BriefWait() { ++s_ended; }
    BriefWait(const BriefWait&) = delete;
    BriefWait& operator=(const BriefWait&) = delete;

    /// No such wait went on between an earlier CountEnded and a later CountBegun that agree.
    static std::uint64_t CountBegun() { return s_begun; }
    static std::uint64_t CountEnded() { return s_ended; }

private:
    static inline std::atomic<std::uint64_t> s_begun = 0;
    static inline std::atomic<std::uint64_t> s_ended = 0;
};

} // namespace Platform
