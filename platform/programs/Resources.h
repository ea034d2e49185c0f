#pragma once

#include "platform/Types.h"

#include <span>
#include <string>

// What is embedded in a module; resources/README.md says how to add something. A type or a name is either a text,
// whose case does not matter, or a number made by MAKEINTRESOURCEW. The bytes live as long as the module is loaded.

inline const wchar_t* MAKEINTRESOURCEW(WORD number) {
    return reinterpret_cast<const wchar_t*>(UINT_PTR{number});
}

/// A whole cursor file.
inline const wchar_t* const RT_CURSOR = MAKEINTRESOURCEW(1);
/// A bitmap file without its 14-byte file header.
inline const wchar_t* const RT_BITMAP = MAKEINTRESOURCEW(2);
/// A whole icon file.
inline const wchar_t* const RT_ICON = MAKEINTRESOURCEW(3);
/// One text in UTF-8.
inline const wchar_t* const RT_STRING = MAKEINTRESOURCEW(6);
inline const wchar_t* const RT_RCDATA = MAKEINTRESOURCEW(10);

namespace Platform {

/// Empty, with ERROR_RESOURCE_NAME_NOT_FOUND, when there is no such resource.
std::span<const BYTE> ResourceBytes(HMODULE module, const wchar_t* name, const wchar_t* type);

/// The text with that number; empty when there is none.
std::wstring ResourceText(HMODULE module, UINT id);

} // namespace Platform
