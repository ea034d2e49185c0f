#include "map/engine/data/stream/JQLimitedInputStream.h"

#include <algorithm>

namespace jqMap::jqcmp {

JQLimitedInputStream::JQLimitedInputStream(IDataInputStream& inner, std::uint32_t start, std::uint32_t length)
    : JQBoundedInputStream(start < inner.GetSize() ? std::min(length, inner.GetSize() - start) : 0), m_inner(inner),
      m_start(start) {}

JQLimitedInputStream::JQLimitedInputStream(std::unique_ptr<IDataInputStream> inner, std::uint32_t start,
                                           std::uint32_t length)
    : JQLimitedInputStream(*inner, start, length) {
    m_owned = std::move(inner);
}

void JQLimitedInputStream::Close() {
    JQBoundedInputStream::Close();
    if (m_owned)
        m_owned->Close();
}

std::uint32_t JQLimitedInputStream::ReadAt(std::uint32_t position, void* buffer, std::uint32_t count) {
    return m_inner.Seek(m_start + position, kFromStart) == 0 ? m_inner.Read(buffer, count) : 0;
}

} // namespace jqMap::jqcmp
