#pragma once

#include "api/idl/BaseView.h"
#include "api/idl/Rasters.h"

#include <string>

namespace LumoNotes {

/// The plug-in's own module.
HMODULE Module();

std::wstring LoadResourceString(UINT number);

/// The picture with that number; null when there is none. Throws when the program refuses it.
ComPtr<VeskCore::IRaster> LoadPngRaster(VeskCore::IBaseViewThread* view, int number, const wchar_t* type = L"PNG");

} // namespace LumoNotes
