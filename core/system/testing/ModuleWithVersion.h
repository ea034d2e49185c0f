#pragma once

#include <string>
#include <string_view>

namespace Testing {

/// The least of a program file that has version data: 1.2.3.4, or another major version, of product 5.6.7.8, and these
/// translations.
std::string ModuleWithVersion(std::string_view translations, char major = 1);

} // namespace Testing
