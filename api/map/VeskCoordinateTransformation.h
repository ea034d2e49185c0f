#pragma once

#include "api/idl/Map.h"
#include "platform/objects/ComPtr.h"

class MapGeography;

namespace VeskUtil {

/// Converts points between map units, UTM metres and degrees; it is an IMapCoordinateTransformationUTM too. It keeps a
/// copy of the geography, and so may outlive its city. Null for a map without a transformation.
ComPtr<VeskCore::IMapCoordinateTransformationGeo> CreateCoordinateTransformation(const MapGeography& geography);

} // namespace VeskUtil
