#pragma once

#include "map/ui/MapView.h"
#include "map/ui/callouts/CalloutPosStrategy.h"
#include "map/view/ILrdNotification.h"

/// Turns what the engine's view reports into the program's reactions.
class MapView::CMapNotifyConsumer final : public jqMap::ILrdNotification {
public:
    explicit CMapNotifyConsumer(MapView& map) : m_map(map), m_positions(map.GetContext(), map.GetView()) {}

    void OnToolActivated(int tool) override;
    void OnToolDeactivated() override;
    void OnMeasurementChanged(double total, double segment, double metresPerUnit) override;
    void OnIdentifiedChanged() override;
    void OnGraphicAdded(jqMap::IJQGraphic& graphic) override;
    void OnGraphicRemoved(jqMap::IJQGraphic& graphic) override;
    bool OnInfoRequest(jqMap::tagGeoPoint point, int layerId, std::uint32_t objectId) override;

private:
    /// Whether a click on a house or a stop also searches the directory.
    bool IsHouseLookupActive() const;
    void ShowOrgOfLogo(std::uint32_t objectId, bool ofRubric) const;
    void DeselectLayer(const jqMap::IJQMapLayer& layer);

    MapView& m_map;
    CalloutPosStrategy m_positions;
};
