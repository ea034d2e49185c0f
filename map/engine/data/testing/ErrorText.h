#pragma once

#include <exception>
#include <string>

namespace Testing {

/// What the action throws as an `Error`; "no error" when it returns.
template <class Error, class Action>
std::string ErrorText(const Action& action) {
    try {
        action();
    } catch (const Error& error) {
        return error.what();
    }
    return "no error";
}

} // namespace Testing
