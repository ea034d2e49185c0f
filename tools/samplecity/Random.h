#pragma once

#include <cstdint>
#include <iterator>
#include <utility>
#include <vector>

namespace SampleCity {

/// Random numbers that are the same with every compiler and library (SplitMix64).
class Random {
public:
    explicit Random(std::uint64_t seed) : m_state(seed) {}

    std::uint64_t Next() {
        std::uint64_t mixed = m_state += 0x9E3779B97F4A7C15;
        mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9;
        mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EB;
        return mixed ^ (mixed >> 31);
    }

    /// From 0 to count - 1; count must not be 0.
    std::uint32_t Below(std::size_t count) { return static_cast<std::uint32_t>(Next() % count); }

    /// Both limits included.
    std::uint32_t Between(std::uint32_t low, std::uint32_t high) { return low + Below(high - low + 1); }

    double Uniform(double low, double high) { return low + (high - low) * static_cast<double>(Next() >> 11) * 0x1p-53; }

    bool Chance(double probability) { return Uniform(0, 1) < probability; }

    const auto& Pick(const auto& items) { return std::data(items)[Below(std::size(items))]; }

    /// Picks among things that have a `weight`.
    const auto& PickWeighted(const auto& items) {
        double total = 0;
        for (const auto& item : items)
            total += item.weight;
        double rest = Uniform(0, total);
        for (const auto& item : items) {
            if ((rest -= item.weight) < 0)
                return item;
        }
        return *std::begin(items);
    }

    template <class T>
    void Shuffle(std::vector<T>& items) {
        for (std::size_t count = items.size(); count > 1; --count)
            std::swap(items[count - 1], items[Below(count)]);
    }

private:
    std::uint64_t m_state;
};

} // namespace SampleCity
