#pragma once

#include <string>
#include <string_view>

/// Escapes &, <, > and the double quote, turns a line feed into "<br>" and drops carriage returns.
std::wstring HtmlEscape(std::wstring_view text);

/// The reverse; "&nbsp;" becomes a space.
std::wstring HtmlUnescape(std::wstring_view html);

/// Escapes &, <, > and both kinds of quotes; line breaks stay. Characters that no XML document may hold are dropped.
std::wstring XmlEscape(std::wstring_view text);
