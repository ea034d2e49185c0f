#include "map/engine/data/stream/BitWriter.h"

#include "map/engine/data/stream/BitReader.h"

#include <algorithm>

namespace jqMap::jqcmp {

void BitWriter::WriteBits(std::uint32_t value, unsigned count) {
    m_pending |= (value & ((std::uint64_t{1} << count) - 1)) << m_pendingCount;
    for (m_pendingCount += count; m_pendingCount >= 8; m_pendingCount -= 8) {
        m_bytes.push_back(static_cast<std::uint8_t>(m_pending));
        m_pending >>= 8;
    }
}

void BitWriter::WriteRaw(const std::uint8_t* bytes, std::size_t bitCount) {
    for (std::size_t done = 0; done < bitCount; done += 8)
        WriteBits(bytes[done / 8], static_cast<unsigned>(std::min<std::size_t>(8, bitCount - done)));
}

void BitWriter::WriteVarUInt(std::uint32_t value) {
    do {
        WriteBits(value, kVarUIntGroupBits);
        value >>= kVarUIntGroupBits;
        WriteFlag(value != 0);
    } while (value != 0);
}

void BitWriter::Flush() {
    WriteBits(0, (8 - m_pendingCount) % 8);
    m_output.WriteBytes(m_bytes);
    m_bytes.clear();
}

} // namespace jqMap::jqcmp
