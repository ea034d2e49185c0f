#pragma once

#include "map/engine/data/JQEntries.h"
#include "map/engine/data/stream/JQMemoryStream.h"

namespace jqMap::jqcmp {

/// Writes one list of entries: a directory, the fields of a table or the blocks of a field.
class JQListWriter {
public:
    /// Fills in the sizes of the entry's header; `decodedLength` stays as it is when `coding` is not 0.
    void Append(JQBaseEntry&& entry, std::span<const std::uint8_t> data);
    /// The list with its closing header.
    std::vector<std::uint8_t> Finish() const;

private:
    JQMemoryOutputStream m_output;
};

} // namespace jqMap::jqcmp
