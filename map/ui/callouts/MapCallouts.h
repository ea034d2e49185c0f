#pragma once

#include "api/idl/Callouts.h"
#include "platform/objects/ComPtr.h"

#include <map>
#include <optional>
#include <string>

class MapView;

namespace VeskCore {
struct IFeature;
struct IMapInfoController;
struct IMapInfoControllers;
} // namespace VeskCore

/// Identifies a callout with its map object, such as "i_1234Vesk_Map_UMLRHOUS". Empty for a feature that is not of the
/// program's own making.
std::wstring MakeCalloutKey(VeskCore::IFeature* feature);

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
    MapCallouts(const MapCallouts&) = delete;
    MapCallouts& operator=(const MapCallouts&) = delete;
    ~MapCallouts();

    /// If the city has sights.
    void AddSightController();
    const ComPtr<VeskCore::IMapInfoControllers>& GetControllers() const { return m_controllers; }
    CalloutSizeKeeper& GetSizeKeeper() { return m_sizes; }

    /// See MapView::ShowCallout.
    ComPtr<VeskCore::ICallout> ShowFeatureCallout(VeskCore::IFeature* feature, VeskCore::IMapPoint* anchor,
                                                  bool toggle);

private:
    struct Inheritance;

    Inheritance InheritFrom(VeskCore::ICallout* older, VeskCore::IFeature* feature) const;
    void Fill(VeskCore::ICallout* callout, VeskCore::IFeature* feature, int activeTab);
    void SetHouseTitle(VeskCore::IFeature* feature, VeskCore::ICallout* callout);

    MapView& m_map;
    ComPtr<VeskCore::IMapInfoControllers> m_controllers;
    ComPtr<VeskCore::IMapInfoController> m_defaultController;
    ComPtr<VeskCore::IMapInfoController> m_sightController;
    CalloutSizeKeeper m_sizes;
};
