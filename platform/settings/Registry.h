#pragma once

#include "platform/system/Errors.h"

// The user's and the machine's settings, each in a file "vesk/registry.db" below its folder (ShellFolders.h). A write
// is seen at once by all processes. Who may not write the file may not open its keys for writing.
//
// HKEY_CLASSES_ROOT shows "Software\Classes" of the user, else of the machine (where new keys go), else, read-only, the
// desktop's handlers (DesktopHandlers.h). The machine's "Run" key is also written for the desktop (Autostart.h).
//
// "\" separates the keys of a path; the case of names does not matter; a null or empty value name means the key's
// default value. Data are kept exactly as given: texts are two-byte UTF-16 units, not wchar_t. Any thread may call.
// The result is ERROR_SUCCESS or an error number, ERROR_FILE_NOT_FOUND for a missing key or value.

using LSTATUS = DWORD;
using REGSAM = DWORD;
struct SECURITY_ATTRIBUTES;

inline const HKEY HKEY_CLASSES_ROOT = reinterpret_cast<HKEY>(-0x10);
inline const HKEY HKEY_CURRENT_USER = reinterpret_cast<HKEY>(-0x11);
inline const HKEY HKEY_LOCAL_MACHINE = reinterpret_cast<HKEY>(-0x12);

constexpr REGSAM KEY_QUERY_VALUE = 0x01;
constexpr REGSAM KEY_SET_VALUE = 0x02;
constexpr REGSAM KEY_CREATE_SUB_KEY = 0x04;
constexpr REGSAM KEY_ENUMERATE_SUB_KEYS = 0x08;
constexpr REGSAM KEY_READ = KEY_QUERY_VALUE | KEY_ENUMERATE_SUB_KEYS;
constexpr REGSAM KEY_WRITE = KEY_SET_VALUE | KEY_CREATE_SUB_KEY;

constexpr DWORD REG_SZ = 1;
constexpr DWORD REG_EXPAND_SZ = 2;
constexpr DWORD REG_BINARY = 3;
constexpr DWORD REG_DWORD = 4;
constexpr DWORD REG_MULTI_SZ = 7;
constexpr DWORD REG_QWORD = 11;

constexpr DWORD REG_OPTION_NON_VOLATILE = 0;
constexpr DWORD REG_CREATED_NEW_KEY = 1;
constexpr DWORD REG_OPENED_EXISTING_KEY = 2;

LSTATUS RegOpenKeyExW(HKEY parent, const wchar_t* path, DWORD options, REGSAM access, HKEY* key);

/// Also creates the keys that lead to it.
LSTATUS RegCreateKeyExW(HKEY parent, const wchar_t* path, DWORD reserved, const wchar_t* keyClass, DWORD options,
                        REGSAM access, SECURITY_ATTRIBUTES* security, HKEY* key, DWORD* disposition);
LSTATUS RegCloseKey(HKEY key);

/// Deletes the key at that path with its values and all keys below it.
LSTATUS RegDeleteTreeW(HKEY parent, const wchar_t* path);

/// *size is the buffer's size before and the value's after. Without a buffer only type and size are told; a buffer
/// that is too small gives ERROR_MORE_DATA.
LSTATUS RegQueryValueExW(HKEY key, const wchar_t* name, DWORD* reserved, DWORD* type, BYTE* data, DWORD* size);
LSTATUS RegSetValueExW(HKEY key, const wchar_t* name, DWORD reserved, DWORD type, const BYTE* data, DWORD size);
LSTATUS RegDeleteValueW(HKEY key, const wchar_t* name);

/// Values come in the order of their creation, then ERROR_NO_MORE_ITEMS. *nameLength is the buffer's size in characters
/// before and the name's length after.
LSTATUS RegEnumValueW(HKEY key, DWORD index, wchar_t* name, DWORD* nameLength, DWORD* reserved, DWORD* type, BYTE* data,
                      DWORD* size);

/// The names of the keys directly below, in alphabetical order.
LSTATUS RegEnumKeyW(HKEY key, DWORD index, wchar_t* name, DWORD nameSize);

struct REG_KEY_INFO {
    DWORD values;
    DWORD longestValueName; ///< Characters, without a terminator.
    DWORD longestValueData; ///< Bytes.
};

LSTATUS RegQueryInfoKeyW(HKEY key, REG_KEY_INFO* info);
