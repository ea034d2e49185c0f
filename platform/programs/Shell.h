#pragma once

#include "platform/Types.h"

#include <string>
#include <string_view>

/// Hands an address ("scheme:...") or an existing file to the desktop's own handler, through xdg-open, and returns
/// without waiting for it. No shell sees the text, and an executable file is refused. Of a letter ("mailto:...") only
/// the recipients and the texts get through; MAPISendMail attaches files. The verb is "open" or null, and there are no
/// parameters or directory. A result above 32 means that xdg-open has started.
HINSTANCE ShellExecuteW(HWND owner, const wchar_t* verb, const wchar_t* target, const wchar_t* parameters,
                        const wchar_t* directory, int show);

namespace Platform {

/// The scheme that the text begins with, without its colon; empty when it has none. A single letter is a drive.
std::wstring_view SchemeOf(std::wstring_view address);

/// What may be opened for an address that others have written, in a layer or in the city's data: with the scheme http,
/// https, ftp or mailto. A bare host name, or one after "//", gets that of "http://"; paths and all other schemes give
/// an empty text. A whole address stays as it is.
std::wstring WebAddress(std::wstring_view text);

/// Whether it is a file that this user may run.
bool IsExecutableFile(std::wstring_view path);

} // namespace Platform
