#if !__has_include("feedback/map/FeedbackMapErrorEditor.h")

#include "feedback/FeedbackRepository.h"

#include <stdexcept>

// Stands in for the reports on the map and on routes until feedback/map is there. Then delete this file, and the
// condition around FeedbackRepositoryMap.cpp.

namespace Feedback {

void FeedbackRepository::OpenMapErrorFeedback(const std::shared_ptr<IMapErrorHandler>&) {}
void FeedbackRepository::OpenMapErrorFeedbackByType(MapErrorType) {}
void FeedbackRepository::ReportRouteError(const std::wstring&, const std::wstring&) {}
void FeedbackRepository::ReportMissingRoute() {}
void FeedbackRepository::ReportNotOptimalRoute() {}

MapErrorHandlerRegistry& FeedbackRepository::GetMapErrorHandlers() {
    throw std::logic_error("no reports on the map yet");
}

MapErrorMarkerHolder& FeedbackRepository::GetMarkerHolder() {
    throw std::logic_error("no reports on the map yet");
}

} // namespace Feedback

#endif
