#pragma once

#include "core/file/FileRead.h"

namespace Tesvil {

using mapped_view_ptr = std::shared_ptr<Private::mapped_view_win32>;

/// A window on a file. Offsets count from its start and nothing is read outside it. Copies share the file, and any
/// thread may use them.
class file_view {
public:
    using reader_type = file_read_win32<ThreadModeMulty>;

    /// The whole file.
    explicit file_view(const reader_type& reader) : file_view(reader, 0, reader.file_size()) {}

    /// A range of the file, unchecked.
    file_view(reader_type reader, std::uint32_t offset, std::uint32_t size)
        : m_reader(std::move(reader)), m_offset(offset), m_size(size) {}

    /// Throws std::runtime_error "invalid file view bounds" unless the range starts and ends inside the parent.
    file_view(const file_view& parent, std::uint32_t offset, std::uint32_t size);

    /// The number of bytes read, which is smaller than count at the end of the window.
    std::uint32_t read(std::uint32_t offset, void* buffer, std::uint32_t count) const;

    /// The range in memory, read-only. Throws Tesvil::exception when it leaves the window or cannot be mapped.
    mapped_view_ptr map(std::uint32_t offset, std::uint32_t size) const;
    mapped_view_ptr map() const { return map(0, m_size); }

    const reader_type& reader() const { return m_reader; }
    /// Where the window starts in the file.
    std::uint32_t offset() const { return m_offset; }
    std::uint32_t size() const { return m_size; }

private:
    /// Whether the range lies in the window and within the 32-bit offsets of a file.
    bool holds(std::uint32_t offset, std::uint32_t size) const;

    reader_type m_reader;
    std::uint32_t m_offset;
    std::uint32_t m_size;
};

} // namespace Tesvil
