#pragma once

#include "core/file/Bytes.h"

#include <bit>
#include <cstddef>
#include <cstdint>

namespace VeskData {

[[noreturn]] void throw_data_corrupted();

/// Reads the mapped bytes of a column or an index in order, unscrambling as it goes. It is the inner loop of every
/// search, hence inline and small enough to live in registers. Reading past the end raises "read beyond EOF".
class data_cursor {
public:
    data_cursor(const std::uint8_t* position, const std::uint8_t* end, std::uint8_t scramble = 0)
        : m_position(position), m_end(end), m_scramble(scramble) {}

    const std::uint8_t* position() const { return m_position; }
    bool at_end() const { return m_position == m_end; }

    std::uint8_t read_byte() {
        if (at_end())
            Tesvil::throw_beyond_eof();
        return *m_position++ ^ m_scramble;
    }

    /// A compressed integer.
    [[gnu::always_inline]] std::uint32_t read_number() {
        const std::uint8_t first = read_byte();
        if (first < 0x80)
            return first;
        // Neighbouring values are mostly of one length: a branch for each lets the processor run ahead.
        if (first < 0xC0)
            return (first & 0x3F) << 8 | read_byte();
        if (first < 0xE0) {
            const Tesvil::byte_span rest = take(2);
            return (first & 0x1F) << 16 | (rest[0] ^ m_scramble) << 8 | (rest[1] ^ m_scramble);
        }
        if (first > kLargestFirstByte)
            throw_bad_number(first);
        const int further_bytes = std::countl_one(first);
        std::uint32_t number = first & (0x7F >> further_bytes);
        for (const std::uint8_t byte : take(further_bytes))
            number = number << 8 | (byte ^ m_scramble);
        return number;
    }

    /// Passes over that many bytes and returns them as they are stored.
    Tesvil::byte_span take(std::size_t count) {
        if (count > static_cast<std::size_t>(m_end - m_position))
            Tesvil::throw_beyond_eof();
        m_position += count;
        return {m_position - count, count};
    }

private:
    static constexpr std::uint8_t kLargestFirstByte = 0xF0;

    [[noreturn]] static void throw_bad_number(std::uint8_t first);

    const std::uint8_t* m_position;
    const std::uint8_t* m_end;
    std::uint8_t m_scramble;
};

} // namespace VeskData
