#pragma once

#include <string>
#include <string_view>

// The markup of the directory's texts, which start out bold:
//     \i /i   italic on, off            \n   line break              \\   a backslash
//     \u /u   underline on, off         \_   non-breaking space      \/   a slash
//     \p /p   plain (not bold) on, off
// A slash or backslash before anything else is ordinary text.

std::wstring MarkupToHtml(std::wstring_view text);

/// Line breaks become CR LF.
std::wstring MarkupToPlain(std::wstring_view text);

/// For HTML as MarkupToHtml writes it; other tags stay as text.
std::wstring HtmlToMarkup(std::wstring_view html);

/// Makes every space a non-breaking one.
std::wstring MarkupNoBreakSpaces(std::wstring_view text);
