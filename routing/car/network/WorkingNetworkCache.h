#pragma once

#include "routing/car/network/INetwork.h"

#include <cstddef>
#include <deque>

namespace VeskRouting {

/// The working networks of the latest settings. There is no lock.
class WorkingNetworkCache {
public:
    explicit WorkingNetworkCache(std::size_t capacity) : m_capacity(capacity) {}

    NetworkPtr Find(const SolveDataPtr& solveData) const;
    /// Replaces the network of equal settings, or else makes room by dropping the oldest. Ignores null.
    void Add(NetworkPtr network, SolveDataPtr solveData);

private:
    struct Entry {
        SolveDataPtr solveData;
        NetworkPtr network;
    };

    std::size_t m_capacity;
    std::deque<Entry> m_entries;
};

} // namespace VeskRouting
