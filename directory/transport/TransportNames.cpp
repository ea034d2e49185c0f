#include "directory/TransportNames.h"

#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "core/text/FilledText.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "strings/TransportText.h"

using namespace VeskData;

namespace {

/// By type, from the bus on.
constexpr UINT kTypeNames[] = {TransportText::kBus, TransportText::kTrolleybus, TransportText::kTram,
                               TransportText::kMinibusTaxi, TransportText::kMetro};

} // namespace

std::wstring GetTransportTypeName(int transportType, City& city) {
    if (city.GetDataFile().get_tables().get<tbl_tr_type_info>()) {
        auto& types = *city.GetQueryCache().tr_type_info_query();
        const wchar_t* name = types.name(types.row_of(transportType));
        return name ? name : L"";
    }

    const auto type = static_cast<std::uint32_t>(transportType);
    const bool isKnown = type >= tbl_ctr_route::route_type_bus && type <= tbl_ctr_route::route_type_metro;
    return isKnown ? LoadStringResource(kTypeNames[type - tbl_ctr_route::route_type_bus]) : std::wstring();
}

std::wstring GetRouteDisplayName(std::uint32_t route, City& city) {
    return route_display_name(city.GetQueryCache().ctr_route_query()->info(route));
}

std::wstring GetStationDisplayName(std::uint32_t station, City& city) {
    return route_display_name(city.GetQueryCache().station_name_query()->full_name(station));
}
