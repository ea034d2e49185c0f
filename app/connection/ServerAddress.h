#pragma once

#include <optional>
#include <string>

struct ServerAddress {
    /// From "HOST:PORT" or "HOST". The port follows the last colon that is not inside the brackets of an IPv6 address.
    static ServerAddress Parse(std::wstring_view text);

    /// Nothing unless the whole text is a decimal number. Its range is not checked.
    static std::optional<int> ParsePort(std::wstring_view text);

    std::wstring host;
    std::optional<int> port;
};
