#include "map/engine/data/stream/JQMemoryStream.h"

#include "map/engine/data/JqException.h"

#include <algorithm>

namespace jqMap::jqcmp {

JQMemoryInputStream::JQMemoryInputStream(std::vector<std::uint8_t> bytes)
    : JQBoundedInputStream(static_cast<std::uint32_t>(std::min<std::size_t>(bytes.size(), UINT32_MAX))),
      m_bytes(std::move(bytes)) {}

std::uint32_t JQMemoryInputStream::ReadAt(std::uint32_t position, void* buffer, std::uint32_t count) {
    std::copy_n(&m_bytes[position], count, static_cast<std::uint8_t*>(buffer));
    return count;
}

int JQMemoryOutputStream::Seek(std::int64_t offset, SeekOrigin origin) {
    m_position = SeekTarget(m_position, static_cast<std::uint32_t>(m_bytes.size()), offset, origin);
    return 0;
}

void JQMemoryOutputStream::Write(const void* buffer, std::uint32_t count) {
    if (count > UINT32_MAX - m_position)
        throw JqException(L"Map data too large");
    m_bytes.resize(std::max<std::size_t>(m_bytes.size(), m_position + count));
    std::copy_n(static_cast<const std::uint8_t*>(buffer), count, m_bytes.begin() + m_position);
    m_position += count;
}

} // namespace jqMap::jqcmp
