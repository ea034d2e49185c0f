#pragma once

#include <string>
#include <string_view>

// With the standard alphabet and "=" at the end; no white space is skipped.

std::string EncodeBase64(std::string_view bytes);

/// Empty for a text whose length is no multiple of four. A character outside the alphabet counts as "9".
std::string DecodeBase64(std::string_view text);
