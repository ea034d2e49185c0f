#pragma once

#include "api/idl/Database.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/VeskCOMTableOrg.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "core/text/Conversion.h"
#include "data/testing/TestCity.h"
#include "data/writer/dump_reader.h"

#include <gmock/gmock.h>

/// Reading rows as a plug-in does, and cities to read them from.
namespace RowTesting {

using Row = ComPtr<VeskCore::IDataRow>;
using Numbers = std::vector<std::uint32_t>;

inline Variant Value(const Row& row, const std::wstring& name) {
    return Ask(row, &VeskCore::IDataRow::get_Value, name);
}

inline std::wstring Text(const Row& row, const std::wstring& name) {
    const Variant value = Value(row, name);
    return value.vt == VT_EMPTY ? L"" : value.AsText();
}

inline Row Link(const Row& row, const std::wstring& name) {
    return QueryAs<VeskCore::IDataRow>(Value(row, name).punkVal);
}

inline HRESULT TryValue(const Row& row, const wchar_t* name) {
    return row->get_Value(Bstr(name).Get(), Variant().Receive());
}

inline std::uint32_t IndexOf(const Row& row) {
    return row ? Ask(row, &VeskCore::IDataRow::get_Index) : 0;
}

/// The rows PREFIX1 to PREFIXcount.
inline std::vector<Row> List(const Row& row, const std::wstring& prefix) {
    std::vector<Row> items;
    for (int item = 1; item <= Value(row, prefix + L"count").intVal; ++item)
        items.push_back(Link(row, prefix + std::to_wstring(item)));
    return items;
}

inline Numbers IndexesOf(const std::vector<Row>& rows) {
    Numbers indexes;
    for (const Row& row : rows)
        indexes.push_back(IndexOf(row));
    return indexes;
}

/// The sample town without a window, and its rows as they were dumped.
struct TownFixture : testing::Test {
    static VeskData::table_content Dumped(std::string_view table) {
        return VeskData::read_dumped_table(Testing::SampleTownDump(), table);
    }

    static std::map<std::uint32_t, Numbers> DumpedIndex(std::string_view index) {
        return VeskData::read_dumped_index(Testing::SampleTownDump(), index).lists();
    }

    /// By the number in a column: the numbers in another one, or else the rows themselves.
    static std::map<std::uint32_t, Numbers> Grouped(std::string_view name, std::string_view key,
                                                    std::string_view value = {}) {
        const VeskData::table_content table = Dumped(name);
        std::map<std::uint32_t, Numbers> groups;
        for (std::uint32_t row = 1; row <= table.row_count(); ++row)
            groups[table.number(row, key)].push_back(value.empty() ? row : table.number(row, value));
        return groups;
    }

    ComPtr<VeskCore::ITable> Table(const wchar_t* type) const {
        return Ask(database, &VeskCore::IDatabase::get_Table, type);
    }
    std::uint32_t Count(const wchar_t* type) const { return Ask(Table(type), &VeskCore::ITable::get_RecordCount); }
    Row Record(const wchar_t* type, LONG number) const {
        return Ask(Table(type), &VeskCore::ITable::GetRecord, number);
    }

    BaseViewThreadContext context{AnsiToWide(Testing::SampleTownPath().string())};
    const ComPtr<VeskCore::IDatabase> database = context.GetCOMDatabase().GetCOMObject();
};

/// A city without a map, which the test fills before it first reads it. It starts with one organisation.
struct SmallCityFixture : testing::Test {
    SmallCityFixture() { Add("org", {{"name", L"Рога & <Копыта>"}, {"id", 77}}); }

    void Add(std::string_view table, std::initializer_list<VeskData::named_cell> cells) {
        content.tables.table(table).add_row(cells);
    }

    BaseViewThreadContext& Context() {
        if (!m_context)
            m_context = std::make_unique<BaseViewThreadContext>(VeskData::ScratchDataFile(encode_data_file(content)));
        return *m_context;
    }

    ComPtr<VeskCOMDataRowOrg> Org(std::uint32_t row = 1) {
        return Context().GetCOMDatabase().GetOrgTable().GetOrg(row);
    }
    /// Of the first organisation.
    ComPtr<IVeskCOMDataRowOrgFilInternal> Branch(std::uint32_t row = 1) { return Org()->GetBranchByIndex(row); }

    VeskData::data_file_content content;

private:
    std::unique_ptr<BaseViewThreadContext> m_context;
};

} // namespace RowTesting
