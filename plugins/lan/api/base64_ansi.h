#pragma once

#include <string>
#include <string_view>

namespace LumoLan {

/// No bytes give "A===".
std::string StrToBase64(std::string_view bytes);

/// Throws std::runtime_error for a text whose length is 0 or no multiple of four.
std::string Base64ToStr(std::string_view text);

} // namespace LumoLan
