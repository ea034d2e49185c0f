#pragma once

#include "api/idl/Directory.h"
#include "directory/transport/search/RoutePointCriteria.h"
#include "platform/objects/ComPtr.h"

#include <string>

class BaseViewThreadContext;
class DirectoryTransport;

// The cards that the transport page shows in place of results. All texts are plain, and `vehicleType` is that of the
// search.

/// What the page is for.
ComPtr<VeskCore::IDirectoryViewCellController> CreateTransportInitialCell();

/// Tells how to give the missing end of the way.
ComPtr<VeskCore::IDirectoryViewCellController>
CreateNeedSecondPointCell(DirectoryTransport& directory, const std::wstring& titleOfFirst, RoutePointRole missing);

/// These two offer other vehicles.
ComPtr<VeskCore::IDirectoryViewCellController> CreateRouteNotFoundCell(DirectoryTransport& directory,
                                                                       const std::wstring& vehicleType);
ComPtr<VeskCore::IDirectoryViewCellController> CreateTryWalkCell(DirectoryTransport& directory,
                                                                 const std::wstring& vehicleType,
                                                                 const std::wstring& startName,
                                                                 const std::wstring& endName, double metres);
