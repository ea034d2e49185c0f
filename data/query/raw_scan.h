#pragma once

#include "core/file/Bytes.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>

/// For the filters that pass over rows by looking at a column's stored bytes instead of decoding them.
namespace VeskData {

/// Sixteen bytes that the compiler compares in one instruction, and the outcome for each.
using byte_lanes = std::uint8_t __attribute__((vector_size(16)));
using lane_mask = decltype(byte_lanes() == byte_lanes());

inline byte_lanes load_lanes(const std::uint8_t* bytes) {
    byte_lanes lanes;
    std::memcpy(&lanes, bytes, sizeof(lanes));
    return lanes;
}

inline bool any_lane(lane_mask mask) {
    using word_lanes = std::uint64_t __attribute__((vector_size(16)));
    const auto words = reinterpret_cast<word_lanes>(mask);
    return (words[0] | words[1]) != 0;
}

/// The offset of the first of the places for which `matches(place)` holds, or else their number.
/// `may_match(place)` gives a mask for sixteen places at once, and spares `matches` those that it rules out.
template <class Sieve, class Predicate>
std::size_t find_in_lanes(Tesvil::byte_span places, Sieve may_match, Predicate matches) {
    std::size_t offset = 0;
    for (; offset + sizeof(byte_lanes) <= places.size(); offset += sizeof(byte_lanes)) {
        const lane_mask mask = may_match(&places[offset]);
        if (!any_lane(mask))
            continue;
        for (std::size_t lane = 0; lane < sizeof(byte_lanes); ++lane)
            if (mask[lane] && matches(&places[offset + lane]))
                return offset + lane;
    }
    while (offset < places.size() && !matches(&places[offset]))
        ++offset;
    return offset;
}

/// How far a filter looks. Far pays only while the search follows this filter's answers, not another's longer jumps.
class raw_lookahead {
public:
    std::size_t bytes_at(std::uint32_t row) {
        return m_bytes = std::clamp(row == m_expected_row ? 2 * m_bytes : 0, kShortest, kLongest);
    }

    void note_answer(std::uint32_t row, std::uint32_t distance) { m_expected_row = row + std::max(distance, 1U); }

private:
    static constexpr std::size_t kShortest = 128;
    static constexpr std::size_t kLongest = 64 * 1024;

    std::size_t m_bytes = 0;
    std::uint32_t m_expected_row = 0;
};

} // namespace VeskData
