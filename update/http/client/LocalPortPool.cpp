#include "update/http/client/LocalPortPool.h"

#include "core/Exceptions.h"
#include "platform/sync/Sync.h"

namespace AtlHttpClient {

LocalPortPool& LocalPortPool::Instance(std::uint16_t min, std::uint16_t max) {
    // Never destroyed: a worker may still hold a port when the process ends.
    static LocalPortPool* const pool = new LocalPortPool(min, max);
    return *pool;
}

LocalPortPool::LocalPortPool(std::uint16_t min, std::uint16_t max)
    : m_someAreFree(CreateEventW(nullptr, TRUE, TRUE, nullptr)) {
    if (max < min)
        throw Tesvil::exception("Минимальный порт больше максимального");
    for (unsigned port = min; port <= max; ++port)
        m_free.push_back(static_cast<std::uint16_t>(port));
}

std::optional<std::uint16_t> LocalPortPool::Acquire(HANDLE stopEvent) {
    const HANDLE events[] = {m_someAreFree.get(), stopEvent};
    while (WaitForMultipleObjects(stopEvent ? 2 : 1, events, FALSE, INFINITE) == WAIT_OBJECT_0) {
        if (const auto port = TryTake())
            return port;
    }
    return std::nullopt;
}

std::optional<std::uint16_t> LocalPortPool::TryTake() {
    const std::scoped_lock lock(m_mutex);
    if (m_free.empty()) {
        ResetEvent(m_someAreFree.get());
        return std::nullopt;
    }
    const std::uint16_t port = m_free.front();
    m_free.pop_front();
    return port;
}

void LocalPortPool::Release(std::uint16_t port) {
    const std::scoped_lock lock(m_mutex);
    m_free.push_back(port);
    SetEvent(m_someAreFree.get());
}

} // namespace AtlHttpClient
