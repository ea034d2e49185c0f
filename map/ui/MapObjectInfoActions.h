#pragma once

#include "map/engine/geometry/GeoPoint.h"
#include "platform/objects/ComPtr.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class BaseViewThreadContext;
class fipWinImage;
class ICOMClientIdentity;

namespace VeskCore {
struct ICallout;
struct IMapRect;
struct IRasterSet;
struct ISpatialFilter;
struct IVeskProxyOptions;
} // namespace VeskCore

/// The service of a view through which callouts, cards, commands and dialogs act on the map and the directory without
/// knowing each other. For the UI thread only. Each group of operations has a source of its own in actions/.
///
/// An "id" is a row of a table of the directory, a "map object" is a number within a layer of the map.
/// Unless an operation says otherwise, a table,
/// a row or a map window that is missing ends it quietly, with 0 or an empty result.
class MapObjectInfoActions {
public:
    /// A link that repeats the route search with another kind of transport. Both are plain text.
    struct SearchAlternate {
        /// kSearchAlternateLink and a transport type of RouteStopList.
        std::wstring link;
        std::wstring word;
    };

    static constexpr std::wstring_view kSearchAlternateLink = L"search_alternate:";

    explicit MapObjectInfoActions(BaseViewThreadContext& context);
    ~MapObjectInfoActions();

    // Showing on the map. Each selects the row's objects; `focus` gives the map the keyboard, and `callout` opens the
    // callout of the first object.

    /// These three never zoom in.
    void ShowDistrict(std::uint32_t districtId, bool focus, bool callout);
    void ShowCity(std::uint32_t cityId, bool focus, bool callout);
    void ShowMicrodistrict(std::uint32_t microdistrictId, bool focus, bool callout);

    void ShowPlace(std::uint32_t territoryId, bool focus, bool callout);
    /// Takes a row of the address elements.
    void ShowHouse(std::uint32_t addressId, bool focus, bool callout);
    /// A sight that stands in a building is shown as that building.
    void ShowSight(std::uint32_t sightId, bool focus, bool callout);
    void ShowStreets(std::uint32_t streetId, bool focus, bool callout);
    void ShowRoadByName(std::uint32_t roadNameId, bool focus, bool callout);

    /// Both throw in a city without addresses. The houses are shown without zooming in.
    bool StreetHasHouses(std::uint32_t streetId);
    void ShowHousesOfStreet(std::uint32_t streetId, bool focus);

    /// All stops of the station, and the callout of its first.
    void ShowStation(std::uint32_t stationId, bool callout);

    // Areas and sights

    /// Filters that pass what lies in the area; null for one that is not on the map.
    ComPtr<VeskCore::ISpatialFilter> GetMicrodistrictSpatialFilter(std::uint32_t microdistrictId);
    ComPtr<VeskCore::ISpatialFilter> GetPlaceSpatialFilter(std::uint32_t territoryId);
    ComPtr<VeskCore::ISpatialFilter> GetCitySpatialFilter(std::uint32_t cityId);

    std::uint32_t GetMicrodistrictOfMapObject(std::uint32_t mapObject);
    /// The first address element of the building in which the sight stands.
    std::uint32_t GetSightAddress(std::uint32_t sightId);

    // Routes

    /// Draws all trips of a row of "ctr_route" in place of the route that is shown, and brings them into view.
    void ShowTransportRoute(std::uint32_t routeId, bool highlighted, bool focus);
    /// The kinds of transport that the city has, but for those types. None without a road network.
    std::vector<SearchAlternate> GetSearchAlternates(const std::vector<std::wstring>& excludedTypes);
    /// The same as HTML links between commas. The style may be empty.
    std::wstring MakeSearchAlternateLinks(const std::vector<std::wstring>& excludedTypes, const std::wstring& style);
    /// The pictures of the transport page and the markers of a route's points; always the same object.
    ComPtr<VeskCore::IRasterSet> GetTransportRasterSet();

    // Pictures

    /// Of a row of "org_banner": the same object while anybody holds it. Null when it is no picture.
    std::shared_ptr<fipWinImage> GetBannerImage(std::uint32_t bannerId);
    /// Gives a command of the frame the pictures of an IRaster or an IRasterBag. False when it got none.
    bool SetCommandImage(UINT commandId, IUnknown* image);
    void RemoveCommandImage(UINT commandId);

    // The connection

    /// The callback runs later, from the message loop. Throws unless the view is open.
    void RequestProxyOptions(std::shared_ptr<ICOMClientIdentity> client, const std::wstring& address,
                             const std::wstring& protocol, std::function<void(VeskCore::IVeskProxyOptions*)> callback);

private:
    struct Impl;
    std::unique_ptr<Impl> m_impl;
};
