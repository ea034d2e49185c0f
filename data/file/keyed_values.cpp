#include "data/file/keyed_values.h"

#include "core/file/Compressed.h"
#include "data/file/part_directory.h"

#include <stdexcept>
#include <type_traits>

namespace VeskData {
namespace {

using Tesvil::memory_cursor;

void read(memory_cursor& part, std::uint32_t& number) {
    number = Tesvil::read_compressed_integral(part);
}
void read(memory_cursor& part, double& date) {
    date = Tesvil::read_compressed_integral(part);
}
void read(memory_cursor& part, bool& flag) {
    flag = Tesvil::read_compressed_integral(part) != 0;
}
void read(memory_cursor& part, std::uint16_t& word) {
    word = Tesvil::read_little_endian<std::uint16_t>(part);
}
void read(memory_cursor& part, std::wstring& text) {
    text = Tesvil::read_wide_string(part);
}
void read(memory_cursor& part, std::string& text) {
    text = Tesvil::read_byte_string(part);
}
void read(memory_cursor& part, byte_string& bytes) {
    bytes.assign(part.rest().begin(), part.rest().end());
}

void read(memory_cursor& part, std::vector<std::uint32_t>& numbers) {
    while (!part.at_end())
        numbers.push_back(Tesvil::read_little_endian<std::uint32_t>(part));
}

void read(memory_cursor& part, traffic_side& side) {
    side = Tesvil::read_byte_string(part) == "l" ? traffic_side::left : traffic_side::right;
}

void read(memory_cursor& part, std::vector<phone_prefix_replacement>& pairs) {
    while (!part.at_end() && (pairs.empty() || !pairs.back().prefix.empty()))
        pairs.push_back({Tesvil::read_wide_string(part), Tesvil::read_wide_string(part)});
}

void read(memory_cursor& part, map_reference& reference) {
    read(part, reference.text);
    for (std::uint32_t& number : reference.numbers)
        number = Tesvil::read_little_endian<std::uint32_t>(part);
}

template <class Field>
void read_value(std::string_view key, const Tesvil::file_view& part, Field& field) {
    const byte_string bytes = read_part(part);
    memory_cursor cursor(bytes);
    try {
        read(cursor, field);
    } catch (const std::runtime_error& error) {
        throw std::runtime_error(std::string(error.what()) + " in \"" + std::string(key) + '"');
    }
}

} // namespace

data_file_header read_header_keys(const part_directory& keys) {
    data_file_header header;
    visit_header_keys(header, [&](std::string_view key, auto& field, bool required) {
        if (required || keys.find(key))
            read_value(key, keys.at(key), field);
    });
    if (!keys.find("bvd"))
        header.bvd = header.bd;
    return header;
}

data_file_options read_option_keys(const part_directory& keys) {
    data_file_options options;
    visit_option_keys(options, [&]<class Field>(std::string_view key, Field& field) {
        if (const Tesvil::file_view* part = keys.find(key))
            read_value(key, *part, field);
        else if constexpr (std::is_same_v<Field, std::string>)
            field.clear();
    });
    return options;
}

} // namespace VeskData
