#include "data/tables/contacts/phone_digest.h"

#include "core/text/Characters.h"
#include "data/storage/field_reader.h"
#include "data/tables/contacts/phone_text.h"

#include <algorithm>
#include <numeric>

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

phone_digest::phone_digest(const table_part& part) : table_base(part), m_groups(table_row_count() / kRowsInGroup + 1) {
    constexpr std::size_t kUsualRuns = 5;
    constexpr std::uint16_t kEndOfRow = kRuns;
    std::vector<std::uint16_t> local; // of all rows, one after the other
    local.reserve((kUsualRuns + 1) * table_row_count());
    text_reader phones(*this, "phone");
    for (bool found = phones.seek(kFirstRow); found; found = phones.skip(1)) {
        auto& group = m_groups[phones.row() / kRowsInGroup];
        visit_runs(phones.value(), [&group](std::uint16_t run) { group.set(run); });
        visit_runs(local_number_of(phones.value()), [&](std::uint16_t run) {
            local.push_back(run);
            ++m_local_starts[run + 1];
        });
        local.push_back(kEndOfRow);
    }

    std::partial_sum(m_local_starts.begin(), m_local_starts.end(), m_local_starts.begin());
    m_local_rows.resize(m_local_starts.back());
    auto ends = m_local_starts;
    std::uint32_t row = kFirstRow;
    for (const std::uint16_t run : local) {
        if (run == kEndOfRow)
            ++row;
        else
            m_local_rows[ends[run]++] = row;
    }
}

phone_digest::run_list phone_digest::runs_of(std::wstring_view text) {
    run_list runs;
    visit_runs(text, [&runs](std::uint16_t run) { runs.push_back(run); });
    return runs;
}

std::uint32_t phone_digest::find_candidate(std::uint32_t row, const run_list& runs) const {
    const auto has_all = [&runs](const auto& group) {
        return std::ranges::all_of(runs, [&group](std::uint16_t run) { return group[run]; });
    };
    const auto start = m_groups.begin() + std::min<std::size_t>(row / kRowsInGroup, m_groups.size());
    const auto found = std::find_if(start, m_groups.end(), has_all);
    const auto first_row = static_cast<std::uint32_t>(found - m_groups.begin()) * kRowsInGroup;
    return found == m_groups.end() ? table_row_count() + kFirstRow : std::max(row, first_row);
}

std::uint32_t phone_digest::find_local_candidate(std::uint32_t row, const run_list& runs) const {
    for (std::size_t agreed = 0, next = 0; agreed < runs.size(); next = (next + 1) % runs.size()) {
        const auto end = m_local_rows.begin() + m_local_starts[runs[next] + 1];
        const auto found = std::lower_bound(m_local_rows.begin() + m_local_starts[runs[next]], end, row);
        if (found == end)
            return table_row_count() + kFirstRow;
        agreed = *found == row ? agreed + 1 : 1;
        row = *found;
    }
    return row;
}

} // namespace VeskData
