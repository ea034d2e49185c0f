#include "data/writer/dump_reader.h"

#include "core/text/Utf8.h"

#include <charconv>
#include <fstream>
#include <stdexcept>

namespace VeskData {
namespace {

constexpr int kHexadecimal = 16;

/// The lines of NAME.tsv, cut at their tabs. It starts on the line of column names.
class dump_lines {
public:
    dump_lines(const std::filesystem::path& folder, std::string_view name)
        : m_file(folder / (std::string(name) + ".tsv")) {
        if (!next())
            throw std::runtime_error("can't read " + std::string(name) + ".tsv in " + folder.string());
    }

    bool next() {
        if (!std::getline(m_file, m_line))
            return false;
        const std::size_t expected = m_cells.size();
        split();
        if (expected != 0 && m_cells.size() != expected)
            throw std::runtime_error("wrong number of cells: " + m_line);
        return true;
    }

    const std::vector<std::string_view>& cells() const { return m_cells; }

private:
    void split() {
        m_cells.clear();
        for (std::size_t start = 0; start <= m_line.size(); start += m_cells.back().size() + 1)
            m_cells.push_back(std::string_view(m_line).substr(start, m_line.find('\t', start) - start));
    }

    std::ifstream m_file;
    std::string m_line;
    std::vector<std::string_view> m_cells;
};

std::int64_t parse_number(std::string_view cell, int base = 10) {
    std::int64_t number = 0;
    const auto [end, error] = std::from_chars(cell.begin(), cell.end(), number, base);
    if (error != std::errc() || end != cell.end())
        throw std::runtime_error("not a number: " + std::string(cell));
    return number;
}

char unescaped(char letter) {
    switch (letter) {
    case 't': return '\t';
    case 'n': return '\n';
    case 'r': return '\r';
    default: return letter;
    }
}

std::wstring parse_text(std::string_view cell) {
    std::string text;
    for (std::size_t i = 0; i < cell.size(); ++i)
        text += cell[i] == '\\' && i + 1 < cell.size() ? unescaped(cell[++i]) : cell[i];
    return Utf8ToWide(text);
}

byte_string parse_bytes(std::string_view cell) {
    byte_string bytes;
    for (std::size_t i = 0; i < cell.size(); i += 2)
        bytes.push_back(static_cast<std::uint8_t>(parse_number(cell.substr(i, 2), kHexadecimal)));
    return bytes;
}

cell_value parse_cell(std::string_view cell, value_type type) {
    switch (type) {
    case value_type::text: return parse_text(cell);
    case value_type::bytes: return parse_bytes(cell);
    default: return parse_number(cell);
    }
}

} // namespace

table_content read_dumped_table(const std::filesystem::path& folder, std::string_view name) {
    dump_lines lines(folder, name);
    table_set_content block;
    table_content& table = block.table(name);
    std::vector<column_content*> columns;
    for (const std::string_view column : std::span(lines.cells()).subspan(1))
        columns.push_back(&table.column(column));

    while (lines.next()) {
        const std::uint32_t row = table.add_row({});
        for (std::size_t i = 0; i < columns.size(); ++i)
            columns[i]->set(row, parse_cell(lines.cells()[i + 1], columns[i]->schema().type));
    }
    return std::move(table);
}

index_content read_dumped_index(const std::filesystem::path& folder, std::string_view name) {
    dump_lines lines(folder, name);
    table_set_content block;
    index_content& index = block.index(name);
    while (lines.next())
        index.add(parse_number(lines.cells().front()), parse_number(lines.cells().back()));
    return std::move(index);
}

} // namespace VeskData
