#include "api/rows/tables/TableRef.h"

#include "api/util/ApiCall.h"

using namespace VeskCore;

class TableRefCOMObject final : public WrapperCOMBase<TableRef, ITable> {
public:
    HRESULT get_Type(BSTR* type) override {
        return ApiResult(type, [&] { return GetContent().m_type; });
    }
    HRESULT get_RecordCount(LONG* count) override {
        return ApiResult(count, [&] { return GetContent().m_count; });
    }

    HRESULT GetRecord(LONG index, IDataRow** row) override {
        return ApiResult(row, [&] {
            const TableRef& table = GetContent();
            RequireArgument(index >= 1 && index <= table.m_count);
            return table.m_getRow(index);
        });
    }
};

ComPtr<ITable> TableRef::GetCOMObject() {
    return m_apiObject.GetWrapper();
}
