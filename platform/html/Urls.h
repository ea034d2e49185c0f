#pragma once

#include <string>

namespace Platform::Html {

/// With an empty base, and for an address with a scheme or from the root, the address stays as it is.
std::string JoinUrl(const std::string& base, const std::string& url);

/// The bytes behind a "file://" address or a full path; empty for all others and for what is no ordinary file.
std::string ReadLocalUrl(const std::string& url);

} // namespace Platform::Html
