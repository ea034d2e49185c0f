#pragma once

#include "tools/samplecity/model/Shapes.h"

#include <algorithm>
#include <numeric>
#include <string>

namespace SampleCity {

/// The order in which the directory lists names: by what numbers in them are worth.
bool NameBefore(const std::wstring& left, const std::wstring& right);

/// Sorts, keeping the order of equal items, and returns for each former index the new one.
template <class T, class Less>
std::vector<Index> SortTracked(std::vector<T>& items, Less less) {
    std::vector<Index> order(items.size());
    std::iota(order.begin(), order.end(), 0);
    std::stable_sort(order.begin(), order.end(), [&](Index a, Index b) { return less(items[a], items[b]); });

    std::vector<T> sorted;
    sorted.reserve(items.size());
    std::vector<Index> moved(items.size());
    for (const Index former : order) {
        moved[former] = sorted.size();
        sorted.push_back(std::move(items[former]));
    }
    items = std::move(sorted);
    return moved;
}

template <class T>
std::vector<Index> SortByName(std::vector<T>& items) {
    return SortTracked(items, [](const T& a, const T& b) { return NameBefore(a.name, b.name); });
}

} // namespace SampleCity
