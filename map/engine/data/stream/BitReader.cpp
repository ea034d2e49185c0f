#include "map/engine/data/stream/BitReader.h"

#include "map/engine/data/JqException.h"

#include <algorithm>

namespace jqMap::jqcmp {

BitReader::BitReader(IDataInputStream& input)
    : m_bytes(input.GetSize() + sizeof(std::uint64_t)), m_end(std::uint64_t{input.GetSize()} * 8) {
    input.Seek(0, kFromStart);
    input.ReadExactly(m_bytes.data(), input.GetSize());
}

void BitReader::Reset(std::uint32_t position) {
    m_position = std::min(std::uint64_t{position} * 8, m_end);
}

std::vector<std::uint8_t> BitReader::ReadRaw(std::uint32_t byteCount) {
    Require(std::uint64_t{byteCount} * 8);
    std::vector<std::uint8_t> bytes(byteCount);
    for (std::uint8_t& byte : bytes)
        byte = static_cast<std::uint8_t>(ReadBits(8));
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
