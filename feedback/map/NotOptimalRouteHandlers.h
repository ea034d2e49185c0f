#pragma once

#include "api/idl/Criteria.h"
#include "directory/transport/CustomDataStorage.h"
#include "feedback/map/MapErrorSubDialogs.h"

class City;

namespace Feedback {

/// A report on a route that was found, as it was when the handler was filled.
class MapErrorHandlerNotOptimalRouteBase : public IMapErrorHandler {
public:
    /// Null before the handler is filled.
    std::shared_ptr<IMapErrorHandlerDialog> GetDialog(HWND parent) override;
    std::shared_ptr<Draft> OpenDraft() override;

protected:
    MapErrorHandlerNotOptimalRouteBase(City& city, bool isCarRoute) : m_city(city), m_isCarRoute(isCarRoute) {}

    City& GetCity() const { return m_city; }
    /// Takes the search, and what it has found as XML. False, with nothing changed, when it is none for a route.
    bool FillSearchCriteria(const ComPtr<VeskCore::ICriteriaSet>& criteria, std::wstring searchResult);
    std::wstring MakeContentXml(const std::wstring& comment) const;

private:
    City& m_city;
    const bool m_isCarRoute;
    std::wstring m_points;
    std::wstring m_searchCriteria;
    std::wstring m_searchResult;
    std::shared_ptr<MapErrorHandlerNotOptimalRouteSubDlg> m_dialog;
};

// Each Fill answers false for criteria that are no search for a route. What it throws leaves the handler as it was.

class MapErrorHandlerNotOptimalCarRoute final : public MapErrorHandlerNotOptimalRouteBase {
public:
    explicit MapErrorHandlerNotOptimalCarRoute(City& city) : MapErrorHandlerNotOptimalRouteBase(city, true) {}

    bool Fill(const ComPtr<VeskCore::ICriteriaSet>& criteria, const VeskRouting::DirectionsPtr& route);

    MapErrorType GetType() const override { return MapErrorType::NotOptimalCarRoute; }
    MapErrorHandlerInfo GetInfo() const override;
    std::wstring MakeXml(const std::wstring& comment) override;

private:
    std::wstring m_transportCode;
};

class MapErrorHandlerNotOptimalPublicTransportRoute final : public MapErrorHandlerNotOptimalRouteBase {
public:
    explicit MapErrorHandlerNotOptimalPublicTransportRoute(City& city)
        : MapErrorHandlerNotOptimalRouteBase(city, false) {}

    /// With all ways that were found.
    bool Fill(const ComPtr<VeskCore::ICriteriaSet>& criteria, const TransportPaths& routes);

    MapErrorType GetType() const override { return MapErrorType::NotOptimalPublicTransportRoute; }
    MapErrorHandlerInfo GetInfo() const override;
    std::wstring MakeXml(const std::wstring& comment) override;
};

} // namespace Feedback
