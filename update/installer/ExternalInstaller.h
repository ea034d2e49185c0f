#pragma once

#include "update/packages/PackageParsedName.h"

/// Provisional: there is no installation service yet.
class ExternalInstaller {
public:
    bool Install(const UpdateServerLib::V3::PackageParsedName&) { return false; }
};
