#pragma once

#include "api/idl/BaseView.h"
#include "api/idl/Rasters.h"

#include <string>

namespace LumoNotes {

/// The plug-in's own module.
HMODULE Module();

std::wstring LoadResourceString(UINT number);

/// The picture of type "PNG" with that number; null when there is none. Throws when the program refuses it.
ComPtr<VeskCore::IRaster> LoadPngRaster(VeskCore::IBaseViewThread* view, int number);

} // namespace LumoNotes
