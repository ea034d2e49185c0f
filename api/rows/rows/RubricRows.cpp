#include "api/rows/rows/RubricRows.h"

#include "api/rows/RowTypes.h"
#include "api/rows/VeskCOMDatabase.h"
#include "api/rows/tables/VeskCOMTableRub.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/Characters.h"
#include "core/text/Escaping.h"
#include "core/text/Replace.h"

using namespace VeskCore;

namespace {

constexpr std::wstring_view kLevel2Prefix = L"rub2_";
constexpr std::wstring_view kLevel3Prefix = L"rub3_";

/// The rows that the function gives for a range of numbers, each told of its parent.
template <class GetChild>
std::vector<ComPtr<IDataRow>> AdoptChildren(IDataRow* parent, VeskData::row_range rows, GetChild getChild) {
    std::vector<ComPtr<IDataRow>> children;
    for (std::uint32_t number = rows.first; number != rows.first + rows.count; ++number) {
        const auto child = getChild(number);
        child->SetParent(parent);
        children.push_back(child);
    }
    return children;
}

} // namespace

VeskCOMDataRowRub1::VeskCOMDataRowRub1(VeskCOMDatabase& database, std::uint32_t index, const wchar_t* name) {
    Init(database, RowType::kRub1, index);
    if (name)
        SetValue(L"name", name);
}

bool VeskCOMDataRowRub1::LoadValue(const std::wstring& name) {
    if (name == L"name")
        SetValue(name, GetDatabase().GetCity().GetQueryCache().rub1_query_name()->get(GetIndex()));
    else if (name.starts_with(kLevel2Prefix) && !std::exchange(m_childrenLoaded, true))
        LoadChildren();
    else
        return false;
    return true;
}

void VeskCOMDataRowRub1::LoadChildren() {
    VeskCOMTableRub& table = GetDatabase().GetRubTable();
    const VeskData::row_range rows = GetDatabase().GetCity().GetQueryCache().rub2_query_rub1()->rows_of(GetIndex());
    const auto getChild = [&](std::uint32_t number) { return table.GetRub2(number, nullptr, GetIndex()); };
    SetRowList(kLevel2Prefix, AdoptChildren(this, rows, getChild));
}

VeskCOMDataRowRub2::VeskCOMDataRowRub2(VeskCOMDatabase& database, std::uint32_t index, const wchar_t* name,
                                       std::uint32_t parent)
    : m_parentNumber(parent) {
    Init(database, RowType::kRub2, index);
    if (name)
        SetValue(L"name", name);
}

bool VeskCOMDataRowRub2::LoadValue(const std::wstring& name) {
    if (name == L"name")
        SetValue(name, GetDatabase().GetCity().GetQueryCache().rub2_query_name()->get(GetIndex()));
    else if (name.starts_with(kLevel3Prefix) && !std::exchange(m_childrenLoaded, true))
        LoadChildren();
    else
        return false;
    return true;
}

ComPtr<IDataRow> VeskCOMDataRowRub2::CreateParent() {
    if (m_parentNumber == 0)
        m_parentNumber = GetDatabase().GetCity().GetQueryCache().rub2_query_rub1()->key_of(GetIndex());
    return m_parentNumber ? GetDatabase().GetRubTable().GetRub1(m_parentNumber) : nullptr;
}

void VeskCOMDataRowRub2::LoadChildren() {
    VeskCOMTableRub& table = GetDatabase().GetRubTable();
    const VeskData::row_range rows = GetDatabase().GetCity().GetQueryCache().rub3_query_rub2()->rows_of(GetIndex());
    const auto getChild = [&](std::uint32_t number) { return table.GetRub3(number, nullptr, GetIndex()); };
    SetRowList(kLevel3Prefix, AdoptChildren(this, rows, getChild));
}

VeskCOMDataRowRub3::VeskCOMDataRowRub3(VeskCOMDatabase& database, std::uint32_t index, const wchar_t* name,
                                       std::uint32_t parent)
    : m_parentNumber(parent) {
    Init(database, RowType::kRub3, index);
    if (name)
        SetName(name);
}

const std::wstring& VeskCOMDataRowRub3::GetTrimmedName() {
    LoadName();
    return m_trimmedName;
}

const std::wstring& VeskCOMDataRowRub3::GetHtmlName() {
    LoadName();
    return m_htmlName;
}

bool VeskCOMDataRowRub3::LoadValue(const std::wstring& name) {
    if (name != L"name")
        return false;
    LoadName();
    return true;
}

ComPtr<IDataRow> VeskCOMDataRowRub3::CreateParent() {
    if (m_parentNumber == 0)
        m_parentNumber = GetDatabase().GetCity().GetQueryCache().rub3_query_rub2()->key_of(GetIndex());
    return m_parentNumber ? GetDatabase().GetRubTable().GetRub2(m_parentNumber) : nullptr;
}

void VeskCOMDataRowRub3::LoadName() {
    if (!m_nameLoaded)
        SetName(GetDatabase().GetCity().GetQueryCache().rub3_query_name()->get(GetIndex()));
}

void VeskCOMDataRowRub3::SetName(const std::wstring& name) {
    m_trimmedName = Trimmed(name);
    m_htmlName = HtmlEscape(m_trimmedName);
    ReplaceAll(m_htmlName, L" / ", L"&nbsp;/ ");
    SetValue(L"name", name);
    m_nameLoaded = true;
}
