#include "platform/windows/testing/WaylandDesktop.h"

#include "testing/Eventually.h"

#include <cstring>
#include <stdexcept>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace Testing {
namespace {

constexpr std::uint32_t kDisplay = 1; ///< The object that is there from the start.
constexpr const char* kSeat = "wl_seat";

int Listen() {
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    const std::string path = "/tmp/wayland-" + std::to_string(getpid());
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    setenv("WAYLAND_DISPLAY", path.c_str(), 1);
    unlink(path.c_str());
    const int listener = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (bind(listener, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 || listen(listener, 1) != 0)
        throw std::runtime_error("can't listen at " + path);
    return listener;
}

} // namespace

WaylandDesktop::WaylandDesktop(std::uint32_t notifierVersion)
    : m_notifierVersion(notifierVersion), m_listener(Listen()), m_thread([this] { Serve(); }) {}

WaylandDesktop::~WaylandDesktop() {
    End();
    close(m_client);
    close(m_listener);
    unlink(std::getenv("WAYLAND_DISPLAY"));
}

int WaylandDesktop::End() {
    if (m_thread.joinable()) {
        shutdown(m_listener, SHUT_RDWR);
        shutdown(m_client, SHUT_RD); // it still gets what has been sent
        m_thread.join();
    }
    return m_seatsInUse;
}

void WaylandDesktop::Serve() {
    m_client = accept(m_listener, nullptr, nullptr);
    for (std::uint32_t head[2]; recv(m_client, head, sizeof head, MSG_WAITALL) == sizeof head;) {
        Words arguments((head[1] >> 16) / sizeof *head - std::size(head));
        recv(m_client, arguments.data(), arguments.size() * sizeof *head, MSG_WAITALL);
        Answer(head[0], head[1] & 0xFFFF, arguments);
    }
}

void WaylandDesktop::Answer(std::uint32_t object, std::uint32_t request, const Words& arguments) {
    if (object == kDisplay && request == 0) { // sync
        Send(arguments[0], 0, {0});
    } else if (object == kDisplay) {
        m_registry = arguments[0];
        Offer("ext_idle_notifier_v1", m_notifierVersion);
        OfferSeat();
    } else if (object == m_registry) { // a name, and the interface as text
        m_seatsInUse += std::strcmp(reinterpret_cast<const char*>(&arguments[2]), kSeat) == 0;
    } else if (request != 0) { // of the notifier
        m_awaitingRest[request] = arguments[0];
    }
}

void WaylandDesktop::Tell(Kind kind, bool rests) {
    std::atomic<std::uint32_t>& awaitingRest = m_awaitingRest[static_cast<int>(kind)];
    std::uint32_t& awaitingWork = m_awaitingWork[static_cast<int>(kind)];
    if (!rests)
        return Send(awaitingRest = std::exchange(awaitingWork, 0), 1, {});
    const auto isAsked = [&] { return awaitingRest != 0; };
    Eventually(isAsked);
    const std::uint32_t notification = awaitingRest.exchange(0);
    awaitingWork = awaitingWork ? awaitingWork : notification;
    Send(notification, 0, {});
    Eventually(isAsked);
}

void WaylandDesktop::OfferSeat() {
    Offer(kSeat, 1);
}

void WaylandDesktop::Offer(const std::string& interface, std::uint32_t version) {
    const auto length = static_cast<std::uint32_t>(interface.size() + 1);
    Words arguments((length + 3) / 4 + 3);
    arguments[0] = ++m_offers;
    arguments[1] = length;
    std::memcpy(&arguments[2], interface.c_str(), length);
    arguments.back() = version;
    Send(m_registry, 0, arguments);
}

void WaylandDesktop::Send(std::uint32_t object, std::uint32_t event, const Words& arguments) const {
    Words message{object, static_cast<std::uint32_t>((arguments.size() + 2) * 4) << 16 | event};
    message.insert(message.end(), arguments.begin(), arguments.end());
    send(m_client, message.data(), message.size() * 4, MSG_NOSIGNAL);
}

} // namespace Testing
