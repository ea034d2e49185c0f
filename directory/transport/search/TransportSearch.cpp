#include "directory/transport/search/TransportSearch.h"

#include "app/view/BaseViewThreadContext.h"
#include "app/view/options/RuntimeOptions.h"
#include "city/BaseQueryCache.h"
#include "city/City.h"
#include "city/search/UniSearchClientCustomized.h"
#include "data/file/vesk_data_file.h"
#include "data/storage/FirstInIndex.h"
#include "data/tables/indexes.h"
#include "directory/transport/cells/RouteCellController.h"
#include "directory/transport/search/CarRouteHelper.h"
#include "directory/transport/search/TransportRouteHelper.h"
#include "map/ui/RouteStopList.h"

#include <set>

using namespace VeskData;
using Keywords = SearchKeywords;

namespace {

/// Rows of "ctr_route", each once and ascending. What the city lacks adds none.
class RouteIdList {
public:
    explicit RouteIdList(DirectoryTransport& directory)
        : m_directory(directory), m_city(directory.GetCity()), m_tables(m_city.GetDataFile().get_tables()) {}

    void AddRoute(std::uint32_t route) {
        const auto* routes = m_tables.get<tbl_ctr_route>();
        if (routes && route != 0 && route <= routes->table_row_count())
            m_routes.insert(route);
    }

    void AddRoutesOfStop(std::uint32_t stop) {
        const auto* index = m_tables.get<idx_st_stop_to_rt_stop>();
        const auto routeStops = index && stop != 0 ? index->lookup(stop) : nullptr;
        if (!routeStops || !m_tables.get<tbl_ctr_rt_stop>() || !m_tables.get<tbl_ctr_route_trip>())
            return;

        BaseQueryCache& queries = m_city.GetQueryCache();
        for (const std::uint32_t routeStop : *routeStops)
            AddRoute(queries.ctr_route_trip_query()->key_of(queries.ctr_rt_stop_query()->key_of(routeStop)));
    }

    void AddRoutesOfStopHash(std::uint32_t mapHash) {
        if (mapHash != 0)
            AddRoutesOfStop(FirstInIndex<idx_maphash_to_st_stop>(m_tables, mapHash));
    }

    void AddRoutesOfStation(std::uint32_t station) {
        if (station == 0 || !m_tables.get<tbl_ctr_st_stop>())
            return;

        const row_range stops = m_city.GetQueryCache().ctr_st_stop_query()->rows_of(station);
        for (std::uint32_t stop = stops.first; stop < stops.first + stops.count; ++stop)
            AddRoutesOfStop(stop);
    }

    void AddRoutesNamed(const std::wstring& text) {
        if (text.empty() || !m_tables.get<tbl_ctr_route>())
            return;

        const std::string table = MakeResultKindKey(tbl_ctr_route::part_name());
        for (const auto& hit : CreateUniSearchClient(m_city.GetUniSearchData(), {table}, true)->Search(text))
            AddRoute(hit.GetRowId());
    }

    CellControllers MakeRouteCells() const {
        CellControllers cells;
        for (const std::uint32_t route : m_routes)
            cells.push_back(CreateRouteLineCell(m_directory, route));
        return cells;
    }

private:
    DirectoryTransport& m_directory;
    City& m_city;
    const table_set& m_tables;
    std::set<std::uint32_t> m_routes;
};

CellControllers SearchRoute(DirectoryTransport& directory, const RouteCriteria& criteria, const RouteStorage& storage) {
    BaseViewThreadContext& context = directory.GetContext();
    const std::wstring vehicle = criteria.ReadVehicleType();
    const bool isPublic = vehicle == RouteStopList::kPublicTransport;
    if (!context.GetCity().HasRoadNetwork() && !(isPublic && context.GetCity().HasTransportNetwork()))
        return {};

    if (RuntimeOptions* options = context.GetRuntimeOptions())
        options->GetRouteTransportType()->Set(vehicle);
    return isPublic ? TransportRouteHelper(directory, criteria, storage).Run()
                    : CarRouteHelper(directory, criteria, storage, *context.GetCity().GetCarRouter()).Run();
}

/// The first of these criteria that is there decides.
CellControllers MakeCells(DirectoryTransport& directory, const RouteCriteria& criteria, const RouteStorage& storage) {
    if (criteria.Has(Keywords::searchkwd_initial_))
        return {};

    RouteIdList lines(directory);
    if (criteria.Has(Keywords::searchkwd_route_id_))
        lines.AddRoute(criteria.ReadUnsigned(Keywords::searchkwd_route_id_));
    else if (criteria.Has(Keywords::searchkwd_station_bay_hash_))
        lines.AddRoutesOfStopHash(criteria.ReadUnsigned(Keywords::searchkwd_station_bay_hash_));
    else if (criteria.Has(Keywords::searchkwd_station_id_))
        lines.AddRoutesOfStation(criteria.ReadUnsigned(Keywords::searchkwd_station_id_));
    else if (criteria.Has(Keywords::searchkwd_name_))
        lines.AddRoutesNamed(criteria.ReadText(Keywords::searchkwd_name_));
    else if (criteria.Has(Keywords::searchkwd_vehicle_type_))
        return SearchRoute(directory, criteria, storage);
    return lines.MakeRouteCells();
}

} // namespace

CellControllers SearchTransport(DirectoryTransport& directory, const ComPtr<VeskCore::ICriteriaSet>& criteria,
                                const RouteStorage& storage) {
    const RouteCriteria reader(criteria);
    const CellControllers cells = MakeCells(directory, reader, storage);
    return reader.IsAllUsed() ? cells : CellControllers();
}
