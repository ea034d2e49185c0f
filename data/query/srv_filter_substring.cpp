#include "data/query/srv_filter_substring.h"

#include "core/text/RussianCase.h"
#include "data/query/qit_table_filter.h"

#include <algorithm>
#include <cstring>

namespace VeskData {
namespace {

/// Sixteen bytes that the compiler compares in one instruction, and the outcome for each.
using byte_lanes = std::uint8_t __attribute__((vector_size(16)));
using lane_mask = decltype(byte_lanes() == byte_lanes());

bool any_lane(lane_mask mask) {
    using word_lanes = std::uint64_t __attribute__((vector_size(16)));
    const auto words = reinterpret_cast<word_lanes>(mask);
    return (words[0] | words[1]) != 0;
}

/// One letter of the wanted text, looked for at sixteen places at once.
class letter_probe {
public:
    letter_probe(std::size_t offset, std::uint8_t lower, std::uint8_t upper)
        : m_offset(offset), m_lower(byte_lanes{} + lower), m_upper(byte_lanes{} + upper) {}

    lane_mask hits(const std::uint8_t* starts) const {
        byte_lanes bytes;
        std::memcpy(&bytes, starts + m_offset, sizeof(bytes));
        return (bytes == m_lower) | (bytes == m_upper);
    }

private:
    std::size_t m_offset;
    byte_lanes m_lower;
    byte_lanes m_upper;
};

std::uint8_t stored_low_byte(wchar_t letter) {
    return static_cast<std::uint8_t>(letter ^ kScrambleByte);
}

} // namespace

srv_filter_substring::srv_filter_substring(field_reader<std::wstring>& reader, std::wstring_view text)
    : m_reader(reader), m_text(text) {
    for (const wchar_t letter : text)
        m_letters.push_back({stored_low_byte(ToLowerRu(letter)), stored_low_byte(ToUpperRu(letter))});
}

std::uint32_t srv_filter_substring::test(std::uint32_t row) {
    if (!m_reader.seek(row))
        return kNoMoreRows;
    if (m_text.empty())
        return 0;
    m_lookahead = std::clamp(row == m_expected_row ? 2 * m_lookahead : 0, kShortestLookahead, kLongestLookahead);
    std::uint32_t distance = rows_without_letters();
    if (distance == 0 && FindNoCase(m_reader.value(), m_text) < 0)
        distance = m_reader.same_value_rows();
    m_expected_row = row + std::max(distance, 1U);
    return distance;
}

std::uint32_t srv_filter_substring::rows_without_letters() const {
    const Tesvil::byte_span data = m_reader.remaining_data();
    const std::uint8_t* clear_end = data.data() + find_letters(data, std::min(m_lookahead, data.size()));
    return m_reader.count_rows_while(
        [clear_end](Tesvil::byte_span value) { return value.data() + value.size() <= clear_end; });
}

// The first offset below the limit at which the letters start, or else the limit.
std::size_t srv_filter_substring::find_letters(Tesvil::byte_span data, std::size_t limit) const {
    if (data.size() < m_letters.size())
        return limit;
    const auto probe = [this](std::size_t i) { return letter_probe(i, m_letters[i].lower, m_letters[i].upper); };
    const letter_probe first = probe(0);
    const letter_probe middle = probe(m_letters.size() / 2);
    const letter_probe last = probe(m_letters.size() - 1);

    const std::size_t starts = std::min(limit, data.size() - m_letters.size() + 1);
    for (std::size_t offset = 0; offset < starts;) {
        const std::uint8_t* at = &data[offset];
        const std::size_t end = std::min(offset + sizeof(byte_lanes), starts);
        if (end - offset == sizeof(byte_lanes) && !any_lane(first.hits(at) & middle.hits(at) & last.hits(at)))
            offset = end;
        for (; offset < end; ++offset)
            if (has_letters_at(&data[offset]))
                return offset;
    }
    return limit;
}

bool srv_filter_substring::has_letters_at(const std::uint8_t* position) const {
    for (const stored_letter& letter : m_letters) {
        if (*position != letter.lower && *position != letter.upper)
            return false;
        ++position;
    }
    return true;
}

} // namespace VeskData
