#include "data/file/checked_block.h"

#include "core/file/Crc32.h"
#include "core/file/ViewCursor.h"
#include "data/format/constants.h"

#include <algorithm>
#include <stdexcept>

namespace VeskData {
namespace {

constexpr std::uint32_t kChunkSize = 65536;

void report(i_progress& progress, std::uint32_t done) {
    if (progress.is_canceled())
        throw std::runtime_error("crc check canceled");
    progress.set_position(done);
}

} // namespace

std::uint32_t block_crc(const Tesvil::file_view& data, i_progress* progress) {
    if (progress && data.size() != 0) {
        progress->set_range(0, data.size());
        progress->set_position(0);
    }
    Tesvil::crc32 crc;
    byte_string chunk(std::min(kChunkSize, data.size()));
    for (Tesvil::view_cursor cursor(data); !cursor.at_end();) {
        const std::uint32_t size = std::min(kChunkSize, cursor.remaining());
        cursor.read(chunk.data(), size);
        if (progress)
            report(*progress, cursor.position());
        crc.update(chunk.data(), size);
    }
    return crc.result();
}

Tesvil::file_view read_block(const Tesvil::file_view& block, bool verify, i_progress* progress,
                             std::uint32_t alignment) {
    Tesvil::view_cursor cursor(block);
    const std::uint32_t stored_crc = Tesvil::read_compressed_integral(cursor);
    const std::uint32_t start = cursor.position() + padding_before(block.offset() + cursor.position(), alignment);
    const Tesvil::file_view data(block, start, block.size() - start);
    if (verify && block_crc(data, progress) != stored_crc)
        throw std::runtime_error("crc check failed");
    return data;
}

} // namespace VeskData
