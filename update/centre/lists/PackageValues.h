#pragma once

#include "update/client/PackageStatesTracker.h"

#include <string>

// Values for the templates of the update centre's pages: in UTF-8, and escaped for HTML.

std::string EscapeForPage(const std::string& text);

/// Of a row of the tracker; see GetPackageStatusValue.
std::string GetStateValue(const PackageStatesTracker::PackageCurrentState& row, const std::string& field);
