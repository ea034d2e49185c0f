#include "data/storage/column_reader.h"

#include "data/storage/prefetch.h"

#include <algorithm>
#include <stdexcept>

namespace VeskData {
namespace {

/// Up to this distance in rows or values, reading on is cheaper than asking the directory.
constexpr std::uint32_t kShortDistance = 8;

} // namespace

column_reader::data_file(const srv_fld_data_file_gen* column) : m_column(column) {
    if (!column)
        return;
    m_data_end = m_group.value = column->data().end();
    m_type = column->schema().type;
    m_is_grouped = column->schema().is_grouped();
    m_scramble = column->schema().is_scrambled() ? kScrambleByte : 0;
    m_first_row = column->first_row();
    m_end_row = column->end_row();
}

bool column_reader::find_group(std::uint32_t row) {
    if (row < m_first_row || row >= m_end_row)
        return false;
    if (m_type == value_type::integer && !m_is_grouped)
        return jump_to_integer(row);
    const bool is_shortly_ahead =
        is_positioned() && row >= m_group.end_row && (row < m_block_end_row || row - m_group.end_row < kShortDistance);
    if (!is_shortly_ahead && !enter_block(m_column->directory().find_block(row, m_block)))
        return false;
    if (m_is_grouped)
        pass_groups_before(row);
    else if (row > m_group.first_row)
        pass_values_before(row);
    return true;
}

inline void column_reader::pass_groups_before(std::uint32_t row) {
    value_group group = m_group;
    data_cursor cursor = value_cursor();
    while (row >= group.end_row) {
        skip_value(cursor);
        group = read_group(cursor, group.end_row);
    }
    stand_on(group);
}

inline void column_reader::pass_values_before(std::uint32_t row) {
    data_cursor cursor = value_cursor();
    for (std::uint32_t count = row - m_group.first_row; count > 0; --count)
        skip_value(cursor);
    stand_on({cursor.position(), row, row + 1});
}

// Values of one size need no directory.
inline bool column_reader::jump_to_integer(std::uint32_t row) {
    data_cursor cursor = cursor_at(m_column->block_start(0));
    cursor.take((row - m_first_row) * sizeof(std::int32_t));
    stand_on({cursor.position(), row, row + 1});
    return true;
}

inline bool column_reader::enter_block(std::uint32_t block) {
    const block_directory& directory = m_column->directory();
    if (block >= directory.block_count() || directory.first_key(block) >= m_end_row)
        return false;
    data_cursor cursor = cursor_at(m_column->block_start(block));
    const std::size_t size = directory.data_offset(block + 1) - directory.data_offset(block);
    prefetch_bytes({cursor.position(), std::min<std::size_t>(size, m_data_end - cursor.position())});
    stand_on(read_group(cursor, directory.first_key(block)));
    m_block = block;
    m_block_end_row = directory.first_key(block + 1);
    return true;
}

bool column_reader::seek_value(std::uint32_t value) {
    if (!m_column)
        return false;
    const block_directory* values = m_column->value_directory();
    if (!values)
        throw std::logic_error("column is not indexed: " + std::string(m_column->schema().name));
    // In a separate column the rows of a value may begin in the block before the one that starts with it.
    const std::uint32_t block_key = m_is_grouped || value == 0 ? value : value - 1;
    if (!is_shortly_before(value) && !enter_block(values->find_block(block_key, m_block)))
        return false;

    value_group group = m_group;
    data_cursor cursor = value_cursor();
    while (cursor.read_number() < value) {
        if (group.end_row == m_end_row)
            return false;
        group = read_group(cursor, group.end_row);
    }
    stand_on(group);
    return true;
}

inline bool column_reader::is_shortly_before(std::uint32_t value) const {
    if (!is_positioned())
        return false;
    const std::uint32_t current = value_cursor().read_number();
    return current == value ? m_is_grouped : current < value && value - current <= kShortDistance;
}

} // namespace VeskData
