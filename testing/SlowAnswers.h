#pragma once

#include <atomic>
#include <chrono>
#include <string>
#include <thread>

namespace Testing {

/// While it exists, this process and its later children get each answer of the print server late.
class SlowAnswers {
public:
    explicit SlowAnswers(std::chrono::milliseconds delay);
    ~SlowAnswers();
    SlowAnswers(const SlowAnswers&) = delete;
    SlowAnswers& operator=(const SlowAnswers&) = delete;

    int Count() const { return m_count; }

private:
    void Serve(const std::stop_token& stop);
    void PassOn(int client, int server, const std::stop_token& stop);

    const std::chrono::milliseconds m_delay;
    const std::string m_server;
    const std::string m_path;
    const int m_listener;
    std::atomic<int> m_count = 0;
    std::jthread m_thread;
};

} // namespace Testing
