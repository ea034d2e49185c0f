#pragma once

#include "data/storage/table_set.h"

/// The first value that an index lists under the key; 0 when there is none, or no such index.
template <class Index>
std::uint32_t FirstInIndex(const VeskData::table_set& tables, std::uint32_t key) {
    const Index* index = tables.get<Index>();
    return index ? index->first_value(key) : 0;
}
