#pragma once

#include <string_view>

// The user is told nothing while plug-ins load, so the log has to say what went wrong with which.

void LogPluginFailure(std::wstring_view descriptorPath, std::wstring_view reason);

/// Only inside a catch block; it takes an exception of any type.
void LogCaughtPluginFailure(std::wstring_view descriptorPath, std::wstring_view activity);
