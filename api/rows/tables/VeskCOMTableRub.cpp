#include "api/rows/tables/VeskCOMTableRub.h"

#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/RowCount.h"
#include "data/tables/rubrics/rubric_tables.h"

using namespace VeskData;

VeskCOMTableRub::VeskCOMTableRub(VeskCOMDatabase& database)
    : m_database(database), m_level1(RowCount<tbl_rub1>(database.GetCity())),
      m_level2(RowCount<tbl_rub2>(database.GetCity())), m_level3(RowCount<tbl_rub3>(database.GetCity())) {}

ComPtr<VeskCOMDataRowRub1> VeskCOMTableRub::GetRub1(std::uint32_t number, const wchar_t* name) {
    return m_level1.Get(number, [&] { return MakeObject<VeskCOMDataRowRub1>(m_database, number, name); });
}

ComPtr<VeskCOMDataRowRub2> VeskCOMTableRub::GetRub2(std::uint32_t number, const wchar_t* name, std::uint32_t parent) {
    return m_level2.Get(number, [&] { return MakeObject<VeskCOMDataRowRub2>(m_database, number, name, parent); });
}

ComPtr<VeskCOMDataRowRub3> VeskCOMTableRub::GetRub3(std::uint32_t number, const wchar_t* name, std::uint32_t parent) {
    return m_level3.Get(number, [&] { return MakeObject<VeskCOMDataRowRub3>(m_database, number, name, parent); });
}
