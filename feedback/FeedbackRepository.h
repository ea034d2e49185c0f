#pragma once

#include "platform/Types.h"

#include <memory>
#include <string>

class BaseViewThreadContext;

namespace Feedback {

class FeedbackMainDlg;
class IMapErrorHandler;
class MapErrorHandlerRegistry;
class MapErrorMarkerHolder;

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
    /// Closes what is open and drops what has not been sent.
    ~FeedbackRepository();

    /// The organisation's row in the directory.
    void OpenCardFeedback(std::uint32_t organisation);
    void OpenNewOrgFeedback();
    /// With the criteria XML of the search that found too little.
    void OpenMoreOrgFeedback(const std::wstring& searchDescription);

    void OpenMapErrorFeedback(const std::shared_ptr<IMapErrorHandler>& handler);
    /// Nothing happens for a type that has no handler.
    void OpenMapErrorFeedbackByType(MapErrorType type);

    // For the route that the transport page shows. They throw when that is none.
    void ReportMissingRoute();
    void ReportNotOptimalRoute();

    // Both are made on first request.
    MapErrorHandlerRegistry& GetMapErrorHandlers();
    MapErrorMarkerHolder& GetMarkerHolder();

private:
    struct Generators;

    void CloseMapErrorDialog();

    BaseViewThreadContext& m_context;
    std::unique_ptr<Generators> m_generators;
    std::unique_ptr<MapErrorHandlerRegistry> m_handlers;
    std::unique_ptr<MapErrorMarkerHolder> m_markerHolder;
    std::shared_ptr<FeedbackMainDlg> m_mapErrorDialog;
    /// Where the last dialog stood; (-1, -1) before the first.
    POINT m_lastPosition{-1, -1};
};

} // namespace Feedback
