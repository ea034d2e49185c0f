#pragma once

#include "platform/objects/Unknown.h"

#include <optional>
#include <string>
#include <string_view>

/// A new, random id.
HRESULT CoCreateGuid(GUID* guid);

namespace Platform {

/// In braces and capitals: "{00020400-0000-0000-C000-000000000046}".
std::wstring GuidText(const GUID& guid);

/// That form, in either case.
std::optional<GUID> ParseGuid(std::wstring_view text);

} // namespace Platform
