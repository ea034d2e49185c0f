#pragma once

#include "ui/html/archive/ZipArchive.h"

#include <future>
#include <memory>
#include <string>

class BaseQueryCache;
class CentroidCacheRegistry;
class MapGeography;
class NamedLayerList;
class Stations;
class UniSearchData;

namespace CityTransport::Network::Jqdat {
class JqdatNetworkShell;
}

namespace jqMap {
class ILogoLayerHost;
class JQMapProjectImpl;
} // namespace jqMap

namespace VeskData {
class vesk_data_file;
}

namespace VeskRouting {
class CarRoutingEngine;
enum Metric : int;
} // namespace VeskRouting

/// An open city, with or without a window: its file, and what answers questions about it. Most parts are made on first
/// request and live as long as the city. For one thread, the UI thread in the program.
class City final : public HtmlUi::IUiArchiveOwner {
public:
    using TransportNetworkPtr = std::shared_ptr<const CityTransport::Network::Jqdat::JqdatNetworkShell>;

    /// Throws when the file is no city data file. With `verify`, its blocks are checked when they are first used.
    explicit City(const std::wstring& path, bool verify = false);
    City(const City&) = delete;
    City& operator=(const City&) = delete;
    ~City();

    VeskData::vesk_data_file& GetDataFile() { return *m_dataFile; }
    BaseQueryCache& GetQueryCache();

    /// Throws when the city's map cannot be opened. The first call opens it; the map has its logo layers only when that
    /// call comes from the map window with its view, and may be drawn only while that view lives.
    jqMap::JQMapProjectImpl& GetMapProject(jqMap::ILogoLayerHost* view = nullptr);
    // These open the map when they need it.

    CentroidCacheRegistry& GetCentroidCache();
    const MapGeography& GetGeography();
    const NamedLayerList& GetNamedLayers();
    Stations& GetStations();

    /// The city's own templates and pictures; empty when it has none. Pages are read through
    /// HtmlUi::GetResourceArchive().GetAdapter(folder, &city).
    HtmlUi::ZipArchive& GetUiArchive() override;

    /// The text search, and the one for the points of a route, which prefers stops. Both throw when the city's
    /// dictionary cannot be opened; the next call tries again.
    UniSearchData& GetUniSearchData();
    UniSearchData& GetRouteUniSearchData();

    bool HasTransportNetwork();
    bool HasRoadNetwork();
    /// Null in a city without a road network. Opens the map, and throws when that lacks the layer of roads.
    VeskRouting::CarRoutingEngine* GetCarRouter();
    /// Null in a city without public transport, and when its tables are damaged; the next call tries again.
    TransportNetworkPtr GetTransportNetwork();
    /// Has other threads read both networks, so that the first route is as quick as the next ones. A car route will
    /// have such settings. Throws as GetCarRouter does.
    void PrepareRoutes(VeskRouting::Metric metric, int carType);

    /// Gives back what the map's tables hold beyond their budget. Only while nobody holds anything of them.
    void TrimMap();
    /// Ends the query and centroid caches; the next request makes new ones.
    void DropCaches();

private:
    void StartReadingTransportNetwork();

    /// The member, which is made from the arguments if it is empty.
    template <class Service, class... Arguments>
    static Service& Lazy(std::unique_ptr<Service>& member, Arguments&&... arguments) {
        if (!member)
            member = std::make_unique<Service>(std::forward<Arguments>(arguments)...);
        return *member;
    }

    // Members end in the reverse of this order: each may use those above it to the last.
    std::unique_ptr<VeskData::vesk_data_file> m_dataFile;
    std::unique_ptr<BaseQueryCache> m_queryCache;
    std::unique_ptr<jqMap::JQMapProjectImpl> m_mapProject;
    std::unique_ptr<CentroidCacheRegistry> m_centroidCache;
    std::unique_ptr<MapGeography> m_geography;
    std::unique_ptr<NamedLayerList> m_namedLayers;
    std::unique_ptr<Stations> m_stations;
    std::unique_ptr<HtmlUi::ZipArchive> m_uiArchive;
    std::unique_ptr<UniSearchData> m_uniSearchData;
    std::unique_ptr<UniSearchData> m_routeUniSearchData;
    std::unique_ptr<VeskRouting::CarRoutingEngine> m_carRouter;
    std::shared_future<TransportNetworkPtr> m_transportNetwork;
};
