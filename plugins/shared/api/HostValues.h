#pragma once

#include "api/idl/Factory.h"
#include "api/idl/Map.h"
#include "api/idl/MapInfoLayer.h"
#include "api/idl/Rasters.h"
#include "platform/objects/ComPtr.h"

#include <string>
#include <string_view>

// Values in the forms in which plug-ins and the program exchange them.

/// An empty text is given as one U+0000.
std::wstring TextForHost(std::wstring text);

// The picture that a file's bytes hold, and all sizes of an icon file. Null or _com_error for what is no picture.
ComPtr<VeskCore::IRaster> RasterFromBytes(VeskCore::IVeskObjectFactory* factory, std::string_view file);
ComPtr<VeskCore::IRasterBag> RasterBagFromBytes(VeskCore::IVeskObjectFactory2* factory, std::string_view file);

/// Where plug-ins add to what the map tells of buildings. Null for a map without that layer.
ComPtr<VeskCore::IMapInfoLayer> BuildingsInfoLayer(VeskCore::ILayerCollection* layers);
