#pragma once

#include "platform/system/Hive.h"

namespace Platform {

/// The values of HKEY_CURRENT_USER's key "Software\Microsoft\Windows\CurrentVersion\Internet Settings", which the
/// environment's http_proxy, https_proxy and no_proxy stand for; nothing for any other key.
///   ProxyEnable     1 when there is an HTTP proxy for either scheme
///   ProxyServer     "http=HOST:PORT;https=HOST:PORT", without a login and password that the variable holds
///   ProxyOverride   host patterns in small letters, parted by ";"; a domain comes with "*." and the domain
std::optional<std::vector<RegistryValue>> InternetSettingsKey(const KeyPath& key);

} // namespace Platform
