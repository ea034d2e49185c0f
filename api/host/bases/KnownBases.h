#pragma once

#include <functional>
#include <string>

// The "KnownBases" lists in the machine's and the user's settings. A value holds the path of a city's file, and its
// companion "NAME_check_time" tells which state of that file was verified. Trouble with the settings ends the work
// silently.

/// Returns whether the entry is of use.
using KnownBaseVisitor = std::function<bool(const std::wstring& path, const std::wstring& checkTime)>;

/// The machine's entries, then the user's. Those of the user's that are of no use are deleted.
void VisitKnownBases(const KnownBaseVisitor& visit);

/// Adds the path to the user's list unless it is there.
void RegisterKnownBasePath(const std::wstring& path);

/// For each of the user's entries with that path.
void RegisterCheckedBaseByPath(const std::wstring& path, const std::wstring& checkTime);
