#include "data/query/qit_table_filter.h"

#include "data/query/srv_filter_substring.h"

#include <algorithm>

namespace VeskData {

text_field& qit_table_filter::add_substring_filter(std::string_view column, std::wstring_view text) {
    text_field& field = add_text(column);
    if (!text.empty())
        add_free_filter(srv_filter_substring(field.reader(), text));
    return field;
}

std::uint32_t qit_table_filter::find_candidate(std::uint32_t row, std::uint32_t limit) {
    while (row < limit) {
        const std::uint32_t distance = row < end_row() ? distance_to_candidate(row) : kNoMoreRows;
        if (distance == 0)
            break;
        row += std::min(distance, kNoMoreRows - row);
    }
    return row;
}

bool qit_table_filter::search(std::uint32_t row) {
    return qit_table_scan::search(find_candidate(row, end_row()));
}

std::uint32_t qit_table_filter::distance_to_candidate(std::uint32_t row) {
    for (const auto& filter : m_filters)
        if (const std::uint32_t distance = filter->test(row); distance != 0)
            return distance;
    return 0;
}

} // namespace VeskData
