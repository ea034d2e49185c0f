#pragma once

#include "map/engine/geometry/GeoPoint.h"
#include "platform/Types.h"

#include <memory>
#include <string>

class BaseViewThreadContext;

namespace Feedback {

class FeedbackMainDlg;
class FeedbackMapErrorEditor;
class IFeedbackChildDlg;
class IMapErrorHandler;
class MapErrorHandlerRegistry;
class MapErrorMarkerHolder;

enum class FeedbackKind;

/// What a report on the map or on a route is about. The first five concern a place on the map.
enum class MapErrorType {
    NoObject = 0,
    WrongObject = 1,
    WrongCaption = 2,
    WrongPlace = 3,
    OtherError = 4,
    RouteError = 5,
    MissingRoute = 6,
    NotOptimalCarRoute = 7,
    NotOptimalPublicTransportRoute = 8,
};

/// The way into every kind of feedback of one view. Each call that opens a dialog returns when the user has ended it,
/// but for reports on places of the map, whose dialog stays beside the map. For the UI thread.
class FeedbackRepository {
public:
    /// Puts the offer of feedback under the directory's results.
    explicit FeedbackRepository(BaseViewThreadContext& context);
    ~FeedbackRepository();

    /// What has not been sent is kept. Comes before the end, while others still find this object.
    void CloseDialogs();

    /// The organisation's row in the directory.
    void OpenCardFeedback(std::uint32_t organisation);
    void OpenNewOrgFeedback();
    /// With the criteria XML of the search that found too little.
    void OpenMoreOrgFeedback(const std::wstring& searchDescription);

    void OpenMapErrorFeedback(const std::shared_ptr<IMapErrorHandler>& handler);
    /// Nothing happens for a type that has no handler.
    void OpenMapErrorFeedbackByType(MapErrorType type);
    /// At a point of the map. An open report on another place, in which the user has just changed something, moves
    /// there as it is.
    void ReportPlace(MapErrorType type, jqMap::tagGeoPoint place);
    /// The dialog for places on the map, while something else stands in the map's place, and afterwards.
    void ShowMapErrorDialog(bool show);

    /// In a route of public transport, with plain texts that the user can't change.
    void ReportRouteError(const std::wstring& number, const std::wstring& transportType);

    // For the search that the transport page shows. The second throws when that is none for a route.
    void ReportMissingRoute();
    void ReportNotOptimalRoute();

    // Both are made on first request.
    MapErrorHandlerRegistry& GetMapErrorHandlers();
    MapErrorMarkerHolder& GetMarkerHolder();

private:
    struct Generators;

    void CloseMapErrorDialog();
    /// Returns the dialog's result. The view may have closed by then, and this object with it.
    int RunModal(const std::shared_ptr<FeedbackMainDlg>& dialog, std::shared_ptr<IFeedbackChildDlg> page,
                 FeedbackKind kind, bool resizable);

    BaseViewThreadContext& m_context;
    std::unique_ptr<Generators> m_generators;
    std::shared_ptr<MapErrorHandlerRegistry> m_handlers;
    std::shared_ptr<MapErrorMarkerHolder> m_markerHolder;
    /// For places on the map. Its window is made anew after it was closed.
    std::shared_ptr<FeedbackMainDlg> m_mapErrorDialog;
    std::weak_ptr<FeedbackMapErrorEditor> m_placeEditor;
    std::weak_ptr<FeedbackMainDlg> m_modalDialog;
    /// Where the last report on the map or on a route stood; (-1, -1) before the first.
    std::shared_ptr<POINT> m_lastPosition = std::make_shared<POINT>(POINT{-1, -1});
};

} // namespace Feedback
