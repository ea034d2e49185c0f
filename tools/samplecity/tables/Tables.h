#pragma once

#include "data/writer/table_content.h"
#include "tools/samplecity/model/City.h"

namespace SampleCity {

using Tables = VeskData::table_set_content;

// Each fills one family of tables with its indexes.

void FillPlaceTables(Tables& tables, const City& city);
void FillOrganisationTables(Tables& tables, const City& city);
void FillAdvertTables(Tables& tables, const City& city);
void FillTransitTables(Tables& tables, const City& city);
void FillRoadTables(Tables& tables, const City& city);

/// After the adverts: the pictures of the start-up dialog, as tiles or to be shown alone, and the farewell pictures.
void FillSplashTables(Tables& tables, Tables& quickTables, const City& city, bool tiles);

/// Gives the rows of all tables that can have them an external identifier: the table's own number and the row's.
void AssignUids(Tables& tables, const Directory& directory);

/// Fills an alias table from things that have `aliases`.
template <class T>
void FillAliases(Tables& tables, std::string_view table, std::string_view link, const std::vector<T>& items) {
    VeskData::table_content& aliases = tables.table(table);
    for (Index index = 0; index < items.size(); ++index) {
        for (const std::wstring& alias : items[index].aliases)
            aliases.add_row({{link, RowOf(index)}, {"alias", alias}});
    }
}

/// Where the start themes' files lie in the archive of HTML pages, below "StartThemes/".
constexpr std::wstring_view kThemeFolder = L"plain";
std::wstring ThemeBannerPath(Index theme);

} // namespace SampleCity
