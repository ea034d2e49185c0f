#include "core/file/FileView.h"

#include "core/Exceptions.h"

#include <algorithm>

namespace Tesvil {

file_view::file_view(const file_view& parent, std::uint32_t offset, std::uint32_t size)
    : file_view(parent.m_reader, parent.m_offset + offset, size) {
    if (offset == parent.m_size || !parent.holds(offset, size))
        throw std::runtime_error("invalid file view bounds");
}

std::uint32_t file_view::read(std::uint32_t offset, void* buffer, std::uint32_t count) const {
    if (offset == m_size || !holds(offset, 0))
        return 0;
    return m_reader.read(m_offset + offset, buffer, std::min(count, m_size - offset));
}

mapped_view_ptr file_view::map(std::uint32_t offset, std::uint32_t size) const {
    const auto mapping = m_reader.access().get_mapping();
    if (!holds(offset, size))
        throw exception("Can't map view of file");
    return mapping->map_view(m_offset + offset, size);
}

bool file_view::holds(std::uint32_t offset, std::uint32_t size) const {
    const std::uint32_t addressable = std::min(m_size, UINT32_MAX - m_offset);
    return offset <= addressable && size <= addressable - offset;
}

} // namespace Tesvil
