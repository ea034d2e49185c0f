#include "app/view/BaseViewThreadContext.h"

#include "app/view/BaseQueryCache.h"
#include "app/view/map/CentroidCache.h"
#include "app/view/map/MapGeography.h"
#include "app/view/search/UniSearchContext.h"
#include "core/file/Bytes.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/JQObjectFactory.h"
#include "routing/car/CarRoutingEngine.h"

BaseViewThreadContext::BaseViewThreadContext(const std::wstring& path, bool verify)
    : m_dataFile(std::make_unique<VeskData::vesk_data_file>(path, verify)) {}

BaseViewThreadContext::~BaseViewThreadContext() = default;

BaseQueryCache& BaseViewThreadContext::GetQueryCache() {
    if (!m_queryCache)
        m_queryCache = std::make_unique<BaseQueryCache>(*this);
    return *m_queryCache;
}

jqMap::JQMapProjectImpl& BaseViewThreadContext::GetMapProject(jqMap::ILogoLayerHost* view) {
    if (m_mapProject)
        return *m_mapProject;
    auto project = jqMap::CreateMapProject();
    jqMap::JQObjectFactory factory(view);
    if (project->OpenFromHandle(m_dataFile->get_map_part(), factory) != 0)
        throw std::runtime_error(project->GetOpenError());
    return *(m_mapProject = std::move(project));
}

CentroidCacheRegistry& BaseViewThreadContext::GetCentroidCache() {
    if (!m_centroidCache)
        m_centroidCache = std::make_unique<CentroidCacheRegistry>(*this);
    return *m_centroidCache;
}

const MapGeography& BaseViewThreadContext::GetGeography() {
    if (!m_geography)
        m_geography = std::make_unique<MapGeography>(m_dataFile->get_options().msref, GetMapProject().GetExtent());
    return *m_geography;
}

HtmlUi::ZipArchive& BaseViewThreadContext::GetUiArchive() {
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

UniSearchData& BaseViewThreadContext::GetUniSearchData() {
    if (!m_uniSearchData)
        m_uniSearchData = std::make_unique<UniSearchData>(*this, false);
    return *m_uniSearchData;
}

UniSearchData& BaseViewThreadContext::GetRouteUniSearchData() {
    if (!m_routeUniSearchData)
        m_routeUniSearchData = std::make_unique<UniSearchData>(*this, true);
    return *m_routeUniSearchData;
}

bool BaseViewThreadContext::HasTransportNetwork() {
    return m_dataFile->get_tables().is_available("ctr_route");
}

bool BaseViewThreadContext::HasRoadNetwork() {
    return m_dataFile->get_tables().is_available("route_edge");
}

VeskRouting::CarRoutingEngine* BaseViewThreadContext::GetCarRouter() {
    if (!m_carRouter && HasRoadNetwork())
        m_carRouter = std::make_unique<VeskRouting::CarRoutingEngine>(*m_dataFile, GetMapProject());
    return m_carRouter.get();
}
