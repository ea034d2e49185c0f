#pragma once

#include "plugins/layers/http/ProxySettings.h"

namespace LumoLayer {

// The user's settings. The password is stored so that only this user can read it.
TRegRecord LoadProxySettings();
void SaveProxySettings(const TRegRecord& settings);

/// With these, and the dialog that asks for the proxy's login.
ProxyAccess UserProxyAccess();

} // namespace LumoLayer
