#include "api/rows/queries/VeskCOMQueryBase.h"

#include "api/rows/NamedValues.h"
#include "api/util/ApiCall.h"

namespace {

bool IsOfKind(const VARIANT& value, ValueKind kind) {
    switch (kind) {
    case ValueKind::Text: return value.vt == VT_BSTR;
    case ValueKind::Number: return SUCCEEDED(VariantChangeType(Variant().Receive(), &value, 0, VT_I4));
    case ValueKind::Object: return value.vt == VT_UNKNOWN || value.vt == VT_DISPATCH;
    }
    return false;
}

} // namespace

HRESULT VeskCOMQueryBase::AddCriterion(BSTR name, VARIANT value) {
    return ApiCall([&] {
        RequireArgument(name);
        GetDatabase();
        const NamedValue* declared = FindCriterion(m_type, BstrView(name));
        RequireArgument(declared && IsOfKind(value, declared->kind));
        AcceptCriterion(declared->name, value);
        return put_Criterion(name, value);
    });
}

HRESULT VeskCOMQueryBase::Execute() {
    return ApiCall([&] {
        m_results.clear();
        FindRows(GetDatabase());
        return m_results.empty() ? S_FALSE : S_OK;
    });
}

HRESULT VeskCOMQueryBase::Fetch(VeskCore::IDataRow** row) {
    return ApiCall(row, [&] {
        GetDatabase();
        if (m_results.empty())
            return S_FALSE;
        *row = m_results.front().Detach();
        m_results.pop_front();
        return S_OK;
    });
}
