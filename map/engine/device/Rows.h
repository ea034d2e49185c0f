#pragma once

#include "platform/sync/SharedWork.h"

#include <algorithm>

namespace jqMap {

/// Calls `work` with the number of each row of a picture, on all cores at once.
template <class Work>
void ForEachRow(int height, Work work) {
    constexpr int kRowsInPart = 32; // enough to be worth another core's while
    Platform::ShareWork((height + kRowsInPart - 1) / kRowsInPart, [&](int part) {
        const int first = part * kRowsInPart;
        for (int row = first; row < std::min(first + kRowsInPart, height); ++row)
            work(row);
    });
}

} // namespace jqMap
