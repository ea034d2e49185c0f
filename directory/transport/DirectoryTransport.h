#pragma once

#include "api/idl/Rasters.h"
#include "directory/own/OwnDirectory.h"
#include "directory/transport/CustomDataStorage.h"
#include "directory/transport/search/RouteFinder.h"
#include "stat/counting/RecordAdders.h"

class MapView;

/// The page of public transport and routes: the lines of a stop, and the ways between points by public transport or by
/// car. README.md tells how a search runs. A cell keeps its directory by a ComPtr, whose GetContext throws after Close.
class DirectoryTransport final : public OwnDirectory {
public:
    class CarRouteCellsMaker;
    class CarRouteInfoCardsController;
    class CarRouteSearch_CurrentState;

    static constexpr std::wstring_view kStationLink = L"vesk_routestop:";
    static constexpr std::wstring_view kLineLink = L"vesk_showroute:";

    explicit DirectoryTransport(BaseViewThreadContext& context);
    ~DirectoryTransport();

    /// The map window, which shows the routes. Throws after Close.
    MapView& GetMap() const;
    /// The view's transport raster set.
    const ComPtr<VeskCore::IRasterSet>& GetImages() const { return m_images; }
    /// The style element that goes before the cards of lines, ways and adverts.
    const std::wstring& GetCardStyle() const { return m_cardStyle; }
    /// The callouts of a car route's parts. Throws after Close.
    CarRouteInfoCardsController& GetCarRouteInfoCards() const;

    /// The links that all cells share: to a station, to a line, and to a part of a car route. False for any other.
    /// `highlighted` is how a line is drawn.
    bool HandleLink(std::wstring_view link, bool highlighted);
    /// OnLink of a cell that offers other vehicles: searches with the one that the link names (E_NOTIMPL in a city
    /// without roads), and gives other links to HandleLink. Throws what they throw.
    HRESULT HandleAlternativeLink(std::wstring_view link);

    /// Counts a search that has found a route.
    void CountRouteSearch(bool byCar);

    /// What the worker of a search by public transport calls; a test may hold it up.
    const RouteFinder& GetRouteFinder() const { return m_findRoutes; }
    void SetRouteFinder(RouteFinder findRoutes) { m_findRoutes = std::move(findRoutes); }

    ComPtr<VeskCore::IDirectorySearchCursor> Search(const ComPtr<VeskCore::ICriteriaSet>& criteria) override;
    void RestoreState(const Variant& state) override;
    Variant GetState() override;
    std::wstring FormatResultCount(int) override { return {}; }
    void Close() override;

private:
    void ShowTransportRoutePoints(const ComPtr<VeskCore::ICriteriaSet>& criteria);
    void ShowCarRoutePoints(const ComPtr<VeskCore::ICriteriaSet>& criteria);
    void RestoreTransportRoute(const ComPtr<VeskCore::ICriteriaSet>& criteria);
    void RestoreCarRoute(const ComPtr<VeskCore::ICriteriaSet>& criteria);

    ComPtr<VeskCore::IRasterSet> m_images;
    std::wstring m_cardStyle;
    ExtStat::RouteSearchStat m_statistics;
    RouteFinder m_findRoutes = &CityTransport::Routing::Router::FindRoutes;
    RouteStorage m_storage;
    std::unique_ptr<CarRouteInfoCardsController> m_infoCards;
};

ComPtr<Private::IDirectoryInternal> CreateDirectoryTransport(BaseViewThreadContext& context);
