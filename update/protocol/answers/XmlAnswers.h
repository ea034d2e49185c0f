#pragma once

#include "update/protocol/SimpleRequests.h"

// Both throw Tesvil::exception.

namespace UpdateServerLib {

/// The full names that AcceptName accepts.
std::vector<std::string> ParsePackagesXml(const std::string& text);

/// No field may be empty.
ServerInfo ParseServerInfo(const std::string& text);

} // namespace UpdateServerLib
