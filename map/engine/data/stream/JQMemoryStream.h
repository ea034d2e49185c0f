#pragma once

#include "map/engine/data/stream/DataStream.h"

namespace jqMap::jqcmp {

class JQMemoryInputStream : public JQBoundedInputStream {
public:
    explicit JQMemoryInputStream(std::vector<std::uint8_t> bytes);

private:
    std::uint32_t ReadAt(std::uint32_t position, void* buffer, std::uint32_t count) override;

    std::vector<std::uint8_t> m_bytes;
};

/// Grows with what is written; throws JqException beyond 32-bit positions.
class JQMemoryOutputStream : public IDataOutputStream {
public:
    int Seek(std::int64_t offset, SeekOrigin origin) override;
    std::uint32_t Tell() const override { return m_position; }
    void Close() override {}
    void Write(const void* buffer, std::uint32_t count) override;

    const std::vector<std::uint8_t>& GetBytes() const { return m_bytes; }

private:
    std::vector<std::uint8_t> m_bytes;
    std::uint32_t m_position = 0;
};

} // namespace jqMap::jqcmp
