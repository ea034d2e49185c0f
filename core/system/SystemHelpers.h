#pragma once

#include "platform/system/Security.h"

#include <string>

/// Reads the path in the default value of a key of HKEY_CLASSES_ROOT, without its quotes, and tells whether it exists.
/// The path is stored even if it does not.
bool ReadRegisteredPath(const std::wstring& key, std::wstring& path);

/// Where the older update client registers its program.
constexpr const wchar_t* kOldUpdateClientKey = L"CLSID\\{7C1F3A52-9B64-4E0D-A8D7-52E6B09C41F3}\\LocalServer32";

/// The path, which may be null, is stored only on success.
bool FindOldUpdateClientPath(std::wstring* path = nullptr);

bool UserHasAdminRights();

/// Attributes that let every user open an object. The descriptor must live as long as they are used.
bool MakeNullDaclSecurityAttributes(SECURITY_ATTRIBUTES& attributes, SECURITY_DESCRIPTOR& descriptor);

/// Shows a warning made of string resources, with the detail after an empty line, and returns the box's result.
/// The caption of the first call is kept for all later ones.
int ShowResourceMessage(UINT textId, UINT captionId, const wchar_t* detail = nullptr);
