#include "stat/files/formats/Envelope.h"

#include "core/file/CompressedWriter.h"
#include "core/file/Crc32.h"
#include "core/file/MemoryCursor.h"

using namespace Tesvil;

namespace Stat {

std::string WithChecksum(std::string_view bytes) {
    std::string block;
    append_little_endian<std::uint32_t>(block, crc32::of(bytes));
    return block.append(bytes);
}

std::optional<std::string_view> WithoutChecksum(std::string_view block) {
    if (block.size() < kChecksumSize)
        return std::nullopt;
    const std::string_view bytes = block.substr(kChecksumSize);
    return load_little_endian<std::uint32_t>(block.data()) == crc32::of(bytes) ? std::optional(bytes) : std::nullopt;
}

std::optional<Envelope> OpenEnvelope(std::string_view afterMagic) {
    memory_cursor cursor(afterMagic);
    if (cursor.remaining() < 2 * sizeof(std::uint32_t))
        return std::nullopt;
    const std::uint64_t headerSize = read_little_endian<std::uint32_t>(cursor);
    const std::uint64_t dataSize = read_little_endian<std::uint32_t>(cursor);
    if (headerSize < kChecksumSize || headerSize + dataSize > cursor.remaining())
        return std::nullopt;
    return Envelope{as_text(cursor.take(headerSize)), as_text(cursor.take(dataSize))};
}

std::string MakeEnvelope(std::string_view magic, std::string_view payload, std::string_view data) {
    std::string file(magic);
    append_little_endian<std::uint32_t>(file, kChecksumSize + payload.size());
    append_little_endian<std::uint32_t>(file, data.size());
    return file.append(WithChecksum(payload)).append(data);
}

} // namespace Stat
