#pragma once

#include "core/file/FileView.h"

#include <cstdint>

namespace VeskData {

/// A part of the file in memory. The system reads only the pages that are touched.
class mapped_part {
public:
    explicit mapped_part(const Tesvil::file_view& part)
        : m_mapping(part.size() == 0 ? nullptr : part.map()),
          m_bytes(m_mapping ? m_mapping->bytes() : Tesvil::byte_span()) {}

    const std::uint8_t* begin() const { return m_bytes.data(); }
    const std::uint8_t* end() const { return m_bytes.data() + m_bytes.size(); }
    std::uint32_t size() const { return static_cast<std::uint32_t>(m_bytes.size()); }

private:
    Tesvil::mapped_view_ptr m_mapping;
    Tesvil::byte_span m_bytes;
};

} // namespace VeskData
