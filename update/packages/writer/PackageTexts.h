#pragma once

#include "update/packages/PackageInfo.h"
#include "update/packages/SignFileInfo.h"

// What follows the signature line in the files of update/PACKAGES.md.

namespace UpdateServerLib {

enum class DescriptionForm { Format2, Format3, Mark };

/// Format 2 leaves out what it has no place for: file name, platforms, languages and unknown categories.
std::string MakeDescription(const V3::PackageInfo& package, DescriptionForm form);

std::string MakeSignFileText(const FileHashInfo& package);

std::string MakeDeltaHead(const V3::PackageParsedName& delta, const FileHashInfo& source, const FileHashInfo& target);

} // namespace UpdateServerLib
