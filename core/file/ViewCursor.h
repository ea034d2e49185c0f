#pragma once

#include "core/file/Compressed.h"
#include "core/file/FileView.h"

#include <utility>

namespace Tesvil {

/// Reads a view from first to last byte. Going past its end throws "read beyond EOF". Every read asks the system:
/// for many small values, map the view and take a memory_cursor.
class view_cursor {
public:
    explicit view_cursor(file_view view, std::uint32_t position = 0) : m_view(std::move(view)), m_position(position) {}

    const file_view& view() const { return m_view; }
    std::uint32_t position() const { return m_position; }
    std::uint32_t remaining() const { return at_end() ? 0 : m_view.size() - m_position; }
    bool at_end() const { return m_position >= m_view.size(); }

    std::uint8_t read_byte();
    void read(void* buffer, std::uint32_t count);
    void skip(std::uint32_t count);
    void seek(std::uint32_t position) { m_position = position; }

private:
    file_view m_view;
    std::uint32_t m_position;
};

// As their namesakes in Compressed.h.
std::uint32_t read_compressed_integral(view_cursor& cursor);
std::string read_byte_string(view_cursor& cursor);
std::wstring read_wide_string(view_cursor& cursor);

/// The string at an offset of the view, and the offset after it.
std::pair<std::wstring, std::uint32_t> read_wide_string(const file_view& view, std::uint32_t offset);

} // namespace Tesvil
