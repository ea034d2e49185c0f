#pragma once

#include "platform/Types.h"

#include <string>

/// The text with that number in resources/Strings.txt; empty when there is none.
std::wstring LoadStringResource(UINT id, HMODULE module = nullptr);
