#pragma once

#include "api/idl/Map.h"
#include "api/idl/MapPlugins.h"
#include "map/view/IJQGraphic.h"
#include "platform/objects/ComPtr.h"

/// The engine's graphic for a plug-in's. The view owns it. Only printing hears of the plug-in's failures.
class JQWrpGraphicCustom final : public jqMap::IJQGraphic {
public:
    /// The map's device object must outlive it.
    JQWrpGraphicCustom(ComPtr<VeskCore::IGraphicCustom> graphic, VeskCore::IMapDevice& map);

    /// A reference of the caller's own: the plug-in may answer any call by removing its graphic, which ends the
    /// wrapper.
    ComPtr<VeskCore::IGraphicCustom> GetGraphic() const { return m_graphic; }
    void NotifyRemoved();

    bool ProcessMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    /// No object of the map.
    std::optional<jqMap::PointedThing> FindThingAt(POINT point, jqMap::tagGeoPoint place) override;
    void Draw(jqMap::IJQDevice& device) override;
    void DrawOnOutputDevice(jqMap::IJQDevice& device) override;
    RECT GetBounds() override;
    void SetName(const std::string& name) override;
    std::string GetName() const override;
    int GetZOrder() const override { return kJustUnderCallouts; }
    bool IsOwnedElsewhere() const override { return false; }

private:
    static constexpr int kJustUnderCallouts = 499;

    const ComPtr<VeskCore::IGraphicCustom> m_graphic;
    /// May be null.
    const ComPtr<VeskCore::IActiveElement> m_activeElement;
    VeskCore::IMapDevice& m_map;
};
