#pragma once

#include "data/storage/table_base.h"

#include <array>
#include <bitset>
#include <cstdint>
#include <string_view>
#include <vector>

namespace VeskData {

/// Which runs of three digits the numbers of a table have. A search for a part of a number passes over all rows but
/// those that have the part's own runs.
class phone_digest : public table_base {
public:
    using run_list = std::vector<std::uint16_t>;

    /// Reads the whole column "phone".
    explicit phone_digest(const table_part& part);

    /// Of the text's digits, whatever stands between them; none for fewer than three.
    static run_list runs_of(std::wstring_view text);

    /// The first row from the given one on that may have all the runs, or else the row after the last.
    std::uint32_t find_candidate(std::uint32_t row, const run_list& runs) const;
    /// The same for runs of the local number. All numbers of a city may have those of its area code.
    std::uint32_t find_local_candidate(std::uint32_t row, const run_list& runs) const;

private:
    static constexpr std::uint32_t kRuns = 1000;
    static constexpr std::uint32_t kRowsInGroup = 16;

    /// The whole numbers of each few rows.
    std::vector<std::bitset<kRuns>> m_groups;
    /// The rows of all runs of local numbers, ascending for each run, and where those of a run start.
    std::vector<std::uint32_t> m_local_rows;
    std::array<std::uint32_t, kRuns + 1> m_local_starts{};
};

/// These two are made when the first such search asks for them.
using contact_phone_digest = stored_as<"fil_contact", phone_digest>;
using old_phone_digest = stored_as<"fil_phone", phone_digest>;

} // namespace VeskData
