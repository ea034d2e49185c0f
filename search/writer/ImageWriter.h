#pragma once

#include "data/format/constants.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace UniSearch::Dictionary {

struct SourceRow {
    std::vector<std::wstring> names; ///< The row's own name, then its aliases.
    std::wstring title;              ///< As the user will see it; only the order of the titles is stored.
    std::uint32_t parentRow = 0;     ///< 0, or a row that does not exist, for none.
};

struct SourceTable {
    std::string key;
    std::optional<std::size_t> parent; ///< An earlier table of the list.
    std::vector<SourceRow> rows;       ///< Row 1 first.
};

/// The dictionary image (search/FORMAT.md); the same tables give the same bytes.
/// Throws std::length_error when they are too large for the format.
VeskData::byte_string WriteImage(const std::vector<SourceTable>& tables);

} // namespace UniSearch::Dictionary
