#include "data/writer/table_encoding.h"

#include "core/file/Bytes.h"
#include "core/file/CompressedWriter.h"
#include "data/writer/container_writer.h"

#include <stdexcept>

namespace VeskData {
namespace {

// A seek passes half a block, value by value. Blocks this small cost half a byte of directory for each value.
constexpr std::uint32_t kBlockValues = 16;
constexpr std::size_t kBlockBytes = 1024;

void append_u32(byte_string& bytes, std::size_t number) {
    Tesvil::append_little_endian<std::uint32_t>(bytes, number);
}

/// A stream of values that is cut into blocks, and its directory.
class block_writer {
public:
    bool is_block_full() const {
        return m_directory.empty() || m_values >= kBlockValues || m_data.size() - m_block_start >= kBlockBytes;
    }

    void start_block(std::uint32_t first_key) {
        m_block_start = m_data.size();
        m_values = 0;
        append_u32(m_directory, first_key);
        append_u32(m_directory, m_block_start);
    }

    /// Where the caller appends one more value.
    byte_string& next_value() {
        ++m_values;
        return m_data;
    }

    container_writer finish(std::string_view directory_name, std::uint32_t end_key, bool scramble) {
        start_block(end_key);
        if (scramble)
            for (std::uint8_t& byte : m_data)
                byte ^= kScrambleByte;
        container_writer parts;
        parts.add(directory_name, m_directory).add(kValuesPart, m_data);
        return parts;
    }

private:
    byte_string m_directory;
    byte_string m_data;
    std::size_t m_block_start = 0;
    std::uint32_t m_values = 0;
};

void append_value(byte_string& data, const cell_value& value, value_type type) {
    switch (type) {
    case value_type::number: return Tesvil::append_compressed_integral(data, std::get<std::int64_t>(value));
    case value_type::integer: return Tesvil::append_little_endian<std::int32_t>(data, std::get<std::int64_t>(value));
    case value_type::flag: return data.push_back(std::get<std::int64_t>(value) != 0);
    case value_type::text: return Tesvil::append_wide_string(data, std::get<std::wstring>(value));
    case value_type::bytes: return Tesvil::append_byte_string(data, Tesvil::as_text(std::get<byte_string>(value)));
    }
}

class column_writer {
public:
    explicit column_writer(const column_schema& schema) : m_schema(schema) {}

    /// Takes all consecutive rows that share the value, so that no block of an indexed column starts among them.
    void add_run(const cell_value& value, std::uint32_t rows) {
        if (m_schema.is_indexed)
            check_order(value);
        const std::uint32_t rows_per_value = m_schema.is_grouped() ? rows : 1;
        for (std::uint32_t done = 0; done < rows; done += rows_per_value) {
            if (m_blocks.is_block_full() && (done == 0 || !m_schema.is_indexed))
                start_block(value);
            add_value(value, rows_per_value);
        }
    }

    byte_string finish() {
        container_writer parts = m_blocks.finish(kRowDirectoryPart, m_row, m_schema.is_scrambled());
        if (m_schema.is_indexed) {
            append_u32(m_first_values, kSentinelKey);
            parts.add(kValueDirectoryPart, m_first_values);
        }
        return parts.bytes();
    }

private:
    void check_order(const cell_value& value) {
        const std::int64_t key = std::get<std::int64_t>(value);
        if (key < m_last_key || key == kSentinelKey)
            throw std::logic_error(std::string(m_schema.name) + " is out of order in row " + std::to_string(m_row));
        m_last_key = key;
    }

    void start_block(const cell_value& first_value) {
        m_blocks.start_block(m_row);
        if (m_schema.is_indexed)
            append_u32(m_first_values, std::get<std::int64_t>(first_value));
    }

    void add_value(const cell_value& value, std::uint32_t rows) {
        byte_string& data = m_blocks.next_value();
        if (m_schema.is_grouped())
            Tesvil::append_compressed_integral(data, rows);
        append_value(data, value, m_schema.type);
        m_row += rows;
    }

    const column_schema& m_schema;
    block_writer m_blocks;
    byte_string m_first_values;
    std::uint32_t m_row = kFirstRow;
    std::int64_t m_last_key = 0;
};

byte_string encode_table(const std::string& name, const table_content& table) try {
    container_writer columns;
    for (const column_content& column : table.columns())
        if (column.is_stored())
            columns.add(column.schema().name, encode_column(column, table.row_count()));
    return columns.bytes();
} catch (const std::logic_error& error) {
    throw std::logic_error("table " + name + ": " + error.what());
}

void append_index_entry(byte_string& data, std::uint32_t key, const std::vector<std::uint32_t>& values) {
    if (key == kSentinelKey)
        throw std::logic_error("index key is too large");
    std::string list;
    for (const std::uint32_t value : values)
        Tesvil::append_compressed_integral(list, value);
    Tesvil::append_compressed_integral(data, key);
    Tesvil::append_byte_string(data, list);
}

} // namespace

byte_string encode_column(const column_content& column, std::uint32_t row_count) {
    column_writer writer(column.schema());
    for (std::uint32_t row = kFirstRow; row <= row_count;) {
        const cell_value value = column.at(row);
        const std::uint32_t first_row = row++;
        while (row <= row_count && column.at(row) == value)
            ++row;
        writer.add_run(value, row - first_row);
    }
    return writer.finish();
}

byte_string encode_index(const index_content& index) {
    block_writer blocks;
    for (const auto& [key, values] : index.lists()) {
        if (blocks.is_block_full())
            blocks.start_block(key);
        append_index_entry(blocks.next_value(), key, values);
    }
    return blocks.finish(kKeyDirectoryPart, kSentinelKey, false).bytes();
}

byte_string encode_table_set(const table_set_content& content) {
    container_writer parts;
    for (const auto& [name, table] : content.tables)
        parts.add(name, encode_table(name, table));
    for (const auto& [name, index] : content.indexes)
        parts.add(name, encode_index(index));
    return parts.bytes();
}

} // namespace VeskData
