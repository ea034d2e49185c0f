#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

/// A peer on loopback that answers each request, on whichever connection, with the next of its texts.
class ScriptedServer {
public:
    /// What it does after an answer.
    enum class Then { Listen, Close, Reset };

    struct Answer {
        Answer(const char* bytes) : bytes(bytes) {}
        Answer(std::string bytes, Then then = Then::Listen) : bytes(std::move(bytes)), then(then) {}

        std::string bytes;
        Then then = Then::Listen;
        bool awaitsBody = true;                  ///< Otherwise it is given as soon as the request begins.
        std::function<void()> meanwhile = [] {}; ///< Happens before it is given.
    };

    struct Request {
        std::string text; ///< With its body.
        int connection;   ///< Counted from 1.
        std::uint16_t peerPort;
    };

    /// When the answers have run out it is silent.
    explicit ScriptedServer(std::vector<Answer> answers);
    ~ScriptedServer();

    std::uint16_t Port() const { return m_port; }
    std::wstring Url() const { return L"http://127.0.0.1:" + std::to_wstring(m_port); }
    std::vector<Request> Requests() const;

private:
    void Serve();
    void Converse(int socket, Request request);
    bool AwaitInput(int socket) const;

    std::vector<Answer> m_answers;
    int m_listener;
    std::uint16_t m_port = 0;
    mutable std::mutex m_mutex;
    std::vector<Request> m_requests;
    std::jthread m_thread;
    std::stop_source m_stop;
};

/// An answer with these header lines, its length and its body.
std::string HttpAnswer(int status, const std::string& headers = {}, const std::string& body = {});
