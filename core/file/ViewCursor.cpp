#include "core/file/ViewCursor.h"

namespace Tesvil {

std::uint8_t view_cursor::read_byte() {
    return read_little_endian<std::uint8_t>(*this);
}

void view_cursor::read(void* buffer, std::uint32_t count) {
    const std::uint32_t done = m_view.read(m_position, buffer, count);
    m_position += done;
    if (done != count)
        throw_beyond_eof();
}

void view_cursor::skip(std::uint32_t count) {
    if (count > remaining())
        throw_beyond_eof();
    m_position += count;
}

std::uint32_t read_compressed_integral(view_cursor& cursor) {
    std::uint8_t bytes[kLongestCompressedIntegral] = {cursor.read_byte()};
    const unsigned length = compressed_integral_size(bytes[0]);
    cursor.read(bytes + 1, length - 1);
    return decode_compressed_integral(bytes, length);
}

std::string read_byte_string(view_cursor& cursor) {
    const std::uint32_t length = read_compressed_integral(cursor);
    // A view may claim more than its file has.
    const std::uint64_t end = std::uint64_t{cursor.view().offset()} + cursor.position() + length;
    if (length > cursor.remaining() || end > cursor.view().reader().file_size())
        throw_beyond_eof();
    std::string bytes(length, 0);
    cursor.read(bytes.data(), length);
    return bytes;
}

std::wstring read_wide_string(view_cursor& cursor) {
    std::wstring text;
    decode_wide_string(as_bytes(read_byte_string(cursor)), text);
    return text;
}

std::pair<std::wstring, std::uint32_t> read_wide_string(const file_view& view, std::uint32_t offset) {
    view_cursor cursor(view, offset);
    std::wstring text = read_wide_string(cursor);
    return {std::move(text), cursor.position()};
}

} // namespace Tesvil
