#pragma once

#include <string>
#include <string_view>

/// For texts and attributes of HTML and XML: escapes &, <, > and the double quote. Line breaks stay.
std::wstring EscapeMarkup(std::wstring_view text);
