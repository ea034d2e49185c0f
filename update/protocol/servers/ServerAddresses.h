#pragma once

#include "update/protocol/ProtocolVersion.h"

#include <string>
#include <vector>

namespace UpdateUtil {

/// The servers that the settings name; after the built-in ones comes the LAN server, if there is one.
std::vector<std::wstring> GetConfiguredServers();

/// The host, with its port, of an "http://" address; empty for any other.
std::wstring GetServerHost(const std::wstring& url);

/// One for each server. Only that of a built-in server is known.
std::vector<UpdateServerLib::ProtocolVersion> GetProtocolVersions(const std::vector<std::wstring>& servers);

} // namespace UpdateUtil
