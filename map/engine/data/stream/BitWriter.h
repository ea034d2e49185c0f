#pragma once

#include "map/engine/data/stream/DataStream.h"

namespace jqMap::jqcmp {

/// Writes what BitReader reads. Nothing reaches the stream before Flush.
class BitWriter {
public:
    explicit BitWriter(IDataOutputStream& output) : m_output(output) {}

    /// The low `count` bits, up to 32.
    void WriteBits(std::uint32_t value, unsigned count);
    void WriteFlag(bool flag) { WriteBits(flag, 1); }
    /// The first `bitCount` bits of the bytes.
    void WriteRaw(const std::uint8_t* bytes, std::size_t bitCount);
    void WriteVarUInt(std::uint32_t value);

    /// Fills the last byte with zeros.
    void Flush();

private:
    IDataOutputStream& m_output;
    std::vector<std::uint8_t> m_bytes;
    std::uint64_t m_pending = 0;
    unsigned m_pendingCount = 0;
};

} // namespace jqMap::jqcmp
