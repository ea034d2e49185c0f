#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Data that only the present user can read again. Nothing when there is no place for his key.
std::optional<std::string> CryptProtectData(std::string_view data);

/// Nothing for what CryptProtectData has not made, or has made for another user, or what has changed since.
std::optional<std::string> CryptUnprotectData(std::string_view protectedData);

namespace Platform {

/// Whether it looks like something that CryptProtectData has made for anybody.
bool IsProtectedData(std::string_view data);

} // namespace Platform
