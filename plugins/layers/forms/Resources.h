#pragma once

#include "plugins/layers/api/JQRasters.h"

namespace LumoLayer {

/// The plug-in's own library.
HMODULE Module();

/// An embedded picture. Null when there is none of that name.
TPicture ResourcePicture(const std::wstring& name);

} // namespace LumoLayer
