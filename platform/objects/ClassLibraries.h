#pragma once

#include "platform/objects/ClassObjects.h"
#include "platform/objects/ComPtr.h"

#include <string>

namespace Platform {

/// The factory that a library gives for the class. The library stays loaded until CoFreeUnusedLibraries finds it
/// unused. Throws _com_error.
ComPtr<IClassFactory> FactoryInLibrary(const std::wstring& path, const CLSID& clsid);

} // namespace Platform
