#pragma once

#include <string>

/// Starts "msiexec" with these parameters and waits for its end. A failure to start it is not reported.
void RunMsiexecWith(const std::wstring& parameters);

/// As one parameter, whatever characters the path has.
std::wstring QuotedPath(std::wstring path);
