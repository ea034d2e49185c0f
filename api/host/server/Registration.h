#pragma once

#include "platform/objects/ComError.h"

// The registry's side of the server: the scripts in resources/files/REGISTRY, and the templates in REGISTRY_TMPL for
// the type library and each of its interfaces. What fails for the machine is done for the user.

enum class RegistrationMode { PerUser = 1, PerMachine = 2 };

constexpr WORD kAppIdScript = 202;

HRESULT RunRegistrarScript(RegistrationMode mode, WORD id, bool isRegistering);
HRESULT RegisterClassesAndTypeLib(RegistrationMode mode, bool withTypeLib);
HRESULT UnregisterClassesAndTypeLib(RegistrationMode mode, bool withTypeLib);

/// These only read, and accept the user's registration as well as the machine's.
bool IsRegistrarScriptRegistered(WORD id);
bool IsClassesAndTypeLibRegistered(bool withTypeLib);

/// Throws _com_error when it is unknown or too long.
std::wstring ServerPath();
