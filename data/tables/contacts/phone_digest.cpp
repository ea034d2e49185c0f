#include "data/tables/contacts/phone_digest.h"

#include "core/text/Characters.h"
#include "data/storage/field_reader.h"

#include <algorithm>

namespace VeskData {
namespace {

void visit_runs(std::wstring_view text, auto visit) {
    std::uint32_t run = 0;
    std::size_t digits = 0;
    for (const wchar_t character : text) {
        if (!IsDigit(character))
            continue;
        run = run % 100 * 10 + (character - L'0');
        if (++digits >= 3)
            visit(static_cast<std::uint16_t>(run));
    }
}

} // namespace

phone_digest::phone_digest(const table_part& part) : table_base(part) {
    text_reader phones(*this, "phone");
    for (bool found = phones.seek(kFirstRow); found; found = phones.skip(1))
        visit_runs(phones.value(), [&](std::uint16_t run) {
            if (m_rows[run].empty() || m_rows[run].back() != phones.row())
                m_rows[run].push_back(phones.row());
        });
    for (auto& rows : m_rows)
        rows.shrink_to_fit();
}

phone_digest::run_list phone_digest::runs_of(std::wstring_view text) {
    run_list runs;
    visit_runs(text, [&runs](std::uint16_t run) { runs.push_back(run); });
    return runs;
}

std::uint32_t phone_digest::find_candidate(std::uint32_t row, const run_list& runs) const {
    for (std::size_t agreed = 0, next = 0; agreed < runs.size(); next = (next + 1) % runs.size()) {
        const std::vector<std::uint32_t>& rows = m_rows[runs[next]];
        const auto found = std::ranges::lower_bound(rows, row);
        if (found == rows.end())
            return table_row_count() + kFirstRow;
        agreed = *found == row ? agreed + 1 : 1;
        row = *found;
    }
    return row;
}

} // namespace VeskData
