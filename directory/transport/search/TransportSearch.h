#pragma once

#include "directory/transport/DirectoryTransport.h"

/// The cards with which the transport page answers criteria: lines, or a route, which also goes on the map and into the
/// storage. None when it finds nothing, or the criteria hold more than it understands. Throws for a criterion of the
/// wrong type.
CellControllers SearchTransport(DirectoryTransport& directory, const ComPtr<VeskCore::ICriteriaSet>& criteria,
                                const RouteStorage& storage);
