#pragma once

#include "data/format/constants.h"
#include "data/format/schema.h"
#include "data/storage/data_cursor.h"
#include "data/storage/srv_data_file_gen.h"

#include <cstdint>

namespace VeskData {

/// A position in a column. It costs nothing to make, belongs to one thread at a time and must not outlive the table.
/// A row that does not exist is no error: the move returns false. Malformed data raises.
///
/// Rows are passed in groups that share a value; in a separate column every row is a group of its own.
class srv_fld_data_file_gen::data_file {
public:
    /// Null stands for an optional column that the file lacks: it has no rows.
    explicit data_file(const srv_fld_data_file_gen* column);

    bool exists() const { return m_column != nullptr; }
    const srv_fld_data_file_gen* column() const { return m_column; }
    std::uint32_t first_row() const { return m_first_row; }
    std::uint32_t end_row() const { return m_end_row; }

    bool seek(std::uint32_t row) {
        if ((row < m_group.first_row || row >= m_group.end_row) && !find_group(row))
            return false;
        m_row = row;
        return true;
    }

    bool skip(std::uint32_t rows) { return rows < m_end_row - m_row && seek(m_row + rows); }

    /// Moves to the first row whose value is not less than the given one. Only for indexed columns.
    bool seek_value(std::uint32_t value);

    std::uint32_t row() const { return m_row; }
    /// The rows left in the group, the current one included.
    std::uint32_t same_value_rows() const { return m_group.end_row - m_row; }
    std::uint32_t group_first_row() const { return m_group.first_row; }
    std::uint32_t group_end_row() const { return m_group.end_row; }

    /// The stored bytes from the current value to the end of the column; none before the first move.
    Tesvil::byte_span remaining_data() const { return {m_group.value, m_data_end}; }

    /// Counts the rows from the current one on for which `fails(stored bytes of the value)` holds, without moving.
    /// A filter passes over rows this way without decoding them.
    template <class Predicate>
    std::uint32_t count_rows_while(Predicate fails) const {
        value_group group = m_group;
        data_cursor cursor = value_cursor();
        for (;;) {
            skip_value(cursor);
            if (!fails(Tesvil::byte_span(group.value, cursor.position())))
                return group.first_row > m_row ? group.first_row - m_row : 0;
            if (group.end_row == m_end_row)
                return m_end_row - m_row;
            group = read_group(cursor, group.end_row);
        }
    }

protected:
    bool is_positioned() const { return m_group.end_row != 0; }
    data_cursor value_cursor() const { return cursor_at(m_group.value); }

private:
    struct value_group {
        const std::uint8_t* value = nullptr;
        std::uint32_t first_row = 0;
        std::uint32_t end_row = 0;
    };

    data_cursor cursor_at(const std::uint8_t* position) const { return {position, m_data_end, m_scramble}; }

    [[gnu::always_inline]] void skip_value(data_cursor& cursor) const {
        if (m_type == value_type::number)
            cursor.read_number();
        else if (m_type == value_type::integer)
            cursor.take(sizeof(std::int32_t));
        else
            cursor.take(m_type == value_type::flag ? 1 : cursor.read_number());
    }

    /// Leaves the cursor at the group's value.
    [[gnu::always_inline]] value_group read_group(data_cursor& cursor, std::uint32_t first_row) const {
        const std::uint32_t rows = m_is_grouped ? cursor.read_number() : 1;
        if (rows == 0 || rows > m_end_row - first_row)
            throw_data_corrupted();
        return {cursor.position(), first_row, first_row + rows};
    }

    bool find_group(std::uint32_t row);
    void pass_groups_before(std::uint32_t row);
    void pass_values_before(std::uint32_t row);
    bool jump_to_integer(std::uint32_t row);
    bool enter_block(std::uint32_t block);
    bool is_shortly_before(std::uint32_t value) const;

    void stand_on(value_group group) {
        m_group = group;
        m_row = group.first_row;
    }

    const srv_fld_data_file_gen* m_column;
    const std::uint8_t* m_data_end = nullptr;
    value_type m_type = value_type::number;
    bool m_is_grouped = false;
    std::uint8_t m_scramble = 0;
    std::uint32_t m_first_row = 0;
    std::uint32_t m_end_row = 0;

    value_group m_group;
    std::uint32_t m_row = 0;
    std::uint32_t m_block = 0; ///< The one last entered through the directory.
    std::uint32_t m_block_end_row = 0;
};

using column_reader = srv_fld_data_file_gen::data_file;

} // namespace VeskData
