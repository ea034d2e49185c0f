#pragma once

#include "api/idl/Database.h"
#include "api/rows/QueryTypes.h"
#include "api/rows/rows/DatabaseLink.h"
#include "api/util/values/CriteriaSet.h"
#include "platform/objects/ExtendedObject.h"

#include <deque>

class VeskCOMDatabase;

/// A query of one view, which is also the set of the criteria that it has accepted. It hands out each found row once.
/// Its IQuery answers E_FAIL once the view has closed.
class VeskCOMQueryBase : public ExtendedObject<VeskUtil::CriteriaSet, VeskCore::IQuery> {
public:
    HRESULT AddCriterion(BSTR name, VARIANT value) final;
    HRESULT Execute() final;
    HRESULT Fetch(VeskCore::IDataRow** row) final;

protected:
    /// NamedValues.cpp has the criteria of that type.
    VeskCOMQueryBase(VeskCOMDatabase& database, std::wstring_view type) : m_database(database), m_type(type) {}

    /// Keeps the value for the next run, or refuses the call (ApiCall.h). The criterion is one of the type's, and the
    /// value of its kind.
    virtual void AcceptCriterion(std::wstring_view name, const VARIANT& value) = 0;
    /// Calls AddResult for each row; throws when criteria are missing.
    virtual void FindRows(VeskCOMDatabase& database) = 0;

    /// Throws once the view has closed.
    VeskCOMDatabase& GetDatabase() const { return m_database.Get(); }
    void AddResult(ComPtr<VeskCore::IDataRow> row) { m_results.push_back(std::move(row)); }

private:
    const DatabaseLink m_database;
    const std::wstring_view m_type;
    std::deque<ComPtr<VeskCore::IDataRow>> m_results;
};
