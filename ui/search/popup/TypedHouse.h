#pragma once

#include <string_view>

// What a typed text says of a house. Unfinished, "Садовая 10" also finds house 102; but that is another house.

/// Whether the text names the building: 0 is no. In "Садовая 1/3" the number 1/3 is rated higher than 1-3, which is
/// meant only when the street has no 1/3.
int RateHouseNumber(std::wstring_view text, std::wstring_view building);

/// The text without the house number at its end. Empty when it has none, or nothing else.
std::wstring_view WithoutHouseNumber(std::wstring_view text);

/// Whether the text has a number that is not in the name: that of a house, if the name is a street's.
bool HasNumberBeyond(std::wstring_view text, std::wstring_view name);
