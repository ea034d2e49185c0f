#pragma once

#include "api/idl/Database.h"
#include "api/util/Wrappers.h"

#include <functional>

class TableRefCOMObject;

/// What stands behind one ITable, which answers E_FAIL once this has gone.
class TableRef {
public:
    using RowAccessor = std::function<ComPtr<VeskCore::IDataRow>(std::uint32_t key)>;

    /// getRow is asked only for numbers from 1 to the count. With getByStableId, which gives null for an id that no row
    /// has, the table is an IStableTable too.
    TableRef(std::wstring_view type, std::uint32_t count, RowAccessor getRow, RowAccessor getByStableId = nullptr)
        : m_type(type), m_count(count), m_getRow(std::move(getRow)), m_getByStableId(std::move(getByStableId)) {}

    ComPtr<VeskCore::ITable> GetCOMObject();

private:
    friend class TableRefCOMObject;

    std::wstring m_type;
    LONG m_count;
    RowAccessor m_getRow;
    RowAccessor m_getByStableId;
    WrapperContentBase<TableRef, TableRefCOMObject> m_apiObject{*this};
};
