#pragma once

#include <string>

/// Says in words for the user why a package could not be installed. Of an unusual reason the text
/// holds what the service or the installer has said; without an answer it is empty.
std::wstring ExplainInstallFailure(const std::string& answer);
