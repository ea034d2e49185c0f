#pragma once

#include "map/engine/geometry/GeoCoordinates.h"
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
class UniSearchRouteSettingsMapItem final : public UniSearchMapItemBase, public IUniSearchRouteSettingsItem {
public:
    UniSearchRouteSettingsMapItem(VeskCOMDatabase& database, MapObjectInfoActions& actions, const SearchResult& result);

    bool ApplyToStop(RouteStopList& list, int index, const std::wstring& text) const override;

private:
    /// Ends when the view closes.
    std::weak_ptr<VeskCOMDatabase> m_database;
};

class UniSearchRouteSettingsRoadNameItem final : public UniSearchMapItemBase, public IUniSearchRouteSettingsItem {
public:
    using UniSearchMapItemBase::UniSearchMapItemBase;

    bool ApplyToStop(RouteStopList& list, int index, const std::wstring& text) const override;

private:
    /// That of the road's midmost object.
    std::optional<jqMap::tagGeoPoint> GetRoutePoint() const;
};

class UniSearchRouteSettingsStationItem final : public UniSearchMapItemBase, public IUniSearchRouteSettingsItem {
public:
    using UniSearchMapItemBase::UniSearchMapItemBase;

    bool ApplyToStop(RouteStopList& list, int index, const std::wstring& text) const override;
};

/// The one that is nearest to the mean of all; the first of several as near.
std::optional<jqMap::tagGeoPoint> FindMidmostPoint(const std::vector<jqMap::tagGeoPoint>& points);
