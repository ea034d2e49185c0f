#include "api/rows/rows/VeskCOMDataRow.h"

#include "api/rows/NamedValues.h"
#include "api/util/ApiCall.h"

HRESULT VeskCOMDataRow::get_Type(BSTR* type) {
    return ApiResult(type, [&] {
        RequireUsable();
        return m_type;
    });
}

HRESULT VeskCOMDataRow::get_Index(LONG* index) {
    return ApiResult(index, [&] {
        RequireUsable();
        return static_cast<LONG>(m_index);
    });
}

HRESULT VeskCOMDataRow::get_Value(BSTR name, VARIANT* value) {
    return ApiCall(value, [&] {
        RequireArgument(name);
        RequireUsable();
        return FindRowValue(m_type, name) ? LookupValue(name, *value) : S_FALSE;
    });
}

void VeskCOMDataRow::Init(std::wstring_view type, std::uint32_t index) {
    m_type = type;
    m_index = index;
}

HRESULT VeskCOMDataRow::LookupValue(const std::wstring& name, VARIANT& value) {
    auto found = m_values.find(name);
    if (found == m_values.end() && LoadValue(name))
        found = m_values.find(name);
    return found == m_values.end() ? S_FALSE : VariantCopy(&value, &found->second);
}

void VeskCOMDataRow::SetListCount(std::wstring_view prefix, std::size_t count) {
    SetValue(std::wstring(prefix) + L"count", IntValue(count));
}

void VeskCOMDataRow::SetListItem(std::wstring_view prefix, std::size_t number, Variant value) {
    SetValue(std::wstring(prefix) + std::to_wstring(number), std::move(value));
}

void VeskCOMDataRowWithContext::Init(VeskCOMDatabase& database, std::wstring_view type, std::uint32_t index) {
    m_database = DatabaseLink(database);
    VeskCOMDataRow::Init(type, index);
}

HRESULT VeskCOMDataRowWithParent::LookupValue(const std::wstring& name, VARIANT& value) {
    if (name != L"parent")
        return VeskCOMDataRow::LookupValue(name, value);

    auto parent = m_parent.Lock<VeskCore::IDataRow>();
    if (!parent && !(parent = CreateParent()))
        return E_FAIL;
    SetParent(parent.Get());
    value = RowValue(parent).Detach();
    return S_OK;
}

Variant RowValue(const ComPtr<VeskCore::IDataRow>& row) {
    return row.As<IUnknown>().Get();
}

Variant IntValue(std::size_t number) {
    return VARIANT{.vt = VT_INT, .intVal = static_cast<int>(number)};
}
