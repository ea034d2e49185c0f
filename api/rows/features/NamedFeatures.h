#pragma once

#include "api/rows/features/VeskCOMFeature.h"
#include "search/PlaceKinds.h"

class VeskCOMDatabase;

// The features that the directory knows by a name. One that it does not know has no values.

class VeskCOMFeatureMapDistrict final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapDistrict(VeskCOMDatabase& database, std::uint32_t objectId, int layerId);

private:
    bool LoadValue(const std::wstring& name) override;

    bool m_loaded = false;
};

class VeskCOMFeatureMapMicrodistrict final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapMicrodistrict(VeskCOMDatabase& database, std::uint32_t objectId, int layerId,
                                   const std::wstring& name);

private:
    bool LoadValue(const std::wstring&) override { return false; }
};

/// Tells of the first sight at the object.
class VeskCOMFeatureMapSight final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapSight(VeskCOMDatabase& database, std::uint32_t objectId, int layerId);

private:
    bool LoadValue(const std::wstring& name) override;

    bool m_loaded = false;
};

/// A place of a kind that has just a name and aliases.
class VeskCOMFeatureMapTerritory final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapTerritory(VeskCOMDatabase& database, std::wstring_view type, const PlaceKind& kind,
                               std::uint32_t objectId, int layerId);

private:
    bool LoadValue(const std::wstring& name) override;
    bool LoadName();
    bool LoadAliases();
    std::uint32_t FindRow() const;

    const PlaceKind& m_kind;
    bool m_nameLoaded = false;
    bool m_aliasesLoaded = false;
};

/// A stop point, which tells of its station. It needs the view's map window.
class VeskCOMFeatureStationBase : public VeskCOMFeature {
protected:
    /// The tag must outlive the feature.
    VeskCOMFeatureStationBase(VeskCOMDatabase& database, std::wstring_view type, std::uint32_t objectId, int layerId,
                              std::string_view layerTag)
        : VeskCOMFeature(database, type, objectId, layerId), m_layerTag(layerTag) {}

private:
    bool LoadValue(const std::wstring& name) override;

    const std::string_view m_layerTag;
};

class VeskCOMFeatureMapRailwayStation final : public VeskCOMFeatureStationBase {
public:
    VeskCOMFeatureMapRailwayStation(VeskCOMDatabase& database, std::uint32_t objectId, int layerId);
};

class VeskCOMFeatureMapStationBay final : public VeskCOMFeatureStationBase {
public:
    VeskCOMFeatureMapStationBay(VeskCOMDatabase& database, std::uint32_t objectId, int layerId);
};
