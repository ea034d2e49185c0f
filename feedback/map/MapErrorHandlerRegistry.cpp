#include "feedback/map/MapErrorHandlerRegistry.h"

#include "app/view/BaseViewThreadContext.h"
#include "feedback/map/MapErrorHandlerBase.h"
#include "feedback/map/NotOptimalRouteHandlers.h"
#include "feedback/map/RouteErrorHandlers.h"

namespace Feedback {
namespace {

std::shared_ptr<IMapErrorHandler> MakeHandler(MapErrorType type, BaseViewThreadContext& context) {
    switch (type) {
    case MapErrorType::NoObject: return std::make_shared<MapErrorNoObjectHandler>(context);
    case MapErrorType::WrongObject: return std::make_shared<MapErrorWrongObjectHandler>(context);
    case MapErrorType::WrongCaption: return std::make_shared<MapErrorWrongCaptionHandler>(context);
    case MapErrorType::WrongPlace: return std::make_shared<MapErrorWrongPlaceHandler>(context);
    case MapErrorType::OtherError: return std::make_shared<MapErrorOtherErrorHandler>(context);
    case MapErrorType::RouteError: return std::make_shared<MapErrorHandlerRoute>(context.GetCity());
    case MapErrorType::MissingRoute: return std::make_shared<MapErrorHandlerAddRoute>(context.GetCity());
    case MapErrorType::NotOptimalCarRoute:
        return std::make_shared<MapErrorHandlerNotOptimalCarRoute>(context.GetCity());
    case MapErrorType::NotOptimalPublicTransportRoute:
        return std::make_shared<MapErrorHandlerNotOptimalPublicTransportRoute>(context.GetCity());
    }
    return nullptr;
}

} // namespace

std::shared_ptr<IMapErrorHandler> MapErrorHandlerRegistry::Get(MapErrorType type) {
    if (type > MapErrorType::OtherError)
        return MakeHandler(type, m_context);
    std::shared_ptr<IMapErrorHandler>& handler = m_handlers[type];
    if (!handler)
        handler = MakeHandler(type, m_context);
    return handler;
}

} // namespace Feedback
