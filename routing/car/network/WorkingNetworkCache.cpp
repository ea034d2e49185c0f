#include "routing/car/network/WorkingNetworkCache.h"

namespace VeskRouting {

NetworkPtr WorkingNetworkCache::Find(const SolveDataPtr& solveData) const {
    for (const Entry& entry : m_entries) {
        if (entry.solveData->Equals(solveData.get()))
            return entry.network;
    }
    return nullptr;
}

void WorkingNetworkCache::Add(NetworkPtr network, SolveDataPtr solveData) {
    if (!network || !solveData)
        return;
    for (Entry& entry : m_entries) {
        if (entry.solveData->Equals(solveData.get())) {
            entry.network = std::move(network);
            return;
        }
    }
    while (!m_entries.empty() && m_entries.size() >= m_capacity)
        m_entries.pop_front();
    m_entries.push_back({std::move(solveData), std::move(network)});
}

} // namespace VeskRouting
