#pragma once

#include "map/ui/MapView.h"
#include "map/view/ILrdNotification.h"

/// Turns what the engine's view reports into the program's reactions.
class MapView::CMapNotifyConsumer final : public jqMap::ILrdNotification {
public:
    explicit CMapNotifyConsumer(MapView& map) : m_map(map) {}

    void OnToolActivated(int tool) override;
    void OnToolDeactivated() override;
    void OnMeasurementChanged(double total, double segment, double metresPerUnit) override;
    void OnIdentifiedChanged() override;

private:
    void DeselectLayer(const jqMap::IJQMapLayer& layer);

    MapView& m_map;
};
