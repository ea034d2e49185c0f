#pragma once

#include "platform/Types.h"

#include <string>
#include <string_view>

// Every call of the platform takes paths with "/" or "\" between the names, and a leading drive name such as "C:\"
// for the root. The paths it gives back are ordinary Linux paths.

constexpr DWORD MAX_PATH = 260;

// These give the length of the text they stored; when the buffer is too small, the size it needs, NUL included;
// 0 on failure.

DWORD GetCurrentDirectoryW(DWORD size, wchar_t* buffer);

/// Completes the path against the current directory and resolves "." and "..", without looking at the disk.
DWORD GetFullPathNameW(const wchar_t* path, DWORD size, wchar_t* buffer, wchar_t** fileName);

/// Ends with a separator.
DWORD GetTempPathW(DWORD size, wchar_t* buffer);

namespace Platform {

/// The path as the C library and standard streams take it.
std::string NativePath(std::wstring_view path);

/// A name of a file, made of any text and that ending. What would lead to another folder becomes "_"; what is too much
/// for a name, with what its users add beside it, is missing before the ending.
std::wstring FileNameOf(std::wstring text, std::wstring_view ending);

/// Stores a text by the rule above.
DWORD CopyOut(std::wstring_view text, wchar_t* buffer, DWORD size);

/// The result of one of the calls above, of any length; empty on failure. The call takes (size, buffer).
template <class Call>
std::wstring AskText(Call call) {
    std::wstring text(MAX_PATH, 0);
    for (;;) {
        const DWORD length = call(static_cast<DWORD>(text.size()), text.data());
        const bool fits = length < text.size();
        text.resize(length);
        if (fits)
            return text;
    }
}

/// FailWithErrno for a call on a path: tells a missing file from a missing folder.
BOOL FailForPath(const std::string& nativePath);

} // namespace Platform
