#pragma once

#include "api/rows/features/VeskCOMFeature.h"

// The features that the directory knows by a name. One that it does not know has no values.

/// "name", and "city", which is its row or a null object.
class VeskCOMFeatureMapDistrict final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapDistrict(BaseViewThreadContext& context, std::uint32_t objectId, int layerId);

private:
    bool LoadValue(const std::wstring& name) override;

    bool m_loaded = false;
};

/// Always has a "name", which may be empty.
class VeskCOMFeatureMapMicrodistrict final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapMicrodistrict(BaseViewThreadContext& context, std::uint32_t objectId, int layerId,
                                   const std::wstring& name);

private:
    bool LoadValue(const std::wstring&) override { return false; }
};

/// "name" and "info" of the first sight at the object.
class VeskCOMFeatureMapSight final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapSight(BaseViewThreadContext& context, std::uint32_t objectId, int layerId);

private:
    bool LoadValue(const std::wstring& name) override;

    bool m_loaded = false;
};

/// "name", and the list "alias_" of its other names.
class VeskCOMFeatureMapTerritory final : public VeskCOMFeature {
public:
    VeskCOMFeatureMapTerritory(BaseViewThreadContext& context, std::uint32_t objectId, int layerId);

private:
    bool LoadValue(const std::wstring& name) override;
    bool LoadName();
    bool LoadAliases();
    std::uint32_t FindTerritory() const;

    bool m_nameLoaded = false;
    bool m_aliasesLoaded = false;
};

/// A stop point: the "name" of its station, and "tr_type", that of the station's type. It needs the view's map window.
class VeskCOMFeatureStationBase : public VeskCOMFeature {
protected:
    /// The tag must outlive the feature.
    VeskCOMFeatureStationBase(BaseViewThreadContext& context, std::wstring_view type, std::uint32_t objectId,
                              int layerId, std::string_view layerTag)
        : VeskCOMFeature(context, type, objectId, layerId), m_layerTag(layerTag) {}

private:
    bool LoadValue(const std::wstring& name) override;

    const std::string_view m_layerTag;
};

class VeskCOMFeatureMapRailwayStation final : public VeskCOMFeatureStationBase {
public:
    VeskCOMFeatureMapRailwayStation(BaseViewThreadContext& context, std::uint32_t objectId, int layerId);
};

class VeskCOMFeatureMapStationBay final : public VeskCOMFeatureStationBase {
public:
    VeskCOMFeatureMapStationBay(BaseViewThreadContext& context, std::uint32_t objectId, int layerId);
};
