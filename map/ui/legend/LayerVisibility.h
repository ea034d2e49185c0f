#pragma once

#include <string>

// Which layers the user has switched off, by name, for all cities. The registry lists only those.

/// True unless it is known to be off. Never fails.
bool ReadLayerVisibleState(const std::wstring& name);

/// Throws when the key cannot be opened for writing.
void WriteLayerVisibleState(const std::wstring& name, bool visible);
