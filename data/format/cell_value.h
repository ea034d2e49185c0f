#pragma once

#include "data/format/constants.h"

#include <cstdint>
#include <string>
#include <variant>

namespace VeskData {

/// A value of any column, for code that treats all tables alike. Numbers, integers and flags are std::int64_t.
using cell_value = std::variant<std::int64_t, std::wstring, byte_string>;

/// The value on one line of UTF-8: a decimal number; a text with \\, \t, \n and \r escaped; bytes in hexadecimal.
std::string cell_text(const cell_value& value);

} // namespace VeskData
