#include "api/rows/queries/VeskCOMQueryBase.h"

#include "api/util/ApiCall.h"

HRESULT VeskCOMQueryBase::AddCriterion(BSTR name, VARIANT value) {
    return ApiCall([&] {
        RequireArgument(name);
        m_view.Get();
        AcceptCriterion(BstrView(name), value);
        return put_Criterion(name, value);
    });
}

HRESULT VeskCOMQueryBase::Execute() {
    return ApiCall([&] {
        m_results.clear();
        FindRows(m_view.Get());
        return m_results.empty() ? S_FALSE : S_OK;
    });
}

HRESULT VeskCOMQueryBase::Fetch(VeskCore::IDataRow** row) {
    return ApiCall(row, [&] {
        m_view.Get();
        if (m_results.empty())
            return S_FALSE;
        *row = m_results.front().Detach();
        m_results.pop_front();
        return S_OK;
    });
}
