#include "city/City.h"

#include "city/BaseQueryCache.h"
#include "city/CentroidCache.h"
#include "city/MapGeography.h"
#include "city/NamedLayerList.h"
#include "city/Stations.h"
#include "city/search/UniSearchContext.h"
#include "core/file/Bytes.h"
#include "core/log/Log.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/JQObjectFactory.h"
#include "routing/car/CarRoutingEngine.h"
#include "routing/transport/JqdatNetworkShell.h"

City::City(const std::wstring& path, bool verify)
    : m_dataFile(std::make_unique<VeskData::vesk_data_file>(path, verify)) {}

City::~City() = default;

BaseQueryCache& City::GetQueryCache() {
    return Lazy(m_queryCache, *m_dataFile);
}

jqMap::JQMapProjectImpl& City::GetMapProject(jqMap::ILogoLayerHost* view) {
    if (m_mapProject)
        return *m_mapProject;
    auto project = jqMap::CreateMapProject();
    jqMap::JQObjectFactory factory(view);
    if (project->OpenFromHandle(m_dataFile->get_map_part(), factory) != 0)
        throw std::runtime_error(project->GetOpenError());
    return *(m_mapProject = std::move(project));
}

CentroidCacheRegistry& City::GetCentroidCache() {
    return Lazy(m_centroidCache, *this);
}

const MapGeography& City::GetGeography() {
    if (!m_geography)
        m_geography = std::make_unique<MapGeography>(m_dataFile->get_options().msref, GetMapProject().GetExtent());
    return *m_geography;
}

const NamedLayerList& City::GetNamedLayers() {
    return Lazy(m_namedLayers, *this);
}

Stations& City::GetStations() {
    return Lazy(m_stations, *this);
}

HtmlUi::ZipArchive& City::GetUiArchive() {
    if (m_uiArchive)
        return *m_uiArchive;
    m_uiArchive = HtmlUi::LoadBaseViewArchive([this] {
        const Tesvil::file_view part = m_dataFile->get_ui_part();
        std::string bytes(part.size(), '\0');
        Tesvil::read_exact(part, 0, bytes.data(), part.size());
        return bytes;
    });
    return *m_uiArchive;
}

UniSearchData& City::GetUniSearchData() {
    return Lazy(m_uniSearchData, *this, false);
}

UniSearchData& City::GetRouteUniSearchData() {
    return Lazy(m_routeUniSearchData, *this, true);
}

bool City::HasTransportNetwork() {
    return m_dataFile->get_tables().is_available("ctr_route");
}

bool City::HasRoadNetwork() {
    return m_dataFile->get_tables().is_available("route_edge");
}

VeskRouting::CarRoutingEngine* City::GetCarRouter() {
    if (!m_carRouter && HasRoadNetwork())
        m_carRouter = std::make_unique<VeskRouting::CarRoutingEngine>(*m_dataFile, GetMapProject());
    return m_carRouter.get();
}

void City::StartReadingTransportNetwork() {
    if (!m_transportNetwork.valid() && HasTransportNetwork())
        m_transportNetwork = std::async([this]() -> TransportNetworkPtr {
            return std::make_shared<CityTransport::Network::Jqdat::JqdatNetworkShell>(*m_dataFile);
        });
}

City::TransportNetworkPtr City::GetTransportNetwork() try {
    StartReadingTransportNetwork();
    return m_transportNetwork.valid() ? m_transportNetwork.get() : nullptr;
} catch (const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"City") << "can't read the transport network: " << error.what();
    m_transportNetwork = {};
    return nullptr;
}

void City::PrepareRoutes(VeskRouting::Metric metric, int carType) {
    StartReadingTransportNetwork();
    if (VeskRouting::CarRoutingEngine* router = GetCarRouter())
        router->Prepare(metric, carType);
}

void City::TrimMap() {
    if (m_mapProject)
        m_mapProject->GetDatabase().Trim();
}

void City::DropCaches() {
    m_centroidCache.reset();
    m_queryCache.reset();
}
