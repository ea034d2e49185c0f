#pragma once

#include <string>
#include <vector>

enum class ServiceSwitch { None, UnregServer, RegServer, UnregServerPerUser, RegServerPerUser, Service };

/// What the command line asks for: the first of the registering switches, or else "Service". A switch follows a "-" or
/// "/" anywhere in the line, in any case; all else is passed over.
ServiceSwitch FindServiceSwitch(const std::vector<std::string>& arguments);
