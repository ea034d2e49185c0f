#include "platform/net/Socks.h"

#include <arpa/inet.h>

namespace {

// RFC 1928 and, for the login, RFC 1929
constexpr char kVersion = 5;
constexpr char kLoginVersion = 1;
constexpr char kWithoutLogin = 0;
constexpr char kWithLogin = 2;
constexpr char kNoneAccepted = '\xFF';
constexpr char kConnect = 1;
constexpr char kSucceeded = 0;
constexpr std::size_t kLongestText = 255;

// Kinds of addresses
constexpr char kIpV4 = 1;
constexpr char kName = 3;
constexpr char kIpV6 = 4;

std::string WithLength(const std::string& text) {
    return static_cast<char>(text.size()) + text;
}

/// Its kind, and then the address itself.
std::string Packed(const std::string& host) {
    char bytes[sizeof(in6_addr)];
    if (inet_pton(AF_INET, host.c_str(), bytes) == 1)
        return kIpV4 + std::string(bytes, sizeof(in_addr));
    if (inet_pton(AF_INET6, host.c_str(), bytes) == 1)
        return kIpV6 + std::string(bytes, sizeof(in6_addr));
    return kName + WithLength(host);
}

/// A talk in which each side waits for the other.
class Talk {
public:
    Talk(Socket& socket, const SocketWait& wait) : m_socket(socket), m_wait(wait) {}

    /// Exactly so many bytes of an answer. Nothing when they don't come.
    std::optional<std::string> Receive(std::size_t size) {
        std::string bytes(size, '\0');
        for (std::size_t read = 0; read < size;) {
            const auto count = m_socket.Receive(std::span(bytes).subspan(read), m_wait);
            if (!count || *count == 0)
                return std::nullopt;
            read += *count;
        }
        return bytes;
    }

    std::optional<std::string> Ask(const std::string& question, std::size_t answerSize) {
        return m_socket.Send(question, m_wait) ? Receive(answerSize) : std::nullopt;
    }

private:
    Socket& m_socket;
    const SocketWait& m_wait;
};

SocksAnswer LogIn(Talk& talk, const Platform::ProxyServer& proxy) {
    const std::string ways = proxy.login.empty() ? std::string{kWithoutLogin} : std::string{kWithoutLogin, kWithLogin};
    const auto way = talk.Ask(kVersion + WithLength(ways), 2);
    if (!way || way->front() != kVersion)
        return SocksAnswer::Failed;
    if (way->back() == kNoneAccepted)
        return SocksAnswer::LoginRefused;
    if (way->back() == kWithoutLogin)
        return SocksAnswer::Opened;
    if (way->back() != kWithLogin || proxy.login.empty())
        return SocksAnswer::Failed;

    const auto answer = talk.Ask(kLoginVersion + WithLength(proxy.login) + WithLength(proxy.password), 2);
    return answer && answer->back() == kSucceeded ? SocksAnswer::Opened : SocksAnswer::LoginRefused;
}

/// The proxy's own end of the connection, of which nothing is needed.
bool SkipAddress(Talk& talk, char kind) {
    constexpr std::size_t kPortSize = 2;
    if (kind == kIpV4)
        return talk.Receive(sizeof(in_addr) + kPortSize).has_value();
    if (kind == kIpV6)
        return talk.Receive(sizeof(in6_addr) + kPortSize).has_value();
    const auto length = kind == kName ? talk.Receive(1) : std::nullopt;
    return length && talk.Receive(static_cast<unsigned char>(length->front()) + kPortSize);
}

} // namespace

SocksAnswer OpenThroughSocks(Socket& socket, const Platform::ProxyServer& proxy, const std::string& host,
                             std::uint16_t port, const SocketWait& wait) {
    if (std::max({proxy.login.size(), proxy.password.size(), host.size()}) > kLongestText)
        return SocksAnswer::Failed;
    Talk talk(socket, wait);
    if (const SocksAnswer answer = LogIn(talk, proxy); answer != SocksAnswer::Opened)
        return answer;

    const std::string request{kVersion, kConnect, 0};
    const std::string portBytes{static_cast<char>(port >> 8), static_cast<char>(port & 0xFF)};
    const auto answer = talk.Ask(request + Packed(host) + portBytes, 4);
    const bool isOpen = answer && answer->at(0) == kVersion && answer->at(1) == kSucceeded;
    return isOpen && SkipAddress(talk, answer->at(3)) ? SocksAnswer::Opened : SocksAnswer::Failed;
}
