#pragma once

#include "update/client/PackageStatesTracker.h"

// Why a package of the run is not installed, in words for the user. What the installation itself says is told by
// ExplainInstallFailure.

std::wstring ExplainFailure(const VeskUpdateContext& context, PackageStatesTracker::StateType state);
/// The connection has ended amid the package.
std::wstring ExplainBrokenOff(const VeskUpdateContext& context);
/// The user goes on without it.
std::wstring ExplainSkipping();
/// It can't be installed without the other.
std::wstring ExplainNeed(const UpdateServerLib::V3::PackageInfo& needed);
