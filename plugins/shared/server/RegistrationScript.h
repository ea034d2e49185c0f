#pragma once

#include "platform/objects/Registrar.h"

/// Runs a script of the calling library, a resource of type "REGISTRY": StringRegister enters what it lists, and
/// StringUnregister takes that out again. %MODULE% stands for the library's path, %MODULE_DIR% for its folder.
HRESULT RunRegistrationScript(HMODULE module, const wchar_t* name,
                              HRESULT (ATL::CRegObject::*run)(std::wstring_view) const);
