#pragma once

#include <string>

// The folder is the statistics folder, with its separator.

namespace Stat::ExtStat {

/// What tells this installation from others: made at the first call and kept in the machine's settings, else in the
/// user's, else in a file of the folder. Throws only when that file cannot be written.
std::wstring GetInstallationUid(const std::wstring& folder);

/// The element "metadata" with that identifier, which every document carries that is sent.
std::wstring MakeStatMetadata(bool withSchemaMarker, const std::wstring& folder);

} // namespace Stat::ExtStat
