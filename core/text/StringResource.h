#pragma once

#include "platform/Types.h"

#include <string>

/// The text with that number in resources/strings; empty when there is none.
std::wstring LoadStringResource(UINT id, HMODULE module = nullptr);
