#pragma once

#include "core/file/Bytes.h"

namespace Tesvil {

/// The standard CRC-32 (reflected polynomial 0xEDB88320), fed in any number of steps.
class crc32 {
public:
    static std::uint32_t of(byte_span bytes);
    static std::uint32_t of(std::string_view text) { return of(as_bytes(text)); }

    void update(const void* bytes, std::size_t count);
    std::uint32_t result() const { return m_sum; }

private:
    std::uint32_t m_sum = 0;
};

} // namespace Tesvil
