#include "data/tables/contacts/phone_column_filter.h"

#include "core/text/Characters.h"
#include "data/query/qit_table_filter.h"

#include <algorithm>

namespace VeskData {
namespace {

/// A digit and its two neighbours.
constexpr std::size_t kProbedDigits = 3;
constexpr std::uint8_t kLongestShortNumber = 0x7F;

bool is_stored_digit(std::uint8_t byte) {
    return IsDigit(byte ^ kScrambleByte);
}

/// The places that hold this digit, or something that may stand between two digits.
lane_mask digit_or_gap(const std::uint8_t* places, std::uint8_t digit) {
    const byte_lanes bytes = load_lanes(places);
    return (bytes == digit) | ((bytes ^ kScrambleByte) - '0' > '9' - '0');
}

bool starts_with_digits(const std::uint8_t* position, const std::uint8_t* end, Tesvil::byte_span digits) {
    for (const std::uint8_t digit : digits) {
        position = std::find_if(position, end, is_stored_digit);
        if (position == end || *position++ != digit)
            return false;
    }
    return true;
}

/// An offset before which no text that holds the digits ends: that of their second, or else the limit.
std::size_t find_digits(Tesvil::byte_span data, std::size_t limit, Tesvil::byte_span digits) {
    if (data.size() < kProbedDigits)
        return 0;
    const std::uint8_t before = digits[0], middle = digits[1], after = digits[2];
    const auto may_match = [=](const std::uint8_t* at) {
        return digit_or_gap(at - 1, before) & (load_lanes(at) == middle) & digit_or_gap(at + 1, after);
    };
    const auto matches = [&](const std::uint8_t* at) {
        return *at == middle && starts_with_digits(at, data.data() + data.size(), digits.subspan(1));
    };
    return 1 + find_in_lanes(data.subspan(1, std::min(limit, data.size() - 2)), may_match, matches);
}

/// Whether a stored text is just its length, its number of characters and their low bytes. In any other a letter may
/// look like a digit, and hide that the digits around it follow one another.
bool is_narrow_text(Tesvil::byte_span stored) {
    return stored.size() == 1 ||
           (stored.size() <= kLongestShortNumber && stored.size() == (stored[1] ^ kScrambleByte) + std::size_t{2});
}

} // namespace

phone_column_filter::phone_column_filter(const table_base& table, std::wstring_view text, layout_source layout_of,
                                         bool layouts_have_digits)
    : m_phones(table, "phone"), m_filter(text), m_layout_of(std::move(layout_of)) {
    if (m_filter.digits().size() < kProbedDigits || (layouts_have_digits && m_filter.depends_on_layout()))
        return;
    for (const wchar_t digit : m_filter.digits())
        m_digits.push_back(static_cast<std::uint8_t>(digit ^ kScrambleByte));
}

std::uint32_t phone_column_filter::test(std::uint32_t row) {
    if (!m_phones.seek(row))
        return kNoMoreRows;
    std::uint32_t distance = m_digits.empty() ? 0 : rows_without_digits(m_lookahead.bytes_at(row));
    if (distance == 0 && !m_filter.match(m_phones.value(), m_filter.depends_on_layout() ? m_layout_of(row) : L""))
        distance = 1;
    m_lookahead.note_answer(row, distance);
    return distance;
}

std::uint32_t phone_column_filter::rows_without_digits(std::size_t lookahead) const {
    const Tesvil::byte_span data = m_phones.remaining_data();
    const std::uint8_t* clear_end = data.data() + find_digits(data, lookahead, m_digits);
    return m_phones.count_rows_while([clear_end](Tesvil::byte_span value) {
        return value.data() + value.size() <= clear_end && is_narrow_text(value);
    });
}

} // namespace VeskData
