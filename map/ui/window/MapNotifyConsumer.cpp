#include "map/ui/window/MapNotifyConsumer.h"

#include "api/map/MapCOMObject.h"
#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "app/view/actions/VeskActionContainer.h"
#include "app/view/actions/ViewMarks.h"
#include "app/view/options/RuntimeOptions.h"
#include "city/City.h"
#include "core/text/StringResource.h"
#include "data/file/vesk_data_file.h"
#include "data/tables/indexes.h"
#include "directory/DirectorySearches.h"
#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/layers/LayerKeys.h"
#include "map/ui/marks/VeskMapInfoLayer.h"
#include "map/ui/measure/MesuareDlg.h"
#include "map/view/callouts/JQCallout.h"
#include "map/view/tools/IJQTool.h"
#include "strings/MapInfoText.h"

using namespace jqMap;

void MapView::CMapNotifyConsumer::OnToolActivated(int tool) {
    if (tool == kToolMeasure || tool == kToolCircle)
        m_map.m_measureDialog->SetTool(m_map.GetView().GetTool(tool));
}

void MapView::CMapNotifyConsumer::OnToolDeactivated() {
    m_map.m_measureDialog->SetTool(nullptr);
}

void MapView::CMapNotifyConsumer::OnMeasurementChanged(double total, double, double metresPerUnit) {
    m_map.m_measureDialog->ShowValue(total, metresPerUnit);
}

void MapView::CMapNotifyConsumer::OnIdentifiedChanged() {
    int layerId = 0;
    std::uint32_t objectId = 0;
    if (!m_map.GetView().GetIdentified(&layerId, &objectId) || layerId == 0 || objectId == 0)
        return;
    IJQMapLayer* objectLayer = m_map.GetProject().GetLayerById(layerId);
    if (!objectLayer)
        return;

    const IJQMapLayer& layer = RepresentativeLayer(*objectLayer);
    const std::string tag(layer.GetCode());
    DirectorySearches searches(m_map.GetContext());
    if (tag == m_cstrLayNameHouse && IsHouseLookupActive())
        searches.ShowOrgsInBuilding(objectId);
    else if ((tag == m_cstrLayNameStop || tag == m_cstrLayNameRailwayStation) && IsHouseLookupActive())
        searches.ShowRoutesOfStopByMapKey(tag, objectId);
    else if (tag == m_cstrLayNameLogo || tag == m_cstrLayNameLogoAllRubrics)
        ShowOrgOfLogo(objectId, tag == m_cstrLayNameLogo);
    else if (tag == m_cstrLayNameSight)
        DeselectLayer(layer);
}

bool MapView::CMapNotifyConsumer::IsHouseLookupActive() const {
    BaseViewThreadContext& context = m_map.GetContext();
    RuntimeOptions* options = context.GetRuntimeOptions();
    if (!options || !options->GetWhoHere()->Get())
        return false;

    // A click on a mark asks for the mark's own tab.
    const auto values = context.GetActionContainer().GetContext();
    return Ask(values, &VeskCore::IContextBase::get_CustomInfo, kSelectedBlockKey).vt != VT_UNKNOWN;
}

void MapView::CMapNotifyConsumer::ShowOrgOfLogo(std::uint32_t objectId, bool ofRubric) const {
    const auto& tables = m_map.GetContext().GetCity().GetDataFile().get_tables();
    DirectorySearches searches(m_map.GetContext());
    const std::wstring description =
        std::wstring(L"<description>") + LoadStringResource(MapInfoText::kShowOrganisationOfLogo) + L"</description>";

    if (ofRubric) {
        const ScopedViewMark forced(m_map.GetContext(), &ViewMarks::SetAdArticleForceOpenMark);
        searches.ShowOrgOfMapLogo(objectId, tables.get<VeskData::idx_logo_to_fil>(), description);
    } else {
        searches.ShowOrgOfMapLogo(objectId, tables.get<VeskData::idx_logoar_to_fil>(), description);
    }
}

void MapView::CMapNotifyConsumer::OnGraphicAdded(IJQGraphic& graphic) {
    if (auto* callout = dynamic_cast<JQCallout*>(&graphic))
        m_positions.Apply(*callout);
}

void MapView::CMapNotifyConsumer::OnGraphicRemoved(IJQGraphic& graphic) {
    m_map.GetMapCOMObject().OnGraphicRemoved(graphic);
}

bool MapView::CMapNotifyConsumer::OnInfoRequest(tagGeoPoint point, int layerId, std::uint32_t objectId) {
    m_map.ShowObjectCalloutAt(point, layerId, objectId, true);
    return true;
}

void MapView::CMapNotifyConsumer::DeselectLayer(const IJQMapLayer& layer) {
    SelectionImpl& selection = *m_map.GetProject().GetSelectionSet().GetLayerSelection(nullptr);
    const SelectionImpl::Objects selected = selection.GetObjects();
    for (const auto& [key, object] : selected)
        if (key.first == layer.GetId())
            selection.Remove(key.first, key.second);
    m_map.RefreshMap();
}
