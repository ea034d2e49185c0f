#pragma once

#include "platform/objects/ComPtr.h"
#include "update/service/Installer.h"

/// Asks for the installation service, which starts if need be and runs until the object is released. Null when there is
/// none. For the calling thread, which has initialised COM.
ComPtr<VeskInstallServiceLib::IVeskServiceInstaller> CreateServiceInstaller();
