#pragma once

#include "data/query/free_filters.h"
#include "data/storage/read_ahead.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace VeskData {

/// The filter by children for a search that knows beforehand which few children may pass. It reads their parents in
/// one sweep, so that its jumps touch no column. Parents must be asked about in ascending order.
class listed_children_filter : public i_filter_by_children {
public:
    /// The rows may come in any order and more than once. They must pass the iterator's filters as well, and the
    /// iterator must outlive this filter.
    listed_children_filter(qit_table_filter& children, std::string_view parent_column, std::vector<std::uint32_t> rows);

    std::uint32_t test(std::uint32_t parent) override;
    std::uint32_t first_child(std::uint32_t parent) override;
    std::uint32_t next_child() override;

    /// Names a column or index that the user reads for each parent, or for each child, that passes. What the coming
    /// ones need of it is then fetched meanwhile, which saves a search by area a fifth of its time.
    void read_ahead_for_parents(const srv_data_file_gen_base& stored) { m_for_parents.emplace_back(stored); }
    void read_ahead_for_children(const srv_data_file_gen_base& stored) { m_for_children.emplace_back(stored); }

private:
    struct link {
        std::uint32_t parent = 0;
        std::uint32_t child = 0;
    };

    /// The current child and those after it, which have not been tested yet.
    std::span<const link> remaining() const { return std::span(m_links).subspan(m_position); }
    bool stands_on(std::uint32_t parent) const {
        return m_position < m_links.size() && m_links[m_position].parent == parent;
    }
    std::uint32_t find_passing_child(std::uint32_t parent);

    qit_table_filter& m_children;
    std::vector<link> m_links;
    std::size_t m_position = 0;
    std::uint32_t m_passed_child = 0; ///< The last that passed, so that it is not tested again.
    std::vector<read_ahead> m_for_parents;
    std::vector<read_ahead> m_for_children;
};

} // namespace VeskData
