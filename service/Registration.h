#pragma once

#include "platform/Results.h"
#include "update/engine/InstallationService.h"

// What makes this program known: registry keys, and the files by which a bus starts it. A failure is shown, too.

/// Also its class's name in the registry.
constexpr const char* kBusName = UpdateUtil::kInstallationService;

enum class RegistrationScope { Machine, User };

/// As a service of the machine, which runs as root, or as an ordinary server of the user who calls it.
HRESULT RegisterServer(RegistrationScope scope, bool asService);
HRESULT UnregisterServer(RegistrationScope scope);

/// Whether it was registered as a service. Throws _com_error when it was not registered at all.
bool IsRegisteredAsService();
