#pragma once

#include "feedback/map/IMapErrorHandler.h"

#include <map>

namespace Feedback {

/// The kinds of reports of one view.
class MapErrorHandlerRegistry {
public:
    explicit MapErrorHandlerRegistry(BaseViewThreadContext& context) : m_context(context) {}

    /// The same handler each time for a place of the map, a new one for a route. Null for any other number.
    std::shared_ptr<IMapErrorHandler> Get(MapErrorType type);

private:
    BaseViewThreadContext& m_context;
    std::map<MapErrorType, std::shared_ptr<IMapErrorHandler>> m_handlers;
};

} // namespace Feedback
