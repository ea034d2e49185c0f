#include "tools/samplecity/tables/Tables.h"

#include "tools/samplecity/words/Grammar.h"

#include <algorithm>

namespace SampleCity {

void AssignUids(Tables& tables) {
    // Far from the rows, so that nothing gets by with taking the one for the other.
    constexpr std::uint32_t kFirstKey = 100'000;
    std::uint32_t tableKey = 0;
    for (auto& [name, table] : tables.tables) {
        const auto isUid = [](const VeskData::column_content& column) { return column.schema().name == "uid_pk"; };
        if (std::ranges::none_of(table.columns(), isUid))
            continue;
        ++tableKey;
        for (std::uint32_t row = 1; row <= table.row_count(); ++row) {
            table.set(row, {"uid_gtk", tableKey});
            table.set(row, {"uid_pk", kFirstKey + row});
        }
    }
}

std::wstring ThemeBannerPath(Index theme) {
    return Concat({L"banners/", std::to_wstring(RowOf(theme)), L".png"});
}

} // namespace SampleCity
