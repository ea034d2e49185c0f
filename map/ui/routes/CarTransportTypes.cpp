#include "map/ui/routes/CarTransportTypes.h"

#include "city/City.h"
#include "core/text/RussianCase.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/roads/road_graph_tables.h"
#include "map/ui/RouteStopList.h"
#include "strings/MapRouteText.h"

namespace {

std::wstring WithSmallFirstLetter(std::wstring text) {
    if (!text.empty())
        text.front() = ToLowerRu(text.front());
    return text;
}

} // namespace

std::vector<CarTransportType> GetCarTransportTypes(City& city) {
    if (!city.HasRoadNetwork())
        return {};
    const auto* table = city.GetDataFile().get_tables().get<VeskData::tbl_route_tr_type>();
    if (!table)
        return {};

    std::vector<CarTransportType> types;
    const auto query = table->open_query_scan_tr_types();
    for (bool found = query->first(); found; found = query->next())
        types.push_back({query->code(), query->name()});
    return types;
}

int FindCarTransportType(City& city, const std::wstring& code) {
    const std::vector<CarTransportType> types = GetCarTransportTypes(city);
    const auto found = std::ranges::find(types, code, &CarTransportType::code);
    return found == types.end() ? -1 : static_cast<int>(found - types.begin());
}

std::wstring GetTransportTypeWords(City& city, const std::wstring& type) {
    if (type == RouteStopList::kPublicTransport)
        return WithSmallFirstLetter(LoadStringResource(MapRouteText::kByPublicTransport));

    for (const CarTransportType& car : GetCarTransportTypes(city))
        if (car.code == type)
            return WithSmallFirstLetter(car.caption);
    return {};
}
