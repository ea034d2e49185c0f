#include "testing/ScriptedServer.h"

#include <arpa/inet.h>
#include <poll.h>
#include <unistd.h>

namespace {

/// 0 while the head is not whole.
std::size_t LengthOfRequest(const std::string& received) {
    constexpr std::string_view kLength = "Content-Length: ";
    const std::size_t headEnd = received.find("\r\n\r\n"), length = received.find(kLength);
    if (headEnd == received.npos)
        return 0;
    return headEnd + 4 + (length < headEnd ? std::strtoul(&received[length + kLength.size()], nullptr, 10) : 0);
}

} // namespace

ScriptedServer::ScriptedServer(std::vector<Answer> answers)
    : m_answers(std::move(answers)), m_listener(socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    auto* name = reinterpret_cast<sockaddr*>(&address);
    if (bind(m_listener, name, size) != 0 || listen(m_listener, 8) != 0 || getsockname(m_listener, name, &size) != 0)
        throw std::runtime_error("cannot listen on loopback");
    m_port = ntohs(address.sin_port);
    m_thread = std::jthread([this] { Serve(); });
}

ScriptedServer::~ScriptedServer() {
    m_stop.request_stop();
    m_thread.join();
    close(m_listener);
}

std::vector<ScriptedServer::Request> ScriptedServer::Requests() const {
    const std::scoped_lock lock(m_mutex);
    return m_requests;
}

bool ScriptedServer::AwaitInput(int socket) const {
    for (pollfd request{socket, POLLIN, 0}; !m_stop.stop_requested();) {
        if (poll(&request, 1, 5) > 0)
            return true;
    }
    return false;
}

void ScriptedServer::Serve() {
    for (int connection = 1; AwaitInput(m_listener); ++connection) {
        sockaddr_in peer{};
        socklen_t size = sizeof peer;
        const int socket = accept4(m_listener, reinterpret_cast<sockaddr*>(&peer), &size, SOCK_CLOEXEC);
        Converse(socket, {{}, connection, ntohs(peer.sin_port)});
        close(socket);
    }
}

void ScriptedServer::Converse(int socket, Request request) {
    char block[4096];
    for (ssize_t count; AwaitInput(socket) && (count = recv(socket, block, sizeof block, 0)) > 0;) {
        const std::size_t number = Requests().size();
        const bool isWhole = request.text.append(block, count).size() == LengthOfRequest(request.text);
        if (!isWhole && (number >= m_answers.size() || m_answers[number].awaitsBody))
            continue;

        {
            const std::scoped_lock lock(m_mutex);
            m_requests.push_back(request);
        }
        request.text.clear();
        if (number >= m_answers.size())
            continue;

        const Answer& answer = m_answers[number];
        answer.meanwhile();
        send(socket, answer.bytes.data(), answer.bytes.size(), MSG_NOSIGNAL);
        if (const linger abrupt{1, 0}; answer.then == Then::Reset)
            setsockopt(socket, SOL_SOCKET, SO_LINGER, &abrupt, sizeof abrupt);
        if (answer.then != Then::Listen)
            return;
    }
}

std::string HttpAnswer(int status, const std::string& headers, const std::string& body) {
    return "HTTP/1.1 " + std::to_string(status) + " Text\r\n" + headers +
           "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}
