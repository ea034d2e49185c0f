#pragma once

#include "api/idl/MapInfo.h"
#include "api/map/MapInfoLayerFiller.h"
#include "api/util/commands/Commands.h"

#include <array>
#include <optional>

class MapView;
class VeskMapInfoLayer;

/// The marks of the found organisations, as a block of the buildings' info layer.
class FoundBuildingsBlock final
    : public Object<VeskCore::IMapInfoLayerBlock, VeskUtil::ControlAppearanceImpl, VeskCore::IControlPlacement> {
public:
    /// Where marks overlap, each of these lies over those before it.
    enum class Look { Plain, Advertiser, Opened, LastOpened };

    explicit FoundBuildingsBlock(ComPtr<VeskCore::IMapInfoController> controller);

    /// Does nothing on a map without buildings.
    void Register(MapView& map);
    void Unregister();
    /// Null unless the block is registered with a map window that is still there.
    MapView* FindMap() const;

    // These need the map.

    /// Where the building's mark stands; nothing for one that the map does not have.
    std::optional<jqMap::tagGeoPoint> FindPoint(std::uint32_t building) const;
    /// Whether the building's mark would be seen whole where the map is now.
    bool IsMarkSeen(std::uint32_t building) const;
    /// Replaces the mark that the building has.
    void Mark(std::uint32_t building, Look look);
    void RemoveAll();

    HRESULT SetFiller(VeskCore::IMapInfoLayerFiller* filler) override;
    HRESULT get_MapInfoController(VeskCore::IMapInfoController** controller) override;
    HRESULT get_VisibleState(VARIANT_BOOL* visible) override;
    HRESULT put_VisibleState(VARIANT_BOOL visible) override;
    HRESULT get_PlacementCode(BSTR* code) override;

private:
    /// Null like FindMap.
    VeskMapInfoLayer* FindLayer() const;

    using Pins = std::shared_ptr<const MapInfoLayerDetails::RasterList>;

    const ComPtr<VeskCore::IMapInfoController> m_controller;
    /// By Look.
    std::array<Pins, 4> m_pins;
    ComPtr<VeskCore::IMapInfoLayer> m_layer;
    ComPtr<Private::IMapInfoLayerFillerInternal> m_filler;
    bool m_visible = true;
};
