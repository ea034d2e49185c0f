#include "data/tables/contacts/phone_column_filter.h"

#include "core/text/Characters.h"
#include "data/query/qit_table_filter.h"

#include <algorithm>

namespace VeskData {
namespace {

/// Whether the digits follow one another in the text, whatever stands between them.
bool has_digits(std::wstring_view text, std::wstring_view digits) {
    const auto starts_here = [digits](std::wstring_view rest) {
        std::size_t found = 0;
        for (std::size_t at = 0; at < rest.size() && found < digits.size(); ++at)
            if (IsDigit(rest[at]) && rest[at] != digits[found++])
                return false;
        return found == digits.size();
    };
    for (; text.size() >= digits.size(); text.remove_prefix(1))
        if (digits.empty() || (text.front() == digits.front() && starts_here(text)))
            return true;
    return false;
}

} // namespace

phone_column_filter::phone_column_filter(const table_base& table, const phone_digest* digest, std::wstring_view text,
                                         layout_source layout_of, bool layouts_have_digits)
    : m_phones(table, "phone"), m_digest(digest), m_filter(text), m_layout_of(std::move(layout_of)),
      m_has_all_digits(!layouts_have_digits || !m_filter.depends_on_layout()) {
    if (m_has_all_digits)
        m_runs = phone_digest::runs_of(m_filter.digits());
}

std::uint32_t phone_column_filter::test(std::uint32_t row) {
    if (const std::uint32_t candidate = find_candidate(row); candidate > row)
        return candidate - row;
    if (!m_phones.seek(row))
        return kNoMoreRows;
    return matches(row) ? 0 : 1;
}

std::uint32_t phone_column_filter::find_candidate(std::uint32_t row) const {
    if (!m_digest)
        return row;
    return m_filter.is_of_local_number() ? m_digest->find_local_candidate(row, m_runs)
                                         : m_digest->find_candidate(row, m_runs);
}

bool phone_column_filter::matches(std::uint32_t row) {
    const std::wstring& phone = m_phones.value();
    return (!m_has_all_digits || has_digits(phone, m_filter.digits())) &&
           m_filter.match(phone, m_filter.depends_on_layout() ? m_layout_of(row) : L"");
}

} // namespace VeskData
