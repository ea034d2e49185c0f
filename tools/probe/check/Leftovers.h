#pragma once

#include <string>
#include <string_view>

namespace Probe {

/// What a spreadsheet, a text file or a web page left in a text that people read and look for; empty for a sound text.
std::string FindLeftover(std::wstring_view text);

/// Whether the text is a number that a spreadsheet made its own: "12.0", "7,3832E+10" and, of "12/1", "12.янв".
bool IsSpreadsheetNumber(const std::wstring& text);

/// Whether a Latin letter and a Russian one stand side by side.
bool MixesAlphabets(std::wstring_view text);

/// Whether it has a Latin letter that looks like a Russian one.
bool HasLookAlike(std::wstring_view text);

} // namespace Probe
