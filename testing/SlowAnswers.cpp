#include "testing/SlowAnswers.h"

#include <array>
#include <cstdlib>
#include <span>
#include <stdexcept>
#include <string_view>

#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace Testing {
namespace {

constexpr const char* kServer = "CUPS_SERVER";

int OpenSocket(const std::string& path, decltype(connect)* use) {
    sockaddr_un address{AF_UNIX, {}};
    path.copy(address.sun_path, sizeof address.sun_path - 1);
    const int opened = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (use(opened, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
        throw std::runtime_error("can't use the socket " + path);
    return opened;
}

/// Not only the leave to go on with a request.
bool BeginsAnswer(std::string_view bytes) {
    constexpr std::string_view kStart = "HTTP/1.1 ";
    const std::size_t at = bytes.rfind(kStart);
    return at != bytes.npos && !bytes.substr(at + kStart.size()).starts_with("100");
}

bool AwaitInput(std::span<pollfd> sockets, const std::stop_token& stop) {
    while (!stop.stop_requested()) {
        if (poll(sockets.data(), sockets.size(), 5) > 0)
            return true;
    }
    return false;
}

} // namespace

SlowAnswers::SlowAnswers(std::chrono::milliseconds delay)
    : m_delay(delay), m_server(std::getenv(kServer)), m_path(m_server + "-slow"), m_listener(OpenSocket(m_path, bind)) {
    listen(m_listener, 8);
    setenv(kServer, m_path.c_str(), 1);
    m_thread = std::jthread([this](const std::stop_token& stop) { Serve(stop); });
}

SlowAnswers::~SlowAnswers() {
    setenv(kServer, m_server.c_str(), 1);
    m_thread.request_stop();
    m_thread.join();
    close(m_listener);
    unlink(m_path.c_str());
}

void SlowAnswers::Serve(const std::stop_token& stop) {
    for (pollfd listener{m_listener, POLLIN, 0}; AwaitInput({&listener, 1}, stop);) {
        const int client = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC);
        const int server = OpenSocket(m_server, connect);
        PassOn(client, server, stop);
        close(client);
        close(server);
    }
}

void SlowAnswers::PassOn(int client, int server, const std::stop_token& stop) {
    std::array<pollfd, 2> sockets{{{client, POLLIN, 0}, {server, POLLIN, 0}}};
    std::array<char, 65536> block;
    while (AwaitInput(sockets, stop)) {
        const bool isAnswer = sockets[0].revents == 0;
        const ssize_t size = recv(isAnswer ? server : client, block.data(), block.size(), 0);
        if (size <= 0)
            return;
        if (isAnswer && BeginsAnswer({block.data(), static_cast<std::size_t>(size)})) {
            std::this_thread::sleep_for(m_delay);
            ++m_count;
        }
        send(isAnswer ? client : server, block.data(), size, MSG_NOSIGNAL);
    }
}

} // namespace Testing
