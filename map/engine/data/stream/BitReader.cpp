#include "map/engine/data/stream/BitReader.h"

#include "map/engine/data/JqException.h"

#include <algorithm>

namespace jqMap::jqcmp {

BitReader::BitReader(IDataInputStream& input)
    : m_bytes(std::make_unique_for_overwrite<std::uint8_t[]>(input.GetSize() + sizeof(std::uint64_t))),
      m_end(std::uint64_t{input.GetSize()} * 8) {
    input.Seek(0, kFromStart);
    input.ReadExactly(m_bytes.get(), input.GetSize());
    std::fill_n(&m_bytes[input.GetSize()], sizeof(std::uint64_t), 0);
}

void BitReader::Reset(std::uint32_t position) {
    m_position = std::min(std::uint64_t{position} * 8, m_end);
}

std::vector<std::uint8_t> BitReader::ReadRaw(std::uint32_t byteCount) {
    Require(std::uint64_t{byteCount} * 8);
    std::vector<std::uint8_t> bytes(byteCount);
    for (std::uint32_t start = 0; start < byteCount;) {
        const std::uint32_t count = std::min<std::uint32_t>(byteCount - start, sizeof(std::uint32_t));
        const std::uint32_t word = ReadBits(count * 8);
        std::memcpy(&bytes[start], &word, count);
        start += count;
    }
    return bytes;
}

std::uint32_t BitReader::ReadVarUInt() {
    std::uint32_t value = 0;
    for (unsigned shift = 0; shift < 32; shift += kVarUIntGroupBits) {
        value |= ReadBits(kVarUIntGroupBits) << shift;
        if (!ReadFlag())
            return value;
    }
    throw JqException(L"Number too long in map data block");
}

void BitReader::ThrowPastEnd() {
    throw JqException(L"Unexpected end of map data block");
}

} // namespace jqMap::jqcmp
