#include "data/file/part_directory.h"

#include "core/file/ViewCursor.h"

namespace VeskData {

part_directory::part_directory(const Tesvil::file_view& container) {
    Tesvil::view_cursor start(container);
    const std::uint32_t list_size = Tesvil::read_compressed_integral(start);
    if (list_size == 0)
        return;
    const byte_string list = read_part(Tesvil::file_view(container, start.position(), list_size));

    std::uint32_t offset = start.position() + list_size;
    for (Tesvil::memory_cursor entries(list); !entries.at_end();) {
        const std::string_view name = Tesvil::read_byte_string(entries);
        const std::uint32_t size = Tesvil::read_compressed_integral(entries);
        m_parts.emplace(name, Tesvil::file_view(container, offset, size));
        offset += size;
    }
}

const Tesvil::file_view* part_directory::find(std::string_view name) const {
    const auto found = m_parts.find(name);
    return found == m_parts.end() ? nullptr : &found->second;
}

const Tesvil::file_view& part_directory::at(std::string_view name) const {
    const Tesvil::file_view* part = find(name);
    if (!part)
        throw missing_part("unavailable part requested: " + std::string(name));
    return *part;
}

byte_string read_part(const Tesvil::file_view& part) {
    byte_string bytes(part.size());
    Tesvil::read_exact(part, 0, bytes.data(), part.size());
    return bytes;
}

} // namespace VeskData
