#pragma once

#include "data/storage/table_base.h"

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

namespace VeskData {

/// The rows of a table whose numbers have a run of three digits, for each such run. A search for a part of a number
/// only reads the rows that have all of the part's own runs.
class phone_digest : public table_base {
public:
    using run_list = std::vector<std::uint16_t>;

    /// Reads the whole column "phone".
    explicit phone_digest(const table_part& part);

    /// Of the text's digits, whatever stands between them; none for fewer than three.
    static run_list runs_of(std::wstring_view text);

    /// The first row from the given one on that has all the runs, or else the row after the last.
    std::uint32_t find_candidate(std::uint32_t row, const run_list& runs) const;

private:
    std::array<std::vector<std::uint32_t>, 1000> m_rows; ///< Ascending.
};

/// These two are made when the first such search asks for them.
using contact_phone_digest = stored_as<"fil_contact", phone_digest>;
using old_phone_digest = stored_as<"fil_phone", phone_digest>;

} // namespace VeskData
