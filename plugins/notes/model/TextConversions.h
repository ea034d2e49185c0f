#pragma once

#include <string>
#include <string_view>

namespace LumoNotes {

// Both give an empty text for a malformed one, never a part of it. Surrogates that stand alone pass from UTF-8, and low
// ones to it.

std::string Utf16ToUtf8(std::wstring_view text);
std::wstring Utf8ToUtf16(std::string_view bytes);

} // namespace LumoNotes
