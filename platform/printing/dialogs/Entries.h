#pragma once

#include "platform/printing/PrintDialogs.h"

#include <string_view>

// What the user types into the dialogs. Blanks around numbers do not count; a bad entry gives nothing.
namespace Platform {

std::optional<DWORD> ParseCount(std::wstring_view text, DWORD least, DWORD most);

/// As "1-3,5"; a semicolon does as well as a comma. No range runs backwards or leaves the limits.
std::optional<std::vector<PRINTPAGERANGE>> ParsePageRanges(std::wstring_view text, DWORD firstPage, DWORD lastPage);

/// Between hundredths of a millimetre and a text such as "12,7". A point does as well as the comma.
std::optional<int> ParseMillimetres(std::wstring_view text);
std::wstring FormatMillimetres(int hundredths);

} // namespace Platform
