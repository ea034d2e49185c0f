#pragma once

#include "update/packages/PackageParsedName.h"

#include <vector>

/// The packages that the installer has kept, in and below GetInstallDir: the sources of deltas.
namespace UpdateUtil::MsiLookup {

/// The folder's own files come before those of its sub-folders.
bool FindFileInTree(const std::wstring& folder, const std::string& fileName, std::wstring& path);

/// Empty when there is none.
std::wstring FindMsiPath(const std::string& fullName);

// These two take the name without description and version. A file with a malformed name is logged and passed over.

void CollectPackageMsi(const std::string& name, std::vector<UpdateServerLib::V3::PackageParsedName>& found);
bool FindNewestMsi(const std::string& name, UpdateServerLib::V3::PackageParsedName& newest);

} // namespace UpdateUtil::MsiLookup
