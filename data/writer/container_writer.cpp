#include "data/writer/container_writer.h"

#include "core/file/CompressedWriter.h"

namespace VeskData {

container_writer& container_writer::add(std::string_view name, const byte_string& part) {
    Tesvil::append_byte_string(m_names, name);
    Tesvil::append_compressed_integral(m_names, part.size());
    append(m_parts, part);
    m_ends_with_empty_part = part.empty();
    return *this;
}

byte_string container_writer::bytes() const {
    byte_string container;
    Tesvil::append_compressed_integral(container, m_names.size());
    append(container, m_names);
    append(container, m_parts);
    // A part must start inside its container, even an empty one.
    if (m_ends_with_empty_part)
        container.push_back(0);
    return container;
}

} // namespace VeskData
