#include "map/engine/data/stream/DataStream.h"

#include "map/engine/data/JqException.h"

#include <algorithm>

namespace jqMap::jqcmp {
namespace {

constexpr wchar_t kCutOff[] = L"Unexpected end of map data";

} // namespace

void IDataInputStream::ReadExactly(void* buffer, std::uint32_t count) {
    if (Read(buffer, count) != count)
        throw JqException(kCutOff);
}

std::vector<std::uint8_t> IDataInputStream::ReadBytes(std::uint32_t count) {
    if (count > BytesLeft())
        throw JqException(kCutOff);
    std::vector<std::uint8_t> bytes(count);
    ReadExactly(bytes.data(), count);
    return bytes;
}

void IDataInputStream::Skip(std::uint32_t count) {
    if (count > BytesLeft() || Seek(count, kFromCurrent) != 0)
        throw JqException(kCutOff);
}

void IDataOutputStream::WriteBytes(std::span<const std::uint8_t> bytes) {
    if (bytes.size() > UINT32_MAX)
        throw JqException(L"Map data too large");
    Write(bytes.data(), static_cast<std::uint32_t>(bytes.size()));
}

std::uint32_t SeekTarget(std::uint32_t position, std::uint32_t size, std::int64_t offset, SeekOrigin origin) {
    const std::int64_t base = origin == kFromCurrent ? position : 0;
    return static_cast<std::uint32_t>(base + std::clamp(offset, -base, size - base));
}

int JQBoundedInputStream::Seek(std::int64_t offset, SeekOrigin origin) {
    m_position = SeekTarget(m_position, m_size, offset, origin);
    return 0;
}

std::uint32_t JQBoundedInputStream::Read(void* buffer, std::uint32_t count) {
    count = std::min(count, m_size - m_position);
    const std::uint32_t delivered = count == 0 ? 0 : ReadAt(m_position, buffer, count);
    m_position += delivered;
    return delivered;
}

} // namespace jqMap::jqcmp
