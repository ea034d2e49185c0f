#include "data/query/qit_table_filter.h"

#include "data/query/srv_filter_substring.h"

namespace VeskData {

text_field& qit_table_filter::add_substring_filter(std::string_view column, std::wstring_view text) {
    text_field& field = add_text(column);
    if (!text.empty())
        add_free_filter(srv_filter_substring(field.reader(), text));
    return field;
}

bool qit_table_filter::search(std::uint32_t row) {
    while (row < end_row()) {
        const std::uint32_t distance = distance_to_candidate(row);
        if (distance == 0)
            return qit_table_scan::search(row);
        if (distance >= end_row() - row)
            break;
        row += distance;
    }
    return false;
}

std::uint32_t qit_table_filter::distance_to_candidate(std::uint32_t row) {
    for (const auto& filter : m_filters)
        if (const std::uint32_t distance = filter->test(row); distance != 0)
            return distance;
    return 0;
}

} // namespace VeskData
