#pragma once

#include "api/idl/Database.h"
#include "map/engine/geometry/GeoCoordinates.h"
#include "map/ui/MapView.h"
#include "ui/search/items/UniSearchItems.h"

#include <optional>

// The rows of the fields that name a point of a route.

class City;
class RouteStopList;

/// A row of a suggestion list that can become a point of the route.
class IUniSearchRouteSettingsItem {
public:
    virtual ~IUniSearchRouteSettingsItem() = default;

    /// `text` is what the field shows. False when the row has no place. May throw.
    virtual bool ApplyToStop(RouteStopList& list, int index, const std::wstring& text) const = 0;

    /// The same, but a point that cannot be written is cleared.
    void Apply(RouteStopList& list, int index, const std::wstring& text) const;
};

/// Stands for what a point is already, and so changes nothing.
class OurTextCtrlItem final : public VeskPopupCtrlItemImmutable, public IUniSearchRouteSettingsItem {
public:
    explicit OurTextCtrlItem(std::wstring text);

    bool ApplyToStop(RouteStopList&, int, const std::wstring&) const override { return true; }
};

/// Typed degrees, minutes and seconds.
class UniSearchRouteSettingsGeoCoordDd final : public UniSearchActiveItem, public IUniSearchRouteSettingsItem {
public:
    /// Throws what GeoCoordinates::Parse throws.
    UniSearchRouteSettingsGeoCoordDd(City& city, const std::wstring& text);

    std::wstring GetText() const override { return m_place.Format(); }
    /// Says whether the place is on the map.
    std::wstring GetTypeText() const override { return m_typeText; }
    std::wstring GetAliasText() const override { return {}; }
    void OnSelect() override {}
    void OnActivate() override {}

    bool ApplyToStop(RouteStopList& list, int index, const std::wstring& text) const override;

private:
    City& m_city;
    jqMap::GeoCoordinates m_place;
    std::wstring m_typeText;
};

/// Writes an object of the map.
class UniSearchRouteSettingsMapItemBase : public IUniSearchRouteSettingsItem {
public:
    bool ApplyToStop(RouteStopList& list, int index, const std::wstring& text) const override;

protected:
    explicit UniSearchRouteSettingsMapItemBase(VeskCOMDatabase& database);

    /// Null when the row has no object.
    virtual ComPtr<VeskCore::IFeature> MakeFeature() const = 0;
    ComPtr<VeskCore::IFeature> MakeFeatureOn(std::string_view layer, std::uint32_t mapObject) const;

private:
    /// Ends when the view closes.
    std::weak_ptr<VeskCOMDatabase> m_database;
};

/// A row of a table whose objects all lie on one layer.
template <class Base, const char* const& kLayer, auto kGetMapObject = &Base::GetMapObject>
class UniSearchRouteSettingsMapItem : public Base, public UniSearchRouteSettingsMapItemBase {
public:
    UniSearchRouteSettingsMapItem(VeskCOMDatabase& database, MapObjectInfoActions& actions, const SearchResult& result)
        : Base(database, actions, result), UniSearchRouteSettingsMapItemBase(database) {}

private:
    ComPtr<VeskCore::IFeature> MakeFeature() const override { return MakeFeatureOn(kLayer, (this->*kGetMapObject)()); }
};

/// Refuses a house that is not on the map.
class UniSearchRouteSettingsHouseItem final
    : public UniSearchRouteSettingsMapItem<UniSearchHouseItemBase, MapView::m_cstrLayNameHouse> {
public:
    UniSearchRouteSettingsHouseItem(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                    const SearchResult& result);
};

/// Refuses a street that is not on the map.
class UniSearchRouteSettingsStreetItem final
    : public UniSearchRouteSettingsMapItem<UniSearchStreetItemBase, MapView::m_cstrLayNameStreet,
                                           &UniSearchStreetItemBase::GetFirstMapObject> {
public:
    UniSearchRouteSettingsStreetItem(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                     const SearchResult& result);
};

class UniSearchRouteSettingsSightItem final : public UniSearchSightItemBase, public UniSearchRouteSettingsMapItemBase {
public:
    UniSearchRouteSettingsSightItem(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                    const SearchResult& result);

private:
    ComPtr<VeskCore::IFeature> MakeFeature() const override;
};

class UniSearchRouteSettingsRoadNameItem final : public UniSearchRoadNameItemBase, public IUniSearchRouteSettingsItem {
public:
    UniSearchRouteSettingsRoadNameItem(VeskCOMDatabase& database, MapObjectInfoActions& actions,
                                       const SearchResult& result);

    bool ApplyToStop(RouteStopList& list, int index, const std::wstring& text) const override;

private:
    /// That of the road's midmost object.
    std::optional<jqMap::tagGeoPoint> GetRoutePoint() const;

    City& m_city;
};

class UniSearchRouteSettingsStationItem final : public UniSearchStationItemBase, public IUniSearchRouteSettingsItem {
public:
    using UniSearchStationItemBase::UniSearchStationItemBase;

    bool ApplyToStop(RouteStopList& list, int index, const std::wstring& text) const override;
};

/// The one that is nearest to the mean of all; the first of several as near.
std::optional<jqMap::tagGeoPoint> FindMidmostPoint(const std::vector<jqMap::tagGeoPoint>& points);
