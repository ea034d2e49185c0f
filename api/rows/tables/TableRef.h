#pragma once

#include "api/idl/Database.h"
#include "api/util/Wrappers.h"

#include <functional>

class TableRefCOMObject;

/// What stands behind one ITable, which answers E_FAIL once this has gone.
class TableRef {
public:
    /// Is asked only for numbers from 1 to the count.
    using RowAccessor = std::function<ComPtr<VeskCore::IDataRow>(std::uint32_t number)>;

    TableRef(std::wstring_view type, std::uint32_t count, RowAccessor getRow)
        : m_type(type), m_count(count), m_getRow(std::move(getRow)) {}

    ComPtr<VeskCore::ITable> GetCOMObject();

private:
    friend class TableRefCOMObject;

    std::wstring m_type;
    LONG m_count;
    RowAccessor m_getRow;
    WrapperContentBase<TableRef, TableRefCOMObject> m_apiObject{*this};
};
