#pragma once

#include <exception>
#include <string>

namespace Testing {

/// The message of the standard exception that the call throws; empty when it throws none.
template <class Call>
std::string ErrorOf(Call call) try {
    call();
    return {};
} catch (const std::exception& error) {
    return error.what();
}

} // namespace Testing
