#include "tools/samplecity/tables/Tables.h"

#include "tools/samplecity/words/Grammar.h"

#include <algorithm>

namespace SampleCity {
namespace {

std::uint32_t SerialOf(std::string_view table, std::uint32_t row, const Directory& directory) {
    const std::uint32_t serial = table == "org"   ? directory.organisations[row - 1].serial
                                 : table == "fil" ? directory.branches[row - 1].serial
                                                  : 0;
    return serial != 0 ? serial : row;
}

} // namespace

void AssignUids(Tables& tables, const Directory& directory) {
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
            table.set(row, {"uid_pk", kFirstKey + SerialOf(name, row, directory)});
        }
    }
}

std::wstring ThemeBannerPath(Index theme) {
    return Concat({L"banners/", std::to_wstring(RowOf(theme)), L".png"});
}

} // namespace SampleCity
