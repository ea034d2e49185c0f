#include "data/query/qit_table_idxfilter.h"

namespace VeskData {

number_field& qit_table_idxfilter::add_index_filter(std::string_view column, reach kind) {
    m_key_field = &add_number(column);
    m_reach = kind;
    add_free_filter(covered_rows{*this});
    return *m_key_field;
}

bool qit_table_idxfilter::seek_key(std::uint32_t key) {
    m_key = key;
    m_start_row.reset();
    if (!m_key_field || !m_key_field->reader().seek_value(key))
        return false;
    const std::uint32_t first_row = m_key_field->reader().row();
    return covers(first_row) && search(first_row);
}

bool qit_table_idxfilter::seek(std::uint32_t row) {
    m_key.reset();
    m_start_row = row;
    return m_key_field && search(row);
}

bool qit_table_idxfilter::covers(std::uint32_t row) {
    if (!m_key)
        return row == m_start_row;
    number_reader& keys = m_key_field->reader();
    if (!keys.seek(row))
        return false;
    return m_reach == reach::data_field_idxfilter ? keys.value() == *m_key : *m_key != 0 && keys.value() >= *m_key;
}

} // namespace VeskData
