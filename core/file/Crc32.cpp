#include "core/file/Crc32.h"

#include <zlib.h>

namespace Tesvil {

std::uint32_t crc32::of(byte_span bytes) {
    crc32 sum;
    sum.update(bytes.data(), bytes.size());
    return sum.result();
}

void crc32::update(const void* bytes, std::size_t count) {
    // Without bytes zlib would start the sum anew.
    if (count > 0)
        m_sum = crc32_z(m_sum, static_cast<const Bytef*>(bytes), count);
}

} // namespace Tesvil
