#pragma once

#include "api/rows/rows/RubricRows.h"
#include "api/rows/tables/LiveRows.h"

class VeskCOMDatabase;

/// The rows of the three levels of rubrics. A getter throws "invalid index" for a number that its level lacks.
class VeskCOMTableRub {
public:
    explicit VeskCOMTableRub(VeskCOMDatabase& database);

    std::uint32_t RubricCount1() const { return m_level1.Count(); }
    std::uint32_t RubricCount2() const { return m_level2.Count(); }
    std::uint32_t RubricCount3() const { return m_level3.Count(); }

    // A name or a parent's number that the caller already knows, a new row need not read.

    ComPtr<VeskCOMDataRowRub1> GetRub1(std::uint32_t number, const wchar_t* name = nullptr);
    ComPtr<VeskCOMDataRowRub2> GetRub2(std::uint32_t number, const wchar_t* name = nullptr, std::uint32_t parent = 0);
    ComPtr<VeskCOMDataRowRub3> GetRub3(std::uint32_t number, const wchar_t* name = nullptr, std::uint32_t parent = 0);

private:
    VeskCOMDatabase& m_database;
    LiveRows<VeskCOMDataRowRub1> m_level1;
    LiveRows<VeskCOMDataRowRub2> m_level2;
    LiveRows<VeskCOMDataRowRub3> m_level3;
};
