#pragma once

#include "api/rows/features/VeskCOMFeature.h"

class VeskCOMDatabase;
class JQWrpPluginLayer;

/// A shape of a plug-in's layer. It answers E_FAIL once the layer has been removed.
class VeskCOMFeatureMapPlugin final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapPlugin(VeskCOMDatabase& database, std::uint32_t objectId, int layerId);

private:
    bool LoadValue(const std::wstring& name) override;
    void RequireUsable() const override { RequireLayer(); }
    std::optional<jqMap::tagGeoPoint> ComputeCenterPoint(const jqMap::GeoObject* object) override;

    JQWrpPluginLayer& RequireLayer() const;

    /// No later layer gets it.
    const int m_pluginLayerId;
};
