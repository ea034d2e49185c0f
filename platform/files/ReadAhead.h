#pragma once

#include <string>

/// Has the system bring a file into its own memory, in pieces so large that a hard disk is quick with them. A thread
/// waits for it; where it fails, the file's pages are read as they are needed.
void ReadAhead(const std::wstring& path);
