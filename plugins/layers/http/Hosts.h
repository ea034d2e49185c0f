#pragma once

#include <string>

namespace LumoLayer {

/// The host that a web address names, in one form for all its spellings. Empty for what is no web address.
std::string HostOf(const std::wstring& url);

/// The address to which a link leads from there; empty when that is none.
std::wstring JoinAddress(const std::wstring& base, const std::wstring& link);

} // namespace LumoLayer
