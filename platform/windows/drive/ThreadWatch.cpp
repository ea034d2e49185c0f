#include "platform/windows/drive/ThreadWatch.h"

#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <string>
#include <sys/syscall.h>
#include <unistd.h>

namespace Platform {
namespace {

struct WaitingThread {
    int id;
    std::string switches; ///< Changes whenever the thread has run.
    bool onFutex;

    bool operator==(const WaitingThread&) const = default;
};

/// Empty when it can't be read.
std::string ReadKernelFile(const std::filesystem::path& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return {};
    char buffer[8192];
    const ssize_t length = read(file, buffer, sizeof buffer);
    close(file);
    return {buffer, static_cast<std::size_t>(std::max<ssize_t>(length, 0))};
}

/// Nothing for a thread that works, or has just ended. Where the system call can't be read, the state alone decides.
std::optional<WaitingThread> ReadThread(const std::filesystem::path& folder, int id) {
    const std::string status = ReadKernelFile(folder / "status");
    if (status.find("State:\tS") == status.npos && status.find("State:\tZ") == status.npos)
        return std::nullopt;
    const std::string call = ReadKernelFile(folder / "syscall");
    const long number = call.empty() ? -1 : std::atol(call.c_str());
    if (call.starts_with("running") || number == SYS_nanosleep || number == SYS_clock_nanosleep)
        return std::nullopt;
    const std::size_t counts = std::min(status.find("voluntary_ctxt_switches"), status.size());
    return WaitingThread{id, status.substr(counts), number == SYS_futex};
}

std::optional<std::vector<WaitingThread>> ReadThreads(const std::vector<int>& processes) {
    std::vector<WaitingThread> threads;
    for (const int process : processes) {
        std::error_code gone;
        std::filesystem::directory_iterator entry("/proc/" + std::to_string(process) + "/task", gone);
        for (; !gone && entry != std::filesystem::directory_iterator(); entry.increment(gone)) {
            const int id = std::stoi(entry->path().filename());
            if (id == gettid())
                continue;
            const std::optional<WaitingThread> thread = ReadThread(entry->path(), id);
            if (!thread)
                return std::nullopt;
            threads.push_back(*thread);
        }
    }
    return threads;
}

} // namespace

std::optional<std::vector<int>> FindAllWaiting(const std::vector<int>& processes) {
    // One pass could miss a thread that wakes an earlier one and then waits itself.
    const auto threads = ReadThreads(processes);
    if (!threads || threads != ReadThreads(processes))
        return std::nullopt;

    std::vector<int> onFutex;
    for (const WaitingThread& thread : *threads)
        if (thread.onFutex)
            onFutex.push_back(thread.id);
    return onFutex;
}

} // namespace Platform
