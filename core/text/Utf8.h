#pragma once

#include <string>
#include <string_view>

// All or nothing: malformed input gives the empty string. Who saves or sends a text takes an empty result for a text
// that was not empty as a failure.

/// Fails for a high surrogate without its low one.
std::string WideToUtf8(std::wstring_view text);

/// Overlong forms and encoded surrogates are accepted; a byte-order mark is kept.
std::wstring Utf8ToWide(std::string_view bytes);
