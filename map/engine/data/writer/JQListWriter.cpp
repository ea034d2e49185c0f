#include "map/engine/data/writer/JQListWriter.h"

#include <algorithm>

namespace jqMap::jqcmp {

void JQListWriter::Append(JQBaseEntry&& entry, std::span<const std::uint8_t> data) {
    entry.header.dataLength = static_cast<std::uint32_t>(data.size());
    if (entry.header.coding == 0)
        entry.header.decodedLength = entry.header.dataLength;
    entry.header.recordSize = entry.RecordSize();
    entry.Write(m_output);
    m_output.WriteBytes(data);
}

std::vector<std::uint8_t> JQListWriter::Finish() const {
    std::vector<std::uint8_t> bytes(m_output.GetBytes().size() + JQEntryHeader::kStoredSize);
    std::ranges::copy(m_output.GetBytes(), bytes.begin());
    return bytes;
}

} // namespace jqMap::jqcmp
