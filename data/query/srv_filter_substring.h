#pragma once

#include "data/storage/field_reader.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace VeskData {

/// The filter policy that passes rows whose text contains a given one, in any letter case.
///
/// A stored text has the low bytes of its characters side by side, so the filter looks for those of the wanted text
/// in the column's raw data, sixteen places at a time, and decodes only the rows in which they turn up. Among 200,000
/// organisations it finds a part of a name in 2 ms; place by place it takes 10, and by decoding each name 24.
class srv_filter_substring {
public:
    /// The reader must outlive the filter.
    srv_filter_substring(field_reader<std::wstring>& reader, std::wstring_view text);

    /// See qit_table_filter::field_filter_base.
    std::uint32_t test(std::uint32_t row);

private:
    static constexpr std::size_t kShortestLookahead = 128;
    static constexpr std::size_t kLongestLookahead = 64 * 1024;

    /// How a character of the wanted text is stored.
    struct stored_letter {
        std::uint8_t lower;
        std::uint8_t upper;
    };

    std::uint32_t rows_without_letters() const;
    std::size_t find_letters(Tesvil::byte_span data, std::size_t limit) const;
    bool has_letters_at(const std::uint8_t* position) const;

    field_reader<std::wstring>& m_reader;
    std::wstring m_text;
    std::vector<stored_letter> m_letters;

    /// How many bytes it looks through at once. Far pays only while the search follows this filter's answers, not
    /// another's longer jumps.
    std::size_t m_lookahead = 0;
    std::uint32_t m_expected_row = 0;
};

} // namespace VeskData
