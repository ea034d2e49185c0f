#pragma once

#include <chrono>
#include <csignal>
#include <sys/wait.h>
#include <thread>

namespace Testing {

/// Asks a child to end until it has. Some servers miss a signal that comes just before they fall asleep.
inline void EndProcess(pid_t child) {
    while (kill(child, SIGTERM) == 0 && TEMP_FAILURE_RETRY(waitpid(child, nullptr, WNOHANG)) == 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
}

} // namespace Testing
