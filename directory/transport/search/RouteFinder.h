#pragma once

#include "routing/transport/Router.h"

#include <functional>

/// Router::FindRoutes, or what stands in for it. It is called on a worker thread.
using RouteFinder = std::function<std::unique_ptr<CityTransport::Routing::IRouteCursor>(
    const CityTransport::Routing::Router& router, const CityTransport::Routing::StopList& start,
    const CityTransport::Routing::StopList& end)>;
