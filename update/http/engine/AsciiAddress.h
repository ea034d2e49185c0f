#pragma once

#include <string>
#include <string_view>

namespace UpdATLEx {

/// An address of any scheme, or a bare host, as it travels: with the ASCII form of the host's name. "велм.рф" becomes
/// "xn--b1agse.xn--p1ai". What is ASCII already, or no such name, stays as it is.
std::string AsciiAddress(std::string_view address);

} // namespace UpdATLEx
