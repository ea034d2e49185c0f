#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

/// A program that a test has started, which is killed if it still runs at the end.
class Process {
public:
    /// The variables, each as NAME=VALUE, are added to this process's.
    Process(const std::vector<std::string>& command, const std::vector<std::string>& variables,
            const std::filesystem::path& folder);
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;
    ~Process();

    int Id() const { return m_id; }
    bool IsRunning();
    /// The exit code; -1 when a signal has ended it, or it has not ended in five minutes.
    int Wait();
    void Signal(int signal) const;

    /// What it has written to both of its streams so far.
    std::string Output() const;
    bool HasOpen(const std::filesystem::path& file) const;

private:
    std::filesystem::path m_output;
    int m_id = 0;
    std::optional<int> m_exitCode;
};
