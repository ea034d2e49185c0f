#include "platform/net/Socket.h"

#include "platform/sync/Scheduler.h"
#include "platform/sync/Waitable.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <poll.h>
#include <unistd.h>

#include <cstring>

namespace {

/// Milliseconds that a wait first spends in the system, which answers sooner than the scheduler's polling.
constexpr int kQuickWait = 5;
/// The same under a clock that would jump to the time-out at once: a peer works in real time, and is silent only then.
constexpr int kWaitBeforeJump = 5000;

bool IsReady(int descriptor, short events, int milliseconds) {
    pollfd request{descriptor, events, 0};
    return poll(&request, 1, milliseconds) > 0;
}

class Readiness final : public Platform::Waitable {
public:
    Readiness(int descriptor, short events) : m_descriptor(descriptor), m_events(events) {}

    State TryAcquire() override { return IsReady(m_descriptor, m_events, 0) ? State::Signalled : State::Unsignalled; }
    bool NeedsPolling() const override { return true; }

private:
    int m_descriptor;
    short m_events;
};

bool IsStopped(const SocketWait& wait) {
    return wait.stopEvent && WaitForSingleObject(wait.stopEvent, 0) == WAIT_OBJECT_0;
}

int Patience() {
    const Platform::Lock lock = Platform::LockScheduler();
    return Platform::DoesClockJump() ? kWaitBeforeJump : kQuickWait;
}

/// The thread counts as working meanwhile, so a virtual clock stands still.
bool AwaitInSystem(int descriptor, short events, const SocketWait& wait) {
    const int patience = Patience();
    for (int waited = 0; waited < patience && !IsStopped(wait); waited += kQuickWait)
        if (IsReady(descriptor, events, kQuickWait))
            return true;
    return false;
}

/// True when the object is signalled first.
bool AwaitAndClose(HANDLE object, const SocketWait& wait) {
    const HANDLE objects[] = {object, wait.stopEvent};
    const DWORD result = WaitForMultipleObjects(wait.stopEvent ? 2 : 1, objects, FALSE, wait.timeout);
    CloseHandle(object);
    return result == WAIT_OBJECT_0;
}

bool MustWait() {
    return errno == EAGAIN || errno == EINTR;
}

std::vector<SocketAddress> LookUp(const std::string& host, std::uint16_t port, int flags) {
    const addrinfo hints{.ai_flags = flags, .ai_socktype = SOCK_STREAM};
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &found) != 0)
        return {};

    const std::unique_ptr<addrinfo, void (*)(addrinfo*)> list(found, freeaddrinfo);
    std::vector<SocketAddress> addresses;
    for (const addrinfo* entry = found; entry; entry = entry->ai_next)
        addresses.push_back({{reinterpret_cast<const char*>(entry->ai_addr), entry->ai_addrlen}});
    return addresses;
}

sockaddr_storage Unpack(const SocketAddress& address) {
    sockaddr_storage storage{};
    std::memcpy(&storage, address.bytes.data(), std::min(address.bytes.size(), sizeof storage));
    return storage;
}

/// Of IPv4, in the order of the text.
std::uint32_t NumberAt(const std::uint8_t* bytes) {
    std::uint32_t number = 0;
    std::memcpy(&number, bytes, sizeof number);
    return ntohl(number);
}

bool IsPublicV4(std::uint32_t address) {
    constexpr std::pair<std::uint32_t, int> kOthers[] = {
        {0x00000000, 8},  // this network
        {0x0A000000, 8},  // private
        {0x64400000, 10}, // a provider's own
        {0x7F000000, 8},  // this machine
        {0xA9FE0000, 16}, // link-local
        {0xAC100000, 12}, // private
        {0xC0000000, 24}, // for protocols
        {0xC0A80000, 16}, // private
        {0xC6120000, 15}, // for measurements
        {0xE0000000, 3},  // multicast, reserved, broadcast
    };
    return std::ranges::none_of(
        kOthers, [&](const auto& network) { return (address ^ network.first) >> (32 - network.second) == 0; });
}

