#include "app/connection/system/ProxyExceptions.h"

#include "core/log/Log.h"

#include <boost/regex.hpp>

namespace {

std::string ExpressionOf(const std::string& entry) {
    constexpr std::string_view kEscaped = ".[\\^$|+{}";
    std::string expression;
    for (const char character : entry) {
        if (character == '*')
            expression += '.';
        else if (kEscaped.find(character) != kEscaped.npos)
            expression += '\\';
        expression += character;
    }
    return expression;
}

void LogFailure(const char* kind, const std::exception& error) {
    VeskLog::Log<VeskLog::lvl::ERROR>(L"CheckUrlMatchIEProxyExceptions")
        << "Error while check match server URL with IE proxy exceptions. " << kind << " description: " << error.what();
}

} // namespace

bool CheckUrlMatchIEProxyExceptions(const std::string& entry, const std::string& host) try {
    return boost::regex_match(host, boost::regex(ExpressionOf(entry)));
} catch (const boost::regex_error& error) {
    LogFailure("boost::regex_error", error);
    return false;
} catch (const std::exception& error) {
    LogFailure("std::exception", error);
    return false;
}
