#include "search/writer/CityDictionary.h"

#include "core/text/RussianCase.h"
#include "data/tables/transport/tbl_ctr_route.h"
#include "search/PlaceKinds.h"
#include "search/interpreter/MetadataShell.h"
#include "search/interpreter/TableTranslators.h"
#include "search/writer/ImageWriter.h"

#include <algorithm>
#include <map>

namespace UniSearch::Dictionary {
namespace {

using VeskData::kFirstRow;
using VeskData::table_content;

class CityReader {
public:
    explicit CityReader(const VeskData::table_set_content& tables) : m_tables(tables) {}

    std::vector<SourceTable> Read() && {
        for (const PlaceKind& kind : PlaceKinds())
            if (const table_content* rows = Find(kind.table))
                AddTable(kind, *rows);
        return std::move(m_sources);
    }

private:
    const table_content* Find(std::string_view name) const {
        const auto found = m_tables.tables.find(name);
        return found == m_tables.tables.end() ? nullptr : &found->second;
    }

    std::optional<std::size_t> FindSource(std::string_view name) const {
        const auto found = std::ranges::find(m_sources, MakeResultKindKey(name), &SourceTable::key);
        return found == m_sources.end() ? std::nullopt : std::optional<std::size_t>(found - m_sources.begin());
    }

    /// Whether titles leave out the first city; tbl_city::default_city_row tells the same of a written file.
    bool HidesFirstCity() const {
        const table_content* cities = Find("city");
        if (!cities || cities->row_count() == 0 || cities->number(kFirstRow, "default_city") == 0)
            return false;
        const table_content* streets = Find("street");
        for (std::uint32_t row = kFirstRow; streets && row <= streets->row_count(); ++row)
            if (streets->number(row, "city") == 0)
                return false;
        return true;
    }

    std::wstring ShownParent(const SourceTable& table, std::uint32_t parentRow, TitleForm form) const {
        if (!table.parent || (form != TitleForm::Address && m_hidesFirstCity && parentRow == kFirstRow))
            return {};
        const std::vector<SourceRow>& parents = m_sources[*table.parent].rows;
        return parentRow - kFirstRow < parents.size() ? parents[parentRow - kFirstRow].title : std::wstring();
    }

    static std::wstring TitleOf(TitleForm form, const std::wstring& name, const std::wstring& parent) {
        if (form == TitleForm::Address)
            return Interpreter::AddressTitle(parent, name);
        if (parent.empty() || (form == TitleForm::Place && EqualNoCase(parent, name)))
            return name;
        const VeskData::name_in_city named{.name = name, .city_name = parent};
        return form == TitleForm::Route ? VeskData::route_display_name(named) : named.full_name();
    }

    void AddTable(const PlaceKind& kind, const table_content& rows) {
        SourceTable source = ReadTable(kind, rows);
        if (!kind.types.empty())
            PutUnderTypes(source, kind, rows);
        m_sources.push_back(std::move(source));
    }

    /// Puts a table between the rows and their cities, with a row for each of their types in each city.
    void PutUnderTypes(SourceTable& source, const PlaceKind& kind, const table_content& rows) {
        SourceTable types{MakeResultKindKey(std::string(kind.table) + "_type"), source.parent};
        std::map<std::pair<std::uint32_t, std::int64_t>, std::uint32_t> rowOfCityAndType;

        for (std::uint32_t row = kFirstRow; row <= rows.row_count(); ++row) {
            std::uint32_t& parentRow = source.rows[row - kFirstRow].parentRow;
            const std::int64_t type = rows.number(row, "type");
            std::uint32_t& typeRow = rowOfCityAndType[{parentRow, type}];
            if (typeRow == 0) {
                std::vector<std::wstring> names = NamesOfType(kind, type);
                const std::wstring title = names.front();
                types.rows.push_back({std::move(names), title, parentRow});
                typeRow = static_cast<std::uint32_t>(types.rows.size());
            }
            parentRow = typeRow;
        }

        source.parent = m_sources.size();
        m_sources.push_back(std::move(types));
    }

    /// The city's name for it, and what people say instead.
    std::vector<std::wstring> NamesOfType(const PlaceKind& kind, std::int64_t type) const {
        std::vector<std::wstring> names(1);
        const table_content* types = Find(kind.types);
        for (std::uint32_t row = kFirstRow; types && row <= types->row_count(); ++row)
            if (types->number(row, "type") == type)
                names.front() = types->text(row, "name");

        if (kind.titleForm == TitleForm::Route)
            names.push_back(L"маршрут");
        if (kind.titleForm == TitleForm::Route && type == VeskData::tbl_ctr_route::route_type_mtaxi)
            names.push_back(L"маршрутка");
        return names;
    }

    SourceTable ReadTable(const PlaceKind& kind, const table_content& rows) const {
        SourceTable source{MakeResultKindKey(kind.table), FindSource(kind.parent)};
        source.rows.resize(rows.row_count());
        for (std::uint32_t row = kFirstRow; row <= rows.row_count(); ++row) {
            SourceRow& target = source.rows[row - kFirstRow];
            target.names.push_back(rows.text(row, kind.nameColumn));
            target.parentRow = source.parent ? static_cast<std::uint32_t>(rows.number(row, kind.parent)) : 0;
            target.title =
                TitleOf(kind.titleForm, target.names.front(), ShownParent(source, target.parentRow, kind.titleForm));
        }
        if (const table_content* aliases = Find(kind.aliases))
            AddAliases(source, *aliases);
        return source;
    }

    static void AddAliases(SourceTable& source, const table_content& aliases) {
        const std::string_view link = aliases.columns().front().schema().name;
        for (std::uint32_t row = kFirstRow; row <= aliases.row_count(); ++row)
            if (const std::size_t index = aliases.number(row, link) - kFirstRow; index < source.rows.size())
                source.rows[index].names.push_back(aliases.text(row, "alias"));
    }

    const VeskData::table_set_content& m_tables;
    const bool m_hidesFirstCity = HidesFirstCity();
    std::vector<SourceTable> m_sources;
};

} // namespace

VeskData::byte_string CompileCityDictionary(const VeskData::table_set_content& tables) {
    return WriteImage(CityReader(tables).Read());
}

} // namespace UniSearch::Dictionary
