#include "map/ui/window/MapNotifyConsumer.h"

#include "map/engine/project/JQMapProjectImpl.h"
#include "map/ui/layers/LayerKeys.h"
#include "map/ui/measure/MesuareDlg.h"
#include "map/view/tools/IJQTool.h"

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
    if (layer.GetCode() == m_cstrLayNameSight)
        DeselectLayer(layer);
}

void MapView::CMapNotifyConsumer::DeselectLayer(const IJQMapLayer& layer) {
    SelectionImpl& selection = *m_map.GetProject().GetSelectionSet().GetLayerSelection(nullptr);
    const SelectionImpl::Objects selected = selection.GetObjects();
    for (const auto& [key, object] : selected)
        if (key.first == layer.GetId())
            selection.Remove(key.first, key.second);
    m_map.RefreshMap();
}
