#pragma once

#include <string_view>

/// Shows a web or mail address in the user's own program, without waiting for it; failures are not reported. A bare
/// host name gets "http://". Addresses come from the data, so a path, or a scheme other than http, https, ftp and
/// mailto, opens nothing.
void OpenUrl(std::wstring_view address);
