#pragma once

#include "api/rows/features/NamedFeatures.h"
#include "api/rows/features/PlaceFeatures.h"
#include "api/rows/tables/LiveRows.h"
#include "app/view/places/PlaceUses.h"
#include "map/ui/MapView.h"

class VeskCOMDatabase;

/// The features of one built-in layer, numbered like its objects.
class VeskCOMTableMapBase {
public:
    virtual ~VeskCOMTableMapBase() = default;

    std::uint32_t RecordCount() const { return m_features.Count(); }

    /// The same object while a client holds it. Throws "invalid index" outside 1 to RecordCount.
    ComPtr<VeskCOMFeature> GetFeature(std::uint32_t number);

protected:
    /// Throws "required layer is absent".
    VeskCOMTableMapBase(VeskCOMDatabase& database, std::string_view layerTag);

    virtual ComPtr<VeskCOMFeature> CreateFeature(std::uint32_t number) = 0;

    VeskCOMDatabase& m_database;
    LiveRows<VeskCOMFeature> m_features;
    int m_layerId = 0;
};

class VeskCOMTableMapBuilding final : public VeskCOMTableMapBase {
public:
    explicit VeskCOMTableMapBuilding(VeskCOMDatabase& database)
        : VeskCOMTableMapBase(database, MapView::m_cstrLayNameHouse) {}

    /// As GetFeature; only a new feature takes the place's point.
    ComPtr<VeskCOMFeature> GetBuildingWithPoint(const BuildingPlace& place);

private:
    ComPtr<VeskCOMFeature> CreateFeature(std::uint32_t number) override;
};

class VeskCOMTableMapMicrodistrict final : public VeskCOMTableMapBase {
public:
    explicit VeskCOMTableMapMicrodistrict(VeskCOMDatabase& database);

private:
    ComPtr<VeskCOMFeature> CreateFeature(std::uint32_t number) override;

    /// By map object: no index leads from there to a microdistrict.
    std::map<std::uint32_t, std::wstring> m_names;
};

/// The table of a layer whose features need nothing but their number.
template <class Feature, const char* const& kLayerTag>
class VeskCOMTableMap final : public VeskCOMTableMapBase {
public:
    explicit VeskCOMTableMap(VeskCOMDatabase& database) : VeskCOMTableMapBase(database, kLayerTag) {}

private:
    ComPtr<VeskCOMFeature> CreateFeature(std::uint32_t number) override {
        return MakeObject<Feature>(m_database, number, m_layerId);
    }
};

using VeskCOMTableMapCity = VeskCOMTableMap<VeskCOMFeatureMapCity, MapView::m_cstrLayNameCity>;
using VeskCOMTableMapDistrict = VeskCOMTableMap<VeskCOMFeatureMapDistrict, MapView::m_cstrLayNameAdm>;
using VeskCOMTableMapRailwayStation =
    VeskCOMTableMap<VeskCOMFeatureMapRailwayStation, MapView::m_cstrLayNameRailwayStation>;
using VeskCOMTableMapSight = VeskCOMTableMap<VeskCOMFeatureMapSight, MapView::m_cstrLayNameSight>;
using VeskCOMTableMapStationBay = VeskCOMTableMap<VeskCOMFeatureMapStationBay, MapView::m_cstrLayNameStop>;
using VeskCOMTableMapStreet = VeskCOMTableMap<VeskCOMFeatureMapStreet, MapView::m_cstrLayNameStreet>;

/// Of any kind of place that the directory knows by a name and aliases alone.
class VeskCOMTableMapTerritory final : public VeskCOMTableMapBase {
public:
    VeskCOMTableMapTerritory(VeskCOMDatabase& database, std::wstring_view type, const PlaceKind& kind)
        : VeskCOMTableMapBase(database, UseOf(kind).layer), m_type(type), m_kind(kind) {}

private:
    ComPtr<VeskCOMFeature> CreateFeature(std::uint32_t number) override {
        return MakeObject<VeskCOMFeatureMapTerritory>(m_database, m_type, m_kind, number, m_layerId);
    }

    const std::wstring m_type;
    const PlaceKind& m_kind;
};
