#include "api/util/ApiCall.h"
#include "app/view/BaseViewThreadContext.h"
#include "directory/DirectoryCollection.h"
#include "directory/IDirectoryInternal.h"
#include "directory/transport/CustomDataStorage.h"
#include "directory/transport/search/RouteCriteria.h"
#include "feedback/FeedbackRepository.h"
#include "feedback/dialogs/FeedbackMainDlg.h"
#include "feedback/map/FeedbackMapErrorEditor.h"
#include "feedback/map/MapErrorHandlerRegistry.h"
#include "feedback/map/MapErrorMarkerHolder.h"
#include "feedback/map/NotOptimalRouteHandlers.h"
#include "feedback/map/RouteErrorHandlers.h"
#include "map/ui/RouteStopList.h"
#include "strings/FeedbackText.h"

// The repository's reports on the map and on routes.

using namespace VeskCore;

namespace Feedback {
namespace {

template <class Handler>
std::shared_ptr<Handler> GetHandler(MapErrorHandlerRegistry& registry, MapErrorType type) {
    const auto handler = std::dynamic_pointer_cast<Handler>(registry.Get(type));
    if (!handler)
        throw std::runtime_error("no handler for that report");
    return handler;
}

/// Null for a search that is shown by no route.
RouteStorage GetShownRoutes(DirectoryCollection& directories) {
    const auto directory =
        directories.GetPageDirectory(DirectoryCollection::kTransportPageTag).As<Private::IDirectoryInternal>();
    const Variant state = directory ? directory->GetState() : Variant();
    return state.vt == VT_UNKNOWN ? QueryAs<Private::IDirTransportCustomDataStorage>(state.punkVal) : nullptr;
}

} // namespace

void FeedbackRepository::OpenMapErrorFeedback(const std::shared_ptr<IMapErrorHandler>& handler) {
    if (!handler)
        return;
    const bool isRoute = handler->GetType() > MapErrorType::OtherError;
    if (isRoute)
        CloseMapErrorDialog();
    const auto position = m_lastPosition;
    if (m_mapErrorDialog && m_mapErrorDialog->GetSavedPosition() != FeedbackMainDlg::kNoPosition)
        *position = m_mapErrorDialog->GetSavedPosition();

    if (isRoute) {
        m_mapErrorDialog.reset(); // its position is no longer the last one
        const auto dialog = std::make_shared<FeedbackMainDlg>(m_context, FeedbackText::kReportMapError,
                                                              HostPlacement::AtViewCorner, *position);
        RunModal(dialog, std::make_shared<FeedbackMapErrorEditor>(m_context, handler, dialog), FeedbackKind::MapError,
                 false);
        *position = dialog->GetSavedPosition();
        return;
    }

    if (!m_mapErrorDialog)
        m_mapErrorDialog =
            std::make_shared<FeedbackMainDlg>(m_context, FeedbackText::kReportMapError, HostPlacement::AtViewCorner);
    m_mapErrorDialog->SetStartPosition(*position);
    const auto editor = std::make_shared<FeedbackMapErrorEditor>(m_context, handler, m_mapErrorDialog);
    m_placeEditor = editor;
    m_mapErrorDialog->ShowModeless(editor, FeedbackKind::MapError, false);
}

void FeedbackRepository::OpenMapErrorFeedbackByType(MapErrorType type) {
    OpenMapErrorFeedback(GetMapErrorHandlers().Get(type));
}

void FeedbackRepository::ReportPlace(MapErrorType type, jqMap::tagGeoPoint place) {
    if (const auto editor = m_placeEditor.lock(); editor && editor->MoveTo(place))
        return;
    GetMarkerHolder().SetPosition(place);
    OpenMapErrorFeedbackByType(type);
}

void FeedbackRepository::ShowMapErrorDialog(bool show) {
    if (m_mapErrorDialog && m_mapErrorDialog->GetWindow())
        ShowWindow(m_mapErrorDialog->GetWindow(), show ? SW_SHOWNA : SW_HIDE);
}

void FeedbackRepository::ReportRouteError(const std::wstring& number, const std::wstring& transportType) {
    const auto handler = GetHandler<MapErrorHandlerRoute>(GetMapErrorHandlers(), MapErrorType::RouteError);
    handler->SetRouteFields(number, transportType);
    OpenMapErrorFeedback(handler);
}

void FeedbackRepository::ReportMissingRoute() {
    const auto handler = GetHandler<MapErrorHandlerAddRoute>(GetMapErrorHandlers(), MapErrorType::MissingRoute);
    const ComPtr<ICriteriaSet> criteria = m_context.GetDirectoryCollection().GetCurrentCriteria();
    if (criteria && Ask(criteria, &ICriteriaSet::get_Exists, SearchKeywords::searchkwd_station_name_))
        handler->SetStationName(std::wstring(BstrView(
            Ask(criteria, &ICriteriaSet::get_Criterion, SearchKeywords::searchkwd_station_name_).As(VT_BSTR).bstrVal)));
    OpenMapErrorFeedback(handler);
}

void FeedbackRepository::ReportNotOptimalRoute() {
    DirectoryCollection& directories = m_context.GetDirectoryCollection();
    const ComPtr<ICriteriaSet> criteria = directories.GetCurrentCriteria();
    const RouteStorage routes = GetShownRoutes(directories);
    if (!criteria || !routes || !RouteCriteria(criteria).Has(SearchKeywords::searchkwd_vehicle_type_))
        throw std::runtime_error("no route is shown");

    // A search by car may have found nothing.
    if (RouteCriteria(criteria).ReadVehicleType() != RouteStopList::kPublicTransport) {
        const auto handler =
            GetHandler<MapErrorHandlerNotOptimalCarRoute>(GetMapErrorHandlers(), MapErrorType::NotOptimalCarRoute);
        if (handler->Fill(criteria, routes->GetCarRoute()))
            OpenMapErrorFeedback(handler);
        return;
    }
    const auto handler = GetHandler<MapErrorHandlerNotOptimalPublicTransportRoute>(
        GetMapErrorHandlers(), MapErrorType::NotOptimalPublicTransportRoute);
    if (handler->Fill(criteria, routes->GetTransportPaths()))
        OpenMapErrorFeedback(handler);
}

MapErrorHandlerRegistry& FeedbackRepository::GetMapErrorHandlers() {
    if (!m_handlers)
        m_handlers = std::make_shared<MapErrorHandlerRegistry>(m_context);
    return *m_handlers;
}

MapErrorMarkerHolder& FeedbackRepository::GetMarkerHolder() {
    if (!m_markerHolder)
        m_markerHolder = std::make_shared<MapErrorMarkerHolder>(m_context.GetMapView());
    return *m_markerHolder;
}

} // namespace Feedback
