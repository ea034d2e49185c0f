#include "app/connection/ServerAddress.h"

#include "core/text/Conversion.h"

#include <charconv>

ServerAddress ServerAddress::Parse(std::wstring_view text) {
    const std::size_t colon = text.find_last_of(L":]");
    if (colon == text.npos || text[colon] != L':')
        return {std::wstring(text), std::nullopt};
    return {std::wstring(text.substr(0, colon)), ParsePort(text.substr(colon + 1))};
}

std::optional<int> ServerAddress::ParsePort(std::wstring_view text) {
    const std::string digits = WideToAnsi(text);
    int port = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), port);
    return error == std::errc() && end == digits.data() + digits.size() ? std::optional(port) : std::nullopt;
}
