#include "feedback/map/NotOptimalRouteHandlers.h"

#include "api/util/values/SearchKeywords.h"
#include "core/text/Escaping.h"
#include "feedback/map/RouteXml.h"
#include "feedback/sending/XmlFragment.h"
#include "strings/MapErrorText.h"

namespace Feedback {

std::shared_ptr<IMapErrorHandlerDialog> MapErrorHandlerNotOptimalRouteBase::GetDialog(HWND parent) {
    if (m_dialog)
        m_dialog->CreateIn(parent);
    return m_dialog;
}

std::shared_ptr<Draft> MapErrorHandlerNotOptimalRouteBase::OpenDraft() {
    return std::make_shared<Draft>(m_city, (m_isCarRoute ? L"car route, " : L"trip, ") + m_points);
}

bool MapErrorHandlerNotOptimalRouteBase::FillSearchCriteria(const ComPtr<VeskCore::ICriteriaSet>& criteria,
                                                            std::wstring searchResult) {
    const RouteCriteria search(criteria);
    if (!search.Has(SearchKeywords::searchkwd_vehicle_type_))
        return false;

    const std::vector<RoutePointCriteria> stops = ReadRouteStops(search);
    m_searchCriteria = MakeSearchCriteriaXml(m_city, search, stops, m_isCarRoute);
    m_searchResult = std::move(searchResult);
    m_points = DescribeStops(stops);
    m_dialog = std::make_shared<MapErrorHandlerNotOptimalRouteSubDlg>(m_points, m_isCarRoute);
    return true;
}

std::wstring MapErrorHandlerNotOptimalRouteBase::MakeContentXml(const std::wstring& comment) const {
    return m_searchCriteria + m_searchResult + MakeTextXml(L"comment", comment);
}

bool MapErrorHandlerNotOptimalCarRoute::Fill(const ComPtr<VeskCore::ICriteriaSet>& criteria,
                                             const VeskRouting::DirectionsPtr& route) {
    if (!FillSearchCriteria(criteria, MakeCarResultXml(GetCity(), route)))
        return false;
    m_transportCode = RouteCriteria(criteria).ReadVehicleType();
    return true;
}

MapErrorHandlerInfo MapErrorHandlerNotOptimalCarRoute::GetInfo() const {
    return {.captionId = MapErrorText::kPoorCarRoute,
            .descriptionLabelId = MapErrorText::kWayDescription,
            .descriptionRequired = true};
}

std::wstring MapErrorHandlerNotOptimalCarRoute::MakeXml(const std::wstring& comment) {
    return L"<not_optimal_car_route transport_code=\"" + XmlEscape(m_transportCode) + L"\">" + MakeContentXml(comment) +
           L"</not_optimal_car_route>";
}

bool MapErrorHandlerNotOptimalPublicTransportRoute::Fill(const ComPtr<VeskCore::ICriteriaSet>& criteria,
                                                         const TransportPaths& routes) {
    return FillSearchCriteria(criteria, MakeTripResultXml(GetCity(), routes));
}

MapErrorHandlerInfo MapErrorHandlerNotOptimalPublicTransportRoute::GetInfo() const {
    return {.captionId = MapErrorText::kPoorTrip,
            .descriptionLabelId = MapErrorText::kWayDescription,
            .descriptionRequired = true};
}

std::wstring MapErrorHandlerNotOptimalPublicTransportRoute::MakeXml(const std::wstring& comment) {
    return L"<not_optimal_public_transport_route>" + MakeContentXml(comment) + L"</not_optimal_public_transport_route>";
}

} // namespace Feedback
