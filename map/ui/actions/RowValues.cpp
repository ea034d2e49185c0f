#include "map/ui/actions/RowValues.h"

#include "api/rows/RowTypes.h"
#include "api/util/ApiCall.h"
#include "city/Stations.h"
#include "core/text/Escaping.h"
#include "data/tables/places/address_lookup.h"
#include "map/ui/MapView.h"

using VeskCore::IDataRow;

std::wstring TextValueOf(IDataRow& row, const wchar_t* name) {
    const Variant value = Ask(&row, &IDataRow::get_Value, name);
    return value.vt == VT_BSTR ? value.AsText() : std::wstring();
}

ComPtr<IDataRow> CityOf(IDataRow& row) {
    const Variant value = Ask(&row, &IDataRow::get_Value, L"city");
    return value.vt == VT_UNKNOWN ? QueryAs<IDataRow>(value.punkVal) : nullptr;
}

const char* LayerOfStopType(std::wstring_view rowType) {
    if (rowType == RowType::kMapStationBay)
        return MapView::m_cstrLayNameStop;
    return rowType == RowType::kMapRailwayStation ? MapView::m_cstrLayNameRailwayStation : nullptr;
}

std::wstring PlainAddressOfBuilding(const VeskData::table_set& tables, std::uint32_t mapObject) {
    return HtmlUnescape(VeskData::address_text_of_map_object(tables, mapObject, L" / "));
}

std::uint32_t StationOfRow(Stations& stations, IUnknown* object) {
    if (!object)
        return 0;

    const ComPtr<IDataRow> row = QueryAs<IDataRow>(object);
    const char* layerTag = LayerOfStopType(Ask(row, &IDataRow::get_Type));
    return layerTag ? stations.FindStationByMapKey(layerTag, Ask(row, &IDataRow::get_Index)) : 0;
}
