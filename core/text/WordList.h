#pragma once

#include <string_view>

/// Whether the name has one of the words that the string resource lists, whatever their case: "улица Мира" has one of
/// those for streets.
bool HoldsWordOf(std::wstring_view name, unsigned stringId);
