#pragma once

#include "data/query/raw_scan.h"
#include "data/storage/field_reader.h"
#include "data/tables/contacts/phone_text.h"

#include <cstdint>
#include <functional>
#include <string_view>

namespace VeskData {

/// The filter policy that passes the rows whose "phone" matches a typed text.
///
/// However a number is written, it matches only if the typed digits follow one another among its own. The filter looks
/// for them in the column's raw data and formats only the numbers in which they turn up.
class phone_column_filter {
public:
    using layout_source = std::function<std::wstring_view(std::uint32_t row)>;

    /// `layouts_have_digits` tells whether any layout adds digits of its own to a number.
    phone_column_filter(const table_base& table, std::wstring_view text, layout_source layout_of,
                        bool layouts_have_digits);

    /// See qit_table_filter::field_filter_base.
    std::uint32_t test(std::uint32_t row);

private:
    std::uint32_t rows_without_digits(std::size_t lookahead) const;

    text_reader m_phones;
    filter_phone m_filter;
    layout_source m_layout_of;
    byte_string m_digits; ///< As they are stored; empty when every number must be formatted.
    raw_lookahead m_lookahead;
};

} // namespace VeskData
