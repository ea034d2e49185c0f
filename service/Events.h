#pragma once

#include <string>

/// String 100, under which the system knows the service.
const std::wstring& ServiceName();

/// Writes a line to the system's log. Unless the service runs as one, also to the standard output.
void LogEvent(const char* text, bool isService);
