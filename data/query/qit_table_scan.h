#pragma once

#include "data/storage/field_reader.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace VeskData {

/// Stands on one row of a table and owns the field cursors that read it. A query class derives from it:
///     number_field& m_length = add_number("length");
/// Moving is only a range check; a column is touched when its value is asked for. A failed move leaves the iterator
/// where it was. It belongs to one thread at a time and must not outlive its table.
class qit_table_scan {
public:
    class field_scan_base {
    public:
        virtual ~field_scan_base() = default;
    };

    /// One column at the iterator's row. An optional column that the file lacks reads as 0, false or empty.
    template <class T>
    class data_field_scan : public field_scan_base {
    public:
        data_field_scan(const qit_table_scan& scan, std::string_view column)
            : m_scan(scan), m_reader(scan.table(), column) {}

        bool exists() const { return m_reader.exists(); }
        /// The reference is good until the iterator moves.
        const T& value() { return m_reader.at(m_scan.row()); }
        std::uint32_t same_value_rows() { return m_reader.seek(m_scan.row()) ? m_reader.same_value_rows() : 0; }

        /// For filters, which look at rows ahead of the iterator.
        field_reader<T>& reader() { return m_reader; }

    private:
        const qit_table_scan& m_scan;
        field_reader<T> m_reader;
    };

    /// A column of rows of another table, whose iterator it keeps on the row referred to.
    class fk_field_scan {
    public:
        fk_field_scan(data_field_scan<std::uint32_t>& key, qit_table_scan& referenced)
            : m_key(key), m_referenced(referenced) {}

        /// The key, or 0 when the other iterator could not follow it.
        std::uint32_t value() const { return m_resolved_key; }
        void resolve();

    private:
        data_field_scan<std::uint32_t>& m_key;
        qit_table_scan& m_referenced;
        std::uint32_t m_resolved_key = 0;
    };

    explicit qit_table_scan(const table_base& table) : m_table(table) {}
    qit_table_scan(const qit_table_scan&) = delete;
    qit_table_scan& operator=(const qit_table_scan&) = delete;
    virtual ~qit_table_scan() = default;

    const table_base& table() const { return m_table; }

    data_field_scan<std::uint32_t>& add_number(std::string_view column);
    data_field_scan<std::int32_t>& add_integer(std::string_view column);
    data_field_scan<bool>& add_flag(std::string_view column);
    data_field_scan<std::wstring>& add_text(std::string_view column);
    data_field_scan<byte_string>& add_bytes(std::string_view column);
    /// The referenced iterator must outlive this one.
    fk_field_scan& add_fk_scan(std::string_view column, qit_table_scan& referenced);

    /// True when every column that was added has the row.
    virtual bool seek(std::uint32_t row) { return search(row); }
    bool skip(std::uint32_t rows) { return rows < m_end_row - m_row && search(m_row + rows); }
    bool first() { return seek(kFirstRow); }
    bool next() { return skip(1); }
    std::uint32_t row() const { return m_row; }

    /// Calls `visit()` on each row from the first on, until it returns false. Returns the number of calls.
    template <class Visitor>
    std::uint32_t visit_rows(Visitor visit) {
        return first() ? visit_remaining_rows(visit) : 0;
    }

protected:
    /// Stands on the first row from this one on that the iterator accepts; a plain scan takes no other than this.
    virtual bool search(std::uint32_t row);

    std::uint32_t end_row() const { return m_end_row; }

    template <class Visitor>
    std::uint32_t visit_remaining_rows(Visitor& visit) {
        std::uint32_t calls = 1;
        while (visit() && next())
            ++calls;
        return calls;
    }

private:
    template <class T>
    data_field_scan<T>& add_field(std::string_view column);

    const table_base& m_table;
    std::vector<std::unique_ptr<field_scan_base>> m_fields;
    std::vector<std::unique_ptr<fk_field_scan>> m_joins;
    std::uint32_t m_first_row = 0;
    std::uint32_t m_end_row = kSentinelKey;
    std::uint32_t m_row = 0;
};

using number_field = qit_table_scan::data_field_scan<std::uint32_t>;
using integer_field = qit_table_scan::data_field_scan<std::int32_t>;
using flag_field = qit_table_scan::data_field_scan<bool>;
using text_field = qit_table_scan::data_field_scan<std::wstring>;
using bytes_field = qit_table_scan::data_field_scan<byte_string>;

} // namespace VeskData
