#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Numbers with their Russian nouns. With `html` a number is joined to its neighbours by "&nbsp;".

/// "1 этаж", "2 этажа", "5 этажей". A negative number takes the last form.
std::wstring PluralCountText(int count, std::wstring_view one, std::wstring_view few, std::wstring_view many,
                             bool html);

std::wstring TransferCountText(int count, bool html);
std::wstring WalkCountText(int count, bool html);
/// In the accusative: "через 1 секунду".
std::wstring SecondCountText(int count, bool html);
std::wstring PackageCountText(unsigned count);

/// "от 2 до 5 этажей", or only the highest when the lowest is not below it.
std::wstring FloorRangeText(int lowest, int highest, bool html);

/// "выбран" or "выбрано", without the number.
std::wstring SelectedWord(unsigned count);

/// "999 Б", "1.4 МБ".
std::wstring FileSizeText(std::uint64_t bytes);

/// "A" to "Z", then "AA" and so on; empty from 676 on.
std::wstring ColumnLabel(unsigned index);
