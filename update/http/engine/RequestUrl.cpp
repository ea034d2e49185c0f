#include "update/http/engine/RequestUrl.h"

#include "update/http/engine/AsciiAddress.h"
#include "update/http/engine/HttpText.h"

namespace UpdATLEx {
namespace {

constexpr std::string_view kScheme = "http://";
constexpr std::size_t kLongestUrl = 2082;
constexpr std::size_t kLongestHost = 256;
constexpr std::size_t kLongestPath = 2048;

bool IsVisible(unsigned char byte) {
    return byte > ' ' && byte != 0x7F;
}

bool IsPlainInPath(unsigned char byte) {
    constexpr std::string_view kSigns = "!'()*-./:_~%";
    const bool isLetter = (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z');
    return isLetter || (byte >= '0' && byte <= '9') || kSigns.find(byte) != kSigns.npos;
}

std::string Escape(std::string_view text, bool (*stays)(unsigned char)) {
    constexpr char kDigits[] = "0123456789abcdef";
    std::string escaped;
    for (const unsigned char byte : text) {
        if (stays(byte))
            escaped += byte;
        else
            escaped += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
    }
    return escaped;
}

/// Takes off the text what stands before the first of the signs, or all of it.
std::string_view TakeUntil(std::string_view& text, std::string_view signs) {
    const std::string_view taken = text.substr(0, text.find_first_of(signs));
    text.remove_prefix(taken.size());
    return taken;
}

bool ReadAuthority(std::string_view authority, RequestUrl& url) {
    const std::size_t hostStart = authority.rfind('@') + 1;
    url.userInfo = authority.substr(0, hostStart);
    authority.remove_prefix(hostStart);

    const std::size_t colon = authority.find(':', authority.starts_with('[') ? authority.find(']') : 0);
    url.host = authority.substr(0, colon);
    if (colon != authority.npos) {
        const auto port = ParseNumber(authority.substr(colon + 1));
        if (!port || *port > UINT16_MAX)
            return false;
        url.port = *port == 0 ? RequestUrl::kDefaultPort : static_cast<std::uint16_t>(*port);
    }
    return !url.host.empty() && url.host.size() <= kLongestHost && url.userInfo.size() <= kLongestHost;
}

std::optional<RequestUrl> ParseWith(std::string_view address, bool (*staysInPath)(unsigned char)) {
    const std::string ascii = AsciiAddress(address);
    std::string_view text = ascii;
    if (!EqualAsciiNoCase(text.substr(0, kScheme.size()), kScheme))
        return std::nullopt;
    text.remove_prefix(kScheme.size());

    RequestUrl url;
    if (!ReadAuthority(Escape(TakeUntil(text, "/?#"), IsVisible), url))
        return std::nullopt;
    const std::string_view path = TakeUntil(text, "?#");
    url.path = Escape(path.empty() ? "/" : path, staysInPath);
    url.extra = Escape(text, IsVisible);

    const bool fits =
        std::max(url.path.size(), url.extra.size()) <= kLongestPath && url.Absolute().size() <= kLongestUrl;
    return fits ? std::optional(url) : std::nullopt;
}

} // namespace

std::optional<RequestUrl> RequestUrl::Parse(std::string_view text) {
    return ParseWith(text, IsVisible);
}

std::optional<RequestUrl> RequestUrl::ParseUnescaped(std::string_view text) {
    return ParseWith(text, IsPlainInPath);
}

std::optional<RequestUrl> RequestUrl::ResolveRedirectTarget(std::string_view location) const {
    location = TrimBlanks(location);
    const std::size_t firstSign = location.find_first_of(":/?#");
    if (firstSign != location.npos && location.substr(firstSign).starts_with("://"))
        return Parse(location);
    if (location.starts_with("//"))
        return Parse(std::string("http:").append(location));

    RequestUrl target = *this;
    target.path.resize(location.starts_with('/') ? 0 : path.rfind('/') + 1);
    target.path += TakeUntil(location, "?#");
    if (!location.empty())
        target.extra = location;
    return Parse(target.Absolute());
}

std::string RequestUrl::HostAndPort() const {
    return port == kDefaultPort ? host : host + ':' + std::to_string(port);
}

std::string RequestUrl::BareHost() const {
    return host.starts_with('[') && host.ends_with(']') ? host.substr(1, host.size() - 2) : host;
}

std::string RequestUrl::Absolute() const {
    return std::string(kScheme) + userInfo + HostAndPort() + path + extra;
}

} // namespace UpdATLEx
