#include "app/BaseViewThreadContext.h"

#include "core/file/Bytes.h"
#include "data/file/vesk_data_file.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/engine/project/JQObjectFactory.h"

BaseViewThreadContext::BaseViewThreadContext(const std::wstring& path, bool verify)
    : m_dataFile(std::make_unique<VeskData::vesk_data_file>(path, verify)) {}

BaseViewThreadContext::~BaseViewThreadContext() = default;

jqMap::JQMapProjectImpl& BaseViewThreadContext::GetMapProject(jqMap::ILogoLayerHost* view) {
    if (m_mapProject)
        return *m_mapProject;
    auto project = jqMap::CreateMapProject();
    jqMap::JQObjectFactory factory(view);
    if (project->OpenFromHandle(m_dataFile->get_map_part(), factory) != 0)
        throw std::runtime_error(project->GetOpenError());
    return *(m_mapProject = std::move(project));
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

bool BaseViewThreadContext::HasTransportNetwork() {
    return m_dataFile->get_tables().is_available("ctr_route");
}

bool BaseViewThreadContext::HasRoadNetwork() {
    return m_dataFile->get_tables().is_available("route_edge");
}
