#pragma once

#include "core/file/UniqueHandle.h"

#include <cstdint>
#include <deque>
#include <mutex>
#include <optional>

namespace AtlHttpClient {

/// The local ports that the requests of all threads take turns with, the longest unused first.
class LocalPortPool {
public:
    /// The process's pool, which has the range of the first call.
    static LocalPortPool& Instance(std::uint16_t min, std::uint16_t max);

    /// Throws Tesvil::exception when the range is reversed.
    LocalPortPool(std::uint16_t min, std::uint16_t max);

    /// Waits for a free port. Nothing when the stop event, which may be null, is set first.
    std::optional<std::uint16_t> Acquire(HANDLE stopEvent);
    void Release(std::uint16_t port);

private:
    std::optional<std::uint16_t> TryTake();

    std::mutex m_mutex;
    std::deque<std::uint16_t> m_free;
    Tesvil::unique_handle m_someAreFree;
};

/// A port of a pool, which gets it back.
class LocalPort {
public:
    LocalPort(LocalPortPool& pool, std::uint16_t number) : m_pool(pool), m_number(number) {}
    LocalPort(const LocalPort&) = delete;
    LocalPort& operator=(const LocalPort&) = delete;
    ~LocalPort() { m_pool.Release(m_number); }

private:
    LocalPortPool& m_pool;
    std::uint16_t m_number;
};

} // namespace AtlHttpClient
