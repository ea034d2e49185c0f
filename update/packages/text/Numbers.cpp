#include "update/packages/text/Numbers.h"

#include "core/text/Conversion.h"
#include "core/text/ParseUnsigned.h"

#include <algorithm>
#include <boost/lexical_cast/bad_lexical_cast.hpp>
#include <cstdlib>

namespace UpdateServerLib {

std::int32_t ParseLeadingInteger(const std::string& text) {
    return std::clamp<long long>(std::strtoll(text.c_str(), nullptr, 10), INT32_MIN, INT32_MAX);
}

std::uint32_t ParseFileSize(const std::string& text) {
    const auto size = ParseUnsigned(AnsiToWide(text.starts_with('+') ? text.substr(1) : text));
    if (!size)
        throw boost::bad_lexical_cast();
    return *size;
}

} // namespace UpdateServerLib
