#pragma once

#include "platform/settings/Registry.h"

#include <optional>
#include <string>

namespace LumoLayer {

// A value of an open key. Nothing when there is none of that type.
std::optional<int> ReadNumber(HKEY key, const wchar_t* name);
std::optional<std::wstring> ReadText(HKEY key, const wchar_t* name);

void WriteNumber(HKEY key, const wchar_t* name, int number);
void WriteText(HKEY key, const wchar_t* name, const std::wstring& text);

} // namespace LumoLayer
