#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace UpdATLEx {

/// An "http" address in pieces. It holds nothing that could end a line or a word of a request, and its host is ASCII.
struct RequestUrl {
    static constexpr std::uint16_t kDefaultPort = 80;

    /// Nothing for another scheme, without a host, and when a piece is too long.
    static std::optional<RequestUrl> Parse(std::string_view text);
    /// The same for an address that a caller has put together: of its path, all but the plainest characters are
    /// escaped.
    static std::optional<RequestUrl> ParseUnescaped(std::string_view text);

    /// Where the "Location" of an answer to this address leads. One without a query keeps this one's.
    std::optional<RequestUrl> ResolveRedirectTarget(std::string_view location) const;

    /// With the port unless it is the default one.
    std::string HostAndPort() const;
    /// Without the brackets of an IPv6 address.
    std::string BareHost() const;
    std::string Absolute() const;

    std::string userInfo; ///< With its "@".
    std::string host;
    std::uint16_t port = kDefaultPort;
    std::string path;  ///< Begins with "/".
    std::string extra; ///< Query and fragment, with their first sign.
};

} // namespace UpdATLEx
