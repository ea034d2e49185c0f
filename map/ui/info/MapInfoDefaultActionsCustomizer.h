#pragma once

#include "api/idl/MapInfo.h"
#include "platform/objects/ComPtr.h"

class BaseViewThreadContext;

/// The links of the tab "Информация": to the organisations of a building, the houses of a street and the routes of a
/// stop. Those to routes are offered only while the directory has a page for them.
ComPtr<VeskCore::IMapInfoActionsCustomizer> CreateMapInfoDefaultActionsCustomizer(BaseViewThreadContext& context);

/// For the tab of sights: only the links that search for a route.
ComPtr<VeskCore::IMapInfoActionsCustomizer> CreateMapInfoControllerSightCustomizer(BaseViewThreadContext& context);
