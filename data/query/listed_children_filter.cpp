#include "data/query/listed_children_filter.h"

#include <algorithm>
#include <boost/sort/pdqsort/pdqsort.hpp>

namespace VeskData {

listed_children_filter::listed_children_filter(qit_table_filter& children, std::string_view parent_column,
                                               std::vector<std::uint32_t> rows)
    : m_children(children) {
    boost::sort::pdqsort_branchless(rows.begin(), rows.end());
    rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
    m_links.reserve(rows.size());
    number_reader parents(children.table(), parent_column);
    visit_reading_ahead(*parents.column(), rows, [&](std::uint32_t child) {
        if (child != 0 && parents.seek(child))
            m_links.push_back({parents.value(), child});
    });
}

std::uint32_t listed_children_filter::test(std::uint32_t parent) {
    if (first_child(parent) != 0)
        return 0;
    if (remaining().empty())
        return kNoMoreRows;
    // Only in a damaged column does the next child's parent lie behind.
    const std::uint32_t next_parent = remaining().front().parent;
    return next_parent > parent ? next_parent - parent : 1;
}

std::uint32_t listed_children_filter::first_child(std::uint32_t parent) {
    while (m_position < m_links.size() && m_links[m_position].parent < parent)
        ++m_position;
    return find_passing_child(parent);
}

std::uint32_t listed_children_filter::next_child() {
    for (read_ahead& ahead : m_for_parents)
        ahead.expect(remaining(), &link::parent);
    for (read_ahead& ahead : m_for_children)
        ahead.expect(remaining(), &link::child);
    return find_passing_child(m_links[m_position++].parent);
}

std::uint32_t listed_children_filter::find_passing_child(std::uint32_t parent) {
    while (stands_on(parent)) {
        const std::uint32_t child = m_links[m_position].child;
        const std::uint32_t candidate = child == m_passed_child ? child : m_children.find_candidate(child, child + 1);
        if (candidate == child)
            return m_passed_child = child;
        while (m_position < m_links.size() && m_links[m_position].child < candidate)
            ++m_position;
    }
    return 0;
}

} // namespace VeskData