/// Some hold an address of IPv4, to which they lead.
bool IsPublicV6(const in6_addr& address) {
    constexpr std::uint8_t kMapped[12] = {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF};
    constexpr std::uint8_t kTranslated[12] = {0, 0x64, 0xFF, 0x9B};
    constexpr std::uint8_t kTunnelled[2] = {0x20, 0x02};
    const std::uint8_t* bytes = address.s6_addr;
    if (std::memcmp(bytes, kMapped, sizeof kMapped) == 0 || std::memcmp(bytes, kTranslated, sizeof kTranslated) == 0)
        return IsPublicV4(NumberAt(bytes + sizeof kMapped));
    if (std::memcmp(bytes, kTunnelled, sizeof kTunnelled) == 0)
        return IsPublicV4(NumberAt(bytes + sizeof kTunnelled));
    return bytes[0] >> 5 == 1;
}

} // namespace

bool SocketAddress::IsPublic() const {
    const sockaddr_storage peer = Unpack(*this);
    if (peer.ss_family == AF_INET)
        return IsPublicV4(ntohl(reinterpret_cast<const sockaddr_in&>(peer).sin_addr.s_addr));
    return peer.ss_family == AF_INET6 && IsPublicV6(reinterpret_cast<const sockaddr_in6&>(peer).sin6_addr);
}

std::vector<SocketAddress> ResolveHost(const std::string& host, std::uint16_t port, const SocketWait& wait) {
    if (auto literal = LookUp(host, port, AI_NUMERICHOST); !literal.empty())
        return literal;

    // The system's look-up cannot be stopped, so it gets a thread that may be left behind.
    const auto found = std::make_shared<std::vector<SocketAddress>>();
    const HANDLE thread = CreateThread([=] { *found = LookUp(host, port, 0); });
    return thread && AwaitAndClose(thread, wait) ? *found : std::vector<SocketAddress>();
}

Socket::Socket(const SocketAddress& peer)
    : m_peer(peer), m_descriptor(socket(Unpack(peer).ss_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {}

Socket::~Socket() {
    if (m_descriptor >= 0)
        close(m_descriptor);
}

bool Socket::Bind(const std::string& localAddress, std::uint16_t port) {
    sockaddr_in local{.sin_family = AF_INET, .sin_port = htons(port)};
    if (Unpack(m_peer).ss_family != AF_INET ||
        (!localAddress.empty() && inet_pton(AF_INET, localAddress.c_str(), &local.sin_addr) != 1))
        return false;

    // Else a port would be blocked for a minute after each use.
    const int on = 1;
    setsockopt(m_descriptor, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    return bind(m_descriptor, reinterpret_cast<const sockaddr*>(&local), sizeof local) == 0;
}

bool Socket::Connect(const SocketWait& wait) {
    if (IsStopped(wait))
        return false;
    const sockaddr_storage peer = Unpack(m_peer);
    if (connect(m_descriptor, reinterpret_cast<const sockaddr*>(&peer), m_peer.bytes.size()) == 0)
        return true;
    if (errno != EINPROGRESS || !Await(POLLOUT, wait))
        return false;

    int error = 0;
    socklen_t size = sizeof error;
    return getsockopt(m_descriptor, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
}

bool Socket::Send(std::string_view bytes, const SocketWait& wait) {
    while (!bytes.empty() && !IsStopped(wait)) {
        const ssize_t sent = send(m_descriptor, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (sent >= 0)
            bytes.remove_prefix(sent);
        else if (!MustWait() || !Await(POLLOUT, wait))
            break;
    }
    return bytes.empty();
}

std::optional<std::size_t> Socket::Receive(std::span<char> buffer, const SocketWait& wait) {
    while (!IsStopped(wait)) {
        const ssize_t received = recv(m_descriptor, buffer.data(), buffer.size(), 0);
        if (received >= 0)
            return received;
        if (!MustWait() || !Await(POLLIN, wait))
            break;
    }
    return std::nullopt;
}

bool Socket::Await(short events, const SocketWait& wait) const {
    return AwaitInSystem(m_descriptor, events, wait) ||
           AwaitAndClose(Platform::OpenHandle(std::make_shared<Readiness>(m_descriptor, events)), wait);
}
