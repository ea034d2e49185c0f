#include "api/rows/tables/TableRef.h"

#include "api/util/ApiCall.h"

using namespace VeskCore;

class TableRefCOMObject final : public WrapperCOMBase<TableRef, IStableTable> {
public:
    void Attach(TableRef* table) override {
        WrapperCOMBase::Attach(table);
        m_isStable = table->m_getByStableId != nullptr;
    }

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

    HRESULT GetRecordByStableID(LONG stableId, IDataRow** row) override {
        if (!m_isStable)
            return E_NOTIMPL;
        return ApiResult(row, [&] { return FalseIfNull(GetContent().m_getByStableId(stableId)); });
    }

private:
    bool Offers(const IID& iid) const override { return m_isStable || iid != IStableTable::kIid; }

    bool m_isStable = false;
};

ComPtr<ITable> TableRef::GetCOMObject() {
    return m_apiObject.GetWrapper();
}
