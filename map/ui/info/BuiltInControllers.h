#pragma once

#include "api/idl/Database.h"
#include "api/idl/MapInfo.h"
#include "platform/objects/ComPtr.h"

class BaseViewThreadContext;
class VeskCOMDatabase;

/// The tags by which plug-ins find them.
constexpr const wchar_t* kDefaultControllerTag = L"Vesk.MapInfo.Default";
constexpr const wchar_t* kSightControllerTag = L"Vesk.MapInfo.Sight";

/// The tab "Информация" of buildings, streets, stops and areas, and of the shapes that plug-ins draw.
ComPtr<VeskCore::IMapInfoController> CreateMapInfoDefaultController(BaseViewThreadContext& context,
                                                                    ComPtr<IUnknown> titleIcon = nullptr);
/// The tab "Памятники" of a sight, and of a building with sights.
ComPtr<VeskCore::IMapInfoController> CreateMapInfoControllerSight(BaseViewThreadContext& context);

/// Replaces a sight that stands in a building by that building. False, and no change, for any other feature.
bool GetBuildingFeatureOfSight(VeskCOMDatabase& database, ComPtr<VeskCore::IFeature>& feature);
