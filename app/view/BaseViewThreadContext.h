#pragma once

#include "ui/html/archive/ZipArchive.h"

#include <memory>
#include <string>

class BaseQueryCache;
class CentroidCacheRegistry;
class MapGeography;

class UniSearchData;

namespace jqMap {
class ILogoLayerHost;
class JQMapProjectImpl;
} // namespace jqMap

namespace VeskData {
class vesk_data_file;
}

namespace VeskRouting {
class CarRoutingEngine;
}

/// One open city: the place where the parts of its view meet. It owns the data file and the view's services, makes
/// most of them on first request, and is used on the UI thread only. What it hands out lives as long as it does.
class BaseViewThreadContext final : public HtmlUi::IUiArchiveOwner {
public:
    /// Throws when the file is no city data file. With `verify`, its blocks are checked when they are first used.
    explicit BaseViewThreadContext(const std::wstring& path, bool verify = false);
    BaseViewThreadContext(const BaseViewThreadContext&) = delete;
    BaseViewThreadContext& operator=(const BaseViewThreadContext&) = delete;
    ~BaseViewThreadContext();

    VeskData::vesk_data_file& GetDataFile() { return *m_dataFile; }
    BaseQueryCache& GetQueryCache();

    /// Throws when the city's map cannot be opened. The first call opens it; the map has its logo layers only when that
    /// call comes from the map window with its view, and may be drawn only while that view lives.
    jqMap::JQMapProjectImpl& GetMapProject(jqMap::ILogoLayerHost* view = nullptr);
    /// Both open the map when they need it.
    CentroidCacheRegistry& GetCentroidCache();
    const MapGeography& GetGeography();

    /// The city's own templates and pictures; empty when it has none. Pages are read through
    /// HtmlUi::GetResourceArchive().GetAdapter(folder, this).
    HtmlUi::ZipArchive& GetUiArchive() override;

    /// The text search, and the one for the points of a route, which prefers stops. Both throw when the city's
    /// dictionary cannot be opened; the next call tries again.
    UniSearchData& GetUniSearchData();
    UniSearchData& GetRouteUniSearchData();

    bool HasTransportNetwork();
    bool HasRoadNetwork();
    /// Null in a city without a road network. Opens the map, and throws when that lacks the layer of roads.
    VeskRouting::CarRoutingEngine* GetCarRouter();

private:
    // First, so that it outlives everything that reads from it.
    std::unique_ptr<VeskData::vesk_data_file> m_dataFile;
    std::unique_ptr<BaseQueryCache> m_queryCache;
    std::unique_ptr<jqMap::JQMapProjectImpl> m_mapProject;
    std::unique_ptr<CentroidCacheRegistry> m_centroidCache;
    std::unique_ptr<MapGeography> m_geography;
    std::unique_ptr<HtmlUi::ZipArchive> m_uiArchive;
    std::unique_ptr<UniSearchData> m_uniSearchData;
    std::unique_ptr<UniSearchData> m_routeUniSearchData;
    std::unique_ptr<VeskRouting::CarRoutingEngine> m_carRouter;
};
