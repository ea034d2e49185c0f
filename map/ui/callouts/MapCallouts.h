#pragma once

#include "api/idl/Callouts.h"
#include "api/idl/MapInfo.h"
#include "platform/objects/ComPtr.h"

#include <map>
#include <optional>
#include <string>

class MapView;

namespace jqMap {
class GeoObject;
class IJQMapLayer;
class JQCallout;
} // namespace jqMap

namespace VeskCore {
struct IFeature;
} // namespace VeskCore

/// Identifies a callout with its map object, such as "i_1234Vesk_Map_UMLRHOUS". Empty for a feature that is not of the
/// program's own making.
std::wstring MakeCalloutKey(VeskCore::IFeature* feature);
/// The object of that layer whose callout this is; null for any other callout.
const jqMap::GeoObject* FindCalloutObject(const jqMap::JQCallout& callout, jqMap::IJQMapLayer& layer);

/// The size that the last callout of each layer had when it closed.
class CalloutSizeKeeper {
public:
    /// A callout that is not a feature's is passed over.
    void RememberCalloutSize(VeskCore::ICallout* callout);
    std::optional<SIZE> GetCalloutSize(VeskCore::IFeature* feature) const;

private:
    std::map<std::wstring, SIZE> m_sizes;
};

/// The callouts that a map window opens for its objects, and the controllers that fill their tabs.
class MapCallouts {
public:
    /// With the controller that describes every object.
    explicit MapCallouts(MapView& map);

    /// Lets all controllers go, for the window has gone.
    void Close();

    /// If the city has sights.
    void AddSightController();
    const ComPtr<VeskCore::IMapInfoControllers>& GetControllers() const { return m_controllers; }
    CalloutSizeKeeper& GetSizeKeeper() { return m_sizes; }

    /// See MapView::ShowCallout.
    ComPtr<VeskCore::ICallout> ShowFeatureCallout(VeskCore::IFeature* feature, VeskCore::IMapPoint* anchor,
                                                  bool toggle);

private:
    /// What a new callout takes over from the one that the object has, or else from those of its layer.
    struct Inheritance {
        bool autoClose = true;
        std::optional<SIZE> size;
        int activeTab = 0;
    };

    static Inheritance InheritFrom(const jqMap::JQCallout& older);
    Inheritance InheritFromLayerOf(VeskCore::IFeature* feature);
    ComPtr<VeskCore::ICallout> MakeCallout(VeskCore::IFeature* feature, VeskCore::IMapPoint* anchor,
                                           const Inheritance& inherited);
    void SetHouseTitle(VeskCore::IFeature* feature, VeskCore::ICallout* callout) const;
    VeskCore::IMapGraphics* GetGraphics() const;

    MapView& m_map;
    ComPtr<VeskCore::IMapInfoControllers> m_controllers;
    CalloutSizeKeeper m_sizes;
};
