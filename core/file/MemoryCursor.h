#pragma once

#include "core/file/Bytes.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <type_traits>

namespace Tesvil {

/// Bytes in memory that read like a view. It does not own them.
class memory_file {
public:
    memory_file() = default;
    memory_file(byte_span bytes) : m_bytes(bytes) {}
    memory_file(std::string_view bytes) : m_bytes(as_bytes(bytes)) {}

    std::uint32_t read(std::uint32_t offset, void* buffer, std::uint32_t count) const {
        if (offset >= size())
            return 0;
        count = std::min(count, size() - offset);
        std::copy_n(m_bytes.data() + offset, count, static_cast<std::uint8_t*>(buffer));
        return count;
    }

    std::uint32_t size() const { return static_cast<std::uint32_t>(m_bytes.size()); }
    byte_span bytes() const { return m_bytes; }

private:
    byte_span m_bytes;
};

/// Reads bytes in memory, which it does not own, from first to last. Going past their end throws "read beyond EOF".
class memory_cursor {
public:
    memory_cursor() = default;
    explicit memory_cursor(byte_span bytes) : m_begin(bytes.data()), m_next(m_begin), m_end(m_begin + bytes.size()) {}
    explicit memory_cursor(std::string_view bytes) : memory_cursor(as_bytes(bytes)) {}
    explicit memory_cursor(const memory_file& file) : memory_cursor(file.bytes()) {}

    std::uint32_t position() const { return static_cast<std::uint32_t>(m_next - m_begin); }
    std::uint32_t remaining() const { return static_cast<std::uint32_t>(m_end - m_next); }
    bool at_end() const { return m_next == m_end; }
    /// What has not been read yet.
    byte_span rest() const { return {m_next, m_end}; }

    std::uint8_t read_byte() {
        if (at_end()) [[unlikely]]
            throw_beyond_eof();
        return *m_next++;
    }

    /// The next bytes, without a copy.
    byte_span take(std::size_t count) {
        if (count > static_cast<std::size_t>(m_end - m_next)) [[unlikely]] {
            m_next = m_end;
            throw_beyond_eof();
        }
        m_next += count;
        return {m_next - count, count};
    }

    void read(void* buffer, std::size_t count) {
        std::copy_n(take(count).data(), count, static_cast<std::uint8_t*>(buffer));
    }

    void skip(std::size_t count) { take(count); }

    void seek(std::size_t position) {
        m_next = m_begin;
        skip(position);
    }

private:
    const std::uint8_t* m_begin = nullptr;
    const std::uint8_t* m_next = nullptr;
    const std::uint8_t* m_end = nullptr;
};

/// A fixed-width number from bytes of any alignment, unchecked.
template <class Number>
Number load_little_endian(const void* bytes) {
    static_assert(std::endian::native == std::endian::little && std::is_arithmetic_v<Number>);
    Number value;
    std::memcpy(&value, bytes, sizeof value);
    return value;
}

/// The next fixed-width number of a memory or view cursor.
template <class Number, class Cursor>
Number read_little_endian(Cursor& cursor) {
    std::uint8_t bytes[sizeof(Number)];
    cursor.read(bytes, sizeof bytes);
    return load_little_endian<Number>(bytes);
}

} // namespace Tesvil
