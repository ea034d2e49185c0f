#include "data/query/qit_table_scan.h"

#include <algorithm>

namespace VeskData {

void qit_table_scan::fk_field_scan::resolve() {
    const std::uint32_t key = m_key.value();
    m_resolved_key = key != 0 && m_referenced.seek(key) ? key : 0;
}

template <class T>
qit_table_scan::data_field_scan<T>& qit_table_scan::add_field(std::string_view column) {
    auto owned = std::make_unique<data_field_scan<T>>(*this, column);
    data_field_scan<T>& field = *owned;
    m_fields.push_back(std::move(owned));
    if (field.exists()) {
        m_first_row = std::max(m_first_row, field.reader().first_row());
        m_end_row = std::min(m_end_row, field.reader().end_row());
    }
    return field;
}

number_field& qit_table_scan::add_number(std::string_view column) {
    return add_field<std::uint32_t>(column);
}

integer_field& qit_table_scan::add_integer(std::string_view column) {
    return add_field<std::int32_t>(column);
}

flag_field& qit_table_scan::add_flag(std::string_view column) {
    return add_field<bool>(column);
}

text_field& qit_table_scan::add_text(std::string_view column) {
    return add_field<std::wstring>(column);
}

bytes_field& qit_table_scan::add_bytes(std::string_view column) {
    return add_field<byte_string>(column);
}

qit_table_scan::fk_field_scan& qit_table_scan::add_fk_scan(std::string_view column, qit_table_scan& referenced) {
    return *m_joins.emplace_back(std::make_unique<fk_field_scan>(add_number(column), referenced));
}

bool qit_table_scan::search(std::uint32_t row) {
    if (row < m_first_row || row >= m_end_row)
        return false;
    m_row = row;
    for (const auto& join : m_joins)
        join->resolve();
    return true;
}

} // namespace VeskData
