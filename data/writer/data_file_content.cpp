#include "data/writer/data_file_content.h"

#include "core/file/CompressedWriter.h"
#include "core/file/Crc32.h"
#include "data/writer/container_writer.h"
#include "data/writer/table_encoding.h"

#include <fstream>
#include <stdexcept>
#include <type_traits>

namespace VeskData {
namespace {

void write(byte_string& part, std::uint32_t number) {
    Tesvil::append_compressed_integral(part, number);
}
void write(byte_string& part, double date) {
    write(part, static_cast<std::uint32_t>(date));
}
void write(byte_string& part, bool flag) {
    write(part, std::uint32_t{flag});
}
void write(byte_string& part, std::uint16_t word) {
    Tesvil::append_little_endian<std::uint16_t>(part, word);
}
void write(byte_string& part, const std::wstring& text) {
    Tesvil::append_wide_string(part, text);
}
void write(byte_string& part, const std::string& text) {
    Tesvil::append_byte_string(part, text);
}
void write(byte_string& part, const byte_string& bytes) {
    append(part, bytes);
}

void write(byte_string& part, std::span<const std::uint32_t> numbers) {
    for (const std::uint32_t number : numbers)
        Tesvil::append_little_endian<std::uint32_t>(part, number);
}

void write(byte_string& part, traffic_side side) {
    Tesvil::append_byte_string(part, side == traffic_side::left ? "l" : "r");
}

void write(byte_string& part, const std::vector<phone_prefix_replacement>& pairs) {
    for (const auto& [prefix, replacement] : pairs) {
        write(part, prefix);
        write(part, replacement);
    }
}

void write(byte_string& part, const map_reference& reference) {
    write(part, reference.text);
    write(part, reference.numbers);
}

template <class Field>
byte_string encode_value(const Field& field) {
    byte_string part;
    write(part, field);
    return part;
}

/// The offset is that of the block in the file; it matters only with an alignment.
byte_string encode_block(const byte_string& data, std::uint32_t offset = 0, std::uint32_t alignment = 1) {
    byte_string block = encode_value(Tesvil::crc32::of(data));
    block.resize(block.size() + padding_before(offset + block.size(), alignment));
    append(block, data);
    return block;
}

byte_string encode_header(const data_file_header& header) {
    container_writer keys;
    visit_header_keys(header, [&]<class Field>(std::string_view key, const Field& field, bool required) {
        if (required || field != Field())
            keys.add(key, encode_value(field));
    });
    byte_string data = {kHeaderVersion, 0};
    append(data, encode_block(keys.bytes()));
    return data;
}

byte_string encode_options(const data_file_options& options) {
    container_writer keys;
    visit_option_keys(options, [&](std::string_view key, const auto& field) { keys.add(key, encode_value(field)); });
    return keys.bytes();
}

byte_string encode_main(const data_file_content& content) {
    container_writer parts;
    parts.add(kTablesPart, encode_table_set(content.tables));
    if (content.options)
        parts.add(kOptionsPart, encode_options(*content.options));
    for (const auto& [name, part] : content.parts)
        parts.add(name, part);
    return parts.bytes();
}

byte_string encode_quick_block(const table_set_content& tables) {
    if (tables.empty())
        return {};
    return encode_block(container_writer().add(kTablesPart, encode_table_set(tables)).bytes());
}

void append_size(byte_string& file, const byte_string& block) {
    Tesvil::append_little_endian<std::uint32_t>(file, block.size());
}

void append_sized(byte_string& file, const byte_string& block) {
    append_size(file, block);
    append(file, block);
}

void write_file(const std::filesystem::path& path, std::string_view bytes) {
    std::ofstream file(path, std::ios::binary);
    file.write(bytes.data(), bytes.size());
    file.close();
    if (!file)
        throw std::runtime_error("can't write " + path.string());
}

std::string table_text(const table_content& table) {
    std::string text = "row";
    for (const column_content& column : table.columns())
        if (column.is_stored())
            text.append("\t").append(column.schema().name);
    for (std::uint32_t row = kFirstRow; row <= table.row_count(); ++row) {
        text.append("\n").append(std::to_string(row));
        for (const column_content& column : table.columns())
            if (column.is_stored())
                text.append("\t").append(cell_text(column.at(row)));
    }
    return text += '\n';
}

std::string index_text(const index_content& index) {
    std::string text = "key\tvalue\n";
    for (const auto& [key, values] : index.lists())
        for (const std::uint32_t value : values)
            text += std::to_string(key) + '\t' + std::to_string(value) + '\n';
    return text;
}

} // namespace

byte_string encode_data_file(const data_file_content& content) {
    const byte_string header = encode_block(encode_header(content.header));
    const byte_string main = encode_block(encode_main(content));

    byte_string file(kSignature.begin(), kSignature.end());
    append_size(file, header);
    append_size(file, main);
    append(file, header);
    append(file, main);
    append_sized(file, encode_quick_block(content.quick_tables));
    if (!content.aligned_data.empty())
        append_sized(file,
                     encode_block(content.aligned_data, file.size() + sizeof(std::uint32_t), kAlignedDataAlignment));
    return file;
}

void write_data_file(const data_file_content& content, const std::filesystem::path& path) {
    write_file(path, Tesvil::as_text(encode_data_file(content)));
}

void dump_data_file(const data_file_content& content, const std::filesystem::path& folder) {
    std::filesystem::create_directories(folder);
    for (const table_set_content* block : {&content.tables, &content.quick_tables}) {
        for (const auto& [name, table] : block->tables)
            write_file(folder / (name + ".tsv"), table_text(table));
        for (const auto& [name, index] : block->indexes)
            write_file(folder / (name + ".tsv"), index_text(index));
    }
}

} // namespace VeskData
