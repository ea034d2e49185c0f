#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Platform::Html {

std::string WithoutComments(std::string_view css);

/// The first of `wanted` that stands outside quotes and brackets, or npos.
std::size_t FindAtTopLevel(std::string_view css, std::string_view wanted);

/// The parts between such characters, trimmed; empty ones are dropped.
std::vector<std::string_view> SplitAtTopLevel(std::string_view css, std::string_view separators);

/// The address in `url(x)`, `url("x")` or `"x"`.
std::string_view UrlOf(std::string_view token);

} // namespace Platform::Html
