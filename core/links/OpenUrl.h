#pragma once

#include <string>
#include <string_view>

/// Shows a web or mail address in the user's own program, which a thread of its own looks for: nothing is waited for,
/// and failures are not reported, but for a std::system_error when there can be no such thread. A bare host name gets
/// "http://". Addresses come from the data, so a path, or a scheme other than http, https, ftp and mailto, opens
/// nothing.
void OpenUrl(std::wstring_view address);

/// For a mailbox's address, which has no scheme.
void OpenMailAddress(const std::wstring& address);
