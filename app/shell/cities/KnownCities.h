#pragma once

#include "api/idl/BaseView.h"
#include "api/idl/Bases.h"
#include "platform/objects/ComPtr.h"

#include <string>

// How the program's own commands reach cities. All throw _com_error.

ComPtr<VeskCore::IBaseCollection> GetKnownCities();

/// The file becomes known if it was not. Null when it is no city.
ComPtr<VeskCore::IBaseReference> FindCity(const std::wstring& path);

/// Opens the city unless it is open, and brings its frame to the front. The root object tells the user of a failure.
ComPtr<VeskCore::IBaseViewThread> ShowCity(const ComPtr<VeskCore::IBaseReference>& base);

void BringToFront(const ComPtr<VeskCore::IBaseViewThread>& view);
