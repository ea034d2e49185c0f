#pragma once

#include "api/idl/Database.h"
#include "platform/objects/ComPtr.h"

#include <string>

class Stations;

namespace VeskData {
class table_set;
}

// Reading the row of a map object. A row that fails throws _com_error.

/// Empty when the value is missing or no text.
std::wstring TextValueOf(VeskCore::IDataRow& row, const wchar_t* name);
/// The row of the city that an area is, or lies in; null when it names none.
ComPtr<VeskCore::IDataRow> CityOf(VeskCore::IDataRow& row);

/// The tag of the layer of stops or of railway stations for the type of their rows; null for any other type.
const char* LayerOfStopType(std::wstring_view rowType);
/// Of the row of a stop or a railway station; 0 for other rows and for null. Throws when it is no IDataRow.
std::uint32_t StationOfRow(Stations& stations, IUnknown* row);

/// A building's addresses as one line of plain text; empty when it has none.
std::wstring PlainAddressOfBuilding(const VeskData::table_set& tables, std::uint32_t mapObject);
