#pragma once

#include <memory>
#include <string>
#include <vector>

// The update servers: the publisher's, which are the built-in ones, and the user's own. Nothing here throws.

namespace UpdateUtil::RegistryHelper {

/// Base addresses. Null is no list, which differs from an empty one.
using ServerList = std::shared_ptr<std::vector<std::wstring>>;

ServerList GetDefaultServers();

/// Never null. With `customOnly` it is the user's own list as it stands. Otherwise it is the servers to ask: the
/// built-in ones whenever the user's list is switched off or empty.
ServerList GetServerList(bool customOnly);

/// Replaces the user's list, unless this one is null. Addresses that differ only in case count as one.
void WriteCustomServers(const ServerList& servers);

} // namespace UpdateUtil::RegistryHelper
