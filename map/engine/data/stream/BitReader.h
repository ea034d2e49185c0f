#pragma once

#include "map/engine/data/stream/DataStream.h"

#include <cstring>
#include <memory>

namespace jqMap::jqcmp {

/// The payload of one group of a variable-length number in a bit stream.
constexpr unsigned kVarUIntGroupBits = 5;

/// Reads bits, the least significant of each byte first. Going past the last byte raises JqException.
class BitReader {
public:
    /// Takes all of the stream's bytes at once.
    explicit BitReader(IDataInputStream& input);

    /// Goes to the start of a byte.
    void Reset(std::uint32_t position);
    /// In bits. GoTo takes only what this has given.
    std::uint64_t GetPosition() const { return m_position; }
    void GoTo(std::uint64_t position) { m_position = position; }
    std::uint64_t BitsLeft() const { return m_end - m_position; }

    /// The next 57 bits, and perhaps a few more, which stay unread; those past the end are 0.
    std::uint64_t PeekWord() const {
        std::uint64_t word;
        std::memcpy(&word, &m_bytes[m_position / 8], sizeof word);
        return word >> m_position % 8;
    }

    /// Up to 32 of them.
    std::uint32_t PeekBits(unsigned count) const {
        return static_cast<std::uint32_t>(PeekWord() & ((std::uint64_t{1} << count) - 1));
    }

    void SkipBits(unsigned count) {
        Require(count);
        m_position += count;
    }

    std::uint32_t ReadBits(unsigned count) {
        const std::uint32_t value = PeekBits(count);
        SkipBits(count);
        return value;
    }

    bool ReadFlag() { return ReadBits(1) != 0; }
    /// Whole bytes from any bit position.
    std::vector<std::uint8_t> ReadRaw(std::uint32_t byteCount);
    void SkipRaw(std::uint32_t byteCount) {
        Require(std::uint64_t{byteCount} * 8);
        m_position += std::uint64_t{byteCount} * 8;
    }
    /// Groups beyond 32 bits raise JqException.
    std::uint32_t ReadVarUInt();

    /// Raises the error of reading that many bits without reading them: check a count before allocating for it.
    void Require(std::uint64_t bits) const {
        if (bits > BitsLeft()) [[unlikely]]
            ThrowPastEnd();
    }

private:
    [[noreturn]] static void ThrowPastEnd();

    std::unique_ptr<std::uint8_t[]> m_bytes; // followed by the zeros that PeekBits may touch
    std::uint64_t m_end;
    std::uint64_t m_position = 0;
};

} // namespace jqMap::jqcmp
