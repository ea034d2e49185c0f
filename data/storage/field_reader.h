#pragma once

#include "core/file/MemoryCursor.h"
#include "data/storage/column_reader.h"
#include "data/storage/table_base.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace VeskData {

/// The empty text that queries refer to when they have no other.
const std::wstring& empty_text();

namespace Private {

template <class T>
inline constexpr value_type kValueType = value_type::number;
template <>
inline constexpr value_type kValueType<std::int32_t> = value_type::integer;
template <>
inline constexpr value_type kValueType<bool> = value_type::flag;
template <>
inline constexpr value_type kValueType<std::wstring> = value_type::text;
template <>
inline constexpr value_type kValueType<byte_string> = value_type::bytes;

inline void decode(data_cursor cursor, std::uint32_t& value) {
    value = cursor.read_number();
}
inline void decode(data_cursor cursor, bool& value) {
    value = cursor.read_byte() != 0;
}
inline void decode(data_cursor cursor, std::int32_t& value) {
    value = Tesvil::load_little_endian<std::int32_t>(cursor.take(sizeof(value)).data());
}
void decode(data_cursor cursor, std::wstring& value);
void decode(data_cursor cursor, byte_string& value);

} // namespace Private

/// A column reader that decodes values of type T, each only when asked and once for each position.
/// A reference or pointer to a value is good until the reader is asked for another row.
template <class T>
class field_reader : public column_reader {
public:
    /// Throws std::logic_error when the schema gives the table no such column of this type.
    field_reader(const table_base& table, std::string_view column)
        : column_reader(table.column(column, Private::kValueType<T>)) {}

    /// The value of the current row; 0, false or empty before the first move.
    const T& value() {
        if (!is_positioned())
            return kNone;
        const data_cursor cursor = value_cursor();
        if (m_decoded != cursor.position()) {
            m_decoded = nullptr; // A failure may leave half a value behind.
            Private::decode(cursor, m_value);
            m_decoded = cursor.position();
        }
        return m_value;
    }

    /// The value of that row; 0, false or empty when there is no such row or column.
    const T& at(std::uint32_t row) { return seek(row) ? value() : kNone; }

private:
    static inline const T kNone{};

    T m_value{};
    const std::uint8_t* m_decoded = nullptr; ///< Where m_value came from.
};

using number_reader = field_reader<std::uint32_t>;
using integer_reader = field_reader<std::int32_t>;
using flag_reader = field_reader<bool>;
using bytes_reader = field_reader<byte_string>;

class text_reader : public field_reader<std::wstring> {
public:
    using field_reader::field_reader;

    /// Null when there is no such row or column.
    const wchar_t* at_or_null(std::uint32_t row) { return seek(row) ? value().c_str() : nullptr; }
};

/// Consecutive rows.
struct row_range {
    std::uint32_t first = 0;
    std::uint32_t count = 0;

    /// 0 when there are none.
    std::uint32_t last() const { return count == 0 ? 0 : first + count - 1; }

    bool operator==(const row_range&) const = default;
};

/// Reads an indexed column in both directions: from a row to its key, and from a key to its rows.
class key_reader : public number_reader {
public:
    using field_reader::field_reader;

    /// Moves to the first row of exactly that key.
    bool seek_key(std::uint32_t key) { return seek_value(key) && value() == key; }

    /// Both give 0 when there is none.
    std::uint32_t key_of(std::uint32_t row) { return at(row); }
    std::uint32_t first_row_of(std::uint32_t key) { return seek_key(key) ? row() : 0; }

    /// For grouped columns: the rows of a key, and the rows from the current one on that share its key.
    row_range rows_of(std::uint32_t key, row_range none = {}) {
        return seek_key(key) ? row_range{row(), same_value_rows()} : none;
    }
    std::uint32_t run_length() const { return same_value_rows(); }

    /// For grouped columns: all rows that share a row's key.
    row_range run_around(std::uint32_t row) {
        return seek(row) ? row_range{group_first_row(), group_end_row() - group_first_row()} : row_range{};
    }
};

/// Base of the queries that answer for any row from readers of their own:
///     number_reader m_type{table(), "type"};
/// Like every query it belongs to one thread at a time and must not outlive its table.
class row_query {
public:
    explicit row_query(const table_base& table) : m_table(table) {}

protected:
    const table_base& table() const { return m_table; }

private:
    const table_base& m_table;
};

} // namespace VeskData
