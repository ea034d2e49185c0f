#pragma once

#include "core/file/CompressedWriter.h"
#include "core/file/Crc32.h"
#include "data/format/constants.h"

namespace SampleCity {

/// Stores files as they are, without compression.
class ZipWriter {
public:
    void Add(const std::string& name, std::string_view content) {
        const std::uint32_t offset = m_files.size();
        Tesvil::append_bytes(m_files, "PK\3\4");
        Describe(m_files, name, content);
        Tesvil::append_bytes(m_files, name);
        Tesvil::append_bytes(m_files, content);

        Tesvil::append_bytes(m_directory, "PK\1\2");
        Put16(m_directory, {kVersion});
        Describe(m_directory, name, content);
        Put16(m_directory, {0, 0, 0}); // The comment's length, the disk and the inner attributes.
        Put32(m_directory, {0, offset});
        Tesvil::append_bytes(m_directory, name);
        ++m_count;
    }

    VeskData::byte_string Bytes() const {
        VeskData::byte_string bytes = m_files;
        bytes.insert(bytes.end(), m_directory.begin(), m_directory.end());
        Tesvil::append_bytes(bytes, "PK\5\6");
        Put16(bytes, {0, 0, m_count, m_count});
        Put32(bytes, {m_directory.size(), m_files.size()});
        Put16(bytes, {0});
        return bytes;
    }

private:
    static constexpr std::size_t kVersion = 10;
    /// 1 December 2011.
    static constexpr std::size_t kDate = (2011 - 1980) << 9 | 12 << 5 | 1;

    static void Put16(VeskData::byte_string& bytes, std::initializer_list<std::size_t> values) {
        for (const std::size_t value : values)
            Tesvil::append_little_endian<std::uint16_t>(bytes, value);
    }

    static void Put32(VeskData::byte_string& bytes, std::initializer_list<std::size_t> values) {
        for (const std::size_t value : values)
            Tesvil::append_little_endian<std::uint32_t>(bytes, value);
    }

    /// The fields that a file's header and its directory entry have in common.
    static void Describe(VeskData::byte_string& bytes, const std::string& name, std::string_view content) {
        Put16(bytes, {kVersion, 0, 0, 0, kDate}); // No flags, no compression, midnight.
        Put32(bytes, {Tesvil::crc32::of(content), content.size(), content.size()});
        Put16(bytes, {name.size(), 0});
    }

    VeskData::byte_string m_files;
    VeskData::byte_string m_directory;
    std::size_t m_count = 0;
};

} // namespace SampleCity
