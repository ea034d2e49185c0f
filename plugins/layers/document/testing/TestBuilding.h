#pragma once

#include "plugins/layers/testing/TestHost.h"

#include <gtest/gtest.h>

namespace LumoLayer {

/// A city with one building, whose record has the number 1A.
class TestBuilding final : public Object<IDatabase, ITable, IDataRow, IFeature> {
public:
    HRESULT get_Table(BSTR type, ITable** table) override {
        EXPECT_EQ(BstrView(type), L"vesk_map_building");
        return ApiResult(table, [&] { return static_cast<ITable*>(this); });
    }
    HRESULT GetRecord(LONG index, IDataRow** row) override {
        return index == 0x1A ? ApiResult(row, [&] { return static_cast<IDataRow*>(this); }) : E_INVALIDARG;
    }
    HRESULT get_CenterPoint(IMapPoint** point) override {
        return ApiResult(point, [&] { return MakeObject<TestPoint>(TMapPointRec{30, 40}); });
    }
    HRESULT CreateQuery(BSTR, IQuery**) override { return E_NOTIMPL; }
    HRESULT get_Type(BSTR*) override { return E_NOTIMPL; }
    HRESULT get_RecordCount(LONG*) override { return E_NOTIMPL; }
    HRESULT get_Index(LONG*) override { return E_NOTIMPL; }
    HRESULT get_Value(BSTR, VARIANT*) override { return E_NOTIMPL; }
    HRESULT get_Layer(ILayer**) override { return E_NOTIMPL; }
    HRESULT get_BoundRect(IMapRect**) override { return E_NOTIMPL; }
};

} // namespace LumoLayer
