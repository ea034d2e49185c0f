#pragma once

#include "platform/objects/ClassObjects.h"

// Beside DllGetClassObject and DllCanUnloadNow: these enter the class LayerPage, with the interfaces' library, among
// the user's own classes, and take it out again.
extern "C" HRESULT DllRegisterServer();
extern "C" HRESULT DllUnregisterServer();
