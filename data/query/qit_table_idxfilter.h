#pragma once

#include "data/query/qit_table_filter.h"

#include <cstdint>
#include <optional>
#include <string_view>

namespace VeskData {

/// A filtered iterator over a table with an indexed column, which jumps to the rows of a key. After `seek_key`,
/// `next` walks on as far as the index filter lets it; after `seek` it covers that one row. Without an index filter
/// both fail.
class qit_table_idxfilter : public qit_table_filter {
public:
    using qit_table_filter::qit_table_filter;
    /// Starts with `add_idxfilter` on the column.
    qit_table_idxfilter(const table_base& table, std::string_view column) : qit_table_filter(table) {
        add_idxfilter(column);
    }

    /// The index filter that covers exactly the rows of the key. Returns the key's field.
    number_field& add_idxfilter(std::string_view column) {
        return add_index_filter(column, reach::data_field_idxfilter);
    }

    /// The index filter that starts at the key, or at the next larger one, and covers all later rows: the caller
    /// watches the returned field to see the key change. Key 0 covers nothing.
    number_field& add_idxstart(std::string_view column) { return add_index_filter(column, reach::data_field_idxstart); }

    bool seek_key(std::uint32_t key);
    bool seek(std::uint32_t row) override;

    /// The indexed column's value in the current row. Needs an index filter.
    std::uint32_t key() { return m_key_field->value(); }

    /// Calls `visit()` on each row that `seek_key` covers, until it returns false. Returns the number of calls.
    template <class Visitor>
    std::uint32_t visit_key(std::uint32_t key, Visitor visit) {
        return seek_key(key) ? visit_remaining_rows(visit) : 0;
    }

private:
    enum class reach { data_field_idxfilter, data_field_idxstart };

    /// Lets the covered rows pass.
    struct covered_rows {
        std::uint32_t test(std::uint32_t row) const { return owner.covers(row) ? 0 : kNoMoreRows; }

        qit_table_idxfilter& owner;
    };

    number_field& add_index_filter(std::string_view column, reach kind);
    bool covers(std::uint32_t row);

    number_field* m_key_field = nullptr;
    reach m_reach = reach::data_field_idxfilter;
    std::optional<std::uint32_t> m_key;       ///< Set by seek_key.
    std::optional<std::uint32_t> m_start_row; ///< Set by seek.
};

} // namespace VeskData
