#pragma once

#include "data/format/constants.h"

#include <initializer_list>
#include <string_view>
#include <utility>

namespace VeskData {

/// The bytes of a text like "07 'VDF' EF": pairs of hexadecimal digits, and letters in single quotes.
byte_string Hex(std::string_view text);

byte_string Container(std::initializer_list<std::pair<std::string_view, byte_string>> parts);

/// A file without header whose main block is this container. Its CRC is wrong: open it without verification.
byte_string FileWithMainBlock(const byte_string& container);

/// The same around one table or index.
byte_string FileWithTable(std::string_view name, const byte_string& table);

} // namespace VeskData
