#pragma once

#include "data/storage/field_reader.h"
#include "data/tables/contacts/phone_digest.h"
#include "data/tables/contacts/phone_text.h"

#include <cstdint>
#include <functional>
#include <string_view>

namespace VeskData {

/// The filter policy that passes the rows whose "phone" matches a typed text.
///
/// However a number is written, it matches only if the typed digits follow one another among its own. So it formats
/// only the numbers in which they do.
class phone_column_filter {
public:
    using layout_source = std::function<std::wstring_view(std::uint32_t row)>;

    /// The digest must be of the same part, or null. `layouts_have_digits` tells whether any layout adds digits of its
    /// own to a number.
    phone_column_filter(const table_base& table, const phone_digest* digest, std::wstring_view text,
                        layout_source layout_of, bool layouts_have_digits);

    /// See qit_table_filter::field_filter_base.
    std::uint32_t test(std::uint32_t row);

private:
    std::uint32_t find_candidate(std::uint32_t row) const;
    bool matches(std::uint32_t row);

    text_reader m_phones;
    const phone_digest* m_digest;
    filter_phone m_filter;
    layout_source m_layout_of;
    bool m_has_all_digits; ///< A matching number has those of the typed text.
    phone_digest::run_list m_runs;
};

} // namespace VeskData
