#pragma once

#include <cstdint>
#include <string>

namespace UpdateServerLib {

/// White space, a sign and digits, as far as they go; 0 without digits. A number that does not fit gives the nearest.
std::int32_t ParseLeadingInteger(const std::string& text);

/// Throws boost::bad_lexical_cast unless the whole text is a number that fits and is not negative.
std::uint32_t ParseFileSize(const std::string& text);

} // namespace UpdateServerLib
